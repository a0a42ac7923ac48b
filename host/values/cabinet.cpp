/*
 * Keeps typed values under string keys and offers them through a set of C-style functions. An
 * ordered map owns the entries, and a second map finds them by views of the key text that stands
 * in the entries themselves, so both maps have to change together. Functions that only read take a
 * null cabinet for an empty one, and answer a value of the wrong type with a fallback or null.
 * Strings, bytes, texts and nested cabinets that are put in belong to the cabinet from then on.
 * Copying a cabinet goes through all its levels, but pointer entries stay shared.
 */
#include "host/values/cabinet.h"

#include <bit>

#include "host/api/core.h"
#include "host/api/coretool.h"
#include "host/api/extra.h"
#include "host/core/provide.h"

using host::CabinetEntry;
using host::CabinetValue;

namespace host {
namespace {

// Inherits the call operators of several lambdas, so that std::visit picks one by the type of the
// value. A lambda for an exact type wins over the generic one with auto.
template <class... Cases>
struct Overloaded : Cases... {
  using Cases::operator()...;
};
// Lets the types of the lambdas be deduced, since they have no names that could be written out.
template <class... Visitors>
Overloaded(Visitors...) -> Overloaded<Visitors...>;

// Strings, bytes, texts and nested cabinets are duplicated. The last lambda takes the rest: plain
// numbers, and pointers, whose copy only adds another owner.
CabinetValue copyOf(const CabinetValue& value) {
  return std::visit(
      Overloaded{
          [](const Block& string) -> CabinetValue {
            // A null string stays null and doesn't become an empty one.
            return Block(string ? newBlock(terminatedPdfString(string.get())) : nullptr);
          },
          [](const CabinetBytes& binary) -> CabinetValue {
            if (!binary.size) return CabinetBytes();
            return CabinetBytes{Block(newBlock({binary.bytes.get(), size_t(binary.size)})), binary.size};
          },
          [](const std::unique_ptr<_t_QSTextRec>& text) -> CabinetValue {
            // Needs no test for null: putHandle removes the entry instead of storing a null text
            // or cabinet. Whoever adds another way to store them must keep to this.
            return std::make_unique<_t_QSTextRec>(*text);
          },
          [](const std::unique_ptr<_t_QSCabinet>& cabinet) -> CabinetValue {
            // The copy constructor calls add, which comes back to copyOf for each nested value.
            return std::make_unique<_t_QSCabinet>(*cabinet);
          },
          [](const auto& shared) -> CabinetValue { return shared; },
      },
      value);
}

std::string_view contentOf(const CabinetBytes& binary) { return {binary.bytes.get(), size_t(binary.size)}; }

// Values of different types are never equal, so the signed integer 5 differs from the unsigned 5,
// although either can be read as the other. Doubles are compared by their bits: a NaN equals the
// same NaN, while 0.0 and -0.0 differ.
bool areEqual(const CabinetValue& a, const CabinetValue& b) {
  if (a.index() != b.index()) return false;
  return std::visit(
      Overloaded{
          [](const Block& a, const Block& b) {
            // Two null strings are equal, but a null string and an empty one are not; the text is
            // read only when both have the same nullness.
            return !a == !b && terminatedPdfString(a.get()) == terminatedPdfString(b.get());
          },
          [](const CabinetBytes& a, const CabinetBytes& b) { return contentOf(a) == contentOf(b); },
          [](const std::unique_ptr<_t_QSTextRec>& a, const std::unique_ptr<_t_QSTextRec>& b) {
            return a->units() == b->units() && a->language() == b->language() && a->country() == b->country();
          },
          [](const std::unique_ptr<_t_QSCabinet>& a, const std::unique_ptr<_t_QSCabinet>& b) {
            return *a == *b;
          },
          [](const CabinetPointer& a, const CabinetPointer& b) {
            return a.type == b.type && a.pointer == b.pointer;
          },
          [](double a, double b) { return std::bit_cast<u64>(a) == std::bit_cast<u64>(b); },
          [](const auto& a, const auto& b) {
            // std::visit needs code for every pair of types, even those that the comparison of the
            // indexes has ruled out. Without this test such pairs would not compile.
            if constexpr (std::is_same_v<decltype(a), decltype(b)>) return a == b;
            return false;
          },
      },
      a, b);
}

}  // namespace
}  // namespace host

