// Signing and certifying as a person does it: through the menus and dialogs of the loaded plug-in, with the
// handler for certificates.
#include <functional>

#include "host/test/dialog_driver.h"
#include "tests/support/at_the_window.h"
#include "tests/support/shell.h"

namespace {

// By the numbers of their layouts.
enum Dialog : i32 {
  kAuthorWarnings = 131,
  // Asked when a signature names a handler that isn't there.
  kOtherHandler = 133,
  kVisibility = 135,
  kExplanation = 136,
  kReaderWarnings = 137,
  // Its levels are counted from 0, while the file counts /P from 1: entry 2 is saved as /P 3.
  kAllowedActions = 138,
  kWhereToSign = 139,
  // Comes before the first signature in a document without certification. OK goes on signing; the
  // other button changes over to certifying.
  kNotCertified = 140,
  kWhereWithoutFields = 141,
  kDownload = 142,
  // Takes the place of kReaderWarnings once a certified document contains something that its
  // author wasn't warned of.
  kComparedWarnings = 143,
};

// Makes the document worth a warning, so that kAuthorWarnings appears while certifying.
const std::string kScript = "/OpenAction<</S/JavaScript/JS(1)>>";
constexpr const char *kSignDocument = "VERANE:PlaceSigPullRight", *kSignField = "VERANE:SignSigPullRight",
                     *kCertify = "VERANE:SaveAndAuthenticate", *kIntegrity = "VERANE:ShowBrisvaleWarning";

// The answers to dialogs must be prepared before the command that opens them, since the command
// returns only when they are over. A dialog without an answer counts as cancelled. Answers belong
// to a dialog's number, not to a place in the sequence; what was really shown, and in which order,
// is checked afterwards with dialogsShown() and alerts().
class SigningByMenu : public AtTheWindow {
 protected:
  static void confirm(std::initializer_list<Dialog> dialogs) {
    for (const Dialog dialog : dialogs) hostTest_AnswerByPressing(dialog, {kKDMOK});
  }
  // Chooses the third level, which also permits comments. The lock must be on already without
  // anybody touching it.
  static void allowComments() {
    hostTest_AnswerDialog(kAllowedActions, [](IKDMDialog dialog) {
      EXPECT_TRUE(hostTest_Choose(dialog, "mdpl"_item, 2));
      EXPECT_TRUE(hostTest_Item(dialog, "lock"_item).isOn);
      hostTest_Press(dialog, kKDMOK);
    });
  }
  // The numbers of those that were shown, in their order.
  static std::string dialogsShown() {
    // Each number is followed by a space, as in "140 139 ", so a dialog with three digits takes
    // four characters. One of the tests cuts its expectation by this.
    std::string numbers;
    std::smatch found;
    for (const std::string& entry : hostTest_Log())
      if (std::regex_match(entry, found, std::regex("dialog ([0-9]+) is shown")))
        numbers += found.str(1) + ' ';
    return numbers;
  }
  // The owner allows no more than this, in qpdf's words.
  void protect(const std::string& allowed) {
    // qpdf replaces the file itself, so the document is closed first and opened anew to get the
    // limited rights.
    close();
    outputOf("qpdf --replace-input --encrypt '' owner 256 --modify=" + allowed + " -- '" + file + "'");
    open(file);
  }
  static void takeTool() {
    hostQuenView_SetActiveTool(hostQuenView_GetToolByName(hostCore_AtomFromString("VeraneTool")), 0);
  }
  // Any tool but the default one counts as active.
  static bool isToolActive() { return hostQuenView_GetActiveTool() != hostQuenView_GetDefaultTool(); }

