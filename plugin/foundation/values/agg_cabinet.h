// Values as cabinets and back: the host takes rich text, colours and other nested values as cabinets.
#pragma once

#include "plugin/foundation/values/agg.h"
#include "plugin/foundation/values/cabinet.h"

// The entries of a map, or the elements of a vector under "0", "1", …; colours and geometry count as vectors.
// Map keys are escaped as below. An element has the first of these kinds that it can become: vector or map (a
// cabinet), string (a text), atom, boolean, integer, double, stream or icon (pointers of the types "QSStm"
// and "QVIcon"); a void one is a null entry. A stream stays open as long as the cabinet holds it.
CQSCab CAgg2QSCab(CAgg value);

// The value becomes a map of the entries, or a vector when their keys are "0", "1", …, or when there are
// none. Bytes and icons are left out. Streams stay with whoever closes them.
void QSCab2CAgg(CAgg& value, _t_QSCabinet* cabinet);
// The same with maps by atom.
void QSCabToCAggWithAtomMap(CAgg& value, _t_QSCabinet* cabinet);

// Any string as a key, or as the name of a file: letters and digits of ASCII stay, each other character
// becomes "_" and four hexadecimal digits. The empty string, or null, is "_sSs_".
CEStr QSCabEncodeName(const _EStrRec* key);
CEStr QSCabDecodeName(const _EStrRec* escaped);

// The name of the space, then the components.
CQSCab QSCabFromPDColorValue(const _t_PDColorValueRec& colour);
