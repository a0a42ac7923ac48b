// Where a signature is saved, and what the user is asked before.
#include "host/test/dialog_driver.h"
#include "plugin/model/workflow/certifying_workflow.h"
#include "plugin/model/workflow/signing_workflow.h"
#include "tests/plugin/model/workflow/fixture.h"

// The handler may want the document under a new name, which takes a user who names one.
TEST_F(Workflows, SaveWhereHandlerCallerAndUserSay) {
  // The table below points into these strings, so they have to live as long as it does.
  const std::string other = folder + "/other.pdf", chosen = folder + "/chosen.pdf";
  const struct {
    const char* what;
    // With 1 the handler signs in place, with 2 it wants a new name. With 3 the signing has to
    // fail.
    i32 answer;
    bool allowUI;
    const char* path;    // of the caller
    const char* chosen;  // by the user
    // The file that gets the signature; empty if there must be none.
    std::string where;
  } cases[] = {{"in place", 1, true, nullptr, nullptr, "page.pdf"},
               {"under a new name", 2, true, nullptr, chosen.c_str(), "chosen.pdf"},
               {"the user gives up", 2, true, nullptr, nullptr, ""},
               {"no answer that the handler may give", 3, true, nullptr, nullptr, ""},
               {"nobody to ask", 2, false, nullptr, nullptr, "page.pdf"},
               {"where a script says", 2, false, other.c_str(), nullptr, "other.pdf"}};
  for (const auto& each : cases) {
    SCOPED_TRACE(each.what);
    CVeraneDocument* document = open(write("page.pdf"));
    const std::string before = bytesOf(folder + "/page.pdf");
    CVeraneSignature* signature = addField(document);
    handler->answer = each.answer;
    // A null name plays the user who closes the dialog without choosing.
    hostTest_QueueAnswer(each.chosen);
    CVeraneSigningWorkflow workflow(document);
    const CQSPathName path(each.path);
    workflow.PrepareSign(signature, nullptr, path, path.fileSys(), nullptr, nullptr, each.allowUI);
    EXPECT_EQ(workflow.BeginSign(), !each.where.empty()) << errors();
    // Not each case asks for a name, so an unused answer must not reach the next one.
    hostTest_Reset();
    // The opened file may change only if the signature belongs there. With nobody to ask, that is
    // so even though the handler wanted a new name.
    EXPECT_TRUE(each.where == "page.pdf" || bytesOf(folder + "/page.pdf") == before);
    if (each.where.empty()) {
      EXPECT_FALSE(signature->IsSigned());
      continue;
    }
    // What counts is the file: it is opened anew and verified from there.
    CVeraneDocument* saved = open(folder + "/" + each.where);
    EXPECT_TRUE(saved->IsSigned());
    saved->VerifyAllSigs(true);
    EXPECT_EQ(saved->GetHighSig()->GetStatus(), kSigValid);
  }
}

// Nothing was saved yet, so nothing of what the user did before is his wish for the file.
TEST_F(Workflows, LeaveTheFileAloneWhenTheUserGivesUp) {
  // The field stands as a plain dictionary in the Fields array and has no object number. Its page
  // is object 3, as write() numbers them.
  const std::string direct =
      "/AcroForm<</Fields[<</Type/Annot/Subtype/Widget/FT/Sig/T(Approval)/P 3 0 R/Rect[100 150 250 200]>>]>>";
  const struct {
    const char* what;
    std::string catalogEntries;
    bool isClearedBefore;
  } cases[] = {{"a signature was cleared", "", true}, {"the field is no object of its own", direct, false}};
  for (const auto& each : cases) {
    SCOPED_TRACE(each.what);
    const std::string path = write("page.pdf", each.catalogEntries);
    CVeraneDocument* const document = open(path);
    CVeraneSignature* const signature = each.catalogEntries.empty()
                                            ? addField(document)
                                            : document->FindSigField(hostQuenForm_FieldGetCosObj(
                                                  hostQuenForm_DocGetFieldByName(*document, "Approval")));
    // Without this the test would go on with a null pointer if the field wasn't recognised.
    ASSERT_TRUE(signature);
    CVeraneSigningWorkflow workflow(document);
    const auto sign = [&] {
      // The workflow serves for more than one attempt, but each one needs its own preparation.
      workflow.PrepareSign(signature, nullptr, nullptr, nullptr, nullptr, nullptr, true);
      return workflow.BeginSign();
    };
    // Signed in place and then cleared in memory, the file still has a signature that the document
    // no longer has. Giving up later must not write that clearing.
    if (each.isClearedBefore) {
      handler->answer = 1;
      ASSERT_TRUE(sign()) << errors();
      ASSERT_TRUE(signature->Clear(1));
    }
    CPDDoc(*document).setInfo("Title", "Draft", 5);
    // Taken after the first signing, which did write to the file.
    const std::string before = bytesOf(path);
    handler->answer = 2;
    hostTest_QueueAnswer(nullptr);
    EXPECT_FALSE(sign());
    // In the first case the same workflow has saved before, so the answer must be about the latest
    // attempt.
    EXPECT_FALSE(workflow.DidSave());
    EXPECT_EQ(bytesOf(path), before);
    // The changed title is still unsaved, and the document must not pass for a saved one.
    EXPECT_TRUE(hostPDModel_DocGetFlags(*document) & kDocNeedsSave);
    hostQuenView_DocClose(*document, 1);
  }
}

