// Signatures come into files of other makers, and out of them again.
#include "tests/plugin/model/signing.h"

#include "host/api/notifications.h"
#include "plugin/foundation/cos/cos_utilities.h"

TEST_F(Signing, WritesTheFileAnewOnceAndThenOnlyAppends) {
  constexpr i32 kLineariseWholeFiles = 53;
  // With this on, the signature must still cover the file that is finally written.
  hostQuenView_SetPref(kLineariseWholeFiles, 1);
  openInWindow(copy("form_reportlab.pdf"));
  ASSERT_TRUE(signPage());
  // The notifications since the last call, as numbers in the order of their arrival. Asking
  // empties the record.
  EXPECT_EQ(heard(), "2 5 6 3 ");
  CVeraneSignature* first = signature("Signature1");
  ASSERT_TRUE(first);
  EXPECT_EQ(first->GetStatus(), kSigValid);
  // The first signing may write the whole file, header included.
  EXPECT_TRUE(bytesOf(path_).starts_with("%PDF-1.6"));
  EXPECT_FALSE(document_->ModifiedAfterSig(first));
  expectCoversFile(first);

  // Kept for two comparisons: the second signing may only add bytes after these, and the signed
  // version made later must equal them.
  const std::string signedOnce = bytesOf(path_);
  ASSERT_TRUE(signPage());
  CVeraneSignature* second = signature("Signature2");
  ASSERT_TRUE(second);
  EXPECT_EQ(second->GetStatus(), kSigValid);
  EXPECT_TRUE(bytesOf(path_).starts_with(signedOnce));
  EXPECT_EQ(first->GetRevisionNum(), 1);
  EXPECT_EQ(second->GetRevisionNum(), 2);
  EXPECT_EQ(document_->GetNumRevisions(), 2);
  // The second signature is itself a change after the first, though both remain valid.
  EXPECT_TRUE(document_->ModifiedAfterSig(first));
  close();

  openInWindow(path_);
  EXPECT_TRUE(document_->VerifyAllSigs(true));
  // Looked up again by name, since the pointers from before belonged to the document that was
  // closed.
  for (const char* name : {"Signature1", "Signature2"}) {
    ASSERT_TRUE(signature(name));
    EXPECT_EQ(signature(name)->GetStatus(), kSigValid) << name;
  }
  CVeraneDocument* before = signature("Signature1")->GenerateSignedDocVersion();
  ASSERT_TRUE(before);
  EXPECT_EQ(bytesOf(CQSPathName(hostPDModel_DocGetFile(*before)).diPath()), signedOnce);
  // The title has the signature's text in it, but not at its start.
  EXPECT_GT(before->GetNewTitle().find(CQSText(signature("Signature1")->GetStringRep())), 0);
  // The signed version is a document of its own and has to be closed as well.
  hostQuenView_DocClose(*before, 1);
  close();
}

// The handler knows the status after a save, whether or not somebody has asked for it.
TEST_F(Signing, HoldsUntilTheDocumentChanges) {
  openInWindow(copy("cairo.pdf"));
  ASSERT_TRUE(signPage() && signPage() && signPage());
  // Asks for the first status and leaves the second alone, to have one of either kind when the
  // document changes.
  EXPECT_EQ(signature("Signature1")->GetStatus(), kSigValid);
  // Let go at once, because only the change to the document matters.
  hostPDModel_PageRelease(hostPDModel_DocCreatePage(*document_, 0, {0, 99 << 16, 99 << 16, 0}));
  for (const char* name : {"Signature1", "Signature2"})
    EXPECT_EQ(signature(name)->GetStatus(), kSigNotValidated) << name;
  close();
}

