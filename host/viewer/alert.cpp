// Alerts: the user's next answer presses a button; without one the last button shown is pressed.
#include <array>
#include <optional>
#include <string>

#include "host/api/view.h"
#include "host/core/journal.h"
#include "host/core/provide.h"
#include "host/values/text.h"
#include "host/viewer/records.h"
#include "host/viewer/user.h"

namespace host {
namespace {

using Labels = std::array<std::optional<std::string>, 3>;  // none: no button

struct Alert {
  i32 icon = 0;
  std::string title, message;
  Labels buttons;
  std::optional<std::string> checkBox;
};

// Notes the alert with its answer: the button pressed has a star, the box an x.
User::AlertAnswer ask(const Alert& alert) {
  i32 last = 0;
  for (i32 i = 0; i < 3; ++i)
    if (alert.buttons[i]) last = i + 1;
  const User::AlertAnswer answer = next(user().alerts).value_or(User::AlertAnswer{last, false});
  std::string line = "alert " + std::to_string(alert.icon) + ": ";
  if (!alert.title.empty()) line += alert.title + ": ";
  line += alert.message;
  if (alert.checkBox) line += (answer.ticksBox ? " [x] " : " [ ] ") + *alert.checkBox;
  for (i32 i = 0; i < 3; ++i)
    if (alert.buttons[i]) line += (answer.button == i + 1 ? " <*" : " <") + *alert.buttons[i] + '>';
  const bool isShown = answer.button >= 1 && answer.button <= 3 && alert.buttons[answer.button - 1];
  if (!isShown) line += " has no button " + std::to_string(answer.button);
  note(line);
  user().alertsRead.push_back(alert.message);
  if (!isShown) throw HostError{kErrBadParameter, "the queued answer presses a button that isn't shown"};
  return answer;
}

Labels standardLabels(u16 buttonSet) {
  switch (buttonSet) {
    case 1:
      return {"&OK", std::nullopt, std::nullopt};
    case 2:
      return {"&OK", "&Cancel", std::nullopt};
    case 3:
      return {"&Yes", "&No", std::nullopt};
    case 4:
      return {"&Yes", "&No", "&Cancel"};
    default:
      return {};
  }
}

i32 alertWithParams(AlertParams* params) {
  if (!params) return 0;
  const AlertParams given = readRecord(params);
  Alert alert{given.icon, utf8(given.title), utf8(given.message), standardLabels(given.buttonSet), {}};
  for (i32 i = 0; i < 3; ++i) {
    const auto& button = given.button[i];
    if (!alert.buttons[i] && !button.shown) continue;
    if (button.label)
      alert.buttons[i] = utf8(button.label);
    else if (!alert.buttons[i])
      alert.buttons[i] = i == 0 ? "&OK" : "&Cancel";
  }
  if (!alert.buttons[0] && !alert.buttons[1] && !alert.buttons[2]) alert.buttons[0] = "&OK";
  if (given.checkBoxShown)
    alert.checkBox = given.checkBoxLabel ? utf8(given.checkBoxLabel) : "Do not show this message again";
  const User::AlertAnswer answer = ask(alert);
  if (given.checkBoxShown && answer.ticksBox) params->checkBoxValue = 1;
  return answer.button;
}

i32 alertWithBytes(i32 icon, const char* message, const char* button1, const char* button2,
                   const char* button3, HostBool) {
  Alert alert{icon, {}, message ? message : "", {}, {}};
  const char* labels[] = {button1, button2, button3};
  for (i32 i = 0; i < 3; ++i)
    if (labels[i]) alert.buttons[i] = labels[i];
  if (!button1 && !button2 && !button3) alert.buttons[0] = "&OK";
  return ask(alert).button;
}

const Provided provided{{hostQuenView_AlertWithParams, alertWithParams},
                        {hostQuenView_Alert, alertWithBytes}};

}  // namespace
}  // namespace host
