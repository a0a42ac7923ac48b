#include "host/cos/updates/last_copies.h"

#include <algorithm>
#include <utility>

#include "host/cos/updates/breach.h"
#include "host/cos/updates/histories.h"

namespace host::cos {
namespace {

constexpr char kOtherCopy[] = "readers that repair the file find another copy of an object";

bool isAnnotation(StoredObjects& objects, const StoredObject& object) {
  return !object.isStream() && objects.values().value(objects.valueOf(object), "Rect");
}
bool isAnnotationOrForm(StoredObjects& objects, const Entry& entry) {
  const StoredObject* object = objects.known(entry);
  return object && (object->isDrawing || isAnnotation(objects, *object));
}

// Under these keys stands what people fill in, sign and add as comments, and what comes with that.
constexpr std::string_view kKeysOfAnnotations[] = {"Annots", "AcroForm",        "Fields", "SigFlags", "DA",
                                                   "DR",     "NeedAppearances", "DSS",    "Version",  "V"};

bool areSameBesideAnnotations(ObjectStore& values, const Dict& one, const Dict& other) {
  const auto isAlsoIn = [&](const Dict& second) {
    return [&](const auto& entry) {
      const Slot value = second.get(entry.first);
      return std::ranges::count(kKeysOfAnnotations, values.names().text(entry.first)) > 0 ||
             (value && isSameValue(values, entry.second, values, value));
    };
  };
  return std::ranges::all_of(one.entries, isAlsoIn(other)) &&
         std::ranges::all_of(other.entries, isAlsoIn(one));
}

std::vector<u32> withoutAnnotations(StoredObjects& objects, const std::vector<Reference>& list) {
  const CrossReferences& references = objects.references();
  std::vector<u32> others;
  for (const Reference& each : list) {
    const Entry* const entry = references.find(each.number);
    if (!entry || !entry->isInUse() || !isAnnotation(objects, objects.of(*entry, references.ageOf(0))))
      others.push_back(each.number);
  }
  return others;
}

// When two people comment on a document, fill it in or sign it, the program of one may use object streams and
// that of the other none. Whether both copies of what they wrote still say the same of all else.
bool differOnlyInAnnotations(StoredObjects& objects, const Entry& one, const Entry& other) {
  using enum Entry::Kind;
  if (one.kind == kPlain && other.kind == kCompressed) return differOnlyInAnnotations(objects, other, one);
  const StoredObject *const first = objects.known(one), *const second = objects.known(other);
  if (!first || !second || first->isStream() || second->isStream() || second->container ||
      one.generation != other.generation)
    return false;
  ObjectStore& values = objects.values();
  const Slot value = objects.valueOf(*first), otherValue = objects.valueAt(second->value);
  const Dict *const dict = values[value].as<Dict>(), *const otherDict = values[otherValue].as<Dict>();
  if (dict && otherDict)
    return (values.value(value, "Rect") && values.value(otherValue, "Rect")) ||
           areSameBesideAnnotations(values, *dict, *otherDict);
  const auto isList = [&](Slot slot) {
    const Array* const array = values[slot].as<Array>();
    return array && std::ranges::all_of(array->items, [&](Slot item) { return values.unread(item).number; });
  };
  return isList(value) && isList(otherValue) &&
         withoutAnnotations(objects, first->references) == withoutAnnotations(objects, second->references);
}

// MuPDF prefers the copy in an object stream, and of those the one whose stream has the highest number.
// poppler and pdf.js prefer what stands in the file itself, and pdf.js the first generation.
void checkCopies(StoredObjects& objects, const History& history) {
  const Entry *newest = nullptr, *newerOfKind[2] = {};
  for (const Entry& entry : history.later) {
    if (!entry.isInUse() || (!history.then.empty() && entry.isSamePlace(history.then[0]))) continue;
    if (!newest) newest = &entry;
    const bool isCompressed = entry.kind == Entry::Kind::kCompressed;
    const Entry* const newer = std::exchange(newerOfKind[isCompressed], &entry);
    if (!newer) {
      require(newest == &entry || differOnlyInAnnotations(objects, *newest, entry), kOtherCopy);
      continue;
    }
    require(!isCompressed || newer->place >= entry.place, kOtherCopy);
    // Programs may use the number of a removed comment or appearance again, in another generation.
    require(newer->generation == entry.generation || isAnnotationOrForm(objects, entry), kOtherCopy);
  }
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
    if (isAnnotation(objects, *found.object) || isFont(objects, *found.object))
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

bool isLikeBefore(StoredObjects& objects, u32 number, i32 age, i32 signedAge) {
  const CrossReferences& references = objects.references();
  const Entry *const entry = references.find(number, age), *const before = references.find(number, age + 1);
  return !before || before->age >= signedAge ||
         (entry && entry->isInUse() && before->isInUse() &&
          differOnlyInAnnotations(objects, *entry, *before));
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
