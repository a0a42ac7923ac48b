// Which pages of two documents look alike, and how the others face each other: changed, deleted or added.
#pragma once

#include <map>
#include <set>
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
  // Those of one place that look like none in the other document.
  struct ChangedPages {
    std::vector<i32> a, b;
  };

  void AddPageOfB(const Look& look) { m_b.add(look); }
  void AddPageOfA(const Look& look) { m_a.add(look); }

  // The next three are for whoever knows more than looks, once all pages are there.

  // Pages whose look occurs once in each document are pairs from now on, and divide the others into places.
  void MatchUniquePages() { matchAlikeAnywhere(1); }
  std::vector<ChangedPages> GetChangedPages() const;
  // Two changed pages become a pair: they look alike after all, or are the same page in two versions.
  void MatchPages(Pair pair);
  void FacePages(Pair pair);

  // Pages that look alike are handed out in their order, each once, and best in the same place. What is left
  // of each place is paired in order.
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
  struct Pages {
    void add(const Look& look);
    i32 count() const { return static_cast<i32>(looks.size()); }
    i32 partnerOf(i32 page) const { return partners[static_cast<size_t>(page)]; }
    bool has(const Look& look) const { return look && byLook.contains(*look); }
    i32 endOfPlace(i32 first) const;

    std::vector<Look> looks;
    std::map<Sha256, std::vector<i32>> byLook;
    std::vector<i32> partners;
  };
  // Pages without a partner behind the same pair, or at the beginning. Those that face each other are one
  // too.
  struct Place {
    i32 firstA = 0, endA = 0, firstB = 0, endB = 0;
  };

  std::vector<Place> places() const;
  void matchAlikeIn(Place place);
  // Pages whose look occurs at most so often.
  void matchAlikeAnywhere(size_t most);

  Pages m_a, m_b;
  std::set<i32> m_facing;  // pages of the first document that are paired but don't look alike
  std::vector<Pair> m_pairs, m_rearranged;
  std::map<i32, i32> m_placesOfDeleted;
  i32 m_added = 0, m_deleted = 0;
};
