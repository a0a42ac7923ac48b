// The step that compares the tagged structure, which screen readers speak. Programs add to it the fields and
// comments that they add to pages.
#pragma once

#include "plugin/modanalysis/steps/analysis.h"

namespace modanalysis {

// Whether the elements that were there are as they were, and the new ones say nothing by themselves, but for
// the descriptions of comments that may come. It records a difference.
bool CompareStructure(Analysis& analysis);

}  // namespace modanalysis
