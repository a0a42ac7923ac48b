// What viewers write into a field when they draw it themselves, to be held against the words that its stored
// appearance draws.
#pragma once

#include <optional>

#include "plugin/foundation/text/text.h"
#include "plugin/modanalysis/objects/field.h"

namespace modanalysis {

// Nothing where they draw more than words, or differ.
std::optional<CQSText> expectedWordsOf(const Field& field);

}  // namespace modanalysis
