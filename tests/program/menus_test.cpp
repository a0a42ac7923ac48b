// The menus of the loaded plug-in, and those of their commands that need no dialog.
#include <map>

#include "host/api/coretool.h"
#include "host/api/extra.h"
#include "host/test/dialog_driver.h"
#include "host/viewer/comparison.h"
#include "tests/support/at_the_window.h"
#include "tests/support/data_signatures.h"

namespace {

class Menus : public AtTheWindow {
 protected:
  // Ada has signed A, Grace B, and C is empty; Ada sits at the window.
  void openSignedTwice() {
    openFields({"A", "B", "C"});
    signField("A");
    become({"Grace Hopper"});
    signField("B");
    become({});
    alerts();
  }

  // It has the name of the one in the menu bar, so it is only found by opening it.
  _t_QVMenu* pageMenu() {
    static _t_QVMenu* shown = nullptr;
    hostTest_Replace(hostQuenView_PageViewDoPopupMenu,
                     [](_t_QVPageView*, _t_QVMenu* menu, i32, i32, HostBool, i32) -> _t_QVMenuItem* {
                       shown = menu;
                       return nullptr;
                     });
    openFields({"A"});
    rightClick("A", nullptr);
    close();
    hostTest_Replace(hostQuenView_PageViewDoPopupMenu, nullptr);
    hostTest_Reset();
    return shown;
  }
  // The plug-in keeps these as long as it runs.
  static _t_QVMenu* named(const char* name) {
    _t_QVMenu* const menu = hostQuenViewUserInterface_MenuAcquireByName(name);
    hostQuenView_MenuRelease(menu);
    return menu;
  }
  static _t_QVMenu* taskMenu() {
    hostQSExtra_CabDestroy(hostTest_CommandProps(hostCore_AtomFromString("SignTask"), nullptr));
    return named("VERANE:VeraneSignTask");
  }
  static std::string titlesOf(_t_QVMenu* menu) {
    std::string titles;
    for (const ListedMenuItem& item : hostTest_ListMenu(menu))
      titles += (titles.empty() ? "" : "|") + item.title;
    return titles;
  }
};

class MenusOfData : protected FormsExtension, public Menus {};

}  // namespace

TEST_F(Menus, StandWherePeopleLookForThem) {
  const std::string signField = "Sig&n Signature Field...|", goTo = "&Go To Signature Field|";
  const std::string versions =
      "-|View Signed Ve&rsion|Compare Signed Version to C&urrent Version|-|&Properties...|&Legal Notice...";
  const std::string forField =
      "-|&Clear Signature Field|&Delete Signature Field|&Validate Signature|" + versions;
  const std::string forDocument =
      "-|&Validate Signature|Validate &All Signatures in Document|-|Create a &Blank Signature Field|"
      "&Clear Signature Field|Cl&ear All Signature Fields|&Delete Signature Field|" +
      versions + "|-|Document &Integrity Properties";

  EXPECT_EQ(titlesOf(named("File")), "Save as Certified Doc&ument...|Revert");
  EXPECT_EQ(titlesOf(named("Document")), "Compare Doc&uments...|-|&Digital Signatures|-");
  EXPECT_EQ(titlesOf(named("VERANE:DigitalSignatures")), "&Sign this Document...|" + forDocument);
  EXPECT_EQ(titlesOf(named("VERANE:SignaturesPanel")), signField + goTo + forDocument);
  EXPECT_EQ(titlesOf(named("VERANE:DigitalSignaturesPanelContext")), signField + goTo + forField);
  EXPECT_EQ(titlesOf(named("VERANE:DigitalSignaturesPanelDataSigContext")), "&Validate Signature");
  EXPECT_EQ(titlesOf(pageMenu()), signField + forField);
  EXPECT_EQ(titlesOf(taskMenu()),
            "&Sign this Document...|Validate &All Signatures in Document|-|Create a &Blank Signature Field|-|"
            "&How To...Sign");
}

