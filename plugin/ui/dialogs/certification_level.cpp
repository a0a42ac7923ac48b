#include "plugin/ui/dialogs/certification_level.h"

#include "host/api/xfa.h"
#include "plugin/model/document/document.h"
#include "plugin/ui/dialogs/explaining_dialog.h"
#include "plugin/ui/dialogs/unsigned_fields.h"
#include "plugin/ui/framework/kdm_lists.h"

namespace {

struct Level {
  VRMDPType value;
  StrIDS text;
};
constexpr Level kLevels[] = {{kMDPNoChanges, IDS_VERANE_MDP_ALLOWNONE},
                             {kMDPFillAndSign, IDS_VERANE_MDP_ALLOWNATURAL},
                             {kMDPComments, IDS_VERANE_MDP_ALLOWCOMMENTS}};

struct MDPSettings {
  VRMDPType& level;
  bool chooseLevel;
  i8& lock;
  bool lockEditable;
};

class CVeraneMDPSettingDialog : public ExplainingDialog {
 public:
  CVeraneMDPSettingDialog(CVeraneDocument* document, MDPSettings settings)
      : m_document(document), m_settings(settings) {}

 private:
  static constexpr i32 kLevelPopup = "mdpl"_item, kLock = "lock"_item;
  static constexpr i8 kUndecided = -1;

  // Where fields wait to be signed the author will want them to be. What is no level counts as the strictest.
  VRMDPType proposedLevel() const {
    const VRMDPType given = m_settings.level;
    if (given == kMDPNotCertified)
      return GetNumUnsignedSigs(m_document, nullptr) ? kMDPFillAndSign : kMDPNoChanges;
    return given == kMDPFillAndSign || given == kMDPComments ? given : kMDPNoChanges;
  }

  void InitSelf() override {
    const bool isGiven = m_settings.level != kMDPNotCertified;
    const VRMDPType proposed = proposedLevel();
    for (const Level& level : kLevels) {
      if (isGiven && !m_settings.chooseLevel && level.value != proposed) continue;
      const IKDMEntry entry =
          KDMUtils::AddStringToItemList(GetItem(kLevelPopup), level.text, level.value == proposed);
      kdmEntry_SetUserData(entry, const_cast<Level*>(&level));
    }

    const bool mayUnlock = proposed != kMDPNoChanges || (isGiven && m_settings.chooseLevel);
    SetChecked(kLock, m_settings.lock != 0);
    kdmItem_Enable(GetItem(kLock), m_settings.lock == kUndecided ? mayUnlock : m_settings.lockEditable);
    explain("exp1"_item, IDS_VRANE_MDPSETTING_EXPLANATION);
  }

  VRMDPType selectedLevel() const {
    return static_cast<const Level*>(kdmEntry_GetUserData(KDMUtils::GetSelectedEntry(GetItem(kLevelPopup))))
        ->value;
  }

  void Notify(IKDMNotifier notifier) override {
    ExplainingDialog::Notify(notifier);
    if (!isUserChange(notifier) || notifyingItem(notifier) != kLevelPopup || !m_settings.lockEditable) return;
    SetChecked(kLock, true);
    kdmItem_Enable(GetItem(kLock), selectedLevel() != kMDPNoChanges);
  }

  // A dynamic form makes its fields anew, so none can be locked.
  void Save() override {
    m_settings.level = selectedLevel();
    m_settings.lock = IsChecked(kLock) && !(gXFAHFT && hostXFA_DocIsDynamic(*m_document));
  }

  CVeraneDocument* const m_document;
  const MDPSettings m_settings;
};

}  // namespace

bool VeraneGetMDPSetting(CVeraneDocument* document, VRMDPType* level, bool chooseLevel, i8* lock,
                         bool lockEditable) {
  CVeraneMDPSettingDialog dialog(document, {*level, chooseLevel, *lock, lockEditable});
  return dialog.RunModal("VeraneGetMDPSetting", 138) == kKDMOK;
}
