// The lines of the panel for what odd files and other people's handlers say.
#include "plugin/core/verane.h"
#include "plugin/foundation/values/cabinet.h"
#include "plugin/ui/panel/certified_items.h"
#include "plugin/ui/panel/panel.h"
#include "tests/support/at_the_window.h"
#include "tests/support/test_handler.h"

namespace {

class PanelLines : public AtTheWindow {
 protected:
  PanelLines() : AtTheWindow("") {
    // Both are off before a test opens its file, so opening alone does not validate and the lines
    // show what the file says.
    hostQuenViewUserInterface_PrefSetBool("Security", "Handlers:VerifyUseAlways", 0);
    hostQuenViewUserInterface_PrefSetBool("Security", "Verane:ValidateOnOpen", 0);
  }

  // The entries of a field whose signature ends there.
  static std::string value(int end, const std::string& entries) {
    // The ranges are byte 0 with length 1 and then length 0 from end, so the signed part reaches
    // exactly to end. The tests use this number to set the order of signing: a smaller end was
    // signed earlier.
    return "/V<</Type/Sig/Filter/Test.Digest/Contents<00>/ByteRange[0 1 " + std::to_string(end) + " 0]" +
           entries + ">>";
  }
  static std::string certifying(int level) {
    return "/Reference[<</Type/SigRef/TransformMethod/DocMDP/TransformParams<</P " + std::to_string(level) +
           "/V/1.2>>>>]";
  }
  i32 offsetOf(const char* text) const { return CVeranePanelItem::Of(panel(), line(text))->GetItemOffset(); }

  TestHandler other;
};

CQSText words(const std::string& bytes) {
  CQSText text;
  text.set(bytes.c_str());
  return text;
}

}  // namespace

TEST_F(PanelLines, SayWhatIsMissing) {
  // Missing time and reason get a line that says so, while a missing location gets none. The file
  // goes on behind byte 10, hence revision 1 of 2.
  openFields({{"A", value(10, "")}});
  expandAll();
  EXPECT_TRUE(has(tree(),
                  "  -! Signed by Unknown\n"
                  "    + Validity unknown\n"
                  "    + Time: Not Available\n"
                  "    + Reason: Not Available\n"
                  "    + Field: A on page 1\n"
                  "    + Document revision: 1 of 2\n"));
}

TEST_F(PanelLines, TakeTenDetailsAndTheTimeFromTheHandler) {
  CQSCab properties, details;
  // Two more than are shown: detail 9 is followed directly by the time line, so 10 and 11 are
  // dropped.
  for (i32 i = 0; i < 12; ++i) details.putText(i, words("detail " + std::to_string(i)));
  properties.putCab("SigValTextDetails", std::move(details));
  properties.putText("SigValTextDetail", words("In short"));
  // Noon at one hour ahead of GMT, which the line below the time gives as 11:00:00 Z.
  properties.putText("M", words("D:20240305120000+01'00'"));
  properties.setBool("Trusted_M", true);
  other.properties = properties;
  openFields({{"A", value(10, "/Location(Here)")}});
  expandAll();
  // Read from the host directly, because tree() puts "then" in place of the times that are
  // compared here.
  const std::string shown = hostTest_PanelTree(panel());
  EXPECT_TRUE(has(shown, "    - In short\n      + detail 0\n"));
  EXPECT_TRUE(has(shown,
                  "      + detail 9\n"
                  "    - Time: 2024.03.05 12:00:00 +01'00'\n"
                  "      + Signing time was acquired from a Timestamp\n"
                  "      + GMT: 2024.03.05 11:00:00 Z\n"));
  // Each level is 16 further in: 32, 48, 64. A line without children, such as the location, stands
  // 16 further in than its sibling that can be expanded.
  EXPECT_EQ(offsetOf("Signed by Unknown"), 32);
  EXPECT_EQ(offsetOf("In short"), 48);
  EXPECT_EQ(offsetOf("Location: Here"), 64);
  EXPECT_EQ(offsetOf("detail 0"), 64);
  close();
}

TEST_F(PanelLines, AreCutBetweenCharacters) {
  // Behind "Reason: " there is room for 59 of them and a half.
  std::string faces, shown;
  // One face is the surrogate pair D83D DE00, two UTF-16 units. A cut by units alone could leave a
  // lone D83D at the end, so the 60th face has to go as a whole.
  for (int i = 0; i < 100; ++i) faces += "D83DDE00";
  for (int i = 0; i < 59; ++i) shown += "😀";
  openFields({{"A", value(10, "/Reason<FEFF" + faces + ">/Location(" + std::string(400, 'x') + ")")}});
  EXPECT_TRUE(has(tree(), "Reason: " + shown + "\n"));
  EXPECT_TRUE(has(tree(), "Location: " + std::string(247, 'x') + "\n"));
}

