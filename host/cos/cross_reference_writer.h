// The entries of one revision as they stand in its file, in a table or in a stream.
#pragma once

#include <string>
#include <vector>

#include "host/cos/cross_references.h"

namespace host::cos {

// Both take them by number, and count positions from base, where the header of the file stands.

// From "xref" to the trailer.
std::string crossReferenceTable(const std::vector<Entry>& entries, i64 base);

struct CrossReferenceStream {
  std::string keys;  // of its dictionary, which is the trailer too
  std::string data;
};
CrossReferenceStream crossReferenceStream(const std::vector<Entry>& entries, i64 base);

}  // namespace host::cos
