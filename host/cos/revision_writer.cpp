#include "host/cos/revision_writer.h"

#include <algorithm>
#include <array>

#include "host/api/support.h"
#include "host/cos/filters.h"
#include "host/cos/parser.h"
#include "host/cos/safe_forms.h"
#include "host/cos/stream_data.h"

namespace host::cos {
namespace {

constexpr size_t kPiece = 1 << 20;
constexpr i64 kNearby = 1 << 15;  // streams up to this size are read together with what follows them
// Readers want one unbroken table in a new file. Larger gaps than this would only make it long.
constexpr u32 kLargestGap = 1000, kMostFreeNumbers = 100'000;
constexpr u32 kContainerSize = 100;
constexpr size_t kLongestHead = 64;       // of an empty object, with its end
constexpr size_t kRowLength = 1 + 8 + 4;  // in a cross-reference stream
constexpr u16 kNeverUsed = 0xFFFF;        // the generation of free numbers that stay free
constexpr i64 kLargestTablePlace = 9'999'999'999;

constexpr std::string_view kFreeEntry = "0000000000 65535 f \n";

void addTableEntry(std::string& lines, i64 place, u32 generation, char kind) {
  lines += "0000000000 00000   \n";
  char* digit = lines.data() + lines.size() - 10;
  for (; place > 0; place /= 10) *--digit = static_cast<char>('0' + place % 10);
  digit = lines.data() + lines.size() - 4;
  for (; generation > 0; generation /= 10) *--digit = static_cast<char>('0' + generation % 10);
  lines[lines.size() - 3] = kind;
}

}  // namespace

void RevisionWriter::appendChanges(const std::vector<CosObj>& watched) {
  const FileReader& reader = doc_.reader;
  base_ = reader.base();
  const std::string last = reader.file()->read(output_.position() - 1, 1);
  if (last != "\n" && last != "\r") output_.write("\n");

  std::vector<Slot> slots = doc_.newObjects();
  slots.insert(slots.end(), doc_.changed.begin(), doc_.changed.end());
  for (const CosObj& obj : watched) {
    const Slot owner = obj.document == doc_.number ? doc_.owner(obj.slot) : 0;
    if (doc_.objects.unread(owner).isInFile && !doc_.changed.contains(owner)) slots.push_back(owner);
  }
  std::vector<u32> numbers;
  for (const Slot slot : slots) numbers.push_back(doc_.objects.unread(slot).number);
  for (const u32 number : reader.unfinished()) {
    const Slot slot = doc_.objects.find(number);
    if (!slot || doc_.objects.unread(slot).isInFile) numbers.push_back(number);
  }
  std::ranges::sort(numbers);
  numbers.erase(std::ranges::unique(numbers).begin(), numbers.end());
  for (const u32 number : numbers) writeObject(number);

  for (Entry entry : doc_.freed) {
    ++entry.generation;  // whoever uses the number again
    entries_.push_back(entry);
  }
  if (!reader.isRebuilt()) {
    const Section& newest = reader.references().sections().front();
    // Behind a table, poppler loses compressed objects when it meets a reference that leads nowhere.
    const auto isCompressed = [](const Entry& entry) { return entry.kind == Entry::Kind::kCompressed; };
    return endRevision(newest.isStream || std::ranges::any_of(reader.references().entries(), isCompressed),
                       newest.start - base_);
  }
  // The file's own cross-references are of no use: this revision lists everything.
  std::unordered_set<u32> listed;
  for (const Entry& entry : entries_) listed.insert(entry.number);
  bool needsStream = false;
  for (const Entry& entry : reader.references().entries()) {
    if (!listed.insert(entry.number).second) continue;
    entries_.push_back(entry);
    needsStream |= entry.kind == Entry::Kind::kCompressed;
  }
  // Those that could be read still tell where revisions end.
  const std::deque<Section>& sections = reader.references().sections();
  endRevision(needsStream, sections.size() > 1 ? sections[1].start - base_ : 0);
}

void RevisionWriter::writeAll(const std::string& header) {
  isWhole_ = true;
  const std::deque<Section>& sections = doc_.reader.references().sections();
  packs_ = !sections.empty() && sections.front().isStream;
  if (doc_.reader.file()) old_.emplace(doc_.reader);
  for (Slot slot = 1; slot < doc_.objects.size(); ++slot)
    if (const u32 number = doc_.objects.unread(slot).number) inMemory_.insert(number);
  outside_.insert(doc_.objects.unread(doc_.objects.value(doc_.trailer, "Encrypt")).number);
  output_.write(header + "\n%\xE2\xE3\xCF\xD3\n");  // a comment that tells programs: this is no text
  trailerText("");                                  // notes what it refers to
  while (!waiting_.empty()) {
    const u32 number = waiting_.back();
    waiting_.pop_back();
    // What an object refers to follows it: mostly that is near it in the old file too, and wanted together.
    const auto before = static_cast<std::ptrdiff_t>(waiting_.size());
    writeObject(number);
    std::reverse(waiting_.begin() + before, waiting_.end());
  }
  if (container_.count > 0) writeContainer();
  endRevision(packs_, 0);
}

void RevisionWriter::keepOthers() {
  for (Slot slot = 1; slot < doc_.objects.size(); ++slot) {
    const Object& object = doc_.objects.unread(slot);
    if (object.isInFile && !noted_.contains(object.number)) doc_.objects[slot];
  }
}

bool RevisionWriter::losesSignature() {
  if (!old_) return false;
  const CrossReferences& references = doc_.reader.references();
  const auto isUnseen = [&](const Entry& entry) {
    return entry.isInUse() && !seen_.contains(entry.number) && references.find(entry.number) == &entry;
  };
  return hasSeenSignature_ || std::ranges::any_of(references.entries(), [&](const Entry& entry) {
           return isUnseen(entry) && mayBeSignature(entry);
         });
}

bool RevisionWriter::mayBeSignature(const Entry& entry) {
  old_->find(entry);
  if (old_->hasObject()) return old_->object().hasByteRange();
  unasked_.clear();
  const Slot slot = unasked_.reference(entry.number, entry.generation);
  if (unasked_[slot].isNull()) return isUnreadable(entry);
  const NameId range = doc_.names.id("ByteRange");
  for (Slot each = slot; each < unasked_.size(); ++each) {
    const Dict* const dict = unasked_.unread(each).as<Dict>();
    if (dict && dict->get(range)) return true;
  }
  return false;
}

// Whether anything stands there, which then can't be told. What is packed is never signed by its bytes.
bool RevisionWriter::isUnreadable(const Entry& entry) {
  if (entry.kind != Entry::Kind::kPlain) return false;
  Scanner text(old_->bytesAt(entry.place, kLongestHead));
  return text.integer() && text.integer() && text.take("obj") && !text.take("endobj");
}

bool RevisionWriter::keepsReference(const ObjectStore& store, Slot slot) {
  return keepsReference({store.unread(slot).number, store.unread(slot).generation});
}

bool RevisionWriter::keepsReference(const Reference& reference) {
  const auto [number, generation] = reference;
  hasGenerations_ |= generation > 0;
  if (!hasGenerations_ && noted_.contains(number)) return true;
  if (const Slot slot = findInMemory(number)) {
    const Object& object = doc_.objects.unread(slot);
    if (object.generation != generation || (object.isRead && object.isNull())) return false;
  } else if (!doc_.reader.isInUse(number, generation)) {
    return false;
  }
  if (isWhole_ && noted_.insert(number)) waiting_.push_back(number);
  return true;
}

Slot RevisionWriter::findInMemory(u32 number) const {
  return isWhole_ && !inMemory_.contains(number) ? 0 : doc_.objects.find(number);
}

void RevisionWriter::writeObject(u32 number) {
  const Slot slot = findInMemory(number);
  if (slot && doc_.objects.unread(slot).isRead) return writeObject(doc_.objects, slot);
  const Entry& entry = *doc_.reader.references().find(number);
  if (takeOver(entry)) return;
  unasked_.clear();
  writeObject(unasked_, unasked_.reference(number, entry.generation));
}

void RevisionWriter::enter(u32 number, u16 generation) {
  entries_.push_back(
      {.number = number, .generation = generation, .kind = Entry::Kind::kPlain, .place = output_.position()});
}

void RevisionWriter::beginObject(u32 number, u16 generation) {
  enter(number, generation);
  output_.write(ObjectHead(number, generation).text());
  output_.write("\n");
}

// Writes an object as it stands in the old file. False when it has to be read for that, also because it
// refers to something that is gone.
bool RevisionWriter::takeOver(const Entry& entry) {
  if (!old_) return false;
  const bool isClear = old_->find(entry);
  if (old_->hasObject()) {
    seen_.insert(entry.number);
    hasSeenSignature_ |= old_->object().hasByteRange();
  }
  if (!isClear || doc_.reader.encryption()) return false;
  const PlainObject& object = old_->object();
  for (const Reference& reference : object.references())
    if (!keepsReference(reference)) return false;
  if (old_->streamStart() >= 0) return takeOverStream(entry);
  if (entry.generation == 0 && pack(entry.number, object.text(), object)) return true;
  if (old_->withNumber().empty()) {
    beginObject(entry.number, entry.generation);
    output_.write(object.text());
  } else {
    enter(entry.number, entry.generation);
    output_.write(old_->withNumber());
  }
  output_.write("\nendobj\n");
  return true;
}

bool RevisionWriter::takeOverStream(const Entry& entry) {
  const i64 start = old_->streamStart(), length = old_->streamLength();
  if (length < 0 || length > doc_.fileLength - start) return false;
  Scanner behind(old_->bytesAt(start + length, kEndMarkDistance).substr(0, kEndMarkDistance));
  if (!behind.take("endstream") || behind.hasMetEnd()) return false;
  const size_t head = static_cast<size_t>(start - entry.place);
  const size_t nearby = length < kNearby ? static_cast<size_t>(length) : 0;
  const std::string_view text = old_->bytesAt(entry.place, head + nearby);
  enter(entry.number, entry.generation);
  output_.write(text.substr(0, head + nearby));
  if (!nearby) copy(*doc_.reader.file(), start, length);
  output_.write("\nendstream\nendobj\n");
  return true;
}

// Whoever signs next changes the catalog, the form, a page and perhaps a field. LibreOffice copies their text
// from the file and finds it in no object stream, and pyHanko can't write them anew when that was encrypted.
bool RevisionWriter::mayChangeNext(u32 number, const PlainObject& object) {
  const std::string_view type = object.entry("/Type");
  if (!outside_.contains(number) && type != "/Page" && type != "/Catalog" && object.entry("/FT") != "/Sig")
    return false;
  for (const std::string_view key : {"/AcroForm", "/Fields", "/Annots"})
    if (const std::optional<i64> referred = Scanner(object.entry(key)).integer())
      outside_.insert(static_cast<u32>(*referred));
  return true;
}

// A file that had object streams gets new ones. Streams, encryption keys and whatever is found again by its
// place in the file stand outside.
bool RevisionWriter::pack(ObjectStore& store, Slot slot) {
  const Object& object = store[slot];
  if (!packs_ || object.as<Stream>() || object.generation > 0) return false;
  ObjectText text(store);
  text.keepsReference = [&](Slot member) { return keepsReference(store, member); };
  if (&store == &doc_.objects) text.catalog = doc_.root();
  text.content(slot);
  PlainObject plain;
  plain.read(text.text, 0);  // its first entries will do where it can't read all
  return text.spans.empty() && pack(object.number, text.text, plain);
}

bool RevisionWriter::pack(u32 number, std::string_view text, const PlainObject& object) {
  if (!packs_ || text.find("/ByteRange") != text.npos || mayChangeNext(number, object)) return false;
  if (container_.count == 0) container_.number = doc_.takeNumber();
  entries_.push_back({.number = number,
                      .kind = Entry::Kind::kCompressed,
                      .index = container_.count++,
                      .place = container_.number});
  container_.index += std::to_string(number) + ' ' + std::to_string(container_.text.size()) + ' ';
  container_.text.append(text) += '\n';
  if (container_.count == kContainerSize) writeContainer();
  return true;
}

void RevisionWriter::writeContainer() {
  const Encryption* encryption = doc_.reader.encryption();
  std::string data = deflate(container_.index + container_.text);
  if (encryption) data = encryption->forContainer(container_.number).encrypt(data);
  entries_.push_back({.number = container_.number, .kind = Entry::Kind::kPlain, .place = output_.position()});
  output_.write(std::to_string(container_.number) + " 0 obj\n<</Type/ObjStm/N " +
                std::to_string(container_.count) + "/First " + std::to_string(container_.index.size()) +
                "/Filter/FlateDecode/Length " + std::to_string(data.size()) + ">>\nstream\n" + data +
                "\nendstream\nendobj\n");
  container_ = {};
}

void RevisionWriter::writeObject(ObjectStore& store, Slot slot) {
  if (pack(store, slot)) return;
  const Object& object = store[slot];
  const Encryption* encryption = doc_.reader.encryption();
  if (object.number == doc_.objects.unread(doc_.objects.value(doc_.trailer, "Encrypt")).number)
    encryption = nullptr;

  ObjectText text(store);
  text.keepsReference = [&](Slot member) { return keepsReference(store, member); };
  if (&store == &doc_.objects) text.catalog = doc_.root();
  if (encryption) text.cipher = encryption->forStrings(object.number, object.generation);
  text.isUpdate = !isWhole_;

  const Stream* stream = object.as<Stream>();
  WrittenStream place;
  Slot written = slot;
  if (stream) {
    if (encryption)
      place.cipher = encryption->forStream(store, stream->dict, object.number, object.generation);
    if (!isWhole_ && place.cipher.method == Cipher::Method::kNone) written = safeStream(store, slot);
    stream = store[written].as<Stream>();
    const StreamData::Span* stored = stream->data->stored(place.cipher);
    place.length = stored ? stored->length : place.cipher.encryptedLength(stream->data->length());
    text.dataLength = place.length;
  }

  beginObject(object.number, object.generation);
  const i64 start = output_.position();
  text.content(written);
  if (&store == &doc_.objects) {
    for (const ObjectText::Span& span : text.spans)
      spans_.push_back({{doc_.number, span.slot}, start + i64(span.offset), i64(span.length)});
  }
  output_.write(text.text);
  if (stream) {
    output_.write("\nstream\n");
    place.offset = output_.position();
    writeData(stream->data, place);
    output_.write("\nendstream");
    if (&store == &doc_.objects && written == slot) streams_.emplace(object.number, place);
  }
  output_.write("\nendobj\n");
}

void RevisionWriter::writeData(const std::shared_ptr<const StreamData>& data, const WrittenStream& place) {
  if (const StreamData::Span* stored = data->stored(place.cipher)) {
    copy(*stored->file, stored->offset, stored->length);
  } else {
    StreamDataReader reader(data);
    CipherRun encryption(place.cipher, CipherRun::kEncrypt);
    for (std::string piece = reader.next(); !piece.empty(); piece = reader.next())
      output_.write(encryption.process(piece, false));
    output_.write(encryption.process("", true));
  }
  if (output_.position() != place.offset + place.length)
    throw HostError{kErrFileIO, "stream data went missing"};
}

void RevisionWriter::copy(const FileBytes& file, i64 offset, i64 length) {
  piece_.resize(kPiece);
  for (const i64 end = offset + length; offset < end;) {
    const size_t count =
        file.read(offset, piece_.data(), std::min(kPiece, static_cast<size_t>(end - offset)));
    if (count == 0) throw HostError{kErrFileIO, "the file became shorter"};
    output_.write(std::string_view(piece_).substr(0, count));
    offset += static_cast<i64>(count);
  }
}

// --- the end of a revision --------------------------------------------------------------------

void RevisionWriter::renewIdentifier() {
  ObjectStore& objects = doc_.objects;
  const Array* parts = objects[objects.value(doc_.trailer, "ID")].as<Array>();
  Slot permanent = parts && !parts->items.empty() ? parts->items[0] : 0;
  _t_QSUniqueId id;
  if (!hostQuenSupport_NewUniqueId(&id)) return;
  const Slot present = objects.add();
  objects.unread(present).value = String({reinterpret_cast<const char*>(id.bytes), sizeof id.bytes});
  objects.unread(present).isHex = true;
  if (!objects[permanent].as<String>()) {
    permanent = present;
    // The key of an encrypted file is derived from the first string, and was from an empty one.
    if (doc_.reader.encryption()) {
      permanent = objects.add();
      objects.unread(permanent).value = String("");
    }
  }
  const Slot array = objects.add(doc_.trailer);
  objects.unread(array).value = Array{{permanent, present}};
  objects.put(doc_.trailer, doc_.names.id("ID"), array);
}

std::string RevisionWriter::trailerText(const std::string& more) {
  ObjectText text(doc_.objects);
  text.keepsReference = [&](Slot member) { return keepsReference(doc_.objects, member); };
  text.isUpdate = !isWhole_;
  text.content(doc_.trailer);
  text.text.resize(text.text.size() - 2);  // its brackets close behind the rest
  return text.text + more + ">>";
}

void RevisionWriter::endRevision(bool asStream, i64 previous) {
  section_.isStream = asStream;
  section_.start = output_.position();
  const u32 ownNumber = asStream ? doc_.takeNumber() : 0;
  if (asStream) {
    entries_.push_back({.number = ownNumber, .kind = Entry::Kind::kPlain, .place = section_.start});
    if (previous == 0) entries_.push_back({.generation = kNeverUsed});  // object 0 heads the free ones
  }
  std::ranges::stable_sort(entries_, {}, &Entry::number);
  if (isWhole_) listFreeNumbers();
  const u32 size = std::max(entries_.empty() ? 0 : entries_.back().number,
                            isWhole_ ? 0 : doc_.reader.references().largestNumber()) +
                   1;
  std::string more = "/Size " + std::to_string(size);
  if (previous > 0) more += "/Prev " + std::to_string(previous);

  if (asStream) {
    const std::string data = streamOfEntries();
    more += "/Type/XRef/W[1 8 4]/Filter/FlateDecode/DecodeParms<</Columns " + std::to_string(kRowLength) +
            "/Predictor 12>>/Length " + std::to_string(data.size()) + "/Index[";
    for (size_t i = 0; i < entries_.size();) {
      const size_t first = i;
      while (++i < entries_.size() && entries_[i].number == entries_[i - 1].number + 1) continue;
      more += std::to_string(entries_[first].number) + ' ' + std::to_string(i - first) + ' ';
    }
    more += ']';
    section_.trailer = trailerText(more);
    output_.write(std::to_string(ownNumber) + " 0 obj\n" + section_.trailer + "\nstream\n" + data +
                  "\nendstream\nendobj\n");
  } else {
    writeTable();
    section_.trailer = trailerText(more);
    output_.write("trailer\n" + section_.trailer + "\n");
  }
  output_.write("startxref\n" + std::to_string(section_.start - base_) + "\n%%EOF\n");
  output_.flush();
  section_.end = output_.position();
}

// LibreOffice gives a new object the number that is as large as the count of those listed.
void RevisionWriter::listFreeNumbers() {
  std::vector<Entry> free;
  u32 next = 1;
  for (const Entry& entry : entries_) {
    if (entry.number - next <= kLargestGap && free.size() < kMostFreeNumbers)
      for (; next < entry.number; ++next) free.push_back({.number = next, .generation = kNeverUsed});
    next = entry.number + 1;
  }
  if (free.empty()) return;
  entries_.insert(entries_.end(), free.begin(), free.end());
  std::ranges::sort(entries_, {}, &Entry::number);
}

void RevisionWriter::writeTable() {
  std::vector<std::pair<u32, std::string>> parts{{0, std::string(kFreeEntry)}};
  u32 next = 1;
  for (const Entry& entry : entries_) {
    if (entry.number != next) parts.emplace_back(next = entry.number, "");
    if (entry.place - base_ > kLargestTablePlace) throw HostError{kErrFailed, "file too large for a table"};
    addTableEntry(parts.back().second, entry.isInUse() ? entry.place - base_ : 0, entry.generation,
                  entry.isInUse() ? 'n' : 'f');
    ++next;
  }
  output_.write("xref\n");
  for (const auto& [first, lines] : parts)
    output_.write(std::to_string(first) + ' ' + std::to_string(lines.size() / kFreeEntry.size()) + '\n' +
                  lines);
}

// Each row holds its differences to the one before: LibreOffice reads no others, and they take less space.
std::string RevisionWriter::streamOfEntries() {
  constexpr char kDifferences = 2;
  std::string data;
  data.reserve(entries_.size() * (kRowLength + 1));
  std::array<u8, kRowLength> previous{};
  for (const Entry& entry : entries_) {
    const bool isCompressed = entry.kind == Entry::Kind::kCompressed;
    std::array<u8, kRowLength> row;
    u8* at = row.data();
    const auto field = [&](int width, u64 value) {
      for (int shift = (width - 1) * 8; shift >= 0; shift -= 8) *at++ = static_cast<u8>(value >> shift);
    };
    field(1, static_cast<u64>(entry.kind));
    field(8, static_cast<u64>(entry.isInUse() ? entry.place - (isCompressed ? 0 : base_) : 0));
    field(4, isCompressed ? entry.index : entry.generation);
    data += kDifferences;
    for (size_t i = 0; i < kRowLength; ++i) data += static_cast<char>(row[i] - previous[i]);
    previous = row;
  }
  return deflate(data);
}

// --- afterwards ---------------------------------------------------------------------------------

void RevisionWriter::finish(std::shared_ptr<const FileBytes> file) {
  ObjectStore& objects = doc_.objects;
  const auto settle = [&](auto& self, Slot slot) -> void {
    objects.unread(slot).isChanged = false;
    objects.eachMember(slot, [&](Slot member) {
      if (!objects.unread(member).number) self(self, member);
    });
  };
  const auto settleInFile = [&](Slot slot) {
    Object& object = objects.unread(slot);
    object.isInFile = object.isAttached = true;
    settle(settle, slot);
    if (const auto written = streams_.find(object.number); written != streams_.end()) {
      const WrittenStream& place = written->second;
      object.as<Stream>()->data =
          std::make_shared<StreamData>(file, place.offset, place.length, place.cipher);
    }
  };
  if (isWhole_) {
    for (Slot slot = 1; slot < objects.size(); ++slot) {
      objects.unread(slot).isInFile = false;
      if (objects.unread(slot).number && noted_.contains(objects.unread(slot).number)) settleInFile(slot);
    }
  } else {
    for (const Entry& entry : entries_) {
      const Slot slot = entry.isInUse() ? objects.find(entry.number) : 0;
      if (slot) settleInFile(slot);
    }
  }
  settle(settle, doc_.trailer);
  for (const Slot slot : doc_.patchable) objects.unread(slot).isPatchable = false;
  doc_.patchable.clear();
  doc_.changed.clear();
  doc_.freed.clear();
  doc_.isDirty = false;
  doc_.fileLength = output_.position();

  FileReader& reader = doc_.reader;
  if (isWhole_ || reader.isRebuilt()) {
    std::deque<Section> older = isWhole_ ? std::deque<Section>() : reader.references().sections();
    if (!older.empty()) older.pop_front();
    reader.moveTo(std::move(file),
                  CrossReferences(std::move(section_), std::move(entries_), std::move(older)), base_);
  } else {
    reader.moveTo(std::move(file));
    reader.references().add(std::move(section_), std::move(entries_));
  }
}

}  // namespace host::cos
