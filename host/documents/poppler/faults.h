// The library carries on whatever it meets, and only says so.
#pragma once

#include <Error.h>
#include <GlobalParams.h>

#include <filesystem>
#include <string_view>

#include "host/api/types.h"
#include "host/core/shortage.h"

namespace host {

// So many were met by now. What was drawn or read while it grew isn't complete.
inline u64 faults = 0;

// What it knows of Chinese, Japanese and Korean is a package of its own.
inline bool lacksLanguages(std::string_view fault) {
  const bool isAboutOne = fault.find("CMap") != fault.npos || fault.find("language pack") != fault.npos;
  return isAboutOne && !std::filesystem::exists("/usr/share/poppler/cMap");
}

// Hears of them from the library. Warnings are about what it could mend.
inline void countFault(ErrorCategory category, Goffset, const char* fault) {
  if (category == errSyntaxWarning) return;
  ++faults;
  if (lacksLanguages(fault)) noteShortage(kErrNoLanguage);
}

// Before anything else of the library. It stays ready, since it reads its lists of names anew whenever it has
// had no user, which takes longer than to draw a comment.
inline void startLibrary() { static const GlobalParamsIniter parameters{countFault}; }

}  // namespace host
