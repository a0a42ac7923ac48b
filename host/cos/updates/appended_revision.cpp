#include "host/cos/updates/appended_revision.h"

#include <algorithm>
#include <map>
#include <unordered_set>

#include "host/cos/characters.h"
#include "host/cos/cross_reference_reader.h"
#include "host/cos/plain_object.h"
#include "host/cos/rebuild_marks.h"
#include "host/cos/updates/breach.h"
#include "host/cos/updates/plain_packing.h"
#include "host/cos/updates/search.h"

namespace host::cos {
namespace {

using Type = StoredObject::Type;

constexpr size_t kLongestEnd = 1024;  // from "startxref" on
constexpr i64 kLargestSize = 1 << 22;

constexpr char kForeignBytes[] = "it has bytes that belong to no object";
constexpr char kOddSection[] = "cross-references are malformed";
constexpr char kOddSideStream[] = "/XRefStm names no proper stream of cross-references";
constexpr char kNoMark[] = "the end-of-file mark is missing";
constexpr char kNoLine[] = "an object or trailer begins no line";
constexpr char kUnwritten[] = "an object is listed that wasn't written";
constexpr char kUnlisted[] = "an object is missing from the cross-references";

class Check {
 public:
  Check(StoredObjects& objects, i64 from, size_t index)
      : objects_(objects),
        values_(objects.values()),
        first_(objects.references().sections()[index]),
        isDouble_(index > 0 && first_.end == first_.start),
        section_(objects.references().sections()[index - isDouble_]),
        before_(objects.references().sections()[index + 1]),
        age_(objects.references().ageOf(index - isDouble_)),
        ageBefore_(objects.references().ageOf(index + 1)),
        start_(objects.behindSpace(first_.start)),
        search_(objects, from) {}

  AppendedRevision run(i64 from) {
    readObjects(from);
    i64 end = readSection();
    if (isDouble_) end = readSecondTable(end);
    end = behindMark(end);
    trailer_ = objects_.valueOf(section_.trailer);
    requireOwnNumbers(trailer_);
    require(values_.integer(trailer_, "Prev").has_value(), "/Prev is no integer");
    // PDFium joins all trailers.
    require(isAsInTrailer(objects_.valueOf(before_.trailer), "Encrypt"),
            "a trailer names another encryption");
    readSideStream();
    checkSpareStreams();
    checkEntries();
    checkSize();
    checkMarks(from, end);
    search_.end(end);
    return {end, unlisted(), isDouble_ ? 2U : 1U};
  }

 private:
  // --- what stands there ---

  void readObjects(i64 from) {
    i64 at = next(from);
    // Some programs write right behind a mark that ends the file.
    require(at < start_ || first_.isStream || objects_.beginsLine(at), kNoLine);
    while (at < start_) {
      at = next(readObject(at).end);
      require(objects_.beginsLine(at), kNoLine);
    }
    require(at == start_, "cross-references aren't where they should be");
  }

  i64 next(i64 from) {
    from = objects_.behindSpace(from);
    const std::string_view text = objects_.bytesAt(from, 1);
    return !text.empty() && isDigit(text[0]) ? from : behindComments(objects_.file(), from);
  }

