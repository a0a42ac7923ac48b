// Operations that are being written. Whoever writes one removes it here, and the last one the file.
#include "host/api/core.h"
#include "plugin/appearance/appearance.h"
#include "plugin/appearance/icon_bundles.h"
#include "plugin/mdp/doc_mdp.h"
#include "plugin/mdp/field_mdp.h"
#include "plugin/mdp/object_digest.h"
#include "plugin/mdp/signature_reference.h"
#include "plugin/modanalysis/analysis_context.h"
#include "plugin/model/certifying_workflow.h"
#include "plugin/model/changes.h"
#include "plugin/model/data_signature.h"
#include "plugin/model/document.h"
#include "plugin/model/document_cache.h"
#include "plugin/model/long_operation.h"
#include "plugin/model/page.h"
#include "plugin/model/permission_elevation.h"
#include "plugin/model/signature.h"
#include "plugin/model/signature_clone.h"
#include "plugin/model/signature_list.h"
#include "plugin/model/signature_tool.h"
#include "plugin/model/signature_value.h"
#include "plugin/model/signing_workflow.h"
#include "plugin/model/temporary_file.h"
#include "plugin/model/user_interface.h"
#include "plugin/model/verify_workflow.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

namespace {
[[noreturn]] void notBuilt() { hostCore_Raise(kErrNotAvailable); }
}  // namespace

CVeraneCertifySigningWorkflow::CVeraneCertifySigningWorkflow(CVeraneDocument* document)
    : CVeraneSigningWorkflow(document) {
  notBuilt();
}
bool CVeraneCertifySigningWorkflow::PrepareDoc(CVeraneSignature* signature, VRMDPType level) { notBuilt(); }
bool CVeraneCertifySigningWorkflow::PrepareSign(CVeraneSignature* signature, CVeraneHandler* handler,
                                                _t_QSPathNameRec* path, _t_QSFileSysRec* fileSys,
                                                _s_JVObjectRec* scriptHandler, _s_JVObjectRec* scriptInfo,
                                                bool allowUI) {
  notBuilt();
}
bool CVeraneCertifySigningWorkflow::BeginSign() { notBuilt(); }
bool CVeraneCertifySigningWorkflow::InsertSignature(bool fieldCreated) { notBuilt(); }
void CVeraneCertifySigningWorkflow::Backout() { notBuilt(); }
bool CVeraneCertifySigningWorkflow::DoSave() { notBuilt(); }
void CVeraneCertifySigningWorkflow::SetupNewSigDataParams(_t_VeraneNewSigDataParamsRec* out,
                                                          _t_VeraneBBoxRec* box) {
  notBuilt();
}
bool CVeraneCertifySigningWorkflow::PrepareMDPSetting() { notBuilt(); }
bool CVeraneCertifySigningWorkflow::PrepareWarnings() { notBuilt(); }
void CVeraneCertifySigningWorkflow::GenerateBrisvaleDict() { notBuilt(); }
bool CVeraneCertifySigningWorkflow::HasWarnings() const { notBuilt(); }
void CVeraneCertifySigningWorkflow::putAttestation(const CQSText& text) { notBuilt(); }
CVeraneJSCertifyWorkflow::CVeraneJSCertifyWorkflow(CVeraneDocument* document, VRMDPType level,
                                                   bool lockOwnField, const char* attestation)
    : CVeraneCertifySigningWorkflow(document) {
  notBuilt();
}
bool CVeraneJSCertifyWorkflow::PrepareSign(CVeraneSignature* signature, CVeraneHandler* handler,
                                           _t_QSPathNameRec* path, _t_QSFileSysRec* fileSys,
                                           _s_JVObjectRec* scriptHandler, _s_JVObjectRec* scriptInfo,
                                           bool allowUI) {
  notBuilt();
}
bool CVeraneJSCertifyWorkflow::PrepareMDPSetting() { notBuilt(); }
bool CVeraneJSCertifyWorkflow::PrepareWarnings() { notBuilt(); }

