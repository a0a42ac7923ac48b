// Signing a field. The handler makes its data, the document is saved with the signature in it, and the
// handler finishes the signature in the file, where the save has told it to look.
#include <algorithm>

#include "host/api/coretool.h"
#include "host/api/forms.h"
#include "host/api/userinterface.h"
#include "plugin/appearance/appearance.h"
#include "plugin/core/error_handler.h"
#include "plugin/core/guard.h"
#include "plugin/core/handler.h"
#include "plugin/core/user_interface.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/cos/smart_page.h"
#include "plugin/model/document/changes.h"
#include "plugin/model/document/document.h"
#include "plugin/model/document/document_script.h"
#include "plugin/model/signature/signature.h"
#include "plugin/model/signature/signature_value.h"
#include "plugin/model/workflow/field_signing.h"
#include "plugin/model/workflow/signing_workflow.h"

namespace {

// Gives the document's file the access back that it had: handlers open it for writing.
class KeepOpenMode {
 public:
  explicit KeepOpenMode(_t_PDDoc* document)
      : m_document(document), m_mode(hostQuenSupport_FileGetOpenMode(hostPDModel_DocGetFile(document))) {}
  KeepOpenMode(const KeepOpenMode&) = delete;
  ~KeepOpenMode() {
    guard(
        [&] {
          _t_QSFileRec* const file = hostPDModel_DocGetFile(m_document);
          if (hostQuenSupport_FileGetOpenMode(file) != m_mode) hostQuenSupport_FileReopen(file, m_mode);
        },
        swallow);
  }

 private:
  _t_PDDoc* m_document;
  u16 m_mode;
};

// What the save wrote at the places that the handler fills. It comes back unless they are all filled: half a
// value may be no valid PDF, and then nobody trusts the signatures before it any more.
class Placeholders {
 public:
  Placeholders(_t_PDDoc* document, const miVector<_t_VeraneOffsetRec*>& places) : m_document(document) {
    _t_QSFileRec* const file = hostPDModel_DocGetFile(document);
    for (const _t_VeraneOffsetRec* place : places) {
      std::string text(static_cast<size_t>(place->length), '\0');
      hostQuenSupport_FileSetPos(file, place->offset);
      hostQuenSupport_FileRead(file, text.data(), place->length);
      m_texts.emplace_back(place->offset, std::move(text));
    }
  }
  Placeholders(const Placeholders&) = delete;
  ~Placeholders() {
    for (const auto& [offset, text] : m_texts) guard([&] { put(offset, text); }, swallow);
  }
  void areFilled() { m_texts.clear(); }

 private:
  void put(i32 offset, const std::string& text) const {
    _t_QSFileRec* const file = hostPDModel_DocGetFile(m_document);
    hostQuenSupport_FileSetPos(file, offset);
    hostQuenSupport_FileWrite(file, text.data(), static_cast<i32>(text.size()));
  }

  _t_PDDoc* m_document;
  std::vector<std::pair<i32, std::string>> m_texts;
};

// The handler may have waited for a server, and meanwhile another program removed or replaced the file. Then
// the host refuses to write to it.
bool isStillThere(_t_QSFileRec* file) {
  return hostQuenSupport_FileReopen(file, kFileRead | kFileWrite) == 0;
}

// Script methods take whole points.
i32 toPoints(QSFixed value) { return static_cast<i32>((static_cast<i64>(value) + 0x8000) >> 16); }

}  // namespace

bool CVeraneSignature::Sign(CVeraneSigningWorkflow* workflow) {
  CVeraneErrorHandler* errors = gpMain->GetErrorHandler();
  if (!m_parent->IsOnDisk()) {
    errors->LogError(IDS_VERANEERR_OP_NEED_DOC_ON_DISK);
    return false;
  }
  if (!maySignNow(m_parent, this)) return false;
  if (pageIndex() < 0) UpdateBoundingRect();
  if (pageIndex() < 0) {
    errors->LogError(IDS_VERANEERR_SIGN);
    return false;
  }

  const bool appendOnly = m_parent->FlagAppendSaveOnly();
  const bool hasSigs = m_parent->FlagHasSigs();
  m_workflow = workflow;
  m_parent->SetNewSignature(this);
  ResetCachedData();
  errors->ClearLog();
  errors->SetContext(CVeraneErrorHandler::kSigning);

  CVeraneHandler* const handler = workflow->GetSigningHandler();
  std::optional<u32> docFlags;
  const auto signWithHandler = [&] {
    if (handler && handler->CanSign()) return sign(handler, &docFlags);
    errors->LogError(IDS_VERANEERR_NOHANDSIGN);
    return false;
  };
  const bool isDone = guard(signWithHandler, logAs(IDS_VERANEERR_SIGN, false));
  endSigning(handler);

  // That it can't be verified here is worth an error, but no reason to undo it.
  if (isDone) {
    m_parent->GetPendingSignature().stands();
    guard([&] { workflow->VerifySig(); }, logAs(IDS_VERANEERR_VALI));
  }
  gpMain->SigRefSigningEnded(*m_parent, isDone);
  if (!isDone && docFlags) BackOut(handler, *docFlags, appendOnly, hasSigs);
  m_parent->SetNewSignature(nullptr);
  if (isDone) guard([&] { announceSigned(); }, logAs(IDS_VERANEERR_VALI));
  // What the save put into the panel was read while the signature held placeholders.
  if (SignaturesPanel* panel = gpMain->GetPanel()) panel->Rebuild(m_parent);
  workflow->SetIsSigning(false);
  m_workflow = nullptr;
  if (!isDone) guard([&] { broadcast(kSigSignFailed); }, swallow);
  // Until here the document's list had to keep it, whatever became of the field.
  if (m_field != CosObj() && !hostQuenForm_FieldFromCosObj(m_field)) m_parent->ReleaseSig(this);
  return isDone;
}

