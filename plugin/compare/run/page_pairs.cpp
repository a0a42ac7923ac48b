#include "plugin/compare/run/page_pairs.h"

#include <algorithm>
#include <limits>

void CPagePairList::Pages::add(const Look& look) {
  if (look) byLook[*look].push_back(count());
  looks.push_back(look);
  partners.push_back(kNone);
}

i32 CPagePairList::Pages::endOfPlace(i32 first) const {
  while (first < count() && partnerOf(first) == kNone) ++first;
  return first;
}

std::vector<CPagePairList::ChangedPages> CPagePairList::GetChangedPages() const {
  const auto changed = [](const Pages& pages, i32 first, i32 end, const Pages& others) {
    std::vector<i32> found;
    for (i32 page = first; page < end; ++page)
      if (!others.has(pages.looks[static_cast<size_t>(page)])) found.push_back(page);
    return found;
  };
  std::vector<ChangedPages> all;
  for (const auto [firstA, endA, firstB, endB] : places())
    all.push_back({changed(m_a, firstA, endA, m_b), changed(m_b, firstB, endB, m_a)});
  return all;
}

void CPagePairList::MatchPages(Pair pair) {
  m_a.partners[static_cast<size_t>(pair.a)] = pair.b;
  m_b.partners[static_cast<size_t>(pair.b)] = pair.a;
}

void CPagePairList::FacePages(Pair pair) {
  MatchPages(pair);
  m_facing.insert(pair.a);
}

void CPagePairList::FinishUpBuildPairs() {
  for (const Place& place : places()) matchAlikeIn(place);
  matchAlikeAnywhere(std::numeric_limits<size_t>::max());
  for (auto [a, endA, b, endB] : places()) {
    while (a < endA && b < endB) m_pairs.push_back({a++, b++});
    for (; a < endA; ++m_deleted) {
      m_placesOfDeleted[a] = b;
      m_pairs.push_back({a++, kNone});
    }
    for (; b < endB; ++m_added) m_pairs.push_back({kNone, b++});
  }
  for (i32 a = 0, before = kNone; a < m_a.count(); ++a) {
    const i32 b = m_a.partnerOf(a);
    if (b == kNone) continue;
    if (b < before) m_rearranged.push_back({a, b});
    before = b;
  }
}

std::vector<CPagePairList::Place> CPagePairList::places() const {
  std::vector<Place> places;
  for (i32 a = 0, b = 0;; ++a) {
    places.push_back({a, m_a.endOfPlace(a), b, m_b.endOfPlace(b)});
    a = places.back().endA;
    if (a == m_a.count()) return places;
    b = m_a.partnerOf(a);
    if (m_facing.contains(a)) places.push_back({a, a + 1, b, b + 1});
    ++b;
  }
}

void CPagePairList::matchAlikeIn(Place place) {
  for (i32 a = place.firstA; a < place.endA; ++a) {
    const Look& look = m_a.looks[static_cast<size_t>(a)];
    if (!m_b.has(look)) continue;
    const std::vector<i32>& alike = m_b.byLook.at(*look);
    const auto next = std::ranges::lower_bound(alike, place.firstB);
    if (next == alike.end() || *next >= place.endB) continue;
    MatchPages({a, *next});
    place.firstB = *next + 1;
  }
}

void CPagePairList::matchAlikeAnywhere(size_t most) {
  const auto isPaired = [](const Pages& pages) {
    return [&pages](i32 page) { return pages.partnerOf(page) != kNone; };
  };
  for (const auto& [look, pages] : m_a.byLook) {
    if (!m_b.has(look) || std::max(pages.size(), m_b.byLook.at(look).size()) > most) continue;
    auto b = m_b.byLook.at(look).begin();
    const auto end = m_b.byLook.at(look).end();
    for (const i32 a : pages) {
      if (m_a.partnerOf(a) != kNone) continue;
      b = std::find_if_not(b, end, isPaired(m_b));
      if (b == end) break;
      MatchPages({a, *b});
    }
  }
}
