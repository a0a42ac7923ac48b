// A person chooses two documents in the dialog, and has them compared.
#include "host/viewer/comparison.h"
#include "plugin/ui/framework/suite_calls.h"
#include "tests/plugin/ui/dialogs/fixture.h"
#include "tests/support/document_text.h"

namespace {

constexpr i32 kCompare = 130;

// The tests act inside the lambda they give to run(), while the dialog is open, and read the
// outcome afterwards from host::lastComparison() and the active window. Items of the dialog are
// addressed by four-character codes.
class CompareDialog : public AnsweredDialogs {
 protected:
  // Makes a document of one page with one line of text. The temporary stream is destroyed at the
  // end of its statement, so the file is complete before the path is handed out. A folder within
  // the name must exist already.
  std::string writeSaying(const char* name, const std::string& words) const {
    std::ofstream(folder + "/" + name) << pdfOf({{linesOfText({words})}});
    return folder + "/" + name;
  }
  // The order counts: documents are listed as they were opened, so older.pdf has index 0 and
  // newer.pdf index 1, and newer.pdf is left as the active window.
  void openTwo() {
    open(writeSaying("older.pdf", "one two"));
    open(writeSaying("newer.pdf", "one three"));
  }

  // The user acts, and cancels unless the dialog has ended.
  void run(std::function<void(IKDMDialog)> act) {
    // Without this, a run that is cancelled would still show the result of the one before.
    host::lastComparison().reset();
    answer(kCompare, kKDMCancel, act);
    // The answer has to be in place before the menu item opens the dialog. A failed ASSERT leaves
    // this function but not the test that called it.
    ASSERT_TRUE(hostTest_ChooseMenuItem("VERANE:CompareDocuments"));
    // A report may have to wait for idle time before its window opens, and tests look at the
    // active title as soon as run() returns.
    hostTest_Idle(1);
  }
  // For use within an act. Idle time passes in single steps, so that the loop stops soon after the
  // dialog has ended; the limit of 1000 keeps a comparison that hangs from hanging the test. The
  // items can still be read afterwards.
  static void compare(IKDMDialog dialog) {
    ASSERT_TRUE(hostTest_Press(dialog, kKDMOK));
    for (int pass = 0; pass < 1000 && !hostTest_HasEnded(dialog); ++pass) hostTest_Idle(1);
  }

