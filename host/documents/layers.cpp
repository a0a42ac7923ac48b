#include "host/documents/layers.h"

#include "host/documents/names.h"
#include "host/documents/objects.h"

namespace host {
namespace {

constexpr int kMostOperands = 1000;  // that may refer to one another

template <class Visit>
void forEach(CosObj array, Visit visit) {
  for (i32 i = 0, count = lengthOf(array); i < count; ++i) visit(elementOf(array, i));
}

}  // namespace

Layers::Layers(_t_CosDoc* document) {
  const CosObj properties = entryOf(hostCos_DocGetRoot(document), "OCProperties"_name);
  const CosObj configuration = entryOf(properties, "D"_name);
  const auto move = [](CosObj layer, std::unordered_set<u64>& from, std::unordered_set<u64>& to) {
    if (from.erase(keyOf(layer)) > 0) to.insert(keyOf(layer));
  };
  auto& others = nameOf(entryOf(configuration, "BaseState"_name)) == "OFF"_name ? hidden_ : shown_;
  forEach(entryOf(properties, "OCGs"_name), [&](CosObj layer) { others.insert(keyOf(layer)); });
  forEach(entryOf(configuration, "ON"_name), [&](CosObj layer) { move(layer, hidden_, shown_); });
  forEach(entryOf(configuration, "OFF"_name), [&](CosObj layer) { move(layer, shown_, hidden_); });
}

bool Layers::show(CosObj membership) const {
  if (hidden_.empty() || !isDict(membership)) return true;
  if (nameOf(entryOf(membership, "Type"_name)) != "OCMD"_name) return !hidden_.contains(keyOf(membership));
  const CosObj expression = entryOf(membership, "VE"_name);
  int left = kMostOperands;
  return isArray(expression) ? satisfy(expression, left) : satisfyPolicy(membership);
}

bool Layers::hideSomeOf(CosObj resources) const {
  const CosObj properties = entryOf(resources, "Properties"_name);
  if (hidden_.empty() || !isDict(properties)) return false;
  struct Search {
    const Layers& layers;
    bool hasFound = false;
  } search{*this};
  hostCos_ObjEnum(
      properties,
      [](CosObj, CosObj value, void* data) -> HostBool {
        auto& [layers, hasFound] = *static_cast<Search*>(data);
        hasFound = !layers.show(value);
        return !hasFound;
      },
      &search);
  return search.hasFound;
}

// [/And …], [/Or …] or [/Not …] of layers and further expressions.
bool Layers::satisfy(CosObj expression, int& left) const {
  if (!isArray(expression) || --left < 0) return !hidden_.contains(keyOf(expression));
  const Atom operation = nameOf(elementOf(expression, 0));
  if (operation == "Not"_name) return !satisfy(elementOf(expression, 1), left);
  const bool isAnd = operation == "And"_name;
  for (i32 i = 1, count = lengthOf(expression); i < count; ++i)
    if (satisfy(elementOf(expression, i), left) != isAnd) return !isAnd;
  return isAnd;
}

// One layer or several, all of which, or one, must be on or off. Without any nothing is hidden.
bool Layers::satisfyPolicy(CosObj membership) const {
  const CosObj named = entryOf(membership, "OCGs"_name);
  bool anyOn = false, anyOff = false;
  const auto count = [&](CosObj layer) {
    anyOn |= shown_.contains(keyOf(layer));
    anyOff |= hidden_.contains(keyOf(layer));
  };
  isArray(named) ? forEach(named, count) : count(named);
  if (!anyOn && !anyOff) return true;
  const Atom policy = nameOf(entryOf(membership, "P"_name));
  if (policy == "AllOn"_name) return !anyOff;
  if (policy == "AnyOff"_name) return anyOff;
  if (policy == "AllOff"_name) return !anyOn;
  return anyOn;
}

}  // namespace host
