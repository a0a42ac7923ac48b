#include "plugin/foundation/platform/platform_alerts.h"

#include <iterator>

#include "host/api/unix.h"
#include "host/api/view.h"
#include "plugin/foundation/base/guard.h"
#include "plugin/foundation/platform/platform.h"
#include "plugin/foundation/text/strings.h"
#include "plugin/foundation/text/text.h"

namespace {

struct Button {
  i32 label = 0;
  i32 answer = 0;
};
constexpr Button kOK{0, 1}, kCancel{1, 2}, kYes{2, 4}, kNo{3, 3};

struct ButtonSet {
  i32 count = 0;
  Button buttons[3] = {};
};
constexpr ButtonSet kButtonSets[] = {
    {1, {kOK}}, {2, {kOK, kCancel}}, {2, {kYes, kNo}}, {3, {kYes, kNo, kCancel}}};

constexpr i32 kIcons[] = {1, 3, 2, 3};

// By button set and button pressed.
constexpr i32 kTextAnswers[5][4] = {{}, {0, 1}, {0, 1, 2}, {0, 3, 4}, {0, 3, 4, 2}};

CQSText fromUserInterface(const char* bytes) {
  CQSText text;
  text.set(bytes, CQSText::kUserInterface);
  return text;
}

}  // namespace

// --- messages as bytes ---

i32 mdAlertText(i32 icon, i32 buttons, i32, const char* message) {
  const ButtonSet set =
      buttons >= 0 && buttons < std::ssize(kButtonSets) ? kButtonSets[buttons] : ButtonSet{};
  const char* labels[3] = {};
  for (i32 i = 0; i < set.count; ++i) labels[i] = GetButtonString(set.buttons[i].label);
  const i32 shownIcon = icon >= 0 && icon < std::ssize(kIcons) ? kIcons[icon] : 0;
  const i32 pressed = hostQuenView_Alert(shownIcon, message, labels[0], labels[1], labels[2], 1);
  if (!set.count) return 0;
  // An alert that ends without a button counts as refused.
  return set.buttons[(pressed >= 1 && pressed <= set.count ? pressed : set.count) - 1].answer;
}

i32 mdAlertDoIt(i32 icon, i32 buttons, i32 unused, const char* format, va_list arguments) {
  char message[4240];
  miVsnprintfSAFE(message, sizeof message, format, arguments);
  return mdAlertText(icon, buttons, unused, message);
}

i32 mdAlertStr(i32 icon, i32 buttons, i32 unused, const char* format, ...) {
  va_list arguments;
  va_start(arguments, format);
  const i32 answer = mdAlertDoIt(icon, buttons, unused, format, arguments);
  va_end(arguments);
  return answer;
}

const char* GetButtonString(i32 button) {
  static constexpr const char* kNames[][2] = {
      {"qvOKButton", "OK"}, {"qvCancelButton", "Cancel"}, {"qvYesButton", "Yes"}, {"qvNoButton", "No"}};
  static const char* labels[std::size(kNames)] = {};
  const auto [name, label] = kNames[button];
  if (!labels[button])
    labels[button] = gRootWidget ? hostUnix_GetWidgetResourceString(gRootWidget, name, label) : label;
  return labels[button];
}

// --- messages as texts ---

i32 miQVAlertEx(_t_QVDoc* parent, i32 icon, i32 buttons, _t_QSTextRec* message, _t_QSTextRec* label1,
                _t_QSTextRec* label2, _t_QSTextRec* label3, i32 beep) {
  AlertParams alert;
  alert.parent = parent;
  alert.icon = icon;
  alert.message = message;
  alert.beep = static_cast<HostBool>(beep);
  alert.button[0].label = label1;
  alert.button[1].label = label2;
  alert.button[2].label = label3;
  alert.buttonSet = static_cast<u16>(buttons);
  const i32 pressed = guard([&] { return hostQuenView_AlertWithParams(&alert); }, fail(0));
  const bool known = buttons >= 1 && buttons <= 4 && pressed >= 1 && pressed <= 3;
  return known ? kTextAnswers[buttons][pressed] : 0;
}

i32 miQVAlertCode(_t_QVDoc* parent, i32 icon, i32 buttons, StrIDS id, _t_QSTextRec* insert, i32 beep) {
  return guard(
      [&] {
        CQSText message;
        message.set(id);
        if (insert) hostQSExtra_TextReplaceCString(message, "%s", insert);
        return miQVAlert(parent, icon, buttons, message, beep);
      },
      fail(0));
}

i32 miQVAlertChar(_t_QVDoc* parent, i32 icon, i32 buttons, const char* message, i32 beep) {
  return guard([&] { return miQVAlert(parent, icon, buttons, fromUserInterface(message), beep); }, fail(0));
}

i32 miQVAlertCodeEx(_t_QVDoc* parent, i32 icon, i32 buttons, StrIDS id, const char* insert, i32 beep) {
  return guard(
      [&] {
        return miQVAlertCode(parent, icon, buttons, id, insert ? fromUserInterface(insert) : CQSText(nullptr),
                             beep);
      },
      fail(0));
}