bool CVeraneSignature::Verify(CVeraneVerifyWorkflow* workflow) { notBuilt(); }
bool CVeraneSignature::Properties(CVeraneHandler* handler) { notBuilt(); }
bool CVeraneSignature::LegalInfo(CVeraneHandler* handler) { notBuilt(); }
bool CVeraneSignature::Unvalidate() { notBuilt(); }
bool CVeraneSignature::Revalidate() { notBuilt(); }
bool CVeraneSignature::MarkAsSigUnknown() { notBuilt(); }
void CVeraneSignature::FocusPageView() const { notBuilt(); }
void CVeraneSignature::RefreshVisualAppearance() { notBuilt(); }
_t_QVIconBundleRec6* CVeraneSignature::GetLargeStatusIcon() { notBuilt(); }
_t_QVIconBundleRec6* CVeraneSignature::GetSmallStatusIcon() { notBuilt(); }

bool CVeraneSignatureClone::IsSigned() const { notBuilt(); }
bool CVeraneSignatureClone::HasHandler(bool allowUI) const { notBuilt(); }
bool CVeraneSignatureClone::IsInvisible() const { notBuilt(); }
bool CVeraneSignatureClone::Sign(CVeraneSigningWorkflow* workflow) { notBuilt(); }
bool CVeraneSignatureClone::Clear(u16 flag) { notBuilt(); }
bool CVeraneSignatureClone::Delete() { notBuilt(); }
bool CVeraneSignatureClone::Verify(CVeraneVerifyWorkflow* workflow) { notBuilt(); }
bool CVeraneSignatureClone::Properties(CVeraneHandler* handler) { notBuilt(); }
bool CVeraneSignatureClone::LegalInfo(CVeraneHandler* handler) { notBuilt(); }
bool CVeraneSignatureClone::ClearNotify(u16 flag) { notBuilt(); }
bool CVeraneSignatureClone::Unvalidate() { notBuilt(); }
bool CVeraneSignatureClone::Revalidate() { notBuilt(); }
bool CVeraneSignatureClone::MarkAsSigUnknown() { notBuilt(); }
bool CVeraneSignatureClone::BackOut(CVeraneHandler* handler, u32 docFlags, bool appendOnly, bool hasSigs) {
  notBuilt();
}
bool CVeraneSignatureClone::InsertSignature(_t_PDDoc* document) { notBuilt(); }
bool CVeraneSignatureClone::RevertSignature() { notBuilt(); }
_t_QSTextRec* CVeraneSignatureClone::GetStringRep() const { notBuilt(); }
_t_QSTextRec* CVeraneSignatureClone::GetSummaryText() const { notBuilt(); }
_t_PDDoc* CVeraneSignatureClone::GetParentDoc() const { notBuilt(); }
CVeraneDocument* CVeraneSignatureClone::GetParentVeraneDoc() const { notBuilt(); }
CosObj CVeraneSignatureClone::GetField() const { notBuilt(); }
CosObj CVeraneSignatureClone::GetAnnot() const { notBuilt(); }
CVeraneSignatureFieldValue* CVeraneSignatureClone::GetSignatureValue() const { notBuilt(); }
i32 CVeraneSignatureClone::GetLowestByte() const { notBuilt(); }
_t_QSTextRec* CVeraneSignatureClone::GetFieldTitle() const { notBuilt(); }
i32 CVeraneSignatureClone::GetRevisionNum() const { notBuilt(); }
i32 CVeraneSignatureClone::GetDisplayedRevisionNum() const { notBuilt(); }
CQSCab CVeraneSignatureClone::GetByteRange() const { notBuilt(); }
bool CVeraneSignatureClone::ModifiedAfter() const { notBuilt(); }
VRSigStatus CVeraneSignatureClone::GetStatus() const { notBuilt(); }
_t_QSFixedRect CVeraneSignatureClone::GetBoundingRect() const { notBuilt(); }
void CVeraneSignatureClone::UpdateBoundingRect() { notBuilt(); }
void CVeraneSignatureClone::UpdateField(CosObj newField) { notBuilt(); }
void CVeraneSignatureClone::UpdateSigAnnot(CosObj removedWidget) { notBuilt(); }
i32 CVeraneSignatureClone::GetNumWidgets() { notBuilt(); }
Callback<CVeraneSignature::PreSaveProc> CVeraneSignatureClone::GetPreSaveProc() { notBuilt(); }
Callback<CVeraneSignature::OffsetProc> CVeraneSignatureClone::GetOffsetProc() { notBuilt(); }
bool CVeraneSignatureClone::IsDocAuthSig() const { notBuilt(); }
bool CVeraneSignatureClone::IsSigningDocAuthSig() const { notBuilt(); }
VRMDPType CVeraneSignatureClone::GetMDPSetting() const { notBuilt(); }
bool CVeraneSignatureClone::IsEditable() const { notBuilt(); }
CVeraneChanges* CVeraneSignatureClone::GetChanges() const { notBuilt(); }
std::unique_ptr<CVeraneSignature> CVeraneSignatureClone::Clone() { notBuilt(); }
CVeraneHandler* CVeraneSignatureClone::GetSignHandler(bool allowUI, _t_QSTextRec* error) { notBuilt(); }
bool CVeraneSignatureClone::CanSignUsingHandler(CVeraneHandler* handler, _t_QSTextRec* error) { notBuilt(); }
bool CVeraneSignatureClone::CanVerifyUsingHandler(CVeraneHandler* handler, _t_QSTextRec* error) const {
  notBuilt();
}
void CVeraneSignatureClone::FocusPageView() const { notBuilt(); }
void CVeraneSignatureClone::RefreshVisualAppearance() { notBuilt(); }
CVeraneDocument* CVeraneSignatureClone::GenerateSignedDocVersion() { notBuilt(); }
_t_QSFileRec* CVeraneSignatureClone::GenerateSignedVersionQSFile() { notBuilt(); }
CosObj CVeraneSignatureClone::GetRealAnnot(CosObj excluded) { notBuilt(); }
_t_QVIconBundleRec6* CVeraneSignatureClone::GetLargeStatusIcon() { notBuilt(); }
_t_QVIconBundleRec6* CVeraneSignatureClone::GetSmallStatusIcon() { notBuilt(); }
i32 CVeraneSignatureClone::GetPageNumber() { notBuilt(); }

