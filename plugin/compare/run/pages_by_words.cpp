#include "plugin/compare/run/pages_by_words.h"

#include <limits>

namespace {

// So much of the longer page any two pages may have in common.
constexpr double kAnyTwoPages = 0.3;

// Sheets of one form have most words in common, whoever they are about. A page that hardly changed outweighs
// some that would face another's sheet for it.
i32 scoreOf(i32 shared, i32 longer) {
  constexpr double kHardlyChanged = 0.9;
  constexpr i32 kOthers = 4;
  return shared > kHardlyChanged * longer ? kOthers * shared : shared;
}

}  // namespace

void PagesByWords::AddPageOfA(i32 words, std::span<const i32> shared) {
  const auto longerOf = [&](size_t b) { return std::max(words, m_wordsOfB[b]); };
  i32 fewest = std::numeric_limits<i32>::max(), next = fewest;  // in which the two likest pages differ
  for (size_t b = 0; b < shared.size(); ++b) {
    const i32 differing = longerOf(b) - shared[b];
    next = std::min(next, std::max(fewest, differing));
    fewest = std::min(fewest, differing);
  }
  for (size_t b = 0; b < m_scores.size(); ++b) {
    const i32 longer = longerOf(b), differing = longer - shared[b];
    const bool areVersions = shared[b] > kAnyTwoPages * longer;
    m_scores[b] = areVersions ? scoreOf(shared[b], longer) : 0;
    if (areVersions && differing < next)
      m_candidates.push_back({{m_pagesOfA, static_cast<i32>(b)}, shared[b]});
  }
  m_alignment.AddPageOfA(m_scores);
  ++m_pagesOfA;
}

std::vector<PagesByWords::Pair> PagesByWords::GetPairs() const {
  std::vector<Pair> pairs = m_alignment.GetPairs();
  std::vector<bool> isPairedA(static_cast<size_t>(m_pagesOfA)), isPairedB(m_wordsOfB.size());
  const auto markPaired = [&](Pair pair) {
    isPairedA[static_cast<size_t>(pair.a)] = isPairedB[static_cast<size_t>(pair.b)] = true;
  };
  const auto isPaired = [&](const Candidate& candidate) {
    const auto [a, b] = candidate.pair;
    return isPairedA[static_cast<size_t>(a)] || isPairedB[static_cast<size_t>(b)];
  };
  std::ranges::for_each(pairs, markPaired);

  std::vector<Candidate> left;
  std::ranges::remove_copy_if(m_candidates, std::back_inserter(left), isPaired);
  std::ranges::stable_sort(left, std::greater(), &Candidate::shared);
  for (const Candidate& candidate : left) {
    if (isPaired(candidate)) continue;
    markPaired(candidate.pair);
    pairs.push_back(candidate.pair);
  }
  return pairs;
}
