// Taking a signature out of its field again, removing the field, and going back to what was signed.
#include "host/api/coretool.h"
#include "host/api/forms.h"
#include "plugin/appearance/appearance.h"
#include "plugin/core/error_context.h"
#include "plugin/core/error_handler.h"
#include "plugin/core/guard.h"
#include "plugin/core/handler.h"
#include "plugin/core/user_interface.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/modanalysis/objects/object_sets.h"
#include "plugin/model/document/changes.h"
#include "plugin/model/document/document.h"
#include "plugin/model/document/document_script.h"
#include "plugin/model/signature/signature.h"
#include "plugin/model/signature/signature_value.h"
#include "plugin/model/workflow/signing_workflow.h"

namespace {

CCosObj normalAppearance(CCosDict widget) {
  const CCosDict appearances = widget.get(AP_K);
  return appearances.getType() == kCosDict ? appearances.get(N_K) : CCosObj();
}

// The null object removes it, and with it an /AP that has nothing else: that would be no valid PDF.
void setNormalAppearance(CCosDict widget, CosObj appearance) {
  if (appearance != CosObj()) return CCosDict(PICosDictEnsure(widget, AP_K)).put(N_K, appearance);
  const CCosDict appearances = widget.get(AP_K);
  if (appearances.getType() != kCosDict) return;
  appearances.remove(N_K);
  const bool isEmpty = appearances.forEach([](Atom, CCosObj) { return false; });
  if (isEmpty) widget.remove(AP_K);
}

// Fields are removed by their name, and in a file several may have the same.
bool isFoundByName(_t_PDDoc* document, CPDField* field) {
  const DocumentScript script(document);
  _s_JVValRec* const found = script.call("getField", {script.value(hostQuenForm_FieldGetName(field))});
  _s_JVObjectRec* const object = hostJV_ValGetObject(found, 1);
  return object && hostJV_ObjectGetPrivateData(object, "Field") == field;
}

}  // namespace

// --- clearing ---

bool CVeraneSignature::Clear(u16 flag) {
  const FreshErrorContext errorContext(CVeraneErrorHandler::kClearing);
  return ClearField(flag);
}

bool CVeraneSignature::ClearField(u16 flag) {
  const bool goesToo = cameWithItsSignature();
  const bool isCleared = LeaveUnsigned(flag);
  if (isCleared && goesToo) DeleteField();
  return isCleared;
}

// Left unsigned it would be a change to what others have signed before, and break a certification.
bool CVeraneSignature::cameWithItsSignature() const {
  i64 firstEnd = 0;
  for (i32 i = 0; firstEnd <= 0 && i < m_parent->NumSigs(); ++i) firstEnd = m_parent->GetRevEOF(i);
  if (!IsInvisible() || firstEnd <= 0 || firstEnd >= ::signedEnd(this)) return false;
  return guard(
      [&] {
        return modanalysis::BuildInterestingObjectsListEx(hostPDModel_DocGetCosDoc(*m_parent), firstEnd)
            .newObjects.contains(modanalysis::CPDFObjID(m_field));
      },
      fail(false));
}

bool CVeraneSignature::LeaveUnsigned(u16 flag) {
  if (!IsSigned()) return true;
  const bool isCleared = guard(
      [&] {
        removeSignature(flag);
        return true;
      },
      [&](const HostError& error) {
        logError(IDS_VERANEERR_CLEAR, error.code);
        guard([&] { broadcast(kSigClearFailed); }, swallow);
        return false;
      });
  ResetCachedData();
  if (SignaturesPanel* panel = gpMain->GetPanel()) panel->ClearSig(this);
  if (isCleared) m_parent->MarkAllSigsAsUknown();
  return isCleared;
}