  // Overlapping finds count as well: "aa" is twice in "aaa".
  static size_t count(const std::string& text, const std::string& part) {
    size_t times = 0;
    for (size_t at = text.find(part); at != text.npos; at = text.find(part, at + 1)) ++times;
    return times;
  }
  // A second opinion from a program that shares nothing with the plug-in's own verdict in the
  // panel.
  size_t validElsewhere() const { return count(outputOf("pdfsig '" + file + "'"), "Signature is Valid."); }
  // With all objects written out.
  std::string plainFile() const { return outputOf("qpdf --qdf --object-streams=disable '" + file + "' -"); }
};

}  // namespace

// --- who may sign ---

TEST_F(SigningByMenu, IsRefusedAlikeHoweverItBegins) {
  const struct {
    const char* way;
    // Filling in an existing field and adding a new one are separate rights. With "form" the first
    // is granted and the second refused, so the two kinds of ways expect different answers.
    bool makesField;
    std::function<bool()> begin;  // false when it isn't offered
  } ways[] = {
      {"click", false, [&] { return hostVerane_Click(field("A"), view(), 0, 0, 0, 0), true; }},
      {"key", false, [&] { return hostVerane_KeyDown(field("A"), view(), ' ', 0), true; }},
      {"menu on the page", false, [&] { return rightClick("A", kSignField), true; }},
      {"menu of the panel", false, [&] { return select("A on page 1"), chooseInPanel(kSignField); }},
      {"menu of the document", false, [] { return hostTest_ChooseMenuItem(kSignDocument); }},
      {"tool", true, [&] { return takeTool(), dragOutPlace(), true; }},
      {"certifying", true, [] { return hostTest_ChooseMenuItem(kCertify); }},
  };
  const std::string notPermitted = "Signing is not permitted.", noChanges = "its author allows no changes.";
  const struct {
    const char* situation;
    std::function<void()> comeThere;
    std::string refusal, refusalOfNewFields;
  } cases[] = {
      {"free", [&] { openFields({"A"}); }, "", ""},
      {"protected", [&] { openFields({"A"}), protect("none"); }, notPermitted, notPermitted},
      {"to be filled in", [&] { openFields({"A"}), protect("form"); }, "", "New signature fields are not"},
      {"final",
       [&] {
         // B is signed so that nothing may change any more, while A is still empty and would
         // otherwise invite a signature.
         openFields({"A", "B"}), signField("B", "oInfo: {mdp: 'allowNone'}");
       },
       noChanges, noChanges},
  };
  for (const auto& [situation, comeThere, refusal, refusalOfNewFields] : cases) {
    for (const auto& [way, makesField, begin] : ways) {
      // Every way starts from a fresh situation, as a successful one could change the document for
      // the next. The reset comes afterwards, so that the preparations don't count as something
      // shown.
      comeThere();
      hostTest_Reset();
      // A command that isn't offered can't be begun, so there is no message to check.
      if (!begin()) continue;
      const std::string& expected = makesField ? refusalOfNewFields : refusal;
      const std::string shown = dialogsShown() + alerts();
      EXPECT_EQ(count(shown, "alert"), expected.empty() ? 0u : 1u) << situation << ", " << way << shown;
      EXPECT_TRUE(has(shown, expected)) << situation << ", " << way;
      // Nobody should answer questions only to learn then that signing is refused.
      EXPECT_TRUE(expected.empty() || shown.starts_with("alert")) << "it asked first: " << shown;
    }
  }
  openFields({{"A", "/Ff 1"}});
  hostVerane_Click(field("A"), view(), 0, 0, 0, 0);
  EXPECT_TRUE(has(alerts(), "marked as Read Only"));
}

// --- signing ---

