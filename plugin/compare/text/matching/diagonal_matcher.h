// The markup lists of both documents, filled word by word while diagonals are found.
#pragma once

#include <functional>

#include "plugin/compare/text/matching/markup_list.h"
#include "plugin/compare/text/matching/unique_runs.h"

class CVeraneFuzzyDiagMatcher {
 public:
  // Both must live as long.
  CVeraneFuzzyDiagMatcher(const WordPages& a, const WordPages& b) : m_a(a), m_b(b) {}

  // What is matched from now on belongs to the next block.
  void BeginFuzzyDiagonal() { ++m_block; }
  // Words go by their running indexes.
  void AddMatchingWordPair(i32 a, i32 b);
  void AddDeletedWord(i32 a) { m_a.AddMarkUp(a, kAddedOrDeleted); }
  void AddAddedWord(i32 b) { m_b.AddMarkUp(b, kAddedOrDeleted); }
  // In the present block, without a partner.
  void AddDocAMarkup(i32 a) { m_a.AddMarkUp(a, m_block); }
  void AddDocBMarkup(i32 b) { m_b.AddMarkUp(b, m_block); }

  // Gathers what was matched into blocks that keep their order in both documents. The largest, of equal ones
  // the first, is the unchanged text; the others have moved, and get the numbers from 1 on.
  // What is matched from now on is unchanged text.
  void ConsolidateColors();
  // What seems to have moved is unchanged if all its words on a page are in their places, by the indexes of
  // each word and its partner, and still in order. The same goes for deleted and added words that may have
  // stayed: they count as matched while places are asked for. False when no text is left that has moved.
  bool KeepInPlace(std::span<const DiffPoint> mayHaveStayed, const std::function<bool(DiffPoint)>& isInPlace);
  // Answers the words that have moved, and forgets that they were matched.
  std::vector<DiffPoint> TakeOutMovedText();
  void LineUpMarkupWithPageBounds();

  const CVeraneMarkupList& listA() const { return m_a; }
  const CVeraneMarkupList& listB() const { return m_b; }

 private:
  void cutAtPageEnds();
  std::vector<DiffPoint> takeOut(bool (*isWanted)(i32 block));

  CVeraneMarkupList m_a, m_b;
  i32 m_block = 0;
  MarkupRange* m_lastMatch = nullptr;  // in the first list
};
