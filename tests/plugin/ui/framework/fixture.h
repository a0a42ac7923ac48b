// Dialogs of the plug-in's framework, made from layouts of the test's own.
#pragma once

#include <gtest/gtest.h>

#include <algorithm>

#include "host/test/dialog_driver.h"
#include "plugin/ui/framework/dialog.h"

class FrameworkTest : public testing::Test {
 protected:
  static constexpr i32 kLayout = 900;

  // Lets a test steer a dialog from outside and see what was called. The bounds are kept in a
  // field instead of the preferences, so they last as long as the object.
  class Dialog : public CVeraneDialog {
   public:
    std::function<void()> init = [] {};
    bool isValid = true;
    _t_QSRect savedBounds;
    std::string calls;

   private:
    void InitSelf() override { init(); }
    bool Validate() override { return isValid; }
    void Save() override { calls += "save "; }
    void DestroySelf() override { calls += "destroy "; }
    _t_QSRect GetPrefBounds() override { return savedBounds; }
    void SetPrefBounds(_t_QSRect bounds) override { savedBounds = bounds; }
  };

  void SetUp() override { ASSERT_TRUE(hostTest_Start({""})); }
  void TearDown() override { hostTest_End(); }

  // Shows the elements in a dialog while the test looks at it.
  static void with(const std::string& elements, std::function<void(IKDMDialog)> look,
                   BaseKDMDialog::eDialogType type = BaseKDMDialog::kToolkitDialog) {
    // Takes over the number of any layout added before, so later runs with kLayout show these
    // elements too.
    hostTest_AddLayout(kLayout, ("dialog \"Test\"\n" + elements).c_str());
    // Without this check a test would pass if its dialog did not open and look was never called.
    bool wasShown = false;
    hostTest_AnswerDialog(kLayout, [&](IKDMDialog dialog) {
      wasShown = true;
      look(dialog);
      // Ends the dialog itself, so look need not press a button.
      kdmDialog_EndModal(dialog, kKDMOK, 0);
    });
    Dialog().RunModal("Test", kLayout, nullptr, type);
    EXPECT_TRUE(wasShown);
  }

  static i64 logged(const std::string& beginning) {
    // Counts lines by their beginning, so a shorter text also finds lines with any arguments after
    // it.
    return std::ranges::count_if(hostTest_Log(),
                                 [&](const std::string& line) { return line.starts_with(beginning); });
  }
};
