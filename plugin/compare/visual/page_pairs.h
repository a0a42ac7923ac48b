// Which pages of two documents look alike, and how the others face each other: changed, deleted or added.
#pragma once

#include <deque>
#include <map>
#include <span>

#include "plugin/compare/run/page_looks.h"

class CPagePairList {
 public:
  static constexpr i32 kNone = -1;
  // A deleted page has none in the second document, an added one none in the first.
  struct Pair {
    i32 a = kNone, b = kNone;
    bool operator==(const Pair&) const = default;
  };

  // First all pages of the second document, then those of the first, each in their order. Pages that look
  // alike are handed out in their order, each once.
  void AddPageOfB(const Look& look);
  void AddPageOfA(const Look& look);
  void FinishUpBuildPairs();

  // Without those that look alike.
  std::span<const Pair> GetUnmatchedPairs() const { return m_pairs; }
  // The page of the second document in front of which a deleted one would stand; its end for those behind
  // all.
  i32 PlaceOfDeleted(i32 a) const { return m_placesOfDeleted.at(a); }
  i32 PagesAdded() const { return m_added; }
  i32 PagesDeleted() const { return m_deleted; }
  i32 PagesModified() const { return static_cast<i32>(m_pairs.size()) - m_added - m_deleted; }
  // Those whose partner lies before that of the page in front of them.
  std::span<const Pair> GetRearrangedPairs() const { return m_rearranged; }
  i32 PagesRearranged() const { return static_cast<i32>(m_rearranged.size()); }

 private:
  std::map<Sha256, std::deque<i32>> m_unclaimed;
  std::vector<i32> m_partnersOfA, m_partnersOfB;
  std::vector<Pair> m_pairs, m_rearranged;
  std::map<i32, i32> m_placesOfDeleted;
  i32 m_added = 0, m_deleted = 0;
};
