/*
 * Holds a document's objects in a deque indexed by slot, and compares values.
 * ObjectStore::reference gives a numbered object a slot without loading it; the first access
 * through operator[] calls read, which has source_ fill in the value. slotOfNumber_ leads from
 * numbers to slots and must agree with the number in each object, so numbers are set through
 * setNumber. Slot 0 exists from the start and stands for a missing value.
 */
#include "host/cos/objects.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "host/core/work.h"

namespace host::cos {
namespace {

constexpr int kMostParts = 1000;
// Keys of a dictionary that are compared at the price of one byte.
constexpr i64 kKeysForOne = 16;

// Dictionaries are searched from the start, and some have a key for each of a page's thousand comments.
auto find(auto& entries, NameId key) {
  // 1000 keys cost 62, fewer than 16 nothing.
  work.spend(std::ssize(entries) / kKeysForOne);
  return std::find_if(entries.begin(), entries.end(), [&](const auto& entry) { return entry.first == key; });
}

std::optional<double> numberIn(const Object& object) {
  if (const i32* integer = object.as<i32>()) return *integer;
  if (const Real* real = object.as<Real>()) return real->value;
  return std::nullopt;
}

bool isCopiedNumber(const Object& a, const Object& b) {
  const std::optional<double> one = numberIn(a), other = numberIn(b);
  // Two integers must be equal; the margin is only for a pair with a Real in it.
  if (!one || !other || (a.as<i32>() && b.as<i32>())) return one && one == other;
  // A little over half a rounding step: 612.004 matches 612, while 0.50001 doesn't match 0.5.
  return std::abs(*one - *other) <= (std::abs(*one) < 1 ? 0.0000051 : 0.0051);
}

bool isSameValue(ObjectStore& oneStore, Slot one, ObjectStore& otherStore, Slot other, Precision precision,
                 int& stepsLeft) {
  // Comparing slots here also ends the recursion at references, so circles within one store aren't
  // followed.
  if (&oneStore == &otherStore && (oneStore.unread(one).number || oneStore.unread(other).number))
    return one == other;
  const Object &a = oneStore[one], &b = otherStore[other];
  // The count is shared by the whole comparison, which bounds it even where two stores have
  // circles. The type must agree too: an integer 612 and a Real 612.0 differ here.
  if (--stepsLeft < 0 || a.value.index() != b.value.index()) return false;
  const auto isSame = [&](Slot x, Slot y) {
    return isSameValue(oneStore, x, otherStore, y, precision, stepsLeft);
  };
  if (const Dict* dict = a.as<Dict>()) {
    return dict->entries.size() == b.as<Dict>()->entries.size() &&
           std::ranges::all_of(dict->entries, [&](const auto& entry) {
             // A key missing on the other side gives slot 0, which is null. As the sizes are
             // equal, the order of keys doesn't matter.
             return isSame(entry.second, b.as<Dict>()->get(entry.first));
           });
  }
  if (a.as<Array>()) {
    const std::vector<Slot>&items = a.as<Array>()->items, &others = b.as<Array>()->items;
    const auto isCopied = [&](Slot x, Slot y) {
      return isCopiedNumber(oneStore.unread(x), otherStore.unread(y));
    };
    return std::ranges::equal(items, others, isSame) ||
           (precision == Precision::kCopied && std::ranges::equal(items, others, isCopied));
  }
  if (a.as<String>()) return a.as<String>()->bytes() == b.as<String>()->bytes();
  // Ids are compared, not texts, so both stores have to use the same NameTable.
  if (a.as<NameId>()) return *a.as<NameId>() == *b.as<NameId>();
  if (a.as<i32>()) return *a.as<i32>() == *b.as<i32>();
  if (a.as<Real>()) return a.as<Real>()->value == b.as<Real>()->value;
  if (a.as<bool>()) return *a.as<bool>() == *b.as<bool>();
  // Streams end up here and count as different, since their data isn't compared.
  return a.isNull();
}

}  // namespace

bool isSameValue(ObjectStore& oneStore, Slot one, ObjectStore& otherStore, Slot other, Precision precision) {
  int stepsLeft = kMostParts;
  return isSameValue(oneStore, one, otherStore, other, precision, stepsLeft);
}

i64 Object::size() const {
  if (const Dict* dict = as<Dict>()) return std::ssize(dict->entries) * i64{sizeof dict->entries[0]};
  if (const Array* array = as<Array>()) return std::ssize(array->items) * i64{sizeof(Slot)};
  const String* const string = as<String>();
  return string ? std::ssize(string->bytes()) : 0;
}

Slot Dict::get(NameId key) const {
  const auto known = find(entries, key);
  return known == entries.end() ? 0 : known->second;
}

Slot ObjectStore::add(Slot holder) {
  work.spend(sizeof(Object));
  objects_.emplace_back().holder = holder;
  return size() - 1;
}

Slot ObjectStore::reference(u32 number, u16 generation) {
  // The source's generation replaces the one named, so a reference with a wrong one can still find
  // its object.
  if (source_) generation = source_->generationOf(number, generation);
  if (Slot known = find(number)) return objects_[known].generation == generation ? known : 0;
  if (!source_ || !source_->isInUse(number, generation)) return 0;
  const Slot slot = add();
  Object& object = objects_[slot];
  object.generation = generation;
  object.isRead = false;
  object.isInFile = object.isAttached = true;
  setNumber(slot, number);
  return slot;
}

Slot ObjectStore::find(u32 number) const {
  auto known = slotOfNumber_.find(number);
  return known == slotOfNumber_.end() ? 0 : known->second;
}

void ObjectStore::setNumber(Slot slot, u32 number) {
  objects_[slot].number = number;
  slotOfNumber_[number] = slot;
}

void ObjectStore::moveValue(Slot from, Slot to) {
  objects_[to].value = std::exchange(objects_[from].value, std::monostate{});
  objects_[to].isHex = objects_[from].isHex;
  // Numbered members keep their holder, as other containers may refer to them too.
  eachMember(to, [&](Slot member) {
    if (!objects_[member].number) objects_[member].holder = to;
  });
}

void ObjectStore::put(Slot dict, NameId key, Slot value) {
  auto& [entries, nulls] = *objects_[dict].as<Dict>();
  // Else an update would write the key twice, once as null.
  std::erase(nulls, key);
  // Qualified, because the member function find hides the free one.
  const auto known = host::cos::find(entries, key);
  if (known == entries.end()) {
    entries.emplace_back(key, value);
  } else {
    known->second = value;
  }
}

std::optional<i32> ObjectStore::integer(Slot dict, std::string_view key) {
  const i32* number = (*this)[value(dict, key)].as<i32>();
  return number ? std::optional(*number) : std::nullopt;
}

Slot ObjectStore::value(Slot dict, std::string_view key) {
  const Dict* entries = (*this)[dict].as<Dict>();
  // A stream has no entries itself: ask with its dictionary's slot. Looking up a new key adds it
  // to the name table.
  return entries ? entries->get(names_->id(key)) : 0;
}

bool ObjectStore::isName(Slot slot, std::string_view text) {
  const NameId* name = (*this)[slot].as<NameId>();
  return name && names_->text(*name) == text;
}

void ObjectStore::read(Slot slot) {
  objects_[slot].isRead = true;  // first, so that an object that needs itself finds null
  if (!source_) return;
  try {
    source_->read(*this, slot);
  } catch (...) {
    // It isn't null: whoever asks for it next must hear of the error, too.
    objects_[slot].value = {};
    objects_[slot].isRead = false;
    throw;
  }
}

void ObjectStore::clear() {
  // One by one: clearing the map takes as long as the largest object that ever was here.
  for (const Object& object : objects_)
    if (object.number) slotOfNumber_.erase(object.number);
  objects_.clear();
  // Slot 0 must be the null object again before anything is added.
  objects_.emplace_back();
}

}  // namespace host::cos
