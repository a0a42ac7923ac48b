/*
 * Runs one page of the host's preferences: a box for validating, a button to the advanced dialog,
 * and a list of signature appearances with its buttons. InitSelf() fills the items and ties the
 * buttons to methods, and the host keeps the appearances while a batch of edits is open. Save()
 * commits that batch and DestroySelf() ends it. m_editsAppearances tells whether there is one, and
 * list positions serve as the host's indexes.
 */
#include "plugin/ui/preferences/signatures_page.h"

#include "host/api/keyward.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/ui/framework/kdm_lists.h"
#include "plugin/ui/preferences/advanced_dialog.h"
#include "plugin/ui/preferences/settings.h"

namespace {

constexpr i32 kLayout = 128;
constexpr i32 kValidateBox = "aVld"_item, kAdvanced = "advB"_item;
constexpr i32 kList = "clst"_item, kNew = "newb"_item, kEdit = "edit"_item, kCopy = "copb"_item,
              kDelete = "delb"_item;
// Passed to the editor in place of an index when the appearance doesn't exist yet.
constexpr i32 kNewAppearance = 0x7FFFFFFF;

// What the editor shows as a sample signature. The texts are the editor's.
_t_APPreviewRec InitAPPreviewData() {
  _t_APPreviewRec preview;
  preview.commonName = localised(IDS_SAMPLE_CN).release();
  preview.distinguishedName = localised(IDS_SAMPLE_DN).release();
  preview.reason = localised(IDS_SAMPLE_SIGN_REASON).release();
  preview.location = localised(IDS_SAMPLE_SIGN_LOCATION).release();
  return preview;
}

// False when the user gives up.
bool editAppearance(i32 index) {
  _t_APPreviewRec preview = InitAPPreviewData();
  return hostKeyward_AppearanceEdit(&preview, index);
}

// As the list shows it.
CQSText nameOfAppearance(i32 index) {
  CQSText name = CQSText::own(hostKeyward_AppearanceGetName(index));
  return name.isEmpty() ? localised(IDS_BRACKET_NONE) : name;
}

}  // namespace

CVeranePrefsDialog::CVeranePrefsDialog()
    : CQuenKDMPrefsPanel(IDS_PREFSMENU_PREFS, kLayout, VERANE_K), CVeraneBase(false) {}

void CVeranePrefsDialog::InitSelf() {
  guard(
      [&] {
        // Comes first, so that the box and the advanced button are ready whatever happens with the
        // appearances.
        UpdateControls();
        offerAppearances();
      },
      swallow);
}

void CVeranePrefsDialog::UpdateControls() {
  settings::show(GetItem(kValidateBox), settings::kValidateOnOpen,
                 settings::prefs().getBool(settings::kValidateOnOpen, true));
  onChange(kAdvanced, &CVeranePrefsDialog::AdvancedAction);
}

void CVeranePrefsDialog::offerAppearances() {
  // The table is tested before the call that goes through it. The flag then stands for an open
  // batch, which Save() and DestroySelf() rely on.
  m_editsAppearances = gKeywardHFT && hostKeyward_AppearanceEditBegin(1, 1);
  if (!m_editsAppearances) {
    for (i32 item : {kList, kNew, kEdit, kCopy, kDelete}) kdmItem_Enable(GetItem(item), false);
    return;
  }
  FillSigAPList(-1);
  onChange(kNew, &CVeranePrefsDialog::NewAPButtonAction);
  onChange(kEdit, &CVeranePrefsDialog::EditAPButtonAction);
  onChange(kDelete, &CVeranePrefsDialog::DeleteAPButtonAction);
  onChange(kCopy, &CVeranePrefsDialog::CopyAPButtonAction);
  onChange(kList, &CVeranePrefsDialog::EnableAPButtons);
}

void CVeranePrefsDialog::onChange(i32 item, void (CVeranePrefsDialog::*action)()) {
  // The action item calls back into this page, so it is kept in m_actionItems until DestroySelf()
  // drops it.
  m_actionItems.push_back(
      std::make_unique<KDMActionItem>(GetItem(item), [this, action] { (this->*action)(); }));
}

void CVeranePrefsDialog::Save() {
  settings::saving([&] {
    settings::prefs().setBool(settings::kValidateOnOpen, kdmItem_GetBooleanValue(GetItem(kValidateBox)));
    // The batch is only committed here; DestroySelf() ends it, after OK and Cancel alike.
    if (m_editsAppearances) hostKeyward_AppearanceEditCommit();
    settings::prefs().flush(true);
  });
}

void CVeranePrefsDialog::DestroySelf() {
  // The actions go before the batch ends, so that no button can reach the appearances afterwards.
  // The exchange clears the flag first, so a second call ends nothing twice.
  m_actionItems.clear();
  if (std::exchange(m_editsAppearances, false)) hostKeyward_AppearanceEditEnd();
}

void CVeranePrefsDialog::AdvancedAction() { LaunchAdvancedPrefsDialog(); }

// --- appearances ---

void CVeranePrefsDialog::FillSigAPList(i32 selected) {
  KDMUtils::RemoveAllEntries(GetItem(kList));
  const i32 count = hostKeyward_AppearanceGetCount();
  for (i32 index = 0; index < count; ++index)
    KDMUtils::AddStringToItemList(GetItem(kList), nameOfAppearance(index), index == selected);
  EnableAPButtons();
}

std::optional<i32> CVeranePrefsDialog::selectedAppearance() const {
  if (kdmList_NumberOfSelectedEntries(kdmItem_GetList(GetItem(kList))) != 1) return std::nullopt;
  return KDMUtils::GetIndexOfSelectedEntry(GetItem(kList));
}

void CVeranePrefsDialog::EnableAPButtons() {
  const std::optional<i32> selected = selectedAppearance();
  // Nothing selected, or several entries, turns off Delete, Edit and Copy.
  const bool canEdit = selected && hostKeyward_AppearanceGetCount() > 0;
  kdmItem_Enable(GetItem(kDelete), canEdit && hostKeyward_AppearanceIsEditable(*selected));
  kdmItem_Enable(GetItem(kEdit), canEdit);
  kdmItem_Enable(GetItem(kCopy), canEdit);
  kdmItem_Enable(GetItem(kNew), true);
}

void CVeranePrefsDialog::NewAPButtonAction() {
  if (!editAppearance(kNewAppearance)) return;
  // Without this an earlier selection would stay beside the new entry, and selectedAppearance()
  // would find two and give none.
  KDMUtils::SelectAllEntries(GetItem(kList), false);
  // The new appearance is expected at the end: if there were 3, the count is now 4 and its index
  // 3.
  const i32 last = hostKeyward_AppearanceGetCount() - 1;
  KDMUtils::AddStringToItemList(GetItem(kList), nameOfAppearance(last), true);
  EnableAPButtons();
}

void CVeranePrefsDialog::EditAPButtonAction() {
  const std::optional<i32> index = selectedAppearance();
  if (index && editAppearance(*index)) FillSigAPList(*index);
}

void CVeranePrefsDialog::CopyAPButtonAction() {
  const std::optional<i32> index = selectedAppearance();
  if (!index) return;
  hostKeyward_AppearanceCopy(*index);
  FillSigAPList(*index);
}

void CVeranePrefsDialog::DeleteAPButtonAction() {
  const std::optional<i32> index = selectedAppearance();
  if (!index) return;
  hostKeyward_AppearanceDelete(*index);
  // The same index now means the next appearance. Of three, deleting index 1 selects the former
  // third; deleting index 2 selects none, and the buttons go off.
  FillSigAPList(*index);
}
