#include "plugin/compare/text/matching/shared_runs.h"

#include <algorithm>

namespace {

// The same few words in both texts.
struct Seed {
  i32 a, b;
  i64 copies;  // in the text that has more of them
};

std::vector<Seed> rarestSeedsFirst(WordSpan a, WordSpan b) {
  const std::vector<HashedRun> inA = hashedRuns(a), inB = hashedRuns(b);
  std::vector<Seed> seeds;
  for (auto first = inA.begin(); first != inA.end();) {
    const auto copiesA = std::ranges::equal_range(first, inA.end(), first->hash, {}, &HashedRun::hash);
    const auto copiesB = std::ranges::equal_range(inB, first->hash, {}, &HashedRun::hash);
    const i64 copies = std::max(std::ssize(copiesA), std::ssize(copiesB));
    for (auto one = copiesA.begin(), other = copiesB.begin(); one != copiesA.end() && other != copiesB.end();)
      seeds.push_back({one++->start, other++->start, copies});
    first = copiesA.end();
  }
  std::ranges::sort(seeds, {}, [](const Seed& seed) { return std::pair(seed.copies, seed.a); });
  return seeds;
}

}  // namespace

std::vector<MatchedRun> sharedRuns(WordSpan a, WordSpan b) {
  std::vector<bool> takenA(a.size()), takenB(b.size());
  const auto canMatch = [&](i32 atA, i32 atB) {
    const auto i = static_cast<size_t>(atA), j = static_cast<size_t>(atB);
    return i < a.size() && j < b.size() && !takenA[i] && !takenB[j] && a[i] == b[j];
  };
  std::vector<MatchedRun> runs;
  for (const Seed& seed : rarestSeedsFirst(a, b)) {
    MatchedRun run{seed.a, seed.b, 0};
    while (canMatch(run.endA(), run.endB())) ++run.length;
    if (run.length < kRunLength) continue;
    while (canMatch(run.a - 1, run.b - 1)) --run.a, --run.b, ++run.length;
    std::fill_n(takenA.begin() + run.a, run.length, true);
    std::fill_n(takenB.begin() + run.b, run.length, true);
    runs.push_back(run);
  }
  return runs;
}