// Whatever fails, the document on disk is whole, the form has no field more than before, and people hear why.
TEST_F(Signing, LeavesNothingBehindWhenItFails) {
  // Declared outside the table, which keeps only a pointer to the text.
  CQSText emptyPen;
  emptyPen.set("The pen is empty.");
  // The reach is the last step that the handler manages: with kNewData it makes the data and then
  // fails to commit. Where it manages everything, a write that fails or an error text ends the
  // signing instead.
  const struct {
    const char* what;
    TestHandler::Reach reach;
    i32 failingWrite = 0;
    _t_QSTextRec* errorText = nullptr;
  } cases[] = {{"new data", TestHandler::kNothing},
               {"commit", TestHandler::kNewData},
               {"save", TestHandler::kEverything, 1},
               {"finish", TestHandler::kCommit},
               {"the handler's own error", TestHandler::kEverything, 0, emptyPen}};
  // An unsigned file is written whole and a signed one is appended to, and a failure has to leave
  // either intact.
  for (const bool isSigned : {false, true}) {
    openInWindow(copy(isSigned ? "cairo.pdf" : "ghostscript.pdf"));
    ASSERT_TRUE(!isSigned || signPage());
    for (const auto& each : cases) {
      SCOPED_TRACE(each.what);
      // Drops what was heard before, so that the check below sees this attempt alone.
      heard();
      const std::string before = bytesOf(path_);
      handler->reach = each.reach;
      handler->errorText = each.errorText;
      host::failFileWrite(each.failingWrite);
      EXPECT_FALSE(signPage());
      // Switched off before the checks, which open the file again.
      host::failFileWrite(0);
      handler->reach = TestHandler::kEverything;
      handler->errorText = nullptr;

      // A signing that works ends with 3 instead.
      EXPECT_TRUE(heard().ends_with("4 "));
      // A handler that doesn't even make its data ends the attempt without an entry in the log.
      EXPECT_EQ(gpMain->GetErrorHandler()->ErrorLogged(), each.reach != TestHandler::kNothing);
      EXPECT_EQ(document_->NumSigs(), isSigned);
      EXPECT_FALSE(field(isSigned ? "Signature2" : "Signature1"));
      // This leans on the order of the steps. A handler that has committed may have changed the
      // file, unless the first write already failed. Up to that point the bytes must be the same.
      const bool reachedFile = each.reach >= TestHandler::kCommit && !each.failingWrite;
      EXPECT_TRUE(reachedFile || bytesOf(path_) == before);
      // Even when the file was reached, the bytes of the earlier signature still come first.
      EXPECT_TRUE(!isSigned || bytesOf(path_).starts_with(before));
      // A second look through the file alone, which doesn't depend on what the open document
      // remembers.
      _t_PDDoc* onDisk = open(path_);
      EXPECT_EQ(hostPDModel_DocGetNumPages(onDisk), document_->GetNumPages());
      EXPECT_EQ(gpMain->GetDoc(onDisk)->NumSigs(), isSigned);
      hostPDModel_DocClose(onDisk);
    }
    EXPECT_TRUE(signPage()) << "the next try works";
    close();
  }
}

// The handler may wait for a server, before and after it has written something.
TEST_F(Signing, LeavesAFileAloneThatAnotherProgramPutInItsPlace) {
  // Static, because the replacement of the host's function has no captures. This one keeps the
  // real function, which still does the writing.
  static Callback<i32(_t_QSFileRec*, const void*, i32)> write;
  static std::function<void()> replace;
  write = hostTest_Replace(hostQuenSupport_FileWrite, [](_t_QSFileRec* file, const void* bytes, i32 count) {
    const i32 written = write(file, bytes, count);
    // Taken out before it runs, so the file is replaced after the first write and not after each
    // one.
    if (replace) std::exchange(replace, nullptr)();
    return written;
  });
  // The first round replaces the file before signing starts, the second in the middle of the
  // writing.
  for (const auto& [source, isBefore] : {std::pair("cairo.pdf", true), {"ghostscript.pdf", false}}) {
    openInWindow(copy(source));
    replace = [this] {
      std::filesystem::remove(path_);
      std::ofstream(path_) << "of another program";
    };
    if (isBefore) replace();
    EXPECT_FALSE(signPage());
    EXPECT_EQ(bytesOf(path_), "of another program");
    EXPECT_TRUE(gpMain->GetErrorHandler()->ErrorLogged());
    close();
  }
  // It holds a pointer to this test but outlives it, so it is emptied here.
  replace = nullptr;
}

