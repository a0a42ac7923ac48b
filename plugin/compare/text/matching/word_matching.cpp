#include "plugin/compare/text/matching/word_matching.h"

#include <utility>

#include "plugin/compare/text/matching/page_starts.h"

namespace {

constexpr i32 minDocLength = 56;  // in shorter texts every match counts
// Of words that are left for another pass. Passes find the best matches, but a list that was turned round
// needs one for each block.
constexpr i64 kMostPairsOfPass = 2'500'000;
// Of words in a gap. Two long passages are different texts, whatever short words they share, and would take
// as much time as a pass.
constexpr i64 kMostPairs = 1'000'000;
// So many words stay matched there beside any number that only one text has: a heading between two passages
// that were deleted.
constexpr i32 kFewestBesideOneText = 2;

CVeraneRangeList allButRests(const NumberedWords& words) {
  CVeraneRangeList left(words.texts);
  std::vector<CVeraneRangeList::Range> rests;
  for (const auto& [beginning, rest] : words.rests) rests.push_back({rest, 1, 0});
  std::ranges::sort(rests, {}, &CVeraneRangeList::Range::start);
  if (!rests.empty()) left.TakeOutRanges(rests);
  return left;
}

}  // namespace

WordMatching::WordMatching(const NumberedWords& a, const NumberedWords& b, InGaps inGaps, SearchBound bound)
    : m_a(a),
      m_b(b),
      m_bound(bound),
      m_leftA(allButRests(a)),
      m_leftB(allButRests(b)),
      m_inGaps(inGaps),
      m_text(a.pages, b.pages),
      m_fonts(a.pages, b.pages) {
  m_fonts.BeginFuzzyDiagonal();
}

i32 WordMatching::FindMatchingBlockCallback() {
  const auto [from, to] = m_gaps.empty() ? Part{{}, {m_leftA.size(), m_leftB.size()}} : m_gaps.back();
  if (!m_search) m_search.emplace(m_leftA.words(from.a, to.a), m_leftB.words(from.b, to.b), m_bound);
  if (!m_search->isDone()) return m_search->CompareCallback();
  MatchedRuns runs = FindDiagonalsUsingRangeList(m_search->script(), to.a - from.a, to.b - from.b);
  m_search.reset();
  if (std::exchange(m_isFirstPass, false))
    runs = withChangesFromPageStarts(runs, {m_leftA, m_a.pages}, {m_leftB, m_b.pages});
  if (m_gaps.empty())
    FindMatchingBlockAfterDiffCallback(runs);
  else
    matchInGap(runs);
  return 0;
}

void WordMatching::FindMatchingBlockAfterDiffCallback(const MatchedRuns& runs) {
  const std::vector<FuzzyDiag> diagonals = iFindAllFuzzyDiags(runs);
  const bool areLong = m_a.pages.wordCount() >= minDocLength && m_b.pages.wordCount() >= minDocLength;
  for (const FuzzyDiag& diagonal : diagonals)
    HighLightFuzzyDiagonal({&runs[diagonal.first], &runs[diagonal.last] + 1});
  if (diagonals.empty() && !areLong && !runs.empty()) HighLightFuzzyDiagonal(runs);
  takeOutMatched();
  if (!diagonals.empty() && (!areLong || i64{m_leftA.size()} * m_leftB.size() <= kMostPairsOfPass)) return;
  if (areLong) matchMovedText();
  findGaps();
  if (m_gaps.empty()) finish();
}

// In one go, however many blocks have moved. Where they are taken out, what stood around them may match, too.
void WordMatching::matchMovedText() {
  constexpr int kMostRounds = 8;  // nearly all texts need two
  for (int round = 0; round < kMostRounds; ++round) {
    const std::vector<MatchedRun> moved =
        sharedRuns(m_leftA.words(0, m_leftA.size()), m_leftB.words(0, m_leftB.size()));
    if (moved.empty()) return;
    for (const MatchedRun& run : moved) HighLightFuzzyDiagonal({&run, 1});
    takeOutMatched();
  }
}

// Every diagonal is a block, the last one of a short text too: a few words that have moved are all it may
// hold.
void WordMatching::HighLightFuzzyDiagonal(std::span<const MatchedRun> runs) {
  ++m_counters.blocks;
  m_text.BeginFuzzyDiagonal();
  for (const MatchedRun& run : runs) match(run);
}

void WordMatching::match(const MatchedRun& run) {
  for (i32 i = 0; i < run.length; ++i) {
    const i32 a = m_leftA.GetSandBoxIdx(run.a + i), b = m_leftB.GetSandBoxIdx(run.b + i);
    m_text.AddMatchingWordPair(a, b);
    countMatch({a, b});
  }
  m_matchedA.push_back({run.a, run.length, m_counters.blocks});
  m_matchedB.push_back({run.b, run.length, m_counters.blocks});
}

