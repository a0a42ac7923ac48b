#include "host/cos/updates/misread_streams.h"

#include <algorithm>
#include <vector>

#include "host/cos/updates/breach.h"
#include "host/cos/updates/histories.h"
#include "host/cos/updates/repairs.h"

namespace host::cos {
namespace {

const StoredObject* streamOf(StoredObjects& objects, const Entry& entry) {
  const StoredObject* const object = entry.isPlain() ? objects.at(entry.place, entry.age) : nullptr;
  return object && object->isStream() ? object : nullptr;
}

bool holdsObjects(const StoredObject* stream) {
  return stream && stream->type == StoredObject::Type::kContainer;
}

bool lacksData(const StoredObject* stream) { return stream && stream->length == 0; }

// Some programs deflate nothing, or encrypt it.
bool holdsNothing(StoredObjects& objects, const StoredObject* stream) {
  constexpr i64 kMost = 64;
  return lacksData(stream) ||
         (stream && stream->isDeflated && stream->length <= kMost && objects.contentOf(*stream).empty());
}

// Where the length of a stream isn't stored with it, MuPDF may keep its dictionary for the next copy: any
// data can hold objects then, or draw what they didn't.
bool keepsDictionary(const StoredObject* stream) { return stream && stream->ownLength.value_or(0) <= 0; }

// Whether that may happen to one of the copies that came since.
bool isStreamMisread(StoredObjects& objects, const History& history) {
  if (history.later.empty()) return false;
  const Entry before = history.then.empty() ? Entry() : history.then[0];
  std::vector<Entry> copies(history.later.begin(), history.later.end());
  copies.push_back(before);
  std::erase_if(copies, [](const Entry& copy) { return !copy.isInUse(); });

  // PDFium goes on taking for an object stream what stands in another one since.
  const auto packed = std::ranges::find_if(copies, &Entry::isPacked);
  if (std::any_of(packed, copies.end(),
                  [&](const Entry& copy) { return holdsObjects(streamOf(objects, copy)); }))
    return true;

  // Programs also empty the look of a field, and write it so again at the next save. That draws nothing as
  // long as no data follow, unless it was no stream when it was signed.
  const bool wasStream = !before.isInUse() || streamOf(objects, before);
  const auto staysEmpty = [&](size_t i) {
    return wasStream && lacksData(streamOf(objects, copies[i])) &&
           std::all_of(copies.begin(), copies.begin() + static_cast<std::ptrdiff_t>(i),
                       [&](const Entry& copy) { return holdsNothing(objects, streamOf(objects, copy)); });
  };
  for (size_t i = 1; i < copies.size(); ++i) {
    const StoredObject* const stream = streamOf(objects, copies[i]);
    if (!keepsDictionary(stream) || copies[i].isSamePlace(copies[i - 1])) continue;
    // The dictionary of what was signed does no harm to data that say the same.
    const bool wasSigned = copies[i].age == before.age && before.isInUse();
    if (holdsObjects(stream) || (!wasSigned && !staysEmpty(i))) return true;
  }
  return false;
}

// Whether MuPDF, where it repairs the file, may keep the dictionary of a signed copy or a draft for the
// newest.
bool isReadByOlderDictionary(StoredObjects& objects, const History& history) {
  const Entry newest = history.newest();
  return newest.isPlain() && std::ranges::any_of(history.then, [&](const Entry& copy) {
           const StoredObject* const stream = copy.isSamePlace(newest) ? nullptr : streamOf(objects, copy);
           // The empty look of a field that was filled in since has nothing to lose.
           const bool wasEmpty = &copy == &history.then[0] && lacksData(stream);
           return keepsDictionary(stream) && !wasEmpty;
         });
}

}  // namespace

void checkMisreadStreams(StoredObjects& objects, const Reach& now, i32 signedAge) {
  for (const auto& [entry, object] : now.objects)
    require(isSigned(*entry, signedAge) || object->type != StoredObject::Type::kCrossReferences,
            "cross-references have another use");
  const bool isRepaired = isRepairedByMuPdf(objects, now);
  eachHistory(objects.references().entries(), signedAge, [&](const History& history) {
    const bool mayKeepDictionary = isRepaired && now.numbers.contains(history.newest().number);
    require(!isStreamMisread(objects, history) &&
                !(mayKeepDictionary && isReadByOlderDictionary(objects, history)),
            "some readers take a stream for an older one");
  });
}

}  // namespace host::cos
