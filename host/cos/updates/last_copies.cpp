#include "host/cos/updates/last_copies.h"

#include <algorithm>
#include <utility>

#include "host/cos/updates/breach.h"
#include "host/cos/updates/has_only_grown.h"
#include "host/cos/updates/histories.h"

namespace host::cos {
namespace {

constexpr char kOtherCopy[] = "readers that repair the file find another copy of an object";

bool isAnnotationOrForm(StoredObjects& objects, const Entry& entry) {
  const StoredObject* object = objects.known(entry);
  return object && (object->isDrawing || object->isAnnotation());
}

// MuPDF prefers the copy in an object stream, and of those the one whose stream has the highest number.
// poppler and pdf.js prefer what stands in the file itself, and pdf.js the first generation.
void checkCopies(StoredObjects& objects, const History& history, i32 signedAge) {
  const Entry *newest = nullptr, *newerOfKind[2] = {};
  for (const Entry& entry : history.later) {
    if (!entry.isInUse() || (!history.then.empty() && entry.isSamePlace(history.then[0]))) continue;
    if (!newest) newest = &entry;
    const bool isCompressed = entry.kind == Entry::Kind::kCompressed;
    const Entry* const newer = std::exchange(newerOfKind[isCompressed], &entry);
    if (!newer) {
      require(newest == &entry || hasOnlyGrown(entry, *newest, signedAge, objects), kOtherCopy);
      continue;
    }
    require(!isCompressed || newer->place >= entry.place, kOtherCopy);
    // Programs may use the number of a removed comment or appearance again, in another generation.
    require(newer->generation == entry.generation || isAnnotationOrForm(objects, entry), kOtherCopy);
  }
}

// Whether its object stream isn't there.
bool isOrphan(const Entry& entry, i32 age, const CrossReferences& references) {
  if (entry.kind != Entry::Kind::kCompressed) return false;
  const Entry* const container = references.find(static_cast<u32>(entry.place), age);
  return !container || container->kind != Entry::Kind::kPlain;
}

// Whether its number had been used for something else, and now is for neither a comment nor an appearance.
bool isReused(StoredObjects& objects, const History& history) {
  const auto isOther = [&](const Entry& entry) {
    return entry.isInUse() && entry.generation != history.later[0].generation;
  };
  return !history.later.empty() && history.later[0].isInUse() &&
         std::ranges::any_of(history.later, isOther) && !isAnnotationOrForm(objects, history.later[0]);
}

bool isFont(StoredObjects& objects, const StoredObject& object) {
  return !object.isStream() &&
         objects.values().isName(objects.values().value(objects.valueOf(object), "Type"), "Font");
}

// All that pages show, but for what only annotations lead to, and fonts: pages often share the list of these
// with the form.
Reach reachFromPages(StoredObjects& objects, const Reach& now) {
  Reach others;
  for (const Reach::Found& found : now.objects)
    if (found.object->isAnnotation() || isFont(objects, *found.object))
      others.numbers.insert(found.entry->number);
  const CrossReferences& references = objects.references();
  const Entry* const catalog = references.find(objects.catalogOf(references.sections().front()));
  if (!catalog || !catalog->isInUse()) return {};
  ObjectStore& values = objects.values();
  const Slot root = objects.valueOf(objects.of(*catalog, references.ageOf(0)));
  const Object& pages = values.unread(values.value(root, "Pages"));
  return reachFrom({{pages.number, pages.generation}}, objects, references.ageOf(0), others);
}

}  // namespace

void checkLastCopies(StoredObjects& objects, size_t signedSection) {
  const CrossReferences& references = objects.references();
  const i32 signedAge = references.ageOf(signedSection);
  eachHistory(references.entries(), signedAge, [&](const History& history) {
    checkCopies(objects, history, signedAge);
    const auto isDisputed = [&](const Entry& entry) { return references.isDisputed(entry); };
    require(std::ranges::none_of(history.then, isDisputed) ||
                std::ranges::none_of(history.later, &Entry::isInUse),
            "an object is listed anew that was signed as free and in use");
    // MuPDF repairs a file for that.
    const Entry& newest = history.later.empty() ? history.then[0] : history.later[0];
    require(!isOrphan(newest, references.ageOf(0), references) ||
                (history.later.empty() && isOrphan(newest, signedAge, references)),
            "an object stream was freed that still holds an object");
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

bool isLikeBefore(StoredObjects& objects, u32 number, i32 age, i32 signedAge) {
  const CrossReferences& references = objects.references();
  const Entry *const entry = references.find(number, age), *const before = references.find(number, age + 1);
  if (before && before->age < signedAge && !(entry && hasOnlyGrown(*before, *entry, signedAge, objects)))
    return false;
  const StoredObject* const object = entry ? objects.known(*entry) : nullptr;
  return !object || object->type != StoredObject::Type::kContainer ||
         std::ranges::all_of(objects.membersOf(*object), [&](const StoredObject& member) {
           return isLikeBefore(objects, member.number, age, signedAge);
         });
}

void checkReusedNumbers(StoredObjects& objects, const Reach& now, i32 signedAge) {
  std::vector<u32> reused;
  eachHistory(objects.references().entries(), signedAge, [&](const History& history) {
    if (isReused(objects, history)) reused.push_back(history.later[0].number);
  });
  if (reused.empty()) return;
  const Reach shown = reachFromPages(objects, now);
  require(std::ranges::none_of(reused, [&](u32 number) { return shown.numbers.contains(number); }),
          kOtherCopy);
}

}  // namespace host::cos
