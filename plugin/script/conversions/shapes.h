// Rectangles and colours as arrays of numbers, the way scripts have them.
#pragma once

#include "host/api/script.h"

// [left, top, right, bottom]. The engine owns the array.
_s_JVObjectRec* QJVObjectFromFixedRect(_s_JVContextRec* context, const _t_QSFixedRect& rect);
// False when an element can't be read; those before it are stored then.
bool QJVValueToFixedRect(_s_JVValRec* value, _t_QSFixedRect* rect);

// ["G", g], ["RGB", r, g, b], ["CMYK", c, m, y, k], or ["T"] for none. The engine owns the array; null for
// any other space.
_s_JVObjectRec* QJVUtilNewColor(_s_JVContextRec* context, const _t_PDColorValueRec& colour);
// Components are clipped to 0 … 1. False, and no colour, for anything but an array.
bool QJVUtilUnloadColor(_s_JVValRec* value, _t_PDColorValueRec* colour);
// Sets the space by its name; none when there is no such name.
void QJVUtilInitPDColorValue(_t_PDColorValueRec* colour, const char* space);
