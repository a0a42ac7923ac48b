#include "host/cos/updates/appended_revision.h"

#include <algorithm>
#include <map>
#include <unordered_set>

#include "host/cos/characters.h"
#include "host/cos/plain_object.h"
#include "host/cos/rebuild_marks.h"
#include "host/cos/updates/appended_listing.h"
#include "host/cos/updates/breach.h"
#include "host/cos/updates/plain_packing.h"
#include "host/cos/updates/search.h"

namespace host::cos {
namespace {

using Type = StoredObject::Type;

constexpr size_t kLongestEnd = 1024;  // from "startxref" on
constexpr i64 kLargestSize = 1 << 22;

constexpr char kForeignBytes[] = "it has bytes that belong to no object";
constexpr char kUnlisted[] = "an object is missing from the cross-references";

// Where the words truly stand by which readers find their way when they repair a file.
class TrueMarks {
 public:
  void note(i64 behindWord) { marks_.insert(behindWord); }

  void note(const StoredObject& object) {
    note(object.value);
    note(object.end);
    if (!object.isStream()) return;
    note(object.endMark + std::ssize(std::string_view("endstream")));
    if (object.length > Search::kPiece) longData_.emplace(object.data, object.endMark);
  }

  // Only poppler takes a part of a word for one, as in "12 5 objects" at the begin of a line. The search
  // knows what that finds, but for streams that it reads in pieces. Since version 26 it finds more, which
  // counts only where it repairs the file.
  void requireNoOthers(const FileBytes& file, i64 from, i64 to) const {
    eachRebuildMark(file, from, to, [&](const RebuildMark& mark) {
      require(marks_.contains(mark.behind) || (mark.isPartOfWord && !isInLongData(mark.start)),
              "a string, comment or stream holds what looks like an object, trailer or table");
    });
  }

 private:
  bool isInLongData(i64 place) const {
    const auto next = longData_.upper_bound(place);
    return next != longData_.begin() && place < std::prev(next)->second;
  }

  std::unordered_set<i64> marks_;
  std::map<i64, i64> longData_;  // of streams, with its end
};

class Check {
 public:
  Check(StoredObjects& objects, i64 from, size_t index)
      : objects_(objects), sections_(objects.references(), index), search_(objects, from) {}

  AppendedRevision run(i64 from) {
    readObjects(from);
    requireNoticed(from);
    listing_ = readAppendedListing(objects_, sections_, streams_);
    const i64 end = behindMark(listing_.end);
    checkEntries();
    checkSize();
    for (const i64 word : listing_.words) marks_.note(word);
    marks_.requireNoOthers(objects_.file(), from, end);
    search_.end(end);
    return {end, unlisted(), sections_.areTwo() ? 2U : 1U, std::move(unended_)};
  }

 private:
  // --- objects ---

  void readObjects(i64 from) {
    const i64 section = objects_.behindSpace(sections_.first.start);
    i64 at = behindComments(objects_.file(), from);
    while (at < section) {
      at = behindComments(objects_.file(), readObject(at).end);
      require(objects_.beginsLine(at), "an object or trailer begins no line");
    }
    require(at == section, "cross-references aren't where they should be");
    if (sections_.first.isStream) readObject(section);
  }

  // Where the save before ended without endobj, older versions of pdf.js look for the next "12 0 obj". They
  // overlook one right before any value but a dictionary, and may overlook one behind a comment.
  void requireNoticed(i64 from) {
    const StoredObject* const first = objects_.at(behindComments(objects_.file(), from), sections_.age);
    const auto isParted = [&] {
      const char next = objects_.bytesAt(first->value, 1)[0];
      return next == '<' || classOf(next) == kSpace;
    };
    if (first && first->start == from && isParted()) return;
    const Section& before = sections_.previous;
    const StoredObject* const last =
        before.isStream ? objects_.at(before.start, sections_.previousAge) : nullptr;
    require(!last || !last->lacksEndobj, "some readers overlook an object");
  }

