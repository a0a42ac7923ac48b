// The step that pairs the fields of both documents, and judges those that the loop over the pages doesn't
// meet: fields without a widget on a page, and fields that hold other fields.
#pragma once

#include "plugin/modanalysis/steps/analysis.h"

namespace modanalysis {

// A field's counterpart is its own object in the signed revision, else a field of its name, and is used once.
void runFieldLoop(Analysis& analysis);

}  // namespace modanalysis
