#include "plugin/model/document/document.h"

#include "host/api/core.h"
#include "host/api/userinterface.h"
#include "host/api/view.h"
#include "host/api/xfa.h"
#include "plugin/core/call_from_outside.h"
#include "plugin/core/error_handler.h"
#include "plugin/core/guard.h"
#include "plugin/core/handler.h"
#include "plugin/core/user_interface.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/mdp/references/doc_mdp.h"
#include "plugin/mdp/references/signature_reference.h"
#include "plugin/model/signature/signature.h"
#include "plugin/model/viewer/selection_server.h"
#include "plugin/model/workflow/verify_workflow.h"

namespace {

enum StatusBit : i32 { kHasUserSigs = 1, kIsCertified = 2 };

}  // namespace

// --- construction ---

CVeraneDocument::CVeraneDocument() : CVeraneBase(true) {}

CVeraneDocument::CVeraneDocument(_t_PDDoc* document) : CVeraneBase(true), m_document(document) {
  if (!gpMain->IsHeadless()) m_viewerDocument = hostQuenView_DocFromPDDoc(document);
  m_title = GetDocTitle(m_viewerDocument);
}

CVeraneDocument::CVeraneDocument(_t_QVDoc* document)
    : CVeraneBase(true),
      m_document(hostQuenView_DocGetPDDoc(document)),
      m_viewerDocument(document),
      m_title(GetDocTitle(document)) {}

// The signatures go after what points to them, and while all that they may ask for is still there. Usually
// the host is closing the document at this moment; only a revision that the plug-in opened for itself is
// dropped earlier.
CVeraneDocument::~CVeraneDocument() {
  guard(
      [&] {
        ResetCachedData();
        if (CVeraneSelServer* selection = gpMain->GetSelServer()) selection->ClearSelection(this);
        if (SignaturesPanel* panel = gpMain->GetPanel()) panel->DocDestroyed(this);
        m_signatures.Clear();
        m_dataSignatures.clear();
        if (m_temporaryCopy && !m_viewerDocument && CPDDoc(m_document).isValid())
          hostPDModel_DocClose(m_document);
      },
      swallow);
}

void CVeraneDocument::Initialize() {
  if (m_initialised) return;
  m_initialised = true;
  if (gXFAHFT) hostXFA_DocSetDataSigProc(*this, fromOutside<DataSignatureList::RefreshDataSigListProc>);
  if (!IsExternal()) {
    m_onDisk = true;
    readFields();
  }
  for (const CVeraneHandler* handler : gpMain->GetHandlers()) handler->DocOpen(*this);
}

// The forms layer announces each field when it first reads them, and that is what makes the signature
// objects.
void CVeraneDocument::readFields() {
  guard(
      [&] {
        const auto stopAtOnce = [](CPDField*, void*) -> HostBool { return 0; };
        hostQuenForm_DocEnumFields(*this, 1, 1, stopAtOnce, nullptr);
      },
      swallow);
  m_dataSignatures.PopulateDataSigList();
}

// --- the document ---

CVeraneDocument::operator _t_PDDoc*() const {
  if (!m_document) m_document = hostQuenView_DocGetPDDoc(m_viewerDocument);
  return m_document;
}

CVeraneDocument::operator _t_QVDoc*() const {
  if (!m_viewerDocument && !gpMain->IsHeadless()) m_viewerDocument = hostQuenView_DocFromPDDoc(m_document);
  return m_viewerDocument;
}

i32 CVeraneDocument::GetNumPages() const { return hostPDModel_DocGetNumPages(*this); }

CQSText CVeraneDocument::GetDocTitle(_t_QVDoc* document) {
  if (!document) return CQSText(nullptr);
  CQSText title;
  hostQuenView_WindowGetTitle(hostQuenView_DocGetWindow(document), title);
  return title;
}

CQSText CVeraneDocument::GetNewTitle() {
  if (m_title.isEmpty()) m_title = GetDocTitle(*this);
  return m_title;
}

void CVeraneDocument::SetDocTitle(const _t_QSTextRec* title) { m_title.set(title); }

bool CVeraneDocument::IsExternal() const { return hostQuenView_DocIsExternal(*this); }

bool CVeraneDocument::IsTemp() const {
  constexpr u32 kTemporary = kDocSaveAsOnly | kDocNoUserFile;
  return (hostPDModel_DocGetFlags(*this) & kTemporary) == kTemporary;
}

// --- its window, and files that are still arriving ---

void CVeraneDocument::DidOpenAtQVLayer() {
  m_viewerNotified = true;
  if (!m_viewerDocument) m_viewerDocument = hostQuenView_DocFromPDDoc(*this);
}

void CVeraneDocument::DidCloseAtQVLayer() {
  m_viewerDocument = nullptr;
  m_viewerNotified = false;
}

bool CVeraneDocument::OpenAsQVDoc(bool flagA, bool flagB) {
  if (static_cast<_t_QVDoc*>(*this)) return true;
  return guard(
      [&] {
        _t_QVDocOpenParams params;
        for (u16& flag : params.flagA) flag = flagA;
        for (u16& flag : params.flagB) flag = flagB;
        const bool isOpened = hostQuenView_DocOpenFromPDDocWithParams(*this, m_title, &params);
        m_viewerDocument = hostQuenView_DocFromPDDoc(*this);
        return isOpened;
      },
      logAs(IDS_VERANEERR_ROLL, false));
}

bool CVeraneDocument::IsOnDisk() {
  if (m_onDisk) return true;
  // One that was closed on the way never arrives.
  _t_QVDoc* const window = hostQuenView_DocFromPDDoc(*this);
  if (window && !hostQuenView_DocIsDownloading(window)) FinishedDownloadingDoc();
  return m_onDisk;
}

