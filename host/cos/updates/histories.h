// What the sections of a file say about each object, one after the other.
#pragma once

#include <algorithm>
#include <span>

#include "host/cos/cross_references.h"

namespace host::cos {

// The entries of one object that were signed, and those that came later; the newest first.
struct History {
  std::span<const Entry> later, then;
};

// Calls procedure(History) for each object, by ascending number.
template <class Procedure>
void eachHistory(std::span<const Entry> entries, i32 signedAge, Procedure procedure) {
  const auto isOther = [&](const Entry& entry) { return entry.number != entries[0].number; };
  const auto isSigned = [&](const Entry& entry) { return entry.age >= signedAge; };
  while (!entries.empty()) {
    const auto end = std::ranges::find_if(entries, isOther),
               then = std::find_if(entries.begin(), end, isSigned);
    procedure(History{{entries.begin(), then}, {then, end}});
    entries = {end, entries.end()};
  }
}

}  // namespace host::cos