TEST_F(SigningByMenu, SignsInANewFieldAndThenInTheEmptyOne) {
  openFields({"Empty"});
  confirm({kNotCertified});
  // Chooses a new field although an empty one exists. The command then only hands over the tool;
  // the signature is made when the place is dragged out.
  hostTest_AnswerByPressing(kWhereToSign, {"snew"_item, kKDMOK});
  ASSERT_TRUE(hostTest_ChooseMenuItem(kSignDocument));
  EXPECT_EQ(dialogsShown(), "140 139 ");
  EXPECT_TRUE(has(alerts(), "click and drag to draw the area where you would like the signature"));
  dragOutPlace();
  // The tool serves for one signature and then gives way to the default one.
  EXPECT_FALSE(isToolActive());
  const std::string signedOnce = contents(file);

  rightClick("Empty", kSignField);
  // Once the document is signed, nobody is asked again whether it should be certified.
  EXPECT_EQ(dialogsShown(), "");
  EXPECT_EQ(alerts(), "");
  EXPECT_EQ(validElsewhere(), 2u);
  // The second signature may only append. Had it rewritten the earlier bytes, the first one would
  // no longer hold.
  EXPECT_TRUE(contents(file).starts_with(signedOnce));
  EXPECT_EQ(count(tree(), "-! Signed by Ada Lovelace\n"), 2u) << tree();
  EXPECT_EQ(count(tree(), "Signature is valid"), 2u) << tree();
  EXPECT_FALSE(has(tree(), "not signed"));
}

TEST_F(SigningByMenu, SignsTheFieldSelectedInThePanel) {
  openFields({"A", "B"});
  select("A on page 1");
  ASSERT_TRUE(chooseInPanel(kSignField));
  // Nothing was prepared for kNotCertified, so it was cancelled and the field stays empty.
  EXPECT_EQ(signedOf({"A", "B"}), "") << "she cancelled";
  confirm({kNotCertified});
  ASSERT_TRUE(chooseInPanel(kSignField, "optionsMenu"));
  EXPECT_EQ(signedOf({"A", "B"}), "A");
  EXPECT_TRUE(has(tree(), "-! Signed by Ada Lovelace\n"));
}

TEST_F(SigningByMenu, SignsInvisibly) {
  openFields({});
  confirm({kNotCertified});
  // Without any field this layout appears instead of kWhereToSign.
  hostTest_AnswerByPressing(kWhereWithoutFields, {"invs"_item, kKDMOK});
  ASSERT_TRUE(hostTest_ChooseMenuItem(kSignDocument));
  EXPECT_EQ(alerts(), "");
  EXPECT_TRUE(has(tree(), "(invisible signature)"));
  EXPECT_EQ(validElsewhere(), 1u);
}

TEST_F(SigningByMenu, PointsToWhatCanBeSigned) {
  enum Situation { kFree, kNoNewFields, kInBrowser, kNothingInvisible };
  // Read-only fields don't count: A beside Fixed is the only choice, and Fixed alone is as good as
  // no field. In the browser there are no dialogs at all, just the hint.
  const struct {
    std::vector<Field> fields;
    Situation situation;
    const char *dialogs, *said;
  } cases[] = {
      {{"A", {"Fixed", "/Ff 1"}}, kFree, "140 139 ", "with the Hand tool to sign the document. <"},
      {{"A", "B"}, kFree, "140 139 ", "The document contains multiple signature fields."},
      {{"A"}, kNoNewFields, "140 ", "with the Hand tool to sign the document. [ ]"},
      {{{"Fixed", "/Ff 1"}}, kNoNewFields, "", "The document has no unsigned signature fields."},
      {{"A", "B"}, kInBrowser, "", "The document contains multiple signature fields."},
      {{}, kInBrowser, "", "The document has no unsigned signature fields."},
      {{}, kNothingInvisible, "140 ", "click and drag to draw the area"},
  };
  for (const auto& each : cases) {
    openFields(each.fields);
    if (each.situation == kNoNewFields) hostTest_RefusePermission(document, 8, 2);
    if (each.situation == kInBrowser) reopenInBrowser();
    // With neither a field nor an invisible signature to choose, dragging is all that remains, and
    // kWhereWithoutFields isn't asked. Nothing in this loop turns the preference on again, so the
    // case stands last.
    if (each.situation == kNothingInvisible)
      hostQuenViewUserInterface_PrefSetBool("Security", "Verane:AllowInvisibleSig", 0);
    hostTest_Reset();
    // Answers are prepared for both dialogs, though some cases show only one or none.
    confirm({kNotCertified, kWhereToSign});
    ASSERT_TRUE(hostTest_ChooseMenuItem(kSignDocument));
    EXPECT_EQ(dialogsShown(), each.dialogs) << each.said;
    EXPECT_TRUE(has(alerts(), each.said));
    // Only the last case leads to dragging; the others leave the user with the Hand tool.
    EXPECT_EQ(isToolActive(), each.situation == kNothingInvisible);
  }
}

