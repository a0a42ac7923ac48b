// What the sections of a file say about each object, one after the other.
#pragma once

#include <algorithm>
#include <span>

#include "host/cos/cross_references.h"

namespace host::cos {

// The entries of one object that were signed, and those that came later; the newest first.
struct History {
  // A free one for an object that no section lists.
  Entry newest() const { return !later.empty() ? later[0] : !then.empty() ? then[0] : Entry(); }
  std::span<const Entry> later, then;
};

// All entries of one object, when the signed revision has this age.
inline History historyOf(std::span<const Entry> entries, i32 signedAge) {
  const auto then = std::ranges::find_if(entries, [&](const Entry& entry) { return entry.age >= signedAge; });
  return {{entries.begin(), then}, {then, entries.end()}};
}

// Calls procedure(History) for each object, by ascending number.
template <class Procedure>
void eachHistory(std::span<const Entry> entries, i32 signedAge, Procedure procedure) {
  while (!entries.empty()) {
    const auto isOther = [&](const Entry& entry) { return entry.number != entries[0].number; };
    const auto end = std::ranges::find_if(entries, isOther);
    procedure(historyOf({entries.begin(), end}, signedAge));
    entries = {end, entries.end()};
  }
}

}  // namespace host::cos
