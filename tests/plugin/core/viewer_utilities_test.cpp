// Rectangles between page and screen, and menu items.
#include "plugin/core/viewer_utilities.h"

#include <gtest/gtest.h>

#include "host/api/userinterface.h"
#include "host/api/view.h"
#include "host/test/driver.h"

TEST(Viewer, TurnsRectanglesIntoOneAnother) {
  // Fixed numbers have 16 bits for the fraction, so 10 becomes 0xA0000. 40000 is beyond the
  // largest whole part, 32767, and has to stop at the limit instead of wrapping.
  constexpr QVRect device{0, 10, 40000, -40000};
  _t_QSFixedRect onPage;
  QVRectToFixedRect(&device, &onPage);
  EXPECT_EQ(onPage.left, 0);
  EXPECT_EQ(onPage.top, 0xA0000);
  EXPECT_EQ(onPage.right, INT32_MAX);
  EXPECT_EQ(onPage.bottom, INT32_MIN);

  // 0x18000 is 1.5 and becomes 2, and -1.5 becomes -1, so halves are rounded up. INT32_MAX lies
  // just below 32768 and has to reach it without an overflow when rounding.
  constexpr _t_QSFixedRect exact{0x18000, -0x18000, INT32_MAX, INT32_MIN};
  QVRect rounded;
  QSFixedRectRoundToQVRect(&exact, &rounded);
  EXPECT_EQ(rounded.left, 2);
  EXPECT_EQ(rounded.top, -1);
  EXPECT_EQ(rounded.right, 0x8000);
  EXPECT_EQ(rounded.bottom, -0x8000);
}

TEST(Viewer, AddsItemsAndSeparatorsToMenus) {
  ASSERT_TRUE(hostTest_Start({""}));
  // Serves as the data of both menu items, so it has to live as long as they do.
  static i32 runs = 0;
  _t_QVMenu* const menu = hostQuenView_MenubarAcquireMenuByName(hostQuenView_GetMenubar(), "Document");
  PIQVMenuAddSeparator(menu, 0);
  _t_AddMenuItemParams params;
  params.name = "Count";
  params.clientData = &runs;
  params.execute = [](void* data) { ++*static_cast<i32*>(data); };
  // Enabled only until something has run: the first choice of "Count" works and the second is
  // refused.
  params.computeEnabled = [](void* data) -> HostBool { return *static_cast<i32*>(data) == 0; };
  PIQVMenuAddMenuItemWithParams(menu, &params);
  const auto always = [](void*) -> HostBool { return 1; };
  PIQVMenuAddMenuItemEx(menu, "Marked", IDS_VERANE_PROPERTIES, params.execute, nullptr, always, nullptr, 1,
                        &runs);
  // "Marked" is added last but expected as the second entry.
  const ListedMenuItem marked = hostTest_ListMenu(menu)[1];
  EXPECT_EQ(marked.name + marked.title + std::to_string(marked.state), "Marked&Properties...7");
  hostQuenView_MenuRelease(menu);

  EXPECT_NE(hostTest_MenuItemState("VERANE:Separator"), 0);
  EXPECT_TRUE(hostTest_ChooseMenuItem("Count"));
  EXPECT_FALSE(hostTest_ChooseMenuItem("Count"));
  EXPECT_TRUE(hostTest_ChooseMenuItem("Marked"));
  // One run of "Count" and one of "Marked"; the refused choice added nothing.
  EXPECT_EQ(runs, 2);
  hostTest_End();
}
