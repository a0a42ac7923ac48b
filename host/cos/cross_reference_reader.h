// Reads the tables and streams of cross-references in a file.
#pragma once

#include "host/cos/cross_references.h"

namespace host::cos {

// All of them, from the end of the file on.
struct Chain {
  std::deque<Section> sections;  // newest first
  std::vector<Entry> entries;
};
// Nullopt when it is damaged. Positions in the file count from base, where its header stands.
std::optional<Chain> readChain(const FileBytes& file, i64 base);

// One table or stream by itself.
struct Listing {
  std::vector<Entry> entries;
  i64 trailer = 0;  // of a table: the position behind that word
  // Something was forgiven, which other readers might take otherwise.
  bool isSloppy = false;
  // poppler and pdf.js number such a subsection of a table from 0.
  bool beginsWithFreeOne = false;
};
// Nullopt when it is damaged. The file begins with its header.
std::optional<Listing> readListing(const FileBytes& file, i64 at);

}  // namespace host::cos
