#include "plugin/foundation/cos/cos_utilities.h"

#include <algorithm>
#include <initializer_list>
#include <vector>

#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/base/containers.h"
#include "plugin/foundation/base/guard.h"
#include "plugin/foundation/base/saturate.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/cos/flated_stream.h"
#include "plugin/foundation/geometry/geometry.h"

namespace {

using CosObjSet = miSet<CosObj, CosObjLess>;

void putNumbers(CCosArray array, i32 index, std::initializer_list<QSFixed> numbers) {
  const CCosDoc doc(array);
  for (const QSFixed number : numbers) array.put(index++, doc.newFixed(number));
}

CosObj newNumbers(CCosDoc doc, std::initializer_list<QSFixed> numbers) {
  const CosObj array = doc.newArray(static_cast<i32>(numbers.size()));
  putNumbers(array, 0, numbers);
  return array;
}

QSFixed numberAt(CosObj array, i32 index) { return hostCos_FixedValue(hostCos_ArrayGet(array, index)); }

// False, and nothing stored, for anything but an array of numbers.
bool readRect(CosObj array, _t_QSFixedRect* out) {
  if (hostCos_ObjGetType(array) != kCosArray) return false;
  return guard(
      [&] {
        CosGetRect(array, out);
        return true;
      },
      fail(false));
}

CosObj ensure(CosObj dict, Atom key, CosType type, bool indirect) {
  const CCosObj known = hostCos_DictGet(dict, key);
  if (known.getType() == type) return known;
  const CCosDoc doc(dict);
  const CosObj made = type == kCosDict ? doc.newDict(2, indirect) : doc.newArray(0, indirect);
  hostCos_DictPut(dict, key, made);
  return made;
}

}  // namespace

// --- entries that hold a container ---

CosObj PICosDictEnsureEx(CosObj dict, Atom key, bool indirect) {
  return ensure(dict, key, kCosDict, indirect);
}
CosObj PICosArrayEnsure(CosObj dict, Atom key, bool indirect) {
  return ensure(dict, key, kCosArray, indirect);
}

// --- matrices and rectangles ---

void PICosPutMatrix(_t_CosDoc* doc, CosObj dict, Atom key, const _t_QSFixedMatrix* matrix) {
  const _t_QSFixedMatrix& m = *matrix;
  hostCos_DictPut(dict, key, newNumbers(doc, {m.a, m.b, m.c, m.d, m.h, m.v}));
}

void PICosGetMatrix(CosObj dict, Atom key, _t_QSFixedMatrix* out) {
  *out = kIdentityMatrix;
  const CCosObj array = hostCos_DictGet(dict, key);
  if (array.getType() != kCosArray) return;
  *out = {numberAt(array, 0), numberAt(array, 1), numberAt(array, 2),
          numberAt(array, 3), numberAt(array, 4), numberAt(array, 5)};
}

void PICosPutRect(_t_CosDoc* doc, CosObj dict, Atom key, const _t_QSFixedRect* rect) {
  hostCos_DictPut(dict, key, newNumbers(doc, {rect->left, rect->bottom, rect->right, rect->top}));
}

void PICosGetRect(CosObj dict, Atom key, _t_QSFixedRect* out) {
  *out = {};
  guard([&] { PICosMakeRect(hostCos_DictGet(dict, key), out); }, swallow);
}

void PICosMakeRect(CosObj array, _t_QSFixedRect* out) {
  *out = {};
  readRect(array, out);
}

void CosGetRect(CosObj array, _t_QSFixedRect* out) {
  *out = {.left = numberAt(array, 0),
          .top = numberAt(array, 3),
          .right = numberAt(array, 2),
          .bottom = numberAt(array, 1)};
}

// --- points and quads ---

void CosArrayToFixedPoint(CosObj array, i32 index, _t_QSFixedPoint* out) {
  *out = {numberAt(array, index), numberAt(array, index + 1)};
}

void CosArrayFromFixedPoint(CosObj array, i32 index, const _t_QSFixedPoint* point) {
  putNumbers(array, index, {point->h, point->v});
}

void CosArrayToFixedQuad(CosObj array, i32 index, _t_QSFixedQuad* out) {
  _t_QSFixedQuad quad;
  for (_t_QSFixedPoint* corner : {&quad.tl, &quad.tr, &quad.bl, &quad.br}) {
    CosArrayToFixedPoint(array, index, corner);
    index += 2;
  }
  *out = quad;
}