TEST_F(Menus, OfferWhatCanBeDoneNow) {
  // One column each below.
  const char* const commands[] = {"CompareDocuments",      "SaveAndAuthenticate",
                                  "PlaceSigPullRight",     "SignSigPullRight",
                                  "SignUITaskCreateField", "GoToSignatureField",
                                  "ValidSigPullRight",     "ValidateAll",
                                  "ClearPullRight",        "ClearAll",
                                  "DeletePullRight",       "RollbackPullRight",
                                  "DifferencePullRight",   "PropertiesPullRight",
                                  "DisclaimerPullRight",   "ShowBrisvaleWarning",
                                  "VeraneDataSigValidate", "SignUITaskHowTo"};
  _t_QVMenu* const menus[] = {pageMenu(),
                              taskMenu(),
                              named("File"),
                              named("Document"),
                              named("VERANE:DigitalSignatures"),
                              named("VERANE:SignaturesPanel"),
                              named("VERANE:DigitalSignaturesPanelContext"),
                              named("VERANE:DigitalSignaturesPanelDataSigContext")};
  // "+" enabled, "-" disabled, "." hidden; "?" when two menus disagree.
  const auto differences = [&](std::string_view expected) {
    std::map<std::string, char> seen;
    for (_t_QVMenu* menu : menus) {
      for (const ListedMenuItem& item : hostTest_ListMenu(menu)) {
        const char state = ".-.+????"[item.state];
        if (seen.try_emplace(item.name, state).first->second != state) seen[item.name] = '?';
      }
    }
    std::string found;
    for (size_t i = 0; i < std::size(commands); ++i)
      if (const char state = seen.at(std::string("VERANE:") + commands[i]); state != expected[i])
        found += std::string(commands[i]) + " is " + state + ", not " + expected[i] + "\n";
    return found;
  };
  const auto takeTool = [](const char* name) {
    hostQuenView_SetActiveTool(hostQuenView_GetToolByName(hostCore_AtomFromString(name)), 1);
  };
  const char *ada = "Signed by Ada Lovelace", *grace = "Signed by Grace Hopper";

  // clang-format off
  const struct {
    const char* situation;
    const char* expected;
    std::function<void()> comeThere;
  } rows[] = {
      {"no document",                 "+-------..----.--+", [] {}},
      {"unsigned",                    "+++-+---..----.+-+", [&] { openFields({"A", {"Fixed", "/Ff 1"}}); }},
      {"an empty field selected",     "++++++--..+---.+-+", [&] { select("A on page 1"); }},
      {"the tool active",             "+---++--..+---.+-+", [&] { takeTool("VeraneTool"); }},
      {"two empty fields selected",   "+++-+---..+---.+-+", [&] { takeTool("Hand"), select("Fixed on page 1"); }},
      {"a read-only field selected",  "+++-++--..----.+-+", [&] { select("A on page 1", false); }},
      {"signed",                      "+-+-+--+.+----.+-+", [&] { openSignedTwice(); }},
      {"a signature selected",        "+-+-++++++-+++.+-+", [&] { select(ada); }},
      {"two signatures selected",     "+-+-+-++++----.+-+", [&] { select(grace); }},
      {"a signature, in a browser",   "+-+-.+++++---+.+-+", [&] { reopenInBrowser(), verify(field("A")), select(ada); }},
      {"an empty field, in a browser","+-++.+-+.+----.+-+", [&] { select(ada, false), select("C on page 1"); }},
      {"certified",                   "+-+-+--+.+----.+-+", [&] { openFields({"A", "B"}), certifyField("A"); }},
      {"the author selected",         "+-+-++++++-+++++-+", [&] { select(ada); }},
  };
  // clang-format on
  for (const auto& row : rows) {
    row.comeThere();
    EXPECT_EQ(differences(row.expected), "") << row.situation;
  }
}

TEST_F(Menus, ClearAllLeavesAnotherSignersReadOnlyFieldAndSaysSo) {
  openSignedTwice();
  signField("C");
  const auto setReadOnly = [&](const char* name, bool isOn) {
    hostQuenForm_FieldSetFlags(hostQuenForm_DocGetFieldByName(document, name), 1, isOn);
  };
  for (const char* name : {"B", "C"}) setReadOnly(name, true);
  for (const char* name : {"A", "B", "C"}) verify(field(name));

  hostTest_QueueAlert(kNo);
  ASSERT_TRUE(hostTest_ChooseMenuItem("VERANE:ClearAll"));
  EXPECT_TRUE(has(alerts(), "Are you sure you want to clear all"));
  EXPECT_EQ(signedOf({"A", "B", "C"}), "ABC");

  hostTest_QueueAlert(kYes);
  ASSERT_TRUE(hostTest_ChooseMenuItem("VERANE:ClearAll"));
  EXPECT_EQ(signedOf({"A", "B", "C"}), "B") << "C is her own";
  const std::string told = alerts();
  EXPECT_TRUE(has(told, "This signature could not be cleared."));
  EXPECT_FALSE(has(told, "Finished"));

  setReadOnly("B", false);
  hostTest_RefusePermission(document, 8, 12);
  hostTest_QueueAlert(kYes);
  ASSERT_TRUE(hostTest_ChooseMenuItem("VERANE:ClearAll"));
  EXPECT_EQ(signedOf({"B"}), "B");
}

