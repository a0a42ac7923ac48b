/*
 * Turns marked words into operators of a content stream and picks the colours for them. colourOf()
 * takes a place on the colour wheel and mixes it with white; AddMarkupEx() sets that colour once,
 * then appends one path for each quad, around the word or as a line across it. The operators go to
 * the end of the caller's string.
 */
#include "plugin/compare/text/word_marks.h"

#include <algorithm>

namespace {

// In degrees, from red to red.
double GetRed(i32 hue) {
  // Full up to 60 degrees and from 300 on, zero from 120 to 240, with slopes between: 90 gives 510
  // - 382.5 = 127.5, so 0.5.
  const double red = hue < 180 ? 510 - 255.0 * hue / 60 : 255.0 * (hue - 180) / 60 - 255;
  return std::clamp(red, 0.0, 255.0) / 255;
}
double GetGreen(i32 hue) { return GetRed((hue + 240) % 360); }
double GetBlue(i32 hue) { return GetGreen((hue + 240) % 360); }

MarkupPoint at(_t_QSFixedPoint point) { return {nearestPoint(point.h), nearestPoint(point.v)}; }

// Where a line meets the side of a word from `bottom` to `top`, whichever way the word runs.
MarkupPoint lineEnd(_t_QSFixedPoint bottom, _t_QSFixedPoint top, MarkStyle style) {
  // Parts of the way up: for a word from 100 to 112 points the underline lies at 103, the
  // strike-through at 106.
  const i64 part = style == MarkStyle::kUnderline ? 4 : 2;
  return {nearestPoint(bottom.h + (i64{top.h} - bottom.h) / part),
          nearestPoint(bottom.v + (i64{top.v} - bottom.v) / part)};
}

}  // namespace

MarkColour colourOf(i64 n, i64 count, double strength) {
  // count must not be 0. For n = 1 of 3 the hue is 120, green, and at strength 0.35 that gives
  // 0.65, 1, 0.65.
  const i32 hue = static_cast<i32>(n * 360 / count);
  const auto mixed = [strength](double component) { return component * strength + (1 - strength); };
  return {mixed(GetRed(hue)), mixed(GetGreen(hue)), mixed(GetBlue(hue))};
}

void AddMarkupEx(std::string& operators, const FixedQuadVector& quads, MarkColour colour, MarkStyle style) {
  const std::string colours = strokeAndFillColour({colour.red, colour.green, colour.blue});
  if (style == MarkStyle::kFill || style == MarkStyle::kOutline) {
    operators += "1 0 0 1 0 0 cm 1 w " + colours + " [5 1] 0 d /" + kMarkGraphicsState + " gs\n";
    for (const _t_QSFixedQuad& quad : quads)
      operators += markupPath({at(quad.tl), at(quad.tr), at(quad.br), at(quad.bl)},
                              style == MarkStyle::kFill ? 'f' : 's');
  } else {
    operators += "1 0 0 1 0 0 cm 2 w " + colours + '\n';
    for (const _t_QSFixedQuad& quad : quads)
      operators += markupPath({lineEnd(quad.bl, quad.tl, style), lineEnd(quad.br, quad.tr, style)}, 'b');
  }
}

_t_QSFixedRect NormalizeQuad(const _t_QSFixedQuad& quad) {
  const auto [left, right] = std::minmax({quad.tl.h, quad.tr.h, quad.bl.h, quad.br.h});
  const auto [bottom, top] = std::minmax({quad.tl.v, quad.tr.v, quad.bl.v, quad.br.v});
  return {left, top, right, bottom};
}
