#include "host/cos/updates/pdfium_entries.h"

#include <algorithm>
#include <unordered_set>

#include "host/cos/updates/breach.h"
#include "host/cos/updates/histories.h"

namespace host::cos {
namespace {

bool isPacked(const Entry& entry) { return entry.kind == Entry::Kind::kCompressed; }

// Whether it stands in the file itself, as its first entry says, and none with a higher generation hides
// that.
bool isInOldestTable(const History& history, i32 oldest) {
  const Entry& first = history.then.empty() ? history.later.back() : history.then.back();
  const auto hides = [&](const Entry& entry) { return entry.generation > first.generation; };
  return first.kind == Entry::Kind::kPlain && first.age == oldest &&
         std::ranges::none_of(history.then, hides) && std::ranges::none_of(history.later, hides);
}

}  // namespace

void checkPdfiumEntries(const CrossReferences& references, i32 signedAge) {
  std::unordered_set<i64> containers;
  for (const Entry& entry : references.entries())
    if (isPacked(entry)) containers.insert(entry.place);

  // To see whether the oldest table is sound, it looks for the object with the lowest number. By then it
  // knows newer streams, and takes the number of an object stream for a place in the file.
  const i32 oldest = references.ageOf(references.sections().size() - 1);
  bool mayBeLowest = !references.sections().back().isStream;
  eachHistory(references.entries(), signedAge, [&](const History& history) {
    mayBeLowest = mayBeLowest && !isInOldestTable(history, oldest);
    if (std::ranges::none_of(history.later, isPacked)) return;
    require(!mayBeLowest, "some readers repair the file for an object in an object stream");
    require(!containers.contains(history.later[0].number),
            "an object stream has become a part of another one");
  });
}

}  // namespace host::cos
