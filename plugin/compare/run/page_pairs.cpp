#include "plugin/compare/run/page_pairs.h"

#include <limits>

#include "plugin/compare/run/longest_chain.h"
#include "plugin/compare/run/page_alignment.h"

namespace {

template <class Items>
auto& at(Items& items, i32 index) {
  return items[static_cast<size_t>(index)];
}

}  // namespace

void CPagePairList::MatchUniquePages() { matchAlikeAnywhere(1); }

std::vector<CPagePairList::Group> CPagePairList::GetChangedPages() const {
  const std::map<Sha256, Group> byLook = pagesByLook();
  std::vector<Group> changed = places();
  for (Group& place : changed) {
    const auto looksLikeOther = [&](const Pages& pages, std::vector<i32> Group::*others) {
      return [&, others](i32 page) {
        const Look& look = at(pages, page).look;
        return look && !(byLook.at(*look).*others).empty();
      };
    };
    std::erase_if(place.a, looksLikeOther(m_a, &Group::b));
    std::erase_if(place.b, looksLikeOther(m_b, &Group::a));
  }
  return changed;
}

void CPagePairList::MatchPages(Pair pair) { pairUp(pair, false); }

void CPagePairList::FacePages(Pair pair) {
  if (at(m_a, pair.a).partner == kNone && at(m_b, pair.b).partner == kNone) pairUp(pair, true);
}

void CPagePairList::KnowPageOfBByText(i32 page, const Look& text) { at(m_b, page) = {text, kNone, true}; }
void CPagePairList::KnowPageOfAByText(i32 page, const Look& text) { at(m_a, page) = {text, kNone, true}; }

void CPagePairList::FinishUpBuildPairs() {
  const auto isInBoth = [](const auto& pages) { return !pages.second.a.empty() && !pages.second.b.empty(); };
  if (std::ranges::any_of(pagesByLook(), isInBoth)) {
    for (const Group& place : places()) matchAlikeIn(place);
    matchAlikeAnywhere(std::numeric_limits<size_t>::max());
  }
  for (const auto& [pagesA, pagesB] : places())
    for (size_t i = 0; i < std::min(pagesA.size(), pagesB.size()); ++i) FacePages({pagesA[i], pagesB[i]});

  i32 nextB = 0;
  const auto listAddedBefore = [&](i32 end) {
    for (; nextB < end; ++nextB) {
      if (at(m_b, nextB).partner != kNone) continue;
      m_pairs.push_back({kNone, nextB});
      ++m_added;
    }
  };
  const std::vector<Pair> inOrder = pairsInOrder();
  auto next = inOrder.begin();
  for (i32 a = 0; a < std::ssize(m_a); ++a) {
    const Pair pair{a, at(m_a, a).partner};
    if (pair.b == kNone) {
      m_placesOfDeleted[a] = nextB;
    } else if (next != inOrder.end() && *next == pair) {
      listAddedBefore(pair.b);
      nextB = pair.b + 1;
      ++next;
    } else {
      m_rearranged.push_back(pair);
    }
    if (pair.b == kNone || at(m_a, a).mayDiffer) m_pairs.push_back(pair);
  }
  listAddedBefore(static_cast<i32>(m_b.size()));
}

std::vector<CPagePairList::Pair> CPagePairList::pairsInOrder() const {
  std::vector<Pair> pairs;
  for (i32 a = 0; a < std::ssize(m_a); ++a)
    if (const i32 b = at(m_a, a).partner; b != kNone) pairs.push_back({a, b});
  return longestChain(pairs);
}

std::vector<CPagePairList::Group> CPagePairList::places() const {
  const auto withoutPartner = [](const Pages& pages, i32 first, i32 end) {
    std::vector<i32> found;
    for (i32 page = first; page < end; ++page)
      if (at(pages, page).partner == kNone) found.push_back(page);
    return found;
  };
  std::vector<Pair> ends = pairsInOrder();
  ends.push_back({static_cast<i32>(m_a.size()), static_cast<i32>(m_b.size())});
  std::vector<Group> places;
  Pair before;
  for (const Pair end : ends) {
    places.push_back({withoutPartner(m_a, before.a + 1, end.a), withoutPartner(m_b, before.b + 1, end.b)});
    before = end;
  }
  return places;
}

std::map<Sha256, CPagePairList::Group> CPagePairList::pagesByLook() const {
  std::map<Sha256, Group> byLook;
  const auto collect = [&byLook](const Pages& pages, std::vector<i32> Group::*side) {
    for (i32 page = 0; page < std::ssize(pages); ++page)
      if (const auto& [look, partner, _] = at(pages, page); look && partner == kNone)
        (byLook[*look].*side).push_back(page);
  };
  collect(m_a, &Group::a);
  collect(m_b, &Group::b);
  return byLook;
}

void CPagePairList::matchAlikeAnywhere(size_t most) {
  for (const auto& [look, pages] : pagesByLook()) {
    if (std::max(pages.a.size(), pages.b.size()) > most) continue;
    for (size_t i = 0; i < std::min(pages.a.size(), pages.b.size()); ++i)
      pairUp({pages.a[i], pages.b[i]}, at(m_a, pages.a[i]).mayDiffer);
  }
}

// One changed page among equal ones has to be left opposite the one that it was.
void CPagePairList::matchAlikeIn(const Group& place) {
  constexpr i32 kAlike = 1 << 20, kOthers = 1;
  PageAlignment alignment(place.b.size());
  std::vector<i32> scores(place.b.size());
  for (const i32 a : place.a) {
    std::ranges::transform(place.b, scores.begin(), [&](i32 b) {
      return areAlike(at(m_a, a).look, at(m_b, b).look) ? kAlike : kOthers;
    });
    if (!alignment.AddPageOfA(scores)) break;
  }
  for (const auto [indexA, indexB] : alignment.GetPairs()) {
    const i32 a = at(place.a, indexA), b = at(place.b, indexB);
    if (areAlike(at(m_a, a).look, at(m_b, b).look)) pairUp({a, b}, at(m_a, a).mayDiffer);
  }
}

void CPagePairList::pairUp(Pair pair, bool mayDiffer) {
  at(m_a, pair.a).partner = pair.b;
  at(m_a, pair.a).mayDiffer = mayDiffer;
  at(m_b, pair.b).partner = pair.a;
}
