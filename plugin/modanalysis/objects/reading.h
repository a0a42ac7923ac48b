// Reading objects whose type a forger chose: what is of the wrong type is absent, and nothing raises for it.
#pragma once

#include <functional>
#include <unordered_set>
#include <vector>

#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_object.h"

namespace modanalysis {

struct CosObjHash {
  size_t operator()(CosObj object) const {
    return std::hash<u64>()(u64{object.document} << 32 | object.slot);
  }
};
using Objects = std::unordered_set<CosObj, CosObjHash>;

inline bool isNull(CosObj object) { return hostCos_ObjGetType(object) == kCosNull; }
inline bool isDict(CosObj object) { return hostCos_ObjGetType(object) == kCosDict; }
inline bool isArray(CosObj object) { return hostCos_ObjGetType(object) == kCosArray; }
inline bool isStream(CosObj object) { return hostCos_ObjGetType(object) == kCosStream; }
inline bool isNumber(CosObj object) {
  return hostCos_ObjGetType(object) == kCosInteger || hostCos_ObjGetType(object) == kCosReal;
}

// Of a dictionary or stream.
inline CCosObj entryOf(CCosObj object, Atom key) {
  return isDict(object) || isStream(object) ? CCosDict(object).get(key) : CCosObj();
}
inline bool has(CCosObj object, Atom key) { return CCosDict(object).known(key); }

inline Atom nameOf(CCosObj object) {
  return object.getType() == kCosName ? CCosName(object).value() : kNoAtom;
}

inline std::vector<CCosObj> elementsOf(CCosArray array) {
  std::vector<CCosObj> elements(isArray(array) ? static_cast<size_t>(array.size()) : 0);
  for (size_t i = 0; i < elements.size(); ++i) elements[i] = array.get(static_cast<i32>(i));
  return elements;
}

// Of an entry that may hold one object or an array of them.
inline std::vector<CCosObj> oneOrMany(CCosObj object) {
  return isArray(object) || isNull(object) ? elementsOf(object) : std::vector{object};
}

// The values of a dictionary or stream, the elements of an array.
inline std::vector<CCosObj> membersOf(CCosObj object) {
  std::vector<CCosObj> members = elementsOf(object);
  if (isDict(object) || isStream(object))
    CCosDict(object).forEach([&](Atom, CCosObj value) { members.push_back(value); });
  return members;
}

// Visits what an object leads to, each once, and goes on below those for which `visit` answers true.
template <class Visit>
void walkBelow(CosObj top, Visit visit) {
  Objects seen{top};
  for (std::vector<CCosObj> waiting{top}; !waiting.empty();) {
    const CCosObj object = waiting.back();
    waiting.pop_back();
    if (!visit(object)) continue;
    for (const CCosObj member : membersOf(object))
      if (!member.isIndirect() || seen.insert(member).second) waiting.push_back(member);
  }
}

}  // namespace modanalysis
