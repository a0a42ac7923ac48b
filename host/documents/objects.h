// Reading objects whose type nobody vouches for: whatever is missing or of the wrong type is absent, and
// nothing here raises.
#pragma once

#include <optional>
#include <string>

#include "host/api/cos.h"

namespace host {

// How deep page trees, name trees and field trees are followed.
inline constexpr int kDeepestTree = 256;

// A handle as one number, for maps and sets.
constexpr u64 keyOf(CosObj object) { return u64{object.document} << 32 | object.slot; }

bool isDict(CosObj object);  // streams don't count
bool isArray(CosObj object);
inline bool isNull(CosObj object) { return hostCos_ObjGetType(object) == kCosNull; }

// The null object for anything but a dictionary or stream with this entry.
CosObj entryOf(CosObj object, Atom key);
// The null object for anything but an array with such an element; 0 elements for anything but an array.
CosObj elementOf(CosObj object, i32 index);
i32 lengthOf(CosObj object);

Atom nameOf(CosObj object);  // kNoAtom
std::optional<i32> integerOf(CosObj object);
std::optional<QSFixed> fixedOf(CosObj object);
std::optional<std::string> bytesOf(CosObj object);  // of a string

// Four numbers in any order, brought into order. Empty for anything else.
std::optional<_t_QSFixedRect> rectOf(CosObj object);
CosObj newRect(_t_CosDoc* doc, const _t_QSFixedRect& rect);

QSFixed saturated(i64 value);

}  // namespace host