// A form that is being rendered gets its signature back: nobody hears of it, and what belongs to a
// certification stays.
void CVeraneSignature::removeSignature(u16 flag) {
  const bool isForGood = !m_parent->GetDynamicForm().IsDynamicDocRendering();
  const bool isCertifying = IsDocAuthSig();
  if (isForGood) broadcast(kSigWillClear);
  if (!IsSigned()) return;
  if (isForGood && isCertifying) CCosDict(CCosDoc(m_field).getRoot()).remove(Legal_K);

  CPDField* const field = hostQuenForm_FieldFromCosObj(m_field);
  hostQuenForm_FieldSetFlags(field, 0, hostQuenForm_FieldGetFlags(field, 0) & ~kLocked);
  if (isForGood) setNormalAppearance(m_widget, {});  // it says who signed
  ClearNotify(flag);
  ResetField();
  ResetCachedData();
  if (!m_parent->IsSigned()) m_parent->FlagAppendSaveOnly(false);
  CVeraneAppearance::UpdateChildren(*m_parent, m_field, m_widget);
  RefreshVisualAppearance();

  if (isForGood) broadcast(kSigDidClear);
  m_parent->SigDidChange(this);
  if (isCertifying || !m_parent->HasUserSigs()) m_parent->RefreshStatus();
  if (isCertifying) hostCoreTool_DocSetCertifiedState(*m_parent, 0);
  hostPDModel_DocSetFlags(*m_parent, kDocNeedsSave);
  m_parent->GetDynamicForm().RemoveCachedSigValues(CQSText(GetSigName()));
}

bool CVeraneSignature::ClearNotify(u16 flag) {
  return guard(
      [&] {
        const CVeraneHandler* verifying = GetSignatureValue()->GetHandler(true, nullptr);
        if (verifying && verifying->CanNotifySig()) verifying->MarkAsSigUnknown(this);
        for (const CVeraneHandler* handler : gpMain->GetHandlers())
          if (handler->CanClear()) handler->ClearSig(this, flag);
        return true;
      },
      logAs(IDS_VERANEERR_CLEAR, false));
}

// A default value that is a signature itself would sign the field again.
void CVeraneSignature::ResetField() {
  const CCosObj value = CCosDict(m_field).get(DV_K);
  const bool isSignature = value.getType() == kCosDict && CCosDict(value).known(Contents_K);
  hostQuenForm_FieldSetValue(hostQuenForm_FieldFromCosObj(m_field), isSignature ? CCosObj() : value);
}

// --- deleting ---

bool CVeraneSignature::Delete() {
  const FreshErrorContext errorContext(CVeraneErrorHandler::kDeleting);
  return DeleteField();
}

// The forms layer announces each widget that goes, and the document then drops the object of the field. This
// one is still at work: it leaves the document's list first, and lives until the end.
bool CVeraneSignature::DeleteField() {
  if (!IsEditable()) {
    logError(IDS_ES_EXCEPTION_NONEDITABLE, 0);
    return false;
  }
  CPDField* const field = hostQuenForm_FieldFromCosObj(m_field);
  if (field && !guard([&] { return isFoundByName(*m_parent, field); }, fail(false))) {
    logError(IDS_VERANEERR_DELE, 0);
    return false;
  }
  LeaveUnsigned(1);
  CVeraneDocument* const document = m_parent;
  std::shared_ptr<CVeraneSignature> self = document->ReleaseSig(this);
  const bool isDeleted = guard(
      [&] {
        const DocumentScript script(*document);
        if (field) script.call("removeField", {script.value(hostQuenForm_FieldGetName(field))});
        return true;
      },
      logAs(IDS_VERANEERR_DELE, false));
  if (!isDeleted && self) document->AddSig(std::move(self));
  return isDeleted;
}

// --- undoing a signing that failed ---

// Signing draws into all widgets of the field.
miVector<CVeraneSignature::Appearance> CVeraneSignature::appearances() const {
  miVector<Appearance> found;
  const auto add = [&](CCosObj widget) {
    if (widget.getType() == kCosDict) found.push_back({widget, normalAppearance(widget)});
  };
  add(m_widget);
  const CCosArray kids = CCosDict(m_field).get(Kids_K);
  for (i32 i = 0; i < kids.size(); ++i) add(kids.get(i));
  return found;
}

