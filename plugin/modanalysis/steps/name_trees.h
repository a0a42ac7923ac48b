// The steps that compare the catalog's name trees. They record the differences that they find.
#pragma once

#include "plugin/modanalysis/steps/analysis.h"

namespace modanalysis {

// Whether all trees are the same but /AP, where scripts keep their icons.
bool CompareNamesDicts(Analysis& analysis);
// Whether the document has the same scripts in the same tree: readers differ in what they find in one.
bool CompareNamedJS(Analysis& analysis);
// Records each file that was attached, replaced or removed.
void CompareFileAttachments(Analysis& analysis);

}  // namespace modanalysis
