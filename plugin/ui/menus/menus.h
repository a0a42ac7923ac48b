// All menus of the plug-in: its items in the menu bar, the context menus of pages and of the panel, and the
// Sign task. Their commands act on the active document and what is selected in it.
#pragma once

#include "plugin/core/user_interface.h"
#include "plugin/ui/menus/menu_item.h"

class CQVUITask;

// gpMain owns the one object. The menus that it hands out are lent.
class CVeraneMenu : public SignatureMenus, public CVeraneBase {
 public:
  // Puts its items into the menu bar. A second object has none.
  CVeraneMenu();
  ~CVeraneMenu() override;

  _t_QVMenu* GetContextMenu() override { return m_pageContextMenu.get(); }
  // The panel's menu of options.
  _t_QVMenu* GetTreeViewMenu() const { return m_panelMenu.get(); }
  // For what is selected now: data signatures have one of their own, unless a field is selected too.
  _t_QVMenu* GetPanelContextMenu() const;

 private:
  void SetUpMainVeraneMenu();
  void SetUpVeranePanelMenu();
  void SetUpContextMenu();
  void SetUpPanelContextMenu();
  void SetUpDataSigPanelContextMenu();

  CVeraneMenuItems m_items;
  HeldMenu m_pageContextMenu, m_panelMenu, m_panelContextMenu, m_dataSigContextMenu;
  // Owned, unless the host has ended it first.
  CQVUITask* m_signTask = nullptr;
};
