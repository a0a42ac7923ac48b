// What others do while a document is being signed or verified: observers, the viewer and its user, another
// signing.
#include <functional>

#include "host/api/notifications.h"
#include "host/core/files.h"
#include "host/test/script_driver.h"
#include "tests/plugin/model/workflow/fixture.h"

namespace {

// Lets something happen in the middle of a signing, a verification or another operation, and
// checks that the document and its file come out whole. A test arms one action with at(). Hooks in
// the handlers, notifications and replaced host dialogs all lead to reach(), which runs the action
// when the chosen moment comes. What the signing shows is collected by alerts(), and onDisk()
// opens the file anew to verify what really got there. An action has to be armed after any step
// that would reach its moment too early.
class Meanwhile : public Workflows {
 protected:
  // Traces of failed rounds show a moment as its number in this list: 0 is kToldOfIt, 4 is
  // kBeforeWriting.
  enum Moment {
    kToldOfIt,
    kAskingForPin,
    kNamingTheFile,
    kFillingIn,
    kBeforeWriting,
    kAfterWriting,
    kFinishing,
    kBeforeVerifying,
    kValidating,
    kAfterVerifying,
    kSigned,
    kClearing,
    kListing,
    kFieldAdded,
    kWindowOpened,
    kShowingProperties,
    kAskingTheUser
  };

  Meanwhile() {
    // This comes before the hooks are set, as all of them find the test through it.
    self = this;
    scripted.CanValidateSig = [](_t_PDDoc*, CosObj, CosObj, Atom) -> HostBool { return 1; };
    scripted.GetBoolProperty = [](Atom, i32) -> HostBool { return 1; };
    scripted.ValidateSig = [](_t_PDDoc* document, CosObj field, CosObj widget) {
      // A fresh record supplies the handler's usual function; the one in scripted is this very
      // lambda and would call itself. The action runs when the status is known but the caller
      // doesn't have it yet, so the signature may be gone when it arrives.
      const i32 status = TestHandler::record("Test.Scripted").ValidateSig(document, field, widget);
      self->reach(kValidating);
      return status;
    };
    scripted.PropertiesEx = [](auto...) { self->reach(kShowingProperties); };
    hostVerane_RegisterFilter(0, &scripted);
    handler->meanwhile = [this](TestHandler::Reach step) {
      // New signature data stands for the time at which the user would enter a PIN. A commit fills
      // in the signature, and any other step counts as finishing.
      reach(step == TestHandler::kNewData  ? kAskingForPin
            : step == TestHandler::kCommit ? kFillingIn
                                           : kFinishing);
    };
    observe<kSigWillSign, kToldOfIt>();
    observe<kSigWillVerify, kBeforeVerifying>();
    observe<kSigDidVerify, kAfterVerifying>();
    observe<kSigDidSign, kSigned>();
    observe<kSigWillClear, kClearing>();
    observe<kSigFieldAdded, kFieldAdded>();
    const Callback<void(_t_PDDoc*, _t_PDDocSaveParams*, void*)> willSave = [](auto...) {
      self->reach(kBeforeWriting);
    };
    const Callback<void(_t_PDDoc*, i32, void*)> didSave = [](auto...) { self->reach(kAfterWriting); };
    const Callback<void(_t_QVDoc*, i32, void*)> opened = [](auto...) { self->reach(kWindowOpened); };
    hostQuenView_RegisterNotification(kNotifyWillSave, 0, willSave, nullptr);
    hostQuenView_RegisterNotification(kNotifyDidSave, 0, didSave, nullptr);
    hostQuenView_RegisterNotification(kNotifyDocOpened, 0, opened, nullptr);
    // The replaced function comes back and is kept, so that the dialog goes on as usual after the
    // action. The plus sign turns the lambda into the plain function pointer that is wanted.
    saveAs = hostTest_Replace(
        hostQuenView_DocDoSaveAs, +[](_t_QVDoc* document, SaveAsParams* params) {
          self->reach(kNamingTheFile);
          return self->saveAs(document, params);
        });
    // The action runs before the question is answered, so the answer may concern a document that
    // is closed by then.
    ask = hostTest_Replace(
        hostQuenView_AlertWithParams, +[](AlertParams* params) {
          self->reach(kAskingTheUser);
          return self->ask(params);
        });
  }

  // Once.
  void at(Moment chosen, std::function<void()> does) {
    // There is room for one action. A new one takes the place of one that hasn't run.
    moment = chosen;
    act = std::move(does);
  }

