// What the host hears when it asks whether something may be done to a certified document.
#include "host/api/optional.h"
#include "host/test/script_driver.h"
#include "plugin/foundation/values/cabinet.h"
#include "plugin/mdp/references/doc_mdp.h"
#include "tests/plugin/mdp/small_document.h"

namespace {

// Opens a document certified at a chosen level and asks the host which operations it still allows,
// directly and by running scripts. The parts given to open become objects 1 to 7 in order, and the
// level under test is in object 4. allowed turns the answers into a string of letters, so one
// comparison covers all pairs. The last tests switch enforcement off, or take the handlers away,
// to see the restrictions go and come back.
class Permissions : public SmallDocument {
 protected:
  // Object 4 is in /Perms; object 5 is a later signature that claims level 3.
  void openCertified(const std::string& reference) {
    const auto signature = [](const std::string& entries) {
      return "<</Reference[<</TransformMethod/DocMDP" + entries + ">>]>>";
    };
    open({"<</Type/Catalog/Pages 2 0 R/Perms<</DocMDP 4 0 R>>/AcroForm<</Fields[6 0 R 7 0 R]>>>>",
          "<</Type/Pages/Kids[3 0 R]/Count 1>>",
          "<</Type/Page/Parent 2 0 R/MediaBox[0 0 99 99]/Annots[6 0 R 7 0 R]>>", signature(reference),
          signature(level(3)), "<</Subtype/Widget/FT/Tx/T(text)/Rect[0 0 0 0]>>",
          "<</Subtype/Widget/FT/Sig/T(seen)/Rect[0 0 9 9]>>"});
  }
  static std::string level(int number) { return "/TransformParams<</P " + std::to_string(number) + ">>"; }

  // One letter for each that is allowed: read, save, fill in, sign, comment, add a page.
  std::string allowed() const {
    // The two pairs marked ! lie outside the table of 10 objects by 29 operations that permInfo
    // fills: object 10 and operation 29, both counted from 0. They are refused as long as a
    // certification is in force, even at level 0.
    const struct {
      u32 object, operation;
      char letter;
    } pairs[] = {{1, 5, 'r'}, {1, 19, 'w'}, {7, 12, 'f'},  {8, 12, 's'},
                 {6, 2, 'c'}, {2, 2, 'p'},  {10, 21, '!'}, {1, 29, '!'}};
    std::string letters;
    for (const auto& pair : pairs)
      if (document.permRequest(pair.object, pair.operation) == 0) letters += pair.letter;
    return letters;
  }
  bool run(const std::string& script) const {
    std::string result;
    const bool isDone = hostTest_RunScript("Console", "Exec", document, ("this." + script).c_str(), &result);
    // A script may fail just with an error that starts with 11:, so that a mistake in the script
    // does not pass for a refusal.
    EXPECT_TRUE(isDone || result.starts_with("11:")) << result;
    return isDone;
  }
};

}  // namespace

TEST_F(Permissions, FollowTheLevel) {
  // A missing level counts as 2, while one out of range or of the wrong type counts as 1, the
  // strictest. /P in the reference itself is used when there are no TransformParams, but loses to
  // a level inside them: "/P 3" with level 1 inside gives just "r".
  const std::pair<std::string, const char*> cases[] = {
      {level(0), "rwfscp"},
      {level(1), "r"},
      {level(2), "rwfs"},
      {level(3), "rwfsc"},
      {level(4), "r"},
      {"", "rwfs"},
      {"/TransformParams<</V/9.9>>", "rwfs"},
      {"/TransformParams<</P(3)>>", "r"},
      {"/P 3" + level(1), "r"},
      {"/P 3", "rwfsc"},
      {"/Type/Other" + level(3), "r"},
  };
  for (const auto& [reference, expected] : cases) {
    SCOPED_TRACE(reference);
    openCertified(reference);
    EXPECT_EQ(allowed(), expected);
    hostVerane_VerifySigRefDict(DocMDP_K, object(5), CSigRefHandler::GetRefDict(object(5), DocMDP_K),
                                nullptr);
    EXPECT_EQ(allowed(), expected) << "a later signature widens nothing";
  }
  // The document of the last case is still open. Clearing the later signature changes nothing;
  // clearing the one in /Perms lifts everything.
  hostVerane_ClearSigRefDict(DocMDP_K, object(5), {});
  EXPECT_EQ(allowed(), "r");
  hostVerane_ClearSigRefDict(DocMDP_K, object(4), {});
  EXPECT_EQ(allowed(), "rwfscp!!");
}

