#include "plugin/model/workflow/field_signing.h"

#include "plugin/core/guard.h"
#include "plugin/core/user_interface.h"
#include "plugin/core/verane.h"
#include "plugin/model/document/document.h"
#include "plugin/model/signature/signature.h"
#include "plugin/model/workflow/certifying_workflow.h"

static bool refuse(StrIDS message, i32 code = 0) {
  logError(message, code);
  return false;
}

bool maySignNow(CVeraneDocument* document, const CVeraneSignature* signature) {
  if (signature && signature->IsSigned()) return refuse(IDS_ES_EXCEPTION_PREVSIGNED);
  if (signature && !signature->IsEditable()) return refuse(IDS_ES_EXCEPTION_NONEDITABLE);
  // Somebody may ask for another signature while a handler is at work on one.
  if (document->GetNewSignature()) return refuse(IDS_VERANEERR_BEING_SIGNED);
  if (gpMain->GetNumHandlers() < 1) return refuse(IDS_VERANEERR_NOHANDSIGN);
  // Such a document is not written when it is saved, so a signature would never reach the file.
  if (document->GetMDPSetting() == kMDPNoChanges) return refuse(IDS_VERANEERR_NO_CHANGES_ALLOWED);
  if (!gpMain->IsOperationAllowed(document, signature, kPermSignatureField, kPermSignOrClear))
    return refuse(IDS_VERANEERR_SIGN, kErrSigningNotPermitted);
  // What tells handlers where things are counts to 2 GiB.
  if (document->GetEOF() > INT32_MAX) return refuse(IDS_VERANEERR_SIGN, kErrTooLargeToSign);
  return offerDownload(document);
}

bool maySignInNewField(CVeraneDocument* document) {
  if (!maySignNow(document, nullptr)) return false;
  return gpMain->IsOperationAllowed(document, nullptr, kPermSignatureField, kPermCreate) ||
         refuse(IDS_VERANEERR_NO_NEW_FIELDS);
}

void signExistingField(CVeraneSignature* signature, CVeraneHandler* handler) {
  CVeraneSigningWorkflow workflow(signature->GetParentVeraneDoc());
  if (workflow.PrepareSign(signature, handler, nullptr, nullptr, nullptr, nullptr, true))
    workflow.BeginSign();
}

static void certify(CVeraneSignature* signature, VRMDPType level, CVeraneHandler* handler = nullptr) {
  CVeraneCertifySigningWorkflow workflow(signature->GetParentVeraneDoc());
  if (workflow.PrepareDoc(signature, level) &&
      workflow.PrepareSign(signature, handler, nullptr, nullptr, nullptr, nullptr, true))
    workflow.BeginSign();
}

void signOrCertify(CVeraneSignature* signature) {
  CVeraneDocument* document = signature->GetParentVeraneDoc();
  if (!maySignNow(document, signature)) return;
  if (document->IsSigned()) return signExistingField(signature);

  // Inside a web browser documents are only signed.
  const bool mayCertify = !document->IsExternal();
  if (mayCertify) {
    const CVeraneSignature::SeedValueSigType wanted = signature->GetSeedValueSigType();
    if (wanted.type == CVeraneSignature::kOrdinarySignature) return signExistingField(signature);
    if (wanted.type == CVeraneSignature::kCertifyingSignature)
      return certify(signature, static_cast<VRMDPType>(wanted.level));
  }
  // Only the offer to certify depends on the handler: signing asks again for one that is missing.
  CVeraneHandler* handler = signature->GetSignHandler(true, nullptr);
  if (!handler && mayCertify) return;
  SigningDialogs* dialogs = gpMain->GetDialogs();
  if (!dialogs) hostCore_Raise(kErrNotAvailable);
  switch (dialogs->ChooseFirstSignature(mayCertify, handler)) {
    case SigningDialogs::kCancel:
      return;
    case SigningDialogs::kSign:
      return signExistingField(signature, handler);
    case SigningDialogs::kCertify:
      if (dialogs->ExplainCertifying()) certify(signature, kMDPNotCertified, handler);
  }
}
