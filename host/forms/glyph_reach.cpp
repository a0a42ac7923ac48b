/*
 * Bounds where the glyphs of a font can paint, from its dictionary alone. Type 3 fonts are
 * measured with their own matrix and widths, other fonts in 1/1000 em on top of the default reach.
 */
#include "host/forms/glyph_reach.h"

#include <algorithm>
#include <cmath>

#include "host/documents/names.h"
#include "host/documents/objects.h"

namespace host {
namespace {

GlyphReach reachOfType3(CosObj font) {
  // Stands in for a missing or empty FontBBox, so that no place is ruled out.
  constexpr double kAnywhere = 1e4;
  const Matrix matrix = matrixOf(entryOf(font, "FontMatrix"_name)).value_or(Matrix{0.001, 0, 0, 0.001, 0, 0});
  const Box box(rectOf(entryOf(font, "FontBBox"_name)).value_or(_t_QSFixedRect{}));
  const bool isKnown = box.width() > 0 && box.height() > 0;
  double widest = 0;
  const CosObj widths = entryOf(font, "Widths"_name);
  // Widths are in glyph space: with the default matrix a widest entry of 750 gives an advance of
  // 0.75.
  for (i32 i = 0, count = lengthOf(widths); i < count; ++i)
    widest = std::max(widest, std::abs(toDouble(fixedOf(elementOf(widths, i)).value_or(0))));
  return {isKnown ? matrix.map(box) : Box(-kAnywhere, -kAnywhere, kAnywhere, kAnywhere),
          widest * std::abs(matrix.a), true};
}

}  // namespace

GlyphReach reachOf(CosObj font) {
  if (nameOf(entryOf(font, "Subtype"_name)) == "Type3"_name) return reachOfType3(font);
  // In a composite font the descriptor belongs to the descendant, not to the font itself.
  const CosObj descendant = elementOf(entryOf(font, "DescendantFonts"_name), 0);
  const CosObj descriptor = entryOf(isNull(descendant) ? font : descendant, "FontDescriptor"_name);
  const Box box = Matrix{0.001, 0, 0, 0.001, 0, 0}.map(
      Box(rectOf(entryOf(descriptor, "FontBBox"_name)).value_or(_t_QSFixedRect{})));
  GlyphReach reach;
  reach.box = reach.box.around(box);
  reach.advance = std::max(reach.advance, box.width());
  return reach;
}

}  // namespace host