  const StoredObject& readObject(i64 at) {
    const StoredObject* object = objects_.at(at, sections_.age);
    require(object, kForeignBytes);
    note(*object, {.kind = Entry::Kind::kPlain, .place = object->start});
    marks_.note(*object);
    const ObjectHead head(object->number, object->generation);
    require(objects_.bytesAt(object->start, head.text().size()).starts_with(head.text()),
            "the number of an object is spelled in an unusual way");
    search_.pass(*object, objects_.beginsLine(object->start));
    // Cross-references say how many they are.
    if (object->isStream() && !requirePlainPacking(objects_, *object) &&
        object->type != Type::kCrossReferences)
      unended_.push_back(object->data);
    requirePlainStrings(objects_, *object);
    if (object->type == Type::kCrossReferences) streams_.push_back(object);
    if (object->type == Type::kContainer) {
      u32 index = 0;
      for (const StoredObject& member : objects_.membersOf(*object))
        note(member, {.kind = Entry::Kind::kCompressed, .index = index++, .place = object->number});
    }
    return *object;
  }

  void note(const StoredObject& object, Entry entry) {
    requireSpelling(object, Spelling::kAppended);
    entry.number = object.number;
    entry.generation = object.generation;
    require(written_.emplace(entry.number, entry).second, kUnlisted);
  }

  // --- what is listed ---

  i64 behindMark(i64 behindSections) {
    constexpr std::string_view kMark = "%%EOF";
    const i64 at = behindComments(objects_.file(), behindSections);
    Scanner scanner(objects_.bytesAt(at, kLongestEnd).substr(0, kLongestEnd));
    require(scanner.take("startxref"), kForeignBytes);
    const std::optional<i64> start = scanner.integer();
    require(start && !scanner.slips(), "startxref is malformed");
    // pdf.js takes no form feed for white space.
    const std::string_view words = objects_.bytesAt(at, scanner.position());
    require(words.substr(0, scanner.position()).find('\f') == words.npos, "startxref is malformed");
    const i64 mark = objects_.behindSpace(at + static_cast<i64>(scanner.position()));
    require(objects_.behindSpace(*start) == objects_.behindSpace(sections_.last.start),
            "startxref names other cross-references");
    require(objects_.bytesAt(mark, kMark.size()).starts_with(kMark), "the end-of-file mark is missing");
    return mark + std::ssize(kMark);
  }

  void checkEntries() {
    require(!listing_.hasInUse(0), "object 0 is in use");
    for (auto [number, entry] : listing_.entries) {
      if (!entry.isInUse()) continue;
      const auto written = written_.find(number);
      if (written == written_.end()) {
        const Entry* before = sections_.before(number);
        require(before && before->isSamePlace(entry), "an object is listed that wasn't written");
      } else {
        if (entry.isPlain()) entry.place = objects_.behindSpace(entry.place);
        require(entry.isSamePlace(written->second), "an object isn't where the file says");
      }
    }
  }

  // By the standard there are no objects from there on. Some apps count one too few: what readers that repair
  // the file for it show is looked at.
  void checkSize() {
    const i64 size = objects_.sizeOf(sections_.last);
    const i64 highest = listing_.entries.empty() ? 0 : listing_.entries.rbegin()->first;
    require(size >= highest && size <= kLargestSize, "/Size doesn't fit the objects");
  }

  std::vector<u32> unlisted() const {
    std::vector<u32> numbers;
    for (const StoredObject* stream : streams_)
      if (!listing_.hasInUse(stream->number)) numbers.push_back(stream->number);
    const auto isMissing = [&](const auto& object) { return !listing_.hasInUse(object.first); };
    require(std::ranges::count_if(written_, isMissing) == std::ssize(numbers), kUnlisted);
    return numbers;
  }

  StoredObjects& objects_;
  const AppendedSections sections_;
  Search search_;
  std::unordered_map<u32, Entry> written_;
  std::vector<const StoredObject*> streams_;  // of cross-references
  TrueMarks marks_;
  AppendedListing listing_;
  std::vector<i64> unended_;
};

}  // namespace

AppendedRevision checkAppendedRevision(StoredObjects& objects, i64 from, size_t section) {
  return Check(objects, from, section).run(from);
}

i64 behindComments(const FileBytes& file, i64 from) {
  return from + static_cast<i64>(TextWindow(file, from, 64).scan(0, [](Scanner& scanner) {
           scanner.skipSpace();
           return scanner.position();
         }));
}

}  // namespace host::cos
