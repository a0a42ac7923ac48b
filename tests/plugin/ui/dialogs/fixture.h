// The plug-in's own dialogs in front of a user, over a real document and the test handler.
#pragma once

#include <algorithm>

#include "host/test/dialog_driver.h"
#include "plugin/core/user_interface.h"
#include "tests/plugin/model/workflow/fixture.h"
#include "tests/support/text.h"

using ShownTexts = std::vector<std::string>;

inline i64 linesLoggedWith(const std::string& words) {
  return std::ranges::count_if(hostTest_Log(),
                               [&](const std::string& line) { return line.find(words) != line.npos; });
}

// Whatever else a test does in a dialog: everything in it fits, and no label is missing.
inline void expectSoundLayout(IKDMDialog dialog) {
  EXPECT_EQ(hostTest_Misfits(dialog), ShownTexts{});
  EXPECT_EQ(linesLoggedWith("no text for"), 0) << testing::PrintToString(hostTest_Log());
}

class AnsweredDialogs : public Workflows {
 protected:
  ~AnsweredDialogs() override { EXPECT_EQ(m_awaited, 0) << "a dialog never came"; }

  // In the next run of this layout the user acts, and then presses the button if it is still open.
  void answer(i32 layout, i32 button, std::function<void(IKDMDialog)> act = nullptr) {
    ++m_awaited;
    hostTest_AnswerDialog(layout, [this, button, act](IKDMDialog dialog) {
      --m_awaited;
      expectSoundLayout(dialog);
      if (act) act(dialog);
      EXPECT_TRUE(hostTest_HasEnded(dialog) || hostTest_Press(dialog, button));
    });
  }

  static SigningDialogs& dialogs() { return *gpMain->GetDialogs(); }
  static CQSText words(const std::string& bytes) { return ::text(bytes.c_str()); }
  static void lock(const std::string& key) {
    hostTest_AdminPrefs(1);
    CPrefsCab("FeatureLockdown").setBool(("Security:" + key).c_str(), false);
    hostTest_AdminPrefs(0);
  }
  static void addHandler(const char* filter) {
    const _t_VeraneHandlerRec record = TestHandler::record(filter);
    hostVerane_RegisterFilter(0, &record);
  }

 private:
  i32 m_awaited = 0;
};
