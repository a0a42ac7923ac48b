// Errors that the host doesn't know until the plug-in tells it their texts.
#pragma once

#include <string>

#include "host/api/support.h"
#include "plugin/foundation/text/string_ids.h"
#include "plugin/foundation/text/text.h"

// A new code each time.
inline i32 registerError(StrIDS message, const char* detail = "") {
  constexpr i32 kSeverity = 3;
  CQSText text;
  text.set(message);
  const std::string words = text.getString(nullptr, CQSText::kUserInterface) + std::string(detail);
  return hostQuenSupport_RegisterErrorString(kSeverity, words.c_str());
}
