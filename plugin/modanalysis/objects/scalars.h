// When two scalars or two rectangles are the same.
#pragma once

#include <vector>

#include "plugin/foundation/cos/cos_object.h"
#include "plugin/foundation/text/text.h"

namespace modanalysis {

// Beyond 32 bits, in the object itself. Each reader makes something else of an integer that large, and we
// can't tell it from a real.
bool holdsLargeNumber(CosObj object);

// What programs do to the numbers that they write again.
enum class Rounding : u8 { kNone, kToFloats, kToHundredths };
bool areSameNumbers(double a, double b, Rounding rounding);

// Numbers by their value: 612 equals 612.0. Strings by all their bytes. False for containers.
bool CosScalarObjEqual(CosObj a, CosObj b, Rounding rounding);

// Two strings that say the same, though one may be in UTF-16 and the other in PDFDocEncoding. Both stand
// behind references, or neither.
bool isSameText(CosObj a, CosObj b);

// Whether a text only has line feeds where it had other line ends. Some programs read them so in any string,
// as the standard has it, and write that.
bool hasOnlyNewLineEnds(CosObj now, CosObj before);

// Whether they have the same edges, whichever corners come first; false unless both are rectangles.
bool CompareRects(CosObj a, CosObj b, Rounding rounding);

// Four numbers and nothing else, not even references to them. Readers don't agree on what that means.
bool isRectangle(CosObj array);
// Neither wider nor higher than the other by more than a hundredth of that, or a unit; false unless both are
// rectangles.
bool fitsInto(CosObj array, CosObj other);
// Whether the corners of a rectangle stand in the usual order.
bool startsAtLowerLeft(CosObj rectangle);
// A rectangle without width or without height.
bool hasNoArea(CosObj array);
// Of an array; NaN for what is no number.
std::vector<double> numbersIn(CosObj array);

}  // namespace modanalysis
