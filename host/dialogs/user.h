// The user in front of a dialog. There is no screen: whoever stands for him queues an answer for the dialog
// that is to come, and acts in it through the functions here.
#pragma once

#include <deque>
#include <functional>
#include <map>
#include <optional>
#include <string_view>

#include "host/api/dialogs.h"

namespace host::dialogs {

// Called once the dialog is shown. It may let time pass, and run further dialogs. If it leaves the dialog
// open, idle procedures get a long time to end it before Cancel is pressed.
using Answer = std::function<void(IKDMDialog)>;

struct DialogUser {
  std::map<i32, std::deque<Answer>> answers;  // by layout, one for each run; without one Cancel is pressed
  std::deque<_t_QSRGBColor> colours;          // for colour pickers and the colour chooser
};
DialogUser& dialogUser();

// False when the item is missing, of another kind, hidden or disabled, or the run has ended.

// A button, check box or radio button.
bool press(IKDMDialog dialog, i32 item);
// An entry of a list; -1 deselects all of a list box.
bool choose(IKDMDialog dialog, i32 item, i32 index);
// Replaces the text of a field.
bool type(IKDMDialog dialog, i32 item, std::u16string_view text);
bool pickTab(IKDMDialog dialog, i32 item, i32 index);

// Answers whether the dialog handled the key.
i32 pressKey(IKDMDialog dialog, i32 virtualKey);
void moveOrResize(IKDMDialog dialog, const _t_QSRect& bounds);

bool hasEnded(IKDMDialog dialog);

}  // namespace host::dialogs
