// The readers that people trust, and which copies of objects each of them takes once it repairs a file: it
// drops the cross-references then, and goes by what it meets. All of this was found out by trials.
#pragma once

#include <span>
#include <vector>

#include "host/cos/cross_references.h"

namespace host::cos {

struct Reader {
  // Copies in the file itself are preferred, or those in object streams.
  enum class Preferred : u8 { kNone, kPlain, kPacked } preferred;
  // Which copies count, and whether a reference must name the right one.
  enum class Generation : u8 { kAny, kFirst, kHighest } generation;
  bool heedsGenerations;
  // Which trailer names the catalog. The first table must have an /ID.
  enum class Trailer : u8 { kLast, kLastTable, kFirstTable } trailer;
  enum class Habit : u8 {
    kNone,
    // What stands in object streams is lost, and more. Most files would be refused for that, so it counts
    // only where the file is known to be repaired.
    kLosesObjects,
    // An object that once was a stream whose length had to be looked up keeps the dictionary of that.
    kKeepsFirstDictionary,
    // When an update begins no line, that and all that follows can be taken for a string.
    kMayLoseUpdates,
    // Without repairing anything, what only a table frees stays, and lower generations replace no higher
    // ones.
    kNeedsNoRepair
  } habit;
};

// One for each way in which they do that.
std::span<const Reader> readers();

// Of one object, the newest first.
using Copies = std::vector<const Entry*>;
// Null when there is none.
const Entry* chosenBy(const Reader& reader, Copies copies);

}  // namespace host::cos
