// Helpers around PDF objects: entries that must hold a container, rectangles, matrices and quads as arrays of
// numbers, and values that pages inherit. New numbers and arrays are direct objects.
#pragma once

#include <string_view>

#include "host/api/cos.h"

// --- entries that hold a container ---

// The dictionary under the key. Anything else there is replaced by a new one.
CosObj PICosDictEnsureEx(CosObj dict, Atom key, bool indirect);
inline CosObj PICosDictEnsure(CosObj dict, Atom key) { return PICosDictEnsureEx(dict, key, false); }
// The same with an array.
CosObj PICosArrayEnsure(CosObj dict, Atom key, bool indirect);

// --- matrices and rectangles ---

void PICosPutMatrix(_t_CosDoc* doc, CosObj dict, Atom key, const _t_QSFixedMatrix* matrix);
// The identity when there is no array. Raises, the identity stored, when it holds anything but six numbers.
void PICosGetMatrix(CosObj dict, Atom key, _t_QSFixedMatrix* out);

// [left bottom right top]
void PICosPutRect(_t_CosDoc* doc, CosObj dict, Atom key, const _t_QSFixedRect* rect);
// All zero when there is no array, or one with anything but numbers; never raise.
void PICosGetRect(CosObj dict, Atom key, _t_QSFixedRect* out);
void PICosMakeRect(CosObj array, _t_QSFixedRect* out);
// Raises when an element is no number.
void CosGetRect(CosObj array, _t_QSFixedRect* out);

// --- points and quads from an index on; reading raises where there is no number ---

void CosArrayToFixedPoint(CosObj array, i32 index, _t_QSFixedPoint* out);
void CosArrayFromFixedPoint(CosObj array, i32 index, const _t_QSFixedPoint* point);
// Corner by corner: tl, tr, bl, br.
void CosArrayToFixedQuad(CosObj array, i32 index, _t_QSFixedQuad* out);
void CosArrayFromFixedQuad(CosObj array, i32 index, const _t_QSFixedQuad* quad);

// --- values that are inherited through /Parent ---

// The value of the dictionary or of its nearest ancestor that has one; with `formDefault` else that of the
// document's form. The null object when there is none. `foundIn` gets the dictionary where it was found and
// may be null.
CosObj PICosObjInheritedValue(CosObj dict, Atom key, bool formDefault = false, CosObj* foundIn = nullptr);
// The same for what may be no dictionary, which has no values. The form's own entries don't count.
CosObj GetInheritedValue(CosObj object, Atom key);
// Whether a field, or a widget by the field above it, is there to be signed.
bool isSignatureField(CosObj fieldOrWidget);
// The media box for a page without a crop box; false, and all zero, without both. A box that can't be read
// counts as none.
bool QFCosGetCropBox(CosObj page, _t_QSFixedRect* out);
// As the file has it, not reduced to a full turn. 0 for anything but an integer.
i32 QFCosGetGetRotate(CosObj page);

// --- others ---

// Removes the key from all dictionaries that hang below this one in arrays under /children.
void QFRecursiveCosDictRemove(CosObj dict, Atom key);
// A direct string of the bytes, or a compressed stream for more than `maxString` or 65,535 of them. The null
// object for none.
CosObj PICosObjStringOrStream(_t_CosDoc* doc, std::string_view bytes, u32 maxString);
// Stands for no action wherever one is wanted.
inline CosObj PIPDActionNewNull() { return hostCos_NewNull(); }

// The page's own or inherited entry; the media box where there is no crop box.
CosObj FindKey(CosObj page, Atom key);

// More numbers than this aren't valid, and nobody reads them.
inline constexpr i32 kLongestByteRange = 4;
// The end of the range that a /ByteRange array names; -1 when it names none. Only complete pairs count, and a
// negative offset or length makes the whole range invalid.
i64 GetSigEOFFromByteRangeArray(CosObj byteRange);