void CVeraneDocument::FinishedDownloadingDoc() {
  m_downloadPolling = false;
  if (m_onDisk) return;
  m_onDisk = true;
  readFields();
  if (SignaturesPanel* panel = gpMain->GetPanel()) panel->RefreshPanel(this, 0);

  CVeraneSignature* certifying = GetDocAuthSig(true);
  if (certifying && certifying->GetStatus() == kSigNotValidated)
    CVeraneBasicVerifyWorkflow(this, certifying).BeginVerify();
  if (certifying || HasUserSigs()) {
    const auto isWanted = [] {
      return hostQuenView_PrefGetBool("DocumentStatus", hostCore_AtomGetString(DocCertifiedStatus_K), 1);
    };
    RefreshStatus(certifying && !hostQuenViewUserInterface_DocStatusAlreadyHandled(*this) && isWanted());
  }
  for (i32 i = 0; i < NumSigs(); ++i) m_signatures.GetSig(i)->UpdateSigAnnot({});
  WatchFormContents();
}

void CVeraneDocument::StartPollingDownloadStatus() {
  if (m_downloadPolling) return;
  m_downloadPolling = true;
  hostPDModel_DocRequestEntireFile(*this, ProcessEntireFileCB, nullptr);
}

// The context may have gone since it asked.
HostBool CVeraneDocument::ProcessEntireFileCB(_t_PDDoc* document, i8 status, void*) {
  enum { kInProgress = 0, kFailed = 2, kCancelled = 3 };
  CVeraneDocument* context = gpMain ? gpMain->FindDoc(document) : nullptr;
  if (!context || status == kInProgress) return 0;
  if (status == kFailed || status == kCancelled) {
    context->m_downloadPolling = false;
  } else {
    const CallFromOutside call;
    const CVeraneErrorHandler::Nested log(gpMain->GetErrorHandler());
    context->FinishedDownloadingDoc();
  }
  return 0;
}

// --- status, from the signatures ---

void CVeraneDocument::cacheDocStatus() {
  m_status = CDocMDPHandler::GetAuthorSig(*this) == CosObj() ? 0 : kIsCertified;
  for (i32 i = 0; i < NumSigs(); ++i) {
    const CVeraneSignature* signature = m_signatures.GetSig(i);
    if (signature->IsSigned() && !signature->IsDocAuthSig()) m_status |= kHasUserSigs;
  }
}

bool CVeraneDocument::IsSigned() const {
  for (i32 i = 0; i < NumSigs(); ++i) {
    if (m_signatures.GetSig(i)->IsSigned()) return true;
  }
  return false;
}

bool CVeraneDocument::IsCertified() {
  if (m_status < 0) cacheDocStatus();
  return m_status & kIsCertified;
}

bool CVeraneDocument::HasUserSigs() {
  if (m_status < 0) cacheDocStatus();
  return m_status & kHasUserSigs;
}

CVeraneSignature* CVeraneDocument::GetDocAuthSig(bool onlyWhenCertified) {
  if (onlyWhenCertified && !IsCertified()) return nullptr;
  if (m_certifying) return m_certifying;
  for (i32 i = 0; i < NumSigs() && !m_certifying; ++i) {
    CVeraneSignature* signature = m_signatures.GetSig(i);
    if (signature->IsSigned() && signature->IsDocAuthSig()) m_certifying = signature;
  }
  return m_certifying;
}

VRMDPType CVeraneDocument::GetMDPSetting() {
  const CVeraneSignature* certifying = GetDocAuthSig(true);
  return certifying ? certifying->GetMDPSetting() : kMDPNotCertified;
}

CQSText CVeraneDocument::GetMDPSettingText() {
  static constexpr StrIDS kTexts[] = {IDS_VERANEPANEL_MDP_ALLOWALL, IDS_VERANEPANEL_MDP_ALLOWNONE,
                                      IDS_VERANEPANEL_MDP_ALLOWNATURAL, IDS_VERANEPANEL_MDP_ALLOWCOMMENTS};
  CQSText text(nullptr);
  const VRMDPType level = GetMDPSetting();
  if (level >= kMDPAllChanges && level <= kMDPComments) text.set(kTexts[level]);
  return text;
}

CosObj CVeraneDocument::GetBrisvaleWarningsDict() {
  if (!GetDocAuthSig(true)) return {};
  return CCosDict(CCosDoc(CPDDoc(*this).getCosDoc()).getRoot()).get(Legal_K);
}

bool CVeraneDocument::DocHasFieldMDP() {
  for (i32 i = 0; i < NumSigs(); ++i) {
    const CVeraneSignature* signature = m_signatures.GetSig(i);
    if (!signature->IsSigned()) continue;
    const CosObj value = hostQuenForm_FieldGetValue(hostQuenForm_FieldFromCosObj(signature->GetField()));
    if (CSigRefHandler::GetRefDict(value, FieldMDP_K) != CosObj()) return true;
  }
  return false;
}

bool CVeraneDocument::HasHandler(bool allowUI) const {
  for (i32 i = 0; i < NumSigs(); ++i) {
    if (m_signatures.GetSig(i)->HasHandler(allowUI)) return true;
  }
  return false;
}

void CVeraneDocument::SigDidChange(CVeraneSignature* signature) {
  m_signatures.SigDidChange(signature);
  ResetCachedData();
}

void CVeraneDocument::ResetCachedData() {
  m_status = -1;
  m_certifying = nullptr;
}

void CVeraneDocument::RefreshStatus(bool showDialog) const {
  if (_t_QVDoc* viewer = *this) hostQuenViewUserInterface_DocRefreshStatus(viewer, showDialog);
}
