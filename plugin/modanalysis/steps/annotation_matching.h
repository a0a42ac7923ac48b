// The steps that find the counterpart of each annotation and widget of a page, and record what they find.
#pragma once

#include "plugin/modanalysis/steps/analysis.h"

namespace modanalysis {

struct NumberedPage {
  CosObj dict;  // null: the other side has no such page
  i32 index = -1;
};

// Widgets by the names of their fields, other annotations by identity; direct ones by their order.
void matchAnnotations(Analysis& analysis, NumberedPage now, NumberedPage before);
// By what they hold. What the template has and the page lacks is no change. The template may be null.
void matchAnnotationsWithTemplate(Analysis& analysis, NumberedPage spawned, CosObj templatePage);
// What came with a new page. A copied or replaced one also shows what was there before.
void recordNewAnnotations(Analysis& analysis, NumberedPage page);

}  // namespace modanalysis
