// What the signer says about his signature.
#pragma once

#include <string>

#include "host/api/types.h"

// UTF-8; what is empty isn't said.
struct Statement {
  std::string name, reason, location, contact;
  std::string date{};       // as PDF files write it
  std::string shownDate{};  // for people
};

// The script's object, which may be null, goes before the run's settings; the date is now when it gives none.
Statement readStatement(_s_JVObjectRec* info);