TEST_F(Permissions, BindScripts) {
  // The digits are the levels at which the script succeeds: "023" means all but 1. A new signature
  // field without area is accepted at levels 2 and 3, one with a visible rectangle is not.
  const struct {
    const char* script;
    std::string levels;
  } cases[] = {
      {"addAnnot({type: 'Text', page: 0, rect: [1, 1, 9, 9]})", "03"},
      {"addField('new', 'signature', 0, [1, 9, 9, 1])", "0"},
      {"addField('new', 'signature', 0, [0, 0, 0, 0])", "023"},
      {"removeField('text')", "0"},
      {"removeField('seen')", "0"},
  };
  for (const auto& one : cases) {
    std::string levels;
    for (const int number : {0, 1, 2, 3}) {
      // Opened anew for each level, because a script that succeeds changes the document.
      openCertified(level(number));
      const bool isDone = run(one.script);
      if (isDone) levels += std::to_string(number);
      // A refused script must not leave the document marked as changed.
      EXPECT_EQ((document.getFlags() & kDocNeedsSave) != 0, isDone) << one.script;
    }
    EXPECT_EQ(levels, one.levels) << one.script;
  }
}

TEST_F(Permissions, CanBeSwitchedOffOnlyForTests) {
  openCertified(level(1));
  // Three things are needed: the switch, the table of test features, and that table's answer that
  // they are enabled. They are added one by one, and the restriction falls with the third.
  CDocMDPHandler::PermEnforcement(false);
  EXPECT_EQ(allowed(), "r");
  hostTest_SetTable("FeatHFT", 1, 1);
  gFeatHFT = hostCore_GetFunctionTable(hostCore_AtomFromString("FeatHFT"), 1);
  EXPECT_EQ(allowed(), "r");
  hostTest_Replace(hostFeat_TestFeaturesEnabled, []() -> HostBool { return 1; });
  EXPECT_EQ(allowed(), "rwfscp!!");
  // The switch belongs to the class and not to the document, so it is turned on again for the
  // tests that follow.
  CDocMDPHandler::PermEnforcement(true);
  EXPECT_EQ(allowed(), "r");
}

TEST_F(Permissions, AreToldAsAWholeAndEndWithTheirHandler) {
  // Static, so that the lambda below can fill it without a capture.
  static _t_PermHandlerRec record;
  openCertified(level(1));
  gpMain->UnregisterSigRefHandlers();
  EXPECT_EQ(gpMain->SigRefGetNumHandlers(), 0);
  EXPECT_EQ(allowed(), "rwfscp!!");
  EXPECT_FALSE(hostCoreTool_DocPermStatusReady(document));

  // Has to be in place before the handlers are registered again, as the record is caught during
  // that call.
  hostTest_Replace(hostCoreTool_RegisterPermHandler,
                   [](const _t_PermHandlerRec* given, const char*, u32) { record = *given; });
  EXPECT_TRUE(gpMain->RegisterSigRefHandlers());
  // A second registration is turned down and adds no handlers: there are still 3.
  EXPECT_FALSE(gpMain->RegisterSigRefHandlers());
  EXPECT_EQ(gpMain->SigRefGetNumHandlers(), 3);
  EXPECT_TRUE(hostCoreTool_DocPermStatusReady(document));

  CQSCab wanted;
  // An empty cabinet names no level, so there is nothing to test with.
  EXPECT_EQ(record.setTestPerms(document, wanted), CosObj());
  wanted.setInt32("P", kMDPFillAndSign);
  u16 matrix[10][29];
  i16 version = 0;
  // Asks for the table of level 2 although the open document is certified at level 1.
  record.permInfo(document, matrix, &version, record.setTestPerms(document, wanted), nullptr);
  EXPECT_EQ(version, 3);
  // Each row lists its allowed operations and ends with a bar. Row 7 contains 12, which is the
  // pair for f above.
  std::string rows;
  for (const auto& row : matrix) {
    for (int operation = 0; operation < 29; ++operation)
      if (row[operation]) rows += std::to_string(operation) + ' ';
    rows += '|';
  }
  EXPECT_EQ(rows,
            "|5 6 7 8 10 11 19 21 22 |5 21 22 |21 22 |21 22 |21 22 |5 15 21 22 27 |4 12 20 21 22 24 25 26 28 "
            "|12 22 |21 22 |");
}
