// The plug-in's texts in the user's language. The host finds them in the string dictionaries of the language
// module, else in those of the plug-in itself.
//
// Code that shows a text asks by id: miGetQSText fills a host text (as CQSText::set does), mdGetString a
// buffer of bytes in the encoding of menus and dialogs. Without the host's string service all texts are
// empty.
#pragma once

#include "host/api/extra.h"
#include "plugin/foundation/text/string_ids.h"

// The host's string service. Held from the start, or else the first look-up, until terminate.
void AcquireZStringSuites();
void ReleaseZStringSuites();

// Empties the text first, so that an id without a text leaves it empty. Nothing for a null text.
void miGetQSText(StrIDS id, _t_QSTextRec* text);
// Cut to the size, which counts the zero byte, between two characters. Null when the text is empty.
char* mdGetString(StrIDS id, char* buffer, size_t size);
// Without the "&" that marks the letter for the keyboard; "&&" stands for a plain one.
char* mdGetButtonString(StrIDS id, char* buffer, size_t size);

// As miGetQSText, but a number that is no id leaves the text as it was.
void miGetZStringEx(StrIDS id, _t_QSTextRec* text);
inline char* miGetZString(StrIDS id, char* buffer, size_t size) { return mdGetString(id, buffer, size); }
// By tag, "$$$IDS_STATUS_VALID", in the module that the host looks in at the moment.
void miGetZStringExRaw(const char* tag, _t_QSTextRec* text);
char* miGetZStringRaw(const char* tag, char* buffer, size_t size);

// The id of "IDS_STATUS_VALID"; IDS_COUNT when there is none.
StrIDS miGetZStringID(const char* name);
// Null when the number is no id.
const char* miGetZStringTagName(StrIDS id);

// By which the string service knows the plug-in; null without that service.
void* miGetZStringAccess();
// Adds a text for all later look-ups, those of dialog layouts too: "$$$key=text" in the encoding of menus and
// dialogs. The reference is that of miGetZStringAccess.
void miAddZString(void* accessReference, const char* entry);
