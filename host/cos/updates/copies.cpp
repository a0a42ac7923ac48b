#include "host/cos/updates/copies.h"

#include <algorithm>

#include "host/cos/updates/appended_revision.h"

namespace host::cos {

Copies::Copies(StoredObjects& objects, size_t signedSection)
    : objects_(objects), references_(objects.references()), signedAge_(references_.ageOf(signedSection)) {
  for (size_t section = 0; section < signedSection; ++section) {
    const i64 start = behindComments(objects.file(), references_.sections()[section + 1].end);
    if (!objects.beginsLine(start)) overlooked_.insert(start);
  }
}

// Where the last one has a later generation, some find none for the references to this one.
std::vector<Entry> Copies::of(u32 number) {
  // Readers may not heed a table that frees it.
  const auto counts = [](const Entry& entry) { return entry.isInUse() || entry.isOfStream; };
  const History history = historyOf(number);
  const Entry* last = nullptr;
  std::vector<Entry> copies;
  for (const Entry& entry : history.later) {
    if (!counts(entry)) continue;
    if (!last || !entry.isPlain() || last->generation < entry.generation)
      copies.push_back(entry);
    else if (last->generation > entry.generation)
      copies.push_back({.number = number});
    if (entry.isPlain() && !isOverlooked(entry)) last = &entry;
  }
  if (!history.then.empty() && counts(history.then[0])) copies.push_back(history.then[0]);
  return copies;
}

bool Copies::isCertain(u32 number) {
  const History history = historyOf(number);
  const std::vector<Entry> copies = of(number);
  return copies.empty() || (copies[0].saysTheSame(history.newest()) && !isOverlooked(copies[0]) &&
                            std::ranges::all_of(copies, &Entry::isPlain) &&
                            std::ranges::none_of(history.then, &Entry::isPacked) &&
                            (copies.size() == 1 || isSigned(copies[1])));
}

bool Copies::isOverlooked(const Entry& entry) {
  const Entry* const stored =
      entry.isPacked() ? references_.find(static_cast<u32>(entry.place), entry.age) : &entry;
  return stored && overlooked_.contains(objects_.behindSpace(stored->place));
}

History Copies::historyOf(u32 number) const {
  return cos::historyOf(references_.entriesOf(number), signedAge_);
}

}  // namespace host::cos
