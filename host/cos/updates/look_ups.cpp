#include "host/cos/updates/look_ups.h"

#include <algorithm>
#include <set>
#include <unordered_set>

#include "host/cos/updates/breach.h"
#include "host/cos/updates/histories.h"
#include "host/cos/updates/repairs.h"

namespace host::cos {
namespace {

constexpr char kNoKey[] = "some readers don't find the encryption";

// To learn in which object a position is, poppler takes the last offset before it. It also takes the numbers
// of object streams for offsets, and what the entry of object 0 holds.
class Positions {
 public:
  Positions(const CrossReferences& references, i32 age) {
    if (const Entry* first = references.find(0, age)) first_ = first->place;
    for (const Entry& entry : references.entries())
      if (entry.isPacked() && entry.age >= age) containers_.insert(entry.place);
  }
  bool areMistakenIn(const StoredObject& object) const {
    const auto next = containers_.lower_bound(object.start);
    return first_ > object.start || (next != containers_.end() && *next < object.end);
  }

 private:
  i64 first_ = 0;
  std::set<i64> containers_;
};

// Where it errs, it ends a long text too early, and reads the rest as entries.
void checkLongTexts(const CrossReferences& references, const Reach& now, i32 signedAge) {
  std::optional<Positions> present, then;
  for (const Reach::Found& found : now.objects) {
    if (!(found.object->slips & kLongText) || !found.entry->isPlain()) continue;
    if (!present) present.emplace(references, references.ageOf(0)), then.emplace(references, signedAge);
    const bool wasMistaken = isSigned(*found.entry, signedAge) && then->areMistakenIn(*found.object);
    require(!present->areMistakenIn(*found.object) || wasMistaken,
            "some readers take the end of a long text for other entries");
  }
}

// pdf.js takes an object for the copy in an object stream whose number is the object's offset.
void checkOffsets(StoredObjects& objects, const Reach& now) {
  const CrossReferences& references = objects.references();
  for (const auto& [entry, object] : now.objects) {
    if (!entry->isPlain() || entry->place > references.largestNumber()) continue;
    const Entry* other = references.find(static_cast<u32>(entry->place));
    const StoredObject* container = other ? objects.known(*other) : nullptr;
    if (!container || container->type != StoredObject::Type::kContainer) continue;
    require(std::ranges::count(objects.membersOf(*container), entry->number, &StoredObject::number) == 0,
            "the offset of an object is the number of an object stream with a copy of it");
  }
}

bool isLayer(StoredObjects& objects, const Entry& entry) {
  ObjectStore& values = objects.values();
  return values.isName(values.value(objects.valueOf(objects.of(entry, entry.age)), "Type"), "OCG");
}

// Of an object in an object stream any will do, but pdf.js tells layers apart by it.
void checkGenerations(StoredObjects& objects, const Reach& now, i32 signedAge) {
  const auto isMistaken = [&](const Reference& reference) {
    const Entry* entry = objects.references().find(reference.number);
    return reference.generation > 0 && entry && entry->isPacked() && isLayer(objects, *entry);
  };
  for (const auto& [entry, object] : now.objects)
    require(isSigned(*entry, signedAge) || std::ranges::none_of(object->references, isMistaken),
            "a reference has another generation than its object");
}

// Whether it stands in the file itself, as its first entry says, and none with a higher generation hides
// that.
bool isInOldestTable(const History& history, i32 oldest) {
  const Entry& first = history.then.empty() ? history.later.back() : history.then.back();
  const auto hides = [&](const Entry& entry) { return entry.generation > first.generation; };
  return first.isPlain() && first.age == oldest && std::ranges::none_of(history.then, hides) &&
         std::ranges::none_of(history.later, hides);
}

// To see whether the oldest table is sound, PDFium looks for the object with the lowest number. By then it
// knows newer streams, and takes the number of an object stream for a place in the file.
void checkLowestObject(const CrossReferences& references, i32 signedAge) {
  const i32 oldest = references.ageOf(references.sections().size() - 1);
  bool mayBeLowest = !references.sections().back().isStream;
  eachHistory(references.entries(), signedAge, [&](const History& history) {
    mayBeLowest = mayBeLowest && !isInOldestTable(history, oldest);
    require(!mayBeLowest || std::ranges::none_of(history.later, &Entry::isPacked),
            "some readers repair the file for an object in an object stream");
  });
}

u32 metadataOf(StoredObjects& objects, size_t section) {
  const CrossReferences& references = objects.references();
  const Entry* catalog =
      references.find(objects.catalogOf(references.sections()[section]), references.ageOf(section));
  const StoredObject* object = catalog ? objects.known(*catalog) : nullptr;
  ObjectStore& values = objects.values();
  return object ? values.unread(values.value(objects.valueOf(*object), "Metadata")).number : 0;
}

// In an encrypted file, PDFium may take what the catalog names as /Metadata for plain text, whatever it is.
void checkMetadata(StoredObjects& objects, const Reach& now, size_t signedSection) {
  ObjectStore& values = objects.values();
  if (!values.value(objects.valueOf(objects.references().sections().front().trailer), "Encrypt")) return;
  const u32 present = metadataOf(objects, 0), then = metadataOf(objects, signedSection);
  if (present == then) return;
  const auto isEither = [&](const Reference& reference) {
    return reference.number == present || reference.number == then;
  };
  i64 count = 0;
  for (const Reach::Found& found : now.objects)
    count += std::ranges::count_if(found.object->references, isEither);
  require(count <= (present > 0), "what is named as /Metadata has another use");
}

// poppler 25 has no key when it repairs the file to find that.
void checkKey(StoredObjects& objects) {
  const Section& last = objects.references().sections().front();
  require(objects.encryptionOf(last.trailer) < objects.sizeOf(last), kNoKey);
}

// When Ghostscript repairs a file for its cross-references, it finds no trailer, and takes any catalog.
void checkCatalogs(StoredObjects& objects, const Reach& now, size_t signedSection) {
  if (!isRepairedByGhostscript(objects, signedSection)) return;
  const CrossReferences& references = objects.references();
  ObjectStore& values = objects.values();
  require(!values.value(objects.valueOf(references.sections().front().trailer), "Encrypt"), kNoKey);
  std::unordered_set<u32> named;
  for (size_t section = 0; section <= signedSection; ++section)
    named.insert(objects.catalogOf(references.sections()[section]));
  for (const Entry& entry : references.entries()) {
    if (!entry.isInUse() || named.contains(entry.number)) continue;
    const Slot type = values.value(objects.valueOf(objects.of(entry, entry.age)), "Type");
    require(!values.unread(type).number && !values.isName(type, "Catalog"),
            "some readers take another catalog");
  }
  requireOwnPages(objects, now);
}

// Preview writes an object that only refers to another one, and names it as /Info in the trailer and the
// catalog. What readers make of that draws nothing, as long as it has no other use.
void checkBareReferences(StoredObjects& objects, const Reach& now) {
  std::unordered_set<u32> bare;
  for (const Entry& entry : objects.references().entries())
    if (const StoredObject* object = objects.known(entry))
      if (object->isReference) bare.insert(entry.number);
  if (bare.empty()) return;

  ObjectStore& values = objects.values();
  const auto requireOnlyInfo = [&](const std::vector<Reference>& references, auto dictionary) {
    const i64 uses = std::ranges::count_if(
        references, [&](const Reference& reference) { return bare.contains(reference.number); });
    require(
        uses == 0 || (uses == 1 && bare.contains(values.unread(values.value(dictionary(), "Info")).number)),
        "an object doesn't end with endobj");
  };
  const Section& last = objects.references().sections().front();
  requireOnlyInfo(objects.trailer(last.trailer).references, [&] { return objects.valueOf(last.trailer); });
  const u32 catalog = objects.catalogOf(last);
  for (const auto& [entry, object] : now.objects)
    requireOnlyInfo(object->references,
                    [&] { return entry->number == catalog ? objects.valueOf(*object) : 0; });
}

}  // namespace

void checkLookUps(StoredObjects& objects, const Reach& now, size_t signedSection) {
  const i32 signedAge = objects.references().ageOf(signedSection);
  checkLowestObject(objects.references(), signedAge);
  checkLongTexts(objects.references(), now, signedAge);
  checkOffsets(objects, now);
  checkGenerations(objects, now, signedAge);
  checkMetadata(objects, now, signedSection);
  checkKey(objects);
  checkCatalogs(objects, now, signedSection);
  checkBareReferences(objects, now);
}

}  // namespace host::cos
