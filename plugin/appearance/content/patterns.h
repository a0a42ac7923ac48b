// Patterns to fill with, and their colour spaces. `resources` is any resource dictionary; what is made
// belongs to its document. Where there is nothing of a name, the answer is the null object.
#pragma once

#include <span>

#include "host/api/cos.h"

// --- tiling patterns without a colour of their own: "squiggly", "nehatch", "nwhatch", "vhatch", "hhatch" ---

// Puts the pattern of this name straight into the dictionary.
CosObj PatternNew(CosObj dict, Atom name);
// These three work on the /Pattern of the resources.
CosObj PatternGet(CosObj resources, Atom name);
CosObj PatternGetOrNew(CosObj resources, Atom name);
void PatternDelete(CosObj resources, Atom name);

// --- colour spaces, in the /ColorSpace of the resources ---

// The space of patterns that get their colour from the base space; it is called "Pattern+DeviceRGB" and so
// on.
CosObj SimplePatternColorSpaceNew(CosObj resources, Atom base);
CosObj SimplePatternColorSpaceGetOrNew(CosObj resources, Atom base);
CosObj ColorSpaceGet(CosObj resources, Atom name);
void ColorSpaceDelete(CosObj resources, Atom name);

// --- shading through the colours in turn, upwards from y = 0 to y = 1000 ---

// A pattern in the document of this object. Nothing keeps such patterns, so both make a new one.
CosObj SimpleAxialShadePatternNew(CosObj object, std::span<const _t_PDColorValueRec> colours);
inline CosObj SimpleAxialShadePatternGetOrNew(CosObj object, std::span<const _t_PDColorValueRec> colours) {
  return SimpleAxialShadePatternNew(object, colours);
}
CosObj SimpleAxialShadingNew(_t_CosDoc* doc, std::span<const _t_PDColorValueRec> colours);
// From the numbers 0 to 1 to the colours, in RGB.
CosObj RGBSampledFunctionNew(_t_CosDoc* doc, std::span<const _t_PDColorValueRec> colours);
