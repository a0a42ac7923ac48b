/*
 * Registers a panel handler named List and drives its item tree through the host's C API. Each
 * item owns a heap-allocated Entry, and the host calls back into the fixture's lambdas, which read
 * that Entry and may add or remove items themselves. The lambdas serve as plain function pointers
 * and can't capture, so what they share with the tests lives at file scope. The handler is
 * registered before the document is opened and its panel looked up by name.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <memory>

#include "host/api/extra.h"
#include "host/api/userinterface.h"
#include "host/api/view.h"
#include "host/test/driver.h"

namespace {

// Filled as the last step of freeItem, so an item freed from within another's freeItem can come
// before it.
std::vector<std::string> freed;
_t_QVMenu* contextMenu = nullptr;

// A list whose children are made when it is opened, and whose objects remove further items when they go.
struct Entry {
  std::string text;
  std::vector<std::string> children = {};
  void* alsoRemove = nullptr;
  i32 style = 0;
};

// The relation says where the item goes: 0 first and 1 last among the children of related, 2
// before and 3 after related itself. A null related stands for the top level. The new Entry
// belongs to the item until freeItem takes it back.
void* addEntry(_t_QVPanelRec* panel, i32 relation, void* related, Entry entry) {
  void* item = hostQuenViewUserInterface_PanelNewItem(panel, relation, related);
  hostQuenViewUserInterface_PanelItemSetClientData(panel, item, new Entry(std::move(entry)));
  return item;
}
Entry* entryOf(_t_QVPanelRec* panel, void* item) {
  return static_cast<Entry*>(hostQuenViewUserInterface_PanelItemGetClientData(panel, item));
}

class Panels : public testing::Test {
 protected:
  void SetUp() override {
    static _t_PanelItemCallbacks items;
    items.getText = [](_t_QVPanelRec* panel, void* item, i16) { return entryOf(panel, item)->text.c_str(); };
    items.getStyle = [](_t_QVPanelRec* panel, void* item, i32* style) -> HostBool {
      return *style = entryOf(panel, item)->style;
    };
    items.stateChanged = [](_t_QVPanelRec* panel, void* item, i32 kind) {
      const bool isOpen = hostQuenViewUserInterface_PanelItemGetState(panel, item, 1);
      // Only an opened item without a first child is filled, so opening it again doesn't add the
      // children twice.
      if (kind != 1 || !isOpen || hostQuenViewUserInterface_PanelGetRelatedItem(panel, 0, item)) return;
      for (const std::string& child : entryOf(panel, item)->children) addEntry(panel, 1, item, {child});
    };
    items.freeItem = [](_t_QVPanelRec* panel, void* item) {
      // Owning the Entry here keeps it usable after the client data is cleared. The clearing comes
      // before the removal, which can run freeItem for other items while this one is still under
      // way.
      const std::unique_ptr<Entry> entry(entryOf(panel, item));
      hostQuenViewUserInterface_PanelItemSetClientData(panel, item, nullptr);
      hostQuenViewUserInterface_PanelRemoveItem(panel, entry->alsoRemove);
      freed.push_back(entry->text);
    };
    static _t_PanelSelectionCallbacks selection;
    selection.canDelete = [](_t_QVPanelRec* panel) -> HostBool {
      // Without a buffer the call just counts. Since exactly one item must be selected,
      // deleteSelection gets by with room for one.
      return hostQuenViewUserInterface_PanelGetSelection(panel, nullptr, 0, 0) == 1;
    };
    selection.deleteSelection = [](_t_QVPanelRec* panel) -> HostBool {
      void* item = nullptr;
      hostQuenViewUserInterface_PanelGetSelection(panel, &item, 1, 0);
      hostQuenViewUserInterface_PanelRemoveItem(panel, item);
      return 1;
    };
    static _t_PanelHandlerRec handler;
    handler.getMenu = [](_t_QVPanelRec*, u16 options) {
      return options ? nullptr : hostQuenView_MenuAcquire(contextMenu);
    };
    handler.items = &items;
    handler.selection = &selection;
    handler.panelName = "List";
    hostQuenViewUserInterface_RegisterPanelHandler(&handler);
    document = hostTest_OpenDoc(TEST_FILES "/two_pages.pdf");
    panel = hostQuenViewUserInterface_DocGetPanel(document, "List");
    ASSERT_NE(panel, nullptr);
  }
  void TearDown() override { hostQuenView_DocClose(document, 1); }

  _t_QVDoc* document = nullptr;
  _t_QVPanelRec* panel = nullptr;
};

TEST_F(Panels, KeepItemsWhereTheyWereAskedFor) {
  void* second = addEntry(panel, 1, nullptr, {"second"});
  addEntry(panel, 2, second, {"first", {}, nullptr, 1});
  addEntry(panel, 3, second, {"third"});
  addEntry(panel, 0, nullptr, {"top \xE9"});
  EXPECT_EQ(hostTest_PanelTree(panel), "+ top é\n+! first\n+ second\n+ third\n");

  void* list = addEntry(panel, 1, nullptr, {"list", {"a", "b"}});
  hostQuenViewUserInterface_PanelItemSetState(panel, list, 1, 1);
  void* b = hostTest_PanelFind(panel, "b");
  // State 0 is the selection, printed as *, and state 1 is being open, printed as - instead of +.
  hostQuenViewUserInterface_PanelItemSetState(panel, b, 0, 1);
  hostQuenViewUserInterface_PanelRemoveItem(panel, hostTest_PanelFind(panel, "first"));
  EXPECT_EQ(hostTest_PanelTree(panel), "+ top é\n+ second\n+ third\n- list\n  + a\n  +* b\n");
  EXPECT_TRUE(hostTest_PanelDo(panel, nullptr, "delete"));
  EXPECT_FALSE(hostTest_PanelDo(panel, nullptr, "delete"));
  EXPECT_EQ(freed, (std::vector<std::string>{"first", "b"}));
}

TEST_F(Panels, FreeEachItemOnceWhileObjectsRemoveOthers) {
  void* list = addEntry(panel, 1, nullptr, {"list"});
  void* a = addEntry(panel, 1, list, {"a"});
  void* b = addEntry(panel, 1, list, {"b"});
  entryOf(panel, a)->alsoRemove = b;
  entryOf(panel, b)->alsoRemove = list;  // above itself, and being removed already
  hostQuenViewUserInterface_PanelRemoveItem(panel, a);
  // The order of freeing is left open. Sorting keeps duplicates, so an item freed twice would
  // still show.
  std::sort(freed.begin(), freed.end());
  EXPECT_EQ(freed, (std::vector<std::string>{"a", "b", "list"}));
  EXPECT_EQ(hostTest_PanelTree(panel), "");
}

TEST_F(Panels, EnumerateWhileTheTreeChanges) {
  for (const char* text : {"a", "b", "c"}) addEntry(panel, 1, nullptr, {text});
  std::string seen;
  hostQuenViewUserInterface_PanelEnumItems(
      panel, nullptr,
      [](_t_QVPanelRec* panel, void* item, void* seen) -> HostBool {
        *static_cast<std::string*>(seen) += entryOf(panel, item)->text;
        addEntry(panel, 0, item, {"new"});
        // During the visit to a, it gets a child and b goes. Neither of those two is visited
        // afterwards, which leaves a and c.
        hostQuenViewUserInterface_PanelRemoveItem(panel, hostTest_PanelFind(panel, "b"));
        return 1;
      },
      &seen);
  EXPECT_EQ(seen, "ac");
}

TEST_F(Panels, GiveTheMenuBackThatTheyWereLent) {
  contextMenu = hostQuenView_MenuNew("Context", "Context", 1);
  static int runs = 0;
  _t_QVMenuItem* item = hostQuenView_MenuItemNew("Sign", "Sign", nullptr, 0, 0, 0, nullptr, 1);
  hostQuenView_MenuItemSetExecuteProc(
      item, [](void*) { ++runs; }, nullptr);
  hostQuenView_MenuAddMenuItem(contextMenu, item, 9999);
  hostQuenView_MenuItemRelease(item);
  EXPECT_FALSE(hostTest_PanelDo(panel, nullptr, "optionsMenu"));
  for (int i = 0; i < 2; ++i) {
    hostTest_QueueMenuChoice("Sign");
    EXPECT_TRUE(hostTest_PanelDo(panel, nullptr, "contextMenu"));
  }
  EXPECT_EQ(runs, 2);
  hostQuenView_MenuRelease(contextMenu);
  // Each run of the context menu acquired a reference in getMenu. The name is gone after the
  // test's own release only if those were given back.
  EXPECT_EQ(hostQuenViewUserInterface_MenuAcquireByName("Context"), nullptr);
}

}  // namespace