// True when the signature is whole in the file and here. Once it has answered the document's flags there is
// something to undo. What others changed until then, or when they heard of the save, still has to be saved.
bool CVeraneSignature::sign(CVeraneHandler* handler, std::optional<u32>* docFlags) {
  if (!m_parent->GetDynamicForm().IsDynamicDocRendering()) broadcast(kSigWillSign);
  m_monitored.clear();
  m_before.reset();
  if (!m_workflow->NewSigData(&m_box, &m_signatureData)) {
    logHandlerError(handler);
    return false;
  }
  *docFlags = hostPDModel_DocGetFlags(*m_parent);

  m_parent->UnvalidateAllSigs();
  if (!m_parent->IsSigned()) hostCoreTool_DocSetSignedState(*m_parent, 0);
  m_workflow->SetIsSigning(true);
  const bool isSaved = m_workflow->SaveSignature();
  const u32 needsSave = hostPDModel_DocGetFlags(*m_parent) & kDocNeedsSave;
  m_parent->RevalidateAllSigs();

  bool isFinished = false;
  if (isSaved) {
    const KeepOpenMode openMode(*m_parent);
    if (const CosObj widget = GetRealAnnot({}); widget != CosObj()) m_widget = widget;
    hostPDModel_AnnotAnnounceDidChange(m_widget, AP_K, 0);
    // Without its field, the value in the file would sign nothing.
    if (hostQuenForm_FieldFromCosObj(m_field) && placesAreKnown()) {
      Placeholders placeholders(*m_parent, m_monitored);
      isFinished = m_workflow->FinishSig() &&
                   handler->FinishSign(this, m_signatureData, m_offsets, m_offsetCount) &&
                   isStillThere(hostPDModel_DocGetFile(*m_parent));
      if (isFinished) placeholders.areFilled();
    }
  }
  if (!logHandlerError(handler) && isFinished && RevertSignature()) {
    ResetCachedData();
    if (IsSigned()) {
      hostPDModel_DocClearFlags(*m_parent, kDocNeedsSave | kDocSaveAsOnly);
      hostPDModel_DocSetFlags(*m_parent, needsSave);
      m_parent->SigDidChange(this);
      return true;
    }
  }
  // Whoever knows more has said it, and a user who gave up knows himself.
  CVeraneErrorHandler* errors = gpMain->GetErrorHandler();
  if (!errors->ErrorLogged()) errors->LogError(IDS_VERANEERR_SIGN);
  return false;
}

// The handler would overwrite the beginning of the file for a place that the save did not report.
bool CVeraneSignature::placesAreKnown() const {
  return std::all_of(m_monitored.begin(), m_monitored.end(),
                     [](const _t_VeraneOffsetRec* place) { return place->offset > 0 && place->length > 0; });
}

// True when it has one to tell.
bool CVeraneSignature::logHandlerError(CVeraneHandler* handler) const {
  const _t_QSTextRec* error = handler->SigDataGetErrorText(m_signatureData);
  if (hostQSExtra_TextIsEmpty(error)) return false;
  gpMain->GetErrorHandler()->LogError(error);
  return true;
}

void CVeraneSignature::endSigning(CVeraneHandler* handler) {
  if (m_signatureData) handler->FreeSigData(m_signatureData);
  m_signatureData = nullptr;
  m_offsets = nullptr;
  m_offsetCount = 0;
  m_monitored.clear();
}

