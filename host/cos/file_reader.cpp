/*
 * Turns the entries of the cross-references into objects in an ObjectStore, on demand. open,
 * openEarlier or openView sets up file, base and references; after that the store calls read for
 * each numbered object it needs, which parses it from its place or from a decoded object stream,
 * and reading one may lead to reading others. Where repairs are allowed, unusable references are
 * rebuilt from a search of the whole file, and a single wrong entry is looked up in such a search.
 * What was decoded or found belongs to the current file and is dropped when that changes.
 */
#include "host/cos/file_reader.h"

#include <algorithm>
#include <functional>

#include "host/api/error.h"
#include "host/core/work.h"
#include "host/cos/coverage.h"
#include "host/cos/filters.h"
#include "host/cos/form_entry.h"
#include "host/cos/parser.h"
#include "host/cos/rebuild.h"
#include "host/cos/stream_data.h"

namespace host::cos {
namespace {

// A header may stand behind some foreign bytes; positions then count from it.
constexpr size_t kHeaderDistance = 1024;
// Objects that need others to be read, such as a stream with its length, go no deeper than this.
constexpr int kDeepestReading = 20;
constexpr size_t kFirstWindow = 256;
// Bounds the decoded text that containers_ keeps, at 268435456 bytes. The container used last
// stays even when it alone is larger.
constexpr size_t kMostContainerBytes = size_t{1} << 28;

// With something more in them, which draws nothing, but isn't what was signed.
std::string misread(std::string data, const std::vector<Filter>& filters) {
  constexpr char kMore[] = " n";
  // Deflated data is unpacked, extended and packed again, so that the stream's filter still fits.
  // Other data is extended as it is stored.
  return isDeflated(filters) ? deflate(decode(std::move(data), {{.name = filters[0].name}}) + kMore)
                             : data + kMore;
}

}  // namespace

void FileReader::open(std::shared_ptr<const FileBytes> file, const std::string& header, bool repairs) {
  file_ = std::move(file);
  repairs_ = repairs;
  header_ = header;
  const std::string start = file_->read(0, kHeaderDistance);
  const size_t at = start.find(header);
  if (at == start.npos || (at > 0 && header != kPdfHeader)) throw HostError{kErrCannotOpen, "file header"};
  base_ = static_cast<i64>(at);
  headerVersion_ = start.substr(at + header.size(), 3);

  std::optional<CrossReferences> references = CrossReferences::read(*file_, base_);
  // Some files have foreign bytes before the header and yet count positions from the very start.
  // The base becomes 0 only when that reading works.
  if (!references && base_ > 0 && (references = CrossReferences::read(*file_, 0))) base_ = 0;
  if (references && (!repairs_ || coverAllObjects(*references, *file_, base_))) {
    references_ = std::move(*references);
  } else if (repairs_) {
    rebuild(references ? references->sections() : std::deque<Section>());
  } else {
    throw HostError{kErrCannotOpen, "damaged cross-references"};
  }
}

void FileReader::openEarlier(const FileReader& whole, i64 end) {
  const std::string header = whole.header_.empty() ? std::string(kPdfHeader) : whole.header_;
  // Without repairs, a damaged earlier revision raises here. A rebuild would show objects that its
  // own cross-references don't name.
  open(std::make_shared<FileBytes>(*whole.file_, end), header, false);
  setEncryption(whole.encryption_, whole.encryptionDictionary_);
}

void FileReader::openView(const FileReader& whole, const ReaderView& view) {
  file_ = whole.file_;
  header_ = whole.header_;
  headerVersion_ = whole.headerVersion_;
  base_ = whole.base_;
  setEncryption(whole.encryption_, whole.encryptionDictionary_);
  repairs_ = false;
  // The entries of the view decide alone: generationOf then answers with the generation of the
  // entry, whatever a reference names.
  ignoresGenerations_ = true;
  misread_ = view.misread;
  // As if it had been saved once more.
  references_ = whole.references_;
  Section section = references_.sections().front();
  section.trailer = view.trailer;
  references_.add(std::move(section), view.entries);
}

std::string FileReader::trailer() const {
  for (const Section& section : references_.sections()) {
    if (section.trailer.find("/Root") != std::string::npos) return section.trailer;
  }
  return references_.sections().front().trailer;
}

// Numbers beyond all reason would leave none for new objects.
void FileReader::meet(i64 number) const {
  if (number > highestMet_ && number <= i64{kMostObjects}) highestMet_ = static_cast<u32>(number);
}

bool FileReader::isInUse(u32 number, u16 generation) const {
  // Noted before the lookup, so that a number counts even when the file has no such object.
  meet(number);
  const Entry* entry = references_.find(number);
  return entry && entry->isInUse() && entry->generation == generation;
}

u16 FileReader::generationOf(u32 number, u16 named) const {
  if (named == 0 && !ignoresGenerations_) return 0;
  const Entry* entry = references_.find(number);
  // Objects in object streams have no generation of their own. A reference "12 3 R" to a
  // compressed object 12 gets that of its entry, while for a plain one the 3 stays and has to
  // match.
  return entry && (ignoresGenerations_ || entry->kind == Entry::Kind::kCompressed) ? entry->generation
                                                                                   : named;
}

void FileReader::read(ObjectStore& store, Slot slot) {
  const u32 number = store.unread(slot).number;
  const Entry* entry = references_.find(number);
  // The slot stays as it is, which callers see as null. The depth also ends circles, such as a
  // stream whose length leads back to itself.
  if (!entry || !entry->isInUse() || depth_ >= kDeepestReading) return;
  ++depth_;
  struct Leave {
    int& depth;
    ~Leave() { --depth; }
  } leave{depth_};

  const bool isWhereItShouldBe = entry->kind == Entry::Kind::kCompressed
                                     ? readCompressed(store, slot, *entry)
                                     : readPlain(store, slot, entry->place);
  // The search runs over the whole file, so its result is kept for the next wrong entry. After a
  // rebuild it would find nothing new.
  if (!isWhereItShouldBe && repairs_ && !isRebuilt_) {
    // The file is wrong about this one. The others stay where they are, so that revisions keep their meaning.
    if (!found_) {
      FoundObjects found = findObjects(*file_);
      std::reverse(found.entries.begin(), found.entries.end());
      found_ = std::make_unique<CrossReferences>(Section{}, std::move(found.entries));
    }
    if (const Entry* other = found_->find(number)) readPlain(store, slot, other->place);
  }
  if (number == catalog_ && !renameFormEntry(store, slot))
    hasFormUnderOwnName_ = store.value(slot, kFormEntry) != 0;
}

// Where "12 0 obj" ends; nullopt when the window begins with anything else.
std::optional<size_t> FileReader::behindHead(TextWindow& window, u32 number, u16 generation) {
  return window.scan(0, [&](Scanner& head) {
    // Both numbers must match. An entry for object 12 that leads to "13 0 obj" answers nullopt,
    // and the caller knows that the place is wrong.
    const bool isThere = head.integer() == number && head.integer() == generation && head.take("obj");
    return isThere ? std::optional(head.position()) : std::nullopt;
  });
}

bool FileReader::isInPlace(const Entry& entry) {
  if (entry.kind == Entry::Kind::kCompressed) return compressedText(entry).has_value();
  TextWindow window(*file_, entry.place, kFirstWindow);
  return behindHead(window, entry.number, entry.generation).has_value();
}

bool FileReader::readPlain(ObjectStore& store, Slot slot, i64 place) {
  const u32 number = store.unread(slot).number;
  const u16 generation = store.unread(slot).generation;
  TextWindow window(*file_, place, kFirstWindow);
  const std::optional<size_t> begin = behindHead(window, number, generation);
  if (!begin) return false;
  const size_t end = readValue(store, slot, window, *begin);
  std::optional<size_t> data;
  if (store.unread(slot).as<Dict>()) data = window.scan(end, std::mem_fn(&Scanner::streamStart));
  if (data && store.unread(slot).as<Dict>()) makeStream(store, slot, place + static_cast<i64>(*data));
  return true;
}

// Answers where it ends.
size_t FileReader::readValue(ObjectStore& store, Slot slot, TextWindow& window, size_t begin) {
  const u32 number = store.unread(slot).number;
  size_t end = 0;
  // A value that reaches the end of the window may be cut: 12345 could read as 123. It is then
  // parsed anew from the beginning in a larger window, until it ends earlier or the file has no
  // more.
  do {
    store.unread(slot).value = {};
    Parser parser(window.text(), store, begin);
    parser.object(slot);
    end = parser.position();
  } while (end == window.text().size() && window.grow());
  if (end == window.text().size()) unfinished_.insert(number);
  // The encryption dictionary holds what the key is made from, so its own strings are never
  // encrypted.
  if (encryption_ && number != encryptionDictionary_)
    decryptStrings(store, slot, encryption_->forStrings(number, store.unread(slot).generation));
  return end;
}

// What an object stream says of its length doesn't count when it stands in one, maybe in this one: reading
// that would need the length first.
std::optional<i32> FileReader::declaredLength(ObjectStore& store, Slot dict) const {
  const Entry* const entry = references_.find(store.unread(store.value(dict, "Length")).number);
  const bool isCompressed = entry && entry->kind == Entry::Kind::kCompressed;
  if (isCompressed && store.integer(dict, "First")) return std::nullopt;
  return store.integer(dict, "Length");
}

void FileReader::makeStream(ObjectStore& store, Slot slot, i64 data) {
  // The numbered slot becomes the stream, and its dictionary moves to a new direct one. Until the
  // end of this method the stream has null data, although finding its length or filters may read
  // other objects.
  const Slot dict = store.add(slot);
  store.moveValue(slot, dict);
  store.unread(slot).value = Stream{dict, nullptr};
  const std::optional<i32> declared = declaredLength(store, dict);
  i64 stored = declared.value_or(-1);
  // A declared length counts only when an end mark follows the data. Otherwise the distance to the
  // next mark is taken; without a mark, the declared length if the file is long enough, else the
  // rest. With 500 bytes left and no mark, a declared 300 stays 300 and 800 becomes 500, and the
  // object is unfinished in both cases.
  if (stored < 0 || !isDataEnd(data + stored)) {
    const i64 rest = file_->size() - data;
    const std::optional<i64> marked = lengthUpToMark(data);
    // A length beyond the end of the file could lead into what is appended.
    if (!marked || stored > rest) unfinished_.insert(store.unread(slot).number);
    stored = marked.value_or(stored >= 0 && stored <= rest ? stored : rest);
  }
  // The number of the length object is kept here because /Length may be replaced below. A missing
  // length counts as wrong, since an empty optional equals no number.
  store.unread(slot).value =
      Stream{dict, nullptr, store.unread(store.value(dict, "Length")).number, declared != stored};
  Cipher cipher;
  if (encryption_)
    cipher = encryption_->forStream(store, dict, store.unread(slot).number, store.unread(slot).generation);
  auto bytes = std::make_shared<StreamData>(file_, data, stored, std::move(cipher));
  // A binary search, so the view must give these positions in ascending order.
  if (std::ranges::binary_search(misread_, data))
    bytes = std::make_shared<StreamData>(misread(bytes->bytes(), filtersOf(store, dict)));

  // Callers find the length of what they can read.
  if (declared != bytes->length()) {
    // A new direct object takes the place of the entry. Writing into the old one would change a
    // numbered length that other streams may share.
    const Slot length = store.add(dict);
    store.unread(length).value = static_cast<i32>(std::min<i64>(bytes->length(), INT32_MAX));
    store.put(dict, store.names().id("Length"), length);
  }
  store.unread(slot).as<Stream>()->data = std::move(bytes);
}

bool FileReader::isDataEnd(i64 place) {
  TextWindow window(*file_, place, kEndMarkDistance);
  return window.scan(0, [](Scanner& mark) { return mark.take("endstream") || mark.take("endobj"); });
}

// Nullopt when there is none.
std::optional<i64> FileReader::lengthUpToMark(i64 data) {
  constexpr std::string_view kEnd = "endstream";
  constexpr size_t kStep = 1 << 16;
  const i64 size = file_->size();
  for (i64 from = data; from < size; from += kStep) {
    work.spend(kStep);
    // Each read goes 8 bytes into the next step, one fewer than the mark has, so a mark across the
    // border is found.
    const std::string text = file_->read(from, kStep + kEnd.size() - 1);
    const size_t found = text.find(kEnd);
    if (found == text.npos) continue;
    i64 end = from + static_cast<i64>(found);
    const std::string before =
        file_->read(std::max(data, end - 2), static_cast<size_t>(std::min<i64>(2, end - data)));
    // One line end before the mark isn't data. With data at 1000 and the mark at 1502 behind CR
    // LF, the length is 500; behind a single LF it is 501.
    if (before.ends_with("\r\n")) return end - data - 2;
    return end - data - (before.ends_with('\n') || before.ends_with('\r') ? 1 : 0);
  }
  return std::nullopt;
}

// Goes through direct members only, since a numbered one is decrypted with its own key when it is
// read. isPlain spares just the string it is passed for, such as the /Contents of a signature, not
// the strings beside it.
void FileReader::decryptStrings(ObjectStore& store, Slot slot, const Cipher& cipher, bool isPlain) {
  Object& object = store.unread(slot);
  if (const String* string = object.as<String>(); string && !isPlain) {
    object.value = String(cipher.decrypt(string->bytes()));
  } else if (const Dict* dict = object.as<Dict>()) {
    const std::string_view plain = plainEntry(store, *dict);
    for (const auto& [key, value] : dict->entries) {
      if (!store.unread(value).number) decryptStrings(store, value, cipher, store.names().text(key) == plain);
    }
  } else if (const Array* array = object.as<Array>()) {
    for (const Slot item : array->items) {
      if (item && !store.unread(item).number) decryptStrings(store, item, cipher);
    }
  }
}

bool FileReader::readCompressed(ObjectStore& store, Slot slot, const Entry& entry) {
  const std::optional<std::string_view> found = compressedText(entry);
  if (!found) return false;
  const std::string text(*found);  // reading may need other object streams
  // No strings are decrypted here: the object stream was decrypted as a whole.
  Parser(text, store).object(slot);
  return true;
}

std::optional<std::string_view> FileReader::compressedText(const Entry& entry) {
  const Container* from = container(static_cast<u32>(entry.place));
  if (!from) return std::nullopt;
  const auto& objects = from->objects;
  size_t index = entry.index;
  // The index of the entry is only a hint. When another number stands there, the whole list is
  // searched.
  if (index >= objects.size() || objects[index].first != entry.number) {
    work.spend(std::ssize(objects));
    for (index = 0; index < objects.size() && objects[index].first != entry.number;) ++index;
    if (index == objects.size()) return std::nullopt;
  }
  const size_t begin = std::min(objects[index].second, from->text.size());
  // An object ends where the next one begins. With offsets 0, 40 and 25 the second would end
  // before its beginning, so it gets all the text behind it, and the parser stops after one value.
  size_t end = index + 1 < objects.size() ? objects[index + 1].second : from->text.size();
  if (end < begin) end = from->text.size();  // in no order
  work.spend(static_cast<i64>(end - begin));
  return std::string_view(from->text).substr(begin, end - begin);
}

const FileReader::Container* FileReader::container(u32 number) {
  // The list is kept with the latest used first, which decides below what is dropped.
  for (auto at = containers_.begin(); at != containers_.end(); ++at) {
    if (at->number != number) continue;
    containers_.splice(containers_.begin(), containers_, at);
    return &containers_.front();
  }
  const Entry* entry = references_.find(number);
  // Object streams must be plain objects. One inside another could send the reading round in
  // circles.
  if (!entry || entry->kind != Entry::Kind::kPlain) return nullptr;
  ObjectStore store(names_, this);
  const Slot slot = store.reference(number, entry->generation);
  const Stream* stream = store[slot].as<Stream>();
  const std::optional<i32> first = stream ? store.integer(stream->dict, "First") : std::nullopt;
  if (!first) return nullptr;

  Container read;
  read.number = number;
  read.text = decode(stream->data->bytes(), filtersOf(store, stream->dict));
  const i64 count = store.integer(stream->dict, "N").value_or(0);
  Scanner scanner(read.text);
  // N may claim more than there is; the loop also ends at the first pair that doesn't read as two
  // numbers.
  for (i64 i = 0; i < count && read.objects.size() < kMostObjects; ++i) {
    const std::optional<i64> member = scanner.integer(), offset = scanner.integer();
    if (!member || !offset || *member > INT32_MAX || *offset > std::ssize(read.text)) break;
    // Offsets count from /First: 25 with a /First of 100 gives 125. One beyond the text is cut to
    // its end in compressedText.
    read.objects.emplace_back(static_cast<u32>(*member),
                              static_cast<size_t>(std::max<i64>(0, *first + *offset)));
  }

  containers_.push_front(std::move(read));
  size_t bytes = 0;
  // Sizes add up from the latest used on, and the one that passes the limit goes with all behind
  // it. Of 200, 50 and 30 MiB the third is dropped, as 280 is more than 256.
  for (auto at = containers_.begin(); at != containers_.end(); ++at) {
    bytes += at->text.size();
    if (bytes <= kMostContainerBytes || at == containers_.begin()) continue;
    containers_.erase(at, containers_.end());
    break;
  }
  return &containers_.front();
}

void FileReader::moveTo(std::shared_ptr<const FileBytes> file, CrossReferences references, i64 base) {
  file_ = std::move(file);
  references_ = std::move(references);
  base_ = base;
  isRebuilt_ = false;
  // All of this describes places in the old file. Streams that were already read still have their
  // data from there.
  containers_.clear();
  unfinished_.clear();
  found_.reset();
}

void FileReader::rebuild(std::deque<Section> readable) {
  isRebuilt_ = true;
  containers_.clear();
  unfinished_.clear();
  FoundObjects found = findObjects(*file_);
  if (found.entries.empty()) throw HostError{kErrCannotOpen, "no objects in the file"};
  // The entries are still in file order here, so the front one is the first object in the file.
  if (found.entries.front().place < base_) base_ = 0;  // what stands before the header isn't counted from it
  std::reverse(found.entries.begin(), found.entries.end());  // the last one of a number counts
  references_ = CrossReferences({0, file_->size(), false, std::move(found.trailer)}, std::move(found.entries),
                                std::move(readable));
}

void FileReader::rebuildContainers() {
  // An object in a container is as old as the container.
  std::vector<std::pair<i64, Entry>> all;
  for (const Entry& entry : references_.entries()) all.emplace_back(entry.place, entry);
  ObjectStore store(names_, this);
  for (const Entry& entry : references_.entries()) {
    // Older objects of the same number are passed over: only the one that a lookup finds can serve
    // as a container.
    if (references_.find(entry.number) != &entry) continue;
    store.clear();
    const Stream* stream = store[store.reference(entry.number, entry.generation)].as<Stream>();
    if (!stream || !store.isName(store.value(stream->dict, "Type"), "ObjStm")) continue;
    const Container* members = container(entry.number);
    for (u32 i = 0; members && i < members->objects.size() && all.size() < kMostObjects; ++i) {
      all.emplace_back(entry.place, Entry{.number = members->objects[i].first,
                                          .kind = Entry::Kind::kCompressed,
                                          .index = i,
                                          .place = entry.number});
    }
  }
  // Newest first. Stable, because a container and its members have the same place, and the
  // container was added earlier and must stay ahead of them.
  std::stable_sort(all.begin(), all.end(), [](const auto& a, const auto& b) { return a.first > b.first; });
  // What a container holds goes with it when a newer object has its number.
  std::vector<Entry> entries;
  std::unordered_set<u32> compressed;
  for (const auto& [place, entry] : all) {
    if (entry.kind == Entry::Kind::kCompressed) {
      const u32 container = static_cast<u32>(entry.place);
      // Say container 8 at 12000 holds an object 5, and an older container 5 stands at 9000. The
      // newer 5 is noted first, so the members of container 5 are left out: looking for their
      // container would lead to the object in 8. A container that lists itself is passed over too.
      if (entry.number == container || compressed.contains(container)) continue;
      compressed.insert(entry.number);
    }
    entries.push_back(entry);
  }
  references_.replaceEntries(std::move(entries));
}

const Entry* FileReader::searchCatalog() {
  ObjectStore store(names_, this);
  for (const Entry& entry : references_.entries()) {
    // Emptied each time, so that a large file doesn't gather all its objects in memory. The answer
    // points into references_ and lasts until they are replaced.
    store.clear();
    const Slot slot = store.reference(entry.number, entry.generation);
    if (store.isName(store.value(slot, "Type"), "Catalog")) return &entry;
  }
  return nullptr;
}

}  // namespace host::cos