  // The text of the error that it raises.
  static std::string errorOf(const std::function<void()>& does) {
    try {
      does();
      // An empty text means that nothing was raised, which the tests compare with directly.
      return "";
    } catch (const HostError& error) {
      char message[200];
      return hostQuenSupport_GetErrorString(error.code, message, sizeof message);
    }
  }

  static HostBool list(_t_PDDoc*, CosObj, void*) {
    // This is called for each signature that is listed, but the action runs at the first one and
    // is gone after that.
    self->reach(kListing);
    return 1;
  }
  // As another plug-in does it.
  void sign(const CVeraneSignature* signature) const {
    // This takes the entry that other plug-ins call, not the workflow classes. Failures therefore
    // come as alerts.
    hostVerane_SignDoc(signature->GetParentDoc(), signature->GetField(), scripted.filterKey);
  }
  static std::string alerts() {
    std::string shown;
    for (const std::string& line : hostTest_Log())
      if (line.starts_with("alert ")) shown += line;
    // The log is emptied, so the next call tells only of alerts that came after this one.
    hostTest_Reset();
    return shown;
  }

  // Of all signatures in the file.
  std::vector<VRSigStatus> onDisk(const std::string& path) {
    CVeraneDocument* const document = open(path);
    // The statuses come from a new verification of what was read from the file, not from the
    // document that was signed.
    document->VerifyAllSigs(true);
    std::vector<VRSigStatus> all;
    document->EnumSignatures(
        [](_t_PDDoc* document, CosObj field, void* all) -> HostBool {
          const VRSigStatus status = gpMain->GetDoc(document)->FindSigField(field)->GetStatus();
          // Empty fields are left out, so an empty result means that nothing is signed. A
          // half-finished signature isn't blank and would show up as one that isn't valid.
          if (status != kSigBlank) static_cast<std::vector<VRSigStatus>*>(all)->push_back(status);
          return 1;
        },
        &all);
    hostQuenView_DocClose(*document, 1);
    return all;
  }

  // Scripts may use it too.
  _t_VeraneHandlerRec scripted = TestHandler::record("Test.Scripted");

 private:
  // The moment is a template argument because the observer is a plain function and can't capture
  // it.
  template <VRNotificationType type, Moment reached>
  static void observe() {
    gpMain->GetNotificationServer()->RegisterObserver(
        type, [](VRNotification*, void*) { self->reach(reached); }, nullptr, nullptr);
  }
  void reach(Moment reached) {
    // The action is taken out before it runs. Otherwise a save inside an action for kBeforeWriting
    // would reach the same moment and start it again without end. An action that throws is used up
    // as well.
    if (act && reached == moment) std::exchange(act, nullptr)();
  }

  // The host's callbacks get no pointer to the test, so they find it here.
  static inline Meanwhile* self = nullptr;
  Callback<HostBool(_t_QVDoc*, SaveAsParams*)> saveAs;
  Callback<i32(AlertParams*)> ask;
  Moment moment = kToldOfIt;
  std::function<void()> act;
};

// Errors, alerts and the answers of scripts are all measured against this text.
const std::string kWait = "The document is being signed. Please try again when that is done.";

}  // namespace

TEST_F(Meanwhile, FieldsMayComeAlsoWhenTheSaveFails) {
  CVeraneDocument* const document = open(write("page.pdf"));
  // The field comes after the save has begun, and the write then fails. The document must still
  // know of the field, though the save that it came in never ended well.
  at(kBeforeWriting, [&] { addField(document); });
  host::failFileWrite(1);
  EXPECT_NE(errorOf([&] { hostPDModel_DocSave(*document, 0, nullptr, nullptr, nullptr, nullptr); }), "");
  host::failFileWrite(0);
  EXPECT_EQ(document->NumSigs(), 1);
}