TEST_F(Menus, SayWhetherTheyCameToTheEnd) {
  const struct {
    const char *item, *said, *stillSigned;
    bool cancels;
  } cases[] = {{"VERANE:ValidateAll", "Finished validating all signatures.", "AB", false},
               {"VERANE:ValidateAll", "Validate all signatures cancelled.", "AB", true},
               {"VERANE:ClearAll", "Clear all signatures cancelled.", "AB", true},
               {"VERANE:ClearAll", "Finished clearing all signature fields.", "", false}};
  openSignedTwice();
  for (const auto& each : cases) {
    if (each.cancels) hostTest_CancelAfter(0);
    hostTest_QueueAlert(kYes);
    ASSERT_TRUE(hostTest_ChooseMenuItem(each.item));
    EXPECT_TRUE(has(alerts(), each.said));
    EXPECT_EQ(signedOf({"A", "B"}), each.stillSigned);
  }
}

TEST_F(Menus, ReportEveryFailureAndDontSayFinished) {
  const std::string unknown = "/V<</Type/Sig/Filter/Else.Where/Contents<00>/ByteRange[0 1 2 3]>>";
  hostQuenViewUserInterface_PrefSetBool("Security", "Verane:ValidateOnOpen", 0);
  hostQuenViewUserInterface_PrefSetAtom("Security", "Handlers:Verify", hostCore_AtomFromString("Gone"));
  openFields({{"A", unknown},
              {"B", "/V<</Type/Sig/Filter/Kelvo.TRKLite/Name(Bob)/Contents<00>/ByteRange[0 1 2 9]>>"}});
  hostTest_QueueAlert(kYes);
  ASSERT_TRUE(hostTest_ChooseMenuItem("VERANE:ValidateAll"));
  const std::string told = alerts();
  EXPECT_TRUE(has(told, "alert 1: "));
  EXPECT_FALSE(has(told, "Finished"));

  select("Signed by Unknown");
  EXPECT_TRUE(hostTest_PanelDo(panel(), nullptr, "properties"));
  EXPECT_TRUE(has(alerts(), "The handler for this signature could not be found."));

  openSignedTwice();
  for (const char* text : {"Signed by Ada Lovelace", "Signed by Grace Hopper"}) select(text);
  hostTest_Replace(hostQuenForm_FieldSetValue, [](CPDField*, CosObj) -> HostBool {
    throw HostError{kErrGeneral, "stuck"};
  });
  ASSERT_TRUE(hostTest_ChooseMenuItem("VERANE:ClearPullRight"));
  EXPECT_TRUE(std::regex_search(alerts(), std::regex("could not be cleared[^]*could not be cleared")));
}

TEST_F(Menus, CompareASignedVersionWithTheCurrentOne) {
  openSignedTwice();
  rightClick("B", "VERANE:DifferencePullRight");
  EXPECT_TRUE(has(alerts(), "covers the entire document"));
  EXPECT_FALSE(host::lastComparison());

  const auto differences = [&](const char* field) {
    rightClick(field, "VERANE:DifferencePullRight");
    EXPECT_EQ(alerts(), "");
    const host::ComparisonResult result = std::exchange(host::lastComparison(), {}).value();
    EXPECT_TRUE(hostQuenView_DocClose(hostQuenView_DocFromPDDoc(result.document), 1));
    return result.lines;
  };
  EXPECT_EQ(differences("A"), std::vector<std::string>{"  1 page(s) differ"});
  runScript("this.addAnnot({type: 'Text', page: 0, point: [300, 300]})");
  EXPECT_EQ(differences("B"), std::vector<std::string>{"  1 page(s) differ"}) << "though it isn't saved";
}

