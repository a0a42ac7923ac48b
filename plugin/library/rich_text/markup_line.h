// An underline or a line through text. The writer gathers them while it shows the text, and strokes them
// afterwards, since a text object can hold no paths.
#pragma once

#include "host/api/types.h"

struct _MarkupLine {
  _t_QSFixedPoint start, end;
  _t_PDColorValueRec colour;
};
