// Texts of a comparison in one expression: those that are the same in every language, and the plug-in's own.
#pragma once

#include "plugin/foundation/text/localised.h"

inline CQSText literal(const char* characters) {
  CQSText text;
  text.set(characters);
  return text;
}

// With the number in the place of "%d".
inline CQSText localised(StrIDS id, i32 number) {
  CQSText text = localised(id), digits;
  digits.set(number);
  text.replace("%d", digits);
  return text;
}
