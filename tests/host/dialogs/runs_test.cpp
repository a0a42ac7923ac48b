/*
 * Runs dialogs as a user would and checks what plug-ins hear of it: ends, changes, colours,
 * drawing and preference pages. Answers and picked colours are left with the driver beforehand,
 * and each run or picker takes the next one. The procedures handed to the host are plain functions
 * that can't capture, so they write what happens into one string, and the order of the words in it
 * is what the tests compare. Several tests also read the host's log.
 */
#include "host/api/core.h"
#include "host/api/userinterface.h"
#include "host/api/view.h"
#include "tests/host/dialogs/fixture.h"

namespace {

using Runs = DialogManager;

// Nothing here empties it and tests compare it whole, so each of them needs to start with it still
// empty.
std::string heard;

// Notes the end of the dialog and of each of its items.
i32 watchEnds(IKDMDialog dialog) {
  const auto& dialogs = suite<KDMDialogSuite>();
  dialogs.SetDestroyProc(dialog, [](IKDMDialog) { heard += "dialog "; });
  for (IKDMItem item = dialogs.GetItem(dialog, kKDMFirstItem); item;
       item = dialogs.GetNextItem(dialog, item)) {
    suite<KDMItemSuite>().SetDestroyProc(item, [](IKDMItem gone) {
      // A destroy procedure set by a plug-in stands in for the usual one, so it has to call
      // Destroy itself. The item's id can still be read afterwards.
      suite<KDMItemSuite>().Destroy(gone);
      heard += std::to_string(suite<KDMItemSuite>().GetID(gone)) + " ";
    });
  }
  return 0;
}

TEST_F(Runs, DestroyTheDialogThenItsItemsOnEveryWayOut) {
  // The column has the id 7, the buttons 1 and 2.
  define("column 7\n  buttons ok cancel");
  hostTest_AnswerDialog(kLayout, [&](IKDMDialog dialog) {
    EXPECT_TRUE(hostQuenView_AppIsBusy());
    EXPECT_TRUE(hostTest_Press(dialog, kKDMOK));
    // The first way out counts: once OK has ended the dialog, neither Cancel nor EndModal with 9
    // changes the result, and nothing is destroyed until the answer has returned.
    EXPECT_FALSE(hostTest_Press(dialog, kKDMCancel));
    dialogs.EndModal(dialog, 9, 1);
    EXPECT_EQ(heard, "");
  });
  // Answers wait in line, so this one is for the second run.
  hostTest_AnswerDialog(kLayout, [](IKDMDialog) { throw HostError{kErrFailed}; });
  EXPECT_EQ(run(watchEnds), kKDMOK);
  EXPECT_THROW(run(watchEnds), HostError);
  // watchEnds returns 0, so the sum is the error itself. The dialog ends before it takes an
  // answer, but its destroy procedures are set by then and must run too.
  EXPECT_EQ(run([](IKDMDialog dialog) { return watchEnds(dialog) + kKDMBadParameter; }), kKDMCancel);
  // The buttons go before the column that holds them.
  EXPECT_EQ(heard, "dialog 1 2 7 dialog 1 2 7 dialog 1 2 7 ");
  EXPECT_FALSE(hostQuenView_AppIsBusy());
}

TEST_F(Runs, GoOnWhileIdleProceduresWorkAndEndWhenNobodyAnswers) {
  define("buttons cancel");
  hostTest_AnswerDialog(kLayout, [](IKDMDialog dialog) {
    // Static, so that the procedure can name itself when it unregisters. It does so before ending
    // the dialog, which leaves no idle procedure behind that points to a dialog already gone.
    static Callback<void(void*)> finish = [](void* running) {
      hostQuenView_UnregisterIdleProc(finish, running);
      suite<KDMDialogSuite>().EndModal(static_cast<IKDMDialog>(running), 9, 1);
    };
    hostQuenView_RegisterIdleProc(finish, dialog, 500);
  });
  // The answer returns with the dialog still open, and the idle procedure ends it later with 9.
  // The next run finds no answer left and is cancelled.
  EXPECT_EQ(run(), 9);
  EXPECT_EQ(run(), kKDMCancel);
  EXPECT_TRUE(isLogged("dialog 900 has no answer"));
  // Without a Cancel button even the driver's attempt to cancel leaves the dialog open, and the
  // run still has to come back.
  define("buttons ok");
  hostTest_AnswerDialog(kLayout, [](IKDMDialog) {});
  EXPECT_EQ(run(), kKDMCancel);
  EXPECT_TRUE(isLogged("dialog 900 was left open") && isLogged("dialog 900 stays open after Cancel"));
}

TEST_F(Runs, TellOfWhatTheUserDoesAndOfNothingElse) {
  const IKDMDialog dialog = make(R"(
radio 'one ' group='aaaa'
radio 'two ' group='aaaa'
radio 'else' group='bbbb'
editpopup 'edit'
cluster 'grou'
  check 'chck')");
  // A change counts only if the notifier also names its item. Whatever is neither a change nor a
  // move is written down as a resize.
  dialogs.SetNotifyProc(dialog, [](IKDMDialog, IKDMNotifier notifier) {
    const auto& notifiers = suite<KDMNotifierSuite>();
    heard += notifiers.IsNotifierType(notifier, kKDMUserChangedNotifier) && notifiers.GetItem(notifier)
                 ? "changed "
             : notifiers.IsNotifierType(notifier, kKDMWindowMovedNotifier) ? "moved "
                                                                           : "resized ";
  });
  for (i32 radio : {"one "_item, "two "_item, "else"_item})
    items.SetBooleanValue(dialogs.GetItem(dialog, radio), 1);
  const IKDMItem field = dialogs.GetItem(dialog, "edit"_item);
  items.SetMaxTextLength(field, 3);
  // The list is empty, so position 5 lies past its end and the entry lands at 0, where it is
  // chosen below.
  suite<KDMEntrySuite>().SetTextW(suite<KDMListSuite>().InsertEntry(items.GetList(field), 5), u"Whole");
  // What the program sets itself is not reported.
  EXPECT_EQ(heard, "");

  hostTest_Press(dialog, "two "_item);
  EXPECT_FALSE(hostTest_Item(dialog, "one "_item).isOn);
  EXPECT_TRUE(hostTest_Item(dialog, "else"_item).isOn);
  // The emoji takes two UTF-16 units, four with "ab", and the limit is 3. It is dropped whole,
  // since cutting at the limit would leave half of a pair.
  hostTest_Type(dialog, "edit"_item, u"ab\U0001F600");
  EXPECT_EQ(hostTest_Item(dialog, "edit"_item).text, "ab");
  hostTest_Choose(dialog, "edit"_item, 0);
  // The limit holds for typing, not for an entry picked from the list.
  EXPECT_EQ(hostTest_Item(dialog, "edit"_item).text, "Whole");
  EXPECT_FALSE(hostTest_Choose(dialog, "edit"_item, 1));
  // The second rectangle has the size of the first, so it counts as a move and not as a resize.
  const _t_QSRect larger{0, 0, 500, 500}, elsewhere{10, 10, 510, 510};
  hostTest_SetBounds(dialog, &larger);
  hostTest_SetBounds(dialog, &elsewhere);

  const IKDMItem group = dialogs.GetItem(dialog, "grou"_item);
  // A group that is disabled or hidden keeps the user from what it holds.
  items.Enable(group, 0);
  EXPECT_FALSE(hostTest_Press(dialog, "chck"_item));
  items.Enable(group, 1);
  items.Show(group, 0);
  EXPECT_FALSE(hostTest_Press(dialog, "chck"_item));
  items.Show(group, 1);
  // The item's own procedure comes first and does not pass the notifier on, so the dialog's
  // procedure hears nothing. The box is switched on all the same.
  items.SetNotifyProc(dialogs.GetItem(dialog, "chck"_item),
                      [](IKDMItem, IKDMNotifier) { heard += "stopped "; });
  EXPECT_TRUE(hostTest_Press(dialog, "chck"_item));
  EXPECT_TRUE(hostTest_Item(dialog, "chck"_item).isOn);
  EXPECT_EQ(heard, "changed changed changed resized moved stopped ");
}

TEST_F(Runs, LetTheUserPickColours) {
  const IKDMDialog dialog = make("picbutton 'mclr'");
  ColorPickerParams params;
  params.item = dialogs.GetItem(dialog, "mclr"_item);
  params.colour = {0, {0x8000}};
  void* picker = hostQuenViewUserInterface_ColorPickerNew(&params);
  _t_PDColorValueRec shown;
  // No colour has been left for the picker yet, so the press keeps the grey it began with.
  hostTest_Press(dialog, "mclr"_item);
  hostQuenViewUserInterface_ColorPickerGetColor(picker, &shown);
  EXPECT_EQ(shown.value[0], 0x8000) << "he picked none";

  const _t_QSRGBColor orange{0xFFFF, 0x8000, 0};
  // Left twice: the first is for the press below, the second for ChooseColor. The second call of
  // ChooseColor then finds none, says so and leaves the colour as it was.
  hostTest_PickColor(&orange);
  hostTest_PickColor(&orange);
  hostTest_Press(dialog, "mclr"_item);
  hostQuenViewUserInterface_ColorPickerGetColor(picker, &shown);
  // The picker changes from space 0 to the three values of space 1. A full 0xFFFF becomes 0x10000,
  // which is 1 in 16.16 fixed point, while 0x8000 stays one half.
  EXPECT_EQ(std::tie(shown.space, shown.value[0], shown.value[1]), std::tuple(1, 0x10000, 0x8000));
  _t_QSRGBColor chosen;
  EXPECT_TRUE(suite<KDMBasicSuite>().ChooseColor({}, &chosen, &chosen));
  EXPECT_FALSE(suite<KDMBasicSuite>().ChooseColor({}, &chosen, &chosen));
  EXPECT_EQ(chosen.green, 0x8000);
}

TEST_F(Runs, NoteWhatIsDrawnWithTheColourSetLast) {
  const IKDMItem item = dialogs.GetItem(make("picbutton 'well'"), "well"_item);
  items.SetDrawProc(item, [](IKDMItem drawn, IKDMDrawer drawer) {
    const auto& drawers = suite<KDMDrawerSuite>();
    // The local rectangle starts at 0 0 wherever the item stands in the dialog.
    const _t_QSRect rect = suite<KDMItemSuite>().GetLocalRect(drawn);
    const _t_QSRGBColor colour{1, 2, 3};
    drawers.SetRGBColor(drawer, &colour);
    drawers.FillRect(drawer, &rect);
    drawers.SetColorIndex(drawer, 4);
    drawers.FrameRect(drawer, &rect);
  });
  // The log is compared whole, so what making the dialog wrote has to go first.
  hostTest_Reset();
  items.Update(item);
  EXPECT_EQ(hostTest_Log(), (std::vector<std::string>{"kdmDrawer_FillRect (0 0 22 20) rgb 1 2 3",
                                                      "kdmDrawer_FrameRect (0 0 22 20) index 4"}));
}

TEST_F(Runs, OfThePreferencesSaveOnlyAPageThatAgrees) {
  // Static, so that the validate procedure can read it without capturing.
  static bool agrees = false;
  _t_PrefsPanelRec page;
  page.panelId = hostCore_AtomFromString("Page");
  page.load = [](UITItem, _t_QSRect*, void*) { heard += "load "; };
  page.show = [](void*) { heard += "show "; };
  page.hide = [](void*) { heard += "hide "; };
  page.validate = [](void*) -> HostBool { return agrees; };
  page.saveData = [](void*) { heard += "save "; };
  page.dispose = [](void*) { heard += "dispose; "; };
  hostQuenViewUserInterface_RegisterPrefsPanel(&page);
  // The page refuses, so nothing is saved, yet it is hidden and disposed of like the others. With
  // 0 as the last argument the run succeeds without saving, although the page would agree.
  EXPECT_FALSE(hostTest_RunPrefs(page.panelId, nullptr, 1));
  agrees = true;
  EXPECT_TRUE(hostTest_RunPrefs(page.panelId, nullptr, 0));
  EXPECT_TRUE(hostTest_RunPrefs(page.panelId, nullptr, 1));
  hostQuenViewUserInterface_UnregisterPrefsPanel(&page);
  // No longer registered, the page is not even loaded, so this run adds nothing to what was heard.
  EXPECT_FALSE(hostTest_RunPrefs(page.panelId, nullptr, 1));
  EXPECT_EQ(heard, "load show hide dispose; load show hide dispose; load show save hide dispose; ");
}

TEST_F(Runs, HaveAllSuitesWhichTakeNullHandles) {
  for (const auto& [name, version] : kDialogSuites) {
    void *right = nullptr, *wrong = nullptr;
    hostQuenViewTansyrel_GetSuiteAccess()->acquire(name, version, &right);
    // A version that does not exist must leave the pointer null.
    hostQuenViewTansyrel_GetSuiteAccess()->acquire(name, version + 1, &wrong);
    EXPECT_TRUE(right && !wrong) << name;
  }
  items.SetIntValue(nullptr, 5);
  EXPECT_EQ(items.GetIntValue(nullptr), 0);
  EXPECT_FALSE(items.IsEnabled(nullptr));
  EXPECT_EQ(dialogs.GetItem(nullptr, kKDMFirstItem), nullptr);
  EXPECT_EQ(conversion.GetUITItem(nullptr), nullptr);
  EXPECT_EQ(suite<KDMListSuite>().InsertEntry(nullptr, -1), nullptr);
  // Any pointer that is not null will do, to show that the call overwrites it with null.
  UITVisualObject visual = reinterpret_cast<UITVisualObject>(this);
  EXPECT_EQ(suite<UITItemSuite>().AsVisualObject(nullptr, &visual), 1);
  EXPECT_EQ(visual, nullptr);
}

}  // namespace
