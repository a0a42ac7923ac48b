// The step that pairs the pages of both documents, and has them compared with all that is on them.
#pragma once

#include "plugin/modanalysis/steps/analysis.h"

namespace modanalysis {

// A page's counterpart is a page of the signed revision with its number, and is used once. Under a lock only
// the widgets are judged.
void runPageLoop(Analysis& analysis);

}  // namespace modanalysis
