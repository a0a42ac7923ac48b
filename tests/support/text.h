// A text of the plug-in from the UTF-8 that a test writes down.
#pragma once

#include "plugin/foundation/text/text.h"

inline CQSText text(const char* utf8) {
  CQSText made;
  made.set(utf8, CQSText::kUnicode, kTextUtf8);
  return made;
}
