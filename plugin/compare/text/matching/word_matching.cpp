#include "plugin/compare/text/matching/word_matching.h"

#include "plugin/compare/text/matching/page_starts.h"

namespace {

constexpr i32 minDocLength = 56;  // in shorter texts every match counts
constexpr i32 kMostPasses = 32;

CVeraneRangeList allButRests(const NumberedWords& words) {
  CVeraneRangeList left(words.texts);
  std::vector<CVeraneRangeList::Range> rests;
  for (const auto& [beginning, rest] : words.rests) rests.push_back({rest, 1, 0});
  std::ranges::sort(rests, {}, &CVeraneRangeList::Range::start);
  if (!rests.empty()) left.TakeOutRanges(rests);
  return left;
}

}  // namespace

WordMatching::WordMatching(const NumberedWords& a, const NumberedWords& b, Passes passes, SearchBound bound)
    : m_a(a),
      m_b(b),
      m_findsMovedText(passes == Passes::kUntilNothingIsFound),
      m_bound(bound),
      m_leftA(allButRests(a)),
      m_leftB(allButRests(b)),
      m_text(a.pages, b.pages),
      m_fonts(a.pages, b.pages) {
  m_fonts.BeginFuzzyDiagonal();
}

i32 WordMatching::FindMatchingBlockCallback() {
  if (!m_search) m_search.emplace(m_leftA.words(), m_leftB.words(), m_bound);
  if (!m_search->isDone()) return m_search->CompareCallback();
  MatchedRuns runs = FindDiagonalsUsingRangeList(m_search->script(), m_leftA.size(), m_leftB.size());
  m_search.reset();
  if (m_passes == 0) runs = withChangesFromPageStarts(runs, {m_leftA, m_a.pages}, {m_leftB, m_b.pages});
  FindMatchingBlockAfterDiffCallback(runs);
  return 0;
}

void WordMatching::FindMatchingBlockAfterDiffCallback(const MatchedRuns& runs) {
  const std::vector<FuzzyDiag> diagonals = iFindAllFuzzyDiags(runs);
  const bool areLong = m_a.pages.wordCount() >= minDocLength && m_b.pages.wordCount() >= minDocLength;
  if (m_findsMovedText && !diagonals.empty()) {
    takeOutDiagonals(runs, diagonals);
    if (++m_passes < kMostPasses) return;
    leaveUnmatched({}, end());
  } else if ((m_findsMovedText && areLong) || runs.empty()) {
    leaveUnmatched({}, end());
  } else {
    matchAsOneDiagonal(runs);
  }
  finish();
}

void WordMatching::takeOutDiagonals(const MatchedRuns& runs, const std::vector<FuzzyDiag>& diagonals) {
  std::vector<CVeraneRangeList::Range> inA, inB;
  for (const FuzzyDiag& diagonal : diagonals) {
    const MatchedRun &first = runs[diagonal.first], &last = runs[diagonal.last];
    HighLightFuzzyDiagonal({&first, &last + 1});
    inA.push_back({first.a, last.endA() - first.a, m_counters.blocks});
    inB.push_back({first.b, last.endB() - first.b, m_counters.blocks});
  }
  m_leftA.TakeOutRanges(inA);
  m_leftB.TakeOutRanges(inB);
}

void WordMatching::matchAsOneDiagonal(const MatchedRuns& runs) {
  leaveUnmatched({}, {runs.front().a, runs.front().b});
  HighLightFuzzyDiagonal(runs);
  leaveUnmatched({runs.back().endA(), runs.back().endB()}, end());
}

// Every diagonal is a block, the last one of a short text too: a few words that have moved are all it may
// hold.
void WordMatching::HighLightFuzzyDiagonal(std::span<const MatchedRun> runs) {
  if (m_findsMovedText) ++m_counters.blocks;
  m_text.BeginFuzzyDiagonal();
  DiffPoint reached{runs.front().a, runs.front().b};
  for (const MatchedRun& run : runs) {
    leaveUnmatched(reached, {run.a, run.b});
    for (i32 i = 0; i < run.length; ++i) {
      const i32 a = m_leftA.GetSandBoxIdx(run.a + i), b = m_leftB.GetSandBoxIdx(run.b + i);
      m_text.AddMatchingWordPair(a, b);
      if (m_a.styles.empty() || m_a.styles[static_cast<size_t>(a)] == m_b.styles[static_cast<size_t>(b)])
        continue;
      m_fonts.AddMatchingWordPair(a, b);
      ++m_counters.differingInFont;
    }
    m_counters.matched += run.length;
    reached = {run.endA(), run.endB()};
  }
}

void WordMatching::leaveUnmatched(DiffPoint from, DiffPoint to) {
  for (i32 a = from.a; a < to.a; ++a) {
    const i32 word = m_leftA.GetSandBoxIdx(a);
    m_text.AddDeletedWord(word);
    if (const std::optional<i32> rest = m_a.restOf(word)) m_text.AddDeletedWord(*rest);
  }
  for (i32 b = from.b; b < to.b; ++b) {
    const i32 word = m_leftB.GetSandBoxIdx(b);
    m_text.AddAddedWord(word);
    if (const std::optional<i32> rest = m_b.restOf(word)) m_text.AddAddedWord(*rest);
  }
  m_counters.deleted += to.a - from.a;
  m_counters.added += to.b - from.b;
}

void WordMatching::finish() {
  if (m_findsMovedText) m_text.ConsolidateColors();
  m_text.LineUpMarkupWithPageBounds();
  m_fonts.LineUpMarkupWithPageBounds();
  m_isDone = true;
}

void WordMatching::KeepInPlace(const std::function<bool(i32, i32)>& isInPlace) {
  const bool hasMovedText = m_text.KeepInPlace(isInPlace);
  if (!hasMovedText && m_counters.added + m_counters.deleted == 0) m_counters.blocks = 1;
  m_text.LineUpMarkupWithPageBounds();
}
