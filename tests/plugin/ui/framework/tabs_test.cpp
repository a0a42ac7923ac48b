/*
 * Runs a tabbed dialog with two panels against the test host and reads from one shared string
 * which panel hooks ran, and in what order. run() first registers the lambda that plays the user
 * for the dialog's layout and then calls Run, so the lambda acts while Run is under way. Run gives
 * true after OK and false after Cancel. The panels' names end in a blank so that the recorded
 * calls read as separate words.
 */
#include "plugin/ui/framework/tabbed_dialog.h"
#include "tests/plugin/ui/framework/fixture.h"

namespace {

std::string calls;

struct Tab : CTabPanelHandler {
  Tab(const char* name, i32 layout) : CTabPanelHandler(IDS_BRACKET_NONE, layout), name(name) {}
  void InitSelf() override { calls += "init" + name; }
  bool Validate() override { return isValid; }
  void Save() override { calls += "save" + name; }
  void DestroySelf() override { calls += "end" + name; }
  void Notify(IKDMNotifier notifier) override {
    calls += notifyingItem(notifier) == "chck"_item ? "box" + name : "";
  }
  void SetHelpContextForPanel() override { SetContextHelpID(name.c_str()); }

  const std::string name;
  bool isValid = true;
};

class FrameworkTabs : public FrameworkTest {
 protected:
  FrameworkTabs() {
    // The tab area of 300 by 100 is too small for both panels: 901 needs 400 across and 902 needs
    // 200 down, so the right size takes each extent from a different panel.
    hostTest_AddLayout(kLayout, "dialog \"T\"\ntabs 'Tabs' width=300 height=100\nbuttons ok cancel help");
    hostTest_AddLayout(901, "dialog \"A\" margin=0\ncolumn 'root'\n  check 'chck' width=400");
    hostTest_AddLayout(902, "dialog \"B\" margin=0\ncolumn 'root'\n  check 'chck' height=200");
  }
  bool run(std::function<void(IKDMDialog)> answer) {
    hostTest_AnswerDialog(kLayout, std::move(answer));
    CTabPanelHandler* const tabs[] = {&a, &b};
    return dialog->Run(kLayout, tabs);
  }
  void SetUp() override {
    FrameworkTest::SetUp();
    dialog.emplace();
  }

  // Members are destroyed in reverse order, so the panels outlive the dialog that was given their
  // addresses.
  Tab a{"A ", 901}, b{"B ", 902};
  std::optional<CTabbedDialog> dialog;
};

TEST_F(FrameworkTabs, AreLoadedWhenFirstShownAndOnlyThenSaved) {
  EXPECT_TRUE(run([](IKDMDialog shown) { hostTest_Press(shown, kKDMOK); }));
  EXPECT_EQ(std::exchange(calls, ""), "initA saveA endA ");

  b.isValid = false;
  EXPECT_TRUE(run([&](IKDMDialog shown) {
    hostTest_PickTab(shown, "Tabs"_item, 1);
    hostTest_Press(shown, "chck"_item);
    EXPECT_TRUE(kdmItem_GetBooleanValue(b.GetItem("chck"_item)));
    hostTest_Press(shown, kKDMHelp);
    hostTest_Press(shown, kKDMOK);
    EXPECT_FALSE(hostTest_HasEnded(shown));
    // With two tabs, 2 is out of range and tab 1 stays in front. B is still invalid at the second
    // OK, which ends the dialog because only the panel in front is validated.
    dialog->ShowPanelIndex(2);
    EXPECT_EQ(dialog->GetCurrentTabIndex(), 1u);
    hostTest_PickTab(shown, "Tabs"_item, 0);
    hostTest_Press(shown, kKDMOK);
  }));
  EXPECT_EQ(calls, "initA initB boxB saveA saveB endA endB ");
  EXPECT_EQ(logged("hostQuenView_ShowHelpTopic 0 \"B \""), 1);
}

TEST_F(FrameworkTabs, AreNotAskedWhenTheyWereNeverShown) {
  struct NoneInFront : CTabbedDialog {
    // An index past both panels: neither is loaded, and OK succeeds although a is invalid.
    u32 FirstPanelToShow() override { return 2; }
  } none;
  a.isValid = false;
  hostTest_AnswerDialog(kLayout, [](IKDMDialog shown) { hostTest_Press(shown, kKDMOK); });
  CTabPanelHandler* const tabs[] = {&a, &b};
  EXPECT_TRUE(none.Run(kLayout, tabs));
  EXPECT_EQ(calls, "");
}

TEST_F(FrameworkTabs, CanBeSizedToTheLargestOfThem) {
  EXPECT_FALSE(run([&](IKDMDialog shown) {
    EXPECT_FALSE(hostTest_Misfits(shown).empty());
    dialog->GetTheSizeRight();
    for (i32 tab : {0, 1}) {
      hostTest_PickTab(shown, "Tabs"_item, tab);
      EXPECT_EQ(hostTest_Misfits(shown), std::vector<std::string>{});
    }
    EXPECT_EQ(kdmDialog_GetLocalRect(shown).right, 420);
    hostTest_Press(shown, kKDMCancel);
  }));
}

}  // namespace
