// Which pages of two documents look alike, and how the others face each other: changed, deleted or added.
#pragma once

#include <deque>
#include <map>
#include <set>
#include <span>

#include "plugin/compare/run/page_looks.h"

class CPagePairList {
 public:
  static constexpr i32 kNone = -1;
  // A deleted page has none in the second document, an added one none in the first.
  struct Pair {
    i32 a = kNone, b = kNone;
    auto operator<=>(const Pair&) const = default;
  };
  // Pages without a partner behind the same pair, or at the beginning. Those that face each other are one
  // too.
  struct Gap {
    i32 firstA = 0, firstB = 0;
    i32 countA = 0, countB = 0;
  };

  // First all pages of the second document, then those of the first, each in their order. Pages that look
  // alike are handed out in their order, each once.
  void AddPageOfB(const Look& look);
  void AddPageOfA(const Look& look);

  std::vector<Gap> GetGaps() const;
  // Two pages of gaps become a pair: they look alike after all, or are the same page, changed.
  void MatchPages(Pair pair);
  void FacePages(Pair pair);

  // What is left of each gap is paired in order.
  void FinishUpBuildPairs();

  // Without those that look alike.
  std::span<const Pair> GetUnmatchedPairs() const { return m_pairs; }
  i32 PagesAdded() const { return m_added; }
  i32 PagesDeleted() const { return m_deleted; }
  i32 PagesModified() const { return static_cast<i32>(m_pairs.size()) - m_added - m_deleted; }
  // Those whose partner lies before that of the page in front of them.
  i32 PagesRearranged() const { return m_rearranged; }

 private:
  std::map<Sha256, std::deque<i32>> m_unclaimed;
  std::vector<i32> m_partnersOfA, m_partnersOfB;
  std::set<i32> m_changed;  // pages of the first document that face their partner
  std::vector<Pair> m_pairs;
  i32 m_added = 0, m_deleted = 0, m_rearranged = 0;
};
