// The steps that hold fields and widgets to the keys that may differ, with all that stands above and below
// them. They record nothing.
#pragma once

#include "plugin/modanalysis/steps/analysis.h"

namespace modanalysis {

// Locking sets them, so they may come and go.
inline constexpr u32 kFieldReadOnly = 0x1, kWidgetReadOnlyOrLocked = 0x40 | 0x80;

// Of a widget and its field, or of a field by itself: all but the value and the widget's appearance. The kind
// says what became of the value.
bool haveSameOtherEntries(Analysis& analysis, ObjectKind kind, CosObj now, CosObj before);

// For a signed field that holds other fields.
bool isSameHolder(Analysis& analysis, CosObj now, CosObj before);
// For a new one: it gives them a part of their name, and nothing else.
bool onlyHoldsFields(const Analysis& analysis, CosObj now);

}  // namespace modanalysis