void WordMatching::countMatch(DiffPoint word) {
  ++m_counters.matched;
  if (!differInFont(word)) return;
  m_fonts.AddMatchingWordPair(word.a, word.b);
  ++m_counters.differingInFont;
}

bool WordMatching::differInFont(DiffPoint word) const {
  return !m_a.styles.empty() &&
         m_a.styles[static_cast<size_t>(word.a)] != m_b.styles[static_cast<size_t>(word.b)];
}

void WordMatching::takeOutMatched() {
  m_leftA.TakeOutRanges(m_matchedA);
  m_leftB.TakeOutRanges(m_matchedB);
  m_matchedA.clear();
  m_matchedB.clear();
}

// --- between the blocks ---

void WordMatching::findGaps() {
  m_text.ConsolidateColors();
  DiffPoint from;
  const auto addUpTo = [&](DiffPoint to) {
    const i64 pairs = i64{to.a - from.a} * (to.b - from.b);
    if (pairs > 0 && (m_inGaps == InGaps::kAllRuns || pairs <= kMostPairs)) m_gaps.push_back({from, to});
    from = to;
  };
  for (const auto& [start, range] : m_text.listA().ranges())
    if (range.block == kUnchangedText)
      addUpTo({m_leftA.positionOf(start), m_leftB.positionOf(range.partner->start)});
  addUpTo({m_leftA.size(), m_leftB.size()});
}

// A word or two amid much that has changed are easier to read when they are marked with it.
void WordMatching::matchInGap(MatchedRuns runs) {
  const auto [from, to] = m_gaps.back();
  m_gaps.pop_back();
  for (MatchedRun& run : runs) run = {from.a + run.a, from.b + run.b, run.length};
  runs.insert(runs.begin(), {from.a, from.b, 0});
  runs.push_back({to.a, to.b, 0});
  const auto changeBefore = [&runs](size_t i) {
    const i32 a = runs[i].a - runs[i - 1].endA(), b = runs[i].b - runs[i - 1].endB();
    return a > 0 && b > 0 ? std::max(a, b) : std::min(std::max(a, b), kFewestBesideOneText);
  };
  for (size_t i = 1; i + 1 < runs.size(); ++i)
    if (m_inGaps == InGaps::kAllRuns || runs[i].length >= std::min(changeBefore(i), changeBefore(i + 1)))
      match(runs[i]);
  if (m_gaps.empty()) finish();
}

// --- the end ---

void WordMatching::finish() {
  takeOutMatched();
  for (i32 i = 0; i < m_leftA.size(); ++i) markDeleted(m_leftA.GetSandBoxIdx(i));
  for (i32 i = 0; i < m_leftB.size(); ++i) markAdded(m_leftB.GetSandBoxIdx(i));
  m_text.LineUpMarkupWithPageBounds();
  m_fonts.LineUpMarkupWithPageBounds();
  m_isDone = true;
}

void WordMatching::markDeleted(i32 a) {
  m_text.AddDeletedWord(a);
  if (const std::optional<i32> rest = m_a.restOf(a)) m_text.AddDeletedWord(*rest);
  ++m_counters.deleted;
}

void WordMatching::markAdded(i32 b) {
  m_text.AddAddedWord(b);
  if (const std::optional<i32> rest = m_b.restOf(b)) m_text.AddAddedWord(*rest);
  ++m_counters.added;
}

void WordMatching::KeepInPlace(std::span<const DiffPoint> mayHaveStayed,
                               const std::function<bool(DiffPoint)>& isInPlace) {
  const bool hasMovedText = m_text.KeepInPlace(mayHaveStayed, isInPlace);
  for (const DiffPoint word : mayHaveStayed) {
    if (!m_text.listA().partnerOf(word.a)) continue;
    --m_counters.deleted;
    --m_counters.added;
    countMatch(word);
  }
  if (!hasMovedText && m_counters.added + m_counters.deleted == 0) m_counters.blocks = 1;
  m_text.LineUpMarkupWithPageBounds();
  m_fonts.LineUpMarkupWithPageBounds();
}

void WordMatching::GiveUpMovedText() {
  for (const DiffPoint word : m_text.TakeOutMovedText()) {
    markDeleted(word.a);
    markAdded(word.b);
    --m_counters.matched;
    m_counters.differingInFont -= differInFont(word);
  }
  m_text.LineUpMarkupWithPageBounds();
}
