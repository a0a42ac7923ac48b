// What the panel shows of real signatures, and how each window's tree follows its document.
#include "plugin/appearance/icon_bundles.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/values/cabinet.h"
#include "plugin/model/document/document.h"
#include "plugin/model/signature/signature.h"
#include "plugin/ui/panel/signature_item.h"
#include "tests/support/at_the_window.h"
#include "tests/support/data_signatures.h"

namespace {

// FormsExtension is the first base, so it is set up before the window fixture and torn down after
// it.
class Panel : protected FormsExtension, public AtTheWindow {
 protected:
  Panel() : AtTheWindow("") {}

  // Builds the cabinet in which a handler reports on one data signature, with the texts under the
  // keys given, and sends it for the script object of that name. Keys that are left out show what
  // the panel does without them.
  void reportData(const char* name, i32 status, i32 identity,
                  std::initializer_list<std::pair<const char*, const char*>> texts = {}) const {
    CQSCab info;
    info.setInt32("status", status);
    info.setInt32("idValidity", identity);
    for (const auto& [key, words] : texts) {
      CQSText text;
      text.set(words);
      info.putText(key, std::move(text));
    }
    reportStatus(document, name, info);
  }
  // The lines that stand for lists and fields.
  static std::string outlineOf(_t_QVDoc* window) {
    // Lists are not indented, fields are by two blanks and details by four or more. The newline in
    // front of a detail goes with it, so the remaining lines stay whole and separate.
    return std::regex_replace(treeOf(window), std::regex("\n    [^\n]*"), "");
  }
  i32 selected() const {
    // There may be no list at all, which counts as nothing selected. Data signatures are kept in a
    // list of their own and are not in this number.
    const CVeraneSignatureList* const signatures = gpMain->GetDoc(document)->GetActiveSigs();
    return signatures ? signatures->Size() : 0;
  }
};

const std::string kUnsignedList = "-! The following signature fields are not signed.\n";
const std::string kSignedList =
    "-! Recipient Signatures\n"
    "  + The following people have digitally counter-signed this document.\n";

}  // namespace

TEST_F(Panel, ShowsAllOfACertifiedDocument) {
  // The empty rectangle makes Hidden an invisible signature, listed without a page. The script in
  // the catalog is what the Trusted Content lines must report.
  openFields({"Author", "Reader", "Empty", {"Hidden", "/Rect[0 0 0 0]"}},
             "/OpenAction<</S/JavaScript/JS(1)>>");
  signField("Author",
            "oInfo: {mdp: 'defaultAndComments', name: 'The Queen', location: 'London'}, cLegalAttest: 'It is "
            "harmless'");
  become({"Zoë Ωmega"});
  signField("Reader", "oInfo: {reason: 'Read it', location: 'Athens'}");
  keepDataSignatures();
  // Set before the file is opened again, so that the panel finds two data signatures in it.
  run("items = [a, b]");
  open(file);
  // Only b is reported on; a keeps "Validity unknown" and has no signer lines. An unknown identity
  // as the status still means a valid digest, so b shows "Valid" there and the doubt under the
  // signer.
  reportData("b", kSigIdentityUnknown, kSigIdentityUnknown,
             {{"name", "Bob"}, {"date", "D:20240305120000Z"}, {"location", "Bonn"}});
  expandAll();
  // After expandAll this one line is closed again, so the expected text covers a closed detail
  // beside open ones.
  PanelTree{panel()}.expand(line("Signature is valid, the document has been updated since signed"), false);
  // Some lines of the panel end in a blank. They are stripped because such blanks could not be
  // seen in the literal below.
  const std::string withoutBlanksAtEnds = std::regex_replace(tree(), std::regex(" \n"), "\n");
  // The claimed name, The Queen, does not appear, since the signature was verified and the
  // certificate's name is shown. Every time reads "then", whatever it is, so the text does not
  // depend on the clock.
  EXPECT_EQ(withoutBlanksAtEnds, R"(-! Author Signature
  + This document is signed by its author.
  + Only commenting, form fill-in, signing and page adding actions are allowed
  -! Signed by Ada Lovelace
    + Signature is valid, the document has been updated since signed
    - Time: then
      + GMT: then
    + Reason: Not Available
    + Location: London
    + Field: Author on page 1
    -! Trusted Content
      + The document contains content that may affect its visual integrity:
      + Document contains JavaScript actions
      + Addition and deletion of comments are allowed in this document
      + Author comment:
      + It is harmless
-! The following signature fields are not signed.
  + Hidden (invisible signature)
  + Empty on page 1
-! Recipient Signatures
  + The following people have digitally counter-signed this document.
  -! Signed by Zoë Ωmega
    - Signature is valid
      + What was signed is as the signer left it.
      + Signed by Zoë Ωmega, certificate issued by Test Authority.
    - Time: then
      + GMT: then
    + Reason: Read it
    + Location: Athens
    + Field: Reader on page 1
    + Document revision: 2 of 2
-! Data Signatures
  + The following data sets are digitally signed.
  -! Data Signature #1
    - Status: Validity unknown
      + Digest Status: Unknown
  -! Signed by Bob
    - Status: Signer's identity unknown
      + Digest Status: Valid
      + Signer Identity Status: Unknown
    + Time: then
    + Reason: Not Available
    + Location: Bonn
)");
}

