// What the sections of a file say about each object, one after the other.
#pragma once

#include <algorithm>
#include <span>

#include "host/cos/cross_references.h"

namespace host::cos {

// Whether an entry stood there when the revision of this age was signed.
inline bool isSigned(const Entry& entry, i32 signedAge) { return entry.age >= signedAge; }

// The entries of one object, the newest first: those that came later, then the one that was signed, and
// behind it the drafts. These are copies that were superseded before the signature. Nobody saw them when he
// signed, but some readers find them once the file has grown.
struct History {
  // A free one for an object that no section lists.
  Entry newest() const { return !later.empty() ? later[0] : !then.empty() ? then[0] : Entry(); }
  std::span<const Entry> drafts() const { return then.empty() ? then : then.subspan(1); }
  std::span<const Entry> later, then;
};

// All entries of one object, when the signed revision has this age.
inline History historyOf(std::span<const Entry> entries, i32 signedAge) {
  const auto then =
      std::ranges::find_if(entries, [&](const Entry& entry) { return isSigned(entry, signedAge); });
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

// The newest draft of a kind; null when there is none.
inline const Entry* draftLike(const History& history, bool (Entry::*isWanted)() const) {
  const std::span<const Entry> drafts = history.drafts();
  const auto draft = std::ranges::find_if(drafts, isWanted);
  return draft == drafts.end() ? nullptr : &*draft;
}

}  // namespace host::cos
