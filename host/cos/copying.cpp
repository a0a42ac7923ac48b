// Copies of objects, within a document and into another one.
#include "host/core/work.h"
#include "host/cos/document_state.h"

namespace host::cos {
namespace {

class Copier {
 public:
  Copier(_t_CosDoc& from, _t_CosDoc& to, bool isDeep)
      : from_(from), to_(to), isDeep_(isDeep || &from != &to) {}

  CosObj copy(Slot slot) {
    const Slot copied = from_.objects[slot].number ? numbered(slot) : direct(slot, 0);
    // Not by recursion: a chain of references may be as long as the document.
    while (!waiting_.empty()) {
      const auto [source, target] = waiting_.back();
      waiting_.pop_back();
      value(source, target);
    }
    return to_.handle(copied);
  }

 private:
  Slot numbered(Slot slot) {
    auto [known, isNew] = copies_.try_emplace(slot);
    if (isNew) {
      known->second = to_.add(std::monostate{}, true);
      waiting_.emplace_back(slot, known->second);
    }
    return known->second;
  }

  Slot direct(Slot slot, Slot holder) {
    const Slot copied = to_.add(std::monostate{}, false);
    to_.objects.unread(copied).holder = holder;
    value(slot, copied);
    return copied;
  }

  Slot member(Slot slot, Slot holder) {
    const Object& object = from_.objects.unread(slot);
    if (object.number) return !isDeep_ ? slot : from_.objects[slot].isNull() ? 0 : numbered(slot);
    return object.isNull() ? 0 : direct(slot, holder);
  }

  NameId name(NameId name) { return &from_ == &to_ ? name : to_.names.id(from_.names.text(name)); }

  void value(Slot source, Slot target) {
    const Object& object = from_.objects[source];
    work.spend(object.size());
    decltype(Object::value) copied;
    if (const Dict* dict = object.as<Dict>()) {
      Dict entries;
      for (const auto& [key, value] : dict->entries) {
        if (const Slot slot = member(value, target)) entries.entries.emplace_back(name(key), slot);
      }
      copied = std::move(entries);
    } else if (const Array* array = object.as<Array>()) {
      Array items;
      for (const Slot item : array->items) items.items.push_back(item ? member(item, target) : 0);
      copied = std::move(items);
    } else if (const Stream* stream = object.as<Stream>()) {
      copied = Stream{direct(stream->dict, target), stream->data};
    } else if (const NameId* known = object.as<NameId>()) {
      copied = name(*known);
    } else {
      copied = object.value;
    }
    to_.objects.unread(target).value = std::move(copied);
    to_.objects.unread(target).isHex = object.isHex;
  }

  _t_CosDoc& from_;
  _t_CosDoc& to_;
  bool isDeep_;
  std::unordered_map<Slot, Slot> copies_;
  std::vector<std::pair<Slot, Slot>> waiting_;
};

}  // namespace

CosObj copyObject(CosObj obj, _t_CosDoc& destination, bool isDeep) {
  _t_CosDoc* const source = documentOf(obj);
  if (!source || source->handle(obj.slot) == CosObj{}) return {};
  return Copier(*source, destination, isDeep).copy(obj.slot);
}

}  // namespace host::cos
