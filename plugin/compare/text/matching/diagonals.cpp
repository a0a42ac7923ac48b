#include "plugin/compare/text/matching/diagonals.h"

#include <algorithm>

namespace {

constexpr double fuzzyness = 0.072;  // gaps for each matched word
constexpr i32 minDiagLen = 8;

double ratio(i64 gaps, i64 matched) { return static_cast<double>(gaps) / static_cast<double>(matched); }

// Takes in the run next to either end, if the diagonal then stays below this ratio.
bool takeIn(FuzzyDiag& diagonal, size_t index, double limit) {
  const MatchedRuns& runs = *diagonal.runs;
  const size_t later = index > diagonal.last ? index : index + 1;
  const i32 gap = runs[later].a - runs[later - 1].endA() + runs[later].b - runs[later - 1].endB();
  const i32 length = runs[index].length;
  if (ratio(diagonal.gaps + gap, diagonal.matched + length) >= limit || length < gap) return false;
  diagonal.first = std::min(diagonal.first, index);
  diagonal.last = std::max(diagonal.last, index);
  diagonal.gaps += gap;
  diagonal.matched += length;
  return true;
}

double limitToImprove(const FuzzyDiag& diagonal) {
  return std::min(fuzzyness, ratio(diagonal.gaps, diagonal.matched));
}

}  // namespace

MatchedRuns FindDiagonalsUsingRangeList(const EditScript& script, i32 countA, i32 countB) {
  MatchedRuns runs;
  auto deleted = script.deleted.begin(), inserted = script.inserted.begin();
  for (i32 a = 0, b = 0;;) {
    for (; deleted != script.deleted.end() && *deleted == a; ++deleted) ++a;
    for (; inserted != script.inserted.end() && *inserted == b; ++inserted) ++b;
    const i32 length = std::min((deleted != script.deleted.end() ? *deleted : countA) - a,
                                (inserted != script.inserted.end() ? *inserted : countB) - b);
    if (length == 0) return runs;
    runs.push_back({a, b, length});
    a += length;
    b += length;
  }
}

FuzzyDiag::FuzzyDiag(const MatchedRuns& runs, size_t seed)
    : runs(&runs), first(seed), last(seed), matched(runs[seed].length) {}

bool FuzzyDiag::ExtendForward(size_t maxIndex) {
  return last < std::min(runs->size() - 1, maxIndex) && takeIn(*this, last + 1, limitToImprove(*this));
}

bool FuzzyDiag::ExtendBackward(size_t minIndex) {
  return first > minIndex + 1 && takeIn(*this, first - 1, limitToImprove(*this));
}

bool FuzzyDiag::isAcceptable() const { return matched >= minDiagLen && ratio(gaps, matched) < fuzzyness; }

// Only a long run begins one, so none lies before the first that is found.
std::vector<FuzzyDiag> iFindAllFuzzyDiags(const MatchedRuns& runs) {
  std::vector<FuzzyDiag> diagonals;
  for (size_t seed = 0; seed < runs.size(); ++seed) {
    if (runs[seed].length < minDiagLen) continue;
    FuzzyDiag diagonal(runs, seed);
    const size_t taken = diagonals.empty() ? 0 : diagonals.back().last;
    while (diagonal.ExtendForward(runs.size() - 1) || diagonal.ExtendBackward(taken)) continue;
    if (!diagonal.isAcceptable()) continue;
    diagonals.push_back(diagonal);
    seed = diagonal.last;
  }
  return diagonals;
}

std::optional<FuzzyDiag> constructFuzzyDiag(const MatchedRuns& runs, size_t seed) {
  constexpr i32 kMostRejections = 3;
  FuzzyDiag diagonal(runs, seed);
  bool forward = true;
  for (i32 rejections = 0; rejections < kMostRejections; forward = !forward) {
    const bool grew = forward
                          ? diagonal.last + 1 < runs.size() && takeIn(diagonal, diagonal.last + 1, fuzzyness)
                          : diagonal.first > 0 && takeIn(diagonal, diagonal.first - 1, fuzzyness);
    rejections = grew ? 0 : rejections + 1;
  }
  if (diagonal.matched < minDiagLen) return {};
  return diagonal;
}
