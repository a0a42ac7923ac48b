/*
 * Runs a modal dialog whose tabs are filled from separate layouts. Run lists the handlers,
 * InitSelf gives each an empty tab, and ShowPanelIndex loads a tab's items at its first showing;
 * the toolkit's selection event leads back to it. The list, with its loaded flags, holds entries
 * only during a run, and saving and DestroySelf reach just the loaded handlers.
 */
#include "plugin/ui/framework/tabbed_dialog.h"

#include <algorithm>

#include "plugin/foundation/base/guard.h"
#include "plugin/ui/framework/kdm_resizing.h"
#include "plugin/ui/framework/panel_layout.h"
#include "plugin/ui/framework/toolkit_items.h"

namespace {

constexpr i32 kTabs = "Tabs"_item;

UITItem paneOf(UITTab tab) { return resultOf(uitPane_AsItem, resultOf(uitTab_AsPane, tab)); }

}  // namespace

void CTabPanelHandler::AddTo(UITTabGroup group) {
  m_tab = resultOf(uitTab_Create, group);
  m_pane = paneOf(m_tab);
  CUITItem::SetText(m_pane, hostQSExtra_TextGetUnicode(localised(m_title)));
  CUITItem::SetVisible(m_pane, true);
}

void CTabPanelHandler::Leave() {
  m_owner = nullptr;
  m_tab = nullptr;
  m_pane = nullptr;
}

_t_QSRect CTabPanelHandler::GetMinSize() const { return KDMPanelLayout("", m_layout).size(); }

void CTabPanelHandler::Load() {
  const StKDMResourceContext resources;
  {
    // The items come in a hidden dialog. Its handle is given out before the move, while they are
    // still in it, and InitSelf follows the move because GetItem searches the pane.
    const KDMPanelLayout layout("", m_layout);
    WillReparentDialog(layout.dialog());
    layout.moveRootInto(m_pane);
  }
  InitSelf();
}

void CTabPanelHandler::Show(bool show) { CUITItem::SetVisible(m_pane, show); }

void CTabPanelHandler::SetTabSize(i32 height, i32 width) {
  // The corner stays and only the size changes: a pane at left 10, top 30 set to height 100 and
  // width 200 gets right 210 and bottom 130.
  const _t_QSRect old = CUITItem::GetRect(m_pane, CUITItem::kPaneRect);
  CUITItem::SetRect(m_pane, {old.left, old.top, old.left + width, old.top + height}, CUITItem::kPaneRect);
}

void CTabPanelHandler::SetContextHelpID(const char* id) {
  if (m_owner) m_owner->SetContextHelpID(id);
}

bool CTabbedDialog::Run(i32 layout, std::span<CTabPanelHandler* const> panels) {
  // The list belongs to the run in progress, so a second one is refused before it is touched.
  if (GetDialog()) return false;
  m_panels.clear();
  for (CTabPanelHandler* handler : panels) m_panels.push_back({handler});
  const i32 ending = RunModal("kdmMultiPanelDlg", layout);
  m_panels.clear();
  return ending == kKDMOK;
}

UITTabGroup CTabbedDialog::tabGroup() const {
  return resultOf(uitTabGroup_FromItem, kdmUITConversion_GetUITItem(GetItem(kTabs)));
}

void CTabbedDialog::InitSelf() {
  uitItem_AddEventHandler(kdmUITConversion_GetUITItem(GetItem(kTabs)), kUITTabSelected, TabSelChanged, this,
                          nullptr);
  for (const Panel& panel : m_panels) {
    if (!panel.handler) continue;
    panel.handler->UsingHelp(this);
    panel.handler->AddTo(tabGroup());
  }
  ShowPanelIndex(FirstPanelToShow());
}

void CTabbedDialog::ShowPanelIndex(u32 index) {
  if (index >= m_panels.size()) return;
  if (CTabPanelHandler* handler = panelAt(index)) {
    if (!m_panels[index].isLoaded) handler->Load();
    // Set only after Load has returned: a tab whose loading threw is neither saved nor destroyed
    // as a loaded one.
    m_panels[index].isLoaded = true;
    handler->Show(true);
    handler->SetHelpContextForPanel();
    uitTabGroup_SelectTab(tabGroup(), handler->GetTab());
  }
  kdmDialog_Refresh(GetDialog());
  m_current = index;
}

void CTabbedDialog::HidePanelIndex(u32 index) {
  if (CTabPanelHandler* handler = panelAt(index)) handler->Hide();
}

void CTabbedDialog::TabSelChanged(UITEvent event) {
  static_cast<CTabbedDialog*>(resultOf(uitEventTranslator_GetUserData, event))->NotifyTabPanelSelected();
}

void CTabbedDialog::NotifyTabPanelSelected() {
  const UITTab selected = resultOf(uitTabGroup_GetSelectedTab, tabGroup());
  for (u32 index = 0; selected && index < m_panels.size(); ++index)
    if (panelAt(index) && panelAt(index)->GetTab() == selected) return ShowPanelIndex(index);
}

// Needs the tabs that InitSelf makes, since it measures a pane. Layouts of 300 by 200 and 250 by
// 260 ask for 300 by 260; with a pane of 280 by 220, the tab group and the dialog grow by 20 and
// 40. A negative difference shrinks them.
void CTabbedDialog::GetTheSizeRight() {
  i32 width = 0, height = 0;
  CTabPanelHandler* any = nullptr;
  for (const Panel& panel : m_panels) {
    if (!panel.handler) continue;
    any = panel.handler;
    const _t_QSRect size = any->GetMinSize();
    width = std::max(width, size.right);
    height = std::max(height, size.bottom);
  }
  if (!any) return;

  const _t_QSRect pane = CUITItem::GetRect(paneOf(any->GetTab()), CUITItem::kPaneRect);
  const i32 wider = width - (pane.right - pane.left), higher = height - (pane.bottom - pane.top);
  const _t_QSRect old = kdmItem_GetBoundsRect(GetItem(kTabs));
  KDMUtils::MoveItemsBelow(GetItem(kTabs), old.bottom, higher);
  const _t_QSRect tabs{old.left, old.top, old.right + wider, old.bottom + higher};
  kdmItem_SetBoundsRect(GetItem(kTabs), &tabs);
  const _t_QSRect dialog = kdmDialog_GetLocalRect(GetDialog());
  kdmDialog_Size(GetDialog(), dialog.right + wider, dialog.bottom + higher);
  for (const Panel& panel : m_panels)
    if (panel.handler) panel.handler->SetTabSize(height, width);
}

void CTabbedDialog::Notify(IKDMNotifier notifier) {
  CQuenKDMDialog::Notify(notifier);
  if (CTabPanelHandler* current = panelInFront()) current->Notify(notifier);
}

bool CTabbedDialog::ValidateAndSave() {
  if (CTabPanelHandler* current = panelInFront(); current && !current->Validate()) return false;
  for (const Panel& panel : m_panels)
    if (panel.isLoaded) panel.handler->Save();
  return true;
}

void CTabbedDialog::DestroySelf() {
  // The list is emptied first, so a notification that arrives during the teardown finds no tab in
  // front. An error in one handler's DestroySelf is dropped, and the others still get their turn.
  for (const Panel& panel : std::exchange(m_panels, {})) {
    if (panel.isLoaded) {
      panel.handler->Hide();
      guard([&] { panel.handler->DestroySelf(); }, swallow);
    }
    if (panel.handler) panel.handler->Leave();
  }
}