void CVeraneSignature::announceSigned() {
  hostCoreTool_DocSetSignedState(*m_parent, 1);
  if (!m_parent->GetDynamicForm().IsDynamicDocRendering()) broadcast(kSigDidSign);
  m_parent->RefreshStatus();
}

// --- inside the save ---

bool CVeraneSignature::InsertSignature(_t_PDDoc* document) {
  if (!m_workflow || IsSigned()) return false;
  const bool isNew = m_field == CosObj();
  return guard(
      [&] {
        if (isNew) createField(gpMain->GetDoc(document));
        if (!m_workflow->InsertSignature(isNew)) hostCore_Raise(kErrSigningSaveAborted);
        commit(document);
        return true;
      },
      [&](const HostError& error) {
        if (error.code == kErrSigningSaveAborted) throw error;
        logError(IDS_VERANEERR_SIGN, error.code);
        return false;
      });
}

void CVeraneSignature::commit(_t_PDDoc* document) {
  CPDField* const field = hostQuenForm_FieldFromCosObj(m_field);
  if (!field) hostCore_Raise(kErrFailed);
  m_before = Before{hostQuenForm_FieldGetFlags(field, 0), CCosDict(m_field).get(V_K), appearances()};
  hostQuenForm_FieldSetFlags(field, 0, m_before->flags | kLocked);

  // The handler may fill in what stands there, which can be the field's default value.
  const CCosObj value = hostQuenForm_FieldGetValue(field);
  const CCosDoc objects{CCosObj(m_field)};
  const bool isDict = value.getType() == kCosDict;
  hostQuenForm_FieldSetValue(field, isDict ? hostCos_ObjCopy(value, objects, 0) : objects.newDict(1));
  m_workflow->GetSigningHandler()->CommitSign(this, m_signatureData, &m_offsets, &m_offsetCount);
  for (i32 i = 0; i < m_offsetCount; ++i) addCosObj2Monitor(&m_offsets[i]);
  const CCosObj filledIn = hostQuenForm_FieldGetValue(field);
  hostCos_ObjMonitorSaveOffset(filledIn.isIndirect() ? filledIn : CCosObj(m_field), 0);

  CVeraneAppearance::UpdateChildren(document, m_field, m_widget);
  if (m_changes) m_changes->CommitChanges(m_field);
  m_parent->FlagAppendSaveOnly(true);
  m_parent->FlagHasSigs(true);
}

void CVeraneSignature::createField(CVeraneDocument* document) {
  const i32 number = pageIndex();
  if (number < 0) hostCore_Raise(kErrFailed);
  const CSmartPDPage page(hostPDModel_DocAcquirePage(*document, number));
  std::string name;
  i32 count = document->NumSigs() - 1;  // this one is counted already
  do {
    name = "Signature" + std::to_string(++count);
  } while (hostQuenForm_DocGetFieldByName(*document, name.c_str()));

  _t_QSFixedMatrix toDisplay;
  hostPDModel_PageGetDefaultMatrix(page, &toDisplay);
  _t_QSFixedRect rect;
  hostQuenSupport_FixedMatrixTransformRect(&rect, &toDisplay, &m_rect);
  const DocumentScript script(*document);
  script.call("addField",
              {script.value(name.c_str()), script.value("signature"), script.value(number),
               script.array({script.value(toPoints(rect.left)), script.value(toPoints(rect.top)),
                             script.value(toPoints(rect.right)), script.value(toPoints(rect.bottom))})});

  setField(hostQuenForm_FieldGetCosObj(hostQuenForm_DocGetFieldByName(*document, name.c_str())));
  SetSigName(name.c_str());
}

// --- where things are in the file ---

void CVeraneSignature::addCosObj2Monitor(_t_VeraneOffsetRec* record) {
  hostCos_ObjMonitorSaveOffset(record->obj, 0);
  m_monitored.push_back(record);
}

Callback<CVeraneSignature::PreSaveProc> CVeraneSignature::GetPreSaveProc() { return preSaveCallback; }
Callback<CVeraneSignature::OffsetProc> CVeraneSignature::GetOffsetProc() { return offsetCallback; }

void CVeraneSignature::preSaveCallback(_t_PDDoc*, _t_PDDocPreSaveInfo* info, void* signature) {
  for (const _t_VeraneOffsetRec* place : static_cast<CVeraneSignature*>(signature)->m_monitored)
    info->reportOffset(place->obj, 1);
}

void CVeraneSignature::offsetCallback(CosObj object, u32 offset, u32 length, void* signature) {
  for (_t_VeraneOffsetRec* place : static_cast<CVeraneSignature*>(signature)->m_monitored) {
    if (place->obj != object) continue;
    place->offset = static_cast<i32>(offset);
    place->length = static_cast<i32>(length);
  }
}
