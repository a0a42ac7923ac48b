/*
 * Drives menus, their items and popups through the host's interface and the test driver. Items
 * made by newItem add their names to ran when they run, so a test sees what ran and in which
 * order. The tests expect ran to start empty and don't clear it, so each needs a process of its
 * own. Menus and items are counted references: what a test makes or acquires it also releases.
 */
#include <gtest/gtest.h>

#include "host/api/userinterface.h"
#include "host/api/view.h"
#include "host/test/driver.h"

namespace {

std::vector<std::string> ran;

// An item that notes its name when it runs, with its maker's reference.
_t_QVMenuItem* newItem(const char* name, _t_QVMenu* submenu = nullptr) {
  _t_QVMenuItem* item = hostQuenView_MenuItemNew(name, name, submenu, 0, 0, 0, nullptr, 1);
  hostQuenView_MenuItemSetExecuteProc(
      item, [](void* name) { ran.push_back(static_cast<const char*>(name)); }, const_cast<char*>(name));
  return item;
}

// The menu holds a reference of its own, so the maker's can go at once. Tests keep using the bare
// pointer while the menu has the item. The default position lies far beyond the end and appends.
void add(_t_QVMenu* menu, _t_QVMenuItem* item, i32 position = 9999) {
  hostQuenView_MenuAddMenuItem(menu, item, position);
  hostQuenView_MenuItemRelease(item);
}

HostBool yes(void*) { return 1; }
HostBool no(void*) { return 0; }
// Reads through the pointer at each call, so a test changes the answer by changing its variable.
HostBool asData(void* answer) { return *static_cast<bool*>(answer); }

class Menus : public testing::Test {
 protected:
  // The bar isn't acquired and needs no release, unlike the menu below.
  _t_QVMenubar* bar = hostQuenView_GetMenubar();
  _t_QVMenu* documentMenu = hostQuenView_MenubarAcquireMenuByName(bar, "Document");
  void TearDown() override { hostQuenView_MenuRelease(documentMenu); }
};

TEST_F(Menus, TakeItemsAndSubmenusOfExtensions) {
  _t_QVMenuItem* end = hostQuenView_MenubarAcquireMenuItemByName(bar, "endDocSignaturesGroup");
  ASSERT_NE(end, nullptr);
  // The index is taken before the insertion. The new item gets this place and pushes the end of
  // the group one further.
  const i32 position = hostQuenView_MenuGetMenuItemIndex(documentMenu, end);
  _t_QVMenu* submenu = hostQuenView_MenuNew("Signatures", "Signatures", 1);
  add(submenu, newItem("Sign"));
  _t_QVMenuItem* opener = newItem("Signatures", submenu);
  // The opener keeps the submenu alive from here on.
  hostQuenView_MenuRelease(submenu);
  add(documentMenu, opener, position);
  EXPECT_EQ(hostQuenView_MenuGetMenuItemIndex(documentMenu, opener), position);
  EXPECT_EQ(hostQuenView_MenuGetMenuItemIndex(documentMenu, end), position + 1);
  hostQuenView_MenuItemRelease(end);

  // A context menu has items of the same names; the bar doesn't find them.
  _t_QVMenu* context = hostQuenView_MenuNew("Context", "Context", 1);
  add(context, newItem("Sign"));
  add(context, newItem("Clear"));
  EXPECT_EQ(hostQuenView_MenubarAcquireMenuItemByName(bar, "Clear"), nullptr);
  EXPECT_EQ(hostQuenView_MenubarAcquireMenuByName(bar, "Context"), nullptr);
  _t_QVMenu* found = hostQuenViewUserInterface_MenuAcquireByName("Context");
  EXPECT_EQ(found, context);
  // Looking a menu up adds a reference even though the pointer is the same. Without this release
  // the menu would outlive the release further down and still be found.
  hostQuenView_MenuRelease(found);
  EXPECT_TRUE(hostTest_ChooseMenuItem("Sign"));
  EXPECT_FALSE(hostTest_ChooseMenuItem("Clear"));
  EXPECT_EQ(ran, std::vector<std::string>{"Sign"});
  hostQuenView_MenuRelease(context);
  EXPECT_EQ(hostQuenViewUserInterface_MenuAcquireByName("Context"), nullptr);
}

TEST_F(Menus, AskTheStateOfAnItemEachTime) {
  bool isEnabled = false;
  _t_QVMenuItem* item = newItem("Validate");
  add(documentMenu, item);
  // The state is a sum: 1 for visible, 2 for enabled, 4 for marked. A new item has 1 + 2; marking
  // it adds 4, and the procedures for enabled and visible can take away 2 and 1.
  EXPECT_EQ(hostTest_MenuItemState("Validate"), 1 + 2);
  hostQuenView_MenuItemSetComputeMarkedProc(item, yes, nullptr);
  hostQuenView_MenuItemSetComputeEnabledProc(item, asData, &isEnabled);
  EXPECT_EQ(hostTest_MenuItemState("Validate"), 1 + 4);
  EXPECT_FALSE(hostTest_ChooseMenuItem("Validate"));
  // Executing the item directly respects the disabled state too.
  hostQuenView_MenuItemExecute(item);
  EXPECT_TRUE(ran.empty());
  isEnabled = true;
  EXPECT_TRUE(hostTest_ChooseMenuItem("Validate"));
  hostQuenView_MenuItemSetComputeVisibleProc(item, no, nullptr);
  EXPECT_EQ(hostTest_MenuItemState("Validate"), 2 + 4);
  EXPECT_FALSE(hostTest_ChooseMenuItem("Validate"));
  EXPECT_EQ(ran.size(), 1u);
}

TEST_F(Menus, RunItemsFromItemsThatGoAway) {
  // Static, so that the lambda below can reach it without a capture.
  static _t_QVMenu* menu = hostQuenView_MenuNew("Popup", "Popup", 1);
  _t_QVMenuItem* outer = newItem("Outer");
  hostQuenView_MenuItemSetExecuteProc(
      outer,
      [](void*) {
        hostTest_ChooseMenuItem("Inner");
        // Gives up the test's reference while an item of this very menu is running. The popup has
        // to keep menu and item alive until the procedure returns.
        hostQuenView_MenuRelease(menu);
        ran.push_back("Outer");
      },
      nullptr);
  add(menu, outer);
  add(documentMenu, newItem("Inner"));
  _t_QVPageView* view = hostQuenView_DocGetPageView(hostTest_OpenDoc(TEST_FILES "/two_pages.pdf"));
  // The first popup is dismissed without a choice and runs nothing; the second runs Outer.
  hostTest_QueueMenuChoice(nullptr);
  hostTest_QueueMenuChoice("Outer");
  EXPECT_EQ(hostQuenView_PageViewDoPopupMenu(view, menu, 1, 1, 1, 0), nullptr);
  hostQuenView_PageViewDoPopupMenu(view, menu, 1, 1, 1, 0);
  // Inner runs to its end inside Outer, so it is noted first.
  EXPECT_EQ(ran, (std::vector<std::string>{"Inner", "Outer"}));
}

}  // namespace
