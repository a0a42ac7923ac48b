#include "host/cos/updates/repairs.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>

#include "host/cos/poppler_search.h"
#include "host/cos/updates/breach.h"
#include "host/cos/updates/histories.h"

namespace host::cos {
namespace {

constexpr size_t kLongestHead = 1 << 10;  // of an object stream

// For numbers beyond /Size. Some programs leave out the last object, which does no harm unless something
// refers to it, but that PDFium repairs the file.
bool isRepairedForSize(StoredObjects& objects, size_t section, const Reach& reach) {
  const CrossReferences& references = objects.references();
  const i32 age = references.ageOf(section);
  const i64 size = objects.sizeOf(references.sections()[section]), largest = section == 0 ? size - 1 : size;
  return std::ranges::any_of(reach.numbers, [&](u32 number) { return number >= size; }) ||
         std::ranges::any_of(references.entries(),
                             [&](const Entry& entry) { return entry.age >= age && entry.number > largest; });
}

// MuPDF counts the streams of cross-references, too, which may be missing from what they list.
bool hasStreamBeyondSize(StoredObjects& objects) {
  constexpr size_t kLongestNumber = 20;
  const std::deque<Section>& sections = objects.references().sections();
  const i64 size = objects.sizeOf(sections.front());
  const auto isBeyond = [&](i64 place) {
    const std::string_view text = objects.bytesAt(objects.behindSpace(place), kLongestNumber);
    return Scanner(text).integer().value_or(0) >= size;
  };
  return std::ranges::any_of(sections, [&](const Section& section) {
    const i64 side = objects.values().integer(objects.valueOf(section.trailer), "XRefStm").value_or(0);
    return (section.isStream && isBeyond(section.start)) || (side > 0 && isBeyond(side));
  });
}

// What it holds is found, too, and preferred by some.
bool isObjectStream(std::string_view object) {
  const std::string_view head = object.substr(0, object.find("stream"));
  return head.substr(0, head.find("endobj")).find("/ObjStm") != head.npos;
}

// Of each number that the document needs poppler takes the last object, unless an earlier one has a higher
// generation.
std::unordered_map<u32, FoundByPoppler> takenBy(decltype(searchAsPoppler)& search, StoredObjects& objects,
                                                const Reach& now, std::unordered_set<i64>& streamEnds) {
  std::unordered_map<u32, FoundByPoppler> taken;
  search(objects.file(), 0, objects.file().size(), [&](const FoundByPoppler& found) {
    if (!found.isObject()) {
      streamEnds.insert(found.place);
      return;
    }
    const u32 number = static_cast<u32>(found.number);
    if (!now.numbers.contains(number) && !isObjectStream(objects.bytesAt(found.place, kLongestHead))) return;
    const auto [other, isNew] = taken.try_emplace(number, found);
    if (!isNew && found.generation >= other->second.generation) other->second = found;
  });
  return taken;
}

bool isListedAt(StoredObjects& objects, u32 number, i64 place) {
  return std::ranges::any_of(objects.references().entriesOf(number), [&](const Entry& entry) {
    return entry.isPlain() && objects.behindSpace(entry.place) == place;
  });
}

}  // namespace

// It does so when something is missing, but not behind a stream of cross-references.
bool isRepairedByPoppler(StoredObjects& objects, size_t section, const Reach& reach) {
  const bool isStream = objects.references().sections()[section].isStream;
  return isRepairedForSize(objects, section, reach) || (!isStream && !reach.nowhere.empty());
}

// It also does so when an object stream is gone, though nothing may refer to what it held.
bool isRepairedByMuPdf(StoredObjects& objects, const Reach& now) {
  const CrossReferences& references = objects.references();
  const auto isLost = [&](const Entry& entry) {
    if (!entry.isPacked()) return false;
    const Entry* const container = references.find(static_cast<u32>(entry.place));
    return !container || !container->isPlain();
  };
  return isRepairedForSize(objects, 0, now) || hasStreamBeyondSize(objects) ||
         std::ranges::any_of(references.entries(), isLost);
}

void requireOwnObjects(StoredObjects& objects, const Reach& now, i32 signedAge, const Reach* then) {
  const CrossReferences& references = objects.references();
  const i64 signedEnd = references.sections()[static_cast<size_t>(signedAge - references.ageOf(0))].end;
  const auto wasFoundThen = [&](u32 number, i64 place) {
    if (!then) return false;
    const Entry* const newest = references.find(number);
    // What no section lists is only taken where something is missing.
    return newest ? then->numbers.contains(number) && isSigned(*newest, signedAge)
                  : place < signedEnd && now.nowhere.empty();
  };
  for (const auto search : {&searchAsPoppler, &searchAsNewPoppler}) {
    std::unordered_set<i64> streamEnds;
    for (const auto& [number, found] : takenBy(*search, objects, now, streamEnds))
      require(wasFoundThen(number, found.place) || isListedAt(objects, number, found.place),
              "some readers take what is attached or written for the document");
    // Encrypted data and those without a last block may end by chance with what it takes for half a number.
    for (const auto& [entry, object] : now.objects)
      require(isSigned(*entry, signedAge) || !object->isStream() || streamEnds.contains(object->endMark),
              "some readers overlook the end of a stream");
  }
}

}  // namespace host::cos