TEST_F(PanelLines, StandInTheOrderOfSigningWhateverOrderTheyComeIn) {
  // The signed parts end at 30, 10 and 20, so the order of signing is B, C, A and differs from the
  // order of the fields.
  openFields({{"A", value(30, "/Name(third)")},
              {"B", value(10, "/Name(first)")},
              {"C", value(20, "/Name(second)")}});
  const std::string before = tree();
  EXPECT_TRUE(before.find("first") < before.find("second") && before.find("second") < before.find("third"));
  for (const char* name : {"Signed by first", "Signed by second", "Signed by third"}) {
    // Fetched while its line still exists. The signature itself outlives the line, so it can be
    // added again after DeleteSig.
    CVeraneSignature* const signature =
        static_cast<CVeranePanelSigItem*>(CVeranePanelItem::Of(panel(), line(name)))->GetSignature();
    gpMain->GetPanel()->DeleteSig(signature);
    EXPECT_FALSE(has(tree(), name));
    // Adding it twice must still give one line, and that at its old place and not at the end.
    for (int i = 0; i < 2; ++i) gpMain->GetPanel()->AddSignature(signature);
    EXPECT_EQ(tree(), before);
  }
}

TEST_F(PanelLines, SayWhatTheOneAuthorAllows) {
  const char* const allowed[] = {"No changes allowed",
                                 "Only form fill-in, signing and page adding actions are allowed"};
  for (int level = 1; level <= 2; ++level) {
    // Both signatures carry a certification, but only A, which ends first at 10, counts as the
    // author's. B is listed among the recipients and its level 3 changes nothing in what is
    // allowed.
    openFields({{"A", value(10, certifying(level))}, {"B", value(20, "/Name(Usurper)" + certifying(3))}});
    EXPECT_TRUE(
        has(tree(), std::string(allowed[level - 1]) + "\n  +! Signed by Unknown\n-! Recipient Signatures\n"));
    EXPECT_TRUE(has(tree(), "  -! Signed by Usurper\n"));
    EXPECT_FALSE(hostTest_PanelFind(panel(), "Trusted Content"));
  }
}

TEST_F(PanelLines, AreMadeAnewWhenPagesChange) {
  openFields({"A"});
  select("A on page 1");
  auto* const signatures = static_cast<CVeranePanel*>(gpMain->GetPanel());
  // The flags are gathered, not replaced: 2 and 4 leave 6. The line of A comes back without the
  // asterisk of a selected line, since it is a new one.
  for (const i32 flags : {2, 4}) signatures->RefreshPanel(gpMain->GetDoc(document), flags);
  EXPECT_TRUE(has(tree(), "  + A on page 1\n"));
  EXPECT_EQ(signatures->GetPanelDirtyBits(), 6);

  // The host shows another document in the same panel.
  _t_QVDoc* const first = std::exchange(window, nullptr);
  openFields({"B"});
  // Puts the second document into the first window's panel. The panel of the second window is
  // empty afterwards, so a document is shown in one panel at a time.
  signatures->ChangeDocument(gpMain->GetDoc(document), panelOf(first));
  EXPECT_TRUE(has(treeOf(first), "signed.\n  + B on page 1\n"));
  EXPECT_EQ(tree(), "");
  // The fixture no longer holds this window, so it has to be closed here.
  hostQuenView_DocClose(first, 1);
}

TEST(TreeViews, AreDrawnFromTheLeavesUp) {
  // Node n has the children 10 n + 1 and 10 n + 2, two levels deep.
  struct View {
    using Node = int;
    // 0 is the root and also means "no node". The root gives 1, node 1 gives 11, and 11 gives 0
    // because only nodes below 10 have children.
    Node firstChild(Node node) const { return node < 10 ? 10 * node + 1 : 0; }
    Node nextSibling(Node node) const { return node % 10 == 1 ? node + 1 : 0; }
    void invalidate(Node node) const { drawn.push_back(node); }
    mutable std::vector<int> drawn;
  } view;
  RedrawHierarchy(view, 0);
  // Children come before their parent: 11 and 12 before 1, 21 and 22 before 2, and the root last.
  EXPECT_EQ(view.drawn, (std::vector{11, 12, 1, 21, 22, 2, 0}));
}
