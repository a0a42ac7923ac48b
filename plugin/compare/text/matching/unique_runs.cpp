#include "plugin/compare/text/matching/unique_runs.h"

#include <algorithm>

#include "plugin/compare/run/longest_chain.h"

namespace {

// Sorted by their hashes. Runs that share one by chance are only lost for the search.
std::vector<HashedRun> runsThatOccurOnce(WordSpan words) {
  const std::vector<HashedRun> all = hashedRuns(words);
  std::vector<HashedRun> once;
  for (size_t i = 0; i < all.size(); ++i) {
    const bool isRepeated =
        (i > 0 && all[i - 1].hash == all[i].hash) || (i + 1 < all.size() && all[i + 1].hash == all[i].hash);
    if (!isRepeated) once.push_back(all[i]);
  }
  return once;
}

// In the order of the first text.
std::vector<DiffPoint> commonRuns(WordSpan a, WordSpan b) {
  const std::vector<HashedRun> inB = runsThatOccurOnce(b);
  const auto wordsOf = [](WordSpan text, HashedRun run) {
    return text.subspan(static_cast<size_t>(run.start), kRunLength);
  };
  std::vector<DiffPoint> common;
  auto other = inB.begin();
  for (const HashedRun run : runsThatOccurOnce(a)) {
    while (other != inB.end() && other->hash < run.hash) ++other;
    if (other != inB.end() && std::ranges::equal(wordsOf(a, run), wordsOf(b, *other)))
      common.push_back({run.start, other->start});
  }
  std::ranges::sort(common, {}, &DiffPoint::a);
  return common;
}

}  // namespace

std::vector<HashedRun> hashedRuns(WordSpan words) {
  std::vector<HashedRun> runs;
  runs.reserve(words.size());
  for (size_t start = 0; start + kRunLength <= words.size(); ++start) {
    u64 hash = 0;
    for (const u32 word : words.subspan(start, kRunLength)) hash = (hash + word) * 0x9E3779B97F4A7C15;
    runs.push_back({hash, static_cast<i32>(start)});
  }
  std::ranges::sort(runs, {}, [](const HashedRun& run) { return std::pair(run.hash, run.start); });
  return runs;
}

std::vector<DiffPoint> uniqueRunsInOrder(WordSpan a, WordSpan b) {
  std::vector<DiffPoint> beginnings;
  DiffPoint last{-2, -2};
  for (const DiffPoint point : longestChain(commonRuns(a, b))) {
    if (point.a != last.a + 1 || point.b != last.b + 1) beginnings.push_back(point);
    last = point;
  }
  return beginnings;
}
