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

// What the script's object or a cabinet gives, either of which may be null, goes before the run's settings.
// The date is now when it gives none. Refuses entries that say nothing here.
Statement readStatement(_s_JVObjectRec* info);
Statement readStatement(_t_QSCabinet* info);
