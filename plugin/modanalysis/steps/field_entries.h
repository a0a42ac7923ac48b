// The steps that hold fields and widgets to the keys that may differ, with all that stands above and below
// them. They record nothing.
#pragma once

#include "plugin/modanalysis/steps/analysis.h"

namespace modanalysis {

// Whether a widget shows where it showed when signed, on screen and paper. The kind says what became of its
// value.
bool areFlagsKept(ObjectKind kind, u32 now, u32 before);
bool isInPlace(Analysis& analysis, ObjectKind kind, CosObj now, CosObj before);

// Of a widget and its field, or of a field by itself: all but the value and the widget's appearance.
bool haveSameOtherEntries(Analysis& analysis, ObjectKind kind, CosObj now, CosObj before);

// For a signed field that holds other fields.
bool isSameHolder(Analysis& analysis, CosObj now, CosObj before);
// For a new one: it gives them a part of their name, and nothing else.
bool onlyHoldsFields(const Analysis& analysis, CosObj now);

// Whether the form had the widget below its field, but only now the widget says so itself.
bool gainsItsParent(CosObj now, CosObj before);

}  // namespace modanalysis