CVeraneSignatureList::CVeraneSignatureList() : CVeraneBase(true) { notBuilt(); }
CVeraneSignatureList::CVeraneSignatureList(CVeraneSignatureList&&) noexcept = default;
CVeraneSignatureList::~CVeraneSignatureList() = default;
i32 CVeraneSignatureList::Add(std::unique_ptr<CVeraneSignature> signature) { notBuilt(); }
void CVeraneSignatureList::AddUnsorted(std::unique_ptr<CVeraneSignature> signature) { notBuilt(); }
std::unique_ptr<CVeraneSignature> CVeraneSignatureList::Remove(const CVeraneSignature* signature) {
  notBuilt();
}
void CVeraneSignatureList::Clear() { notBuilt(); }
void CVeraneSignatureList::SigDidChange(CVeraneSignature* signature) { notBuilt(); }
CVeraneSignature* CVeraneSignatureList::FindField(CosObj field) const { notBuilt(); }
CVeraneSignature* CVeraneSignatureList::FindAnnot(CosObj annotation) const { notBuilt(); }
CVeraneSignature* CVeraneSignatureList::FindFieldByName(CosObj name) const { notBuilt(); }
bool CVeraneSignatureList::HasSig(const CVeraneSignature* signature) const { notBuilt(); }
CVeraneSignature* CVeraneSignatureList::GetSig(i32 index, VeraneSortType order) const { notBuilt(); }
i32 CVeraneSignatureList::GetSigIndex(const CVeraneSignature* signature, VeraneSortType order) const {
  notBuilt();
}
CVeraneSignatureList CVeraneSignatureList::Clone() const { notBuilt(); }