void CVeraneSignature::restore(const Before& before) {
  for (const auto& [widget, normal] : before.appearances) {
    setNormalAppearance(widget, normal);
    guard([&] { hostPDModel_AnnotAnnounceDidChange(widget, AP_K, 0); }, swallow);
  }
  CPDField* const field = hostQuenForm_FieldFromCosObj(m_field);
  // What is left of a field that somebody removed meanwhile must not count as signed.
  if (!field) return CCosDict(m_field).remove(V_K);
  hostQuenForm_FieldSetFlags(field, 0, before.flags);
  hostQuenForm_FieldSetValue(field, before.value);
  RefreshVisualAppearance();
}

bool CVeraneSignature::BackOut(CVeraneHandler* handler, u32 docFlags, bool appendOnly, bool hasSigs) {
  const bool isRestored = guard(
      [&] {
        if (handler && handler->CanClear()) handler->ClearSig(this, 1);
        if (m_before) restore(*std::exchange(m_before, {}));
        m_parent->FlagHasSigs(hasSigs);
        m_parent->FlagAppendSaveOnly(appendOnly);
        hostPDModel_DocClearFlags(*m_parent, hostPDModel_DocGetFlags(*m_parent) & ~docFlags);
        ResetCachedData();
        m_parent->SigDidChange(this);
        return true;
      },
      logAs(IDS_VERANEERR_SIGNBACK, false));
  // What is saved from here on is a document that isn't being signed any more.
  m_parent->SetNewSignature(nullptr);
  if (m_workflow) guard([&] { m_workflow->Backout(); }, logAs(IDS_VERANEERR_SIGNBACK));
  return isRestored;
}

// The handler filled its places in the file, not here.
bool CVeraneSignature::RevertSignature() {
  return guard(
      [&] {
        const CCosObj value = CCosDict(m_field).get(V_K);
        if (value.getType() == kCosDict) value.revert();
        return value.getType() == kCosDict;
      },
      logAs(IDS_VERANEERR_SIGNSAVE, false));
}

// --- what was signed ---

CVeraneDocument* CVeraneSignature::GenerateSignedDocVersion() {
  if (gpMain->IsHeadless() || !IsSigned()) return nullptr;
  const FreshErrorContext errorContext(CVeraneErrorHandler::kRollingBack);
  return guard(
      [&]() -> CVeraneDocument* {
        CVeraneDocument* const copy = m_parent->BuildDocCopy(signedEnd(this), true);
        if (!copy) return nullptr;
        CQSText name = m_parent->GetNewTitle();
        if (name.isEmpty())
          name = CQSPathName(hostPDModel_DocGetFile(*m_parent)).getNewQSText(CQSPathName::kItemName);
        CQSText title;
        title.set(IDS_VERANEFRAG_VERSION);
        title.replace("%sD", name);
        title.replace("%sV", CQSText(GetStringRep()));
        copy->SetDocTitle(title);
        copy->OpenAsQVDoc(true, true);
        if (static_cast<_t_QVDoc*>(*copy)) return copy;
        gpMain->RemoveDocFromCache(*copy);
        return nullptr;
      },
      logAs<CVeraneDocument*>(IDS_VERANEERR_ROLL, nullptr));
}

_t_QSFileRec* CVeraneSignature::GenerateSignedVersionQSFile() {
  if (!IsSigned()) return nullptr;
  const FreshErrorContext errorContext(CVeraneErrorHandler::kRollingBack);
  return guard([&] { return m_parent->BuildDocCopyQSFile(signedEnd(this)); },
               logAs<_t_QSFileRec*>(IDS_VERANEERR_ROLL, nullptr));
}
