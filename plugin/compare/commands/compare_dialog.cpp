#include "plugin/compare/commands/compare_dialog.h"

#include "host/api/userinterface.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/ui/framework/dialog_long_operation.h"
#include "plugin/ui/framework/kdm_lists.h"

using namespace KDMUtils;

namespace {

using Params = CVeraneCompareParams;

constexpr i32 kDocumentA = "DocA"_item, kChooseA = "ChdA"_item, kRevisionA = "VerA"_item;
constexpr i32 kDocumentB = "DocB"_item, kChooseB = "ChdB"_item, kRevisionB = "RevB"_item;
constexpr i32 kPages = "Page"_item, kSensitivity = "Sens"_item, kColour = "mclr"_item;
constexpr i32 kWords = "Word"_item, kFonts = "WdFn"_item;
constexpr i32 kSideBySide = "oldr"_item, kConsolidated = "newr"_item;
constexpr i32 kBar = "pbar"_item, kStatus = "stat"_item;

constexpr char kLastAKey[] = "Compare:LastDoc1", kLastBKey[] = "Compare:LastDoc2";
constexpr char kTypeKey[] = "Compare:Type", kSensitivityKey[] = "Compare:Sens";
constexpr char kReportTypeKey[] = "Compare:ReportType", kPlaceKey[] = "Compare:Dialogs:Compare";

const CVeranePrefs& preferences() { return *gpMain->GetPrefs(); }

// A consolidated report consists of comments, which another extension makes.
bool canMakeComments() {
  const auto FindAnnotExtensionProc = [](ExtID extension, void* isFound) -> HostBool {
    return !(*static_cast<bool*>(isFound) = hostCore_ExtensionGetName(extension) == Annots_K);
  };
  bool isFound = false;
  hostCore_EnumExtensions(FindAnnotExtensionProc, &isFound);
  return isFound;
}

}  // namespace

// --- as the user left it ---

void CVeraneCompareDialog::InitSelf() {
  InitDocLists();
  InitCompareType();
  InitSensitivity();
  InitCompareReportType();
  offerWhatGoesTogether();
  showProgress(false);
  ColorPickerParams picker{.item = GetItem(kColour), .colour = m_params.GetMarkupColor()};
  m_colourPicker = hostQuenViewUserInterface_ColorPickerNew(&picker);
  SetContextHelpID("Dlg_CompareDocuments");
}

void CVeraneCompareDialog::InitDocLists() {
  m_older.emplace(GetItem(kDocumentA), GetItem(kRevisionA), 0, preferences().getNewText(kLastAKey));
  m_newer.emplace(GetItem(kDocumentB), GetItem(kRevisionB), 1, preferences().getNewText(kLastBKey));
  if (m_newer->isSameAs(*m_older)) m_newer->chooseNamesake();
}

void CVeraneCompareDialog::InitCompareType() {
  const i32 type = preferences().getInt32(kTypeKey, Params::kPages);
  const bool byWords = type == Params::kWords || type == Params::kWordsAndFonts;
  SetChecked(kPages, !byWords);
  SetChecked(kWords, byWords);
  SetChecked(kFonts, type == Params::kWordsAndFonts);
}

void CVeraneCompareDialog::InitSensitivity() {
  for (const StrIDS text : {IDS_COMPARE_MOREVIS_DIFFS, IDS_COMPARE_VISUAL_DIFFS, IDS_COMPARE_LARGE_DIFFS})
    AddStringToItemList(GetItem(kSensitivity), text, text == IDS_COMPARE_VISUAL_DIFFS);
  SetSelectedEntryByIndex(GetItem(kSensitivity), preferences().getInt32(kSensitivityKey, 0));
}

void CVeraneCompareDialog::InitCompareReportType() {
  const bool isOffered = canMakeComments();
  const bool isConsolidated = isOffered && preferences().getInt32(kReportTypeKey, 0) != Params::kSideBySide;
  SetChecked(kSideBySide, !isConsolidated);
  SetChecked(kConsolidated, isConsolidated);
  enable({kConsolidated}, isOffered);
}

_t_QSRect CVeraneCompareDialog::GetPrefBounds() { return preferences().getDialogPosition(kPlaceKey); }
void CVeraneCompareDialog::SetPrefBounds(_t_QSRect bounds) {
  preferences().setDialogPosition(kPlaceKey, &bounds);
}

// --- choosing ---

void CVeraneCompareDialog::Notify(IKDMNotifier notifier) {
  const i32 item = isUserChange(notifier) ? notifyingItem(notifier) : 0;
  // Not passed on, which would close the dialog.
  if (item == kKDMOK) return start();
  follow(item);
  CVeraneDialog::Notify(notifier);
}

