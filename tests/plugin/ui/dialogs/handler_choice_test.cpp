// The user picks a handler when there are several, or a signature's own is missing.
#include <sys/wait.h>
#include <unistd.h>

#include "plugin/core/handler.h"
#include "plugin/model/workflow/field_signing.h"
#include "tests/plugin/ui/dialogs/fixture.h"

namespace {

// Layouts 129 and 133 share these two items, so one answer, such as leave further down, can serve
// both dialogs.
constexpr i32 kHandlers = "Hdlr"_item, kAsDefault = "sDef"_item;

std::string nameOf(const CVeraneHandler* handler) { return handler ? utf8(handler->GetName()) : "none"; }

class HandlerDialogs : public AnsweredDialogs {
 protected:
  // Signed by a handler that has gone since.
  CVeraneSignature* orphanedSignature() {
    // The handler is registered just for the signing, and 129 is answered because there is now
    // more than one to choose from. The file is then opened again, so the signature returned comes
    // from a document opened when nothing was registered for Test.Gone.
    const _t_VeraneHandlerRec gone = TestHandler::record("Test.Gone");
    hostVerane_RegisterFilter(0, &gone);
    answer(129, kKDMOK);
    const std::string path = write("page.pdf");
    CVeraneSigningWorkflow workflow(open(path));
    EXPECT_TRUE(signPage(workflow.GetDoc(), workflow));
    hostVerane_UnregisterFilter(&gone);
    return open(path)->GetHighSig();
  }
  static i32 verify(CVeraneSignature* signature) {
    return hostVerane_VerifySig(signature->GetParentDoc(), signature->GetField(), 1);
  }
};

// The first run happens in a child process, so nothing it holds in memory can reach the second;
// the default has to travel through the folder both use. The parent gives no answer for 129 and
// expects that none is needed.
TEST(HandlerDefault, HoldsAfterARestart) {
  std::string folder = testing::TempDir() + "default-XXXXXX";
  // mkdtemp writes the final name over the X's in the string's own buffer, so folder names the
  // real directory when it is removed at the end. This has to come before the fork for both runs
  // to share it.
  hostTest_SetFolder(0, 2, mkdtemp(folder.data()));
  const auto handlerOfOneRun = [] {
    hostTest_Start({""});
    for (const char* filter : {"Test.First", "Test.Second"}) {
      const _t_VeraneHandlerRec record = TestHandler::record(filter);
      hostVerane_RegisterFilter(0, &record);
    }
    const std::string name = nameOf(gpMain->GetCurrentHandler(true));
    hostTest_End();
    return name;
  };
  const pid_t earlier = fork();
  if (!earlier) {
    hostTest_AnswerDialog(129, [](IKDMDialog dialog) {
      // Entry 1 is Test.First, because the handler registered later stands in front of it.
      hostTest_Choose(dialog, kHandlers, 1);
      hostTest_Press(dialog, kAsDefault);
      hostTest_Press(dialog, kKDMOK);
    });
    // The child must not go on into the rest of the test program, and _exit also skips the exit
    // handlers inherited from the parent. The exit code carries the result: 0 if the name was
    // Test.First.
    _exit(handlerOfOneRun() != "Test.First");
  }
  // Starts at -1 so that a failed fork or waitpid, which leaves it untouched, fails the test too.
  // A child that crashes gives a status other than 0.
  int status = -1;
  waitpid(earlier, &status, 0);
  EXPECT_EQ(status, 0);
  EXPECT_EQ(handlerOfOneRun(), "Test.First");
  EXPECT_EQ(linesLoggedWith("dialog 129"), 0);
  std::filesystem::remove_all(folder);
}

TEST_F(HandlerDialogs, PutTheChoiceInFrontAndComeBackWhereTheyWere) {
  addHandler("Test.Newer");
  answer(129, kKDMOK, [](IKDMDialog dialog) {
    EXPECT_EQ(hostTest_Item(dialog, kHandlers).entries, (ShownTexts{"Test.Newer", "Test.Digest"}));
    hostTest_Choose(dialog, kHandlers, 1);
    const _t_QSRect elsewhere{30, 40, 600, 300};
    hostTest_SetBounds(dialog, &elsewhere);
  });
  EXPECT_EQ(nameOf(gpMain->GetCurrentHandler(true)), "Test.Digest");
  EXPECT_EQ(gpMain->GetPrefs()->getDialogPosition("Verane:Dialogs:SelHandler").top, 40);

  // The first choice was confirmed without kAsDefault, so the question comes a second time, now
  // with Test.Digest in front. The lock is what makes the press on kAsDefault fail.
  lock("Handlers:PrivKey");
  answer(129, kKDMCancel, [](IKDMDialog dialog) {
    EXPECT_EQ(hostTest_Item(dialog, kHandlers).entries, (ShownTexts{"Test.Digest", "Test.Newer"}));
    EXPECT_FALSE(hostTest_Press(dialog, kAsDefault));
  });
  EXPECT_EQ(nameOf(gpMain->GetCurrentHandler(true)), "none");
  // Two showings but one centring: the second opens at the position kept from the first.
  EXPECT_EQ(linesLoggedWith("hostQuenView_WindowCenter"), 1);
}

TEST_F(HandlerDialogs, AnswerNoneWhenTheChosenHandlerWent) {
  addHandler("Test.Newer");
  const auto leave = [](IKDMDialog dialog) {
    hostTest_Choose(dialog, kHandlers, 0);
    hostTest_Press(dialog, kAsDefault);
    const _t_VeraneHandlerRec chosen = TestHandler::record("Test.Newer");
    // The handler goes while the dialog is still open, so OK confirms a choice that has nothing
    // behind it any more. The default pressed just before must not be kept either.
    hostVerane_UnregisterFilter(&chosen);
  };
  answer(129, kKDMOK, leave);
  EXPECT_EQ(nameOf(gpMain->GetCurrentHandler(true)), "none");
  EXPECT_EQ(gpMain->GetPrefs()->GetPrefSignFilter().key, kNoAtom);

  // Registered again because leave has taken it away.
  addHandler("Test.Newer");
  answer(133, kKDMOK, leave);
  EXPECT_EQ(nameOf(gpMain->GetAvailableHandlerForFilter(nullptr, kNoAtom)), "none");
}

TEST_F(HandlerDialogs, EndTheFirstSigningWhenCancelledExceptInABrowser) {
  addHandler("Test.Newer");
  for (const bool isInBrowser : {false, true}) {
    CVeraneSignature* field =
        addField(gpMain->GetDoc(hostTest_OpenDoc(write("page.pdf").c_str(), isInBrowser, 0)));
    answer(129, kKDMCancel);
    if (isInBrowser) answer(140, kKDMCancel);
    signOrCertify(field);
    // The count runs over both passes: 0 after the first, 1 after the second, where 140 still
    // follows the cancelled 129.
    EXPECT_EQ(linesLoggedWith("dialog 140 is shown"), isInBrowser);
  }
}

TEST_F(HandlerDialogs, OfferAnotherOneForAnUnknownFilter) {
  CVeraneSignature* signature = orphanedSignature();
  answer(133, kKDMOther, [](IKDMDialog dialog) {
    EXPECT_TRUE(hostTest_Item(dialog, "sNot"_item).text.starts_with("The handler 'Test.Gone' used"));
  });
  EXPECT_EQ(verify(signature), kSigNotValidated);
  EXPECT_EQ(linesLoggedWith("DownloadMissingPlugIn \"page.pdf\" \"\" \"Verane\" \"Test.Gone\""), 1);

  answer(133, kKDMCancel, [](IKDMDialog dialog) {
    EXPECT_EQ(hostTest_Item(dialog, "sNot"_item).text, text(IDS_AltHandlerNoOriginalHandler));
    EXPECT_FALSE(hostTest_Item(dialog, kKDMOther).isSeen);
  });
  // With no filter to name, the dialog uses its other text and hides the button that looks for the
  // plug-in.
  EXPECT_EQ(gpMain->GetAvailableHandlerForFilter(nullptr, kNoAtom), nullptr);

  answer(133, kKDMOK, [](IKDMDialog dialog) { hostTest_Press(dialog, kAsDefault); });
  EXPECT_EQ(verify(signature), kSigValid);
  EXPECT_EQ(nameOf(gpMain->GetAvailableHandlerForFilter(nullptr, kNoAtom)), "Test.Digest");
  // One showing for each answer. The lookup after the last one is met by the default just set,
  // without a fourth dialog.
  EXPECT_EQ(linesLoggedWith("dialog 133 is shown"), 3);
}

TEST_F(HandlerDialogs, DoNotKeepASignatureFromBeingCleared) {
  // Clearing has to work whether the user picks another handler or declines. Each pass needs a new
  // orphan, since the one before has been cleared.
  for (i32 button : {kKDMOK, kKDMCancel}) {
    CVeraneSignature* signature = orphanedSignature();
    gpMain->GetErrorHandler()->ClearLog();
    answer(133, button);
    EXPECT_TRUE(signature->ClearField(1));
    EXPECT_FALSE(signature->IsSigned());
    EXPECT_EQ(errors(), "");
  }
}

}  // namespace
