// Which pages of two documents look alike, and how the others face each other: changed, deleted or added.
#pragma once

#include <map>
#include <span>
#include <vector>

#include "plugin/compare/run/page_looks.h"

class CPagePairList {
 public:
  static constexpr i32 kNone = -1;
  // A deleted page has none in the second document, an added one none in the first.
  struct Pair {
    i32 a = kNone, b = kNone;
    auto operator<=>(const Pair&) const = default;
  };
  // Pages that have no partner yet.
  struct Group {
    std::vector<i32> a, b;
  };

  void AddPageOfB(const Look& look) { m_b.push_back({look}); }
  void AddPageOfA(const Look& look) { m_a.push_back({look}); }

  // The next ones are for whoever knows more than looks, once all pages are there.

  // Pages whose look occurs once in each document are pairs from now on.
  void MatchUniquePages();
  // Pages that look like none in the other document, by the places between the pairs that are in order.
  std::vector<Group> GetChangedPages() const;
  // Two changed pages become a pair: they look alike after all, or may differ. The latter has no effect when
  // one of them is in a pair already.
  void MatchPages(Pair pair);
  void FacePages(Pair pair);
  // Changed pages can be known by their texts instead. Those with the same text may still differ.
  void KnowPageOfBByText(i32 page, const Look& text);
  void KnowPageOfAByText(i32 page, const Look& text);

  // As many pages that look alike as there are become pairs, those in order first. What is left of each place
  // is paired in order.
  void FinishUpBuildPairs();

  // Without those that surely look alike.
  std::span<const Pair> GetUnmatchedPairs() const { return m_pairs; }
  // The page of the second document in front of which a deleted one would stand; its end for those behind
  // all.
  i32 PlaceOfDeleted(i32 a) const { return m_placesOfDeleted.at(a); }
  i32 PagesAdded() const { return m_added; }
  i32 PagesDeleted() const { return static_cast<i32>(m_placesOfDeleted.size()); }
  i32 PagesModified() const { return static_cast<i32>(m_pairs.size()) - PagesAdded() - PagesDeleted(); }
  // All but the most that are in order.
  std::span<const Pair> GetRearrangedPairs() const { return m_rearranged; }
  i32 PagesRearranged() const { return static_cast<i32>(m_rearranged.size()); }

 private:
  struct Page {
    Look look;
    i32 partner = kNone;
    bool mayDiffer = false;  // from its partner
  };
  using Pages = std::vector<Page>;

  std::vector<Pair> pairsInOrder() const;
  std::vector<Group> places() const;
  std::map<Sha256, Group> pagesByLook() const;
  void matchAlikeIn(const Group& place);
  // Pages whose look occurs at most so often.
  void matchAlikeAnywhere(size_t most);
  void pairUp(Pair pair, bool mayDiffer);

  Pages m_a, m_b;
  std::vector<Pair> m_pairs, m_rearranged;
  std::map<i32, i32> m_placesOfDeleted;
  i32 m_added = 0;
};
