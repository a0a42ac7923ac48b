// The test driver for dialogs: a test says beforehand what the user will do in one, and looks at it
// meanwhile.
//
//   hostTest_AnswerDialog(139, [](IKDMDialog dialog) {
//     EXPECT_TRUE(hostTest_Press(dialog, "invs"_item));
//     hostTest_Press(dialog, kKDMOK);
//   });
//
// The log has "dialog 139 is shown" for every run.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "host/api/dialogs.h"
#include "host/test/driver.h"

// --- before the dialog comes ---

// For the next run of this layout, once it is shown. A run without an answer gets Cancel pressed; one that
// the answer leaves open too, after 100,000 idle passes.
void hostTest_AnswerDialog(i32 layout, std::function<void(IKDMDialog)> answer);
// An answer that presses these items in turn.
void hostTest_AnswerByPressing(i32 layout, std::vector<i32> items);
// For the next colour picker that is pressed, or the next colour chooser.
void hostTest_PickColor(const _t_QSRGBColor* colour);
// Each hostQuenViewTansyrel_ProcessWindowEvents runs the next one.
void hostTest_QueueEvent(std::function<void()> event);
// Found before the modules' layouts.
void hostTest_AddLayout(i32 layout, const char* text);
// Acquiring it gives null from now on.
void hostTest_WithholdSuite(const char* name);

// --- acting: 0 when the item is missing, hidden or disabled, or the run has ended ---

// A button, check box or radio button.
HostBool hostTest_Press(IKDMDialog, i32 item);
// An entry of a list; -1 deselects all of a list box.
HostBool hostTest_Choose(IKDMDialog, i32 item, i32 index);
HostBool hostTest_Type(IKDMDialog, i32 item, const char16_t* text);
HostBool hostTest_PickTab(IKDMDialog, i32 item, i32 index);
// Answers what the dialog's track procedure does.
i32 hostTest_Key(IKDMDialog, i32 virtualKey);
// The user moves or resizes it.
void hostTest_SetBounds(IKDMDialog, const _t_QSRect* bounds);

// --- looking, without the suites ---

// Texts are UTF-8. An item that is missing is not seen.
struct ShownItem {
  bool isSeen = false;
  bool isEnabled = false;
  bool isOn = false;
  std::string text;
  std::vector<std::string> entries;
  i32 selected = -1;  // the first
  i32 value = 0, maximum = 0;
  _t_QSRect bounds;
};
ShownItem hostTest_Item(IKDMDialog, i32 item);
bool hostTest_HasEnded(IKDMDialog);
// One line for each item that is seen and sticks out of its cluster, tab or dialog, overlaps another, or is
// too small for its text or the entries of its popup.
std::vector<std::string> hostTest_Misfits(IKDMDialog);
