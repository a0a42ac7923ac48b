#include "host/cos/earlier_revision.h"

#include <algorithm>

#include "host/api/error.h"
#include "host/cos/characters.h"
#include "host/cos/parser.h"

namespace host::cos {
namespace {

// Readers look so far from the end for the cross-references. Finding none, they take any object they meet.
constexpr i64 kTail = 1024;
// An encryption dictionary has far fewer values.
constexpr int kMostValues = 1000;
// An object needs its object stream, and that its length.
constexpr int kDeepestNeed = 4;

void require(bool holds, const char* otherwise) {
  if (!holds) throw HostError{kErrFailed, otherwise};
}

Slot parseTrailer(std::string_view text, ObjectStore& store) {
  const Slot slot = store.add();
  Parser(text, store).object(slot);
  readPermissionsAsSigned(store, slot);
  return slot;
}

u32 numberAt(ObjectStore& store, Slot dict, std::string_view key) {
  return store.unread(store.value(dict, key)).number;
}

bool isSamePlace(const Entry& a, const Entry& b) {
  return a.kind == b.kind && a.generation == b.generation && a.place == b.place && a.index == b.index;
}

// The numbers of the objects that an object's own text leads to, in its order.
std::vector<u32> referencesOf(const Entry& entry, NameTable& names, FileReader& reader) {
  ObjectStore store(names, &reader);
  std::vector<u32> numbers;
  for (std::vector<Slot> waiting{store.reference(entry.number, entry.generation)}; !waiting.empty();) {
    const Slot slot = waiting.back();
    waiting.pop_back();
    if (store[slot].isNull()) continue;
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

EarlierRevision::EarlierRevision(_t_CosDoc& doc, i64 end) : doc_(doc) {
  require(!doc.reader.isRebuilt(), "cross-references were rebuilt");
  checkEndOfFile();
  reader_.openEarlier(doc.reader, end);
  trailer_ = parseTrailer(reader_.trailer(), objects_);
  root_ = numberAt(objects_, trailer_, "Root");
  reader_.setCatalog(root_);
  checkTrailer();
}

// The file must end by naming the section that we began with.
void EarlierRevision::checkEndOfFile() const {
  const FileBytes& file = *doc_.reader.file();
  const i64 from = std::max<i64>(0, file.size() - kTail);
  const std::string tail = file.read(from, kTail);
  const size_t start = tail.rfind("startxref");
  require(start != tail.npos, "bytes behind the last revision");
  Scanner scanner(tail, start);
  scanner.word();
  const std::deque<Section>& sections = doc_.reader.references().sections();
  require(scanner.integer() == sections.front().start - doc_.reader.base(), "bytes behind the last revision");

  std::string rest = tail.substr(scanner.position());
  std::erase_if(rest, [](char c) { return classOf(c) == kSpace; });
  const i64 lastEnd = std::ranges::max(sections, {}, &Section::end).end;
  require((rest.empty() || rest == "%%EOF") && lastEnd > from + static_cast<i64>(start),
          "bytes behind the last revision");
}

void EarlierRevision::checkTrailer() {
  ObjectStore later(doc_.names, &doc_.reader);
  const Slot newest = parseTrailer(doc_.reader.references().sections().front().trailer, later);
  const Slot used = parseTrailer(doc_.reader.trailer(), later);
  for (const Slot trailer : {newest, used}) {
    int stepsLeft = kMostValues;
    require(
        isSameValue(objects_.value(trailer_, "Encrypt"), later, later.value(trailer, "Encrypt"), stepsLeft),
        "another encryption");
  }

  const u32 root = numberAt(later, used, "Root");
  require(root_ && root && (!later.value(newest, "Root") || numberAt(later, newest, "Root") == root),
          "no telling which is the catalog");
  require(objects_[objects_.value(trailer_, "Root")].as<Dict>() &&
              reader_.hasFormUnderOwnName() == doc_.reader.hasFormUnderOwnName(),
          "a form that others don't see");

  // Some readers know no objects from /Size on.
  const i64 size = later.integer(newest, "Size").value_or(0);
  const i64 sizeThen = objects_.integer(trailer_, "Size").value_or(0);
  require(size >= std::min(sizeThen, i64{references().largestNumber()} + 1),
          "fewer objects than were signed");
}

bool EarlierRevision::isSameValue(Slot then, ObjectStore& later, Slot now, int& stepsLeft) {
  const Object &a = objects_[then], &b = later[now];
  if (--stepsLeft < 0 || a.value.index() != b.value.index()) return false;
  const auto isSame = [&](Slot x, Slot y) { return isSameValue(x, later, y, stepsLeft); };
  if (const Dict* dict = a.as<Dict>()) {
    return dict->entries.size() == b.as<Dict>()->entries.size() &&
           std::ranges::all_of(dict->entries, [&](const auto& entry) {
             return isSame(entry.second, b.as<Dict>()->get(entry.first));
           });
  }
  if (a.as<Array>()) return std::ranges::equal(a.as<Array>()->items, b.as<Array>()->items, isSame);
  if (a.as<String>()) return a.as<String>()->bytes() == b.as<String>()->bytes();
  if (a.as<NameId>()) return *a.as<NameId>() == *b.as<NameId>();
  if (a.as<i32>()) return *a.as<i32>() == *b.as<i32>();
  if (a.as<double>()) return *a.as<double>() == *b.as<double>();
  if (a.as<bool>()) return *a.as<bool>() == *b.as<bool>();
  return a.isNull();
}

bool EarlierRevision::isUntouched(const Entry& now) {
  const Entry* then = references().find(now.number);
  if (then && isSamePlace(*then, now)) return readsAsThen(now);
  require(doc_.reader.isInPlace(now), "an object that isn't where the file says");
  return false;
}

bool EarlierRevision::refersAsThen(const Entry& now) {
  return referencesOf(now, doc_.names, doc_.reader) == referencesOf(now, doc_.names, reader_);
}

bool EarlierRevision::isUntouched(u32 number) {
  const auto [known, isNew] = carriers_.try_emplace(number, false);
  if (!isNew || depth_ >= kDeepestNeed) return known->second;
  const Entry* now = doc_.reader.references().find(number);
  ++depth_;
  const bool answer = now && now->isInUse() && isUntouched(*now);
  --depth_;
  return carriers_[number] = answer;
}

// The same entry may lead to other bytes: into what was appended, or by way of objects that changed.
bool EarlierRevision::readsAsThen(const Entry& entry) {
  if (entry.kind == Entry::Kind::kCompressed) {
    if (!isUntouched(static_cast<u32>(entry.place))) return false;
    const std::optional<std::string_view> text = reader_.compressedText(entry);
    return text && text == doc_.reader.compressedText(entry);
  }
  ObjectStore store(doc_.names, &reader_);
  const Object& object = store[store.reference(entry.number, entry.generation)];
  if (object.isNull()) return reader_.isInPlace(entry) && !reader_.unfinished().contains(entry.number);
  if (reader_.unfinished().contains(entry.number)) return false;
  const Stream* stream = object.as<Stream>();
  return !stream || (!stream->hasWrongLength && (!stream->lengthObject || isUntouched(stream->lengthObject)));
}

}  // namespace host::cos
