// The library carries on whatever it meets, and only says so.
#pragma once

#include <Error.h>

#include "host/api/types.h"

namespace host {

// So many were met by now. What was drawn or read while it grew isn't complete.
inline u64 faults = 0;

// Hears of them from the library. Warnings are about what it could mend.
inline void countFault(ErrorCategory category, Goffset, const char*) {
  faults += category != errSyntaxWarning;
}

}  // namespace host
