// A document's signature objects: one for each signature field, made, found and dropped as fields come and
// go.
#include "host/api/view.h"
#include "plugin/core/call_from_outside.h"
#include "plugin/core/error_handler.h"
#include "plugin/core/guard.h"
#include "plugin/core/permission_elevation.h"
#include "plugin/core/user_interface.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_object.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/foundation/cos/document_flags.h"
#include "plugin/foundation/cos/smart_page.h"
#include "plugin/model/document/document.h"
#include "plugin/model/signature/signature.h"
#include "plugin/model/viewer/selection_server.h"
#include "plugin/model/workflow/long_operation.h"
#include "plugin/model/workflow/signing_workflow.h"
#include "plugin/model/workflow/verify_workflow.h"

// --- making ---

void CVeraneDocument::AddSig(std::shared_ptr<CVeraneSignature> added) {
  CVeraneSignature* const signature = added.get();
  if (m_signatures.HasSig(signature)) return;
  m_signatures.Add(std::move(added));
  if (SignaturesPanel* panel = gpMain->GetPanel()) panel->AddSignature(signature);
  if (m_status >= 0 && !HasUserSigs() && signature->IsSigned()) {
    ResetCachedData();
    if (HasUserSigs()) RefreshStatus();
  }
}

void CVeraneDocument::EnsureSig(CosObj annotation) {
  const CosObj field = CVeraneSignature::AnnotToField(annotation);
  if (hostCos_ObjGetType(field) == kCosDict) EnsureCosSig(field);
}

void CVeraneDocument::EnsureSig(CPDField* field) {
  const CosObj dict = hostQuenForm_FieldGetCosObj(field);
  if (hostCos_ObjGetType(dict) == kCosDict) EnsureCosSig(dict);
}

// A field that appears during a save is usually the one being signed, whose object exists already; the end of
// the save sees whether it was.
void CVeraneDocument::EnsureCosSig(CosObj field, const char* name) {
  if (m_signatures.FindField(field)) return;
  const bool mayReturn = !m_doingSave || m_dynamicForm.IsDynamicDocRendering();
  const bool isBack = mayReturn && m_dynamicForm.putBack(field, name);
  if (m_doingSave && !isBack) {
    ++m_fieldBalance;
  } else {
    AddSig(std::make_unique<CVeraneSignature>(this, field));
  }
}

// It may be known by one of its widgets.
void CVeraneDocument::EnsureSpawnedSig(CosObj field) {
  CPDField* const added = hostQuenForm_FieldFromCosObj(field);
  const CCosArray kids = CCosDict(field).get(Kids_K);
  for (i32 i = 0, count = kids.getType() == kCosArray ? kids.size() : 0; i < count; ++i) {
    CVeraneSignature* const signature = FindSigField(kids.get(i));
    if (signature && hostQuenForm_FieldFromCosObj(signature->GetField()) == added)
      return signature->UpdateField(field);
  }
  EnsureCosSig(field);
}

void CVeraneDocument::GetSigsFromPage(_t_PDPage* page) {
  if (hostPDModel_PageGetDoc(page) != static_cast<_t_PDDoc*>(*this)) return;
  for (i32 i = 0; i < hostPDModel_PageGetAnnotCount(page); ++i) {
    const CosObj widget = hostPDModel_PageGetAnnot(page, i);
    if (hostPDModel_AnnotGetSubtype(widget) != Widget_K) continue;
    const CosObj owner = CVeraneSignature::AnnotToField(widget);
    if (owner == CosObj() || !isName(PICosObjInheritedValue(owner, FT_K), Sig_K)) continue;
    CPDField* const field = hostQuenForm_FieldFromCosObj(owner);
    if (!field) continue;
    if (const CosObj dict = hostQuenForm_FieldGetCosObj(field); !FindSigField(dict))
      AddSig(std::make_unique<CVeraneSignature>(this, dict, widget));
  }
}

HostBool CVeraneDocument::ProcessPagesCB(_t_PDDoc* document, i32 first, i32 count, i8 status, void* context) {
  constexpr i8 kFailed = 2, kCancelled = 3;
  if (status == kFailed || status == kCancelled) return 0;
  const auto collect = [&] {
    for (i32 i = 0; i < count; ++i) {
      const CSmartPDPage page(hostPDModel_DocAcquirePage(document, first + i));
      if (isName(CCosDict(hostPDModel_PageGetCosObj(page)).get(Type_K), Page_K))
        static_cast<CVeraneDocument*>(context)->GetSigsFromPage(page);
    }
  };
  guard(collect, swallow);
  return 0;  // more pages may come
}

// --- finding ---

CVeraneSignature* CVeraneDocument::FindSigAnnot(CosObj annotation) const {
  return m_signatures.FindAnnot(annotation);
}
CVeraneSignature* CVeraneDocument::FindSigField(CosObj field) const { return m_signatures.FindField(field); }
CVeraneSignature* CVeraneDocument::FindSigFieldByName(CosObj name) const {
  return m_signatures.FindFieldByName(name);
}

