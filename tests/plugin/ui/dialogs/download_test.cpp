// Fetching the rest of a document that a web browser shows, before it is signed.
#include "tests/plugin/ui/dialogs/fixture.h"

namespace {

class Downloads : public AnsweredDialogs {
 protected:
  enum : i8 { kArrived = 1, kFailed = 2 };

  Downloads() {
    hostQuenView_SetPref(64, 0);
    std::filesystem::copy_file(TEST_FILES "/two_pages.pdf", folder + "/arriving.pdf");
    window = hostTest_OpenDoc((folder + "/arriving.pdf").c_str(), 1, 1);
    document = gpMain->GetDoc(window);
  }
  bool sign() const {
    CVeraneSigningWorkflow workflow(document);
    return signPage(document, workflow);
  }
  static i32 bar(IKDMDialog dialog) { return hostTest_Item(dialog, "pbar"_item).value; }

  _t_QVDoc* window = nullptr;
  CVeraneDocument* document = nullptr;
};

TEST_F(Downloads, MoveTheBarPageByPageAndLetSigningGoOn) {
  answer(142, kKDMCancel, [&](IKDMDialog dialog) {
    EXPECT_EQ(hostTest_Item(dialog, "expl"_item).text, text(IDS_VERANE_NEEDTODOWNLOADFILE));
    EXPECT_TRUE(hostTest_Press(dialog, kKDMOK));
    EXPECT_FALSE(hostTest_Press(dialog, kKDMOK));
    EXPECT_EQ(hostTest_Item(dialog, "pbar"_item).maximum, 2);
    for (i32 pages : {1, 2}) {
      EXPECT_FALSE(hostTest_HasEnded(dialog));
      hostTest_Deliver(window, 1, kArrived);
      EXPECT_EQ(bar(dialog), pages);
    }
    EXPECT_TRUE(hostTest_HasEnded(dialog));
  });
  EXPECT_TRUE(sign()) << errors();
  dialogs().DownloadDocument(document, IDS_VERANE_NEEDTODOWNLOADFILE);
  EXPECT_EQ(linesLoggedWith("dialog 142 is shown"), 1);
}

TEST_F(Downloads, EndAtOnceWhenCancelledAndTakeNoHarmFromLatePages) {
  answer(142, kKDMCancel);
  answer(142, kKDMCancel, [](IKDMDialog dialog) { hostTest_Press(dialog, kKDMOK); });
  answer(142, kKDMCancel, [&](IKDMDialog dialog) {
    hostTest_Press(dialog, kKDMOK);
    hostTest_Deliver(window, 1, kArrived);
    EXPECT_EQ(bar(dialog), 1) << "the page doesn't count for the download before too";
  });
  for (int attempt = 0; attempt < 3; ++attempt) {
    EXPECT_FALSE(sign());
    EXPECT_TRUE(isLogged(IDS_VERANEERR_OP_NEED_DOC_ON_DISK));
  }
  EXPECT_EQ(linesLoggedWith("Cancel is pressed"), 0);
  hostTest_Deliver(window, 1, kArrived);
  EXPECT_TRUE(sign()) << errors();
}

TEST_F(Downloads, EndWhenTheyFailAndAreNotOfferedWhileTheApplicationIsBusy) {
  answer(142, kKDMCancel, [&](IKDMDialog dialog) {
    hostTest_Press(dialog, kKDMOK);
    hostTest_Deliver(window, 1, kFailed);
    EXPECT_TRUE(hostTest_HasEnded(dialog));
    EXPECT_EQ(bar(dialog), 0);
  });
  EXPECT_FALSE(sign());
  hostQuenView_SetBusyState(1, 0);
  EXPECT_FALSE(sign());
  EXPECT_EQ(linesLoggedWith("dialog 142 is shown"), 1);
}

TEST_F(Downloads, NeedNoDialogForAScript) {
  EXPECT_TRUE(ensureOnDisk(document, false));
  EXPECT_EQ(linesLoggedWith("dialog 142"), 0);
}

}  // namespace
