// The questions before signing and certifying, each in all of its forms.
#include "host/api/optional.h"
#include "host/api/xfa.h"
#include "plugin/core/handler.h"
#include "plugin/ui/framework/dialog.h"
#include "tests/plugin/ui/dialogs/fixture.h"

namespace {

using Questions = AnsweredDialogs;

TEST_F(Questions, OfferCertifyingOnlyWhereDocumentAndHandlerAllowIt) {
  _t_VeraneHandlerRec plain = TestHandler::record("Test.Plain");
  // Without this callback the handler cannot be asked whether it certifies, and the dialog then
  // does not offer it.
  plain.GetBoolProperty = nullptr;
  hostVerane_RegisterFilter(0, &plain);
  // Certifying is offered if the document allows it and the handler does not rule it out. No
  // handler at all, as in the second row, still counts as able; the plain one, at index 0 because
  // it was registered last, does not.
  const struct {
    bool mayCertify;
    CVeraneHandler* handler;
    bool isOffered;
    i32 button;
    SigningDialogs::FirstSignature outcome;
  } cases[] = {{true, gpMain->GetHandler(1), true, kKDMOther, SigningDialogs::kCertify},
               {true, nullptr, true, kKDMOK, SigningDialogs::kSign},
               {true, gpMain->GetHandler(0), false, kKDMOK, SigningDialogs::kSign},
               {false, gpMain->GetHandler(1), false, kKDMCancel, SigningDialogs::kCancel}};
  for (const auto& one : cases) {
    answer(140, one.button, [&](IKDMDialog dialog) {
      EXPECT_EQ(hostTest_Item(dialog, kKDMOther).isSeen, one.isOffered);
      EXPECT_EQ(
          hostTest_Item(dialog, "exp1"_item).text,
          text(one.isOffered ? IDS_VERANE_DOCNOTCERT_CAN_CERT_EXP1 : IDS_VERANE_DOCNOTCERT_CANNOT_CERT_EXP));
    });
    EXPECT_EQ(dialogs().ChooseFirstSignature(one.mayCertify, one.handler), one.outcome);
  }
  // One icon for each of the four showings.
  EXPECT_EQ(linesLoggedWith("draw icon"), 4);
}

TEST_F(Questions, ExplainCertifyingUntilTheUserHasHadEnough) {
  gHNHFT = nullptr;
  // Presses the box that stops the explanation, after checking that the button leading to the web
  // address is hidden.
  const auto enough = [](IKDMDialog dialog) {
    EXPECT_FALSE(hostTest_Item(dialog, "cert"_item).isSeen);
    hostTest_Press(dialog, "pref"_item);
  };
  // Cancel discards the pressed box, as the next call shows the dialog again.
  answer(136, kKDMCancel, enough);
  EXPECT_FALSE(dialogs().ExplainCertifying());

  // With the Hopnet table there, the button appears. It opens the address and ends the dialog, but
  // does not count as consent, so the result is false.
  hostTest_SetTable("Hopnet", 2, 1);
  gHNHFT = hostCore_GetFunctionTable(hostCore_AtomFromString("Hopnet"), 2);
  answer(136, "cert"_item);
  EXPECT_FALSE(dialogs().ExplainCertifying());
  EXPECT_EQ(linesLoggedWith("address opened: " + text(IDS_URL_MARKETING_QRT)), 1);

  hostTest_AdminPrefs(1);
  // Hides the button again although the table is still present, which enough checks once more.
  CQVAppPrefs::SetBool("FeatureLockdown", "KelvoOnline", false);
  answer(136, kKDMOK, enough);
  EXPECT_TRUE(dialogs().ExplainCertifying());
  // No answer is set up for this call: the box was confirmed with OK, so it returns true without a
  // dialog. Hence four calls and three showings.
  EXPECT_TRUE(dialogs().ExplainCertifying());
  EXPECT_EQ(linesLoggedWith("dialog 136 is shown"), 3);
}

TEST_F(Questions, AskWhetherTheCertificationIsSeen) {
  bool visible = false;
  answer(135, kKDMOK);
  EXPECT_TRUE(dialogs().ChooseCertificationLook(&visible) && visible);
  // Cancel comes first on purpose of the check: visible is true from the call above and has to
  // stay so when the dialog is cancelled. OK then turns it to false.
  for (i32 button : {kKDMCancel, kKDMOK}) {
    answer(135, button, [](IKDMDialog dialog) { hostTest_Press(dialog, "invb"_item); });
    EXPECT_EQ(dialogs().ChooseCertificationLook(&visible), button == kKDMOK);
    EXPECT_EQ(visible, button == kKDMCancel);
  }
}

TEST_F(Questions, AskWhereTheSignatureGoes) {
  // A pressed of 0 leaves the dialog as it opens, with the existing field selected if there is an
  // unsigned one. In the fifth row the preference forbids invisible signatures, so pressing that
  // choice changes nothing and the existing field stays; in the last row a new field does.
  const struct {
    bool hasUnsigned, allowsInvisible;
    i32 pressed, button;
    SigningDialogs::SigningPlace place;
  } cases[] = {{true, true, 0, kKDMOK, SigningDialogs::kExistingField},
               {true, true, "snew"_item, kKDMOK, SigningDialogs::kNewField},
               {true, true, "invs"_item, kKDMOK, SigningDialogs::kInvisible},
               {true, true, "invs"_item, kKDMCancel, SigningDialogs::kNowhere},
               {true, false, "invs"_item, kKDMOK, SigningDialogs::kExistingField},
               {false, true, "spre"_item, kKDMOK, SigningDialogs::kNewField},
               {false, true, "invs"_item, kKDMOK, SigningDialogs::kInvisible},
               {false, false, "invs"_item, kKDMOK, SigningDialogs::kNewField}};
  for (const auto& one : cases) {
    gpMain->GetPrefs()->setBool("Verane:AllowInvisibleSig", one.allowsInvisible);
    // The layout depends on whether the document has an unsigned field: 139 with one, 141 without.
    answer(one.hasUnsigned ? 139 : 141, one.button,
           [&](IKDMDialog dialog) { hostTest_Press(dialog, one.pressed); });
    EXPECT_EQ(dialogs().ChooseSigningPlace(one.hasUnsigned), one.place);
  }
}

TEST_F(Questions, ProposeALevelAndALock) {
  CVeraneDocument *plain = open(write("plain.pdf")), *form = open(write("form.pdf"));
  // The field is the one difference between the two documents. It raises the level proposed for -1
  // from 1 to 2.
  addField(form);
  // A level of -1 leaves the choice open with 3 entries, while a given level with chooseLevel
  // false leaves 1 entry. Values out of range fall back to 1: level 7 becomes 1, and so does lock
  // 5. A lock that may not be edited keeps its value, as the 0 in the sixth row does.
  const struct {
    CVeraneDocument* document;
    i32 level;
    bool chooseLevel;
    i8 lock;
    bool lockEditable;
    size_t entries;
    bool isLockEnabled;
    i32 chosenLevel, chosenLock;
  } cases[] = {{plain, -1, false, -1, true, 3, false, 1, 1}, {form, -1, false, -1, true, 3, true, 2, 1},
               {form, 3, false, -1, true, 1, true, 3, 1},    {form, 7, false, -1, true, 1, false, 1, 1},
               {form, 7, true, -1, true, 3, true, 1, 1},     {form, 3, true, 0, false, 3, false, 3, 0},
               {form, 1, false, 5, true, 1, true, 1, 1}};
  for (const auto& one : cases) {
    answer(138, kKDMOK, [&](IKDMDialog dialog) {
      EXPECT_EQ(hostTest_Item(dialog, "mdpl"_item).entries.size(), one.entries);
      EXPECT_EQ(hostTest_Item(dialog, "lock"_item).isEnabled, one.isLockEnabled) << &one - cases;
    });
    auto level = static_cast<VRMDPType>(one.level);
    i8 lock = one.lock;
    EXPECT_TRUE(dialogs().GetMDPSetting(one.document, &level, one.chooseLevel, &lock, one.lockEditable));
    // The plus signs turn both values into plain integers, so a failure prints an i8 as a number
    // and not as a character. The difference of pointers adds the index of the row.
    EXPECT_EQ(std::pair(+level, +lock), std::pair(one.chosenLevel, one.chosenLock)) << &one - cases;
  }
}

TEST_F(Questions, LetTheLockFollowTheLevel) {
  CVeraneDocument* document = open(write("plain.pdf"));
  // Presses the lock after each choice of a level, then returns what the caller of the dialog
  // gets.
  const auto choose = [&](i32 button, std::vector<i32> entries) {
    answer(138, button, [&](IKDMDialog dialog) {
      for (i32 entry : entries) {
        hostTest_Choose(dialog, "mdpl"_item, entry);
        hostTest_Press(dialog, "lock"_item);
      }
    });
    VRMDPType level = kMDPNotCertified;
    i8 lock = -1;
    dialogs().GetMDPSetting(document, &level, true, &lock, true);
    return std::pair(+level, +lock);
  };
  // Entry 2 is level 3, where the lock can be pressed and goes from 1 to 0.
  EXPECT_EQ(choose(kKDMOK, {2}), std::pair(3, 0));
  // Going back to entry 0, level 1, sets the lock again, and the press that follows has no effect
  // in a document without fields.
  EXPECT_EQ(choose(kKDMOK, {2, 0}), std::pair(1, 1));
  EXPECT_EQ(choose(kKDMCancel, {2}), std::pair(-1, -1));

  // The table has to be in place before its function can be replaced. For a dynamic form the lock
  // starts at 0, although level 1 otherwise brings 1.
  hostTest_SetTable(kXFATable.name, 2, 1);
  gXFAHFT = hostCore_GetFunctionTable(hostCore_AtomFromString(kXFATable.name), 2);
  hostTest_Replace(hostXFA_DocIsDynamic, [](_t_PDDoc*) -> HostBool { return 1; });
  EXPECT_EQ(choose(kKDMOK, {}), std::pair(1, 0));
}

}  // namespace