TEST_F(Menus, CompareTheRevisionsThatAreChosen) {
  openSignedTwice();
  const auto differences = [&](i32 older, i32 newer) {
    hostTest_AnswerDialog(130, [&](IKDMDialog dialog) {
      for (const i32 list : {"DocA"_item, "DocB"_item}) EXPECT_TRUE(hostTest_Choose(dialog, list, 0));
      EXPECT_TRUE(hostTest_Choose(dialog, "VerA"_item, older) && hostTest_Choose(dialog, "RevB"_item, newer));
      EXPECT_TRUE(hostTest_Item(dialog, "VerA"_item).entries.at(0).starts_with("A, Signed by Ada Lovelace"));
      EXPECT_TRUE(has(hostTest_Item(dialog, "RevB"_item).entries.back(), "Current Version"));
      EXPECT_EQ(hostTest_Misfits(dialog), std::vector<std::string>{});
      hostTest_Press(dialog, kKDMOK);
    });
    EXPECT_TRUE(hostTest_ChooseMenuItem("VERANE:CompareDocuments"));
    hostTest_Idle(1);
    EXPECT_EQ(alerts(), "");
    const host::ComparisonResult result = std::exchange(host::lastComparison(), {}).value();
    EXPECT_TRUE(hostQuenView_DocClose(hostQuenView_DocFromPDDoc(result.document), 1));
    return result.lines;
  };
  EXPECT_EQ(differences(0, 1), std::vector<std::string>{"  1 page(s) differ"});
  hostPDModel_PageRelease(hostPDModel_DocCreatePage(document, 0, {0, 99 << 16, 99 << 16, 0}));
  hostPDModel_DocSave(document, 0, nullptr, nullptr, nullptr, nullptr);
  EXPECT_EQ(differences(1, 2), std::vector<std::string>{"  1 page(s) added"});
  EXPECT_EQ(differences(2, 1), std::vector<std::string>{"  1 page(s) deleted"});
}

TEST_F(Menus, ValidateClearAndDeleteWhatIsSelected) {
  hostQuenViewUserInterface_PrefSetBool("Security", "Verane:ValidateOnOpen", 0);
  openSignedTwice();
  open(file);
  const auto status = [&](const char* name) {
    return std::stoi(runScript(std::string("this.getField('") + name + "').signatureInfo().status"));
  };
  rightClick("B", "VERANE:ValidSigPullRight");
  EXPECT_EQ(status("A"), kSigNotValidated);
  EXPECT_EQ(status("B"), kSigValid);
  for (const char* text : {"Signed by Ada Lovelace", "Signed by Grace Hopper", "C on page 1"}) select(text);
  ASSERT_TRUE(hostTest_ChooseMenuItem("VERANE:ValidSigPullRight"));
  EXPECT_EQ(status("A"), kSigValid);

  ASSERT_TRUE(hostTest_ChooseMenuItem("VERANE:DeletePullRight"));
  EXPECT_EQ(field("C"), CosObj());
  EXPECT_EQ(signedOf({"A", "B"}), "AB") << "only empty fields are deleted";
  ASSERT_TRUE(chooseInPanel("VERANE:ClearPullRight"));
  EXPECT_EQ(signedOf({"A", "B"}), "");
  rightClick("A", "VERANE:DeletePullRight");
  EXPECT_EQ(tree(), "-! The following signature fields are not signed.\n  + B on page 1\n");
  EXPECT_EQ(alerts(), "");
}

TEST_F(Menus, DeleteNoOtherFieldThanTheChosenOne) {
  const struct {
    Field first, second;
    bool isRefused;
  } cases[] = {
      {"A", "A", true},
      {"\xC3\xA9", "\xE9", false},  // the bytes of one are the other's name in UTF-8
      {"\xE9", "\xC3\xA9", true},
      {"A", {"B", "/Parent 4 0 R"}, false},
  };
  for (const auto& [first, second, isRefused] : cases) {
    SCOPED_TRACE(first.name + second.name);
    openFields({first, second});
    const auto objectAt = [&](u32 number) {
      return hostCoreTool_CosDocGetObjByID(hostPDModel_DocGetCosDoc(document), number);
    };
    sign(objectAt(4));
    const CosObj signedField = objectAt(4), empty = objectAt(5);
    alerts();
    QVRect place;
    hostQuenView_PageViewGetAnnotRect(view(), empty, &place);
    hostTest_QueueMenuChoice("VERANE:DeletePullRight");
    hostTest_RightClick(view(), place.left + 1, place.top + 1);
    EXPECT_TRUE(hostQuenForm_FieldFromCosObj(signedField) && isSigned(signedField));
    EXPECT_EQ(hostQuenForm_FieldFromCosObj(empty) != nullptr, isRefused);
    EXPECT_EQ(bool(has(alerts(), "This signature could not be deleted.")), isRefused);
    close();
  }
}