// What the file got of a signature that couldn't be finished goes again, and so does the permission to save.
TEST_F(Workflows, TakeAFailedSignatureBackOutOfTheFile) {
  enum { kDocument = 1, kSave = 19 };
  const std::string path = write("page.pdf");
  CVeraneDocument* document = open(path);
  CVeraneSignature* signature = addField(document);
  // The empty field is in the file from here on, so a failed signing has to leave exactly this one
  // field there.
  hostPDModel_DocSave(*document, 0, nullptr, nullptr, nullptr, nullptr);
  // The signing has to save in spite of this, and must not leave the permission behind.
  hostTest_RefusePermission(*document, kDocument, kSave);
  CVeraneSigningWorkflow workflow(document);
  // From the earliest failure to success, in the order of the enumeration, which the comparison
  // with kCommit below relies on. Success comes last because it signs the field.
  for (const TestHandler::Reach reach :
       {TestHandler::kNothing, TestHandler::kNewData, TestHandler::kCommit, TestHandler::kEverything}) {
    SCOPED_TRACE(reach);
    handler->reach = reach;
    const bool works = reach == TestHandler::kEverything;
    workflow.PrepareSign(signature, nullptr, nullptr, nullptr, nullptr, nullptr, true);
    EXPECT_EQ(workflow.BeginSign(), works) << errors();
    // A commit comes after the file was written. An attempt that fails there did save, though the
    // file shows nothing of it afterwards.
    EXPECT_EQ(workflow.DidSave(), reach >= TestHandler::kCommit);
    // Anything but zero is a refusal.
    EXPECT_NE(hostPDModel_DocPermRequest(*document, kDocument, kSave, nullptr), 0);
    EXPECT_FALSE(hostPDModel_DocGetFlags(*document) & kDocNeedsSave);

    CVeraneDocument* onDisk = open(path);
    EXPECT_EQ(onDisk->NumSigs(), 1);
    EXPECT_EQ(onDisk->IsSigned(), works);
    // The mark that the file may only be appended to comes with the signature and must go with it
    // too.
    EXPECT_EQ(onDisk->FlagAppendSaveOnly(), works);
  }
}

TEST_F(Workflows, NeedAFileToSaveIn) {
  CPDDoc made;
  // Made in memory, the document has neither a file nor a window in which the user could be asked
  // for one.
  made.create();
  hostPDModel_PageRelease(made.createPage(-1, {0, 792 << 16, 612 << 16, 0}));
  CVeraneDocument* document = gpMain->GetDoc(made);
  CVeraneSigningWorkflow workflow(document);
  EXPECT_FALSE(signPage(document, workflow));
  EXPECT_TRUE(isLogged(IDS_VERANEERR_SIGNSAVE)) << errors();
  // The field made for the signature has to go again when there is nowhere to save it.
  EXPECT_EQ(document->NumSigs(), 0);

  // With a window there is a user to ask, and the same workflow can go on where it failed before.
  document->OpenAsQVDoc(true, true);
  const std::string path = folder + "/new.pdf";
  hostTest_QueueAnswer(path.c_str());
  EXPECT_TRUE(signPage(document, workflow)) << errors();
  EXPECT_TRUE(open(path)->IsSigned());
}

TEST_F(Workflows, FetchTheRestOfADocumentInABrowserFirst) {
  const std::string path = write("page.pdf"), before = bytesOf(path);
  // The document is opened as in a browser, with part of it still to come.
  CVeraneDocument* document = gpMain->GetDoc(hostTest_OpenDoc(path.c_str(), 1, 1));
  EXPECT_FALSE(document->IsOnDisk());
  // This asks for a new name, but none is queued: here the signing has to do without one.
  handler->answer = 2;
  hostTest_AnswerDialog(142, [&](IKDMDialog dialog) {
    // The rest arrives after the user agreed to wait, while the signing is under way.
    hostTest_Press(dialog, kKDMOK);
    hostTest_Deliver(*document, 1, 1);
  });
  CVeraneSigningWorkflow workflow(document);
  EXPECT_TRUE(signPage(document, workflow)) << errors();
  EXPECT_TRUE(document->IsOnDisk());
  EXPECT_TRUE(bytesOf(path).starts_with(before)) << "the browser still has the old bytes";
}