// Until it is verified a signature has only the name that the file claims.
TEST_F(Panel, NeverShowsAClaimedNameBesideAVerdict) {
  // Off before the file is opened again, so that the signature is still unverified and verify() is
  // what brings the verdict.
  hostQuenViewUserInterface_PrefSetBool("Security", "Verane:ValidateOnOpen", 0);
  openFields({"A"});
  signField("A", "oInfo: {name: 'The Queen'}");
  EXPECT_TRUE(has(tree(), "Signed by Ada Lovelace"));
  open(file);
  // Looks the line up anew by its text each time, because the text changes from the claimed name
  // to the verified one.
  const auto iconOf = [&](const char* text) { return CVeranePanelItem::Of(panel(), line(text))->GetIcon(); };
  EXPECT_EQ(iconOf("Signed by The Queen"), miGetIconBundle6FromName("C_VaildityQuestion_Md_N.png"));
  verify(field("A"));
  EXPECT_EQ(iconOf("Signed by Ada Lovelace"), miGetIconBundle6FromName("C_ValidityCheck_Md_N.png"));
}

TEST_F(Panel, FollowsItsOwnDocumentWhicheverWindowIsActive) {
  openFields({"Other"});
  _t_QVDoc* const other = std::exchange(window, nullptr);
  openFields({"A", "B"});
  // From here on the active window is not the one whose fields change. An update that went by the
  // active window would alter the tree of other, which is compared at the end.
  hostTest_SetActiveDoc(other);

  signField("B");
  EXPECT_EQ(outlineOf(window),
            kUnsignedList + "  + A on page 1\n" + kSignedList + "  -! Signed by Ada Lovelace\n");
  // B was signed first, so Ada's line stays above Grace's although field A stands before B. With
  // both signed, the list of unsigned fields disappears altogether.
  become({"Grace Hopper"});
  signField("A");
  EXPECT_EQ(outlineOf(window), kSignedList + "  -! Signed by Ada Lovelace\n  -! Signed by Grace Hopper\n");
  hostVerane_ClearSig(document, field("B"));
  runScript("this.addField('C', 'signature', 0, [10, 10, 90, 40])");
  EXPECT_EQ(outlineOf(window), kUnsignedList + "  + B on page 1\n  + C on page 1\n" + kSignedList +
                                   "  -! Signed by Grace Hopper\n");
  // Removing A takes the last signature away and its list with it, just as the unsigned list went
  // when it was empty.
  runScript("this.removeField('A'); this.removeField('C')");
  EXPECT_EQ(outlineOf(window), kUnsignedList + "  + B on page 1\n");
  EXPECT_EQ(treeOf(other), kUnsignedList + "  + Other on page 1\n");
}

TEST_F(Panel, PutsAClearedCertificationAmongTheUnsignedFields) {
  openFields({"A", "B"});
  certifyField("A");
  // A heading is no signature: nothing is selected for the commands and delete is refused, yet
  // properties can be asked of it.
  select("Author Signature");
  EXPECT_EQ(selected(), 0);
  EXPECT_FALSE(hostTest_PanelDo(panel(), nullptr, "delete"));
  EXPECT_TRUE(hostTest_PanelDo(panel(), nullptr, "properties"));
  EXPECT_TRUE(has(alerts(), "Signature properties"));

  // This adds to the selection. Heading and signature are now two selected items, of which one is
  // a signature, and properties needs exactly one item.
  select("Signed by Ada Lovelace");
  EXPECT_EQ(selected(), 1);
  EXPECT_FALSE(hostTest_PanelDo(panel(), nullptr, "properties")) << "of two items";
  ASSERT_TRUE(chooseInPanel("VERANE:ClearPullRight"));
  // The cleared field is put at the end, behind B, and not back at its place in the document.
  EXPECT_EQ(tree(), kUnsignedList + "  + B on page 1\n  + A on page 1\n");
  EXPECT_EQ(selected(), 0);
}

