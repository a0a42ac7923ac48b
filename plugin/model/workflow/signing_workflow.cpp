#include "plugin/model/workflow/signing_workflow.h"

#include "host/api/view.h"
#include "plugin/core/error_handler.h"
#include "plugin/core/guard.h"
#include "plugin/core/handler.h"
#include "plugin/core/user_interface.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/files/path_name.h"
#include "plugin/foundation/text/string_ids.h"
#include "plugin/model/document/document.h"
#include "plugin/model/signature/signature.h"
#include "plugin/model/workflow/verify_workflow.h"

namespace {

// Saves in the document's own file or at a path; its progress is shown. Failures are logged.
bool save(_t_PDDoc* document, bool whole, const CQSPathName& path) {
  return guard(
      [&] {
        void* data = nullptr;
        ProgressMonitor* const monitor = hostQuenView_GetProgressMonitor(&data);
        hostPDModel_DocSave(document, whole, path, path.fileSys(), monitor, data);
        return true;
      },
      logAs(IDS_VERANEERR_SIGNSAVE, false));
}

// The verification that ends a signing, by the handler that signed where it may.
class VerifyStep : public CVeraneBasicVerifyWorkflow {
 public:
  VerifyStep(CVeraneDocument* document, CVeraneSignature* signature, CVeraneHandler* handler,
             _s_JVObjectRec* script)
      : CVeraneBasicVerifyWorkflow(document, signature, false, handler, script) {}

  // When the administrator wants another one, the first question logs that, and the next one finds the other.
  CVeraneHandler* GetVerifyHandler() override {
    if (m_signature->CanVerifyUsingHandler(m_handler, nullptr)) return m_handler;
    m_isReplaced = true;
    return CVeraneBasicVerifyWorkflow::GetVerifyHandler();
  }
  // A script goes with the handler that it was written for.
  bool BeginVerify() override {
    GetVerifyHandler();
    return !(m_isReplaced && m_script) && m_signature->Verify(this);
  }

 private:
  bool m_isReplaced = false;
};

}  // namespace

bool offerDownload(CVeraneDocument* document) {
  SigningDialogs* const dialogs = gpMain->GetDialogs();
  if (dialogs && !document->IsOnDisk()) dialogs->DownloadDocument(document, IDS_VERANE_NEEDTODOWNLOADFILE);
  return document->IsOnDisk();
}

bool ensureOnDisk(CVeraneDocument* document, bool allowUI) {
  if (document->IsOnDisk()) return true;
  if (!allowUI || !gpMain->GetDialogs())
    guard([&] { hostPDModel_DocRequestPages(*document, 0, document->GetNumPages()); }, swallow);
  else
    offerDownload(document);
  if (document->IsOnDisk()) return true;
  logError(IDS_VERANEERR_OP_NEED_DOC_ON_DISK, 0);
  return false;
}

CVeraneSigningWorkflow::CVeraneSigningWorkflow(CVeraneDocument* document)
    : CVeraneBase(false), m_document(document) {}
CVeraneSigningWorkflow::~CVeraneSigningWorkflow() = default;

// --- before ---

bool CVeraneSigningWorkflow::PrepareSign(CVeraneSignature* signature, CVeraneHandler* handler,
                                         _t_QSPathNameRec* path, _t_QSFileSysRec* fileSys,
                                         _s_JVObjectRec* scriptHandler, _s_JVObjectRec* scriptInfo,
                                         bool allowUI) {
  m_signature = signature;
  m_handler = handler;
  m_handlerMaySign = false;
  m_path = path;
  m_fileSys = fileSys;
  m_scriptHandler = scriptHandler;
  m_scriptInfo = scriptInfo;
  m_allowUI = allowUI;
  m_newSigData = kRefused;
  m_didSave = false;
  m_didCreateField = false;
  return true;
}

bool CVeraneSigningWorkflow::BeginSign() {
  gpMain->GetErrorHandler()->ClearLog();
  return GetSigningHandler() && ensureOnDisk(m_document, m_allowUI) && CheckDocAuthSig() &&
         m_signature->Sign(this);
}

CVeraneHandler* CVeraneSigningWorkflow::GetSigningHandler() {
  if (m_handlerMaySign) return m_handler;
  CQSText reason;
  if (!m_handler) m_handler = m_signature->GetSignHandler(m_allowUI, reason);
  m_handlerMaySign = m_handler && m_signature->CanSignUsingHandler(m_handler, reason);
  if (m_handlerMaySign) return m_handler;
  if (!reason.isEmpty()) gpMain->GetErrorHandler()->LogError(std::move(reason));
  return nullptr;
}

bool CVeraneSigningWorkflow::CheckDocAuthSig() {
  CVeraneSignature* const certifying = m_document->GetDocAuthSig(true);
  if (!certifying) return true;
  if (certifying->GetStatus() == kSigNotValidated)
    CVeraneBasicVerifyWorkflow(m_document, certifying).BeginVerify();
  const VRSigStatus status = certifying->GetStatus();
  if (!m_allowUI || (status != kSigInvalid && status != kSigIdentityUnknown)) return true;
  return gpMain->GetErrorHandler()->Confirm(
      status == kSigInvalid ? IDS_VERANE_DOCAUTHSIGNOTVALID : IDS_VERANE_AUTHORIDENTITYUNKNOWN,
      "DocAuthSigStatus", *m_document);
}

