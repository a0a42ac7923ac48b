#include "host/documents/objects.h"

#include <algorithm>
#include <limits>
#include <utility>

namespace host {

bool isDict(CosObj object) { return hostCos_ObjGetType(object) == kCosDict; }
bool isArray(CosObj object) { return hostCos_ObjGetType(object) == kCosArray; }

CosObj entryOf(CosObj object, Atom key) {
  const i32 type = hostCos_ObjGetType(object);
  return type == kCosDict || type == kCosStream ? hostCos_DictGet(object, key) : CosObj{};
}

CosObj elementOf(CosObj object, i32 index) {
  return index >= 0 && isArray(object) ? hostCos_ArrayGet(object, index) : CosObj{};
}

i32 lengthOf(CosObj object) { return isArray(object) ? hostCos_ArrayLength(object) : 0; }

Atom nameOf(CosObj object) {
  return hostCos_ObjGetType(object) == kCosName ? hostCos_NameValue(object) : kNoAtom;
}

static bool isNumber(CosObj object) {
  const i32 type = hostCos_ObjGetType(object);
  return type == kCosInteger || type == kCosReal;
}

std::optional<i32> integerOf(CosObj object) {
  if (!isNumber(object)) return {};
  return hostCos_IntegerValue(object);
}

std::optional<QSFixed> fixedOf(CosObj object) {
  if (!isNumber(object)) return {};
  return hostCos_FixedValue(object);
}

std::optional<std::string> bytesOf(CosObj object) {
  if (hostCos_ObjGetType(object) != kCosString) return {};
  i32 length = 0;
  const char* bytes = hostCos_StringValue(object, &length);
  return std::string(bytes, static_cast<std::size_t>(length));
}

std::optional<_t_QSFixedRect> rectOf(CosObj object) {
  QSFixed value[4];
  for (i32 i = 0; i < 4; ++i) {
    const auto number = fixedOf(elementOf(object, i));
    if (!number) return {};
    value[i] = *number;
  }
  const auto [left, right] = std::minmax(value[0], value[2]);
  const auto [bottom, top] = std::minmax(value[1], value[3]);
  return _t_QSFixedRect{.left = left, .top = top, .right = right, .bottom = bottom};
}

CosObj newRect(_t_CosDoc* doc, const _t_QSFixedRect& rect) {
  const CosObj array = hostCos_NewArray(doc, 0, 4);
  const QSFixed value[] = {rect.left, rect.bottom, rect.right, rect.top};
  for (i32 i = 0; i < 4; ++i) hostCos_ArrayPut(array, i, hostCos_NewFixed(doc, 0, value[i]));
  return array;
}

QSFixed saturated(i64 value) {
  return static_cast<QSFixed>(
      std::clamp<i64>(value, std::numeric_limits<QSFixed>::min(), std::numeric_limits<QSFixed>::max()));
}

}  // namespace host
