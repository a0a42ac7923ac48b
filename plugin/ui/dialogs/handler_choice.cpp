#include "plugin/ui/dialogs/handler_choice.h"

#include "plugin/ui/framework/dialog_errors.h"
#include "plugin/ui/framework/handler_entries.h"
#include "plugin/ui/framework/kdm_resizing.h"

namespace {

constexpr i32 kHandlers = "Hdlr"_item, kSaveAsDefault = "sDef"_item, kNote = "sNot"_item;
constexpr const char* kPositionKey = "Verane:Dialogs:SelHandler";

}  // namespace

i32 CVeraneHandlerDialog::choose(const char* name, i32 layout) {
  const i32 button = RunModal(name, layout);
  return button == kKDMOK && !m_isInFront ? kKDMCancel : button;
}

void CVeraneHandlerDialog::InitSelf() {
  SetChecked(kSaveAsDefault, false);
  kdmItem_Enable(GetItem(kSaveAsDefault), gpMain->GetPrefs()->isEditable(preferenceKey()));
  BuildHandlerMenu();
}

void CVeraneHandlerDialog::BuildHandlerMenu() {
  for (i32 position = 0; position < m_handlers.Size(); ++position) {
    const CVeraneHandler* handler = m_handlers.GetHandler(position);
    if (m_certifyingOnly && !handler->GetBoolProperty(kHandlerCanCertify)) continue;
    addHandlerEntry(GetItem(kHandlers), handler->GetName(), handler->GetKey(), false);
  }
  KDMUtils::SetSelectedEntryByIndex(GetItem(kHandlers), 0);
}

void CVeraneHandlerDialog::Save() {
  guard(
      [&] {
        const std::optional<Atom> key = selectedHandler(GetItem(kHandlers));
        if (!key) return;
        m_handlers.SetFront(*key);
        const CVeraneHandler* const front = m_handlers.GetHandler(0);
        m_isInFront = front && front->GetKey() == *key;
        if (m_isInFront && IsChecked(kSaveAsDefault)) gpMain->GetPrefs()->setAtom(preferenceKey(), *key);
      },
      reportInternalError);
}

_t_QSRect CVeraneHandlerDialog::GetPrefBounds() {
  return gpMain->GetPrefs()->getDialogPosition(kPositionKey);
}
void CVeraneHandlerDialog::SetPrefBounds(_t_QSRect bounds) {
  gpMain->GetPrefs()->setDialogPosition(kPositionKey, &bounds);
}

void CVeraneChooseAltHandlerDialog::InitSelf() {
  guard(
      [&] {
        sayWhatIsMissing();
        CVeraneHandlerDialog::InitSelf();
      },
      reportInternalError);
}

void CVeraneChooseAltHandlerDialog::sayWhatIsMissing() const {
  const IKDMItem getHandler = GetItem(kKDMOther);
  if (m_filter == kNoAtom) {
    KDMUtils::SetTextAndResize(GetItem(kNote), localised(IDS_AltHandlerNoOriginalHandler));
    kdmItem_Show(getHandler, false);
    return;
  }
  CQSText name, note = localised(IDS_AltHandlerNote), label = KDMUtils::GetQSText(getHandler);
  name.set(hostCore_AtomGetString(m_filter));
  note.replace("%sNAME%", name);
  label.replace("%sNAME", name);
  KDMUtils::SetTextAndResize(GetItem(kNote), note);
  KDMUtils::SetQSText(getHandler, label);
}

void CVeraneChooseAltHandlerDialog::Notify(IKDMNotifier notifier) {
  CVeraneHandlerDialog::Notify(notifier);
  if (notifyingItem(notifier) == kKDMOther) EndModal(kKDMOther);
}