// Half a signature would reach the file, or the viewer would crash.
TEST_F(Meanwhile, SavesAndOtherSigningsWait) {
  // The acts hold these by reference, since each round opens another document while the table is
  // built once.
  CVeraneDocument* document = nullptr;
  CVeraneSignature* other = nullptr;
  const std::string elsewhere = folder + "/elsewhere.pdf";
  const struct {
    const char* what;
    std::function<std::string()> run;
  } acts[] = {
      {"a save",
       [&] {
         return errorOf([&] { hostPDModel_DocSave(*document, 0, nullptr, nullptr, nullptr, nullptr); });
       }},
      {"a save under a new name",
       [&] {
         // The name is ready, so a save that got through would leave a file at this path. Each
         // round checks that there is none.
         hostTest_QueueAnswer(elsewhere.c_str());
         return errorOf([&] { hostQuenView_DocDoSaveAs(*document, nullptr); });
       }},
      {"closing",
       [&] {
         // The mark makes closing ask about saving, and the queued answer leads to the save that
         // has to be refused.
         hostPDModel_DocSetFlags(*document, kDocNeedsSave);
         hostTest_QueueAlert(1);
         const std::string error = errorOf([&] { hostQuenView_DocClose(*document, 0); });
         hostTest_Reset();
         return error;
       }},
      {"another signing",
       [&] {
         sign(other);
         const std::string shown = alerts();
         // Another text is returned in full, so that a failed comparison shows what the user was
         // told instead.
         return shown.find(kWait) == shown.npos ? shown : kWait;
       }},
      {"a script that signs",
       [&] {
         std::string answer;
         hostTest_RunScript("Console", "Exec", *document,
                            "this.getField('Other').signatureSign({oSig: {name: 'Test.Scripted'}})", &answer);
         return answer.find(kWait) == answer.npos ? answer : kWait;
       }},
  };
  // The second round has a signed field in the file already, so the signing has to append to
  // signed bytes. Two rounds, six moments and five acts make 60 cases.
  for (const bool isFirst : {true, false}) {
    for (const Moment moment :
         {kToldOfIt, kAskingForPin, kFillingIn, kBeforeWriting, kAfterWriting, kFinishing}) {
      for (const auto& act : acts) {
        SCOPED_TRACE(std::string(act.what) + ", moment " + std::to_string(moment));
        const std::string path = write("page.pdf");
        document = open(path);
        CVeraneSignature* const signature = addField(document);
        other = addField(document, "Other", 300);
        if (!isFirst) sign(addField(document, "First", 500));
        std::string answer;
        // The action runs inside sign() below, on the same thread, and has stored its answer when
        // that returns.
        at(moment, [&] { answer = act.run(); });
        sign(signature);
        EXPECT_EQ(answer, kWait);
        // The act has taken its own alerts away, so one found here would be from the signing that
        // it disturbed.
        EXPECT_EQ(alerts(), "");
        EXPECT_EQ(signature->GetStatus(), kSigValid);
        EXPECT_FALSE(std::filesystem::exists(elsewhere));

        // The refusal must end with the signing. The same save now works on a changed document,
        // and the other field can be signed.
        CPDDoc(*document).setInfo("Title", "Later", 5);
        EXPECT_EQ(acts[0].run(), "");
        sign(other);
        hostQuenView_DocClose(*document, 1);
        // Approval and Other make two signatures, and First makes a third. All must stay valid
        // after the later save and the later signing.
        EXPECT_EQ(onDisk(path), std::vector(isFirst ? 2 : 3, kSigValid));
      }
    }
  }
}

// The save that signs is the one that the user names a file for.
TEST_F(Meanwhile, TheDocumentStaysAsItIsUntilTheUserHasNamedAFile) {
  const std::string path = write("page.pdf"), before = bytesOf(path), chosen = folder + "/chosen.pdf";
  CVeraneDocument* const document = open(path);
  CVeraneSignature* const signature = addField(document);
  std::string answer;
  at(kNamingTheFile, [&] {
    answer = errorOf([&] { hostPDModel_DocSave(*document, 0, nullptr, nullptr, nullptr, nullptr); });
  });
  // With 2 the handler wants the document under a new name, which brings up the file dialog and
  // with it the moment armed above.
  handler->answer = 2;
  hostTest_QueueAnswer(chosen.c_str());
  sign(signature);
  EXPECT_EQ(answer, kWait);
  EXPECT_EQ(alerts(), "");
  // The file that was opened must not change by a byte; the signature goes to the chosen one
  // alone.
  EXPECT_EQ(bytesOf(path), before);
  EXPECT_EQ(onDisk(chosen), std::vector{kSigValid});
}

