// Decides for each word of two texts whether it is matched, added or deleted.
//
// One search only finds what keeps its order. To find text that has moved, the long runs of each pass are
// taken out, and what is left is searched again. When that is too much for another pass, or the last one
// found none, all long runs that both still have are matched at once, wherever they stand. In the end the
// words that are left between unchanged blocks are compared in their places: a name, a heading or a date is
// too short to be looked for anywhere else.
#pragma once

#include "plugin/compare/text/matching/diagonal_matcher.h"
#include "plugin/compare/text/matching/diagonals.h"
#include "plugin/compare/text/matching/range_list.h"
#include "plugin/compare/text/matching/shared_runs.h"

// The words of a document's compared pages. Equal words have equal numbers, and so have equal styles.
struct NumberedWords {
  WordPages pages;
  std::vector<u32> texts;
  std::vector<u32> styles;  // empty unless fonts are compared
  // Of words that are broken at the end of a column or page, by their beginnings. They aren't matched: the
  // beginning has the number of the whole word.
  std::map<i32, i32> rests = {};
  std::optional<i32> restOf(i32 beginning) const {
    const auto found = rests.find(beginning);
    return found == rests.end() ? std::nullopt : std::optional(found->second);
  }
};

struct WordCounters {
  i32 added = 0, deleted = 0, matched = 0, differingInFont = 0;
  i32 blocks = 0;

  bool areAllSame() const { return added + deleted + differingInFont == 0 && blocks <= 1; }
};

class WordMatching {
 public:
  // What counts as unchanged between the blocks. With all runs, however short, a rewritten passage has many
  // small marks and no large one.
  enum class InGaps { kNotableRuns, kAllRuns };

  // Both texts must live as long.
  WordMatching(const NumberedWords& a, const NumberedWords& b, InGaps inGaps, SearchBound bound = {});

  bool isDone() const { return m_isDone; }
  // A short piece of the work. Answers how many words it has dealt with, each once in every pass.
  i32 FindMatchingBlockCallback();

  // Afterwards, when it is known where words stand. Like CVeraneFuzzyDiagMatcher::KeepInPlace, and only once.
  void KeepInPlace(std::span<const DiffPoint> mayHaveStayed, const std::function<bool(DiffPoint)>& isInPlace);
  // For those who can't show where text has moved: it was deleted in one place, and added in another.
  void GiveUpMovedText();

  const WordCounters& counters() const { return m_counters; }
  const CVeraneFuzzyDiagMatcher& text() const { return m_text; }
  // As they were found, without the rests of broken words.
  const CVeraneRangeList& deleted() const { return m_leftA; }
  const CVeraneRangeList& added() const { return m_leftB; }
  // The matched words whose styles differ.
  const CVeraneFuzzyDiagMatcher& fonts() const { return m_fonts; }

 private:
  // Positions in what is left of the texts.
  struct Part {
    DiffPoint from, to;
  };

  void FindMatchingBlockAfterDiffCallback(const MatchedRuns& runs);
  void matchMovedText();
  void HighLightFuzzyDiagonal(std::span<const MatchedRun> runs);
  void match(const MatchedRun& run);
  void countMatch(DiffPoint word);
  bool differInFont(DiffPoint word) const;
  void takeOutMatched();
  void findGaps();
  void matchInGap(MatchedRuns runs);
  void finish();
  void markDeleted(i32 a);
  void markAdded(i32 b);

  const NumberedWords &m_a, &m_b;
  SearchBound m_bound;
  CVeraneRangeList m_leftA, m_leftB;
  std::vector<CVeraneRangeList::Range> m_matchedA, m_matchedB;  // of that, and still to be taken out
  std::optional<EditSearch> m_search;                           // during a pass
  bool m_isFirstPass = true;
  const InGaps m_inGaps;
  std::vector<Part> m_gaps;  // between the unchanged blocks; the next one last
  bool m_isDone = false;
  CVeraneFuzzyDiagMatcher m_text, m_fonts;
  WordCounters m_counters;
};
