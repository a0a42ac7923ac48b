// A document's part in being saved and printed, and the form's flags that say how it may be saved.
#include "host/api/coretool.h"
#include "host/api/view.h"
#include "host/api/xfa.h"
#include "plugin/core/error_handler.h"
#include "plugin/core/guard.h"
#include "plugin/core/user_interface.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/mdp/references/doc_mdp.h"
#include "plugin/model/document/document.h"
#include "plugin/model/signature/signature.h"
#include "plugin/model/signature/signature_value.h"

namespace {

// /SigFlags
enum { kSignaturesExist = 1, kAppendOnly = 2 };

constexpr i32 kLineariseWholeFiles = 53;
constexpr i16 kSignedMinorVersion = 6;

CCosDict catalogOf(_t_PDDoc* document) { return CCosDoc(CPDDoc(document).getCosDoc()).getRoot(); }

// Nothing is written then.
void countAsSaved(_t_PDDoc* document) {
  hostPDModel_DocClearFlags(document, kDocNeedsSave | kDocSaveAsOnly);
  hostCos_DocSetDirty(hostPDModel_DocGetCosDoc(document), 0);
}

}  // namespace

CVeraneSignature* CVeraneDocument::SetNewSignature(CVeraneSignature* signature) {
  if (signature != m_pending) m_pendingInserted = false;
  return m_pending.set(signature);
}

// When this raises, the host's own save never runs and nobody says that the save is over. One that is refused
// hasn't begun: it may lie within the save that signs.
void CVeraneDocument::Save(_t_PDDocSaveParams* params) {
  const bool isSigning = m_pending.joins(*params);
  guard([&] { prepareSave(params, isSigning); },
        [&](const HostError& error) {
          CancelSave();
          throw error;
        });
}

// Whether the file may be written anew is decided by how the document was before the signature came in.
void CVeraneDocument::prepareSave(_t_PDDocSaveParams* params, bool isSigning) {
  m_doingSave = true;
  m_fieldBalance = 0;
  m_rebuildAfterSave = false;
  _t_CosDoc* const cosDocument = hostPDModel_DocGetCosDoc(*this);

  const bool onlyGrows = MayOnlyGrow();
  bool reportOffsets = false;
  if (isSigning) {
    reportOffsets = insertPending();
    if (!onlyGrows && !IsExternal() && IsCurrentPDFVersion()) {
      if (params->minorVersion < kSignedMinorVersion) {
        params->minorVersion = kSignedMinorVersion;
        hostCoreTool_CosDocSetMinorVersion(cosDocument, kSignedMinorVersion);
      }
      params->flags = static_cast<u8>((params->flags | kSaveWhole) & ~kSaveAppended);
      if (hostQuenView_GetPref(kLineariseWholeFiles)) params->flags |= kSaveLinearised;
    } else if (IsExternal()) {
      params->flags = static_cast<u8>((params->flags | kSaveAppended) & ~kSaveWhole);
    }
    const bool mayCompact = IsSigned() && params->newPath && IsCurrentPDFVersion() &&
                            !hostCos_DocNoCompactTestA(cosDocument) &&
                            !hostCos_DocNoCompactTestB(cosDocument);
    params->revisionsToCompact = mayCompact ? static_cast<u32>(GetNumSubFilesToCompact()) : 0;
  }

  // A file written anew may number its objects differently; the others find their fields again by name.
  for (i32 i = 0; i < NumSigs(); ++i) {
    if (CVeraneSignature* signature = m_signatures.GetSig(i); signature != m_pending) signature->GetSigName();
  }
  if (reportOffsets) {
    CVeraneSignature* const pending = m_pending;
    params->preSave = pending->GetPreSaveProc();
    params->offset = pending->GetOffsetProc();
    params->preSaveData = params->offsetData = pending;
  }
  if (onlyGrows) appendTo(params);
  if (params->flags & kSaveLinearised) m_rebuildAfterSave = true;
}

// True when the handler wants to know where things are in the file.
bool CVeraneDocument::insertPending() {
  const CVeraneErrorHandler* errors = gpMain->GetErrorHandler();
  const size_t errorsBefore = errors->NumErrors();
  bool inserted = true;
  if (!m_pendingInserted) {
    CVeraneSignature* const pending = m_pending;
    if (pending->GetField() == CosObj()) m_fieldBalance = -1;
    inserted = pending->InsertSignature(*this);
    m_pendingInserted = true;
  }
  if (errors->NumErrors() > errorsBefore) hostCore_Raise(kErrSigningSaveAborted);
  return inserted;
}

