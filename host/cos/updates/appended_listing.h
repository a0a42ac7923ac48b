// What one save lists: in a stream of cross-references, or in a table, with perhaps a stream beside it for
// what only newer readers know.
#pragma once

#include <map>
#include <vector>

#include "host/cos/updates/stored_objects.h"

namespace host::cos {

// The sections that one save wrote: one, or two tables.
struct AppendedSections {
  // The older one has this index.
  AppendedSections(const CrossReferences& references, size_t index);

  bool areTwo() const { return &first != &last; }
  // Null when nothing was said of it before the save.
  const Entry* before(u32 number) const { return references.find(number, previousAge); }

  const CrossReferences& references;
  const Section &first, &last, &previous;
  const i32 age, previousAge;  // of the last one, and of the one before the save
};

struct AppendedListing {
  bool hasInUse(u32 number) const {
    const auto entry = entries.find(number);
    return entry != entries.end() && entry->second.isInUse();
  }

  std::map<u32, Entry> entries;
  i64 end = 0;             // behind the sections
  std::vector<i64> words;  // where "xref" and "trailer" end
};

// The save wrote these streams of cross-references, its own section among them. Raises kErrFailed when
// readers may not agree on what is listed, or go by another trailer.
AppendedListing readAppendedListing(StoredObjects& objects, const AppendedSections& sections,
                                    const std::vector<const StoredObject*>& streams);

}  // namespace host::cos
