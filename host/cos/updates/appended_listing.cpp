#include "host/cos/updates/appended_listing.h"

#include <algorithm>
#include <utility>

#include "host/cos/characters.h"
#include "host/cos/cross_reference_reader.h"
#include "host/cos/updates/breach.h"

namespace host::cos {
namespace {

constexpr char kOddSection[] = "cross-references are malformed";
constexpr char kOddSideStream[] = "/XRefStm names no proper stream of cross-references";

// Some programs write two tables where a file has streams beside its tables, as exports of word processors
// have: the first calls free what is packed, the second lists nothing and names the stream that does. A
// single mark follows them, so the first ends where it begins.
bool isFirstOfTwoTables(const CrossReferences& references, size_t index) {
  const Section& section = references.sections()[index];
  return index > 0 && section.end == section.start && !section.isStream &&
         !references.sections()[index - 1].isStream;
}

class ListingReader {
 public:
  ListingReader(StoredObjects& objects, const AppendedSections& sections,
                const std::vector<const StoredObject*>& streams)
      : objects_(objects), values_(objects.values()), sections_(sections), streams_(streams) {}

  AppendedListing run() {
    if (sections_.first.isStream)
      readStream();
    else
      list(readTable(sections_.first));
    if (sections_.areTwo()) readSecondTable();
    checkTrailer(sections_.last);
    // PDFium joins all trailers.
    require(isAsInTrailer(objects_.valueOf(sections_.previous.trailer), "Encrypt"),
            "a trailer names another encryption");
    readSideStream();
    for (const StoredObject* stream : streams_) checkAsTrailer(*stream);
    return std::move(listing_);
  }

 private:
  void readStream() {
    const StoredObject& stream = *objects_.at(sections_.first.start, sections_.age);
    list(entriesOf(stream));
    listing_.end = stream.end;
  }

  std::vector<Entry> readTable(const Section& section) {
    const i64 start = objects_.behindSpace(section.start);
    std::optional<Listing> table = readListing(objects_.file(), start);
    require(table && !table->isSloppy, kOddSection);
    require(!table->beginsWithFreeOne, "cross-references begin with a free object 1");
    const i64 word = table->trailer - std::ssize(std::string_view("trailer"));
    require(isLineEnd(objects_.bytesAt(word - 1, 1)[0]), "an object or trailer begins no line");
    const StoredObject trailer = objects_.trailerAt(table->trailer);
    requireSpelling(trailer, Spelling::kAppended);
    listing_.words.insert(listing_.words.end(),
                          {start + std::ssize(std::string_view("xref")), table->trailer});
    listing_.end = trailer.end;
    return std::move(table->entries);
  }

  void readSecondTable() {
    require(objects_.behindSpace(listing_.end) == objects_.behindSpace(sections_.last.start),
            "the end-of-file mark is missing");
    std::erase_if(listing_.entries, [](const auto& entry) { return !entry.second.isInUse(); });
    for (const Entry& entry : readTable(sections_.last))
      require(entry.number == 0 && !entry.isInUse(), kOddSection);

    checkTrailer(sections_.first);
    const Slot trailer = objects_.valueOf(sections_.first.trailer);
    require(!values_.value(trailer, "XRefStm"), kOddSection);
    for (const std::string_view key : {"Root", "Encrypt", "Size"})
      require(isAsInTrailer(trailer, key), kOddSection);
  }

  void list(const std::vector<Entry>& entries) {
    for (const Entry& entry : entries)
      require(listing_.entries.emplace(entry.number, entry).first->second.saysTheSame(entry),
              "an object is listed twice");
  }

  std::vector<Entry> entriesOf(const StoredObject& stream) {
    const Slot dict = objects_.valueAt(stream.value), index = values_.value(dict, "Index");
    requireOwnNumbers(dict);
    const Slot type = values_.value(dict, "Type");
    require(!type || values_.isName(type, "XRef"), kOddSection);
    require(!index || (values_[index].as<Array>() && !values_[index].as<Array>()->items.empty()),
            kOddSection);
    requirePlainFilters(values_, dict);
    requireUsualParameters(stream, dict);
    std::optional<Listing> listing = readListing(objects_.file(), stream.start);
    require(listing && !listing->isSloppy, kOddSection);
    return std::move(listing->entries);
  }

  // Ghostscript repairs the file for any null, and for parameters in an array or beside one of filters.
  void requireUsualParameters(const StoredObject& stream, Slot dict) {
    const std::string text =
        objects_.file().read(stream.value, static_cast<size_t>(stream.data - stream.value));
    const Slot parameters = values_.value(dict, "DecodeParms");
    const bool haveArray = values_[values_.value(dict, "Filter")].as<Array>();
    require(text.find("null") == text.npos && (!parameters || (!haveArray && values_[parameters].as<Dict>())),
            kOddSection);
  }

  // --- trailers ---

