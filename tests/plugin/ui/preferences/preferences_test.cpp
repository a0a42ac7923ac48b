// The plug-in's page in the host's preferences, and the dialogs behind it.
#include "host/api/keyward.h"
#include "plugin/ui/preferences/single_page_dialog.h"
#include "plugin/ui/preferences/url_parts.h"
#include "tests/plugin/ui/dialogs/fixture.h"

namespace {

constexpr i32 kTabs = "Tabs"_item, kAppearances = "clst"_item;

class PreferencePages : public AnsweredDialogs {
 protected:
  using Acts = std::function<void(IKDMDialog)>;

  // Runs the preferences with this page. The layout is checked as the page comes up, before the
  // test changes anything, and ok tells whether it is closed with OK or Cancel.
  static void onPage(bool ok, const Acts& act) {
    const auto look = [&](IKDMDialog dialog) {
      expectSoundLayout(dialog);
      act(dialog);
    };
    EXPECT_TRUE(hostTest_RunPrefs(VERANE_K, look, ok));
  }
  // The answer for dialog 147 must be registered before the button on the page opens it. The page
  // itself is cancelled each time, so whatever is stored afterwards came from the advanced
  // dialog's own OK.
  void advanced(i32 button, const Acts& act = nullptr) {
    answer(147, button, act);
    onPage(false, [](IKDMDialog page) { hostTest_Press(page, "advB"_item); });
  }
  static void press(IKDMDialog dialog, std::initializer_list<i32> items) {
    for (i32 item : items) EXPECT_TRUE(hostTest_Press(dialog, item));
  }
  // Something else in every item of both tabs, as far as it can be changed.
  static void changeEverything(IKDMDialog dialog) {
    // The buttons come first because the list ahdP is disabled until ahr2 is chosen. The presses
    // are not checked, since a locked item may refuse them.
    for (i32 item : {"ahr2"_item, "revC"_item, "sign"_item, "icon"_item}) hostTest_Press(dialog, item);
    hostTest_Choose(dialog, "ahdP"_item, 1);
    hostTest_PickTab(dialog, kTabs, 1);
    expectSoundLayout(dialog);
    hostTest_Choose(dialog, "Hdlr"_item, 1);
    hostTest_Press(dialog, "embd"_item);
  }

