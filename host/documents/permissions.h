// What may be done with a document: grants first, then what a test refuses, then the certified document's
// handler.
#pragma once

#include <set>
#include <utility>

#include "host/api/types.h"

namespace host {

struct Permissions {
  using Pair = std::pair<u32, u32>;  // object, operation
  std::set<Pair> granted, refused;
};

// Refused for this document while no grant holds.
void refusePermission(_t_PDDoc* doc, u32 object, u32 operation);

}  // namespace host