i64 GetSigEOFFromByteRangeArray(CosObj byteRange) { notBuilt(); }
i32 iGetRevisionNumFromEOF(CVeraneDocument* document, i64 eof) { notBuilt(); }
CVeraneSignatureFieldValue::CVeraneSignatureFieldValue(CVeraneSignature* signature, CVeraneHandler* handler)
    : CVeraneSignatureValue(kFieldValue, nullptr) {
  notBuilt();
}
CVeraneSignatureFieldValue::~CVeraneSignatureFieldValue() = default;
i64 CVeraneSignatureFieldValue::GetEOF() { notBuilt(); }
CQSCab CVeraneSignatureFieldValue::GetByteRange() { notBuilt(); }
Atom CVeraneSignatureFieldValue::GetSubFilter() { notBuilt(); }
Atom CVeraneSignatureFieldValue::GetFilter() { notBuilt(); }
_t_QSDateRec* CVeraneSignatureFieldValue::GetTimeObject() { notBuilt(); }
_t_QSTextRec* CVeraneSignatureFieldValue::GetSignerName() { notBuilt(); }
_t_QSTextRec* CVeraneSignatureFieldValue::GetLocation() { notBuilt(); }
_t_QSTextRec* CVeraneSignatureFieldValue::GetReason() { notBuilt(); }
_t_QSTextRec* CVeraneSignatureFieldValue::GetStatusText(SigStatusText kind) { notBuilt(); }
_t_QSTextRec* CVeraneSignatureFieldValue::GetSigPropText(const char* name, i32 index) { notBuilt(); }
void CVeraneSignatureFieldValue::Verify(CVeraneVerifyWorkflow* workflow) { notBuilt(); }
bool CVeraneSignatureFieldValue::Unvalidate() { notBuilt(); }
bool CVeraneSignatureFieldValue::Revalidate() { notBuilt(); }
bool CVeraneSignatureFieldValue::MarkSigAsUnknown() { notBuilt(); }
CVeraneHandler* CVeraneSignatureFieldValue::GetHandler(bool allowUI, _t_QSTextRec* message) { notBuilt(); }
VRSigStatus CVeraneSignatureFieldValue::GetStatus() { notBuilt(); }
bool CVeraneSignatureFieldValue::GetSigPropTrustedDate(bool fallback) { notBuilt(); }
i32 CVeraneSignatureFieldValue::GetSigPropIconState() { notBuilt(); }
bool CVeraneSignatureFieldValue::ShouldShowSigAppearanceIcon() { notBuilt(); }
bool CVeraneSignatureFieldValue::IsSigner() { notBuilt(); }
bool CVeraneSignatureFieldValue::GetModSummary(_t_ModificationSummary* out) { notBuilt(); }
bool CVeraneSignatureFieldValue::GetDetailedModSummary(_t_DetailedModSummary* out) { notBuilt(); }
void CVeraneSignatureFieldValue::DiscardAnalysisContext() { notBuilt(); }
CVeraneSignatureFieldValue::CVeraneSignatureFieldValue(SigValueType type, CVeraneSignature* signature,
                                                       CVeraneHandler* handler)
    : CVeraneSignatureValue(kFieldValue, nullptr) {
  notBuilt();
}
bool CVeraneSignatureFieldValue::DoModEnumeration() { notBuilt(); }
void CVeraneSignatureFieldValue::GetSigModTime() { notBuilt(); }
void CVeraneSignatureFieldValue::discardStatus() { notBuilt(); }
CosObj CVeraneSignatureFieldValue::valueDict() const { notBuilt(); }
CQSCab CVeraneSignatureFieldValue::handlerProperties() { notBuilt(); }
_t_QSTextRec* CVeraneSignatureFieldValue::textEntry(Atom key, std::optional<CQSText>& cache) { notBuilt(); }
CVeraneCertifiedSigFieldValue::CVeraneCertifiedSigFieldValue(CVeraneSignature* signature,
                                                             CVeraneHandler* handler)
    : CVeraneSignatureFieldValue(signature, handler) {
  notBuilt();
}
void CVeraneCertifiedSigFieldValue::Verify(CVeraneVerifyWorkflow* workflow) { notBuilt(); }
bool CVeraneCertifiedSigFieldValue::Unvalidate() { notBuilt(); }
bool CVeraneCertifiedSigFieldValue::Revalidate() { notBuilt(); }
bool CVeraneCertifiedSigFieldValue::MarkSigAsUnknown() { notBuilt(); }
VRMDPType CVeraneCertifiedSigFieldValue::GetMDPSetting() const { notBuilt(); }
const miVector<CQSText>& CVeraneCertifiedSigFieldValue::GetBrisvaleWarnings() { notBuilt(); }
CosObj CVeraneCertifiedSigFieldValue::GetBrisvaleDict() const { notBuilt(); }
CQSText CVeraneCertifiedSigFieldValue::GetAuthorAttestation() const { notBuilt(); }
void CVeraneCertifiedSigFieldValue::refreshDocStatus() const { notBuilt(); }