void CVeraneCompareDialog::follow(i32 changedItem) {
  switch (changedItem) {
    case kDocumentA:
      return m_older->BuildRevisionMenu();
    case kDocumentB:
      return m_newer->BuildRevisionMenu();
    case kChooseA:
      return m_older->ChooseFileButton();
    case kChooseB:
      return m_newer->ChooseFileButton();
    case kPages:
    case kWords:
      SetChecked(changedItem == kPages ? kWords : kPages, false);
      return offerWhatGoesTogether();
    case kConsolidated:
    case kSideBySide:
      SetChecked(changedItem == kConsolidated ? kSideBySide : kConsolidated, false);
      return offerWhatGoesTogether();
    case kKDMCancel:
      return cancel();
  }
}

// The comments of a consolidated report can't mark fonts.
void CVeraneCompareDialog::offerWhatGoesTogether() const {
  const bool byPages = IsChecked(kPages), isSideBySide = IsChecked(kSideBySide);
  if (!isSideBySide) SetChecked(kFonts, false);
  enable({kFonts}, !byPages && isSideBySide);
  enable({kSensitivity, kColour}, byPages);
}

void CVeraneCompareDialog::enable(std::initializer_list<i32> items, bool on) const {
  for (const i32 item : items) kdmItem_Enable(GetItem(item), on);
}

// --- OK ---

bool CVeraneCompareDialog::Validate() {
  if (m_older->GetSelectedDoc() && m_newer->GetSelectedDoc() && !m_older->isSameAs(*m_newer))
    return !m_running;
  gpMain->GetErrorHandler()->ReportWarning(IDS_VERANEERR_DOCS, nullptr);
  return false;
}

void CVeraneCompareDialog::Save() {
  SaveDocLists();
  SaveCompareType();
  SaveSensitivity();
  SaveCompareReportType();
  if (!m_colourPicker) return;
  _t_PDColorValueRec colour;
  hostQuenViewUserInterface_ColorPickerGetColor(m_colourPicker, &colour);
  m_params.SetMarkupColor(colour);
}

void CVeraneCompareDialog::SaveDocLists() {
  m_params.SetDocA(m_older->GetSelectedDoc(), m_older->GetSelectedRev(), m_older->title(),
                   m_older->revisionText());
  m_params.SetDocB(m_newer->GetSelectedDoc(), m_newer->GetSelectedRev(), m_newer->title(),
                   m_newer->revisionText());
  preferences().putText(kLastAKey, m_older->title());
  preferences().putText(kLastBKey, m_newer->title());
}

void CVeraneCompareDialog::SaveCompareType() {
  const auto type = IsChecked(kPages)   ? Params::kPages
                    : IsChecked(kFonts) ? Params::kWordsAndFonts
                                        : Params::kWords;
  m_params.SetCompareType(type);
  preferences().setInt32(kTypeKey, type);
}

void CVeraneCompareDialog::SaveSensitivity() {
  const i32 sensitivity = GetIndexOfSelectedEntry(GetItem(kSensitivity));
  m_params.SetSensitivity(sensitivity);
  preferences().setInt32(kSensitivityKey, sensitivity);
}

void CVeraneCompareDialog::SaveCompareReportType() {
  const auto type = IsChecked(kSideBySide) ? Params::kSideBySide : Params::kConsolidated;
  m_params.SetCompareReportType(type);
  preferences().setInt32(kReportTypeKey, type);
}

// --- comparing ---

void CVeraneCompareDialog::start() {
  if (!Validate()) return;
  m_params.SetModalDialog(this);
  showProgress(true);
  m_running = CVeraneCompareReport::Generate(m_params);
  if (!m_running) return EndModal(kKDMCancel);
  enable({kDocumentA, kChooseA, kRevisionA, kDocumentB, kChooseB, kRevisionB, kPages, kSensitivity, kColour,
          kWords, kFonts, kSideBySide, kConsolidated, kKDMOK},
         false);
}

std::unique_ptr<CVeraneLongOp> CVeraneCompareDialog::NewProgress() {
  return std::make_unique<CVeraneKDMDialogLongOp>(GetItem(kBar), GetItem(kStatus));
}

void CVeraneCompareDialog::showProgress(bool shown) const {
  for (const i32 item : {kBar, kStatus}) kdmItem_Show(GetItem(item), shown);
}

void CVeraneCompareDialog::cancel() {
  if (const auto running = std::exchange(m_running, nullptr)) running->CancelCompareOperation();
}

// However the dialog ends, no comparison may report to its items afterwards.
void CVeraneCompareDialog::DestroySelf() {
  cancel();
  m_older.reset();
  m_newer.reset();
}
