#include "plugin/ui/menus/menus.h"

#include "host/api/userinterface.h"
#include "plugin/appearance/icon_bundles.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/model/document/document.h"
#include "plugin/ui/menus/command_support.h"
#include "plugin/ui/menus/document_commands.h"
#include "plugin/ui/menus/field_commands.h"
#include "plugin/ui/menus/sign_task.h"
#include "plugin/ui/menus/signing_commands.h"

namespace {

constexpr const char* kSignaturesMenu = "VERANE:DigitalSignatures";

// In the place of one of the host's own items.
void addToMenubar(_t_QVMenuItem* item, const char* menuName, const char* anchorName) {
  _t_QVMenubar* const bar = hostQuenView_GetMenubar();
  const HeldMenu menu(hostQuenView_MenubarAcquireMenuByName(bar, menuName));
  const HeldMenuItem anchor(hostQuenView_MenubarAcquireMenuItemByName(bar, anchorName));
  hostQuenView_MenuAddMenuItem(menu.get(), item, hostQuenView_MenuGetMenuItemIndex(menu.get(), anchor.get()));
}

}  // namespace

CVeraneMenu::CVeraneMenu() : CVeraneBase(isFirstInstance<CVeraneMenu>()) {
  if (!IsValid()) return;
  SetUpMainVeraneMenu();
  SetUpVeranePanelMenu();
  SetUpContextMenu();
  SetUpPanelContextMenu();
  SetUpDataSigPanelContextMenu();
  addToMenubar(m_items.NewItem<CVeraneCompareMenuItem>(), "Document", "endDocCompareGroup");
  addToMenubar(m_items.NewItem<CVeraneSaveAuthMenuItem>(), "File", "Revert");
  m_signTask = new CVeraneSignUITask;
}

CVeraneMenu::~CVeraneMenu() {
  if (CQVUITask::FindTask(SignTask_K)) delete m_signTask;
}

_t_QVMenu* CVeraneMenu::GetPanelContextMenu() const {
  const bool hasDataOnly = hasActiveDataSignatures() && activeSignatures().empty();
  return (hasDataOnly ? m_dataSigContextMenu : m_panelContextMenu).get();
}

// --- what stands where; each line is a group between separators ---

// clang-format off
void CVeraneMenu::SetUpMainVeraneMenu() {
  const HeldMenu menu = m_items.NewMenu<
      CVeraneSignDocMenuItem, MenuSeparator,
      CVeraneVerifyMenuItem, CVeraneVerifyAllMenuItem, MenuSeparator,
      CVeraneCreateFieldItem, CVeraneClearMenuItem, CVeraneClearAllMenuItem, CVeraneDeleteFieldMenuItem, MenuSeparator,
      CVeraneRollbackMenuItem, CVeraneRollbackAndCompareMenuItem, MenuSeparator,
      CVeranePropertiesMenuItem, CVeraneDisclaimerMenuItem, MenuSeparator,
      CVeraneShowBrisvaleWarningMenuItem>(IDS_MENU_VERANE, kSignaturesMenu);

  const HeldMenuItem opener(
      hostQuenView_MenuItemNew(MenuTitle(IDS_MENU_VERANE).bytes, kSignaturesMenu, menu.get(), 0, 0, 0, nullptr, 0));
  hostQuenViewUserInterface_MenuItemSetIcon(opener.get(), miGetIconBundle6FromName("C_Sign_Md_N.png"));
  addToMenubar(opener.get(), "Document", "endDocSignaturesGroup");
}

void CVeraneMenu::SetUpVeranePanelMenu() {
  m_panelMenu = m_items.NewMenu<
      CVeraneSignFieldMenuItem, CVeraneGoToFieldItem, MenuSeparator,
      CVeraneVerifyMenuItem, CVeraneVerifyAllMenuItem, MenuSeparator,
      CVeraneCreateFieldItem, CVeraneClearMenuItem, CVeraneClearAllMenuItem, CVeraneDeleteFieldMenuItem, MenuSeparator,
      CVeraneRollbackMenuItem, CVeraneRollbackAndCompareMenuItem, MenuSeparator,
      CVeranePropertiesMenuItem, CVeraneDisclaimerMenuItem, MenuSeparator,
      CVeraneShowBrisvaleWarningMenuItem>(IDS_VERANEPANEL_MENUTITLE, "VERANE:SignaturesPanel");
}

void CVeraneMenu::SetUpContextMenu() {
  m_pageContextMenu = m_items.NewMenu<
      CVeraneSignFieldMenuItem, MenuSeparator,
      CVeraneClearMenuItem, CVeraneDeleteFieldMenuItem, CVeraneVerifyMenuItem, MenuSeparator,
      CVeraneRollbackMenuItem, CVeraneRollbackAndCompareMenuItem, MenuSeparator,
      CVeranePropertiesMenuItem, CVeraneDisclaimerMenuItem>(IDS_MENU_VERANE, kSignaturesMenu);
}

void CVeraneMenu::SetUpPanelContextMenu() {
  m_panelContextMenu = m_items.NewMenu<
      CVeraneSignFieldMenuItem, CVeraneGoToFieldItem, MenuSeparator,
      CVeraneClearMenuItem, CVeraneDeleteFieldMenuItem, CVeraneVerifyMenuItem, MenuSeparator,
      CVeraneRollbackMenuItem, CVeraneRollbackAndCompareMenuItem, MenuSeparator,
      CVeranePropertiesMenuItem, CVeraneDisclaimerMenuItem>(IDS_MENU_VERANE, "VERANE:DigitalSignaturesPanelContext");
}
// clang-format on

void CVeraneMenu::SetUpDataSigPanelContextMenu() {
  m_dataSigContextMenu = m_items.NewMenu<CVeraneDataSigVerifyItem>(
      IDS_MENU_VERANE, "VERANE:DigitalSignaturesPanelDataSigContext");
}
