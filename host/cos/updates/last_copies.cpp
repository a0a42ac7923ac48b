#include "host/cos/updates/last_copies.h"

#include <algorithm>

#include "host/cos/updates/breach.h"
#include "host/cos/updates/histories.h"

namespace host::cos {
namespace {

constexpr char kOtherCopy[] = "readers that repair the file find another copy of an object";

// Programs may use the number of a removed comment or appearance again, in another generation.
bool isAnnotationOrForm(StoredObjects& objects, const Entry& entry) {
  const StoredObject* object = objects.known(entry);
  return object && (object->isDrawing || objects.values().value(objects.valueOf(*object), "Rect"));
}

// MuPDF prefers the copy in an object stream, and of those the one whose stream has the highest number.
// poppler and pdf.js prefer what stands in the file itself, and pdf.js the first generation.
void checkCopies(StoredObjects& objects, const History& history) {
  const Entry* newer = nullptr;
  for (const Entry& entry : history.later) {
    if (!entry.isInUse() || (!history.then.empty() && entry.isSamePlace(history.then[0]))) continue;
    const bool isCompressed = entry.kind == Entry::Kind::kCompressed;
    require(!newer || (newer->kind == entry.kind && (!isCompressed || newer->place >= entry.place)),
            kOtherCopy);
    require(!newer || newer->generation == entry.generation ||
                (isAnnotationOrForm(objects, *newer) && isAnnotationOrForm(objects, entry)),
            kOtherCopy);
    newer = &entry;
  }
}

}  // namespace

void checkLastCopies(StoredObjects& objects, size_t signedSection) {
  const CrossReferences& references = objects.references();
  const i32 signedAge = references.ageOf(signedSection);
  eachHistory(references.entries(), signedAge, [&](const History& history) {
    checkCopies(objects, history);
    const auto isDisputed = [&](const Entry& entry) { return references.isDisputed(entry); };
    require(std::ranges::none_of(history.then, isDisputed) ||
                std::ranges::none_of(history.later, &Entry::isInUse),
            "an object is listed anew that was signed as free and in use");
  });

  // They differ in which trailer they take.
  const u32 catalog = objects.catalogOf(references.sections().front());
  for (size_t section = 1; section <= signedSection; ++section) {
    const u32 other = objects.catalogOf(references.sections()[section]);
    const Entry *now = references.find(other), *then = references.find(other, signedAge);
    require(other == 0 || other == catalog || (now && then && now->isSamePlace(*then)),
            "readers that repair the file find another catalog");
  }
}

}  // namespace host::cos
