// Endings of protected regions (plugin/foundation/base/guard.h) that tell the error log:
//
//   return guard([&] { …; return written; }, logAs(IDS_HFT_ERROR, 0));
#pragma once

#include <utility>

#include "plugin/foundation/base/guard.h"
#include "plugin/foundation/text/string_ids.h"

// Adds an entry to the error log. Nothing while there is no main object to keep one.
void logError(StrIDS message, i32 code);

template <class Result>
auto logAs(StrIDS message, Result result) {
  return [message, result = std::move(result)](const HostError& error) {
    logError(message, error.code);
    return result;
  };
}
inline auto logAs(StrIDS message) {
  return [message](const HostError& error) { logError(message, error.code); };
}
