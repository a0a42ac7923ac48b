// The step that compares a field, by one of its widgets or by itself, and tells filling in from all else.
#pragma once

#include "plugin/modanalysis/steps/analysis.h"

namespace modanalysis {

struct FieldDifference {
  bool isFilledIn = false;  // or signed, whether allowed or not
  bool isAllowed = false;   // also when there is none
};

// The last part of the field's name, also for a widget of a template that isn't in the form.
CQSText unqualifiedNameOf(CosObj widget);
bool isSignedField(CosObj field);
// Some readers run those of all that stands in /Kids, also of what is neither a field nor a signed widget,
// and so has no step of its own.
bool runsNewScripts(Analysis& analysis, CosObj field);

// Records nothing, so that several counterparts can be tried.
FieldDifference CompareTerminalFields(Analysis& analysis, CosObj now, CosObj before, bool compareRects);
// The same for a widget of a spawned page. It is a new object, and needn't have the entries of its original.
FieldDifference compareWithTemplate(Analysis& analysis, CosObj widget, CosObj original);
// Makes that difference the verdict on the field.
void recordField(Analysis& analysis, CosObj now, CosObj before, FieldDifference difference, i32 pageIndex);

// For a field or widget without a counterpart. Only an invisible signature may come so.
void recordNewField(Analysis& analysis, CosObj now, i32 pageIndex);
void recordDeletedField(Analysis& analysis, CosObj before, i32 pageIndex);

}  // namespace modanalysis