  static const CVeranePrefs& prefs() { return *gpMain->GetPrefs(); }
  // The advanced keys; "-" for one that isn't there.
  static std::string stored() {
    std::string values;
    for (const char* key : {"Handlers:Verify", "Handlers:PrivKey"}) {
      const Atom handler = prefs().getAtom(key, kNoAtom);
      values += std::string(handler == kNoAtom ? "-" : hostCore_AtomGetString(handler)) + " ";
    }
    const char* always = "Handlers:VerifyUseAlways";
    // Asks with both defaults: true for the default false means that true is stored. If only the
    // default true gives true, the key is absent, and if neither does, false is stored.
    values += prefs().getBool(always, false) ? "always" : prefs().getBool(always, true) ? "-" : "missing";
    for (const char* key : {"QSPKI:QSPKI:Verify:ReqRevCheck", "TRKHandler:SigVerificationTime",
                            "Keyward:DisplayValidIcon", "QSPKI:QSPKI:Sign:ReqRevCheck"})
      values += " " + (prefs().getInt32(key, -1) < 0 ? "-" : std::to_string(prefs().getInt32(key, -1)));
    return values;
  }
  static void offerAppearances() {
    hostTest_SetTable(kKeywardTable.name, 1, 1);
    // The pointer is fetched again after the table was registered, because the functions are
    // called through it.
    gKeywardHFT = hostCore_GetFunctionTable(hostCore_AtomFromString(kKeywardTable.name), 1);
  }
  static std::string enabledButtons(IKDMDialog page) {
    std::string names;
    for (const char* name : {"newb", "edit", "copb", "delb"})
      if (hostTest_Item(page, itemIDOf(name)).isEnabled) names += std::string(name) + " ";
    return names;
  }
};

TEST_F(PreferencePages, StoreAndCommitOnlyForOK) {
  offerAppearances();
  // Cancel comes first. The list is empty again in the second pass, so the appearance made in the
  // first was really taken back.
  for (const bool ok : {false, true}) {
    onPage(ok, [](IKDMDialog page) {
      EXPECT_EQ(hostTest_Item(page, kAppearances).entries, ShownTexts{});
      hostTest_QueueAnswer("Plain");
      press(page, {"aVld"_item, "newb"_item});
    });
    // Absent reads as true here. After Cancel the key is still absent, and after OK the false set
    // by the press is found.
    EXPECT_EQ(prefs().getBool("Verane:ValidateOnOpen", true), !ok);
    EXPECT_EQ(hostKeyward_AppearanceGetCount(), ok);
  }
}

TEST_F(PreferencePages, EditTheAppearancesOfAnotherPlugIn) {
  // Without the other plug-in's functions the list and its four buttons must all be disabled.
  gKeywardHFT = nullptr;
  onPage(true, [](IKDMDialog page) {
    EXPECT_EQ(enabledButtons(page), "");
    EXPECT_FALSE(hostTest_Item(page, kAppearances).isEnabled);
  });
  offerAppearances();
  // Everything but the first appearance may be edited, so index 0 shows later which button depends
  // on this.
  hostTest_Replace(hostKeyward_AppearanceIsEditable, [](i32 index) -> HostBool { return index > 0; });
  onPage(true, [](IKDMDialog page) {
    EXPECT_EQ(enabledButtons(page), "newb ");
    for (const char* name : {"Plain", static_cast<const char*>(nullptr), ""}) {
      hostTest_QueueAnswer(name);
      press(page, {"newb"_item});
    }
    EXPECT_EQ(hostTest_Item(page, kAppearances).entries, (ShownTexts{"Plain", "<none>"}));
    hostTest_QueueAnswer("");
    press(page, {"edit"_item});
    EXPECT_EQ(hostTest_Item(page, kAppearances).entries, (ShownTexts{"Plain", "<none>"}));
    hostTest_QueueAnswer("Fancy");
    // The second entry is selected, so it is renamed to Fancy and then copied. The selection stays
    // at 1, on the original and not on the copy.
    press(page, {"edit"_item, "copb"_item});
    EXPECT_EQ(hostTest_Item(page, kAppearances).entries, (ShownTexts{"Plain", "Fancy", "Fancy"}));
    EXPECT_EQ(hostTest_Item(page, kAppearances).selected, 1);
    // The first press removes index 1 and the copy moves up into its place; the second removes
    // that. Plain is left with nothing selected, so only newb is enabled.
    press(page, {"delb"_item, "delb"_item});
    EXPECT_EQ(enabledButtons(page), "newb ");
    hostTest_Choose(page, kAppearances, 0);
    // At index 0 only delb stays disabled, since that appearance is not editable.
    EXPECT_EQ(enabledButtons(page), "newb edit copb ");
  });
}

TEST_F(PreferencePages, StoreTheTabsThatWereShown) {
  addHandler("Test.Newer");
  advanced(kKDMCancel, changeEverything);
  EXPECT_EQ(stored(), "- - - - - - -");
  // OK with only the first tab shown stores the values of that tab. The two keys of the second,
  // the signing handler and the last number, stay absent.
  advanced(kKDMOK, [](IKDMDialog dialog) { EXPECT_FALSE(hostTest_Item(dialog, "ahdP"_item).isEnabled); });
  EXPECT_EQ(stored(), "Kelvo.NoHandler - missing 2 1 0 -");
  advanced(kKDMOK, changeEverything);
  EXPECT_EQ(stored(), "Test.Digest Test.Newer always 0 2 1 2");
  advanced(kKDMOK, [](IKDMDialog dialog) { hostTest_PickTab(dialog, kTabs, 1); });
  EXPECT_EQ(stored(), "Test.Digest Test.Newer always 0 2 1 2") << "they show what is stored";

  advanced(kKDMOK, [](IKDMDialog dialog) {
    hostTest_Choose(dialog, "ahdP"_item, 0);
    press(dialog, {"ahr1"_item});
    hostTest_PickTab(dialog, kTabs, 1);
    EXPECT_EQ(hostTest_Item(dialog, "Hdlr"_item).entries,
              (ShownTexts{"Ask when I sign", "Test.Newer", "Test.Digest"}));
    hostTest_Choose(dialog, "Hdlr"_item, 0);
  });
  EXPECT_EQ(stored(), "Test.Digest Kelvo.NoHandler missing 0 2 1 2");
}

TEST_F(PreferencePages, MendOddValuesAndKeepAFixedIcon) {
  // The first two values are not among those the dialog offers: 1 becomes 0, and 5 becomes 1. The
  // icon value 2 hides its check box and is stored as it was.
  prefs().setInt32("QSPKI:QSPKI:Verify:ReqRevCheck", 1);
  prefs().setInt32("TRKHandler:SigVerificationTime", 5);
  prefs().setInt32("Keyward:DisplayValidIcon", 2);
  advanced(kKDMOK, [](IKDMDialog dialog) {
    EXPECT_FALSE(hostTest_Item(dialog, "icon"_item).isSeen);
    hostTest_PickTab(dialog, kTabs, 1);
    // With a single handler there is nothing to ask, so it is the only entry and is stored on OK.
    EXPECT_EQ(hostTest_Item(dialog, "Hdlr"_item).entries, ShownTexts{"Test.Digest"});
  });
  EXPECT_EQ(stored(), "Kelvo.NoHandler Test.Digest missing 0 1 2 0");
}

TEST_F(PreferencePages, NeverWriteALockedKeyNorAHandlerThatNobodyChose) {
  const _t_VeraneHandlerRec only = TestHandler::record("Test.Digest");
  // Takes away the one registered handler, found by an equal record. With no handler to choose,
  // the two stored names must survive an OK that changes everything else.
  hostVerane_UnregisterFilter(&only);
  for (const char* key : {"Handlers:Verify", "Handlers:PrivKey"})
    prefs().setAtom(key, hostCore_AtomFromString("Theirs"));
  advanced(kKDMOK, changeEverything);
  EXPECT_EQ(stored(), "Theirs Theirs always 0 2 1 2");

  addHandler("Test.One");
  addHandler("Test.Two");
  // The dialog would normally mend an odd number, but this key is locked, so the 3 has to remain.
  prefs().setInt32("QSPKI:QSPKI:Verify:ReqRevCheck", 3);
  for (const char* key :
       {"Handlers:Verify", "Handlers:PrivKey", "QSPKI:QSPKI:Verify:ReqRevCheck", "Verane:ValidateOnOpen"})
    lock(key);
  advanced(kKDMOK, changeEverything);
  advanced(kKDMOK, [](IKDMDialog dialog) { press(dialog, {"ahr0"_item}); });
  EXPECT_EQ(stored(), "Theirs Theirs missing 3 2 0 0");
  onPage(true, [](IKDMDialog page) { EXPECT_FALSE(hostTest_Press(page, "aVld"_item)); });
  // Looks for the key itself, because reading it with a default could not tell an absent value
  // from a stored one.
  EXPECT_FALSE(prefs().getSubCab("Verane:ValidateOnOpen").values.known("ValidateOnOpen"));
}

TEST_F(PreferencePages, SayWhenTheyCannotBeSaved) {
  // The values belong to the function once it is called, so this replacement destroys them. That
  // has to come first, as raising the error does not return.
  hostTest_Replace(hostQuenViewUserInterface_PrefSetCab, [](const char*, const char*, _t_QSCabinet* values) {
    hostQSExtra_CabDestroy(values);
    hostCore_Raise(kErrDiskFull);
  });
  onPage(true, [](IKDMDialog) {});
  advanced(kKDMOK);
  // One alert is from the page's OK and one from the advanced dialog's. The page that opens the
  // latter is cancelled and adds none.
  EXPECT_EQ(linesLoggedWith("alert 1: " + text(IDS_VERANEERR_INTERNAL)), 2)
      << testing::PrintToString(hostTest_Log());
  hostTest_Replace(hostQuenViewUserInterface_PrefSetCab, nullptr);
}

TEST_F(PreferencePages, OnOnePageResetHandlersAndKeepATimeStampServer) {
  const auto server = [] { return utf8(prefs().getNewCab("QSPKI:Kelvo_TSPProvider").getText("URL")); };
  for (const char* key : {"Handlers:Verify", "Handlers:PrivKey"})
    prefs().setAtom(key, hostCore_AtomFromString("Mine"));
  lock("Handlers:VerifyUseAlways");
  // Dialog 134 has everything on one page. The reset removes the signing handler, while the one
  // for verifying stays, along with the locked key that belongs to it.
  answer(134, kKDMOK, [](IKDMDialog dialog) {
    press(dialog, {"resB"_item, "curr"_item});
    hostTest_Type(dialog, "stmp"_item, u" http://time.example/ ");
  });
  EXPECT_TRUE(CVeranePrefsAdvancedDialog().Run());
  // The blanks typed around the address are not stored.
  EXPECT_EQ(stored() + " " + server(), "Mine - - 2 0 - - http://time.example/");
  answer(134, kKDMOK, [](IKDMDialog dialog) {
    EXPECT_EQ(hostTest_Item(dialog, "stmp"_item).text, "http://time.example/");
    // Nothing but blanks empties the stored address.
    hostTest_Type(dialog, "stmp"_item, u" ");
  });
  CVeranePrefsAdvancedDialog().Run();
  EXPECT_EQ(server(), "");
}

TEST_F(PreferencePages, ShowAnAddressWithoutItsUsualPort) {
  const struct {
    const char* scheme;
    u16 port;
    const char *path, *shown, *stored;
  } cases[] = {{"http", 80, "/a", "http://host/a", "http://host:80/a"},
               {"HTTPS", 0, "a", "HTTPS://host/a", "HTTPS://host:443/a"},
               {"https", 80, "", "https://host:80", "https://host:80"},
               {"", 0, "", "host", "host"}};
  for (const auto& one : cases) {
    const SUrlParts parts{words(one.scheme), words("host"), one.port, words(one.path)};
    EXPECT_EQ(utf8(iCreateURLToDisplay(parts)), one.shown);
    EXPECT_EQ(utf8(iCreateURLToStore(parts)), one.stored);
  }
}

}  // namespace
