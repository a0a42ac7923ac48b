/*
 * Reads the file a second time as if it stopped at an earlier end, and compares that reading with
 * the one of the whole file. The constructor raises unless both agree on encryption, catalog and
 * form, and has the document's shared Updates check the bytes. Questions about single entries come
 * afterwards. For them an equal place isn't enough, since an object may depend on an object stream
 * or a length that was written later, so the answer follows these needs and remembers them by
 * number.
 */
#include "host/cos/earlier_revision.h"

#include <algorithm>

#include "host/cos/characters.h"
#include "host/cos/parser.h"
#include "host/cos/updates/breach.h"
#include "host/cos/updates/growth.h"
#include "host/cos/updates/updates.h"

namespace host::cos {
namespace {

// Readers look so far from the end for the cross-references. Finding none, they take any object they meet.
constexpr i64 kTail = 1024;
// An object needs its object stream, and that its length.
constexpr int kDeepestNeed = 4;

constexpr char kBytesBehind[] = "bytes follow the last revision";

Slot parseTrailer(std::string_view text, ObjectStore& store) {
  const Slot slot = store.add();
  Parser(text, store).object(slot);
  readPermissionsAsSigned(store, slot);
  return slot;
}

u32 numberAt(ObjectStore& store, Slot dict, std::string_view key) {
  return store.unread(store.value(dict, key)).number;
}

// The numbers of the objects that an object's own text leads to, in its order.
std::vector<u32> referencesOf(const Entry& entry, NameTable& names, FileReader& reader) {
  ObjectStore store(names, &reader);
  std::vector<u32> numbers;
  for (std::vector<Slot> waiting{store.reference(entry.number, entry.generation)}; !waiting.empty();) {
    const Slot slot = waiting.back();
    waiting.pop_back();
    if (store[slot].isNull()) continue;
    // Direct members are entered and numbered ones only noted, so cycles between objects do no
    // harm. A reference that reads as null is left out, which lets refersAsThen see what was freed
    // or supplied.
    store.eachMember(slot, [&](Slot member) {
      if (const Object& object = store[member]; !object.number)
        waiting.push_back(member);
      else if (!object.isNull())
        numbers.push_back(object.number);
    });
  }
  return numbers;
}

}  // namespace

bool hasGrown(const _t_CosDoc& doc, i64 end) {
  const FileBytes* file = doc.reader.file().get();
  const i64 size = file ? file->size() : 0;
  // For an end of 5000, sizes up to 5000 answer false and 5002 answers true. Only 5001 needs a
  // closer look at the one byte.
  if (!file || size != end + 1) return size > end + 1;
  checkGrowth(doc.reader, doc.reader.references(), end);
  require(file->read(std::max<i64>(0, size - kTail), kTail).find("startxref") != std::string::npos,
          kBytesBehind);
  return doc.reader.references().sections().front().end != size && !hasOnlySpaceFrom(*file, end);
}

EarlierRevision::EarlierRevision(_t_CosDoc& doc, i64 end) : doc_(doc), end_(end) {
  require(!doc.reader.isRebuilt(), "the cross-references are damaged");
  checkEndOfFile();
  reader_.openEarlier(doc.reader, end);
  trailer_ = parseTrailer(reader_.trailer(), objects_);
  root_ = numberAt(objects_, trailer_, "Root");
  // Has to come before anything reads the catalog, because the reader notes the name of its form
  // only while it reads the object with this number.
  reader_.setCatalog(root_);
  checkTrailer();
  if (!doc.updates || !doc.updates->isCurrent()) doc.updates = std::make_shared<Updates>(doc.reader);
  doc.updates->check(end, reader_);
}

// The file must end by naming the section that we began with.
void EarlierRevision::checkEndOfFile() const {
  const FileBytes& file = *doc_.reader.file();
  const i64 from = std::max<i64>(0, file.size() - kTail);
  const std::string tail = file.read(from, kTail);
  const size_t start = tail.rfind("startxref");
  require(start != tail.npos, kBytesBehind);
  Scanner scanner(tail, start);
  scanner.word();
  const std::deque<Section>& sections = doc_.reader.references().sections();
  // The number counts from the header: with the header at 10 and the newest section at 5010, it
  // must say 5000.
  require(scanner.integer() == sections.front().start - doc_.reader.base(), kBytesBehind);

  std::string rest = tail.substr(scanner.position());
  std::erase_if(rest, [](char c) { return classOf(c) == kSpace; });
  // The newest section needn't stand last in the file, so the greatest end of all sections is
  // taken. It must lie behind the startxref that was found.
  const i64 lastEnd = std::ranges::max(sections, {}, &Section::end).end;
  require((rest.empty() || rest == "%%EOF") && lastEnd > from + static_cast<i64>(start), kBytesBehind);
}

void EarlierRevision::checkTrailer() {
  ObjectStore later(doc_.names, &doc_.reader);
  const Slot newest = parseTrailer(doc_.reader.references().sections().front().trailer, later);
  const Slot used = parseTrailer(doc_.reader.trailer(), later);
  for (const Slot trailer : {newest, used})
    require(
        isSameValue(objects_, objects_.value(trailer_, "Encrypt"), later, later.value(trailer, "Encrypt")),
        "the encryption is another");

  const u32 root = numberAt(later, used, "Root");
  // The newest trailer may leave /Root out, but not name another. A catalog without a number
  // counts as 0 and is refused.
  require(root_ && root && (!later.value(newest, "Root") || numberAt(later, newest, "Root") == root),
          "there is no telling which is the catalog");
  require(objects_[objects_.value(trailer_, "Root")].as<Dict>() &&
              reader_.hasFormUnderOwnName() == doc_.reader.hasFormUnderOwnName(),
          "it has a form that other readers don't see");
}

bool EarlierRevision::isUntouched(const Entry& now) {
  const Entry* then = references().find(now.number);
  if (then && then->isSamePlace(now)) return readsAsThen(now);
  require(doc_.reader.isInPlace(now), "an object isn't where the file says");
  return false;
}

bool EarlierRevision::refersAsThen(const Entry& now) {
  return referencesOf(now, doc_.names, doc_.reader) == referencesOf(now, doc_.names, reader_);
}

bool EarlierRevision::isUntouched(u32 number) {
  // The false goes in before the question is asked. An object stream whose length leads back to it
  // finds this answer instead of asking without end, and past kDeepestNeed it stays the answer.
  const auto [known, isNew] = carriers_.try_emplace(number, false);
  if (!isNew || depth_ >= kDeepestNeed) return known->second;
  const Entry* now = doc_.reader.references().find(number);
  ++depth_;
  const bool answer = now && now->isInUse() && isUntouched(*now);
  --depth_;
  // Looked up again because nested questions may have added numbers, and a map that grows
  // invalidates its iterators.
  return carriers_[number] = answer;
}

// The same entry may lead to other bytes: into what was appended, or by way of objects that changed.
bool EarlierRevision::readsAsThen(const Entry& entry) {
  const StoredObject* known = doc_.updates->objects().known(entry);  // then it needn't be read again
  if (entry.kind == Entry::Kind::kCompressed) {
    if (!isUntouched(static_cast<u32>(entry.place))) return false;
    if (known) return true;
    const std::optional<std::string_view> text = reader_.compressedText(entry);
    return text && text == doc_.reader.compressedText(entry);
  }
  // An object that ended by then can't have gained bytes; only a length kept elsewhere could still
  // change where its data stops.
  if (known && known->end <= end_) return !known->lengthObject || isUntouched(known->lengthObject);
  ObjectStore store(doc_.names, &reader_);
  const Object& object = store[store.reference(entry.number, entry.generation)];
  // A null is as it was when its head stands there and its value stopped short of the earlier end.
  // Otherwise appended bytes could complete it.
  if (object.isNull()) return reader_.isInPlace(entry) && !reader_.unfinished().contains(entry.number);
  if (reader_.unfinished().contains(entry.number)) return false;
  const Stream* stream = object.as<Stream>();
  // A wrong length means that the end of the data was searched for, and appended bytes could move
  // it.
  return !stream || (!stream->hasWrongLength && (!stream->lengthObject || isUntouched(stream->lengthObject)));
}

}  // namespace host::cos