// Its number may be another one by the time that the field is made.
TEST_F(Meanwhile, ANewSignatureStaysOnItsPage) {
  for (const bool isDeleted : {false, true}) {
    CVeraneDocument* const document = open(write("page.pdf"));
    at(kAskingForPin, [&] {
      // The new page goes in front, so the page to be signed moves from number 0 to 1. Its sides
      // are 200 points in 16.16 fixed-point numbers.
      hostPDModel_PageRelease(hostPDModel_DocCreatePage(*document, -1, {0, 200 << 16, 200 << 16, 0}));
      // Number 1 is by now the page that the signing started on.
      if (isDeleted) hostPDModel_DocDeletePages(*document, 1, 1, nullptr, nullptr);
    });
    // An empty object asks for a new field instead of naming one.
    hostVerane_SignDoc(*document, CosObj(), scripted.filterKey);
    // If its page is gone, the signing has to fail with an alert and leave no field behind. It
    // must not settle on the page that took the old number.
    EXPECT_EQ(alerts() == "", !isDeleted);
    const CVeraneSignature* const signature = document->GetHighSig();
    EXPECT_EQ(signature ? iGetPageNum(*document, signature->GetAnnot()) : -1, isDeleted ? -1 : 1);
  }
}

// It is still as it was: others may save copies, which have nothing of the signature.
TEST_F(Meanwhile, CopiesMayBeSavedUntilTheUserHasNamedAFile) {
  const std::string copy = folder + "/copy.pdf", chosen = folder + "/chosen.pdf";
  for (const bool isFirst : {true, false}) {
    for (const bool givesUp : {true, false}) {
      SCOPED_TRACE(testing::Message() << isFirst << givesUp);
      CVeraneDocument* const document = open(write("page.pdf"));
      CVeraneSignature* const signature = addField(document);
      // The first signature is made in place, without a dialog, so that the action armed later
      // isn't used up by it.
      handler->answer = 1;
      if (!isFirst) sign(addField(document, "First", 500));
      // This change is not saved yet, so the document has something to write apart from the
      // signature.
      CPDDoc(*document).setInfo("Title", "Draft", 5);
      std::string copied;
      at(kNamingTheFile, [&] {
        CPDDoc(*document).save(CQSPathName(copy.c_str()), 0);
        copied = bytesOf(copy);
      });
      handler->answer = 2;
      // No name means that the user gives up.
      hostTest_QueueAnswer(givesUp ? nullptr : chosen.c_str());
      sign(signature);
      EXPECT_EQ(alerts(), "");
      // The signing that goes on after the copy was saved must not write into it.
      EXPECT_EQ(bytesOf(copy), copied);
      hostQuenView_DocClose(*document, 1);
      EXPECT_EQ(onDisk(copy), std::vector(isFirst ? 0 : 1, kSigValid));
      // Having given up, the user has the copy with the earlier signature at most. Otherwise the
      // chosen file has one more: two if First was signed, one if not.
      EXPECT_EQ(onDisk(givesUp ? copy : chosen),
                std::vector((isFirst ? 0 : 1) + (givesUp ? 0 : 1), kSigValid));
    }
  }
}

TEST_F(Meanwhile, SavesAreWelcomeOnceTheSignatureStands) {
  for (const Moment moment : {kBeforeVerifying, kAfterVerifying, kSigned}) {
    SCOPED_TRACE(moment);
    const std::string path = write("page.pdf");
    CVeraneDocument* const document = open(path);
    CVeraneSignature* const signature = addField(document);
    at(moment, [&] {
      CPDDoc(*document).setInfo("Title", "Seen", 4);
      // What is written now has to go behind the signed bytes. The signature covers those, and
      // onDisk() would find it broken if they moved.
      CPDDoc(*document).save(0);
    });
    sign(signature);
    EXPECT_EQ(alerts(), "");
    EXPECT_EQ(signature->GetStatus(), kSigValid);
    EXPECT_EQ(document->GetNumRevisions(), 2);
    EXPECT_EQ(onDisk(path), std::vector{kSigValid});
  }
}

