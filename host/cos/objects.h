// The objects of one document as they stand in memory. A slot names an object for good: it is never given to
// another one. Objects from a file are converted when somebody asks for them.
#pragma once

#include <array>
#include <deque>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <variant>
#include <vector>

#include "host/cos/names.h"

namespace host::cos {

class StreamData;

// 0 is the null object.
using Slot = u32;

struct Reference {
  friend bool operator==(const Reference&, const Reference&) = default;
  u32 number = 0;
  u16 generation = 0;
};

class String {
 public:
  explicit String(std::string bytes) : padded_(std::move(bytes)) { padded_.append(kPadding, '\0'); }
  // Three zero bytes follow, so that UTF-16 text of odd length ends too.
  std::string_view bytes() const { return {padded_.data(), padded_.size() - kPadding}; }

 private:
  static constexpr size_t kPadding = 2;
  std::string padded_;
};

// A number with a fraction. It keeps the text that its file has for it: pyHanko takes a page for changed when
// a later revision gives 595.27559099999996 fewer digits. Zeros fill the rest, or all when there is no such
// text.
struct Real {
  double value = 0;
  std::array<char, 32> spelling{};
};

// In the order in which keys were first put. A value is never 0.
struct Dict {
  std::vector<std::pair<NameId, Slot>> entries;
  // Keys that had the value null in the file. That is no entry, but pdf.js takes it for one.
  std::vector<NameId> nulls;
  Slot get(NameId key) const;
};

struct Array {
  std::vector<Slot> items;
};

struct Stream {
  Slot dict = 0;
  std::shared_ptr<const StreamData> data;
  // What the file said of its length: the number of the object that holds it, and whether it was wrong.
  u32 lengthObject = 0;
  bool hasWrongLength = false;
};

struct Object {
  // In the order of CosType.
  std::variant<std::monostate, i32, Real, bool, NameId, String, Dict, Array, Stream> value;

  // The container that this object was put into, and for scalars whether there are more. A direct dictionary
  // or array has only this one.
  Slot holder = 0;
  u32 number = 0;  // 0: a direct object
  u16 generation = 0;
  bool hasSeveralHolders : 1 = false;

  bool isRead : 1 = true;
  bool isInFile : 1 = false;  // indirect: the file holds a version of it
  bool isDestroyed : 1 = false;
  bool isKeyName : 1 = false;
  // Made or altered since the last save.
  bool isChanged : 1 = false;
  // The trailer or an object in the file has led to it: changing it changes the document.
  bool isAttached : 1 = false;

  bool isHex : 1 = false;        // string: written as <…>
  bool isPatchable : 1 = false;  // written so that its bytes can be found and overwritten

  template <class T>
  T* as() {
    return std::get_if<T>(&value);
  }
  template <class T>
  const T* as() const {
    return std::get_if<T>(&value);
  }
  bool isNull() const { return value.index() == 0; }
  bool isContainer() const { return as<Dict>() || as<Array>(); }
  // Of its text, entries or elements, in bytes.
  i64 size() const;
};

class ObjectStore;

// Where numbered objects come from.
class ObjectSource {
 public:
  virtual ~ObjectSource() = default;
  virtual bool isInUse(u32 number, u16 generation) const = 0;
  // That of the object to which a reference leads, whatever generation the reference names.
  virtual u16 generationOf(u32 number, u16 named) const = 0;
  // Gives the numbered object in this slot its value; it stays null when there is none to be had.
  virtual void read(ObjectStore& store, Slot slot) = 0;
};

class ObjectStore {
 public:
  // Without a source every reference is null.
  ObjectStore(NameTable& names, ObjectSource* source) : names_(&names), source_(source) { clear(); }
  void setSource(ObjectSource* source) { source_ = source; }

  // The object, read from its source now if it wasn't yet.
  Object& operator[](Slot slot) {
    Object& object = objects_[slot];
    if (!object.isRead) read(slot);
    return object;
  }
  Object& unread(Slot slot) { return objects_[slot]; }
  const Object& unread(Slot slot) const { return objects_[slot]; }
  bool has(Slot slot) const { return slot < objects_.size(); }
  Slot size() const { return static_cast<Slot>(objects_.size()); }
  NameTable& names() const { return *names_; }

  // A new direct object.
  Slot add(Slot holder = 0);
  // The one object of this number, not read yet when it is new here; 0 when the file has none in use.
  Slot reference(u32 number, u16 generation);
  Slot find(u32 number) const;
  // From now on this object has a number.
  void setNumber(Slot slot, u32 number);

  // Moves a value, so that its direct members have the right holder.
  void moveValue(Slot from, Slot to);
  // Calls procedure(Slot) for each direct member, a stream's dictionary included.
  template <class Procedure>
  void eachMember(Slot slot, Procedure procedure) const;
  // Adds or replaces an entry, nothing else.
  void put(Slot dict, NameId key, Slot value);
  // The integer behind a key, when there is one.
  std::optional<i32> integer(Slot dict, std::string_view key);
  // The value behind a key, 0 when there is none.
  Slot value(Slot dict, std::string_view key);
  bool isName(Slot slot, std::string_view text);

  // Forgets everything. Only for stores whose slots nobody else has seen.
  void clear();

 private:
  void read(Slot slot);

  NameTable* names_;
  ObjectSource* source_;
  std::deque<Object> objects_;
  std::unordered_map<u32, Slot> slotOfNumber_;
};

// Programs that copy a box or a colour write 612 for 612.0, and round to hundredths. What is below 1 may be
// the scale of a font, and keeps five places.
enum class Precision { kExact, kCopied };

// Whether two small values are equal: false for those of more than a thousand parts. Within one store
// references are equal when they are the same, else when what they lead to is.
bool isSameValue(ObjectStore& oneStore, Slot one, ObjectStore& otherStore, Slot other,
                 Precision precision = Precision::kExact);

template <class Procedure>
void ObjectStore::eachMember(Slot slot, Procedure procedure) const {
  const Object& object = objects_[slot];
  if (const Dict* dict = object.as<Dict>()) {
    for (const auto& [key, value] : dict->entries) procedure(value);
  } else if (const Array* array = object.as<Array>()) {
    for (Slot item : array->items) {
      if (item) procedure(item);
    }
  } else if (const Stream* stream = object.as<Stream>()) {
    procedure(stream->dict);
  }
}

}  // namespace host::cos