TEST_F(Panel, DeletesSelectedFieldsThatMayBeDeleted) {
  // Flag 1 is the read-only bit of a form field, so Fixed may not be deleted although it is
  // unsigned.
  openFields({"A", "B", "C", {"Fixed", "/Ff 1"}, "Signed"});
  signField("Signed");
  // The log is reset for each press, so alerts() holds only what this press asked. The result is
  // false both when deleting is refused and when the answer is no.
  const auto press = [&](i32 answer) {
    hostTest_Reset();
    hostTest_QueueAlert(answer);
    return hostTest_PanelDo(panel(), nullptr, "delete");
  };
  select("A on page 1");
  // A stays selected throughout. One item that may not be deleted stops the whole command, before
  // any question is asked, and A is kept too.
  for (const char* other : {"Fixed on page 1", "Signed by Ada Lovelace", "Recipient Signatures"}) {
    select(other);
    EXPECT_FALSE(press(kYes)) << other;
    EXPECT_EQ(alerts(), "");
    select(other, false);
  }
  EXPECT_FALSE(press(kNo));
  EXPECT_TRUE(has(alerts(), "delete this signature field?"));
  EXPECT_NE(field("A"), CosObj());

  select("B on page 1");
  EXPECT_TRUE(press(kYes));
  EXPECT_TRUE(has(alerts(), "delete these signature fields?"));
  EXPECT_EQ(field("A"), CosObj());
  EXPECT_EQ(field("B"), CosObj());
  // Deletes through the line's own Delete, without C being selected.
  CVeranePanelItem::Of(panel(), line("C on page 1"))->Delete();
  EXPECT_EQ(outlineOf(window),
            kUnsignedList + "  + Fixed on page 1\n" + kSignedList + "  -! Signed by Ada Lovelace\n");
}

TEST_F(Panel, KeepsWhatItHighlightsSelected) {
  constexpr const char *kHighlighted = "-*! Signed by Ada Lovelace", *kValidate = "VERANE:ValidSigPullRight";
  openFields({"Other"});
  signField("Other");
  select("Signed by Ada Lovelace");
  _t_QVDoc* const other = std::exchange(window, nullptr);
  openFields({"A", "B"});
  signField("A");
  select("Signed by Ada Lovelace");

  // A menu on the page takes over the selection of the document, but the line in the panel stays
  // highlighted.
  rightClick("B", nullptr);
  EXPECT_TRUE(has(tree(), kHighlighted));
  select("B on page 1");
  // Selecting B counts the highlighted line again, so the result is 2 and not 1.
  EXPECT_EQ(selected(), 2);
  rightClick("B", nullptr);
  EXPECT_TRUE(chooseInPanel(kValidate));
  // The line in the other window was selected long before and is still highlighted. The menu
  // command has to find that signature once its document is active.
  hostTest_SetActiveDoc(other);
  EXPECT_TRUE(has(treeOf(other), kHighlighted));
  EXPECT_TRUE(hostTest_ChooseMenuItem(kValidate));
  hostQuenView_DocClose(other, 1);
}

// Whichever comes first after a menu on the page has taken the selection.
TEST_F(Panel, SelectsAllThatItHighlights) {
  keepDataSignatures();
  openFields({"A", "B", "C"});
  certifyField("A");
  become({"Grace Hopper"});
  signField("B");
  const char* const lines[] = {"Signed by Ada Lovelace", "C on page 1", "Signed by Grace Hopper",
                               "Data Signature #1"};
  for (const char* last : lines) {
    // Selects all lines but the last one and takes that one out if it was selected in the pass
    // before. Comparing pointers is enough, as both come from the same array.
    for (const char* line : lines) select(line, line != last);
    rightClick("C", nullptr);
    EXPECT_EQ(selected(), 0);
    select(last);
    // Three of the four lines are signature fields, signed or not; the fourth is the data
    // signature and is counted separately. The sums must not depend on which line was clicked
    // last.
    EXPECT_EQ(selected(), 3) << last;
    EXPECT_EQ(gpMain->GetDoc(document)->GetActiveDataSigs()->size(), 1u) << last;
  }
}

TEST_F(Panel, NamesThePagesAsTheyAreNow) {
  openFields({"A", "B"});
  signField("B");
  for (const char* now : {"1", "2", "3"}) {
    EXPECT_TRUE(has(tree(), std::string("  + A on page ") + now));
    EXPECT_TRUE(has(tree(), std::string("Field: B on page ") + now));
    // The new page goes in front of the first one, so the field moves from page 1 to 2 and then to
    // 3. Its sides are 400 points in 16.16 fixed point, and the page that is handed back has to be
    // released.
    hostPDModel_PageRelease(hostPDModel_DocCreatePage(document, -1, {0, 400 << 16, 400 << 16, 0}));
  }
}

TEST_F(Panel, GoesToAFieldOnADoubleClick) {
  openFields({"A"});
  EXPECT_TRUE(hostTest_PanelDo(panel(), line("A on page 1"), "activate"));
  EXPECT_TRUE(has(logged(), "hostQuenView_PageViewFocusAnnot"));
}

