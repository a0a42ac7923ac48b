/*
 * Gives objects another form with the same content. safeStream() works within one store and leaves
 * the given stream alone, building a second one around a copy of its dictionary.
 * numberDeepMembers() changes the document itself, walking down from its new and changed objects.
 */
#include "host/cos/safe_forms.h"

#include <algorithm>

#include "host/cos/filters.h"
#include "host/cos/object_text.h"
#include "host/cos/parser.h"
#include "host/cos/rebuild_marks.h"
#include "host/cos/stream_data.h"

namespace host::cos {
namespace {

bool isSafe(std::string data, bool isDeflated) {
  data += '\n';  // as it is written
  return !hasRebuildMark(data) && hasClearEnd(data, isDeflated);
}

Slot add(ObjectStore& store, decltype(Object::value) value, Slot holder = 0) {
  const Slot slot = store.add(holder);
  store[slot].value = std::move(value);
  return slot;
}

// Makes an array of the entry, with one more value.
void insert(ObjectStore& store, Slot dict, std::string_view key, size_t index, Slot value) {
  const Slot old = store.value(dict, key);
  // The copied dictionary still shares its values with the old one, so the array is copied too
  // instead of being changed in place.
  Array array = store[old].as<Array>() ? *store[old].as<Array>() : Array{{old}};
  array.items.insert(array.items.begin() + static_cast<std::ptrdiff_t>(std::min(index, array.items.size())),
                     value);
  store.put(dict, store.names().id(key), add(store, std::move(array)));
}

}  // namespace

Slot safeStream(ObjectStore& store, Slot slot) {
  const Stream& stream = *store[slot].as<Stream>();
  const std::vector<Filter> filters = filtersOf(store, stream.dict);
  if (isSafe(stream.data->bytes(), isDeflated(filters))) return slot;

  NameTable& names = store.names();
  const Slot safe = store.add(), dict = add(store, *store[stream.dict].as<Dict>(), safe);
  std::string data = stream.data->bytes();
  if (filters.empty()) {
    data = deflate(data);
    store.put(dict, names.id("Filter"), add(store, names.id("FlateDecode")));
    std::erase_if(store[dict].as<Dict>()->entries,
                  [&](const auto& entry) { return entry.first == names.id("DecodeParms"); });
  }
  // Data that had filters is only wrapped in hexadecimal digits, which can't spell a word such as
  // endobj. Data that was just deflated gets them only when it still fails the test.
  if (!filters.empty() || !isSafe(data, true)) {
    std::string digits;
    appendHex(digits, data);
    data = digits.substr(1);                                              // only its end has a bracket
    const size_t index = !filters.empty() && filters[0].name == "Crypt";  // which has to be the first
    insert(store, dict, "Filter", index, add(store, names.id("ASCIIHexDecode")));
    // Parameters go in step with the filters, so the new filter takes a null here: a lone
    // dictionary becomes an array of null and that dictionary.
    if (store.value(dict, "DecodeParms")) insert(store, dict, "DecodeParms", index, 0);
  }
  store[safe].value = Stream{dict, std::make_shared<StreamData>(std::move(data))};
  return safe;
}

void numberDeepMembers(_t_CosDoc& doc) {
  std::vector<std::pair<Slot, int>> waiting;
  for (const Slot slot : doc.newObjects()) waiting.emplace_back(slot, 1);
  for (const Slot slot : doc.changed) waiting.emplace_back(slot, 1);
  while (!waiting.empty()) {
    const auto [slot, depth] = waiting.back();
    waiting.pop_back();
    const bool isTooDeep = depth > kDeepestUsualNesting;
    if (isTooDeep) doc.makeNumbered(slot);
    // A numbered object begins at depth 1 again, so its members are at 2. If the limit were 3, the
    // fourth of five nested arrays would get a number and the fifth would be at depth 2.
    const int next = isTooDeep ? 2 : depth + doc.objects.unread(slot).isContainer();
    doc.objects.eachMember(slot, [&](Slot member) {
      const Object& object = doc.objects.unread(member);
      if (!object.number && object.isContainer()) waiting.emplace_back(member, next);
    });
  }
}

}  // namespace host::cos