// The administrator wants another handler for that, which isn't there. The signature is good all the same.
TEST_F(Workflows, KeepASignatureThatNobodyMayVerifyHere) {
  gpMain->GetPrefs()->setAtom("Handlers:Verify", hostCore_AtomFromString("Test.Missing"));
  // The locked setting can be written only in this mode, which ends before anything is signed.
  hostTest_AdminPrefs(1);
  CPrefsCab("FeatureLockdown").setBool("Security:Handlers:Verify", false);
  hostTest_AdminPrefs(0);
  const std::string path = write("page.pdf");
  CVeraneDocument* document = open(path);
  CVeraneSigningWorkflow workflow(document);
  EXPECT_TRUE(signPage(document, workflow));
  EXPECT_EQ(told, "2 7 3 ");
  // The failed verification is reported, but the signing itself counts as a success.
  EXPECT_TRUE(isLogged(IDS_VERANEERR_VRFY_HDLR_PREF_USER_MISMATCH)) << errors();
  EXPECT_TRUE(open(path)->IsSigned());
}

TEST_F(Workflows, AskBeforeTheySignWhatAStrangerCertified) {
  CVeraneDocument* document = open(write("page.pdf"));
  CVeraneJSCertifyWorkflow certifying(document, kMDPFillAndSign, false, nullptr);
  // The certification has to be prepared before the page is signed, and the second call is skipped
  // if that fails.
  ASSERT_TRUE(certifying.PrepareDoc(nullptr, kMDPNotCertified) && signPage(document, certifying)) << errors();
  // The certifying signature is verified again with a signer who is now unknown, which is what
  // brings up the question.
  handler->knowsSigner = false;
  document->VerifyAllSigs(true);

  CVeraneSigningWorkflow workflow(document);
  // Here 2 is the answer of a user who would rather not sign, and 1 below is that of one who goes
  // on.
  hostTest_QueueAlert(2);
  EXPECT_FALSE(signPage(document, workflow, 300));
  EXPECT_EQ(errors(), "") << "the user's own will";
  EXPECT_EQ(document->NumSigs(), 1);
  hostTest_QueueAlert(1);
  EXPECT_FALSE(signPage(document, workflow, 300)) << "the author allows no new field that shows";
  EXPECT_EQ(document->NumSigs(), 1);
  // With the right to create signature fields the same attempt works, so it was this permission
  // that stopped the one before.
  hostCoreTool_DocGrantPermission(*document, kPermSignatureField, kPermCreate);
  hostTest_QueueAlert(1);
  EXPECT_TRUE(signPage(document, workflow, 300)) << errors();
  // An ordinary signature leaves the certification's level as it was.
  EXPECT_EQ(document->GetMDPSetting(), kMDPFillAndSign);
}

// A handler that offers only the plain way can't work for a script.
TEST_F(Workflows, PassScriptsOnlyToHandlersThatTakeThem) {
  _t_VeraneHandlerRec plain = TestHandler::record("Test.Plain");
  // The handler keeps only the call without parameters, through which nothing of a script can be
  // passed.
  plain.NewSigDataWithParams = nullptr;
  plain.NewSigData = [](_t_PDDoc*, _t_VeraneBBoxRec*, void**, CosObj, CosObj) -> HostBool { return 1; };
  hostVerane_RegisterFilter(0, &plain);
  CVeraneDocument* document = open(write("page.pdf"));
  CVeraneSignature* signature = addField(document);
  // Just its address is used, as a script object that isn't null.
  int object;
  for (const auto& [allowUI, message] :
       {std::pair(false, IDS_ES_EXCEPTION_NOJOVEL), {true, IDS_ES_EXCEPTION_JOVELNOUI}}) {
    CVeraneSigningWorkflow workflow(document);
    workflow.PrepareSign(signature, gpMain->GetHandler(plain.filterKey), nullptr, nullptr,
                         reinterpret_cast<_s_JVObjectRec*>(&object), nullptr, allowUI);
    EXPECT_FALSE(workflow.BeginSign());
    EXPECT_TRUE(isLogged(message)) << errors();
    // The refusal comes before anything is written.
    EXPECT_FALSE(workflow.DidSave());
  }
}
