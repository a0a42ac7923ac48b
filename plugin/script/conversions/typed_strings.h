// Strings that stand for numbers, dates and truth values, as the values that they mean. Texts are 8-bit,
// those of the UCS operations FE FF and UTF-16BE.
#pragma once

#include "host/api/script.h"
#include "plugin/foundation/text/strings.h"

enum StringMeaning : i32 {
  kPlainString = 0,
  kIntegerString = 1,
  kFloatString = 2,
  kDateString = 3,  // "D:2004"
  kBooleanString = 4,
};

// White space in front doesn't count. Null is a plain string.
StringMeaning QJVUtilGetValueType(const char* text);
StringMeaning QJVUtilGetValueTypeUCS(const char* text);

// The engine owns the value, so the caller has opened a bracket.
_s_JVValRec* QJVUtilStringToValue(_s_JVContextRec* context, const char* text);
// Behind its mark the text is in this one of the host's Unicode formats: 0 UTF-16BE, 1 machine order.
_s_JVValRec* QJVUtilStringToValueUCS(_s_JVContextRec* context, const char* text, i32 format = 0);

// Digits with at most one point, and a sign in front. A sign alone counts as a number, …
bool QJVUtilIsNumber(const char* text);
// … but not here, where there is a digit behind each point too.
bool QJVUtilIsNumberUCS(const char* text);
// White space at the ends doesn't count.
bool QJVUtilHasOnly(const char* text, const char* allowed);
bool QJVUtilHasOnlyUCS(const char* text, const char* allowed);

inline double QJVUtilGetDoubleValue(const char* text) { return mdAtof(text); }
inline i32 QJVUtilGetIntValue(const char* text) { return miAtol(text); }

// The digits behind the first point of a format: 2 for "%.2f", 0 when there are none.
i32 ExtractPrecision(const char* format);
