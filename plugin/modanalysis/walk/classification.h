// The last step: finds each added, changed and deleted object that no comparison has settled, and judges it
// by where it stands.
#pragma once

#include "plugin/modanalysis/steps/analysis.h"

namespace modanalysis {

// Leaves in the pending objects what it can't judge by its way. Raises kErrNotAvailable when the host has no
// walker.
void AnalyzeInterestingObjectsTypes(Analysis& analysis);

}  // namespace modanalysis
