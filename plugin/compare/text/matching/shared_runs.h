// Text that two texts have in common, wherever it stands in them.
#pragma once

#include "plugin/compare/text/matching/diagonals.h"

// Runs of at least as many words as a diagonal has, none of which is in two of them. What both texts have
// only once is matched first, since what they repeat may belong to any of its copies.
std::vector<MatchedRun> sharedRuns(WordSpan a, WordSpan b);