// --- the handler's data ---

bool CVeraneSigningWorkflow::NewSigData(_t_VeraneBBoxRec* box, void** data) {
  enum { kDocument = 1, kSave = 19 };
  m_permission.emplace(*m_document, kDocument, kSave, true);
  m_wholeSaveAllowed = !m_document->MayOnlyGrow();
  m_newSigData = askForData(box, data);
  return m_newSigData != kRefused;
}

i32 CVeraneSigningWorkflow::askForData(_t_VeraneBBoxRec* box, void** data) {
  // What a script says about the signature counts also when it leaves the choice of the handler to others.
  const bool hasInfoOnly = !m_scriptHandler && m_scriptInfo && m_handler->CanSignWithParams();
  if (!NeedNewSigDataWithParams() && !hasInfoOnly) {
    if (!m_scriptHandler) return m_handler->NewSigData(m_signature, box, data, m_wholeSaveAllowed, m_allowUI);
    if (m_handler->CanSignEx())
      return m_handler->NewSigDataEx(m_signature, box, data, m_scriptHandler, m_scriptInfo);
  }
  if (!m_handler->CanSignWithParams()) {
    logError(m_allowUI ? IDS_ES_EXCEPTION_JOVELNOUI : IDS_ES_EXCEPTION_NOJOVEL, 0);
    return kRefused;
  }
  _t_VeraneNewSigDataParamsRec params;
  SetupNewSigDataParams(&params, box);
  return m_handler->NewSigDataWithParams(&params, data);
}

// With a script the handler's plain way shows nothing to the user.
bool CVeraneSigningWorkflow::NeedNewSigDataWithParams() const { return m_scriptHandler && m_allowUI; }

void CVeraneSigningWorkflow::SetupNewSigDataParams(_t_VeraneNewSigDataParamsRec* out, _t_VeraneBBoxRec* box) {
  *out = {};
  out->pdDoc = m_signature->GetParentDoc();
  out->field = m_signature->GetField();
  out->annot = m_signature->GetAnnot();
  out->bbox = box;
  out->filterKey = m_handler->GetKey();
  out->scriptHandler = m_scriptHandler;
  out->scriptInfo = m_scriptInfo;
  out->uiFlag = m_allowUI;
}

// --- saving ---

bool CVeraneSigningWorkflow::SaveSignature() {
  const bool isElsewhereOnly = hostPDModel_DocGetFlags(*m_document) & kDocSaveAsOnly;
  const bool canAsk = m_allowUI && static_cast<_t_QVDoc*>(*m_document);
  if (m_document->IsExternal() || m_document->IsOLE()) {
    m_newSigData = kSaveInPlace;
    m_wholeSaveAllowed = false;
  } else if (isElsewhereOnly && !m_path) {
    m_newSigData = kSaveAs;
  }

  const bool asksForName = m_newSigData == kSaveAs && canAsk;
  if (m_newSigData == kSaveAs && !canAsk && isElsewhereOnly && !m_path) {
    logError(IDS_VERANEERR_SIGNSAVE, 0);
    return false;
  }
  const PendingSignature::OwnSave ownSave(m_document->GetPendingSignature(), asksForName);
  const bool isWanted = m_newSigData == kSaveInPlace || m_newSigData == kSaveAs;
  const bool isSaved = asksForName ? DoSaveAs() : isWanted && DoSave();
  // Whoever hears of the save may fail when the file is written already.
  m_didSave = m_document->GetPendingSignature().isInFile();
  return isSaved;
}

bool CVeraneSigningWorkflow::DoSave() {
  CQSPathName path(m_path, m_fileSys);
  // Only a save that names its path may drop revisions that nobody signed.
  if (!path && m_wholeSaveAllowed && !m_document->IsExternal())
    path = CQSPathName(hostPDModel_DocGetFile(*m_document));
  return save(*m_document, m_wholeSaveAllowed, path);
}

bool CVeraneSigningWorkflow::DoSaveAs() {
  return guard(
      [&] {
        SaveAsParams params;
        if (hostQuenView_DocDoSaveAs(*m_document, &params)) return true;
        gpMain->GetErrorHandler()->LogError(IDS_VERANEERR_CANCEL, 0, false);
        return false;
      },
      logAs(IDS_VERANEERR_SIGNSAVE, false));
}

bool CVeraneSigningWorkflow::InsertSignature(bool fieldCreated) {
  m_didCreateField = fieldCreated;
  return true;
}

// --- after ---

bool CVeraneSigningWorkflow::FinishSig() {
  m_permission.reset();
  return true;
}

void CVeraneSigningWorkflow::SetIsSigning(bool isSigning) {
  m_isSigning = isSigning;
  if (!isSigning) m_permission.reset();
}

bool CVeraneSigningWorkflow::VerifySig() {
  return VerifyStep(m_document, m_signature, m_handler, m_scriptHandler).BeginVerify();
}

// A field that came with the signature is deleted, and the file saved, by whoever placed it.
void CVeraneSigningWorkflow::Backout() {
  if (!m_didSave || m_didCreateField || save(*m_document, false, {})) return;
  // The file still has half a signature.
  hostPDModel_DocSetFlags(*m_document, kDocNeedsSave);
}