void CosArrayFromFixedQuad(CosObj array, i32 index, const _t_QSFixedQuad* quad) {
  for (const _t_QSFixedPoint* corner : {&quad->tl, &quad->tr, &quad->bl, &quad->br}) {
    CosArrayFromFixedPoint(array, index, corner);
    index += 2;
  }
}

// --- inherited values ---

CosObj PICosObjInheritedValue(CosObj dict, Atom key, bool formDefault, CosObj* foundIn) {
  const CCosDoc doc(dict);
  const auto found = [foundIn](CosObj holder, CosObj value) {
    if (foundIn) *foundIn = holder;
    return value;
  };
  // A damaged page tree may lead back to where it came from.
  CosObjSet visited;
  for (CCosDict holder = dict; holder != CosObj() && visited.insert(holder).second;) {
    if (const CosObj value = holder.get(key); value != CosObj()) return found(holder, value);
    const CCosObj parent = holder.get(Parent_K);
    holder = parent.getType() == kCosDict ? parent : CCosObj();
  }
  if (!formDefault || !doc) return found({}, {});
  const CCosDict form = CCosDict(doc.getRoot()).get(QuenForm_K);
  return found(form, form.get(key));
}

CosObj GetInheritedValue(CosObj object, Atom key) {
  return hostCos_ObjGetType(object) == kCosDict ? PICosObjInheritedValue(object, key) : CosObj();
}

bool isSignatureField(CosObj fieldOrWidget) {
  if (hostCos_ObjGetType(fieldOrWidget) != kCosDict) return false;
  const CCosName type = PICosObjInheritedValue(fieldOrWidget, FT_K);
  return type.getType() == kCosName && type.value() == Sig_K;
}

bool QFCosGetCropBox(CosObj page, _t_QSFixedRect* out) {
  *out = {};
  for (const Atom key : {Atom(CropBox_K), Atom(MediaBox_K)})
    if (readRect(PICosObjInheritedValue(page, key), out)) return true;
  return false;
}

i32 QFCosGetGetRotate(CosObj page) {
  const CCosInteger rotation = PICosObjInheritedValue(page, Rotate_K);
  return rotation.getType() == kCosInteger ? rotation.value() : 0;
}

// --- others ---

void QFRecursiveCosDictRemove(CosObj dict, Atom key) {
  std::vector<CCosDict> parents{dict};
  CosObjSet visited{dict};
  while (!parents.empty()) {
    const CCosArray children = parents.back().get(children_K);
    parents.pop_back();
    if (children.getType() != kCosArray) continue;
    for (i32 i = 0; i < children.size(); ++i) {
      const CCosDict child = children.get(i);
      if (child.getType() != kCosDict || !visited.insert(child).second) continue;
      child.remove(key);
      parents.push_back(child);
    }
  }
}

CosObj PICosObjStringOrStream(_t_CosDoc* doc, std::string_view bytes, u32 maxString) {
  if (bytes.empty()) return {};
  const CCosDoc in(doc);
  if (bytes.size() <= 0xFFFF && bytes.size() <= maxString) return in.newString(bytes);
  return createFlatedCosStream(doc, CQSStm(bytes), -1);
}

CosObj FindKey(CosObj page, Atom key) {
  const CosObj value = PICosObjInheritedValue(page, key);
  return value == CosObj() && key == CropBox_K ? PICosObjInheritedValue(page, MediaBox_K) : value;
}

// Offsets from 2 GiB on come as reals. The limit keeps a sum of two from overflowing.
static i64 offsetOf(CosObj number) {
  return std::min(saturate<i64>(hostCos_DoubleValue(number)), i64{1} << 53);
}

i64 GetSigEOFFromByteRangeArray(CosObj byteRange) {
  const CCosArray range = byteRange;
  if (range.size() > kLongestByteRange) return -1;
  i64 end = -1;
  for (i32 i = 0; i + 1 < range.size(); i += 2) {
    const i64 offset = offsetOf(range.get(i));
    const i64 length = offsetOf(range.get(i + 1));
    if (offset < 0 || length < 0) return -1;
    end = std::max(end, offset + length);
  }
  return end;
}