// A signed document only grows, and one that allows no changes at all stays as it is.
void CVeraneDocument::appendTo(_t_PDDocSaveParams* params) {
  params->flags &= static_cast<u8>(~kSaveWhole);
  if (GetMDPSetting() == kMDPNoChanges) {
    countAsSaved(*this);
    // Others may note something in it when they hear of the save. Callers use their parameters again, also
    // for other documents.
    params->preSave = [](_t_PDDoc* document, _t_PDDocPreSaveInfo*, void*) {
      if (gpMain->GetDoc(document)->GetMDPSetting() == kMDPNoChanges) countAsSaved(document);
    };
    return;
  }
  params->flags |= kSaveAppended;
  if (gXFAHFT && hostXFA_DocHasXFA(*this)) {
    params->revisionsToCompact = static_cast<u32>(GetNumSubFilesToCompact());
    params->flags |= kSaveCompact;
  }
}

i32 CVeraneDocument::GetNumSubFilesToCompact() {
  const CVeraneSignature* highest = GetHighSig();
  const i32 revision = highest ? highest->GetRevisionNum() : -1;
  return revision < 0 ? 0 : GetNumRevisions() - revision;
}

bool CVeraneDocument::IsCurrentPDFVersion() const {
  if (!static_cast<_t_PDDoc*>(*this)) return false;
  i16 major = 0, minor = 0;
  hostPDModel_DocGetVersion(*this, &major, &minor);
  return major < 1 || (major == 1 && minor <= kSignedMinorVersion);
}

// --- what the host announces ---

void CVeraneDocument::WillSave(const _t_PDDocSaveParams* params) {
  UnvalidateAllSigs();
  if (params->flags & kSaveLinearised) m_rebuildAfterSave = true;
}

void CVeraneDocument::DidSave() {
  m_pending.saveEnded(true);
  if (std::exchange(m_rebuildAfterSave, false)) rebuildSignatures();
  leaveSave();
  m_temporaryCopy = false;
  if (static_cast<_t_QVDoc*>(*this)) m_title = CQSText(nullptr);  // under a new name there is another one
  if (CDocMDPHandler::GetAuthorSig(*this) != CosObj()) RefreshStatus();
  if (SignaturesPanel* panel = gpMain->GetPanel()) panel->Rebuild(this);
  if (!m_pending.isUnfinished()) RevalidateAllSigs();
}

void CVeraneDocument::CancelSave() {
  m_pending.saveEnded(false);
  m_rebuildAfterSave = false;
  leaveSave();
  if (SignaturesPanel* panel = gpMain->GetPanel()) panel->Rebuild(this);
}

// Fields that appeared meanwhile get their objects now.
void CVeraneDocument::leaveSave() {
  m_doingSave = false;
  if (std::exchange(m_fieldBalance, 0) != 0) hostVerane_AddedSig(*this);
}

void CVeraneDocument::rebuildSignatures() {
  for (i32 i = NumSigs(); i-- > 0;) {
    CVeraneSignature* signature = m_signatures.GetSig(i);
    if (signature != m_pending && !signature->RebuildFromName()) ReleaseSig(signature);
  }
}

void CVeraneDocument::DidPrint() {
  m_printing = false;
  if (std::exchange(m_unknownPending, false)) MarkAllSigsAsUknown();
}

// --- /SigFlags ---

i32 CVeraneDocument::GetDocFlags(_t_PDDoc* document) {
  return guard(
      [&] {
        const CCosInteger flags = CCosDict(catalogOf(document).get(QuenForm_K)).get(SigFlags_K);
        return flags.getType() == kCosInteger ? flags.value() : 0;
      },
      fail(0));
}

void CVeraneDocument::SetDocFlags(_t_PDDoc* document, i32 flags) {
  const CCosDict catalog = catalogOf(document);
  if (flags == GetDocFlags(document) || catalog.getType() != kCosDict) return;
  const CCosDoc cosDocument(catalog.getCosDoc());
  CCosDict form = catalog.get(QuenForm_K);
  if (form.getType() != kCosDict) {
    form = cosDocument.newDict(4, true);
    form.put(Fields_K, cosDocument.newArray(0, false));
    catalog.put(QuenForm_K, form);
  }
  form.put(SigFlags_K, cosDocument.newInteger(flags));
}

i32 CVeraneDocument::sigFlags() {
  if (m_sigFlags < 0 && static_cast<_t_PDDoc*>(*this)) m_sigFlags = GetDocFlags(*this);
  return std::max(m_sigFlags, 0);
}

void CVeraneDocument::setSigFlag(i32 flag, bool on) {
  m_sigFlags = on ? sigFlags() | flag : sigFlags() & ~flag;
  if (static_cast<_t_PDDoc*>(*this)) SetDocFlags(*this, m_sigFlags);
}

bool CVeraneDocument::MayOnlyGrow() { return IsSigned() || FlagAppendSaveOnly(); }
bool CVeraneDocument::FlagHasSigs() { return sigFlags() & kSignaturesExist; }
void CVeraneDocument::FlagHasSigs(bool on) { setSigFlag(kSignaturesExist, on); }
bool CVeraneDocument::FlagAppendSaveOnly() { return sigFlags() & kAppendOnly; }
void CVeraneDocument::FlagAppendSaveOnly(bool on) { setSigFlag(kAppendOnly, on); }
