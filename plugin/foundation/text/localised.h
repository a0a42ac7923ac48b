// One of the plug-in's own texts in the user's language, in one expression.
#pragma once

#include "plugin/foundation/text/text.h"

inline CQSText localised(StrIDS id) {
  CQSText text;
  text.set(id);
  return text;
}
