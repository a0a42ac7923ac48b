#include "host/cos/updates/repairs.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>

#include "host/cos/poppler_search.h"
#include "host/cos/updates/breach.h"
#include "host/cos/updates/histories.h"

namespace host::cos {
namespace {

constexpr size_t kLongestHead = 1 << 10;

// For numbers beyond /Size. Some programs leave out just the last object, and PDFium repairs the file for
// that, too.
bool isRepairedForSize(StoredObjects& objects, const Reach& now) {
  const CrossReferences& references = objects.references();
  const i64 size = objects.sizeOf(references.sections().front());
  return std::ranges::any_of(now.numbers, [&](u32 number) { return number >= size; }) ||
         std::ranges::any_of(references.entries(), [&](const Entry& entry) { return entry.number >= size; });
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

// Its dictionary, or all of an object without data.
std::string_view headAt(StoredObjects& objects, i64 place) {
  const std::string_view text = objects.bytesAt(place, kLongestHead);
  const std::string_view head = text.substr(0, text.find("stream"));
  return head.substr(0, head.find("endobj"));
}

// Of each number that is needed poppler takes the last object, unless an earlier one has a higher generation.
template <class IsNeeded>
std::unordered_map<u32, FoundByPoppler> takenBy(decltype(searchAsPoppler)& search, StoredObjects& objects,
                                                std::unordered_set<i64>& streamEnds, IsNeeded isNeeded) {
  std::unordered_map<u32, FoundByPoppler> taken;
  search(objects.file(), 0, objects.file().size(), [&](const FoundByPoppler& found) {
    if (!found.isObject()) {
      streamEnds.insert(found.place);
      return;
    }
    const u32 number = static_cast<u32>(found.number);
    // What an object stream holds is found, too, and preferred by some.
    if (!isNeeded(number, found.place) &&
        headAt(objects, found.place).find("/ObjStm") == std::string_view::npos)
      return;
    const auto [other, isNew] = taken.try_emplace(number, found);
    if (!isNew && found.generation >= other->second.generation) other->second = found;
  });
  return taken;
}

void requireListed(StoredObjects& objects, const std::unordered_map<u32, FoundByPoppler>& taken) {
  for (const auto& [number, found] : taken) {
    const auto isThere = [&](const Entry& entry) {
      return entry.isPlain() && objects.behindSpace(entry.place) == found.place;
    };
    require(std::ranges::any_of(objects.references().entriesOf(number), isThere),
            "some readers take what is attached or written for the document");
  }
}

}  // namespace

// It does so when something is missing, but not behind a stream of cross-references.
bool isRepairedByPoppler(StoredObjects& objects, const Reach& now) {
  return isRepairedForSize(objects, now) ||
         (!objects.references().sections().front().isStream && !now.nowhere.empty());
}

// It also does so when an object stream is gone, though nothing may refer to what it held.
bool isRepairedByMuPdf(StoredObjects& objects, const Reach& now) {
  const CrossReferences& references = objects.references();
  const auto isLost = [&](const Entry& entry) {
    if (!entry.isPacked()) return false;
    const Entry* const container = references.find(static_cast<u32>(entry.place));
    return !container || !container->isPlain();
  };
  return isRepairedForSize(objects, now) || hasStreamBeyondSize(objects) ||
         std::ranges::any_of(references.entries(), isLost);
}

// For a stream of cross-references without a type, as PDFium writes them.
bool isRepairedByGhostscript(StoredObjects& objects, size_t signedSection) {
  const std::deque<Section>& sections = objects.references().sections();
  return std::any_of(sections.begin(), sections.begin() + static_cast<std::ptrdiff_t>(signedSection),
                     [&](const Section& section) {
                       return section.isStream &&
                              !objects.values().value(objects.valueOf(section.trailer), "Type");
                     });
}

void requireOwnObjects(StoredObjects& objects, const Reach& now, i32 signedAge) {
  for (const auto search : {&searchAsPoppler, &searchAsNewPoppler}) {
    std::unordered_set<i64> streamEnds;
    requireListed(objects, takenBy(*search, objects, streamEnds,
                                   [&](u32 number, i64) { return now.numbers.contains(number); }));
    // Encrypted data and those without a last block may end by chance with what it takes for half a number.
    for (const auto& [entry, object] : now.objects)
      require(isSigned(*entry, signedAge) || !object->isStream() || streamEnds.contains(object->endMark),
              "some readers overlook the end of a stream");
  }
}

void requireOwnPages(StoredObjects& objects, const Reach& now) {
  // A stream of cross-references needs no entry of its own.
  const auto isSection = [&](i64 place) {
    return std::ranges::any_of(objects.references().sections(), [&](const Section& section) {
      return objects.behindSpace(section.start) == place;
    });
  };
  const auto mayLeadToPages = [&](i64 place) {
    const std::string_view head = headAt(objects, place);
    const bool isUnclear = head.size() >= kLongestHead || head.find('#') != head.npos;
    return (isUnclear || head.find("Pages") != head.npos) && !isSection(place);
  };
  std::unordered_set<i64> streamEnds;
  requireListed(objects, takenBy(searchAsNewPoppler, objects, streamEnds, [&](u32 number, i64 place) {
                  return now.numbers.contains(number) || mayLeadToPages(place);
                }));
}

}  // namespace host::cos
