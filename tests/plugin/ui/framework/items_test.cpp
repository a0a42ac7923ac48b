/*
 * Checks the helpers and wrappers for the items in a dialog: resizing around texts, filling lists,
 * notifying wrappers and drawing icons. Nearly everything happens inside with, which shows a few
 * elements and passes the open dialog to a callback. The helpers act on the items, and the checks
 * read the outcome back through hostTest_Item or the log. What has to survive the dialog is
 * declared outside the callback, so these tests also cover wrappers that outlive their items.
 */
#include "plugin/ui/framework/items.h"

#include "plugin/appearance/icon_bundles.h"
#include "plugin/ui/framework/icon_item.h"
#include "plugin/ui/framework/kdm_lists.h"
#include "plugin/ui/framework/kdm_resizing.h"
#include "tests/plugin/ui/framework/fixture.h"
#include "tests/support/text.h"

namespace {

using namespace KDMUtils;
using FrameworkItems = FrameworkTest;
using Texts = std::vector<std::string>;

TEST_F(FrameworkItems, MakeRoomForATextAndCloseTheGapOfAnEmptyOne) {
  const char* elements = R"(
text 'over'
cluster 'grou'
  text 'text' width=70
  check 'next'
cluster 'last'
  check 'deep')";
  // A line is 16 high and holds 10 characters of 7 in the width of 70. The second text breaks into
  // three lines, two more than before: 32. An empty text gives up its line and the gap of 8,
  // unless shrinking is not allowed. The last one stops at a height of 32767, of which 16 were
  // there already.
  const struct {
    std::string text;
    bool allowShrinking;
    i32 distance;
  } cases[] = {{"one line", true, 0},
               {"these are three lines", true, 32},
               {"", true, -24},
               {"", false, 0},
               {std::string(50'000, 'x'), true, 32767 - 16}};
  for (const auto type : {BaseKDMDialog::kToolkitDialog, BaseKDMDialog::kOldStyleDialog}) {
    for (const auto& one : cases) {
      const auto check = [&](IKDMDialog dialog) {
        // The edges that have to move: the bottom of the text's own cluster, what follows inside
        // and after it, and the dialog's height.
        const auto edges = [&] {
          const auto rect = [&](i32 item) { return hostTest_Item(dialog, item).bounds; };
          return std::vector{rect("grou"_item).bottom, rect("next"_item).top, rect("last"_item).top,
                             rect("deep"_item).bottom, kdmDialog_GetLocalRect(dialog).bottom};
        };
        std::vector expected = edges();
        // All of them move by the same distance, so the spacing between the items is kept.
        for (i32& edge : expected) edge += one.distance;
        SetTextAndResize(kdmDialog_GetItem(dialog, "text"_item), text(one.text.c_str()), {},
                         one.allowShrinking);
        EXPECT_EQ(edges(), expected) << one.distance;
        // The cluster's top stays where it is, as it grows or shrinks at the bottom.
        EXPECT_EQ(hostTest_Item(dialog, "grou"_item).bounds.top, 34);
        // An empty text is hidden even when its room is kept.
        EXPECT_EQ(hostTest_Item(dialog, "text"_item).isSeen, !one.text.empty());
        EXPECT_TRUE(hostTest_Item(dialog, "text"_item).text == one.text);
      };
      with(elements, check, type);
    }
  }
}

TEST_F(FrameworkItems, StayWhereTheyAreWhenIgnoredOrFixed) {
  with("text 'text' width=7\ncheck 'stay'\ncheck 'edge'", [](IKDMDialog dialog) {
    // Its bottom is already at the largest coordinate and must not run over when the item is
    // moved.
    const _t_QSRect endless{0, 100, 10, 32767};
    kdmItem_SetBoundsRect(kdmDialog_GetItem(dialog, "edge"_item), &endless);
    const i32 ignored[] = {"stay"_item};
    const i32 height = kdmDialog_GetLocalRect(dialog).bottom;
    // In a width of 7 the two letters need two lines, 16 more than before. The ignored item stays
    // at 34, the other moves from 100 to 116 with its bottom held at 32767, and the last argument
    // keeps the dialog's height.
    SetTextAndResize(kdmDialog_GetItem(dialog, "text"_item), EStrNewImpl("ab", kESPDFDoc), ignored, true,
                     false);
    EXPECT_EQ(hostTest_Item(dialog, "stay"_item).bounds.top, 34);
    EXPECT_EQ(hostTest_Item(dialog, "edge"_item).bounds.top, 116);
    EXPECT_EQ(hostTest_Item(dialog, "edge"_item).bounds.bottom, 32767);
    EXPECT_EQ(kdmDialog_GetLocalRect(dialog).bottom, height);
  });
}

TEST_F(FrameworkItems, ListEntriesAndSelectOneUnlessSeveralAreAllowed) {
  with("popup 'popu'\nlist 'list'\nlist 'many' multi", [](IKDMDialog dialog) {
    for (i32 id : {"popu"_item, "list"_item, "many"_item}) {
      const IKDMItem item = kdmDialog_GetItem(dialog, id);
      AddStringToItemList(item, u"Bär");
      EXPECT_EQ(GetIndexOfSelectedEntry(item), -1);
      InsertStringToItemList(item, EStrNewImpl("Zebra", kESPDFDoc), true);
      InsertStringToItemList(item, IDS_BRACKET_NONE);
      AddSeparatorToItemList(item);
      EXPECT_EQ(hostTest_Item(dialog, id).entries, (Texts{"<none>", "Bär", "Zebra", ""}));
      EXPECT_FALSE(hostTest_Choose(dialog, id, 3));
      SetSelectedEntryByText(item, text("Missing"));
      EXPECT_EQ(GetIndexOfSelectedEntry(item), 2);
      SetSelectedEntryByText(item, text("Bär"));
      EXPECT_EQ(GetTextOfSelectedEntry(item), text("Bär"));
      // In the list that allows several, Bär joins Zebra instead of replacing it; the text
      // returned above is that of the first selected.
      EXPECT_EQ(kdmList_NumberOfSelectedEntries(kdmItem_GetList(item)), id == "many"_item ? 2 : 1);
      RemoveAllEntries(item);
      EXPECT_EQ(GetSelectedEntry(item), nullptr);
    }
    EXPECT_EQ(AddStringToItemList(nullptr, IDS_BRACKET_NONE, true), nullptr);
  });
}

TEST_F(FrameworkItems, HaveTextsAsHierarchiesAndTitlesDo) {
  EXPECT_TRUE(IsKDMAvailable());
  with("tree 'tree'", [](IKDMDialog dialog) {
    const IKDMItem tree = kdmDialog_GetItem(dialog, "tree"_item);
    const IKDMListEntry first = AddStringToItemHierarchyList(tree, text("First"), true);
    AddStringToItemHierarchyList(tree, nullptr, true);
    EXPECT_EQ(hostTest_Item(dialog, "tree"_item).selected, 1);
    EXPECT_STREQ(EStrGetBytes(GetEStrText(first)), "First");
    RemoveAllEntries(tree);
    EXPECT_EQ(hostTest_Item(dialog, "tree"_item).entries, Texts{});

    SetDialogText(dialog, IDS_BRACKET_NONE);
    // Although title is const, its contents change: GetQSText writes into the text that it refers
    // to.
    const CQSText title = text("old");
    GetQSText(dialog, title);
    EXPECT_EQ(title, text("<none>"));
  });
}

// Writes down when a wrapper is notified and when it ends, for any of the wrapper classes.
template <class Base>
struct Listening : Base {
  template <class Handle>
  Listening(Handle handle, std::string* heard, const char* name) : Base(handle), heard(*heard), name(name) {}
  ~Listening() override { heard += "gone "; }
  void Notify(IKDMNotifier notifier) override {
    // Written before the base class is called, so the order in heard is that in which the
    // notifications arrive.
    heard += name;
    Base::Notify(notifier);
  }
  std::string& heard;
  const char* name;
};

TEST_F(FrameworkItems, HaveWrappersThatMayGoBeforeThemOrAfter) {
  // Has to be declared before outliving: locals are destroyed in reverse order, and that wrapper
  // still writes to heard when it ends.
  std::string heard;
  std::unique_ptr<BaseKDMItem> outliving;
  with("list 'list'\ncheck 'chck'", [&](IKDMDialog dialog) {
    const IKDMItem list = kdmDialog_GetItem(dialog, "list"_item);
    outliving = std::make_unique<Listening<BaseKDMItem>>(list, &heard, "item ");
    // The host owns this wrapper from here on and ends it together with the dialog.
    BaseKDMList::GiveToHost(std::make_unique<Listening<BaseKDMList>>(kdmItem_GetList(list), &heard, "list "));
    {
      // Both wrappers in this block end before the dialog does and take the entry and the check
      // box with them, as the two checks after it show. The choice is made while the entry's
      // wrapper is still there to hear it.
      const Listening<BaseKDMEntry> entry(AddStringToItemList(list, u"One"), &heard, "entry ");
      const BaseKDMItem box(kdmDialog_GetItem(dialog, "chck"_item));
      hostTest_Choose(dialog, "list"_item, 0);
    }
    EXPECT_EQ(hostTest_Item(dialog, "list"_item).entries, Texts{});
    EXPECT_EQ(kdmDialog_GetItem(dialog, "chck"_item), nullptr);
  });
  // One choice reaches the entry, its list and the item, in this order. The first gone is the
  // entry's, the second the list's; outliving has not ended yet, but its handle has been cleared.
  EXPECT_EQ(heard, "entry list item gone gone ");
  EXPECT_EQ(static_cast<IKDMItem>(*outliving), nullptr);
}

TEST_F(FrameworkItems, AreMadeByTheirWrapperAndDrawnOffTheScreen) {
  with("", [](IKDMDialog dialog) {
    BaseKDMImageItem image;
    // An unknown type gives no item, and the number 7 stays free for the next call.
    EXPECT_EQ(image.Create(dialog, {}, "No Such Type", 7), nullptr);
    kdmItem_Update(image.Create(dialog, {5, 5, 25, 15}, "KDM Picture Type", 7));
    EXPECT_EQ(kdmDialog_GetItem(dialog, 7), image);
    // The item is 20 by 10, and its image is drawn from the origin instead of from 5, 5. One line
    // of each kind is expected.
    EXPECT_EQ(logged("kdmItem_DefaultDraw 7") + logged("kdmDrawer_DrawImage (0 0 20 10)"), 2);
  });
}

TEST_F(FrameworkItems, ShowIconsForAsLongAsBothAreThere) {
  _t_QVIconBundleRec6* const icon = miGetIconBundle6FromName("C_Alert_Xl_N.png");
  // Declared outside the callback, so these two end after the items they draw.
  CUITIconItem outliving, ownImage;
  with("picture 1\npicture 2\npicture 3\npicture 4", [&](IKDMDialog dialog) {
    const auto iconsDrawn = [&] {
      // Clears the log first, so the count covers a single refresh.
      hostTest_Reset();
      kdmDialog_Refresh(dialog);
      return logged("draw icon");
    };
    outliving.Init(kdmDialog_GetItem(dialog, 1), icon);
    ownImage.Init(kdmDialog_GetItem(dialog, 2), icon, false);
    // The same drawing without a wrapper: the item carries the icon as its user data, where the
    // draw procedure finds it.
    kdmItem_SetUserData(kdmDialog_GetItem(dialog, 3), icon);
    kdmItem_SetDrawProc(kdmDialog_GetItem(dialog, 3), DrawIconInKDMDlg);
    {
      CUITIconItem brief;
      brief.Init(kdmDialog_GetItem(dialog, 4), icon);
      EXPECT_EQ(iconsDrawn(), 4);
    }
    // Item 4 is still in the dialog, but its icon went with brief, so a refresh must no longer
    // draw it.
    EXPECT_EQ(iconsDrawn(), 3);
  });
}

}  // namespace
