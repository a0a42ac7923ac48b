// Marks on words, as operators of a content stream, and their colours.
#pragma once

#include <string>

#include "plugin/compare/report/markup_stream.h"
#include "plugin/foundation/geometry/quads.h"

// What it lacks to 1 is white: a pale ground for moved text, a frame for a picture that stands in both
// documents.
inline constexpr double kGround = 0.35, kFrame = 0.9;
// The nth of so many colours, from the colour wheel; the last is red.
MarkColour colourOf(i64 n, i64 count, double strength);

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