// Sorts numeric keys by length first and then by text, which is the order of their values without
// converting them: "9" gives (1, "9") and comes before "10" with (2, "10"). This works for numbers
// of any length.
_t_QSCabinet::Place _t_QSCabinet::placeOf(const CabinetEntry& entry) {
  const std::string_view key = entry.key();
  // "0" is a number, but "007" and "-1" are not. Without leading zeros, equal length and text mean
  // the same key, so two numeric keys never share a place.
  const bool isNumber = !key.empty() && key.find_first_not_of("0123456789") == key.npos &&
                        (key.size() == 1 || key.front() != '0');
  if (isNumber) return {key.size(), std::string(key), 0};
  // The greatest length puts these keys behind all numbers; the number of the first put then
  // decides.
  return {std::numeric_limits<size_t>::max(), "", entry.number};
}

void _t_QSCabinet::insert(std::shared_ptr<CabinetEntry> entry) {
  // The view points into the entry's own text, so that text must not change while the entry is in
  // the map. This line also has to come before the next, which empties the shared pointer.
  byKey_.emplace(entry->key(), entry.get());
  // std::move is only a cast here. The pointer is emptied inside emplace, after placeOf has read
  // the entry.
  inOrder_.emplace(placeOf(*entry), std::move(entry));
}

// Unlinks the entry from both maps and hands it over, or returns null when the key is absent.
std::shared_ptr<CabinetEntry> _t_QSCabinet::take(std::string_view key) {
  const auto at = byKey_.find(key);
  if (at == byKey_.end()) return nullptr;
  // The place is worked out again from key and number, so it is found only if neither has changed
  // since insert.
  const auto place = inOrder_.find(placeOf(*at->second));
  // This pointer keeps the entry alive, and with it the text that the key map still looks at,
  // until both maps have let go.
  std::shared_ptr<CabinetEntry> entry = std::move(place->second);
  byKey_.erase(at);
  inOrder_.erase(place);
  return entry;
}

// The pointer leads into the entry: a later put under the same key changes what it shows, and it
// must not be used after the entry is gone.
const CabinetValue* _t_QSCabinet::find(std::string_view key) const {
  const auto at = byKey_.find(key);
  return at == byKey_.end() ? nullptr : &at->second->value;
}

void _t_QSCabinet::put(std::string_view key, CabinetValue value) {
  const auto at = byKey_.find(key);
  if (at != byKey_.end()) {
    // The swap leaves the old value in the parameter, which is destroyed only when the new one is
    // in place.
    at->second->value.swap(value);
  } else {
    const auto entry = std::make_shared<CabinetEntry>();
    entry->setKey(key);
    entry->value = std::move(value);
    // Numbers are not used twice, so a key that is removed and put again goes behind the other
    // keys that aren't numeric.
    entry->number = ++puts_;
    insert(entry);
  }
}

CabinetValue _t_QSCabinet::remove(std::string_view key) {
  const std::shared_ptr<CabinetEntry> entry = take(key);
  if (!entry) return std::monostate();
  // Tells enumerate, which may still hold this entry in its list, to pass over it.
  entry->removed = true;
  return std::exchange(entry->value, std::monostate());
}

void _t_QSCabinet::rename(std::string_view oldKey, std::string_view newKey) {
  // An absent old key must end the call here, or the entry under the new key would be lost for
  // nothing.
  if (oldKey == newKey || !byKey_.contains(oldKey)) return;
  // The new key may be a view into the text of an entry that is about to change or go, so it is
  // copied first.
  const std::string key(newKey);
  const std::shared_ptr<CabinetEntry> entry = take(oldKey);
  // Whatever stood under the new key gives way. It is held until the end of the function, when the
  // renamed entry is back in both maps.
  const CabinetValue replaced = remove(key);
  // Allowed only between take and insert, while no map looks at the text. The number stays, so an
  // entry put second and renamed from "b" to "z" is still second.
  entry->setKey(key);
  insert(entry);
}

void _t_QSCabinet::clear() {
  // Goes first because its keys are views into entries that may die below.
  byKey_.clear();
  // Empties the cabinet before any value is released, so a destroy procedure that looks at it
  // finds no entries.
  const auto entries = std::exchange(inOrder_, {});
  for (const auto& [place, entry] : entries) {
    entry->removed = true;
    entry->value = std::monostate();
  }
}