  // A negative index means that nothing is selected, which gives an empty text.
  static std::string selected(IKDMDialog dialog, i32 list) {
    const ShownItem item = hostTest_Item(dialog, list);
    return item.selected < 0 ? "" : item.entries[item.selected];
  }
  // Those that can be used; a star marks what is on.
  static std::string choices(IKDMDialog dialog) {
    std::string usable;
    // This order is the order of the answer, whatever was pressed first. With Page on, and Sens
    // usable but off, it begins "*Page Sens".
    for (const char* name : {"Page", "Sens", "mclr", "Word", "WdFn", "oldr", "newr"}) {
      const ShownItem item = hostTest_Item(dialog, itemIDOf(name));
      if (item.isEnabled) usable += (usable.empty() ? "" : " ") + std::string(item.isOn ? "*" : "") + name;
    }
    return usable;
  }
  static std::string activeTitle() { return utf8(CVeraneDocument::GetDocTitle(hostQuenView_GetActiveDoc())); }
};

TEST_F(CompareDialog, RunsTheComparisonAndRemembersHow) {
  openTwo();
  run([](IKDMDialog dialog) {
    EXPECT_EQ(hostTest_Item(dialog, "DocA"_item).entries,
              (ShownTexts{"older.pdf", "newer.pdf", "<Click Choose>"}));
    // Both names run together, A before B, so one check covers both lists.
    EXPECT_EQ(selected(dialog, "DocA"_item) + selected(dialog, "DocB"_item), "older.pdfnewer.pdf");
    EXPECT_FALSE(hostTest_Item(dialog, "VerA"_item).isSeen || hostTest_Item(dialog, "pbar"_item).isSeen);
    // Swaps the two, so that what is remembered differs from what the dialog offers by itself.
    hostTest_Choose(dialog, "DocA"_item, 1);
    hostTest_Choose(dialog, "DocB"_item, 0);
    // Must come before Word is pressed: Sens can be used with Page, but not with Word.
    hostTest_Choose(dialog, "Sens"_item, 2);
    // Word goes first, because WdFn can't be used until Word is on.
    for (const i32 item : {"Word"_item, "WdFn"_item}) hostTest_Press(dialog, item);
    const _t_QSRect size = kdmDialog_GetBoundsRect(dialog);
    // The same size with its corner at 7, 9. The second run looks for that 7 again.
    const _t_QSRect moved{7, 9, 7 + size.right - size.left, 9 + size.bottom - size.top};
    hostTest_SetBounds(dialog, &moved);
    compare(dialog);
    // Once the comparison has been started, none of the choices can be used.
    EXPECT_EQ(choices(dialog), "");
    EXPECT_TRUE(hostTest_Item(dialog, "stat"_item).isSeen);
    EXPECT_GT(hostTest_Item(dialog, "pbar"_item).value, 0);
  });
  EXPECT_FALSE(host::lastComparison().value().isSame);
  EXPECT_EQ(activeTitle(), "Compare Text - newer.pdf : older.pdf");

  run([](IKDMDialog dialog) {
    EXPECT_EQ(selected(dialog, "DocA"_item) + selected(dialog, "DocB"_item), "newer.pdfolder.pdf");
    // Sens can't be used here, as Word is on, yet it still shows the entry with index 2 that was
    // chosen in the first run.
    EXPECT_EQ(selected(dialog, "Sens"_item), "Coarse analysis (faster)");
    EXPECT_EQ(choices(dialog), "Page *Word *WdFn *oldr newr");
    EXPECT_EQ(kdmDialog_GetBoundsRect(dialog).left, 7);
  });
}

TEST_F(CompareDialog, OffersTwoDocumentsOfOneName) {
  for (const std::string place : {"a", "b"}) {
    // The stream in writeSaying() creates no folders, so this comes first.
    std::filesystem::create_directory(folder + "/" + place);
    open(writeSaying((place + "/deal.pdf").c_str(), "one two"));
  }
  // Both preferences hold the same name, which fits both documents. Taking the first match twice
  // would select index 0 in both lists; B has to get 1.
  for (const char* last : {"Compare:LastDoc1", "Compare:LastDoc2"})
    gpMain->GetPrefs()->putText(last, words("deal.pdf"));
  run([](IKDMDialog dialog) {
    EXPECT_EQ(hostTest_Item(dialog, "DocA"_item).selected, 0);
    EXPECT_EQ(hostTest_Item(dialog, "DocB"_item).selected, 1);
  });
}

TEST_F(CompareDialog, OffersWhatGoesTogether) {
  run([](IKDMDialog dialog) {
    EXPECT_EQ(choices(dialog), "*Page Sens mclr Word *oldr newr");
    // Each row presses one item in the state that the row before has left. Pressing newr in the
    // third row takes WdFn away; Page in the fourth turns Word off but keeps newr; oldr in the
    // sixth makes WdFn usable again, though not on.
    const std::pair<i32, const char*> steps[] = {
        {"Word"_item, "Page *Word WdFn *oldr newr"},     {"WdFn"_item, "Page *Word *WdFn *oldr newr"},
        {"newr"_item, "Page *Word oldr *newr"},          {"Page"_item, "*Page Sens mclr Word oldr *newr"},
        {"Word"_item, "Page *Word oldr *newr"},          {"oldr"_item, "Page *Word WdFn *oldr newr"},
        {"Page"_item, "*Page Sens mclr Word *oldr newr"}};
    for (const auto& [item, expected] : steps) {
      hostTest_Press(dialog, item);
      EXPECT_EQ(choices(dialog), expected);
    }
  });

  // With both set to 1 the dialog starts with Word and newr on, and so without WdFn.
  gpMain->GetPrefs()->setInt32("Compare:ReportType", 1);
  gpMain->GetPrefs()->setInt32("Compare:Type", 1);
  run([](IKDMDialog dialog) { EXPECT_EQ(choices(dialog), "Page *Word oldr *newr") << "it marks no fonts"; });
  // Without a name for the extension newr is not offered. The dialog then falls back to oldr,
  // although the preference asked for the other, and WdFn can be used again.
  hostTest_Replace(hostCore_ExtensionGetName, [](ExtID) { return kNoAtom; });
  run([](IKDMDialog dialog) { EXPECT_EQ(choices(dialog), "Page *Word WdFn *oldr") << "no comments"; });
}

TEST_F(CompareDialog, OverlooksWhatItFoundTheLastTime) {
  open(writeSaying("older.pdf", "one two"));
  open(writeSaying("newer.pdf", "one two"));
  // The second round meets whatever the report of the first has left, and must still find the two
  // texts the same.
  for (int round = 0; round < 2; ++round) {
    run([](IKDMDialog dialog) {
      hostTest_Press(dialog, "newr"_item);
      compare(dialog);
    });
    EXPECT_TRUE(host::lastComparison().value().isSame) << round;
  }
}

TEST_F(CompareDialog, NamesTheWindowOfARevisionAfterItsDocument) {
  CVeraneDocument* const deal = open(writeSaying("deal.pdf", "one two"));
  CVeraneSigningWorkflow workflow(deal);
  ASSERT_TRUE(signPage(deal, workflow));
  open(writeSaying("older.pdf", "one three"));
  run([](IKDMDialog dialog) {
    // deal.pdf was opened first and has index 0, so A is older.pdf and B the signed document.
    hostTest_Choose(dialog, "DocA"_item, 1);
    hostTest_Choose(dialog, "DocB"_item, 0);
    hostTest_Press(dialog, "newr"_item);
    compare(dialog);
  });
  // The plain name, without the "Compare Text - " that a report in a document of its own gets.
  EXPECT_EQ(activeTitle(), "deal.pdf");
}

TEST_F(CompareDialog, WantsTwoDocumentsAndOpensFilesForThat) {
  open(writeSaying("older.pdf", "one two"));
  const std::string newer = writeSaying("newer.pdf", "one three");
  run([&](IKDMDialog dialog) {
    // Only one document is open. Neither this press nor the one after choosing index 0 for B gives
    // two different documents, so each logs the message and leaves the dialog open: two lines
    // together.
    hostTest_Press(dialog, kKDMOK);
    hostTest_Choose(dialog, "DocB"_item, 0);
    hostTest_Press(dialog, kKDMOK);
    EXPECT_EQ(linesLoggedWith(": Please select two different documents"), 2);

    // The missing file comes first, to show that a file that can't be opened adds no entry and
    // doesn't keep the next from being added.
    for (const std::string& file : {folder + "/missing.pdf", newer}) hostTest_QueueAnswer(file.c_str());
    for (int time = 0; time < 3; ++time) hostTest_Press(dialog, "ChdB"_item);  // the last is cancelled
    EXPECT_EQ(hostTest_Item(dialog, "DocB"_item).entries,
              (ShownTexts{"older.pdf", "<Click Choose>", "newer.pdf"}));
    // Components go up to 0xFFFF, so this blue is the 1.0 in the saved colour below. It must be
    // set before mclr is pressed, which asks for it.
    const _t_QSRGBColor blue{0, 0, 0xFFFF};
    hostTest_PickColor(&blue);
    for (const i32 item : {"mclr"_item, "newr"_item}) hostTest_Press(dialog, item);
    compare(dialog);
  });
  _t_PDDoc* const marked = host::lastComparison().value().document;
  EXPECT_EQ(hostQuenView_DocGetPDDoc(hostQuenView_GetActiveDoc()), marked);
  const std::string path = folder + "/marked.pdf";
  hostPDModel_DocSave(marked, 0, CQSPathName(path.c_str()), nullptr, nullptr, nullptr);
  EXPECT_NE(bytesOf(path).find("/C [0.0 0.0 1.0]"), std::string::npos);
  hostQuenView_DocClose(hostQuenView_GetActiveDoc(), 1);
  // Closing the window released the last hold on the document; the pointer is used here just to
  // ask whether it still exists.
  EXPECT_FALSE(CPDDoc(marked).isValid()) << "the dialog has let go of it";
}

TEST_F(CompareDialog, LeavesNothingWhenItIsCancelled) {
  openTwo();
  // Cancels after 0, 1, 2 and more idle passes, until a comparison is done before the cancel
  // comes. So the cancel falls into one stage after another without the test knowing how many
  // there are.
  for (int passes = 0; !host::lastComparison(); ++passes) {
    ASSERT_LT(passes, 100);
    // Checked before the next round starts: the cancelled one has opened no window.
    EXPECT_EQ(activeTitle(), "newer.pdf");
    run([&](IKDMDialog dialog) {
      hostTest_Press(dialog, kKDMOK);
      hostTest_Idle(passes);
    });
    // Gives anything that was wrongly left running the time to show itself.
    hostTest_Idle(3);
  }
  EXPECT_EQ(linesLoggedWith("alert"), 0);
}

}  // namespace
