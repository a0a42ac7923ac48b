// The button "Sign" on the viewer's task bar, with its small menu and its how-to pane.
#pragma once

#include "plugin/core/tasks.h"
#include "plugin/ui/menus/menu_item.h"

struct CVeraneSignHowToItem : CVeraneMenuItem {
  CVeraneSignHowToItem() : CVeraneMenuItem(IDS_VERANE_SIGNTASKBUTTONHOWTO, "VERANE:SignUITaskHowTo") {}
  bool ComputeEnabled() override { return true; }
  void Execute() override;

  static void RegisterHowToPanel();
};

class CVeraneSignUITask : public CQVUITask {
 public:
  CVeraneSignUITask();

  bool AvailableInBrowser() const override { return true; }
  Atom GetButtonName() const override;
  StrIDS GetButtonHelpTextID() const override { return IDS_VERANE_SIGNTASK_HELP; }
  StrIDS GetButtonLabelID() const override { return IDS_VERANE_SIGNTASK_LABEL; }
  i32 GetButtonOrder() const override { return 500; }
  _t_QVIconBundleRec6* GetButtonIcon() const override;
  // Always the same one, made when it is first asked for.
  _t_QVMenu* AcquireButtonMenu() override;

 private:
  CVeraneMenuItems m_items;
  HeldMenu m_menu;
};

// Gives a task a how-to pane that is always offered, and answers the task. A negative id is no extra text.
Atom RegisterPanel(Atom task, Atom pane, const char* iconName, StrIDS title, StrIDS extraText, u32 flags);