  void checkTrailer(const Section& section) {
    const Slot trailer = objects_.valueOf(section.trailer);
    requireOwnNumbers(trailer);
    require(values_.integer(trailer, "Prev").has_value(), "/Prev is no integer");
  }

  // Readers that look them up before they know all sections repair the file, or keep what they found.
  void requireOwnNumbers(Slot trailer) {
    for (const std::string_view key : {"Size", "Prev", "W", "Index", "Length"})
      require(!values_.unread(values_.value(trailer, key)).number, kOddSection);
  }

  bool isAsInTrailer(Slot dict, std::string_view key) {
    const Slot trailer = objects_.valueOf(sections_.last.trailer);
    return isSameValue(values_, values_.value(dict, key), values_, values_.value(trailer, key));
  }

  // --- other streams of cross-references ---

  void readSideStream() {
    const Slot trailer = objects_.valueOf(sections_.last.trailer);
    if (!values_.value(trailer, "XRefStm")) return;
    const std::optional<i32> place = values_.integer(trailer, "XRefStm");
    require(place.has_value(), kOddSideStream);
    const Slot previous = objects_.valueOf(sections_.previous.trailer);
    const bool isRepeated = place == values_.integer(previous, "XRefStm");
    const StoredObject* const stream = objects_.at(*place, sections_.age);
    require(stream, kOddSideStream);
    // poppler and pdf.js follow its /Prev too.
    const Slot dict = objects_.valueAt(stream->value);
    require(!values_.value(dict, "Prev") || isAsInTrailer(dict, "Prev"), kOddSideStream);
    isRepeated ? listAgain(*stream) : listBeside(*stream);
  }

  void listBeside(const StoredObject& stream) {
    require(!sections_.last.isStream && std::ranges::count(streams_, &stream) > 0, kOddSideStream);
    const std::vector<Entry> entries = entriesOf(stream);
    require(std::ranges::none_of(entries, [&](const Entry& entry) { return isForgotten(entry); }),
            kOddSideStream);
    list(entries);
  }

  // Ghostscript forgets the stream once another table follows, and takes older copies. Those of packed
  // objects are looked at anyway.
  bool isForgotten(const Entry& entry) {
    if (!entry.isPlain() || listing_.hasInUse(entry.number)) return false;
    const StoredObject* const object = objects_.at(entry.place, sections_.age);
    const Entry* const before = sections_.before(entry.number);
    return !object || object->type == StoredObject::Type::kOther || (before && before->isInUse());
  }

  // Some programs copy the entry of the older trailer. All readers heed that stream only for what the section
  // itself lacks, so it may neither free again what came meanwhile nor bring back what was freed.
  void listAgain(const StoredObject& stream) {
    require(!sections_.areTwo(), kOddSideStream);
    // MuPDF enters it under its own number, whatever else has that.
    const Entry* const own = sections_.references.find(stream.number, sections_.age);
    require(!own || !own->isInUse() || objects_.behindSpace(own->place) == stream.start, kOddSideStream);
    for (const Entry& entry : entriesOf(stream)) {
      if (listing_.hasInUse(entry.number)) continue;
      const Entry* const before = sections_.before(entry.number);
      require(before ? entry.saysTheSame(*before) : !entry.isInUse(), kOddSideStream);
      list({entry});
    }
  }

  // Readers that rebuild may take any of them for the trailer, and pdf.js goes by all for packed objects.
  void checkAsTrailer(const StoredObject& stream) {
    for (const Entry& entry : entriesOf(stream)) {
      const auto listed = listing_.entries.find(entry.number);
      const Entry* const before = sections_.before(entry.number);
      require(!entry.isPacked() || (listed != listing_.entries.end() && listed->second.isSamePlace(entry)) ||
                  (before && before->isSamePlace(entry)),
              "an object is listed that wasn't written");
    }
    const Slot dict = objects_.valueAt(stream.value);
    for (const std::string_view key : {"Root", "Encrypt"})
      require(!values_.value(dict, key) || isAsInTrailer(dict, key),
              "spare cross-references name another catalog or encryption");
  }

  StoredObjects& objects_;
  ObjectStore& values_;
  const AppendedSections& sections_;
  const std::vector<const StoredObject*>& streams_;
  AppendedListing listing_;
};

}  // namespace

AppendedSections::AppendedSections(const CrossReferences& all, size_t index)
    : references(all),
      first(all.sections()[index]),
      last(all.sections()[index - isFirstOfTwoTables(all, index)]),
      previous(all.sections()[index + 1]),
      age(all.ageOf(index - isFirstOfTwoTables(all, index))),
      previousAge(all.ageOf(index + 1)) {}

AppendedListing readAppendedListing(StoredObjects& objects, const AppendedSections& sections,
                                    const std::vector<const StoredObject*>& streams) {
  return ListingReader(objects, sections, streams).run();
}

}  // namespace host::cos