void _t_QSCabinet::add(const _t_QSCabinet& other) {
  // All copies first: the other one may be this one, stand in it or hold it.
  std::vector<std::pair<std::string, CabinetValue>> copies;
  copies.reserve(other.size());
  for (const auto& [place, entry] : other.inOrder_)
    copies.emplace_back(entry->key(), host::copyOf(entry->value));
  // Keys that exist here get the new value in their old place; new ones follow in the order of the
  // other cabinet.
  for (auto& [key, value] : copies) put(key, std::move(value));
}

std::vector<std::shared_ptr<CabinetEntry>> _t_QSCabinet::entries() const {
  std::vector<std::shared_ptr<CabinetEntry>> all;
  all.reserve(size());
  for (const auto& [place, entry] : inOrder_) all.push_back(entry);
  return all;
}

bool operator==(const _t_QSCabinet& a, const _t_QSCabinet& b) {
  // With equal sizes and unique keys it is enough to look up each key of one side in the other.
  // The order of the entries doesn't count.
  if (a.size() != b.size()) return false;
  for (const auto& [key, entry] : a.byKey_) {
    const CabinetValue* other = b.find(key);
    if (!other || !host::areEqual(entry->value, *other)) return false;
  }
  return true;
}

namespace host {
namespace {

const _t_QSCabinet& orEmpty(const _t_QSCabinet* cabinet) {
  static const _t_QSCabinet empty;
  return cabinet ? *cabinet : empty;
}

// The value under the key when it has this type, else null.
template <class Value>
const Value* get(const _t_QSCabinet* cabinet, const char* key) {
  const CabinetValue* value = orEmpty(cabinet).find(key);
  return value ? std::get_if<Value>(value) : nullptr;
}

// --- whole cabinets

_t_QSCabinet* newCabinet() { return new _t_QSCabinet; }
_t_QSCabinet* dup(const _t_QSCabinet* cabinet) { return cabinet ? new _t_QSCabinet(*cabinet) : nullptr; }
void destroy(_t_QSCabinet* cabinet) { delete cabinet; }
void makeEmpty(_t_QSCabinet* cabinet) { cabinet->clear(); }
void copy(_t_QSCabinet* to, const _t_QSCabinet* from) { to->add(orEmpty(from)); }
// The number changes nothing: like copy, a merge replaces values under keys that both cabinets
// have.
void mergeInto(_t_QSCabinet* to, const _t_QSCabinet* from, i32) { copy(to, from); }
HostBool equal(const _t_QSCabinet* a, const _t_QSCabinet* b) { return orEmpty(a) == orEmpty(b); }
i32 numEntries(const _t_QSCabinet* cabinet) { return i32(orEmpty(cabinet).size()); }

HostBool enumerate(_t_QSCabinet* cabinet,
                   Callback<HostBool(_t_QSCabinet*, const char*, i16, void*)> procedure, void* data) {
  // Works on the list of this moment, so the procedure may put, remove or even clear. Entries
  // added meanwhile are not visited.
  for (const std::shared_ptr<CabinetEntry>& entry : orEmpty(cabinet).entries()) {
    if (entry->removed) continue;
    if (!procedure(cabinet, entry->terminatedKey.c_str(), i16(entry->value.index()), data)) return 0;
  }
  // Also the answer for an empty cabinet; 0 means that the procedure stopped the walk.
  return 1;
}

// --- entries

HostBool known(const _t_QSCabinet* cabinet, const char* key) { return orEmpty(cabinet).find(key) != nullptr; }
i16 getType(const _t_QSCabinet* cabinet, const char* key) {
  const CabinetValue* value = orEmpty(cabinet).find(key);
  return value ? i16(value->index()) : i16(kCabAbsent);
}
void removeEntry(_t_QSCabinet* cabinet, const char* key) { cabinet->remove(key); }
void renameEntry(_t_QSCabinet* cabinet, const char* oldKey, const char* newKey) {
  cabinet->rename(oldKey, newKey);
}

// The caller owns what is returned. An entry of another type gives null and stays where it is,
// which is why the type is tested before the removal.
template <class Value>
Value* detach(_t_QSCabinet* cabinet, const char* key) {
  if (!get<std::unique_ptr<Value>>(cabinet, key)) return nullptr;
  return std::get<std::unique_ptr<Value>>(cabinet->remove(key)).release();
}

// --- reading

template <class Value>
Value getValue(const _t_QSCabinet* cabinet, const char* key, Value fallback) {
  const Value* value = get<Value>(cabinet, key);
  return value ? *value : fallback;
}

// Integers with and without sign read each other's entries.
template <class Value, class Other>
Value getNumber(const _t_QSCabinet* cabinet, const char* key, Value fallback) {
  // Looks for the other type first and uses the result as the fallback for the wanted type. A
  // signed entry of -1 read as unsigned therefore gives 4294967295.
  return getValue(cabinet, key, Value(getValue(cabinet, key, Other(fallback))));
}

const char* getString(const _t_QSCabinet* cabinet, const char* key) {
  const Block* string = get<Block>(cabinet, key);
  return string ? string->get() : nullptr;
}

// The cabinet still owns what is returned, unlike with detach.
template <class Value>
Value* getHandle(const _t_QSCabinet* cabinet, const char* key) {
  const auto* handle = get<std::unique_ptr<Value>>(cabinet, key);
  return handle ? handle->get() : nullptr;
}

// Gives null and size 0 alike for an absent key, another type and an empty value.
const void* getBinary(const _t_QSCabinet* cabinet, const char* key, i32* size) {
  const CabinetBytes* binary = get<CabinetBytes>(cabinet, key);
  if (size) *size = binary ? binary->size : 0;
  return binary && binary->size ? binary->bytes.get() : nullptr;
}

void* getPointer(const _t_QSCabinet* cabinet, const char* key, const char* typeName) {
  const CabinetPointer* pointer = get<CabinetPointer>(cabinet, key);
  // Compares the text of the type name, not its address, so equal names from different places
  // match.
  return pointer && pointer->type == typeName ? pointer->pointer.get() : nullptr;
}

// --- writing

template <class Value>
void putValue(_t_QSCabinet* cabinet, const char* key, Value value) {
  cabinet->put(key, value);
}
void putBool(_t_QSCabinet* cabinet, const char* key, HostBool value) {
  // Turns any value but 0 into 1, so that two true entries also compare as equal.
  cabinet->put(key, HostBool(value != 0));
}
void putNull(_t_QSCabinet* cabinet, const char* key) { cabinet->put(key, std::monostate()); }
void putString(_t_QSCabinet* cabinet, const char* key, char* string) { cabinet->put(key, Block(string)); }

// Takes over the object. Null removes the entry, so that a stored text or cabinet is never null.
template <class Value>
void putHandle(_t_QSCabinet* cabinet, const char* key, Value* value) {
  if (value) {
    cabinet->put(key, std::unique_ptr<Value>(value));
  } else {
    cabinet->remove(key);
  }
}

void putBinary(_t_QSCabinet* cabinet, const char* key, void* bytes, i32 size) {
  // Takes the memory over before anything else, so it is freed even when the size is zero or
  // negative and the entry counts as empty.
  Block block(static_cast<char*>(bytes));
  cabinet->put(key, CabinetBytes{std::move(block), bytes && size > 0 ? size : 0});
}

void putPointer(_t_QSCabinet* cabinet, const char* key, const char* typeName, void* pointer,
                Callback<void(void*)> destroy) {
  // A shared pointer calls its deleter for null too, hence the test. An exception must not get
  // out, since the deleter can run inside a destructor, where it would end the program.
  auto release = [destroy](void* pointer) {
    if (!pointer || !destroy) return;
    try {
      destroy(pointer);
    } catch (...) {  // the entry goes in any case, and nobody waits for the outcome
    }
  };
  cabinet->put(key, CabinetPointer{typeName, std::shared_ptr<void>(pointer, release)});
}

// --- paths, kept as a nested cabinet

// A file system without one has the empty name: unlike kNoAtom it comes back from a PDF object.
Atom nameOf(const _t_QSFileSysRec* fileSystem) {
  return fileSystem->getName ? fileSystem->getName() : hostCore_AtomFromString("");
}

void putPathName(_t_QSCabinet* cabinet, const char* key, _t_QSFileSysRec* fileSystem,
                 _t_QSPathNameRec* path) {
  // Takes over the path, which is freed on return; only its portable form is stored.
  const Block owned(reinterpret_cast<char*>(path));
  if (!fileSystem) fileSystem = hostQuenSupport_GetDefaultFileSys();
  const Block portable(hostQuenSupport_FileSysDIPathFromPath(fileSystem, path, nullptr));
  auto value = std::make_unique<_t_QSCabinet>();
  value->put("FileSys", nameOf(fileSystem));
  value->put("Path", std::unique_ptr<_t_QSTextRec>(hostQSExtra_TextFromUnicode(portable.get(), kTextUtf8)));
  cabinet->put(key, std::move(value));
}

// Finds a path only when it was stored under the name of the default file system. In all other
// cases both results are null and the answer is 0.
HostBool getPathName(_t_QSCabinet* cabinet, const char* key, _t_QSPathNameRec** outPath,
                     _t_QSFileSysRec** outFileSystem, HostBool) {
  const _t_QSCabinet* value = getHandle<_t_QSCabinet>(cabinet, key);
  // The nested cabinet may be null here; the getters then find nothing.
  _t_QSTextRec* portable = getHandle<_t_QSTextRec>(value, "Path");
  _t_QSFileSysRec* fileSystem = hostQuenSupport_GetDefaultFileSys();
  const Atom* name = get<Atom>(value, "FileSys");
  const bool isPath = portable && name && *name == nameOf(fileSystem);
  *outPath = isPath ? hostQuenSupport_FileSysPathFromDIPathText(fileSystem, portable, nullptr) : nullptr;
  *outFileSystem = *outPath ? fileSystem : nullptr;
  return *outPath != nullptr;
}

// For the two integer readers the first type is the one returned and the second is the one they
// accept as well.
const Provided provided{
    {hostQSExtra_CabNew, newCabinet},
    {hostQSExtra_CabDup, dup},
    {hostQSExtra_CabDestroy, destroy},
    {hostQSExtra_CabMakeEmpty, makeEmpty},
    {hostQSExtra_CabCopy, copy},
    {hostQSExtra_CabMergeInto, mergeInto},
    {hostQSExtra_CabEqual, equal},
    {hostQSExtra_CabNumEntries, numEntries},
    {hostQSExtra_CabEnum, enumerate},
    {hostQSExtra_CabKnown, known},
    {hostQSExtra_CabGetType, getType},
    {hostQSExtra_CabRemove, removeEntry},
    {hostQSExtra_CabRenameEntry, renameEntry},
    {hostQSExtra_CabDetachText, detach<_t_QSTextRec>},
    {hostQSExtra_CabDetachCab, detach<_t_QSCabinet>},
    {hostQSExtra_CabGetBool, getValue<HostBool>},
    {hostQSExtra_CabGetInt, getNumber<i32, u32>},
    {hostQSExtra_CabGetUns32, getNumber<u32, i32>},
    {hostQSExtra_CabGetAtom, getValue<Atom>},
    {hostQSExtra_CabGetDouble, getValue<double>},
    {hostQSExtra_CabGetString, getString},
    {hostQSExtra_CabGetText, getHandle<_t_QSTextRec>},
    {hostQSExtra_CabGetCab, getHandle<_t_QSCabinet>},
    {hostQSExtra_CabGetBinary, getBinary},
    {hostQSExtra_CabGetPointerRaw, getPointer},
    {hostQSExtra_CabPutBool, putBool},
    {hostQSExtra_CabPutInt, putValue<i32>},
    {hostQSExtra_CabPutUns32, putValue<u32>},
    {hostQSExtra_CabPutAtom, putValue<Atom>},
    {hostQSExtra_CabPutDouble, putValue<double>},
    {hostQSExtra_CabPutNull, putNull},
    {hostQSExtra_CabPutString, putString},
    {hostQSExtra_CabPutText, putHandle<_t_QSTextRec>},
    {hostQSExtra_CabPutCab, putHandle<_t_QSCabinet>},
    {hostQSExtra_CabPutBinary, putBinary},
    {hostQSExtra_CabPutPointerRaw, putPointer},
    {hostQSExtra_CabPutPathName, putPathName},
    {hostCoreTool_CabGetPathName, getPathName},
};

}  // namespace
}  // namespace host