// The file is written by then, and nobody finishes the signature in it.
TEST_F(Meanwhile, AnErrorBehindTheSaveLeavesNoHalfSignature) {
  for (const bool isFirst : {true, false}) {
    for (const bool isNewField : {true, false}) {
      for (const Moment moment : {kBeforeWriting, kAfterWriting, kFinishing}) {
        SCOPED_TRACE(testing::Message() << isFirst << isNewField << moment);
        const std::string path = write("page.pdf");
        CVeraneDocument* const document = open(path);
        // For a new field there is nothing to point to yet, and signIt passes an empty object.
        CVeraneSignature* const signature = isNewField ? nullptr : addField(document);
        if (!isFirst) sign(addField(document, "First", 500));
        const auto signIt = [&] {
          hostVerane_SignDoc(*document, signature ? signature->GetField() : CosObj(), scripted.filterKey);
        };
        // The error passes through the host's and the plug-in's callbacks. From kAfterWriting on,
        // the file already has the unfinished signature in it.
        at(moment, [] { throw HostError{kErrDiskFull}; });
        signIt();
        EXPECT_NE(alerts().find("The disk is full."), std::string::npos);
        // The file must be back at what it was: no signature at all, or the first one, still
        // valid. A rest of the failed one would make the list longer.
        EXPECT_EQ(onDisk(path), std::vector(isFirst ? 0 : 1, kSigValid));
        // The action is used up, so the same call now runs undisturbed. It shows that the failure
        // left neither the field nor the document locked.
        signIt();
        EXPECT_EQ(alerts(), "");
        EXPECT_EQ(onDisk(path), std::vector(isFirst ? 1 : 2, kSigValid));
        hostQuenView_DocClose(*document, 1);
      }
    }
  }
}

TEST_F(Meanwhile, AFieldThatGoesIsNotSigned) {
  for (const Moment moment : {kFillingIn, kBeforeWriting, kAfterWriting}) {
    SCOPED_TRACE(moment);
    const std::string path = write("page.pdf");
    CVeraneDocument* const document = open(path);
    // This signature must survive the failure of the other one, in the document as well as in the
    // file.
    sign(addField(document, "First", 500));
    CVeraneSignature* const signature = addField(document);
    at(moment,
       [&] { hostTest_RunScript("Console", "Exec", *document, "this.removeField('Approval')", nullptr); });
    sign(signature);
    // The signature object may be gone with its field, so from here on the test asks only the
    // document.
    EXPECT_NE(alerts(), "");
    EXPECT_EQ(document->NumSigs(), 1);
    hostQuenView_DocClose(*document, 1);
    EXPECT_EQ(onDisk(path), std::vector{kSigValid});
  }
}

// Whoever is at work with it goes on to the end.
TEST_F(Meanwhile, TheDocumentMayBeClosed) {
  const std::string path = write("page.pdf");
  // After closing, this is used just as a key to look up, to see that the plug-in has forgotten
  // the document.
  _t_PDDoc* document = nullptr;
  const auto close = [] { hostQuenView_DocClose(hostQuenView_GetActiveDoc(), 1); };
  // Looked up by name at each call, because every round has another document and so another
  // object.
  const auto field = [&] {
    return hostQuenForm_FieldGetCosObj(hostQuenForm_DocGetFieldByName(document, "Approval"));
  };
  for (const Moment moment : {kToldOfIt, kAskingForPin, kFillingIn, kBeforeWriting, kAfterWriting, kFinishing,
                              kBeforeVerifying, kAfterVerifying, kSigned}) {
    // The order matters: the last round signs the field called Approval, and the verifications
    // below look for that name in the file it leaves.
    for (const bool isNewField : {true, false}) {
      SCOPED_TRACE(testing::Message() << moment << isNewField);
      CVeraneDocument* const context = open(write("page.pdf"));
      document = *context;
      if (!isNewField) addField(context);
      at(moment, close);
      hostVerane_SignDoc(document, isNewField ? CosObj() : field(), scripted.filterKey);
      EXPECT_EQ(alerts(), "");
      EXPECT_FALSE(gpMain->FindDoc(document));
      // Even a document closed at the first notice is signed to the end, and the file has the
      // valid signature.
      EXPECT_EQ(onDisk(path), std::vector{kSigValid});
    }
  }

  const struct {
    const char* what;
    std::function<void()> run;
  } verifications[] = {
      {"for another plug-in", [&] { hostVerane_VerifySig(document, field(), 0); }},
      {"with a click",
       [&] {
         hostVerane_Click(field(), hostQuenView_DocGetPageView(hostQuenView_DocFromPDDoc(document)), 0, 0, 0,
                          0);
       }},
      {"all",
       [] {
         // The menu command asks before it starts, and the queued answer lets it go on.
         hostTest_QueueAlert(1);
         hostTest_ChooseMenuItem("VERANE:ValidateAll");
       }},
      {"by a script",
       [&] {
         std::string answer;
         hostTest_RunScript("Console", "Exec", document, "this.getField('Approval').signatureValidate()",
                            &answer);
       }},
  };
  for (const Moment moment : {kBeforeVerifying, kAfterVerifying}) {
    for (const auto& verification : verifications) {
      SCOPED_TRACE(verification.what + std::string(", moment ") + std::to_string(moment));
      document = *open(path);
      // Armed after opening, because opening a signed document verifies it too and would use up
      // the action.
      at(moment, close);
      verification.run();
      EXPECT_FALSE(gpMain->FindDoc(document));
    }
    // Now the opening itself is disturbed. The window has to be gone afterwards, though it was
    // closed while it was still coming up.
    at(moment, close);
    hostTest_OpenDoc(path.c_str());
    EXPECT_FALSE(hostQuenView_GetActiveDoc());
  }
}