TEST_F(Panel, LeavesNothingBehindThatPointsToADocument) {
  keepDataSignatures();
  // The document leaves once by closing its window and once by being dropped from the cache while
  // the window stays open. Either way the tree and the selection must be gone.
  for (const bool closes : {true, false}) {
    openFields({"A", "B", "C"});
    certifyField("A");
    become({"Grace Hopper"});
    signField("B");
    // Back to the first signer, so that the second pass certifies as Ada Lovelace again.
    become({});
    for (const char* text :
         {"Signed by Ada Lovelace", "Signed by Grace Hopper", "C on page 1", "Data Signature #2"})
      select(text);
    // Two signatures and the unsigned C; the selected data signature is not included.
    EXPECT_EQ(selected(), 3);
    if (closes) close();
    if (!closes) gpMain->RemoveDocFromCache(document);
    EXPECT_EQ(tree(), "");
    EXPECT_EQ(hostTest_MenuItemState("VERANE:ValidSigPullRight"), 1);
  }
}

TEST_F(Panel, MayGoWhileTheFieldsOfItsDocumentAreRead) {
  openFields({"A"});
  close();
  // Has to ask for the active window, because the call that opens the document has not returned
  // yet and no variable holds it. The plus sign turns the lambda, which captures nothing, into the
  // plain function pointer for the host.
  const auto closeWindow = [](FormsEventRecord*) { hostQuenView_DocClose(hostQuenView_GetActiveDoc(), 1); };
  hostQuenForm_RegisterFieldEvent(kFieldAdded, +closeWindow, nullptr, nullptr);
  hostTest_OpenDoc(file.c_str());
  EXPECT_FALSE(hostQuenView_GetActiveDoc());
}

TEST_F(Panel, StaysEmptyUntilTheFileIsThereAndFetchesItOnlyIfThatIsWanted) {
  constexpr i32 kDownloadWithoutAsking = 64;
  openFields({"A"});
  for (const bool mayFetch : {false, true}) {
    // Set before the file is opened again. Without permission the tree stays empty even after the
    // delivery.
    hostQuenView_SetPref(kDownloadWithoutAsking, mayFetch);
    reopenInBrowser(true);
    EXPECT_EQ(tree(), "");
    hostTest_Deliver(window, 1, 1);
    EXPECT_EQ(tree(), mayFetch ? kUnsignedList + "  + A on page 1\n" : "");
  }
}

TEST_F(Panel, FollowsWhatIsReportedOfDataSignatures) {
  keepDataSignatures();
  openFields({});
  // The numbers 77 and -2 are no known status. They end up as unknown like any doubtful signature,
  // and must not be used to pick a text out of range.
  const struct {
    i32 status, identity;
    const char *overall, *digest, *signer;
  } cases[] = {{kSigBlank, kSigBlank, "Signature is unsigned", "Unknown", "Unknown"},
               {kSigInvalid, kSigInvalid, "Signature invalid", "Invalid", "Invalid"},
               {kSigValid, kSigValid, "Signature is valid", "Valid", "Valid"},
               {77, 77, "Validity unknown", "Unknown", "Unknown"},
               {-2, -2, "Validity unknown", "Unknown", "Unknown"}};
  for (const auto& each : cases) {
    // A date that cannot be read is treated like a missing one and gives "Not Available".
    reportData("a", each.status, each.identity, {{"date", "no date"}});
    expandAll();
    EXPECT_TRUE(has(tree(), std::string("#1\n    - Status: ") + each.overall + "\n      + Digest Status: " +
                                each.digest + " \n      + Signer Identity Status: " + each.signer +
                                " \n    + Time: Not Available\n    + Reason: Not Available\n  -! Data"));
  }

  // c is selected as the third. When a and b are reported as removed it becomes number 1, and the
  // asterisk shows that it is still selected under its new number.
  select("Data Signature #3");
  run("items = [c]");
  for (const char* name : {"a", "b"}) report(document, kRemoved, object(name), nullptr);
  EXPECT_TRUE(has(tree(), "signed. \n  -*! Data Signature #1\n"));
  EXPECT_TRUE(hostTest_PanelDo(panel(), nullptr, "properties"));
  EXPECT_EQ(asked, "show 0 ");
  EXPECT_FALSE(hostTest_PanelDo(panel(), nullptr, "delete"));

  runScript("this.addField('A', 'signature', 0, [0, 0, 0, 0])");
  signField("A");
  // The recipients' list is made after the data signatures were shown, but goes above them.
  EXPECT_TRUE(
      outlineOf(window).starts_with(kSignedList + "  -! Signed by Ada Lovelace\n-! Data Signatures\n"));
  // The script's list still contains c, so it is the report alone that takes the line away, and
  // the empty list with it.
  report(document, kRemoved, object("c"), nullptr);
  EXPECT_FALSE(has(tree(), "Data"));
}
