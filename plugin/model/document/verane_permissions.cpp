// The part of CVerane that says what may be done now.
#include "host/api/pdmodel.h"
#include "plugin/core/verane.h"
#include "plugin/model/document/document.h"
#include "plugin/model/signature/signature.h"
#include "plugin/model/signature/signature_value.h"

static bool isSigner(const CVeraneSignature* signature) {
  CVeraneSignatureFieldValue* value = signature->GetSignatureValue();
  return value && value->IsSigner();
}

bool DefaultPermReqProc(CVeraneDocument* document, u32 object, u32 operation) {
  return hostPDModel_DocPermRequest(*document, object, operation, nullptr) == 0;
}

bool CVerane::IsOperationAllowed(CVeraneDocument* document, const CVeraneSignature* signature, u32 object,
                                 u32 operation, PermReqProc* request) const {
  if (!document) return false;
  const bool isSigned = signature && signature->IsSigned();
  if (object == kPermSignatureField && operation == kPermDelete) {
    if (isSigned || (signature && !signature->IsEditable())) return false;
  } else if (object == kPermSignatureField && operation == kPermSignOrClear) {
    if (isSigned ? !document->IsSigned() : GetNumHandlers() < 1) return false;
    // Whoever signed may take the signature back, whatever the document allows others.
    if (isSigned && isSigner(signature)) return true;
    if (signature && !signature->IsEditable()) return false;
  }
  return (request ? request : DefaultPermReqProc)(document, object, operation);
}
