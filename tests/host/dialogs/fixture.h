// The dialog manager as a plug-in meets it: through its suites, with layouts of the test's own.
#pragma once

#include <gtest/gtest.h>

#include <algorithm>

#include "host/api/tansyrel.h"
#include "host/api/toolkit.h"
#include "host/test/dialog_driver.h"

template <class Suite>
const Suite& suite() {
  void* acquired = nullptr;
  const SuiteName& wanted = kDialogSuites[Suite::kRow];
  hostQuenViewTansyrel_GetSuiteAccess()->acquire(wanted.name, wanted.version, &acquired);
  return *static_cast<const Suite*>(acquired);
}

class DialogManager : public testing::Test {
 protected:
  static constexpr i32 kLayout = 900;

  void define(const std::string& elements, i32 layout = kLayout) const {
    hostTest_AddLayout(layout, ("dialog \"Test\"\n" + elements).c_str());
  }
  // Gives back the number that ended the dialog, or kKDMCancel when none could be made. What
  // happens inside comes from the answers a test has left with hostTest_AnswerDialog, so those
  // must be set before this call.
  i32 run(i32 (*init)(IKDMDialog) = nullptr, i32 layout = kLayout) const {
    return conversion.Modal(hostQuenViewTansyrel_GetPluginRef(), "", layout, 0, init, nullptr, 0, nullptr);
  }
  // Shown, but not modal.
  IKDMDialog make(const std::string& elements) const {
    // This layout takes the place of kLayout, which is then opened without an init procedure.
    define(elements);
    const IKDMDialog dialog = conversion.CreateDialog(hostQuenViewTansyrel_GetPluginRef(), "", kLayout, 0,
                                                      nullptr, nullptr, 0, nullptr);
    dialogs.Show(dialog, 1);
    return dialog;
  }

  static std::string sides(const _t_QSRect& rect) {
    return std::to_string(rect.left) + " " + std::to_string(rect.top) + " " + std::to_string(rect.right) +
           " " + std::to_string(rect.bottom);
  }
  static std::string placeOf(IKDMDialog dialog, i32 item) {
    return sides(hostTest_Item(dialog, item).bounds);
  }
  // Looks for the words anywhere in a line, so a test can name just the part of a message it cares
  // about.
  static bool isLogged(const std::string& words) {
    return std::ranges::any_of(hostTest_Log(),
                               [&](const std::string& line) { return line.find(words) != line.npos; });
  }

  const KDMDialogSuite& dialogs = suite<KDMDialogSuite>();
  const KDMUITConversionSuite& conversion = suite<KDMUITConversionSuite>();
  const KDMItemSuite& items = suite<KDMItemSuite>();
};
