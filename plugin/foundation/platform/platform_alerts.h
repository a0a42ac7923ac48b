// Plain questions with a fixed set of buttons. Reports to the user go through the error handler.
#pragma once

#include <cstdarg>

#include "plugin/foundation/platform/strings_resource.h"

struct _t_QVDoc;

// --- messages as bytes, in the encoding of menus and dialogs ---
//
// Icons: 0 error, 1 warning, 2 rejected text, 3 question; any other none.
// Buttons: 0 OK; 1 OK, Cancel; 2 Yes, No; 3 Yes, No, Cancel.
// Answers: 1 OK, 2 Cancel, 3 No, 4 Yes; 0 for other buttons. Arguments without a name are not used.

i32 mdAlertText(i32 icon, i32 buttons, i32, const char* message);
// Formatted as by printf, cut behind 4,239 bytes.
i32 mdAlertDoIt(i32 icon, i32 buttons, i32, const char* format, va_list arguments);
i32 mdAlertStr(i32 icon, i32 buttons, i32, const char* format, ...);
// The format is one of the plug-in's texts.
template <class... Arguments>
i32 mdAlertEx(i32 icon, i32 buttons, i32 unused, StrIDS id, Arguments... arguments) {
  char format[2050];
  return mdAlertStr(icon, buttons, unused, mdGetString(id, format, sizeof format) ? format : "",
                    arguments...);
}
template <class... Arguments>
i32 mdAlert(i32 buttons, i32 unused, StrIDS id, Arguments... arguments) {
  return mdAlertEx(0, buttons, unused, id, arguments...);
}

// The label of 0 OK, 1 Cancel, 2 Yes, 3 No. Read once.
const char* GetButtonString(i32 button);

// --- messages as texts, above the window of a document, which may be null ---
//
// Icons: 1 error, 2 rejected text, 3 warning or question.
// Buttons: 1 OK; 2 OK, Cancel; 3 Yes, No; 4 Yes, No, Cancel.
// Answers: 1 OK, 2 Cancel, 3 Yes, 4 No; 0 when the host fails.

// A null label leaves the host's own one.
i32 miQVAlertEx(_t_QVDoc* parent, i32 icon, i32 buttons, _t_QSTextRec* message, _t_QSTextRec* label1,
                _t_QSTextRec* label2, _t_QSTextRec* label3, i32 beep);
inline i32 miQVAlert(_t_QVDoc* parent, i32 icon, i32 buttons, _t_QSTextRec* message, i32 beep) {
  return miQVAlertEx(parent, icon, buttons, message, nullptr, nullptr, nullptr, beep);
}
// One of the plug-in's texts, "%s" in it replaced by the insert, which may be null.
i32 miQVAlertCode(_t_QVDoc* parent, i32 icon, i32 buttons, StrIDS id, _t_QSTextRec* insert, i32 beep);
// The same two with bytes in the encoding of menus and dialogs.
i32 miQVAlertChar(_t_QVDoc* parent, i32 icon, i32 buttons, const char* message, i32 beep);
i32 miQVAlertCodeEx(_t_QVDoc* parent, i32 icon, i32 buttons, StrIDS id, const char* insert, i32 beep);
