#include "host/cos/coverage.h"

#include <algorithm>
#include <charconv>
#include <ranges>
#include <unordered_set>

#include "host/cos/characters.h"
#include "host/cos/rebuild.h"
#include "host/cos/rebuild_marks.h"

namespace host::cos {
namespace {

// Other readers look no farther from the end for the place of the cross-references.
constexpr i64 kTail = 1024;

// They expect only white space before it, and go by where the objects stand when they miss it.
bool isFoundByAll(const Section& newest, const FileBytes& file, i64 base) {
  constexpr std::string_view kStart = "startxref";
  const std::string tail = file.read(std::max<i64>(0, file.size() - kTail), kTail);
  size_t at = tail.rfind(kStart);
  if (at == tail.npos) return false;
  for (at += kStart.size(); at < tail.size() && classOf(tail[at]) == kSpace;) ++at;
  i64 place = -1;
  std::from_chars(tail.data() + at, tail.data() + tail.size(), place);
  return place == newest.start - base;
}

bool hasObjectsBehind(i64 place, const FileBytes& file) {
  bool isFound = false;
  eachRebuildMark(file, place, file.size(), [&](const RebuildMark& mark) {
    isFound |= !mark.isPartOfWord && mark.kind != RebuildMark::Kind::kEnd;
  });
  return isFound;
}

// Somewhere in an object, as when a program ended while it saved.
bool isCutShort(const FileBytes& file) {
  constexpr std::string_view kObject = "obj", kEnd = "endobj";
  const std::string tail = file.read(std::max<i64>(0, file.size() - kTail), kTail);
  const size_t last = tail.rfind(kObject);
  return last != tail.npos && !std::string_view(tail).substr(0, last + kObject.size()).ends_with(kEnd);
}

// The last object of each number is the one that they name.
bool leadToLastObjects(const CrossReferences& references, const FileBytes& file) {
  std::unordered_set<i64> places;
  for (const Section& section : references.sections()) places.insert(section.start);
  std::unordered_set<u32> seen;
  const std::vector<Entry> objects = findObjects(file).entries;
  return std::ranges::all_of(objects | std::views::reverse, [&](const Entry& object) {
    if (!seen.insert(object.number).second || places.contains(object.place)) return true;
    const Entry* const named = references.find(object.number);
    return named && named->isSamePlace(object);
  });
}

}  // namespace

bool coverAllObjects(const CrossReferences& references, const FileBytes& file, i64 base) {
  const std::deque<Section>& sections = references.sections();
  const bool isFound = isFoundByAll(sections.front(), file, base);
  if (hasObjectsBehind(std::ranges::max(sections, {}, &Section::end).end, file))
    return isFound && isCutShort(file);
  return isFound || leadToLastObjects(references, file);
}

}  // namespace host::cos
