// Stream filters: what a stream's dictionary says, and the work itself, which qpdf does.
#pragma once

#include <string>
#include <vector>

#include "host/cos/objects.h"

namespace host::cos {

struct Filter {
  std::string name;
  std::string cryptFilter = "Identity";
  i32 predictor = 1, colors = 1, bitsPerComponent = 8, columns = 1, earlyChange = 1;
};

std::vector<Filter> filtersOf(ObjectStore& store, Slot dict);
inline bool isDeflated(const std::vector<Filter>& filters) {
  return !filters.empty() && filters[0].name == "FlateDecode";
}

// Undoes the filters in turn and stops at the first one for images. Damaged data gives what can be decoded.
std::string decode(std::string bytes, const std::vector<Filter>& filters);

// The same, with what stood in the way.
struct Decoded {
  std::string bytes;
  bool isDamaged = false;  // other readers might make something else of the data
  bool hasFiltersLeft = false;
};
Decoded decodeAndJudge(std::string bytes, const std::vector<Filter>& filters);

std::string deflate(std::string_view bytes);

}  // namespace host::cos
