/*
 * Fills the one-page dialog from the preferences and stores it again on OK. The box and the time
 * buttons go through the functions shared with the other form; the time stamp server is handled
 * here. The reset button removes handler keys at once, not in Save().
 */
#include "plugin/ui/preferences/single_page_dialog.h"

#include "plugin/ui/framework/kdm_texts.h"
#include "plugin/ui/preferences/settings.h"

namespace {

using namespace settings;

constexpr i32 kServer = "stmp"_item;
constexpr const char* kAddress = "URL";

}  // namespace

void CVeranePrefsAdvancedDialog::InitSelf() {
  guard(
      [&] {
        UpdateControls();
        m_resetButton = std::make_unique<KDMActionItem>(GetItem("resB"_item), [this] { ResetAction(); });
        SetContextHelpID("Dlg_VeraneAdvPrefs");
      },
      swallow);
}

void CVeranePrefsAdvancedDialog::UpdateControls() {
  showRevocationAndTime([this](i32 id) { return GetItem(id); });
  KDMUtils::SetQSText(GetItem(kServer),
                      KDMUtils::Stripped(prefs().getNewCab(kTimeStampProvider).detachText(kAddress)));
  kdmItem_Enable(GetItem(kServer), prefs().isEditable(kTimeStampProvider));
}

void CVeranePrefsAdvancedDialog::ResetAction() {
  prefs().remove(kSignHandler);
  // A locked filter keeps both of its keys; the handler for signing is forgotten either way.
  if (!prefs().GetPrefVerifyFilter().isLocked) {
    prefs().remove(kVerifyHandler);
    prefs().remove(kVerifyUseAlways);
  }
  // Reads the stored values again, so entries not yet saved are replaced.
  UpdateControls();
}

void CVeranePrefsAdvancedDialog::Save() {
  saving([&] {
    storeRevocationAndTime([this](i32 id) { return GetItem(id); });
    storeTimeStampServer();
    prefs().flush(true);
  });
}

// The provider's other entries stay.
void CVeranePrefsAdvancedDialog::storeTimeStampServer() {
  // The whole cab is read, changed in one entry and put back.
  CQSCab provider = prefs().getNewCab(kTimeStampProvider);
  provider.putText(kAddress, KDMUtils::Stripped(KDMUtils::GetQSText(GetItem(kServer))));
  prefs().putCab(kTimeStampProvider, std::move(provider));
}