// Signatures may come and go while each of them is visited. False when `visit` ended the walk.
template <class Visit>
bool CVeraneDocument::forEachSig(Visit visit) {
  miVector<CosObj> fields;
  for (i32 i = 0; i < NumSigs(); ++i) fields.push_back(m_signatures.GetSig(i)->GetField());
  for (const CosObj field : fields) {
    if (CVeraneSignature* signature = FindSigField(field); signature && !visit(signature)) return false;
  }
  return true;
}

void CVeraneDocument::EnumSignatures(Callback<HostBool(_t_PDDoc*, CosObj, void*)> procedure, void* data) {
  forEachSig([&](CVeraneSignature* signature) { return procedure(*this, signature->GetField(), data) != 0; });
}

CVeraneSignatureList* CVeraneDocument::GetActiveSigs() const {
  const CVeraneSelServer* selection = gpMain->GetSelServer();
  return selection ? selection->GetSelection(this) : nullptr;
}
CVeraneDataSignatureRefList* CVeraneDocument::GetActiveDataSigs() const {
  const CVeraneSelServer* selection = gpMain->GetSelServer();
  return selection ? selection->GetSelectedDataSigs(this) : nullptr;
}

// --- what happens to one of them ---

// A field may have several widgets, and most of what is said about a widget only concerns the one that stands
// for the field.
CVeraneSignature* CVeraneDocument::findByOwnAnnot(CosObj annotation) const {
  CVeraneSignature* signature = FindSigAnnot(annotation);
  return signature && signature->GetAnnot() == annotation ? signature : nullptr;
}

void CVeraneDocument::ClearSigAnnot(CosObj annotation) {
  if (CVeraneSignature* signature = findByOwnAnnot(annotation)) signature->Clear(1);
}
void CVeraneDocument::ClearSigField(CosObj field) {
  if (CVeraneSignature* signature = FindSigField(field)) signature->Clear(1);
}
void CVeraneDocument::UnvalidateSigAnnot(CosObj annotation) {
  if (CVeraneSignature* signature = findByOwnAnnot(annotation)) signature->MarkAsSigUnknown();
}
void CVeraneDocument::UnvalidateSigField(CosObj field) {
  if (CVeraneSignature* signature = FindSigField(field)) signature->MarkAsSigUnknown();
}

// Signing holds on to its object; when the field goes meanwhile, the end of the save finds out.
void CVeraneDocument::RemoveSigAnnot(CosObj annotation) {
  CVeraneSignature* signature = FindSigAnnot(annotation);
  if (signature && signature != m_pending) ReleaseSig(signature);
}

void CVeraneDocument::RemoveSigField(CosObj field) {
  CVeraneSignature* signature = FindSigField(field);
  if (!signature || signature == m_pending) return;
  signature->LeaveUnsigned(1);
  ReleaseSig(signature);
}

void CVeraneDocument::DeleteSigAnnot(CosObj annotation) {
  if (CVeraneSignature* signature = findByOwnAnnot(annotation)) signature->Delete();
}
void CVeraneDocument::DeleteSigField(CosObj field) {
  if (CVeraneSignature* signature = FindSigField(field)) signature->Delete();
}
void CVeraneDocument::DeleteSig(CVeraneSignature* signature) { DeleteSigField(signature->GetField()); }

// The selection and the panel have clones of it, which must not outlive it.
std::shared_ptr<CVeraneSignature> CVeraneDocument::ReleaseSig(CVeraneSignature* signature) {
  if (CVeraneSelServer* selection = gpMain->GetSelServer()) selection->RemoveFromSelection(signature);
  if (SignaturesPanel* panel = gpMain->GetPanel()) panel->DeleteSig(signature);
  ResetCachedData();
  std::shared_ptr<CVeraneSignature> released = m_signatures.Remove(signature);
  CallFromOutside::Drop(released);
  return released;
}

// --- widgets that go ---

void CVeraneDocument::RemoveSigWidget(CosObj field, CosObj annotation) {
  CVeraneSignature* signature = FindSigField(field);
  if (!signature) return;
  if (annotation != CosObj() && signature->GetNumWidgets() > 1 &&
      hostCos_ObjGetType(signature->GetRealAnnot(annotation)) == kCosDict) {
    signature->UpdateSigAnnot(annotation);
    return;
  }
  ElevatePDDocPermissions permission(*this, kPermSignatureField, kPermSignOrClear, false);
  if (m_dynamicForm.isThere()) {
    permission.Grant();
    if (signature->IsSigned()) m_dynamicForm.keep(signature, annotation);
  }
  RemoveSigField(field);
}

void CVeraneDocument::FlagWillRemove(CosObj annotation) {
  m_pendingRemoval = CVeraneSignature::AnnotToField(annotation);
}