TEST_F(Meanwhile, TheSignatureMayGoWithOrWithoutItsFieldOrDocument) {
  _t_PDDoc* document = nullptr;
  CosObj field;
  // The result is ignored: what a script answers when its field disappears may differ from case to
  // case.
  const auto script = [&](const char* text) {
    std::string answer;
    hostTest_RunScript("Console", "Exec", document, text, &answer);
  };
  const struct {
    const char* what;
    Moment moment;
    std::function<void()> run;
  } acts[] = {
      {"is verified", kValidating, [&] { hostVerane_VerifySig(document, field, 0); }},
      {"is verified by a script", kValidating,
       [&] { script("f = this.getField('Approval'); f.signatureValidate(); f.signatureInfo()"); }},
      {"is cleared", kClearing, [&] { hostVerane_ClearSig(document, field); }},
      {"is listed", kListing, [&] { hostVerane_EnumSignatures(document, list, nullptr); }},
      {"gets a neighbour", kFieldAdded,
       [&] { script("this.addField('Other', 'signature', 0, [300, 200, 450, 150])"); }},
  };
  const std::pair<const char*, std::function<void()>> others[] = {
      {"closed", [] { hostQuenView_DocClose(hostQuenView_GetActiveDoc(), 1); }},
      {"cleared", [&] { hostVerane_ClearSig(document, field); }},
      {"removed", [&] { script("this.removeField('Approval')"); }},
  };
  for (const auto& act : acts) {
    for (const auto& [what, other] : others) {
      SCOPED_TRACE(std::string(act.what) + " while it is " + what);
      CVeraneDocument* const context = open(write("page.pdf"));
      document = *context;
      CVeraneSignature* const signature = addField(context);
      field = signature->GetField();
      sign(signature);
      // Armed after the field was added and signed, so that only the act below can reach the
      // moment. Five acts and three disturbances make 15 cases.
      at(act.moment, other);
      act.run();
      // The document may be closed by now, and the question must still be answered with no.
      EXPECT_FALSE(hostVerane_IsSigSigned(document, field));
      // The plug-in must know the document exactly as long as it has a window: no record may stay
      // behind, and none may go early.
      EXPECT_EQ(!gpMain->FindDoc(document), !hostQuenView_GetActiveDoc());
      // A window left open would be the active one in the next round.
      if (_t_QVDoc* window = hostQuenView_GetActiveDoc()) hostQuenView_DocClose(window, 1);
    }
  }
}

TEST_F(Meanwhile, AWindowMayBeClosedAsSoonAsItOpens) {
  CVeraneDocument* const document = open(write("page.pdf"));
  CVeraneSignature* const signature = addField(document);
  sign(signature);
  const auto close = [] { hostQuenView_DocClose(hostQuenView_GetActiveDoc(), 1); };

  // This has to follow open(), which reaches the same moment. The action then closes the window of
  // the older version, not the one with the document.
  at(kWindowOpened, close);
  _t_VRSigRollbackParamsRec version;
  version.doc = *document;
  version.field = signature->GetField();
  version.open = 1;
  hostVeranePriv_RollbackToSigEx(&version);
  // The caller must not get a pointer to the document that was closed meanwhile.
  EXPECT_FALSE(version.outDoc);

  // The first action is used up, so the comparison needs one of its own.
  at(kWindowOpened, close);
  EXPECT_TRUE(hostVerane_ComparePages(*document, *document, 0));
  EXPECT_EQ(alerts(), "");
  // The window that closed was the one just opened, and the first one is in front again.
  EXPECT_EQ(hostQuenView_GetActiveDoc(), static_cast<_t_QVDoc*>(*document));
}

