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
// Since this is marked noreturn, functions with a result need no return statement after it. That
// holds only as long as hostCore_Raise does not come back. A caller gets kErrNotAvailable as a
// raised error and no result at all, so testing a return value does not catch it; a guard does.
[[noreturn]] void notBuilt() { hostCore_Raise(kErrNotAvailable); }
}  // namespace

// The base is built before the body raises. No document comes into being, so its destructor does
// not run either; only the base and the members built so far are taken down again.
CVeraneDocument::CVeraneDocument() : CVeraneBase(true) { notBuilt(); }
CVeraneDocument::CVeraneDocument(_t_PDDoc* document) : CVeraneBase(true) { notBuilt(); }
CVeraneDocument::CVeraneDocument(_t_QVDoc* document) : CVeraneBase(true) { notBuilt(); }
// Defaulted instead of raising like the rest: destructors are noexcept unless declared otherwise,
// and an exception leaving one ends the program.
CVeraneDocument::~CVeraneDocument() = default;
void CVeraneDocument::Initialize() { notBuilt(); }
// The signing code passes *m_parent straight to host functions, as in
// hostPDModel_DocGetFlags(*m_parent), which calls this conversion without naming it. An error
// raised here can therefore come from a line that shows no call on the document.
CVeraneDocument::operator _t_PDDoc*() const { notBuilt(); }
CVeraneDocument::operator _t_QVDoc*() const { notBuilt(); }
i32 CVeraneDocument::GetNumPages() const { notBuilt(); }
CQSText CVeraneDocument::GetDocTitle(_t_QVDoc* document) { notBuilt(); }
CQSText CVeraneDocument::GetNewTitle() { notBuilt(); }
void CVeraneDocument::SetDocTitle(const _t_QSTextRec* title) { notBuilt(); }
bool CVeraneDocument::IsExternal() const { notBuilt(); }
bool CVeraneDocument::IsTemp() const { notBuilt(); }
void CVeraneDocument::DidOpenAtQVLayer() { notBuilt(); }
void CVeraneDocument::DidCloseAtQVLayer() { notBuilt(); }
void CVeraneDocument::OpenAsQVDoc(bool flagA, bool flagB) { notBuilt(); }
// Sign asks this first, before any guard is in place, so an error raised here goes to the caller
// of Sign and not into the log.
bool CVeraneDocument::IsOnDisk() { notBuilt(); }
void CVeraneDocument::FinishedDownloadingDoc() { notBuilt(); }
void CVeraneDocument::StartPollingDownloadStatus() { notBuilt(); }
bool CVeraneDocument::IsSigned() const { notBuilt(); }
bool CVeraneDocument::IsCertified() { notBuilt(); }
bool CVeraneDocument::HasUserSigs() { notBuilt(); }
CVeraneSignature* CVeraneDocument::GetDocAuthSig(bool onlyWhenCertified) { notBuilt(); }
VRMDPType CVeraneDocument::GetMDPSetting() { notBuilt(); }
CQSText CVeraneDocument::GetMDPSettingText() { notBuilt(); }
CosObj CVeraneDocument::GetBrisvaleWarningsDict() { notBuilt(); }
bool CVeraneDocument::DocHasFieldMDP() { notBuilt(); }
bool CVeraneDocument::HasHandler(bool allowUI) const { notBuilt(); }
// While signing, this is called only after IsSigned has confirmed the result and the document's
// flags have been set to their final state. Whoever reacts to the change sees those flags and not
// the ones the save left behind.
void CVeraneDocument::SigDidChange(CVeraneSignature* signature) { notBuilt(); }
void CVeraneDocument::ResetCachedData() { notBuilt(); }
// The signature is handed over with the call itself. When the call raises, it is destroyed
// together with the parameter, and a plain pointer that the caller kept to it is no longer valid.
void CVeraneDocument::AddSig(std::unique_ptr<CVeraneSignature> signature) { notBuilt(); }
void CVeraneDocument::EnsureSig(CosObj annotation) { notBuilt(); }
void CVeraneDocument::EnsureSig(CPDField* field) { notBuilt(); }
void CVeraneDocument::EnsureCosSig(CosObj field, const char* name) { notBuilt(); }
void CVeraneDocument::EnsureSpawnedSig(CosObj field) { notBuilt(); }
void CVeraneDocument::RemoveNonExistentSigs() { notBuilt(); }
CVeraneSignature* CVeraneDocument::FindSigAnnot(CosObj annotation) const { notBuilt(); }
CVeraneSignature* CVeraneDocument::FindSigField(CosObj field) const { notBuilt(); }
CVeraneSignature* CVeraneDocument::FindSigFieldByName(CosObj name) const { notBuilt(); }
void CVeraneDocument::EnumSignatures(
    Callback<HostBool(_t_PDDoc* document, CosObj field, void* data)> procedure, void* data) {
  notBuilt();
}
CVeraneSignatureList* CVeraneDocument::GetActiveSigs() const { notBuilt(); }
CVeraneDataSignatureRefList* CVeraneDocument::GetActiveDataSigs() const { notBuilt(); }
void CVeraneDocument::ClearSigAnnot(CosObj annotation) { notBuilt(); }
void CVeraneDocument::ClearSigField(CosObj field) { notBuilt(); }
void CVeraneDocument::UnvalidateSigAnnot(CosObj annotation) { notBuilt(); }
void CVeraneDocument::UnvalidateSigField(CosObj field) { notBuilt(); }
void CVeraneDocument::RemoveSigAnnot(CosObj annotation) { notBuilt(); }
void CVeraneDocument::RemoveSigField(CosObj field) { notBuilt(); }
void CVeraneDocument::DeleteSigAnnot(CosObj annotation) { notBuilt(); }
void CVeraneDocument::DeleteSigField(CosObj field) { notBuilt(); }
void CVeraneDocument::DeleteSig(CVeraneSignature* signature) { notBuilt(); }
void CVeraneDocument::RemoveSigWidget(CosObj field, CosObj annotation) { notBuilt(); }
void CVeraneDocument::FlagWillRemove(CosObj annotation) { notBuilt(); }
void CVeraneDocument::DoRemove() { notBuilt(); }
// Ownership goes to the caller. Sign drops the result, so a signature returned there is destroyed
// within that very statement; that is why the call comes last and only a local variable is
// returned after it.
std::unique_ptr<CVeraneSignature> CVeraneDocument::ReleaseSig(const CVeraneSignature* signature) {
  notBuilt();
}
bool CVeraneDocument::SignPage(CVeraneSigningWorkflow& workflow, CVeraneHandler* handler, _t_PDPage* page,
                               _t_QSFixedRect rect, bool invisible) {
  notBuilt();
}
// Signing puts the save between this and RevalidateAllSigs. It reads kDocNeedsSave after the save
// but before the revalidation, so a change of that flag by the revalidation is not carried into
// the final state.
void CVeraneDocument::UnvalidateAllSigs() { notBuilt(); }
void CVeraneDocument::RevalidateAllSigs() { notBuilt(); }
void CVeraneDocument::MarkAllSigsAsUknown() { notBuilt(); }
bool CVeraneDocument::ClearAllSigs() { notBuilt(); }
bool CVeraneDocument::VerifyAllSigs(bool includeCertifying) { notBuilt(); }
// Sign registers the signature before the save and passes null once the attempt is over, on
// failure only after BackOut. The document thus knows during both the save and the undoing which
// signature is meant.
CVeraneSignature* CVeraneDocument::SetNewSignature(CVeraneSignature* signature) { notBuilt(); }
void CVeraneDocument::Save(_t_PDDocSaveParams* params) { notBuilt(); }
void CVeraneDocument::WillSave(const _t_PDDocSaveParams* params) { notBuilt(); }
void CVeraneDocument::DidSave() { notBuilt(); }
void CVeraneDocument::CancelSave() { notBuilt(); }
i32 CVeraneDocument::GetNumSubFilesToCompact() { notBuilt(); }
bool CVeraneDocument::IsCurrentPDFVersion() const { notBuilt(); }
i32 CVeraneDocument::GetDocFlags(_t_PDDoc* document) { notBuilt(); }
void CVeraneDocument::SetDocFlags(_t_PDDoc* document, i32 flags) { notBuilt(); }
// Without an argument these overloads read the flag, with one they set it. Sign reads both flags
// before anything changes, commit sets both to true inside the save, and BackOut is given the
// earlier values.
bool CVeraneDocument::FlagHasSigs() { notBuilt(); }
void CVeraneDocument::FlagHasSigs(bool on) { notBuilt(); }
bool CVeraneDocument::FlagAppendSaveOnly() { notBuilt(); }
void CVeraneDocument::FlagAppendSaveOnly(bool on) { notBuilt(); }
void CVeraneDocument::DidPrint() { notBuilt(); }
i64 CVeraneDocument::GetEOF(_t_PDDoc* document) { notBuilt(); }
i32 CVeraneDocument::GetNumRevisions() const { notBuilt(); }
// SignedCopy asks this before it has a copy built. On false it builds none, and its get() returns
// null.
bool CVeraneDocument::VerifyEOF(i64 eof) const { notBuilt(); }
i64 CVeraneDocument::GetRevEOF(i32 i) const { notBuilt(); }
CVeraneSignature* CVeraneDocument::GetHighSig() const { notBuilt(); }
CVeraneSignatureList CVeraneDocument::GetSortedSignedSigList() const { notBuilt(); }
i32 CVeraneDocument::GetDisplayedNumRevisions() const { notBuilt(); }
i64 CVeraneDocument::GetDisplayedRevEOF(i32 revision) const { notBuilt(); }
bool CVeraneDocument::ModifiedAfterSig(const CVeraneSignature* signature) const { notBuilt(); }
bool CVeraneDocument::ModifiedAfterSigVal(CVeraneSignatureFieldValue* value) const { notBuilt(); }
bool CVeraneDocument::ModifiedAfterLastSig() const { notBuilt(); }
// The caller owns the result, unlike that of BuildDocCopy, which is a plain pointer that
// SignedCopy gives up through gpMain->RemoveDocFromCache and must not delete.
std::unique_ptr<CVeraneTempFile> CVeraneDocument::BuildTempFileDocCopy(i64 eof) const { notBuilt(); }
CVeraneDocument* CVeraneDocument::BuildDocCopy(i64 eof, bool openWithDocModel) { notBuilt(); }
_t_QSFileRec* CVeraneDocument::BuildDocCopyQSFile(i64 eof) const { notBuilt(); }
bool CVeraneDocument::IsFieldAPRegenerated(CPDField* field) const { notBuilt(); }
void CVeraneDocument::AddFieldAPRegenerated(CPDField* field) { notBuilt(); }
void CVeraneDocument::EraseFieldAPRegenerated(CPDField* field) { notBuilt(); }
void CVeraneDocument::StartDynamicRendering() { notBuilt(); }
void CVeraneDocument::EndDynamicRendering() { notBuilt(); }
void CVeraneDocument::RemoveCachedSigValues(const CQSText& name) { notBuilt(); }
void CVeraneDocument::adopt(_t_QVDoc* document) { notBuilt(); }
void CVeraneDocument::readFields() { notBuilt(); }
bool CVeraneDocument::isDynamicForm() const { notBuilt(); }
void CVeraneDocument::cacheDocStatus() { notBuilt(); }
i32 CVeraneDocument::sigFlags() { notBuilt(); }
void CVeraneDocument::setSigFlag(i32 flag, bool on) { notBuilt(); }
void CVeraneDocument::refreshStatus(bool showDialog) const { notBuilt(); }
void CVeraneDocument::insertPending() { notBuilt(); }
void CVeraneDocument::rebuildSignatures() { notBuilt(); }
void CVeraneDocument::keepSigValue(CVeraneSignature* signature, CosObj annotation, const CQSText& name) {
  notBuilt();
}
void CVeraneDocument::forget(CVeraneSignature* signature) { notBuilt(); }
void CVeraneDocument::deleteSignature(CVeraneSignature* signature) { notBuilt(); }
bool CVeraneDocument::setAsTempDoc(CVeraneTempFile& file) { notBuilt(); }
HostBool CVeraneDocument::ProcessEntireFileCB(_t_PDDoc* document, i8 status, void* data) { notBuilt(); }

