// Verifying a signature, and what else changes its status.
#include "plugin/appearance/appearance.h"
#include "plugin/core/error_handler.h"
#include "plugin/core/guard.h"
#include "plugin/core/handler.h"
#include "plugin/core/saved_state.h"
#include "plugin/core/user_interface.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/text/string_ids.h"
#include "plugin/model/document/document.h"
#include "plugin/model/signature/signature.h"
#include "plugin/model/signature/signature_value.h"
#include "plugin/model/workflow/verify_workflow.h"

namespace {

void updatePanel(CVeraneSignature* signature) {
  if (SignaturesPanel* panel = gpMain->GetPanel()) panel->UpdateSig(signature);
}

// Some handlers draw the status into the signature's widget. Copies of a look that hasn't changed would be
// saved all the same, and count as changes after signing.
void passOnNewLook(_t_PDDoc* document, CosObj field, CosObj widget,
                   const CVeraneAppearance::Snapshot& before) {
  if (CVeraneAppearance::SnapshotForChildren(field, widget) != before)
    CVeraneAppearance::UpdateChildren(document, field, widget);
}

// Has the signature's handler show something, when none is given.
template <class Show>
bool showWith(CVeraneHandler* handler, CVeraneSignature* signature, Show show) {
  if (!signature->IsSigned()) return true;
  return guard(
      [&] {
        if (!handler) handler = signature->GetSignatureValue()->GetHandler(false, nullptr);
        if (handler)
          show(handler);
        else
          logError(IDS_VERANEERR_NOHAND, 0);
        return true;
      },
      logAs(IDS_VERANEERR_PROP, false));
}

}  // namespace

// --- verifying ---

bool CVeraneSignature::Verify(CVeraneVerifyWorkflow* workflow) {
  if (!IsSigned()) return false;
  CVeraneErrorHandler* const errors = gpMain->GetErrorHandler();
  const CVeraneErrorHandler::VeraneErrorContext context = errors->GetContext();
  const size_t errorsBefore = errors->NumErrors();
  errors->SetContext(CVeraneErrorHandler::kVerifying);
  const bool isVerified = guard([&] { return verify(workflow); }, logAs(IDS_VERANEERR_VALI, false));
  if (errors->NumErrors() > errorsBefore) guard([&] { broadcast(kSigVerifyFailed); }, swallow);
  errors->SetContext(context);
  forgetTexts();
  updatePanel(this);
  return isVerified;
}

bool CVeraneSignature::verify(CVeraneVerifyWorkflow* workflow) {
  if (!m_parent->IsOnDisk()) {
    logError(IDS_VERANEERR_OP_NEED_DOC_ON_DISK, 0);
    return false;
  }
  const CVeraneHandler* handler = workflow->GetVerifyHandler();
  if (!handler || !handler->CanValidate()) return false;
  broadcast(kSigWillVerify);
  if (!IsSigned()) return false;
  {
    // Only the status that is drawn needs no saving; what observers change does.
    const KeepSavedState state(*m_parent);
    const RedrawnAppearances::Undone asSigned(m_parent->GetRedrawnAppearances(), *m_parent);
    const auto look = CVeraneAppearance::SnapshotForChildren(m_field, m_widget);
    GetSignatureValue()->Verify(workflow);
    passOnNewLook(*m_parent, m_field, m_widget, look);
  }
  RefreshVisualAppearance();
  broadcast(kSigDidVerify);
  return true;
}

// --- other changes of the status ---

template <class Change>
bool CVeraneSignature::changeStatus(StrIDS failure, Change change) {
  if (!IsSigned()) return true;
  const bool isDone = guard(
      [&] {
        const auto look = CVeraneAppearance::SnapshotForChildren(m_field, m_widget);
        if (!change(GetSignatureValue())) return true;
        passOnNewLook(*m_parent, m_field, m_widget, look);
        RefreshVisualAppearance();
        return true;
      },
      logAs(failure, false));
  forgetTexts();
  updatePanel(this);
  return isDone;
}

bool CVeraneSignature::Unvalidate() {
  return changeStatus(IDS_VERANEERR_UNVALIDATE, [](auto* value) { return value->Unvalidate(); });
}

bool CVeraneSignature::MarkAsSigUnknown() {
  return changeStatus(IDS_VERANEERR_UNVALIDATE, [](auto* value) { return value->MarkSigAsUnknown(); });
}

bool CVeraneSignature::Revalidate() {
  return changeStatus(IDS_VERANEERR_REVALIDATE, [](auto* value) {
    const bool isDone = value->GetHandler(false, nullptr) && value->Revalidate();
    if (!isDone) logError(IDS_VERANEERR_REVALIDATE, 0);
    return isDone;
  });
}

// --- what the handler shows ---

bool CVeraneSignature::Properties(CVeraneHandler* handler) {
  const bool isShown = showWith(handler, this, [&](const CVeraneHandler* shown) { shown->Properties(this); });
  updatePanel(this);
  RefreshVisualAppearance();
  return isShown;
}

bool CVeraneSignature::LegalInfo(CVeraneHandler* handler) {
  return showWith(handler, this, [&](const CVeraneHandler* shown) { shown->LegalInfo(this); });
}