TEST_F(Signing, IsClearedAndDeletedAgain) {
  openInWindow(copy("cairo.pdf"));
  ASSERT_TRUE(signPage() && signPage());
  heard();

  CVeraneSignature* first = signature("Signature1");
  // Gives the widget an appearance, so that clearing has something to take away.
  CCosDict(PICosDictEnsure(first->GetAnnot(), AP_K))
      .put(N_K, CCosDoc(first->GetAnnot()).newStream(CQSStm("")));
  EXPECT_TRUE(first->Clear(1));
  EXPECT_EQ(heard(), "8 9 ");
  EXPECT_EQ(first->GetStatus(), kSigBlank);
  // In the flags of an annotation, 0x80 is the bit for locked.
  EXPECT_EQ(hostPDModel_AnnotGetFlags(first->GetAnnot()) & 0x80, 0u) << "locked";
  EXPECT_FALSE(CCosDict(first->GetAnnot()).known(AP_K)) << "one without /N is no valid PDF";
  EXPECT_TRUE(document_->FlagAppendSaveOnly()) << "the other one still counts";
  EXPECT_TRUE(first->Clear(1)) << "nothing to do";
  EXPECT_EQ(heard(), "");

  // The first number says which flag is meant and the second what it becomes: 1 sets it, 0 takes
  // it away.
  hostQuenForm_FieldSetFlags(field("Signature2"), 1, 1);
  document_->DeleteSig(signature("Signature2"));
  EXPECT_TRUE(signature("Signature2")) << "read-only";
  hostQuenForm_FieldSetFlags(field("Signature2"), 1, 0);
  document_->DeleteSig(signature("Signature2"));
  // Deleting a signed field is heard as clearing is. The attempt on the read-only field added
  // nothing, or there would be more here.
  EXPECT_EQ(heard(), "8 9 ");
  EXPECT_EQ(document_->NumSigs(), 1);
  EXPECT_FALSE(field("Signature2"));
  // With the last signature gone, nothing is left that a whole save would break.
  EXPECT_FALSE(document_->FlagAppendSaveOnly());

  EXPECT_TRUE(signature("Signature1")->Clone()->Delete()) << "as a menu does it";
  EXPECT_EQ(document_->NumSigs(), 0);
  close();
}

TEST_F(Signing, DropsItsSignatureWhenTheWorkflowRaises) {
  struct Raising : CVeraneSigningWorkflow {
    using CVeraneSigningWorkflow::CVeraneSigningWorkflow;
    // Raises rather than returning false, so the new signature has to be dropped on the way of the
    // exception as well.
    bool BeginSign() override { throw HostError{kErrFailed}; }
  };
  openInWindow(copy("cairo.pdf"));
  Raising workflow(document_);
  EXPECT_THROW(signPage(workflow), HostError);
  EXPECT_EQ(document_->NumSigs(), 0);
  close();
}

TEST_F(Signing, IsPendingUntilItIsVerified) {
  static std::string pending;
  const auto note = [](VRNotification* notification, void*) {
    // Notes at each notification whether the document still names a new signature: yes when it has
    // been verified, no when the signing is done.
    pending += gpMain->GetDoc(notification->doc)->GetNewSignature() ? "yes " : "no ";
  };
  for (const u32 type : {kSigDidVerify, kSigDidSign})
    gpMain->GetNotificationServer()->RegisterObserver(type, note, nullptr, nullptr);
  openInWindow(copy("cairo.pdf"));
  ASSERT_TRUE(signPage());
  EXPECT_EQ(pending, "yes no ");
  close();
}