// The members are set before the body raises, and it raises whatever grantNow says. As the object
// is never complete, its destructor does not run.
ElevatePDDocPermissions::ElevatePDDocPermissions(_t_PDDoc* document, u32 object, u32 operation, bool grantNow,
                                                 Mode mode)
    : m_document(document), m_object(object), m_operation(operation), m_mode(mode) {
  notBuilt();
}
ElevatePDDocPermissions::~ElevatePDDocPermissions() = default;
void ElevatePDDocPermissions::Grant() { notBuilt(); }

CVeraneSignature::CVeraneSignature(CVeraneDocument* document, _t_PDPage* page, const _t_QSFixedRect& rect)
    : CVeraneBase(true) {
  notBuilt();
}
CVeraneSignature::CVeraneSignature(CVeraneDocument* document, CosObj field) : CVeraneBase(true) {
  notBuilt();
}
CVeraneSignature::CVeraneSignature(CVeraneDocument* document, CosObj field, CosObj widget)
    : CVeraneBase(true) {
  notBuilt();
}
CVeraneSignature::~CVeraneSignature() = default;
bool CVeraneSignature::IsSigned() const { notBuilt(); }
bool CVeraneSignature::HasHandler(bool allowUI) const { notBuilt(); }
bool CVeraneSignature::IsInvisible() const { notBuilt(); }
bool CVeraneSignature::Sign(CVeraneSigningWorkflow* workflow) { notBuilt(); }
bool CVeraneSignature::Clear(u16 flag) { notBuilt(); }
bool CVeraneSignature::Delete() { notBuilt(); }
bool CVeraneSignature::ClearNotify(u16 flag) { notBuilt(); }
// Sign calls this only when the document's flags were recorded, which happens once NewSigData has
// succeeded; an attempt that fails earlier has nothing to undo. By then endSigning has freed the
// signature data and cleared the offsets, so neither can be used here.
bool CVeraneSignature::BackOut(CVeraneHandler* handler, u32 docFlags, bool appendOnly, bool hasSigs) {
  notBuilt();
}
bool CVeraneSignature::InsertSignature(_t_PDDoc* document) { notBuilt(); }
// Signing gets here only when the handler has no error text and has finished the value in the
// file. True alone is not enough: the cached data is reset next, and IsSigned must then confirm
// the signature.
bool CVeraneSignature::RevertSignature() { notBuilt(); }
_t_QSTextRec* CVeraneSignature::GetStringRep() const { notBuilt(); }
_t_QSTextRec* CVeraneSignature::GetSummaryText() const { notBuilt(); }
_t_PDDoc* CVeraneSignature::GetParentDoc() const { notBuilt(); }
CVeraneDocument* CVeraneSignature::GetParentVeraneDoc() const { notBuilt(); }
CosObj CVeraneSignature::GetField() const { notBuilt(); }
CosObj CVeraneSignature::GetAnnot() const { notBuilt(); }
CVeraneSignatureFieldValue* CVeraneSignature::GetSignatureValue() const { notBuilt(); }
i32 CVeraneSignature::GetLowestByte() const { notBuilt(); }
_t_QSTextRec* CVeraneSignature::GetFieldTitle() const { notBuilt(); }
i32 CVeraneSignature::GetRevisionNum() const { notBuilt(); }
i32 CVeraneSignature::GetDisplayedRevisionNum() const { notBuilt(); }
CQSCab CVeraneSignature::GetByteRange() const { notBuilt(); }
bool CVeraneSignature::ModifiedAfter() const { notBuilt(); }
VRSigStatus CVeraneSignature::GetStatus() const { notBuilt(); }
_t_QSFixedRect CVeraneSignature::GetBoundingRect() const { notBuilt(); }
// Sign calls this when the page index is negative and then looks at the index again. If it is
// still negative, signing stops with an error before the workflow or the document has been
// touched.
void CVeraneSignature::UpdateBoundingRect() { notBuilt(); }
void CVeraneSignature::UpdateField(CosObj newField) { notBuilt(); }
void CVeraneSignature::UpdateSigAnnot(CosObj removedWidget) { notBuilt(); }
i32 CVeraneSignature::GetNumWidgets() { notBuilt(); }
Callback<CVeraneSignature::PreSaveProc> CVeraneSignature::GetPreSaveProc() { notBuilt(); }
Callback<CVeraneSignature::OffsetProc> CVeraneSignature::GetOffsetProc() { notBuilt(); }
bool CVeraneSignature::IsDocAuthSig() const { notBuilt(); }
VRMDPType CVeraneSignature::GetMDPSetting() const { notBuilt(); }
bool CVeraneSignature::IsEditable() const { notBuilt(); }
bool CVeraneSignature::RebuildFromName() { notBuilt(); }
std::unique_ptr<CVeraneSignature> CVeraneSignature::Clone() { notBuilt(); }
CVeraneDocument* CVeraneSignature::GenerateSignedDocVersion() { notBuilt(); }
_t_QSFileRec* CVeraneSignature::GenerateSignedVersionQSFile() { notBuilt(); }
// After the save, signing calls this with an empty object, so no widget is excluded. An empty
// result leaves m_widget as it was; any other replaces it before the change of appearance is
// announced.
CosObj CVeraneSignature::GetRealAnnot(CosObj excluded) { notBuilt(); }
i32 CVeraneSignature::GetPageNumber() { notBuilt(); }
void CVeraneSignature::ResetCachedData() { notBuilt(); }
_t_QSTextRec* CVeraneSignature::GetSigName() { notBuilt(); }
// createField passes a name that no field had when it looked. With three signatures in the list,
// this one included, the count starts at 2 and the first try is "Signature3"; if that is taken,
// "Signature4" follows.
void CVeraneSignature::SetSigName(const char* name) { notBuilt(); }
void CVeraneSignature::addCosObj2Monitor(_t_VeraneOffsetRec* record) { notBuilt(); }
bool CVeraneSignature::ResetField() { notBuilt(); }
CosObj CVeraneSignature::FieldToAnnot(CosObj field) { notBuilt(); }
CosObj CVeraneSignature::AnnotToField(CosObj annotation) { notBuilt(); }
void CVeraneSignature::PDPageMapRectToBB(_t_PDPage* page, const _t_QSFixedRect& rect, _t_VeraneBBoxRec* out) {
  notBuilt();
}
// CVeraneSignatureClone has this run implicitly before it stores its source, so making a clone
// raises too.
CVeraneSignature::CVeraneSignature() : CVeraneBase(true) { notBuilt(); }
void CVeraneSignature::cacheFieldStatus() const { notBuilt(); }
void CVeraneSignature::createField(CVeraneDocument* document) { notBuilt(); }
// An error raised here does not get out of Sign, which guards its broadcasts. One raised for
// kSigWillSign still ends the attempt, before the flags are recorded and hence without BackOut.
void CVeraneSignature::broadcast(VRNotificationType type) const { notBuilt(); }
void CVeraneSignature::sign(CVeraneHandler* handler) { notBuilt(); }
void CVeraneSignature::endSigning(CVeraneHandler* handler) { notBuilt(); }
void CVeraneSignature::placeOn(CosObj widget, i32 page) { notBuilt(); }
i32 iGetPageNum(_t_PDDoc* document, CosObj widget) { notBuilt(); }
CosObj iGetRealAnnot(_t_PDDoc* document, CosObj fieldOrWidget, CosObj excluded, i32* pageOut) { notBuilt(); }

CVeraneTempFile::CVeraneTempFile(CQSFile file, CQSPathName path) : CVeraneBase(false) { notBuilt(); }
// Members go in reverse order of declaration: the objects of the revision first, then the path,
// and the open file last.
CVeraneTempFile::~CVeraneTempFile() = default;
_t_CosDoc* CVeraneTempFile::GetCosDoc() { notBuilt(); }
bool CVeraneTempFile::attachTo(_t_QSFileRec* owner) { notBuilt(); }
// The header promises null when the host refuses, but here the call raises, so a test for null is
// not reached.
_t_QSFileRec* CVeraneTempFile::release() { notBuilt(); }