CVeraneSigningWorkflow::CVeraneSigningWorkflow(CVeraneDocument* document) : CVeraneBase(false) { notBuilt(); }
CVeraneSigningWorkflow::~CVeraneSigningWorkflow() = default;
bool CVeraneSigningWorkflow::PrepareSign(CVeraneSignature* signature, CVeraneHandler* handler,
                                         _t_QSPathNameRec* path, _t_QSFileSysRec* fileSys,
                                         _s_JVObjectRec* scriptHandler, _s_JVObjectRec* scriptInfo,
                                         bool allowUI) {
  notBuilt();
}
bool CVeraneSigningWorkflow::BeginSign() { notBuilt(); }
CVeraneHandler* CVeraneSigningWorkflow::GetSigningHandler() { notBuilt(); }
bool CVeraneSigningWorkflow::NewSigData(_t_VeraneBBoxRec* box, void** data) { notBuilt(); }
bool CVeraneSigningWorkflow::SaveSignature() { notBuilt(); }
bool CVeraneSigningWorkflow::InsertSignature(bool fieldCreated) { notBuilt(); }
bool CVeraneSigningWorkflow::FinishSig() { notBuilt(); }
bool CVeraneSigningWorkflow::VerifySig() { notBuilt(); }
void CVeraneSigningWorkflow::Backout() { notBuilt(); }
void CVeraneSigningWorkflow::SetIsSigning(bool isSigning) { notBuilt(); }
bool CVeraneSigningWorkflow::CheckDocAuthSig() { notBuilt(); }
bool CVeraneSigningWorkflow::DoSaveAs() { notBuilt(); }
bool CVeraneSigningWorkflow::DoSave() { notBuilt(); }
bool CVeraneSigningWorkflow::NeedNewSigDataWithParams() const { notBuilt(); }
void CVeraneSigningWorkflow::SetupNewSigDataParams(_t_VeraneNewSigDataParamsRec* out, _t_VeraneBBoxRec* box) {
  notBuilt();
}
CVeraneSigningWorkflow::CVeraneSigningVerifyStepWorkflow::CVeraneSigningVerifyStepWorkflow(
    CVeraneDocument* document, CVeraneSignature* signature, CVeraneHandler* handler, _s_JVObjectRec* script)
    : CVeraneBasicVerifyWorkflow(document, signature, false, handler, script) {
  notBuilt();
}
CVeraneHandler* CVeraneSigningWorkflow::CVeraneSigningVerifyStepWorkflow::GetVerifyHandler() { notBuilt(); }
bool CVeraneSigningWorkflow::CVeraneSigningVerifyStepWorkflow::BeginVerify() { notBuilt(); }
VRSigStatus CVeraneSigningWorkflow::CVeraneSigningVerifyStepWorkflow::CallValidateSig() { notBuilt(); }
void CVeraneSigningWorkflow::withdrawPermission() { notBuilt(); }
bool ensureOnDisk(CVeraneDocument* document, bool allowUI) { notBuilt(); }

CVeraneBasicVerifyWorkflow::CVeraneBasicVerifyWorkflow(CVeraneDocument* document, CVeraneSignature* signature,
                                                       bool allowUI, CVeraneHandler* handler,
                                                       _s_JVObjectRec* script, Atom handlerId)
    : CVeraneVerifyWorkflow(document, signature) {
  notBuilt();
}
CVeraneHandler* CVeraneBasicVerifyWorkflow::GetVerifyHandler() { notBuilt(); }
bool CVeraneBasicVerifyWorkflow::BeginVerify() { notBuilt(); }
VRSigStatus CVeraneBasicVerifyWorkflow::CallValidateSig() { notBuilt(); }
