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
  auto one = inA.begin(), other = inB.begin();
  while (one != inA.end() && other != inB.end()) {
    if (one->hash != other->hash) {
      ++(one->hash < other->hash ? one : other);
      continue;
    }
    const auto isDifferent = [hash = one->hash](const HashedRun& run) { return run.hash != hash; };
    const auto endA = std::find_if(one, inA.end(), isDifferent),
               endB = std::find_if(other, inB.end(), isDifferent);
    const i64 copies = std::max(endA - one, endB - other);
    while (one != endA && other != endB) seeds.push_back({one++->start, other++->start, copies});
    one = endA;
    other = endB;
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
