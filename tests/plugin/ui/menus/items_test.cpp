// What menu items and the signature tool offer beyond the menus that the plug-in builds.
#include "plugin/core/verane.h"
#include "plugin/model/document/document.h"
#include "plugin/model/viewer/signature_tool.h"
#include "plugin/model/workflow/certifying_workflow.h"
#include "plugin/ui/menus/document_commands.h"
#include "plugin/ui/menus/field_commands.h"
#include "plugin/ui/menus/menus.h"
#include "tests/support/at_the_window.h"

namespace {

class MenuItems : public AtTheWindow {
 protected:
  MenuItems() : AtTheWindow("") {}
};

class SignatureTool : public MenuItems {
 protected:
  // As with the modifier key held.
  void keepToolToCertify() const {
    auto workflow =
        std::make_unique<CVeraneJSCertifyWorkflow>(gpMain->GetDoc(document), kMDPComments, false, nullptr);
    gpMain->GetTool()->SetWorkflow(std::move(workflow));
    // Has to stand before ButtonExecute runs, so that the tool is switched on with the key down
    // and is still on after a drag.
    hostTest_Replace(hostQuenView_GetModifierKeys, []() -> u32 { return 0x8; });
    CVeraneTool::ButtonExecute(gpMain->GetTool());
  }
};

}  // namespace

TEST_F(MenuItems, SpeakOfSeveralFieldsAndTakeTheirSeparatorAlong) {
  CVeraneClearMenuItem clear;
  CVeraneClearAllMenuItem clearAll;
  // Declared after the items, so the menu goes out of scope before the item that was added to it.
  const HeldMenu menu(hostQuenView_MenuNew("", "", 0));
  hostQuenView_MenuAddMenuItem(menu.get(), clear.GetHostItem(), 0);
  clear.SetPlural(true);
  EXPECT_EQ(hostTest_ListMenu(menu.get())[0].title, "&Clear Signature Fields");
  clear.SetPlural(false);
  EXPECT_EQ(hostTest_ListMenu(menu.get())[0].title, "&Clear Signature Field");

  CVeraneMenuItemGroup group;
  group.SetGroupSize(3);
  group.SetChild(0, &clear);
  // A group of 3 has the places 0 to 2, so clearAll at 3 does not count and the separator stays
  // hidden. The same item at 2, the last place, brings it up.
  group.SetChild(3, &clearAll);
  openFields({"A"});
  signField("A");
  EXPECT_FALSE(CVeraneMenuItemGroup::SeparatorComputeVisibleProc(&group));
  group.SetChild(2, &clearAll);
  EXPECT_TRUE(CVeraneMenuItemGroup::SeparatorComputeVisibleProc(&group));
}

TEST_F(MenuItems, AreInTheMenuBarOnce) {
  const auto count = [] {
    size_t items = 0;
    for (const char* name : {"Document", "File"}) {
      const HeldMenu menu(hostQuenView_MenubarAcquireMenuByName(hostQuenView_GetMenubar(), name));
      items += hostTest_ListMenu(menu.get()).size();
    }
    return items;
  };
  const size_t before = count();
  // The plug-in's own menus are already in the bar when this one is made, so it stays invalid and
  // adds nothing to either menu counted.
  const CVeraneMenu second;
  EXPECT_FALSE(second.IsValid());
  EXPECT_EQ(count(), before);
}

TEST_F(SignatureTool, KeepsItsCertificationThroughADragOnAnotherDocument) {
  openFields({});
  EXPECT_TRUE(CVeraneTool::ButtonEnabled(gpMain->GetTool()));
  EXPECT_FALSE(CVeraneTool::ButtonMarked(gpMain->GetTool()));
  keepToolToCertify();
  // Taking the window away from the fixture keeps the first document open while openFields brings
  // up another one.
  _t_QVDoc* const meant = std::exchange(window, nullptr);
  openFields({});
  dragOutPlace();
  EXPECT_EQ(tree(), "");
  EXPECT_TRUE(CVeraneTool::ButtonMarked(gpMain->GetTool()));

  close();
  // Hands the first window back to the fixture, so the next drag falls on the document that the
  // workflow was made for.
  window = meant;
  dragOutPlace();
  EXPECT_TRUE(has(tree(), "Author Signature"));
}

TEST_F(SignatureTool, DropsACertificationWithItsDocument) {
  openFields({});
  keepToolToCertify();
  // The fixture still holds the first window here, so that document goes when the new one opens.
  // The drag then makes an ordinary signature instead of a certification.
  openFields({});
  dragOutPlace();
  EXPECT_TRUE(has(tree(), "Recipient Signatures"));
}
