#include "host/cos/updates/stored_objects.h"

#include <algorithm>
#include <unordered_set>
#include <utility>

#include "host/core/work.h"
#include "host/cos/characters.h"
#include "host/cos/filters.h"
#include "host/cos/stream_data.h"
#include "host/cos/updates/breach.h"

namespace host::cos {
namespace {

constexpr size_t kUsualObject = 1 << 12;
constexpr size_t kMostSpaceBefore = 1024;
// poppler reads lines in short pieces when it rebuilds, and loses what is cut by that.
constexpr i64 kLongestLead = 32;

// Programs keep others for themselves, and renumber them without writing the objects.
constexpr std::string_view kFollowedInTrailers[] = {"Root", "Info", "Encrypt", "ID"};

// poppler gives up at an object stream of more than a million, and MuPDF when the first one begins far behind
// the list of numbers and offsets, each of which takes at most ten digits and a space.
constexpr i64 kMostMembers = 100'000, kLongestListing = 2 * 11;

constexpr char kMisplaced[] = "an object isn't where the file says";
constexpr char kWrongLength[] = "a stream has a wrong length";
constexpr char kOddContainer[] = "an object stream is malformed";
constexpr char kOddFilters[] = "something is packed in an unusual way";

constexpr struct {
  Slip slip;
  bool mayBeSigned;
  const char* reason;
} kSlips[] = {
    {kMissingBracket, false, "an object lacks a bracket"},
    {kStrayToken, false, "an object has a stray token"},
    {kBadEscape, false, "a name has a bad # sign"},
    {kRepeatedKey, false, "a key is repeated with another value"},
    {kComment, true, "an object has a comment inside"},
    {kOddSpace, true, "an object has a byte that not all readers take for white space"},
    {kGap, true, "an object stream doesn't begin with its first object"},
    {kOddIndex, true, "an object stream has too many objects, or too much before them"},
    {kBeyondLimits, true, "a number or name is too long, or objects are nested too deep"},
};

// Readers differ in which of the odd parameters they heed.
bool arePlainParameters(ObjectStore& store, Slot parameters) {
  if (!parameters) return true;
  const Dict* dict = store[parameters].as<Dict>();
  const auto isInteger = [&](const auto& entry) { return store[entry.second].template as<i32>(); };
  if (!dict || !std::ranges::all_of(dict->entries, isInteger)) return false;
  const i32 predictor = store.integer(parameters, "Predictor").value_or(1);
  return (predictor == 1 || (predictor >= 10 && predictor <= 15)) &&
         store.integer(parameters, "Colors").value_or(1) == 1 &&
         store.integer(parameters, "BitsPerComponent").value_or(8) == 8;
}

// Some programs write these beside an array of filters, or in an array beside one. No reader minds.
bool haveNoEffect(ObjectStore& store, Slot parameters) {
  const Dict* dict = store[parameters].as<Dict>();
  const size_t harmless = store.integer(parameters, "Predictor") == 1;
  return !parameters || (dict && dict->entries.size() == harmless);
}

}  // namespace

void requireSpelling(const StoredObject& object, Spelling spelling) {
  for (const auto& [slip, mayBeSigned, reason] : kSlips)
    require(!(object.slips & slip) || (mayBeSigned && spelling == Spelling::kSigned), reason);
}

bool namesItsFilters(ObjectStore& store, Slot dict) {
  // All readers take these for the short names of filters and parameters, though /F should name a file.
  if (store.value(dict, "F") || store.value(dict, "DP")) return false;
  const Slot filter = store.value(dict, "Filter");
  const auto isName = [&](Slot each) { return store[each].as<NameId>() != nullptr; };
  const Array* const several = store[filter].as<Array>();
  return !filter || (several ? std::ranges::all_of(several->items, isName) : isName(filter));
}

void requirePlainFilters(ObjectStore& store, Slot dict) {
  require(namesItsFilters(store, dict), kOddFilters);
  const Slot filter = store.value(dict, "Filter"), parameter = store.value(dict, "DecodeParms");
  const Array *filters = store[filter].as<Array>(), *parameters = store[parameter].as<Array>();
  const std::vector<Slot> ofEach = parameters ? parameters->items : std::vector{parameter};
  require(!filters == !parameters ||
              std::ranges::all_of(ofEach, [&](Slot each) { return haveNoEffect(store, each); }),
          kOddFilters);
  for (const Slot each : filters ? filters->items : std::vector<Slot>(filter != 0, filter))
    require(!store.isName(each, "Crypt"), kOddFilters);
  for (const Slot each : ofEach) require(arePlainParameters(store, each), kOddFilters);
}

i64 StoredObjects::behindSpace(i64 place) {
  const std::string_view text = bytesAt(place, kMostSpaceBefore).substr(0, kMostSpaceBefore);
  const size_t count = text.find_first_not_of(" \t\r\n\f");
  return count == text.npos ? place : place + static_cast<i64>(count);
}

bool StoredObjects::beginsLine(i64 place) {
  const size_t count = static_cast<size_t>(std::min(place, kLongestLead));
  const std::string_view text = bytesAt(place - static_cast<i64>(count), count).substr(0, count);
  const size_t last = text.find_last_not_of(" \t");
  return last != text.npos && isLineEnd(text[last]);
}

// --- values -----------------------------------------------------------------------------------

// Calls procedure(Parser&) again with a longer text whenever the parser has met the end of it.
template <class Procedure>
void StoredObjects::parseAt(i64 place, Procedure procedure) {
  const auto isEnough = [&](std::string_view text) {
    Parser parser(text, store_);
    procedure(parser);
    work.spend(static_cast<i64>(parser.position()));
    return !parser.hasMetEnd();
  };
  const std::string_view nearby = bytesAt(place, kUsualObject);
  if (isEnough(nearby) || nearby.size() < kUsualObject) return;
  TextWindow window(file(), place, 2 * nearby.size());
  while (!isEnough(window.text()) && window.grow()) continue;
}

// Keeps the keys whose value is null.
Slot StoredObjects::readBeside(Parser& parser) {
  const Slot slot = store_.add();
  met_.clear();
  parser.noteReferences(met_);
  parser.object(slot);
  return slot;
}

Slot StoredObjects::readValue(Parser& parser, StoredObject& object) {
  store_.clear();
  const Slot slot = readBeside(parser);
  object.references = met_;
  if (const i32* integer = store_[slot].as<i32>()) object.integer = *integer;
  object.isNull = store_.unread(slot).isNull();
  for (Slot each = slot; each < store_.size(); ++each)
    if (const Dict* dict = store_.unread(each).as<Dict>()) noteDrawings(*dict, object);
  object.slips = parser.slips();
  return slot;
}

void StoredObjects::keepAnswered(Slot value, StoredObject& reply) {
  const u32 number = store_.unread(store_.value(value, "IRT")).number;
  if (!store_.value(value, "Rect") || std::ranges::count(reply.references, number, &Reference::number) != 1)
    return;
  const auto reference = std::ranges::find(reply.references, number, &Reference::number);
  reply.answered = *reference;
  reply.references.erase(reference);
}

void StoredObjects::noteDrawings(const Dict& dict, StoredObject& object) const {
  for (const auto& [key, value] : dict.entries)
    if (std::ranges::count(drawingKeys_, key) > 0) noteReferences(value, object.drawings);
}

void StoredObjects::noteReferences(Slot value, std::vector<Reference>& references) const {
  if (const Object& here = store_.unread(value); here.number)
    references.push_back({here.number, here.generation});
  else
    store_.eachMember(value, [&](Slot member) { noteReferences(member, references); });
}

StoredObject StoredObjects::trailer(std::string_view text) {
  StoredObject trailer;
  Parser parser(text, store_);
  const Slot dict = readValue(parser, trailer);
  std::vector<Reference> followed;
  for (const std::string_view key : kFollowedInTrailers) noteReferences(store_.value(dict, key), followed);
  std::erase_if(trailer.references, [&](const Reference& reference) {
    return std::ranges::count(followed, reference.number, &Reference::number) == 0;
  });
  return trailer;
}

StoredObject StoredObjects::trailerAt(i64 place) {
  StoredObject trailer;
  parseAt(place, [&](Parser& parser) {
    readValue(parser, trailer = {});
    trailer.end = place + static_cast<i64>(parser.position());
  });
  return trailer;
}

u32 StoredObjects::catalogOf(const Section& section) {
  return store_.unread(store_.value(valueOf(section.trailer), "Root")).number;
}

i64 StoredObjects::sizeOf(const Section& section) {
  return store_.integer(valueOf(section.trailer), "Size").value_or(0);
}

u32 StoredObjects::infoOf(std::string_view trailer) {
  return store_.unread(store_.value(valueOf(trailer), "Info")).number;
}

u32 StoredObjects::encryptionOf(std::string_view trailer) {
  return store_.unread(store_.value(valueOf(trailer), "Encrypt")).number;
}

Slot StoredObjects::valueAt(i64 place) {
  Slot slot = 0;
  parseAt(place, [&](Parser& parser) { parser.object(slot = store_.add()); });
  return slot;
}

Slot StoredObjects::valueOf(std::string_view text) {
  const Slot slot = store_.add();
  Parser(text, store_).object(slot);
  return slot;
}

Slot StoredObjects::valueOf(const StoredObject& object) {
  store_.clear();
  return valueBeside(object);
}

Slot StoredObjects::valueBeside(const StoredObject& object) {
  Slot slot = 0;
  const auto read = [&](Parser& parser) { slot = readBeside(parser); };
  if (!object.container) {
    parseAt(object.value, read);
    return slot;
  }
  auto unpacked = unpacked_.find(object.container);
  if (unpacked == unpacked_.end()) {
    const StoredObject& container = objects_.at(object.container);
    unpacked = unpacked_.emplace(object.container, textOf(container, valueAt(container.value))).first;
  }
  Parser parser(std::string_view(unpacked->second).substr(static_cast<size_t>(object.place)), store_);
  read(parser);
  work.spend(static_cast<i64>(parser.position()));
  return slot;
}

// --- objects that stand in the file itself ----------------------------------------------------------

// Its number stays 0 when there is none, and its end when it has none.
void StoredObjects::readObject(Parser& parser, i64 place, StoredObject& object) {
  const auto here = [&] { return place + static_cast<i64>(parser.position()); };
  const std::optional<i64> number = parser.integer(), generation = parser.integer();
  if (!number || !generation || !parser.take("obj") || *number > INT32_MAX || *generation > 0xFFFF) return;
  object.number = static_cast<u32>(*number);
  object.generation = static_cast<u16>(*generation);
  object.start = place;
  object.value = here();
  const Slot value = readValue(parser, object);
  if (object.integer && parser.integer()) {
    if (!parser.take("R")) return;
    object.isReference = true;
    object.integer.reset();
  }
  keepAnswered(value, object);
  if (parser.take("endobj")) {
    object.end = here();
  } else if (store_[value].as<Dict>() && parser.streamStart()) {
    object.data = here();
    noteStream(value, object);
  }
  object.slips = parser.slips();
}

void StoredObjects::noteStream(Slot dict, StoredObject& stream) {
  stream.ownLength = store_.integer(dict, "Length");
  stream.lengthObject = store_[store_.value(dict, "Length")].number;
  stream.isDeflated = isDeflated(filtersOf(store_, dict));
  const Slot type = store_.value(dict, "Type");
  const auto mayBe = [&](std::string_view name) { return store_[type].number || store_.isName(type, name); };
  const Slot subtype = store_.value(dict, "Subtype");
  stream.isDrawing =
      store_[subtype].number || store_.isName(subtype, "Form") || store_.value(dict, "PatternType");
  if (mayBe("ObjStm") && store_.value(dict, "N")) {
    stream.type = StoredObject::Type::kContainer;
  } else if (mayBe("XRef") || (!type && beginsSection(stream.start))) {
    stream.type = StoredObject::Type::kCrossReferences;
  }
}

// PDFium leaves out the type of its cross-references.
bool StoredObjects::beginsSection(i64 place) {
  return std::ranges::any_of(references().sections(), [&](const Section& section) {
    return section.isStream && behindSpace(section.start) == place;
  });
}

// All but the end of a stream.
StoredObject* StoredObjects::head(i64 place) {
  auto known = objects_.find(place);
  if (known == objects_.end()) known = objects_.find(place = behindSpace(place));
  if (known == objects_.end()) {
    StoredObject object;
    parseAt(place, [&](Parser& parser) { readObject(parser, place, object = {}); });
    known = objects_.emplace(place, std::move(object)).first;
  }
  StoredObject& object = known->second;
  if (!object.number) return nullptr;
  requireSpelling(object, Spelling::kSigned);
  require(object.end || object.isStream(), "an object doesn't end with endobj");
  return &object;
}

// That of an object stream stands in none: nobody could read it when that is the same one.
std::optional<i32> StoredObjects::lengthOf(const StoredObject& stream, i32 age) {
  if (!stream.lengthObject) return stream.ownLength;
  const Entry* entry = references().find(stream.lengthObject, age);
  if (!entry || !entry->isInUse()) return std::nullopt;
  if (entry->isPacked())
    return stream.type == StoredObject::Type::kContainer ? std::nullopt : member(*entry, age).integer;
  const StoredObject* length = head(entry->place);
  return length ? length->integer : std::nullopt;
}

// pypdf leaves out the endobj of the cross-references that end a save. No reader minds, as long as it notices
// what the next save begins with.
bool StoredObjects::endsRevision(const StoredObject& stream, i64 behindMark) {
  constexpr std::string_view kStart = "startxref";
  return stream.type == StoredObject::Type::kCrossReferences &&
         bytesAt(behindSpace(behindMark), kStart.size()).starts_with(kStart);
}

void StoredObjects::findEnd(StoredObject& stream, i32 age) {
  const i64 length = lengthOf(stream, age).value_or(-1);
  require(length >= 0, kWrongLength);
  if (length == stream.length) return;
  const i64 place = stream.data + length;
  size_t behindMark = 0, end = 0;
  Slips slips = 0;
  parseAt(place, [&](Parser& parser) {
    behindMark = parser.take("endstream") ? parser.position() : 0;
    end = behindMark && parser.take("endobj") ? parser.position() : 0;
    slips = parser.slips();
  });
  require(behindMark, kWrongLength);
  stream.lacksEndobj = !end && endsRevision(stream, place + static_cast<i64>(behindMark));
  if (stream.lacksEndobj) end = behindMark;
  require(end, "an object doesn't end with endobj");
  stream.slips |= slips;
  stream.length = length;
  stream.endMark = place + static_cast<i64>(behindMark - std::string_view("endstream").size());
  stream.end = place + static_cast<i64>(end);
}

const StoredObject* StoredObjects::at(i64 place, i32 age) {
  StoredObject* const object = head(place);
  if (object && object->isStream()) findEnd(*object, age);
  return object;
}

const StoredObject& StoredObjects::of(const Entry& entry, i32 age) {
  if (entry.isPacked()) return member(entry, age);
  const StoredObject* object = at(entry.place, age);
  require(object && object->number == entry.number && object->generation == entry.generation, kMisplaced);
  return *object;
}

const StoredObject* StoredObjects::known(const Entry& entry) const {
  if (entry.isPacked()) {
    const Entry* container = references().find(static_cast<u32>(entry.place), entry.age);
    const auto found = container ? members_.find(container->place) : members_.end();
    if (found == members_.end() || entry.index >= found->second.objects.size()) return nullptr;
    const StoredObject& member = found->second.objects[entry.index];
    return member.number == entry.number ? &member : nullptr;
  }
  const auto found = objects_.find(entry.place);
  if (found == objects_.end()) return nullptr;
  const StoredObject& object = found->second;
  return object.end && object.number == entry.number && object.generation == entry.generation ? &object
                                                                                              : nullptr;
}

// --- object streams -----------------------------------------------------------------------------

const StoredObject& StoredObjects::member(const Entry& entry, i32 age) {
  const Entry* place = references().find(static_cast<u32>(entry.place), age);
  require(place && place->isPlain() && place->generation == 0, kMisplaced);
  const StoredObject* container = head(place->place);
  require(container && container->type == StoredObject::Type::kContainer, kMisplaced);
  const std::vector<StoredObject>& members = membersOf(of(*place, age));
  require(entry.index < members.size() && members[entry.index].number == entry.number, kMisplaced);
  requireSpelling(members[entry.index], Spelling::kSigned);
  return members[entry.index];
}

const std::vector<StoredObject>& StoredObjects::membersOf(const StoredObject& container) {
  auto known = members_.find(container.start);
  if (known == members_.end())
    known = members_.emplace(container.start, Members{container.length, readMembers(container)}).first;
  require(known->second.length == container.length, kWrongLength);
  return known->second.objects;
}

std::string StoredObjects::packedData(const StoredObject& stream, ObjectStore& values, Slot dict) {
  requirePlainFilters(values, dict);
  work.spend(stream.length);
  const size_t length = static_cast<size_t>(stream.length);
  std::string data(bytesAt(stream.data, length).substr(0, length));
  if (const Encryption* encryption = reader_.encryption())
    data = encryption->forStream(values, dict, stream.number, stream.generation).decrypt(data);
  return data;
}

std::string StoredObjects::textOf(const StoredObject& container, Slot dict) {
  Decoded decoded = decodeAndJudge(packedData(container, store_, dict), filtersOf(store_, dict));
  require(!decoded.isDamaged && !decoded.hasFiltersLeft, kOddContainer);
  return std::move(decoded.bytes);
}

std::string StoredObjects::contentOf(const StoredObject& stream) {
  at(stream.start, references().ageOf(0));  // which has its present length then
  ObjectStore values(names_, &reader_);     // filters may be objects of their own
  const Slot dict = values.add();
  const size_t length = static_cast<size_t>(stream.data - stream.value);
  Parser(bytesAt(stream.value, length).substr(0, length), values).object(dict);
  Decoded drawn = decodeAndJudge(packedData(stream, values, dict), filtersOf(values, dict));
  require(!drawn.hasFiltersLeft, kOddFilters);
  return std::move(drawn.bytes);
}

// MuPDF finds a member by its number, poppler and pdf.js by its index. Older versions of pdf.js went from one
// to the next, whatever the offsets.
std::vector<StoredObject> StoredObjects::readMembers(const StoredObject& container) {
  const Slot dict = valueAt(container.value);
  const i64 count = store_.integer(dict, "N").value_or(-1),
            first = store_.integer(dict, "First").value_or(-1);
  require(store_.isName(store_.value(dict, "Type"), "ObjStm"), kOddContainer);
  const std::string data = textOf(container, dict);
  const std::string_view text = data;
  require(count >= 0 && count <= i64{kMostObjects} && first >= 0 && first <= std::ssize(text), kOddContainer);

  Scanner list(text.substr(0, static_cast<size_t>(first)));
  std::vector<StoredObject> members;
  std::vector<size_t> starts;
  std::unordered_set<i64> numbers;
  for (i64 i = 0; i < count; ++i) {
    const i64 number = list.integer().value_or(0), offset = list.integer().value_or(-1);
    require(number > 0 && number <= INT32_MAX && numbers.insert(number).second, kOddContainer);
    require(offset >= 0 && offset <= std::ssize(text) - first, kOddContainer);
    work.spend(sizeof(StoredObject));
    members.emplace_back().number = static_cast<u32>(number);
    starts.push_back(static_cast<size_t>(first + offset));
  }
  starts.push_back(text.size());
  Scanner gap(text.substr(0, starts.front()), list.position());
  gap.skipSpace();
  require(gap.atEnd() && std::ranges::is_sorted(starts), kOddContainer);
  const bool isOdd = count > kMostMembers || first > count * kLongestListing;
  const Slips before = (starts.front() > static_cast<size_t>(first) ? kGap : 0) | (isOdd ? kOddIndex : 0);

  for (size_t i = 0; i < members.size(); ++i) {
    Parser parser(text.substr(starts[i], starts[i + 1] - starts[i]), store_);
    keepAnswered(readValue(parser, members[i]), members[i]);
    members[i].container = container.start;
    members[i].place = static_cast<i64>(starts[i]);
    parser.skipSpace();
    members[i].slips =
        parser.slips() | list.slips() | gap.slips() | before | (parser.atEnd() ? 0 : kStrayToken);
  }
  return members;
}

}  // namespace host::cos
