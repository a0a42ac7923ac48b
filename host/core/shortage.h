// What the system lacked in this run.
#pragma once

#include "host/api/error.h"

namespace host {

// The code of the error that it led to first, or 0. Much carries on after such an error, and takes what it
// couldn't read or write for damaged: whoever is about to tell of damage looks here before.
inline i32 shortage = 0;

inline void noteShortage(i32 code) {
  if (shortage == 0) shortage = code;
}

}  // namespace host
