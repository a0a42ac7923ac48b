/*
 * Runs dialogs of the plug-in's framework on a simulated host and checks how they open, end, fail
 * and clean up. A test first sets up an answer for layout 900, which is called while RunModal is
 * showing the dialog; a run without an answer counts as cancelled. The results are read from three
 * places: the button RunModal returns, the calls the test's Dialog has noted, and the host's log.
 * Log counts add up over the runs of a test, so the expected numbers cover them all. The last
 * tests leave modal dialogs for one that is not modal and for long operations.
 */
#include "host/api/tansyrel.h"
#include "host/api/view.h"
#include "plugin/ui/framework/dialog_long_operation.h"
#include "tests/plugin/ui/framework/fixture.h"

namespace {

class FrameworkDialogs : public FrameworkTest {
 protected:
  // Runs before SetUp starts the host, so this relies on hostTest_Start leaving added layouts in
  // place.
  FrameworkDialogs() { hostTest_AddLayout(kLayout, "dialog \"Test\"\nbuttons ok cancel help"); }
  static i32 run(Dialog& dialog) { return dialog.RunModal("Test", kLayout); }
};

TEST_F(FrameworkDialogs, SaveOnlyWhatIsValidAndOnlyForOK) {
  Dialog dialog;
  dialog.isValid = false;
  hostTest_AnswerDialog(kLayout, [&](IKDMDialog shown) {
    // OK is refused while isValid is false: the dialog stays open and Save is not called.
    hostTest_Press(shown, kKDMOK);
    EXPECT_FALSE(hostTest_HasEnded(shown));
    dialog.isValid = true;
    hostTest_Press(shown, kKDMOK);
  });
  EXPECT_EQ(run(dialog), kKDMOK);
  // Has no answer any more and ends as cancelled. It adds a destroy but no save.
  EXPECT_EQ(run(dialog), kKDMCancel);
  EXPECT_EQ(dialog.calls, "save destroy destroy ");
  EXPECT_EQ(dialog.GetDialog(), nullptr);
  // The support is set up once for both runs, whereas each run destroys its own window.
  EXPECT_EQ(logged("hostQuenViewUserInterface_BeginDialogSupportInit"), 1);
  EXPECT_EQ(logged("hostQuenView_WindowDestroy"), 2);
}

TEST_F(FrameworkDialogs, ShowHelpForTheButtonAndTheKey) {
  Dialog dialog;
  dialog.SetContextHelpID("Topic");
  hostTest_AnswerDialog(kLayout, [](IKDMDialog shown) {
    hostTest_Press(shown, kKDMHelp);
    // The key is still recognised with a higher bit set beside its code.
    hostTest_Key(shown, 0x10000 + kKDMHelpKey);
    hostTest_Key(shown, 13);
    hostTest_Press(shown, kKDMCancel);
  });
  run(dialog);
  // This dialog has neither a topic nor a help button, so its help key adds nothing to the two
  // calls from the first one.
  with("buttons ok", [](IKDMDialog shown) { hostTest_Key(shown, kKDMHelpKey); });
  EXPECT_EQ(logged("hostQuenView_ShowHelpTopic"), 2);
  EXPECT_EQ(logged("hostQuenView_ShowHelpTopic 0 \"Topic\""), 2);
}

TEST_F(FrameworkDialogs, OpenWhereTheUserLeftThem) {
  Dialog dialog;
  _t_QSRect seen;
  const auto open = [&](const _t_QSRect* dragTo) {
    hostTest_AnswerDialog(kLayout, [&](IKDMDialog shown) {
      seen = kdmDialog_GetBoundsRect(shown);
      if (dragTo) hostTest_SetBounds(shown, dragTo);
      hostTest_Press(shown, kKDMCancel);
    });
    run(dialog);
  };
  const _t_QSRect elsewhere{100, 200, 400, 300};
  open(&elsewhere);
  // The right edge serves as the width, which holds as long as the first opening has its left edge
  // at 0.
  const i32 ownWidth = seen.right;
  open(nullptr);
  EXPECT_EQ(std::tie(seen.left, seen.bottom), std::tuple(100, 300));
  // An empty rectangle still gives a position: the dialog opens at 30, 40 and keeps its own size,
  // so its right edge is 30 + ownWidth.
  dialog.savedBounds = {30, 40, 30, 40};
  open(nullptr);
  EXPECT_EQ(std::tie(seen.top, seen.right), std::tuple(40, 30 + ownWidth));
  EXPECT_EQ(logged("hostQuenView_WindowCenter"), 1);
}

TEST_F(FrameworkDialogs, RunOnceAtATimeAndAgainAfterAnError) {
  for (const auto type : {BaseKDMDialog::kToolkitDialog, BaseKDMDialog::kOldStyleDialog}) {
    Dialog outer, inner;
    hostTest_AnswerDialog(kLayout, [&](IKDMDialog) {
      // A second dialog is turned away while the first is shown. It returns as cancelled without
      // any of its methods being called, not even DestroySelf.
      EXPECT_EQ(run(inner), kKDMCancel);
      throw HostError{kErrFailed};
    });
    _t_QVDoc* parent = hostTest_OpenDoc(TEST_FILES "/two_pages.pdf");
    // The error leaves RunModal, but only after the dialog has been destroyed and the parent and
    // the busy state have been reset. Otherwise the run of inner below would be turned away as
    // well.
    EXPECT_THROW(outer.RunModal("Test", kLayout, parent, type), HostError);
    EXPECT_EQ(outer.calls + "/" + inner.calls, "destroy /");
    EXPECT_EQ(kdmUnixHost_GetModalParent(), nullptr);
    EXPECT_FALSE(hostQuenView_AppIsBusy());
    hostTest_AnswerByPressing(kLayout, {kKDMOK});
    EXPECT_EQ(run(inner), kKDMOK);
  }
}

TEST_F(FrameworkDialogs, AreNotShownWhenSettingUpFails) {
  Dialog raising, windowless;
  // An error while setting up ends as cancelled, unlike one raised in a dialog already shown,
  // which reaches the caller.
  raising.init = [] { throw HostError{kErrFailed}; };
  EXPECT_EQ(run(raising), kKDMCancel);
  // Stays replaced for the rest of the test, so the dialog that fails in InitSelf has to run
  // before it.
  hostTest_Replace(
      hostQuenView_WindowNewFromPlatformThing,
      [](i32, u32, QVWindowHandler*, ExtID, void*) -> _t_QVWindow* { throw HostError{kErrFailed}; });
  EXPECT_EQ(run(windowless), kKDMCancel);
  EXPECT_EQ(raising.calls + windowless.calls, "destroy destroy ");
  EXPECT_EQ(logged("dialog 900 is shown"), 0);
}

TEST_F(FrameworkDialogs, CountAsCancelledWithoutTheirSuite) {
  hostTest_WithholdSuite("KDM UIT Conversion Suite");
  Dialog dialog;
  EXPECT_EQ(run(dialog), kKDMCancel);
  EXPECT_EQ(kdmUITConversion_GetUITItem(nullptr), nullptr);
}

TEST_F(FrameworkDialogs, ThatAreNotModalGoWithTheirHostDialogOrTakeItAlong) {
  for (const bool hostIsFirst : {false, true}) {
    // On the heap, because RegisterForDestruction hands the object over to be deleted later, when
    // the host is idle. In the second pass the host's dialog goes first, and each window must
    // still be destroyed just once.
    auto* dialog = new Dialog;
    // The pointer is made a BaseKDMDialog* before it becomes a void*, the type InitProc's class
    // can turn it back into.
    const IKDMDialog handle = kdmUITConversion_CreateDialog(hostQuenViewTansyrel_GetPluginRef(), "Test",
                                                            kLayout, 2, BaseKDMDialog::InitProc,
                                                            static_cast<BaseKDMDialog*>(dialog), 0, nullptr);
    dialog->Show(true);
    dialog->RegisterForDestruction();
    if (hostIsFirst) kdmDialog_Destroy(handle);
    hostTest_Idle(20);
  }
  EXPECT_EQ(logged("hostQuenView_WindowNewFromPlatformThing 2 " + std::to_string(0x5A000000)), 2);
  EXPECT_EQ(logged("hostQuenView_WindowDestroy"), 2);
}

TEST_F(FrameworkDialogs, LetEventsThroughNowAndThenDuringLongWork) {
  Dialog dialog;
  bool wasHandled = false, cancelled = false;
  // The event is let through only after at least 6 ticks, so the loop below calls many times
  // without effect. It has no limit of its own and would not end if the event were never handled.
  hostTest_QueueEvent([&] { wasHandled = true; });
  const u32 start = QSTicks();
  while (!wasHandled) dialog.ProcessEventOrCancelKeystroke(cancelled);
  EXPECT_GE(QSTicks() - start, 6u);
  EXPECT_FALSE(cancelled);
  hostTest_CancelAfter(0);
  dialog.ProcessEventOrCancelKeystroke(cancelled);
  EXPECT_TRUE(cancelled);
}

TEST_F(FrameworkDialogs, ShowTheProgressOfALongOperation) {
  with("progress 'pbar'\ntext 'stat'", [](IKDMDialog dialog) {
    CVeraneKDMDialogLongOp operation(kdmDialog_GetItem(dialog, "pbar"_item),
                                     kdmDialog_GetItem(dialog, "stat"_item));
    operation.Begin(2);
    operation.SetProgMonText(localised(IDS_BRACKET_NONE));
    operation.SetCurrentStageLimit(3);
    operation.IncrementStageProgressBy(2);
    // Each stage is worth 100. Two of three steps in the first give 200 / 3, rounded down to 66,
    // and End fills both stages to 200.
    EXPECT_EQ(hostTest_Item(dialog, "pbar"_item).value, 66);
    EXPECT_EQ(hostTest_Item(dialog, "stat"_item).text, "<none>");
    operation.End();
    EXPECT_EQ(hostTest_Item(dialog, "pbar"_item).value, 200);
  });
}

}  // namespace
