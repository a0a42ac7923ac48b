#include "plugin/model/workflow/verify_workflow.h"

#include "plugin/core/handler.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/text/string_ids.h"
#include "plugin/model/signature/signature.h"
#include "plugin/model/signature/signature_value.h"
#include "plugin/model/workflow/signing_workflow.h"

CVeraneBasicVerifyWorkflow::CVeraneBasicVerifyWorkflow(CVeraneDocument* document, CVeraneSignature* signature,
                                                       bool allowUI, CVeraneHandler* handler,
                                                       _s_JVObjectRec* script, Atom handlerId)
    : CVeraneVerifyWorkflow(document, signature),
      m_allowUI(allowUI),
      m_handler(handler),
      m_script(script),
      m_handlerId(handlerId) {}

CVeraneHandler* CVeraneBasicVerifyWorkflow::GetVerifyHandler() {
  CQSText reason;
  if (!m_handler) {
    CVeraneSignatureFieldValue* value = m_signature->GetSignatureValue();
    if (m_handlerId != kNoAtom)
      m_handler = gpMain->GetHandler(m_handlerId);
    else if (value)
      m_handler = value->GetHandler(m_allowUI, reason);
    if (!m_handler && reason.isEmpty()) reason.set(IDS_VERANEERR_NOHANDVALIDATE);
  }
  if (m_handler && !m_signature->CanVerifyUsingHandler(m_handler, reason)) m_handler = nullptr;
  if (!m_handler) gpMain->GetErrorHandler()->LogError(std::move(reason));
  return m_handler;
}

bool CVeraneBasicVerifyWorkflow::BeginVerify() {
  if (!m_signature || !m_document) return false;
  return m_signature->IsSigned() && ensureOnDisk(m_document, m_allowUI) && m_signature->Verify(this);
}

VRSigStatus CVeraneBasicVerifyWorkflow::CallValidateSig() {
  return m_handler->ValidateSigEx(m_signature, m_allowUI, m_script, m_handlerId);
}
