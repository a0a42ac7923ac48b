// Runs of words that are equal in both texts, and diagonals: runs that are long and close enough together to
// count as one block of corresponding text.
#pragma once

#include "plugin/compare/text/matching/edit_search.h"

struct MatchedRun {
  i32 a = 0, b = 0, length = 0;

  i32 endA() const { return a + length; }
  i32 endB() const { return b + length; }
};
// Rising in both texts.
using MatchedRuns = std::vector<MatchedRun>;

// What the script leaves alone in texts of these lengths.
MatchedRuns FindDiagonalsUsingRangeList(const EditScript& script, i32 countA, i32 countB);

// The runs from `first` to `last`.
struct FuzzyDiag {
  FuzzyDiag(const MatchedRuns& runs, size_t seed);

  // Each takes the neighbouring run in if that makes the diagonal more exact: the first up to run `maxIndex`,
  // the second those behind run `minIndex`.
  bool ExtendForward(size_t maxIndex);
  bool ExtendBackward(size_t minIndex);
  bool isAcceptable() const;

  const MatchedRuns* runs;
  size_t first, last;
  i64 gaps = 0;  // words between the runs, in both texts
  i64 matched;
};

// In the order of the runs.
std::vector<FuzzyDiag> iFindAllFuzzyDiags(const MatchedRuns& runs);

// A more tolerant way, which takes in whatever leaves the diagonal acceptable. Empty when it stays too short.
std::optional<FuzzyDiag> constructFuzzyDiag(const MatchedRuns& runs, size_t seed);
