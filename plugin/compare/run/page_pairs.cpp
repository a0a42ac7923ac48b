#include "plugin/compare/run/page_pairs.h"

#include <algorithm>

namespace {

i32 countAlone(const std::vector<i32>& partners, i32 first) {
  const auto begin = partners.begin() + first;
  const auto end = std::find_if(begin, partners.end(), [](i32 page) { return page != CPagePairList::kNone; });
  return static_cast<i32>(end - begin);
}

}  // namespace

void CPagePairList::AddPageOfB(const Look& look) {
  if (look) m_unclaimed[*look].push_back(static_cast<i32>(m_partnersOfB.size()));
  m_partnersOfB.push_back(kNone);
}

void CPagePairList::AddPageOfA(const Look& look) {
  m_partnersOfA.push_back(kNone);
  const auto alike = look ? m_unclaimed.find(*look) : m_unclaimed.end();
  if (alike == m_unclaimed.end() || alike->second.empty()) return;
  MatchPages({static_cast<i32>(m_partnersOfA.size()) - 1, alike->second.front()});
  alike->second.pop_front();
}

void CPagePairList::MatchPages(Pair pair) {
  m_partnersOfA[static_cast<size_t>(pair.a)] = pair.b;
  m_partnersOfB[static_cast<size_t>(pair.b)] = pair.a;
}

void CPagePairList::FacePages(Pair pair) {
  MatchPages(pair);
  m_changed.insert(pair.a);
}

std::vector<CPagePairList::Gap> CPagePairList::GetGaps() const {
  std::vector<Gap> gaps;
  for (i32 a = 0, b = 0;; ++a) {
    const Gap gap{a, b, countAlone(m_partnersOfA, a), countAlone(m_partnersOfB, b)};
    if (gap.countA + gap.countB > 0) gaps.push_back(gap);
    a += gap.countA;
    if (a == std::ssize(m_partnersOfA)) return gaps;
    const i32 partner = m_partnersOfA[static_cast<size_t>(a)];
    if (m_changed.contains(a)) gaps.push_back({a, partner, 1, 1});
    b = partner + 1;
  }
}

void CPagePairList::FinishUpBuildPairs() {
  for (const Gap& gap : GetGaps()) {
    const i32 both = std::min(gap.countA, gap.countB);
    for (i32 i = 0; i < both; ++i) m_pairs.push_back({gap.firstA + i, gap.firstB + i});
    for (i32 i = both; i < gap.countA; ++i, ++m_deleted) m_pairs.push_back({gap.firstA + i, kNone});
    for (i32 i = both; i < gap.countB; ++i, ++m_added) m_pairs.push_back({kNone, gap.firstB + i});
  }
  i32 before = kNone;
  for (const i32 partner : m_partnersOfA) {
    if (partner == kNone) continue;
    if (partner < before) ++m_rearranged;
    before = partner;
  }
}