TEST_F(Meanwhile, TheDocumentMayBeClosedWhileSomethingIsShown) {
  _t_QVDoc* window = nullptr;
  const auto field = [&] {
    return hostQuenForm_FieldGetCosObj(
        hostQuenForm_DocGetFieldByName(hostQuenView_DocGetPDDoc(window), "Approval"));
  };
  const struct {
    const char* what;
    Moment moment;
    std::function<void()> run;
  } acts[] = {
      {"properties", kShowingProperties, [&] { hostVerane_DoProperties(window, field()); }},
      {"a question before all are verified", kAskingTheUser,
       [] { hostTest_ChooseMenuItem("VERANE:ValidateAll"); }},
      {"a question before all are cleared", kAskingTheUser,
       [] { hostTest_ChooseMenuItem("VERANE:ClearAll"); }},
      {"a question before a small field is signed", kAskingTheUser,
       [&] {
         hostQuenView_SetActiveTool(hostQuenView_GetToolByName(VeraneTool_K), 0);
         // A drag from 10 to 30 makes a field of 20 by 20 points, small enough for the tool to ask
         // first.
         hostTest_QueueDrag({10, 10, 30, 30});
         hostTest_Click(hostQuenView_DocGetPageView(window), 10, 10);
       }},
  };
  for (const auto& act : acts) {
    SCOPED_TRACE(act.what);
    CVeraneDocument* const document = open(write("page.pdf"));
    // Kept apart, since the plug-in's own object may not be touched once the window is closed.
    _t_PDDoc* const closed = *document;
    window = *document;
    sign(addField(document));
    // The answer is to go on, although the document is closed when it is given. That is the harder
    // case, as the command must notice it by itself.
    hostTest_QueueAlert(1);
    at(act.moment, [&] { hostQuenView_DocClose(window, 1); });
    act.run();
    EXPECT_FALSE(gpMain->FindDoc(closed));
    // Not each act asks something, so an answer may be left over for the next one.
    hostTest_Reset();
  }
}

// Whoever reports it would tell of things that the user knows nothing of, or forget what he has to hear.
TEST_F(Meanwhile, WhatOthersDoStaysOutOfTheErrorLog) {
  const std::string path = write("page.pdf");
  CVeraneDocument* const document = open(path);
  const CosObj signedField = addField(document)->GetField();
  // The scripts below need a field that isn't signed yet.
  addField(document, "Empty", 300);
  sign(document->FindSigField(signedField));
  const auto script = [&](const char* text) {
    return [=] {
      std::string answer;
      // The script has to fail or to answer something other than true, or the act would prove
      // nothing about errors.
      EXPECT_FALSE(hostTest_RunScript("Console", "Exec", *document, text, &answer) && answer == "true");
    };
  };
  const struct {
    const char* what;
    std::function<void()> run;
  } acts[] = {
      {"a script that fails to sign",
       script("this.getField('Empty').signatureSign({oSig: {name: 'Test.Scripted'}})")},
      {"a script that fails to lock",
       script("this.getField('Empty').setLock({action: 'Include', fields: ['Missing']})")},
      {"no handler for what others ask",
       [&] {
         // Both handlers go, and they stay away for the acts that follow. The next act needs this,
         // so the table's order counts.
         for (const Atom filter : {scripted.filterKey, hostCore_AtomFromString("Test.Digest")}) {
           _t_VeraneHandlerRec gone;
           gone.filterKey = filter;
           hostVerane_UnregisterFilter(&gone);
         }
         EXPECT_EQ(hostVerane_VerifySig(*document, signedField, 0), kSigNotValidated);
         hostVerane_DoProperties(*document, signedField);
       }},
      {"no handler for a document that is opened", [&] { hostQuenView_DocClose(*open(path), 1); }},
      {"clearing", [&] { hostVerane_ClearSig(*document, signedField); }},
  };
  // The handler now gives up at once, which makes the signing by a script fail.
  handler->reach = TestHandler::kNothing;
  CVeraneErrorHandler* const errors = gpMain->GetErrorHandler();
  errors->ClearLog();
  // One error of the user's own stands in the log. Comparing the whole text shows both an error
  // that was added and this one being wiped out.
  errors->LogError(IDS_VERANEERR_SIGN);
  const std::string before = Workflows::errors();
  for (const auto& act : acts) {
    act.run();
    EXPECT_EQ(Workflows::errors(), before) << act.what;
  }
}