// Who need not be told again how to choose one of several still hears that there is none.
TEST_F(SigningByMenu, AlwaysSaysThatNoFieldIsLeft) {
  // The order matters: the answer given to the alert about several fields must not silence the one
  // about no field in the second round.
  for (const std::vector<Field>& fields : {std::vector<Field>{"A", "B"}, {}}) {
    openFields(fields);
    hostTest_RefusePermission(document, 8, 2);
    confirm({kNotCertified});
    hostTest_QueueAlert(kYes, 1);
    ASSERT_TRUE(hostTest_ChooseMenuItem(kSignDocument));
    EXPECT_NE(alerts(), "") << fields.size();
  }
}

TEST_F(SigningByMenu, FetchesTheRestOfADocumentBeforeItSpeaksOfItsFields) {
  openFields({"Empty"});
  const auto choose = [&](const char* command) {
    reopenInBrowser(true);
    hostTest_Reset();
    // The rest of the file arrives only after OK was pressed, so the command has to wait for it
    // before it goes on.
    hostTest_AnswerDialog(kDownload, [&](IKDMDialog dialog) {
      hostTest_Press(dialog, kKDMOK);
      hostTest_Deliver(window, 1, 1);
    });
    confirm({kExplanation});
    // The handler looks and presses nothing, which cancels the certification and leaves the
    // document for the next command. Entry 1 is preset only if the empty field is known, hence
    // after the download.
    hostTest_AnswerDialog(kAllowedActions, [](IKDMDialog dialog) {
      EXPECT_EQ(hostTest_Item(dialog, "mdpl"_item).selected, 1) << "the field can be signed later";
    });
    EXPECT_TRUE(hostTest_ChooseMenuItem(command));
    return dialogsShown();
  };
  EXPECT_EQ(choose(kCertify), "142 136 138 ");
  // In the browser signing asks nothing more; it points to the field.
  EXPECT_EQ(choose(kSignDocument), "142 ");
  EXPECT_TRUE(has(alerts(), "with the Hand tool to sign the document."));
}

TEST_F(SigningByMenu, SaysNothingOfADocumentThatWasClosedBeforeItWasThere) {
  openFields({"A"});
  for (const char* command : {kSignDocument, kCertify, kIntegrity}) {
    reopenInBrowser(true);
    hostTest_Reset();
    confirm({kExplanation});
    hostTest_AnswerDialog(kDownload, [&](IKDMDialog dialog) {
      // The document disappears while the command still waits in its dialog. The command then goes
      // on without a document, and must end silently.
      close();
      hostTest_Press(dialog, kKDMCancel);
    });
    EXPECT_TRUE(hostTest_ChooseMenuItem(command));
    EXPECT_EQ(alerts(), "") << command;
  }
}

// --- certifying ---