  const StoredObject& readObject(i64 at) {
    const StoredObject* object = objects_.at(at, age_);
    require(object, kForeignBytes);
    note(*object, {.kind = Entry::Kind::kPlain, .place = object->start});
    marks_.insert(object->value);
    marks_.insert(object->end);
    if (object->isStream()) {
      marks_.insert(object->endMark + std::ssize(std::string_view("endstream")));
      if (object->length > Search::kPiece) longData_.emplace(object->data, object->endMark);
    }
    const ObjectHead head(object->number, object->generation);
    require(objects_.bytesAt(object->start, head.text().size()).starts_with(head.text()),
            "the number of an object is spelled in an unusual way");
    search_.pass(*object, objects_.beginsLine(object->start));
    if (object->isStream()) requirePlainPacking(objects_, *object);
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

  // Answers where it ends.
  i64 readSection() {
    if (first_.isStream) {
      const StoredObject& stream = readObject(start_);
      list(listingOf(stream));
      return stream.end;
    }
    return readTable(start_);
  }

  // Some programs write two where a file has streams beside its tables, as exports of word processors have:
  // the first calls free what is packed, the second lists nothing and names the stream that does.
  i64 readSecondTable(i64 from) {
    const i64 start = objects_.behindSpace(section_.start);
    require(!section_.isStream && objects_.behindSpace(from) == start, kNoMark);
    std::erase_if(listed_, [](const auto& object) { return !object.second.isInUse(); });
    const size_t inUse = listed_.size();
    const i64 end = readTable(start);
    if (!isListedInUse(0)) listed_.erase(0);
    require(listed_.size() == inUse, kOddSection);

    trailer_ = objects_.valueOf(section_.trailer);
    const Slot first = objects_.valueOf(first_.trailer);
    requireOwnNumbers(first);
    require(values_.integer(first, "Prev") && !values_.value(first, "XRefStm"), kOddSection);
    for (const std::string_view key : {"Root", "Encrypt", "Size"})
      require(isAsInTrailer(first, key), kOddSection);
    return end;
  }

  i64 readTable(i64 start) {
    const std::optional<Listing> table = readListing(objects_.file(), start);
    require(table && !table->isSloppy, kOddSection);
    require(!table->beginsWithFreeOne, "cross-references begin with a free object 1");
    list(table->entries);
    marks_.insert(start + std::ssize(std::string_view("xref")));
    const StoredObject trailer = objects_.trailerAt(table->trailer);
    requireSpelling(trailer, Spelling::kAppended);
    marks_.insert(table->trailer);
    const i64 word = table->trailer - std::ssize(std::string_view("trailer"));
    require(isLineEnd(objects_.bytesAt(word - 1, 1)[0]), kNoLine);
    return trailer.end;
  }

  std::vector<Entry> listingOf(const StoredObject& stream) {
    const Slot dict = objects_.valueAt(stream.value), index = values_.value(dict, "Index");
    requireOwnNumbers(dict);
    require(values_.isName(values_.value(dict, "Type"), "XRef"), kOddSection);
    require(!index || (values_[index].as<Array>() && !values_[index].as<Array>()->items.empty()),
            kOddSection);
    requirePlainFilters(values_, dict);
    std::optional<Listing> listing = readListing(objects_.file(), stream.start);
    require(listing && !listing->isSloppy, kOddSection);
    return std::move(listing->entries);
  }

  // Readers that look them up before they know all sections repair the file, or keep what they found.
  void requireOwnNumbers(Slot trailer) {
    for (const std::string_view key : {"Size", "Prev", "W", "Index", "Length"})
      require(!values_.unread(values_.value(trailer, key)).number, kOddSection);
  }

  void list(const std::vector<Entry>& entries) {
    for (const Entry& entry : entries)
      require(listed_.emplace(entry.number, entry).first->second.saysTheSame(entry),
              "an object is listed twice");
  }

  i64 behindMark(i64 behindSection) {
    constexpr std::string_view kMark = "%%EOF";
    const i64 at = behindComments(objects_.file(), behindSection);
    Scanner scanner(objects_.bytesAt(at, kLongestEnd).substr(0, kLongestEnd));
    require(scanner.take("startxref"), kForeignBytes);
    const std::optional<i64> start = scanner.integer();
    require(start && !scanner.slips(), "startxref is malformed");
    // pdf.js takes no form feed for white space.
    const std::string_view words = objects_.bytesAt(at, scanner.position());
    require(words.substr(0, scanner.position()).find('\f') == words.npos, "startxref is malformed");
    const i64 mark = objects_.behindSpace(at + static_cast<i64>(scanner.position()));
    require(objects_.behindSpace(*start) == objects_.behindSpace(section_.start),
            "startxref names other cross-references");
    require(objects_.bytesAt(mark, kMark.size()).starts_with(kMark), kNoMark);
    return mark + std::ssize(kMark);
  }

  // --- other streams of cross-references ---

  void readSideStream() {
    if (!values_.value(trailer_, "XRefStm")) return;
    const std::optional<i32> place = values_.integer(trailer_, "XRefStm");
    const bool isRepeated = place && place == values_.integer(objects_.valueOf(before_.trailer), "XRefStm");
    require(place && (isRepeated ? !isDouble_ : !section_.isStream), kOddSideStream);
    const StoredObject* stream = objects_.at(*place, age_);
    trailer_ = objects_.valueOf(section_.trailer);
    require(stream && stream->isStream() && (isRepeated || std::ranges::count(streams_, stream)),
            kOddSideStream);
    // MuPDF enters it under its own number, whatever else has that.
    const Entry* const own = objects_.references().find(stream->number, age_);
    require(!own || !own->isInUse() || objects_.behindSpace(own->place) == stream->start, kOddSideStream);
    // poppler and pdf.js follow its /Prev too.
    const Slot dict = objects_.valueAt(stream->value);
    require(!values_.value(dict, "Prev") || isAsInTrailer(dict, "Prev"), kOddSideStream);

    std::vector<Entry> entries = listingOf(*stream);
    // Beside a table, not beside a stream, MuPDF heeds it only for what that lacks.
    if (isRepeated && !section_.isStream)
      std::erase_if(entries, [&](const Entry& entry) { return isListedInUse(entry.number); });
    // It frees again what came meanwhile, and brings back what was freed.
    const auto isAsBefore = [&](const Entry& entry) {
      const Entry* const before = objects_.references().find(entry.number, ageBefore_);
      return before ? entry.saysTheSame(*before) : !entry.isInUse();
    };
    require(!isRepeated || std::ranges::all_of(entries, isAsBefore), kOddSideStream);
    // Ghostscript forgets the stream once another table follows, and takes older copies. Those of packed
    // objects are looked at anyway.
    const auto isHidden = [&](const Entry& entry) {
      const StoredObject* const object = entry.isPlain() ? objects_.at(entry.place, age_) : nullptr;
      if (!object || object->type == Type::kCrossReferences || isListedInUse(entry.number)) return false;
      const Entry* const before = objects_.references().find(entry.number, ageBefore_);
      return object->type == Type::kOther || (before && before->isInUse());
    };
    require(isRepeated || std::ranges::none_of(entries, isHidden), kOddSideStream);
    list(entries);
    sideStream_ = stream;
  }

  // Readers that rebuild may take any of them for the trailer, and pdf.js goes by all for packed objects.
  void checkSpareStreams() {
    for (const StoredObject* stream : streams_) {
      for (const Entry& entry : listingOf(*stream)) {
        const auto listed = listed_.find(entry.number);
        const Entry* const before = objects_.references().find(entry.number, ageBefore_);
        require(!entry.isPacked() || (listed != listed_.end() && listed->second.isSamePlace(entry)) ||
                    (before && before->isSamePlace(entry)),
                kUnwritten);
      }
      const Slot dict = objects_.valueAt(stream->value);
      for (const std::string_view key : {"Root", "Encrypt"})
        require(isAsInTrailer(dict, key) || (stream == sideStream_ && !values_.value(dict, key)),
                "spare cross-references name another catalog or encryption");
    }
  }

  bool isAsInTrailer(Slot dict, std::string_view key) {
    return isSameValue(values_, values_.value(dict, key), values_, values_.value(trailer_, key));
  }

  // --- what is listed ---

  bool isListedInUse(u32 number) const {
    const auto entry = listed_.find(number);
    return entry != listed_.end() && entry->second.isInUse();
  }

  void checkEntries() {
    require(!isListedInUse(0), "object 0 is in use");
    for (auto [number, entry] : listed_) {
      if (!entry.isInUse()) continue;
      const auto written = written_.find(number);
      if (written == written_.end()) {
        const Entry* before = objects_.references().find(number, ageBefore_);
        require(before && before->isSamePlace(entry), kUnwritten);
      } else {
        if (entry.isPlain()) entry.place = objects_.behindSpace(entry.place);
        require(entry.isSamePlace(written->second), "an object isn't where the file says");
      }
    }
  }

  std::vector<u32> unlisted() const {
    std::vector<u32> numbers;
    for (const StoredObject* stream : streams_)
      if (!isListedInUse(stream->number)) numbers.push_back(stream->number);
    const auto missing =
        std::ranges::count_if(written_, [&](const auto& object) { return !isListedInUse(object.first); });
    require(missing == std::ssize(numbers), kUnlisted);
    return numbers;
  }

  // By the standard there are no objects from there on. Some apps count one too few: what readers that repair
  // the file for it show is looked at.
  void checkSize() {
    const i64 size = values_.integer(trailer_, "Size").value_or(0);
    const i64 highest = listed_.empty() ? 0 : listed_.rbegin()->first;
    require(size >= highest && size <= kLargestSize, "/Size doesn't fit the objects");
  }

  bool isInLongData(i64 place) const {
    const auto next = longData_.upper_bound(place);
    return next != longData_.begin() && place < std::prev(next)->second;
  }

  // Only poppler takes a part of a word for one, as in "12 5 objects" at the begin of a line. The search
  // knows what that finds, but for streams that it reads in pieces.
  void checkMarks(i64 from, i64 to) {
    eachRebuildMark(objects_.file(), from, to, [&](const RebuildMark& mark) {
      require(marks_.contains(mark.behind) || (mark.isPartOfWord && !isInLongData(mark.start)),
              "a string, comment or stream holds what looks like an object, trailer or table");
    });
  }

  StoredObjects& objects_;
  ObjectStore& values_;
  const Section& first_;  // of the two that one save may write
  const bool isDouble_;
  const Section &section_, &before_;
  const i32 age_, ageBefore_;
  const i64 start_;  // of the first section
  Search search_;
  Slot trailer_ = 0;
  std::unordered_map<u32, Entry> written_;
  std::map<u32, Entry> listed_;
  std::vector<const StoredObject*> streams_;  // of cross-references
  const StoredObject* sideStream_ = nullptr;
  std::map<i64, i64> longData_;    // of streams, with its end
  std::unordered_set<i64> marks_;  // where the true "obj", "trailer", "xref" and "endstream" end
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
