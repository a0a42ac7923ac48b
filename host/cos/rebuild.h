// Damaged files: finds the objects where they stand, without cross-references.
#pragma once

#include <string>
#include <vector>

#include "host/cos/cross_references.h"

namespace host::cos {

struct FoundObjects {
  std::vector<Entry> entries;  // in the order of the file; the last one of a number counts
  std::string trailer;         // the last one, if possible with a /Root
};

FoundObjects findObjects(const FileBytes& file);

}  // namespace host::cos
