// A document as another program may show it that takes other copies of its objects; `updates/views.h` tells
// which.
#pragma once

#include <string>
#include <vector>

#include "host/cos/cross_references.h"

namespace host::cos {

struct ReaderView {
  std::string trailer;          // that names its catalog
  std::vector<Entry> entries;   // where they differ from what the file says, by number
  bool drawsWithoutBox = true;  // looks that lack a /BBox
  std::vector<i64> misread;     // where the data of streams begin that hold something else, in their order
};

}  // namespace host::cos
