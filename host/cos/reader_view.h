// What another program takes for the objects of a file. It may have repaired the file, and then found other
// copies of them; `updates/views.h` tells which.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "host/cos/cross_references.h"

namespace host::cos {

struct ReaderView {
  std::string trailer;         // that names its catalog
  std::vector<Entry> entries;  // where they differ from what the file says, by number
  // Copies whose dictionary an object has in place of its own value, by number.
  std::map<u32, Entry> otherValues;
  // Else a reference leads to whatever has its number.
  bool heedsGenerations = false;
  // Whether the file is known to make that program read it so. Else it only may, as when the file is damaged.
  bool isCertain = false;
};

}  // namespace host::cos