TEST_F(SigningByMenu, CertifiesWithALockAndAComment) {
  openFields({"Empty"}, kScript);
  confirm({kExplanation, kVisibility});
  allowComments();
  hostTest_AnswerDialog(kAuthorWarnings, [](IKDMDialog dialog) {
    EXPECT_EQ(hostTest_Item(dialog, "list"_item).entries.front(), "Document contains JavaScript actions");
    EXPECT_TRUE(hostTest_Type(dialog, "atxt"_item, u"It only counts"));
    hostTest_Press(dialog, kKDMOK);
  });
  // Answers the alert that announces the dragging.
  hostTest_QueueAlert(kYes);
  ASSERT_TRUE(hostTest_ChooseMenuItem(kCertify));
  EXPECT_EQ(dialogsShown(), "136 138 131 135 ");
  // Reading the alerts also forgets them, so the check after dragging sees only new ones.
  alerts();
  dragOutPlace();
  EXPECT_EQ(alerts(), "");

  EXPECT_EQ(validElsewhere(), 1u);
  const std::string plain = plainFile();
  // In this form an entry ends its line, so "/P 3\n" can't be mistaken for a longer number.
  for (const char* entry : {"/DocMDP", "/P 3\n", "/Lock", "/Attestation (It only counts)"})
    EXPECT_NE(plain.find(entry), plain.npos) << entry;

  open(file);
  std::string comment;
  // Either dialog will do here, as both show the author's comment. Which one appears is tested
  // further below.
  for (const Dialog shown : {kReaderWarnings, kComparedWarnings}) {
    hostTest_AnswerDialog(shown,
                          [&](IKDMDialog dialog) { comment = hostTest_Item(dialog, "atxt"_item).text; });
  }
  ASSERT_TRUE(hostTest_ChooseMenuItem(kIntegrity));
  EXPECT_EQ(comment, "It only counts");
}

TEST_F(SigningByMenu, CertifiesInvisiblyForWhoeverCameToSign) {
  openFields({});
  // The other button changes from signing to certifying. Then the steps are those of certifying,
  // but without 131, as this document has nothing to warn of.
  hostTest_AnswerByPressing(kNotCertified, {kKDMOther});
  confirm({kExplanation, kAllowedActions});
  hostTest_AnswerByPressing(kVisibility, {"invb"_item, kKDMOK});
  ASSERT_TRUE(hostTest_ChooseMenuItem(kSignDocument));
  EXPECT_EQ(dialogsShown(), "140 136 138 135 ");
  EXPECT_EQ(alerts(), "");
  // The preset level was confirmed. It is the strictest one here, because no empty field waits for
  // a later signature.
  EXPECT_TRUE(has(tree(), "No changes allowed"));
  EXPECT_EQ(validElsewhere(), 1u);
}

TEST_F(SigningByMenu, LeavesAllAsItWasWhereverTheAuthorCancels) {
  openFields({"Empty"}, kScript);
  const std::string bytes = contents(file), shown = tree();
  // The flags tell whether the document counts as changed, which neither the bytes of the file nor
  // the panel would show.
  const u32 flags = hostPDModel_DocGetFlags(document);
  const std::string steps = "136 138 131 135 ";
  // What isn't answered is cancelled; the last question is the alert about dragging.
  for (size_t answered = 0; answered <= 4; ++answered) {
    hostTest_Reset();
    if (answered > 0) confirm({kExplanation});
    if (answered > 1) allowComments();
    if (answered > 2) confirm({kAuthorWarnings});
    if (answered > 3) confirm({kVisibility});
    ASSERT_TRUE(hostTest_ChooseMenuItem(kCertify));
    // Each step takes four characters, and the first unanswered dialog is still shown: after 2
    // answers, 12 characters give "136 138 131 ". With 4 answers the 20 wanted exceed the 16 there
    // are, and substr() returns them all.
    EXPECT_EQ(dialogsShown(), steps.substr(0, 4 * (answered + 1)));
    // Whole division gives 0 for up to three answers and 1 for four, when the alert about dragging
    // is reached.
    EXPECT_EQ(count(alerts(), "alert"), answered / 4);
    EXPECT_FALSE(isToolActive());
    EXPECT_EQ(contents(file), bytes);
    EXPECT_EQ(tree(), shown);
    EXPECT_EQ(hostPDModel_DocGetFlags(document), flags);
  }
  // The file was untouched so far, but objects left over in memory would only come to light by
  // saving.
  hostPDModel_DocSave(document, 1, nullptr, nullptr, nullptr, nullptr);
  for (const char* entry : {"/Legal", "/Lock", "/Perms"}) EXPECT_EQ(count(plainFile(), entry), 0u) << entry;
}

