// The compare dialog as a person uses it: what it offers, refuses and remembers, and how a run ends.
#include "host/test/dialog_driver.h"
#include "plugin/core/verane.h"
#include "tests/plugin/compare/fixture.h"

namespace {

class CompareDialog : public Comparing {
 protected:
  void SetUp() override {
    Comparing::SetUp();
    older = hostTest_OpenDoc(write("a.pdf", {{linesOfText({"one"}), "0 0 9 9 re f"}}).c_str());
    write("b.pdf", {{linesOfText({"two"})}});
  }
  void inDialog(std::function<void(IKDMDialog)> act) const {
    hostTest_AnswerDialog(130, [&](IKDMDialog dialog) {
      act(dialog);
      EXPECT_EQ(hostTest_Misfits(dialog), Lines());
      hostTest_Press(dialog, kKDMCancel);
    });
    ASSERT_TRUE(hostTest_ChooseMenuItem("VERANE:CompareDocuments"));
    hostTest_Idle(2);
  }
  void chooseFile(IKDMDialog dialog, const std::string& name) const {
    hostTest_QueueAnswer((folder_ + "/" + name).c_str());
    hostTest_Press(dialog, "ChdB"_item);
  }

  _t_QVDoc* older = nullptr;
};

TEST_F(CompareDialog, AsksForTwoDocumentsComparesThemAndRemembersHow) {
  inDialog([&](IKDMDialog dialog) {
    EXPECT_EQ(hostTest_Item(dialog, "DocB"_item).entries, (Lines{"a.pdf", "<Click Choose>"}));
    EXPECT_FALSE(hostTest_Item(dialog, "VerA"_item).isSeen);
    chooseFile(dialog, "missing.pdf");
    hostTest_Press(dialog, kKDMOK);
    hostTest_Choose(dialog, "DocB"_item, 0);
    hostTest_Press(dialog, kKDMOK);
    ASSERT_EQ(alerts().size(), 2u);
    EXPECT_HAS(alerts().back(), "Please select two different documents");

    chooseFile(dialog, "b.pdf");
    hostTest_Press(dialog, "Word"_item);
    hostTest_Press(dialog, "WdFn"_item);
    EXPECT_FALSE(hostTest_Item(dialog, "Sens"_item).isEnabled);
    hostTest_Press(dialog, kKDMOK);
    EXPECT_TRUE(hostTest_Item(dialog, "pbar"_item).isSeen);
    EXPECT_FALSE(hostTest_Press(dialog, "Page"_item) || hostTest_Press(dialog, kKDMOK));
    for (int pass = 0; pass < 1000 && !hostTest_HasEnded(dialog); ++pass) hostTest_Idle(1);
  });
  EXPECT_EQ(hostQuenView_DocGetPDDoc(hostQuenView_GetActiveDoc()), result());
  EXPECT_FALSE(host::lastComparison()->isSame);

  inDialog([](IKDMDialog dialog) {
    EXPECT_TRUE(hostTest_Item(dialog, "Word"_item).isOn && hostTest_Item(dialog, "WdFn"_item).isOn);
    hostTest_Press(dialog, "newr"_item);
    EXPECT_FALSE(hostTest_Item(dialog, "WdFn"_item).isOn || hostTest_Item(dialog, "WdFn"_item).isEnabled);
  });
}

TEST_F(CompareDialog, LeavesNothingAfterCancel) {
  for (const int passes : {0, 1, 3}) {
    inDialog([&](IKDMDialog dialog) {
      chooseFile(dialog, "b.pdf");
      hostTest_Press(dialog, kKDMOK);
      hostTest_Idle(passes);
    });
    hostTest_Idle(100);
    EXPECT_FALSE(host::lastComparison());
    EXPECT_EQ(hostQuenView_GetActiveDoc(), older);
    EXPECT_EQ(alerts(), Lines());
  }
}

}  // namespace
