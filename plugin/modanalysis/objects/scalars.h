// When two scalars or two rectangles are the same.
#pragma once

#include <vector>

#include "plugin/foundation/cos/cos_object.h"
#include "plugin/foundation/text/text.h"

namespace modanalysis {

// Numbers by their value: 612 equals 612.0. Unless `isExact`, two reals may be 0.1 apart, as programs round
// them. Strings by all their bytes. False for containers.
bool CosScalarObjEqual(CosObj a, CosObj b, bool isExact = false);

// Two strings that say the same, though one may be in UTF-16 and the other in PDFDocEncoding.
bool isSameText(CosObj a, CosObj b);

// No edge is more than one unit away.
bool CompareRects(const _t_QSFixedRect& a, const _t_QSFixedRect& b);
// The same for arrays; false unless both are rectangles.
bool CompareRects(CosObj a, CosObj b);

// Four numbers and nothing else. Readers don't agree on what anything else means.
bool isRectangle(CosObj array);
// Neither wider nor higher than the other by more than a unit; false unless both are rectangles.
bool fitsInto(CosObj array, CosObj other);
// A rectangle without width or without height.
bool hasNoArea(CosObj array);
// Of an array; NaN for what is no number.
std::vector<double> numbersIn(CosObj array);

// What follows the last period of a field's full name.
CQSText GetUnqualifiedName(const CQSText& name);

// The /NM of an annotation; empty when that is no string. Raises for one longer than any program makes, as
// many annotations may share it.
CQSText GetNM(CosObj annotation);

}  // namespace modanalysis