TEST_F(SigningByMenu, ObeysTheLevelAndCommentsThatAFieldDemands) {
  // The fifth bit of the field's flags, 16, makes the listed comments binding instead of mere
  // suggestions.
  constexpr const char* kOnlyTheseComments = "/Ff 16";
  openFields({{"A", std::string("/SV<</MDP<</P 2>>/LegalAttestation[(Harmless)(Needed)]") +
                        kOnlyTheseComments + ">>"}},
             kScript);
  hostTest_AnswerDialog(kAllowedActions, [](IKDMDialog dialog) {
    // The field demands /P 2, so no other level is offered.
    EXPECT_EQ(hostTest_Item(dialog, "mdpl"_item).entries.size(), 1u);
    hostTest_Press(dialog, kKDMOK);
  });
  hostTest_AnswerDialog(kAuthorWarnings, [](IKDMDialog dialog) {
    hostTest_Type(dialog, "atxt"_item, u"My own words");
    hostTest_Press(dialog, kKDMOK);
    // Words that aren't in the list are refused with an alert, and the dialog stays open for
    // another try. Entry 1, counted from 0, is "Needed".
    EXPECT_FALSE(hostTest_HasEnded(dialog));
    hostTest_Choose(dialog, "atxt"_item, 1);
    hostTest_Press(dialog, kKDMOK);
  });
  rightClick("A", kSignField);
  EXPECT_EQ(dialogsShown(), "138 131 ");
  EXPECT_TRUE(has(alerts(), "Not a valid Legal attestation"));
  EXPECT_TRUE(has(tree(), "Only form fill-in, signing and page adding actions are allowed"));
  EXPECT_EQ(count(plainFile(), "/Attestation (Needed)"), 1u);
}

TEST_F(SigningByMenu, CertifiesNoOtherDocumentOnceTheWantedOneIsClosed) {
  openFields({});
  // Taking the window away from the fixture keeps the first document open while openFields() opens
  // a second.
  _t_QVDoc* const other = std::exchange(window, nullptr);
  openFields({});
  confirm({kExplanation, kAllowedActions, kVisibility});
  hostTest_QueueAlert(kYes);
  ASSERT_TRUE(hostTest_ChooseMenuItem(kCertify));
  EXPECT_TRUE(isToolActive());
  close();
  window = other;
  // The tool is still active and the place is now dragged out on the other document, which nobody
  // wanted to certify.
  dragOutPlace();
  EXPECT_EQ(tree(), "");
}

// --- afterwards ---

TEST_F(SigningByMenu, TellsWhatMayChangeADocumentsLook) {
  const auto ask = [] {
    hostTest_Reset();
    EXPECT_TRUE(hostTest_ChooseMenuItem(kIntegrity));
    // The dialogs are read before alerts(), which forgets what it has told.
    const std::string dialogs = dialogsShown();
    return dialogs + alerts();
  };
  openFields({"A"});
  EXPECT_TRUE(has(ask(), "This document does not contain any content that may affect"));
  reopenInBrowser(true);
  EXPECT_EQ(ask(), "142 ") << "she does without the rest of the file";

  openFields({{"A", "/Rect[0 0 0 0]"}}, kScript);
  EXPECT_EQ(ask(), "137 ");
  certifyField("A");
  // The script was known when the author certified, so nothing new has to be compared.
  EXPECT_EQ(ask(), "137 ");
  // Asking alone must not mark the document as changed.
  EXPECT_FALSE(hostPDModel_DocGetFlags(document) & kDocNeedsSave);
  const CosObj action = hostCos_DictGet(hostCos_DocGetRoot(hostPDModel_DocGetCosDoc(document)),
                                        hostCore_AtomFromString("OpenAction"));
  // The action changes from a script to starting a program, a kind that wasn't there at the time
  // of certifying.
  hostCos_DictPut(action, hostCore_AtomFromString("S"),
                  hostCos_NewName(hostCos_ObjGetDoc(action), 0, hostCore_AtomFromString("Launch")));
  EXPECT_EQ(ask(), "143 ") << "the author never heard of that";

  // Takes away the functions of another plug-in that the command depends on.
  hostTest_SetTable("BrisvalePrivHFT", 1, 0);
  EXPECT_TRUE(has(ask(), "The required plugin for this operation is not present."));
}

