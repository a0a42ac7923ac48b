// What authors and readers are told about contents that may change a certified document.
#include "plugin/model/workflow/certifying_workflow.h"
#include "plugin/ui/dialogs/reader_warnings.h"
#include "plugin/ui/framework/suite_calls.h"
#include "tests/plugin/ui/dialogs/fixture.h"

namespace {

class WarningDialogs : public AnsweredDialogs {
 protected:
  static constexpr i32 kComment = "atxt"_item;
  // Handed straight to the dialogs, so these tests need no document whose contents would cause
  // such warnings.
  const miVector<CQSText> warnings{words("Scripts"), words("Movies")};

  // What the workflow gets when the author types this and goes on.
  std::string comment(const std::u16string& typed) {
    answer(131, kKDMOK, [&](IKDMDialog dialog) { hostTest_Type(dialog, kComment, typed.c_str()); });
    CQSText given;
    EXPECT_TRUE(dialogs().ShowBrisvaleWarningsToAuthor(warnings, true, nullptr, nullptr, &given));
    return utf8(given);
  }
  // In the order of the preferences, the latest comment first.
  static ShownTexts recentComments() {
    ShownTexts texts;
    for (const CQSText& one : gpMain->GetPrefs()->GetAttestations().getTextList()) texts.push_back(utf8(one));
    return texts;
  }
  // In a document with a script.
  CVeraneSignature* fieldThatDemands(const miVector<CQSText>& comments) {
    // The script makes the scan find something, without which there would be no comment to ask
    // for. With 16 in Ff the listed comments are a demand and not a proposal: other words are
    // refused.
    CVeraneSignature* field = addField(open(write("page.pdf", "/OpenAction<</S/JavaScript/JS(1)>>")));
    CQSCab seedValue, texts;
    texts.setTextList(comments);
    seedValue.putCab("LegalAttestations", texts);
    seedValue.setInt32("Ff", 16);
    field->SetSigSeedValue(seedValue);
    return field;
  }
};

TEST_F(WarningDialogs, KeepTheAuthorsSixteenLastComments) {
  const std::string standard = text(IDS_ATTEST1);
  EXPECT_EQ(comment(u" <none> ") + comment(u"  "), "");
  EXPECT_EQ(recentComments(), ShownTexts{standard});
  EXPECT_EQ(comment(u" First ") + comment(u"Zwölf") + comment(u"First") + comment(u"First"),
            "FirstZwölfFirstFirst");
  // A repeated comment moves to the front instead of being listed twice.
  EXPECT_EQ(recentComments(), (ShownTexts{"First", "Zwölf", standard}));
  // Fifteen letters on top of three entries would make 18. The list stops at 16, so the standard
  // comment and Zwölf drop out and First becomes the last.
  for (char16_t letter = 'a'; letter <= 'o'; ++letter) comment({letter});
  EXPECT_EQ(recentComments().size(), 16u);
  EXPECT_EQ(recentComments().back(), "First");
  // A typed comment is cut to 256 characters.
  EXPECT_EQ(comment(std::u16string(300, 'x')), std::string(256, 'x'));
}

TEST_F(WarningDialogs, ObeyTheLevelAndTheCommentsThatAFieldDemands) {
  CVeraneSignature* field =
      fieldThatDemands({words("Harmless"), words("It only adds up the sums of this form. ")});
  // One entry, because the level is already given to PrepareDoc further down.
  answer(138, kKDMOK, [&](IKDMDialog dialog) {
    EXPECT_EQ(hostTest_Item(dialog, "mdpl"_item).entries, ShownTexts{text(IDS_VERANE_MDP_ALLOWNATURAL)});
  });
  answer(131, kKDMOK, [&](IKDMDialog dialog) {
    EXPECT_EQ(hostTest_Item(dialog, "list"_item).entries, ShownTexts{text(IDS_VERANE_CERTDOCWARNING_JS)});
    EXPECT_EQ(hostTest_Item(dialog, kComment).text, "Harmless");
    // The first OK is refused with an alert and the dialog stays open. Choosing the second
    // demanded comment then lets the OK that ends this answer through.
    hostTest_Type(dialog, kComment, u"My own words");
    hostTest_Press(dialog, kKDMOK);
    EXPECT_EQ(linesLoggedWith("alert 3: " + text(IDS_VERANEERR_SV_LEGALATTEST_MISMTACH)), 1);
    EXPECT_TRUE(hostTest_Choose(dialog, kComment, 1));
  });
  CVeraneDocument* document = field->GetParentVeraneDoc();
  CVeraneCertifySigningWorkflow workflow(document);
  ASSERT_TRUE(workflow.PrepareDoc(field, kMDPFillAndSign));
  ASSERT_TRUE(workflow.PrepareSign(field, nullptr, nullptr, nullptr, nullptr, nullptr, true) &&
              workflow.BeginSign());
  // The cast relies on the signature being a certifying one, which the workflow above has just
  // made.
  auto* value =
      static_cast<CVeraneCertifiedSigFieldValue*>(document->GetDocAuthSig(true)->GetSignatureValue());
  // Unlike typed comments, a demanded one is not trimmed, as it has to match the field's text
  // exactly.
  EXPECT_EQ(utf8(value->GetAuthorAttestation()), "It only adds up the sums of this form. ")
      << "with its blank, as it was demanded";
  // Demanded comments are not the author's own and stay out of the recent ones.
  EXPECT_EQ(recentComments(), ShownTexts{text(IDS_ATTEST1)});
}

TEST_F(WarningDialogs, AreNotAsWideAsADocumentLikes) {
  // The widths come to 7 for each character shown, with at most 100 of them: 700. The emoji takes
  // two UTF-16 units, 100 and 101, and is left out whole rather than halved, which gives 99 * 7 =
  // 693. A line break ends the shown part: 30 * 7 = 210.
  const std::pair<std::string, i32> cases[] = {{std::string(100'000, 'x'), 700},
                                               {std::string(99, 'x') + "\U0001F600", 693},
                                               {std::string(30, 'x') + "\n" + std::string(90, 'x'), 210}};
  for (const auto& [demanded, width] : cases) {
    i32 shownWidth = 0;
    hostTest_AnswerDialog(131, [&](IKDMDialog dialog) {
      shownWidth = kdmItem_GetLocalRect(kdmDialog_GetItem(dialog, kComment)).right;
      hostTest_Press(dialog, kKDMOK);
    });
    CQSText given;
    dialogs().ShowBrisvaleWarningsToAuthor(warnings, true, nullptr, fieldThatDemands({words(demanded)}),
                                           &given);
    EXPECT_EQ(shownWidth, width);
    // The limit is for display; the workflow gets the full text. Comparing inside EXPECT_TRUE
    // keeps a failure from printing 100,000 characters.
    EXPECT_TRUE(utf8(given) == demanded);
  }
}

TEST_F(WarningDialogs, SayWhyTheAuthorMayNotGoOn) {
  // With this preference off, the warnings no longer ask for a comment but block: OK cannot be
  // pressed, and the text says why. The level is still asked for first.
  gpMain->GetPrefs()->setBool("Verane:AllowCertNonGreen", false);
  answer(138, kKDMOK);
  answer(131, kKDMCancel, [](IKDMDialog dialog) {
    EXPECT_FALSE(hostTest_Press(dialog, kKDMOK));
    EXPECT_EQ(hostTest_Item(dialog, "aatt"_item).text, text(IDS_VERANE_CANTCERT_BADELEMENT));
  });
  EXPECT_FALSE(CVeraneCertifySigningWorkflow(open(write("page.pdf"))).PrepareDoc(nullptr, kMDPComments));
}

TEST_F(WarningDialogs, ShowReadersAsMuchRoomAsTheCommentNeeds) {
  CVeraneDocument* document = open(write("page.pdf"));
  // Layout 137 lists one set of warnings. Layout 143 sets two side by side, with the set passed
  // first in ulst and the second in alst.
  for (i32 layout : {137, 143}) {
    std::vector<i32> heights;
    for (const std::string& said : {std::string(), std::string("Short"), std::string(1000, 'x')}) {
      answer(layout, kKDMOK, [&](IKDMDialog dialog) {
        EXPECT_EQ(hostTest_Item(dialog, layout == 137 ? "list"_item : "alst"_item).entries,
                  (ShownTexts{"Scripts", "Movies"}));
        EXPECT_EQ(hostTest_Item(dialog, "ulst"_item).entries.size(), layout == 137 ? 0u : 1u);
        EXPECT_EQ(hostTest_Item(dialog, kComment).text, said);
        EXPECT_EQ(hostTest_Item(dialog, "ahdr"_item).isSeen, !said.empty());
        heights.push_back(kdmDialog_GetLocalRect(dialog).bottom);
      });
      // A null text, not an empty one, stands for a document whose author gave no comment.
      const CQSText given = said.empty() ? CQSText(nullptr) : words(said);
      if (layout == 137)
        dialogs().ShowBrisvaleWarningsToUser(warnings, given, document);
      else
        dialogs().ShowComparedWarningsToUser({words("Sounds")}, warnings, given, document);
    }
    // Measured against the short comment at index 1, so the layout's own height does not matter.
    // Without a comment its header and field close up, 56 less; the 1000 characters need 12
    // further lines of 16, 192 more.
    EXPECT_EQ(heights, (std::vector{heights[1] - 56, heights[1], heights[1] + 12 * 16}));
  }
  // With nothing to list, an alert takes the place of either dialog.
  dialogs().ShowBrisvaleWarningsToUser({}, nullptr, document);
  dialogs().ShowComparedWarningsToUser({}, {}, nullptr, document);
  EXPECT_EQ(linesLoggedWith("alert 3: " + text(IDS_VERANEPANEL_DOCAUTHSIG_NOBRISVALEWARNING)), 2);
}

TEST_F(WarningDialogs, CanTellWhetherAScanFoundOnlyWhatAnotherDid) {
  CQSCab few, many;
  few.setInt32("JavaScriptActions", 1);
  many = few;
  many.setInt32("MovieActions", 2);
  // Each comparison holds the scan to search in, while the enumeration below runs over the other
  // one. Everything in few is also in many, so found stays true; MovieActions is not in few and
  // makes it false the other way round.
  BrisvaleCabComparison withMany{0, many}, withFew{0, few};
  hostQSExtra_CabEnum(few, CompareBrisvaleCabProc, &withMany);
  hostQSExtra_CabEnum(many, CompareBrisvaleCabProc, &withFew);
  EXPECT_TRUE(withMany.found && !withFew.found);
}

}  // namespace
