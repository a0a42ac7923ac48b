// Alerts with a set of buttons, told apart by what was answered. Reports to the user go through the error
// handler; these are the plain questions underneath.
#pragma once

#include "plugin/foundation/string_ids.h"
#include "plugin/foundation/text.h"

enum AlertAnswer : i32 {
  kAlertNone = 0,  // it could not be shown
  kAlertOK = 1,
  kAlertCancel = 2,
  kAlertNo = 3,
  kAlertYes = 4,
};

// --- messages as bytes, in the encoding of menus and dialogs ---

// Buttons: 0 OK; 1 OK, Cancel; 2 Yes, No; 3 Yes, No, Cancel. Icons: 0 error, 1 warning, 2 rejected text,
// 3 question; any other none. The third argument of each is not used.
AlertAnswer mdAlertText(i32 icon, i32 buttons, i32, const char* message);
// Formatted as by printf, cut behind 4,239 bytes.
AlertAnswer mdAlertDoIt(i32 icon, i32 buttons, i32, const char* format, va_list arguments);
AlertAnswer mdAlertStr(i32 icon, i32 buttons, i32, const char* format, ...)
    __attribute__((format(printf, 4, 5)));
// The format is one of the plug-in's texts.
AlertAnswer mdAlertEx(i32 icon, i32 buttons, i32, StrIDS id, ...);
AlertAnswer mdAlert(i32 buttons, i32, StrIDS id, ...);
// Of button 0 OK, 1 Cancel, 2 Yes, 3 No. Read once.
const char* GetButtonString(i32 button);

// --- messages as texts, above a document's window ---

// Button sets: 1 OK; 2 OK, Cancel; 3 Yes, No; 4 Yes, No, Cancel. A null label leaves the host's own one. A
// host error answers kAlertNone.
AlertAnswer miQVAlertEx(_t_QVDoc* parent, i32 icon, u16 buttonSet, _t_QSTextRec* message,
                        _t_QSTextRec* label1, _t_QSTextRec* label2, _t_QSTextRec* label3, bool beep);
AlertAnswer miQVAlert(_t_QVDoc* parent, i32 icon, u16 buttonSet, _t_QSTextRec* message, bool beep);
// One of the plug-in's texts, "%s" in it replaced by the insert, which may be null.
AlertAnswer miQVAlertCode(_t_QVDoc* parent, i32 icon, u16 buttonSet, StrIDS id, const _t_QSTextRec* insert,
                          bool beep);
// The same two with bytes in the encoding of menus and dialogs.
AlertAnswer miQVAlertChar(_t_QVDoc* parent, i32 icon, u16 buttonSet, const char* message, bool beep);
AlertAnswer miQVAlertCodeEx(_t_QVDoc* parent, i32 icon, u16 buttonSet, StrIDS id, const char* insert,
                            bool beep);
