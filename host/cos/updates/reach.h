// All that can be reached from some references, in one revision of a file.
#pragma once

#include <functional>
#include <unordered_set>
#include <vector>

#include "host/cos/updates/stored_objects.h"

namespace host::cos {

struct Reach {
  struct Found {
    const Entry* entry;
    const StoredObject* object;
  };
  std::vector<Found> objects;       // with the object streams that hold them
  std::vector<u32> nowhere;         // numbers that no object has
  std::unordered_set<u32> numbers;  // of both
};

// Raises kErrFailed for an object that readers may not agree on, and for a reference with another generation
// than its object has.
Reach reachFrom(const std::vector<Reference>& references, StoredObjects& objects, i32 age);

}  // namespace host::cos