TEST_F(Menus, OpenTheSignedVersionOrSayWhyNot) {
  openSignedTwice();
  rightClick("B", "VERANE:RollbackPullRight");
  EXPECT_TRUE(has(alerts(), "The selected signature covers the entire document."));
  EXPECT_EQ(hostQuenView_GetActiveDoc(), window);

  rightClick("A", "VERANE:RollbackPullRight");
  _t_QVDoc* const version = hostQuenView_GetActiveDoc();
  ASSERT_NE(version, window);
  EXPECT_TRUE(has(treeOf(version), "  + B on page 1\n"));
  EXPECT_TRUE(has(treeOf(version), "Signed by Ada Lovelace"));
  EXPECT_EQ(alerts(), "");
  hostQuenView_DocClose(version, 1);

  hostTest_Replace(hostQuenView_DocOpenFromPDDocWithParams,
                   [](_t_PDDoc*, const _t_QSTextRec*, const _t_QVDocOpenParams*) -> _t_QVDoc* {
                     throw HostError{kErrGeneral, "no window"};
                   });
  rightClick("A", "VERANE:RollbackPullRight");
  EXPECT_TRUE(has(alerts(), "alert 1: "));
}

TEST_F(Menus, HaveTheHandlerShowWhatItKnows) {
  openFields({"A"}, "/OpenAction<</S/JavaScript/JS(1)>>");
  certifyField("A");
  rightClick("A", "VERANE:PropertiesPullRight");
  EXPECT_TRUE(has(alerts(), "Signed by Ada Lovelace, certificate issued by Test Authority."));
  rightClick("A", "VERANE:DisclaimerPullRight");
  EXPECT_TRUE(has(alerts(), "JavaScript"));
}

TEST_F(Menus, ShowTheWay) {
  openFields({"A"});
  select("A on page 1");
  ASSERT_TRUE(chooseInPanel("VERANE:GoToSignatureField"));
  EXPECT_TRUE(has(logged(), "hostQuenView_PageViewFocusAnnot"));
  EXPECT_TRUE(has(alerts(), "Click on the field with the Hand tool"));
  hostTest_RefusePermission(document, 8, 12);
  ASSERT_TRUE(chooseInPanel("VERANE:GoToSignatureField", "optionsMenu"));
  EXPECT_TRUE(has(alerts(), "with a dotted line. [ ]"));

  ASSERT_TRUE(hostTest_ChooseMenuItem("VERANE:SignUITaskCreateField"));
  EXPECT_EQ(hostQuenView_GetActiveTool(), hostQuenView_GetToolByName(hostCore_AtomFromString("Sig")));
  EXPECT_TRUE(has(alerts(), "The signature field creation tool has been selected"));
}

TEST_F(Menus, HaveAButtonOnTheTaskBar) {
  EXPECT_TRUE(std::regex_search(
      logged(), std::regex(R"(RegisterHowToPanel "SignTask" "Sign.html" icon .* "&Sign" 1 0 600)")));
  EXPECT_TRUE(has(logged(), R"(HowToPanelSetExtraText "Sign.html" "Automatically show this panel")"));
  _t_QSCabinet* const button = hostTest_CommandProps(hostCore_AtomFromString("SignTask"), nullptr);
  EXPECT_EQ(hostQSExtra_CabGetUns32(button, "Task:ButtonOrder", 0), 500u);
  EXPECT_TRUE(hostQSExtra_CabGetBool(button, "ToolButton:External", 0));
  hostQSExtra_CabDestroy(button);

  openFields({});
  hostTest_QueueMenuChoice("VERANE:SignUITaskHowTo");
  ASSERT_TRUE(hostQuenView_PageViewDoPopupMenu(view(), taskMenu(), 0, 0, 1, 0));
  EXPECT_TRUE(has(logged(), R"(ShowHowToPanel "form1.pdf" "SignTask")"));
}

TEST_F(MenusOfData, ValidateDataSignaturesUnlessAFieldIsSelectedToo) {
  keepDataSignatures();
  openFields({"A"});
  select("A on page 1");
  for (const char* text : {"Data Signature #3", "Data Signature #1"}) select(text);
  EXPECT_FALSE(chooseInPanel("VERANE:VeraneDataSigValidate"));
  select("A on page 1", false);
  EXPECT_TRUE(chooseInPanel("VERANE:VeraneDataSigValidate"));
  EXPECT_EQ(asked, "verify 2 verify 0 ");
}
