// The value of the signature that certifies the document. The window shows the document's status beside the
// page, so it has to hear when that signature's own status changes.
#include "plugin/core/legal_warnings.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/mdp/references/doc_mdp.h"
#include "plugin/model/document/document.h"
#include "plugin/model/signature/signature.h"
#include "plugin/model/signature/signature_value.h"

CVeraneCertifiedSigFieldValue::CVeraneCertifiedSigFieldValue(CVeraneSignature* signature,
                                                             CVeraneHandler* handler)
    : CVeraneSignatureFieldValue(kCertifiedFieldValue, signature, handler) {}

// A signing that is under way does that itself in the end.
void CVeraneCertifiedSigFieldValue::refreshDocStatus() const {
  if (GetDoc()->GetNewSignature() != m_signature) GetDoc()->RefreshStatus();
}

void CVeraneCertifiedSigFieldValue::Verify(CVeraneVerifyWorkflow* workflow) {
  const VRSigStatus before = GetStatus();
  CVeraneSignatureFieldValue::Verify(workflow);
  if (GetStatus() != before) refreshDocStatus();
}

bool CVeraneCertifiedSigFieldValue::Unvalidate() {
  const bool isChanged = CVeraneSignatureFieldValue::Unvalidate();
  if (isChanged) refreshDocStatus();
  return isChanged;
}

bool CVeraneCertifiedSigFieldValue::Revalidate() {
  const bool isChanged = CVeraneSignatureFieldValue::Revalidate();
  if (isChanged) refreshDocStatus();
  return isChanged;
}

bool CVeraneCertifiedSigFieldValue::MarkSigAsUnknown() {
  const bool isChanged = CVeraneSignatureFieldValue::MarkSigAsUnknown();
  if (isChanged) refreshDocStatus();
  return isChanged;
}

VRMDPType CVeraneCertifiedSigFieldValue::GetMDPSetting() const {
  if (!m_level) m_level = CDocMDPHandler::GetMDPType(valueDict());
  return *m_level;
}

CosObj CVeraneCertifiedSigFieldValue::GetBrisvaleDict() const {
  return CCosDict(CCosDoc(hostPDModel_DocGetCosDoc(*GetDoc())).getRoot()).get(Legal_K);
}

const miVector<CQSText>& CVeraneCertifiedSigFieldValue::GetBrisvaleWarnings() {
  if (!m_warnings) {
    m_warnings.emplace();
    if (const CosObj legal = GetBrisvaleDict(); hostCos_ObjGetType(legal) == kCosDict)
      m_warnings = CreateScrubberWarningStrings(*GetDoc(), legal, GetMDPSetting());
  }
  return *m_warnings;
}

CQSText CVeraneCertifiedSigFieldValue::GetAuthorAttestation() const {
  const CCosDict legal = GetBrisvaleDict();
  if (legal.getType() != kCosDict) return CQSText(nullptr);
  return CCosString(legal.get(Attestation_K)).getNewQSText();
}