TEST_F(Signing, LeavesUnsavedWhatObserversOfAVerificationChange) {
  openInWindow(copy("cairo.pdf"));
  ASSERT_TRUE(signPage());
  const auto needsSave = [&] { return (CPDDoc(*document_).getFlags() & kDocNeedsSave) != 0; };
  // Verifying without observers must not mark the document as changed; otherwise the checks below
  // would prove nothing.
  document_->VerifyAllSigs(true);
  EXPECT_FALSE(needsSave());
  const auto change = [](VRNotification* notification, void*) {
    CPDDoc(notification->doc).setInfo("Title", "Seen", 4);
  };
  for (const u32 type : {kSigWillVerify, kSigDidVerify}) {
    // Each round starts from a saved document, or the mark left by the first observer would answer
    // for the second.
    append(*document_, "Saved");
    const i32 id = gpMain->GetNotificationServer()->RegisterObserver(type, change, nullptr, nullptr);
    document_->VerifyAllSigs(true);
    EXPECT_TRUE(needsSave()) << type;
    gpMain->GetNotificationServer()->UnregisterObserver(type, id);
  }
  close();
}

TEST_F(Signing, LeavesUnsavedWhatOthersChangeMeanwhile) {
  openInWindow(copy("cairo.pdf"));
  const auto change = [](_t_PDDoc* document) { CPDDoc(document).setInfo("Title", "Seen", 4); };
  const auto needsSave = [&] { return (CPDDoc(*document_).getFlags() & kDocNeedsSave) != 0; };
  // The handler fails at the commit. What the attempt itself changed and undid must not count as
  // unsaved.
  handler->reach = TestHandler::kNewData;
  EXPECT_FALSE(signPage());
  EXPECT_FALSE(needsSave());
  // Changes the title while the handler makes its data. The signing fails again, but this change
  // is somebody else's and has to stay marked.
  handler->meanwhile = [&](TestHandler::Reach step) {
    if (step == TestHandler::kNewData) change(*document_);
  };
  EXPECT_FALSE(signPage());
  EXPECT_TRUE(needsSave());

  handler->meanwhile = nullptr;
  handler->reach = TestHandler::kEverything;
  EXPECT_TRUE(signPage());
  EXPECT_FALSE(needsSave());
  // Runs once the signing has saved, so its change isn't in the file and the document needs saving
  // again.
  const Callback<void(_t_PDDoc*, i32, void*)> saved = [](_t_PDDoc* document, i32, void*) {
    CPDDoc(document).setInfo("Title", "Saved", 5);
  };
  hostQuenView_RegisterNotification(kNotifyDidSave, 0, saved, nullptr);
  EXPECT_TRUE(signPage());
  EXPECT_TRUE(needsSave());
  append(*document_, "Later");
  // Two signings that worked and one append. The failed ones added no revision.
  EXPECT_EQ(document_->GetNumRevisions(), 3);
  close();
}

TEST_F(Signing, LendsSeveralTextsOfTheHandlerAtOnce) {
  openInWindow(copy("cairo.pdf"));
  ASSERT_TRUE(signPage());
  CVeraneSignatureFieldValue* const value = signature("Signature1")->GetSignatureValue();
  CQSCab properties;
  // The handler gets the cab itself, so it sees the numbers that are set in the loop.
  handler->properties = properties;
  std::vector<const _t_QSTextRec*> held;
  // The same text twice and then another. None of the three pointers may go stale when the next
  // text is fetched.
  for (const u32 number : {1, 1, 2}) {
    properties.setText("IssuerCN", CQSText(number));
    held.push_back(value->GetSigPropText("IssuerCN", -1));
  }
  EXPECT_EQ(utf8(held[0]) + utf8(held[1]) + utf8(held[2]), "112");
  // The cab ends with this test, so the handler lets go of it first.
  handler->properties = nullptr;
  close();
}