void CVeraneDocument::DoRemove() {
  if (CVeraneSignature* signature = FindSigAnnot(std::exchange(m_pendingRemoval, {})))
    signature->UpdateSigAnnot({});
}

void CVeraneDocument::RemoveNonExistentSigs() {
  for (i32 i = NumSigs(); i-- > 0;) {
    const CosObj field = m_signatures.GetSig(i)->GetField();
    if (!hostQuenForm_FieldFromCosObj(field)) RemoveSigField(field);
  }
  if (SignaturesPanel* panel = gpMain->GetPanel()) panel->Rebuild(this);
}

// --- a new one ---

// The field came with the signature and goes with it, from the file too when it got there.
static void withdraw(CVeraneDocument& document, CVeraneSignature* signature, bool isInFile) {
  if (document.GetNewSignature() == signature) document.SetNewSignature(nullptr);
  if (signature->GetField() == CosObj()) {
    document.ReleaseSig(signature);
    return;
  }
  if (!isInFile) {
    const CKeepPDDocFlags flags(static_cast<_t_PDDoc*>(document), kDocNeedsSave);
    signature->DeleteField();
    return;
  }
  signature->DeleteField();
  guard(
      [&] {
        void* data = nullptr;
        ProgressMonitor* const monitor = hostQuenView_GetProgressMonitor(&data);
        hostPDModel_DocSave(document, 0, nullptr, nullptr, monitor, data);
      },
      logAs(IDS_VERANEERR_SIGNSAVE));
}

bool CVeraneDocument::SignPage(CVeraneSigningWorkflow& workflow, CVeraneHandler* handler, _t_PDPage* page,
                               _t_QSFixedRect rect, bool invisible) {
  if (invisible) rect = {};
  const auto signature = std::make_shared<CVeraneSignature>(this, page, rect);
  m_signatures.Add(signature);
  const auto sign = [&] {
    return workflow.PrepareSign(signature.get(), handler, nullptr, nullptr, nullptr, nullptr, true) &&
           workflow.BeginSign() && signature->IsSigned();
  };
  const bool isSigned = guard(sign, [&](const HostError& error) -> bool {
    if (!signature->IsSigned()) withdraw(*this, signature.get(), workflow.DidSave());
    throw error;
  });
  if (!isSigned) withdraw(*this, signature.get(), workflow.DidSave());
  return isSigned;
}

// --- all of them ---

void CVeraneDocument::UnvalidateAllSigs() {
  for (i32 i = 0; i < NumSigs(); ++i) m_signatures.GetSig(i)->Unvalidate();
}

// Whoever has no handler that could is left as it is: nobody asked for it by name, and it is no error.
void CVeraneDocument::RevalidateAllSigs() {
  for (i32 i = 0; i < NumSigs(); ++i) {
    if (CVeraneSignature* signature = m_signatures.GetSig(i); signature->CanRevalidate())
      signature->Revalidate();
  }
}

void CVeraneDocument::MarkAllSigsAsUknown() {
  if (m_printing) {
    m_unknownPending = true;
    return;
  }
  for (i32 i = 0; i < NumSigs(); ++i) m_signatures.GetSig(i)->MarkAsSigUnknown();
}

// Shows how far it is; false when the user cancelled.
template <class Act>
bool CVeraneDocument::forEachWithProgress(StrIDS text, Act act) {
  CQSText shown;
  shown.set(text);
  CVeraneLongOp operation;
  operation.BeginSimple(NumSigs());
  operation.SetProgMonText(shown);
  i32 done = 0;
  const bool finished = forEachSig([&](CVeraneSignature* signature) {
    act(signature);
    operation.SetProgMonCurrValue(++done);
    return !operation.CallCancelProc();
  });
  operation.End();
  return finished;
}

// Those that the user has no right to clear stay, and the log tells of each. Rights are settled first: with
// the first clearing handlers forget who signed the others.
bool CVeraneDocument::ClearAllSigs() {
  miSet<CosObj, CosObjLess> refused;
  forEachSig([&](CVeraneSignature* signature) {
    if (signature->IsSigned() &&
        !gpMain->IsOperationAllowed(this, signature, kPermSignatureField, kPermSignOrClear))
      refused.insert(signature->GetField());
    return true;
  });
  return forEachWithProgress(IDS_PROGMON_CLEARALL, [&](CVeraneSignature* signature) {
    if (refused.contains(signature->GetField())) {
      logError(IDS_VERANEERR_CLEAR, 0);
    } else {
      signature->ClearField(1);
    }
  });
}

bool CVeraneDocument::VerifyAllSigs(bool includeCertifying) {
  if (NumSigs() == 0) return true;
  return forEachWithProgress(IDS_PROGMON_VERIFYALL, [&](CVeraneSignature* signature) {
    if (signature->IsSigned() && (includeCertifying || !signature->IsDocAuthSig()))
      CVeraneBasicVerifyWorkflow(this, signature).BeginVerify();
  });
}
