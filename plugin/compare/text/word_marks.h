// Marks on words, as operators of a content stream, and their colours.
#pragma once

#include <string>

#include "plugin/foundation/geometry/quads.h"

struct MarkColour {
  double red = 0, green = 0, blue = 0;
};
// From the colour wheel, 0 to 360 degrees from red to red; what the strength lacks to 1 is white.
MarkColour colourOfHue(i32 hue, double strength);

enum class MarkStyle { kStrikeThrough, kUnderline, kFill, kOutline };
// The page must have a graphics state of this name for boxes.
inline constexpr char kMarkGraphicsState[] = "CWRptGS";

void AddMarkupEx(std::string& operators, const FixedQuadVector& quads, MarkColour colour, MarkStyle style);

// So that neighbouring words get one mark.
inline void sortAndGlom(FixedQuadVector& quads) {
  FixedQuadVectorSort(quads);
  FixedQuadVectorGlom(quads);
}
// The rectangle around it.
_t_QSFixedRect NormalizeQuad(const _t_QSFixedQuad& quad);
