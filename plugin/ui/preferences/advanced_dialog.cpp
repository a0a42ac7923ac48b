#include "plugin/ui/preferences/advanced_dialog.h"

#include "plugin/core/handler.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/ui/framework/handler_entries.h"
#include "plugin/ui/framework/tabbed_dialog.h"
#include "plugin/ui/preferences/settings.h"

namespace {

using namespace settings;

// Behind the entries that it has. The first one is selected when the chosen handler isn't there.
void listHandlers(IKDMItem popup, const char* key, Atom chosen) {
  for (i32 position = 0; position < gpMain->GetNumHandlers(); ++position) {
    const CVeraneHandler* handler = gpMain->GetHandler(position);
    addHandlerEntry(popup, handler->GetName(), handler->GetKey(), handler->GetKey() == chosen);
  }
  kdmItem_Enable(popup, prefs().isEditable(key));
  if (!KDMUtils::GetSelectedEntry(popup)) KDMUtils::SetSelectedEntryByIndex(popup, 0);
}

class CVeraneAdvSigVerifyPrefTab : public CTabPanelHandler {
 public:
  CVeraneAdvSigVerifyPrefTab() : CTabPanelHandler(IDS_VERANEADVSIGVERIFYPREF_TAB, 145) {}

  void InitSelf() override {
    UpdateVerifyHandler();
    showRevocationAndTime([this](i32 id) { return GetItem(id); });
    const i32 icon = prefs().getInt32(kValidIcon, kIconShown);
    show(GetItem(kHideIcon), kValidIcon, icon == kIconHidden);
    kdmItem_Show(GetItem(kHideIcon), icon != kIconFixed);
  }

  void Notify(IKDMNotifier notifier) override {
    const i32 item = notifyingItem(notifier);
    if (item == kAsk || item == kWhenMissing || item == kAlways) EnableDisableVerifyControls();
  }

  void Save() override {
    saving([&] {
      const std::optional<Atom> handler =
          isOn(kAsk) ? Atom(filter_none_K) : selectedHandler(GetItem(kHandlers));
      if (handler) prefs().setAtom(kVerifyHandler, *handler);
      prefs().setBool(kVerifyUseAlways, !isOn(kAsk) && !isOn(kWhenMissing));
      storeRevocationAndTime([this](i32 id) { return GetItem(id); });
      if (prefs().getInt32(kValidIcon, kIconShown) != kIconFixed)
        prefs().setInt32(kValidIcon, isOn(kHideIcon) ? kIconHidden : kIconShown);
    });
  }

 private:
  // When the default handler is used: never, when a signature's own is missing, or always.
  static constexpr i32 kAsk = "ahr0"_item, kWhenMissing = "ahr1"_item, kAlways = "ahr2"_item;
  static constexpr i32 kHandlers = "ahdP"_item, kHideIcon = "icon"_item;
  static constexpr i32 kIconShown = 0, kIconHidden = 1, kIconFixed = 2;

  bool isOn(i32 item) const { return kdmItem_GetBooleanValue(GetItem(item)); }

  void UpdateVerifyHandler() const {
    const Atom stored = prefs().GetVerifyHandler();
    KDMUtils::RemoveAllEntries(GetItem(kHandlers));
    listHandlers(GetItem(kHandlers), kVerifyHandler, stored);
    const i32 when = stored == kNoAtom                          ? kAsk
                     : prefs().getBool(kVerifyUseAlways, false) ? kAlways
                                                                : kWhenMissing;
    for (i32 button : {kAsk, kWhenMissing, kAlways}) show(GetItem(button), kVerifyUseAlways, button == when);
    EnableDisableVerifyControls();
  }

  void EnableDisableVerifyControls() const {
    guard(
        [&] {
          const IKDMItem popup = GetItem(kHandlers);
          kdmItem_Enable(popup, prefs().isEditable(kVerifyHandler) && !isOn(kAsk));
          if (!isOn(kAsk) && KDMUtils::GetIndexOfSelectedEntry(popup) == 0) selectStoredHandler();
        },
        swallow);
  }

  void selectStoredHandler() const {
    const IKDMList list = kdmItem_GetList(GetItem(kHandlers));
    const Atom stored = prefs().GetVerifyHandler();
    for (i32 index = 0; index < kdmList_NumberOfEntries(list); ++index) {
      const IKDMEntry entry = kdmList_IndexEntry(list, index);
      if (handlerOfEntry(entry) == stored) return kdmEntry_Select(entry, true);
    }
  }
};

class CVeraneAdvSigCreationPrefTab : public CTabPanelHandler {
 public:
  CVeraneAdvSigCreationPrefTab() : CTabPanelHandler(IDS_VERANEADVSIGCREATIONPREF_TAB, 144) {}

  void InitSelf() override {
    const IKDMItem popup = GetItem(kHandlers);
    const Atom stored = prefs().getSignHandler();
    KDMUtils::RemoveAllEntries(popup);
    if (gpMain->GetNumHandlers() > 1)
      addHandlerEntry(popup, localised(IDS_PREFS_HANDLER_ASK), kNoAtom, stored == kNoAtom);
    listHandlers(popup, kSignHandler, stored);
    show(GetItem(kEmbed), kSignRevocation,
         prefs().getInt32(kSignRevocation, kRevocationNotChecked) != kRevocationNotChecked);
  }

  void Save() override {
    saving([&] {
      const std::optional<Atom> handler = selectedHandler(GetItem(kHandlers));
      if (handler) prefs().setSignHandler(*handler);
      prefs().setInt32(kSignRevocation, kdmItem_GetBooleanValue(GetItem(kEmbed)) ? kRevocationRequired
                                                                                 : kRevocationNotChecked);
    });
  }

 private:
  static constexpr i32 kHandlers = "Hdlr"_item, kEmbed = "embd"_item;
};

class CVeraneTabbedAdvPrefDlg : public CTabbedDialog {
  void InitSelf() override {
    CTabbedDialog::InitSelf();
    SetContextHelpID("Dlg_VeraneAdvPrefs");
  }
};

}  // namespace

void LaunchAdvancedPrefsDialog() {
  CVeraneAdvSigVerifyPrefTab verification;
  CVeraneAdvSigCreationPrefTab creation;
  CTabPanelHandler* const tabs[] = {&verification, &creation};
  if (CVeraneTabbedAdvPrefDlg().Run(147, tabs)) saving([] { prefs().flush(true); });
}