TEST_F(SigningByMenu, ClearsASignatureOfAnUnknownKindAndTellsTheHandlers) {
  // Static, because the handler's callback is a plain function pointer, and a lambda with captures
  // can't become one.
  static int told = 0;
  _t_VeraneHandlerRec listener;
  listener.uiName = "Listener";
  listener.filterKey = hostCore_AtomFromString("Test.Listener");
  listener.ClearSig = [](_t_PDDoc*, CosObj, CosObj, u16) { ++told; };
  hostVerane_RegisterFilter(0, &listener);
  hostQuenViewUserInterface_PrefSetAtom("Security", "Handlers:Verify", hostCore_AtomFromString("Gone"));
  hostQuenViewUserInterface_PrefSetBool("Security", "Verane:ValidateOnOpen", 0);

  // The question is only about the handler: whichever button is pressed, the signature is cleared
  // and the listener is told exactly once.
  for (const i32 button : {kKDMCancel, kKDMOK}) {
    openFields({{"A", "/V<</Type/Sig/Filter/Else.Where/Contents<00>/ByteRange[0 1 2 3]>>"}});
    hostTest_Reset();
    told = 0;
    hostTest_AnswerByPressing(kOtherHandler, {button});
    rightClick("A", "VERANE:ClearPullRight");
    EXPECT_EQ(dialogsShown(), "133 ");
    EXPECT_EQ(alerts(), "");
    EXPECT_EQ(told, 1);
    EXPECT_EQ(signedOf({"A"}), "");
  }
}

// An invisible field that signing has added would stay behind as a new one, which changes what others signed,
// and which no certification allows.
TEST_F(SigningByMenu, TakesSignaturesBackAsIfTheyHadNeverBeen) {
  // With and without a certification, since both the author's signature and an ordinary one must
  // survive what is taken back later.
  for (const char* arguments : {"oInfo: {mdp: 'default'}", ""}) {
    SCOPED_TRACE(arguments);
    openForm();
    signField("visible", arguments);
    sign(field("invisible"));
    // Without a field, signing adds one of its own. They follow the two prepared fields and are
    // named Signature3 and Signature4.
    sign({});
    sign({});
    const auto isThere = [&](const char* name) {
      return hostQuenForm_DocGetFieldByName(document, name) != nullptr;
    };
    // Not in the order of signing, so that a signature is also taken back while later ones exist.
    // The first signature must be valid after each step, not just at the end.
    for (const char* name : {"Signature3", "invisible", "Signature4"}) {
      ASSERT_TRUE(isThere(name) && isSigned(field(name))) << name;
      hostVerane_ClearSig(document, field(name));
      EXPECT_EQ(verify(field("visible")), kSigValid) << name;
    }
    EXPECT_FALSE(isThere("Signature3") || isThere("Signature4"));
    EXPECT_TRUE(isThere("invisible")) << "the author had prepared it";

    hostPDModel_DocSave(document, 0, nullptr, nullptr, nullptr, nullptr);
    // What holds in memory must also hold when it is read from the saved file.
    open(file);
    EXPECT_EQ(verify(field("visible")), kSigValid);
    close();
    // The next round builds the form anew and shouldn't find the file of this one.
    std::filesystem::remove(file);
  }
}
