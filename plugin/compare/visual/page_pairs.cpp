/*
 * Pairs the pages of two documents, first by equal looks, then by position. Each page of B puts
 * its number in a queue under its look, and each page of A takes the front one. The last step
 * walks through A and follows each match into B, to pair, delete or add what has no partner.
 */
#include "plugin/compare/visual/page_pairs.h"

void CPagePairList::AddPageOfB(const Look& look) {
  if (look) m_unclaimed[*look].push_back(static_cast<i32>(m_partnersOfB.size()));
  m_partnersOfB.push_back(kNone);
}

void CPagePairList::AddPageOfA(const Look& look) {
  const auto alike = look ? m_unclaimed.find(*look) : m_unclaimed.end();
  if (alike == m_unclaimed.end() || alike->second.empty()) return m_partnersOfA.push_back(kNone);
  const i32 partner = alike->second.front();
  alike->second.pop_front();
  m_partnersOfB[static_cast<size_t>(partner)] = static_cast<i32>(m_partnersOfA.size());
  m_partnersOfA.push_back(partner);
}

// Pages without a partner are paired with those behind the same matched page in the other document.
void CPagePairList::FinishUpBuildPairs() {
  m_unclaimed.clear();
  const auto isAlone = [](const std::vector<i32>& partners, i32 page) {
    return page < std::ssize(partners) && partners[static_cast<size_t>(page)] == kNone;
  };
  for (i32 a = 0, b = 0;; ++a) {
    while (isAlone(m_partnersOfA, a) && isAlone(m_partnersOfB, b)) m_pairs.push_back({a++, b++});
    for (; isAlone(m_partnersOfA, a); ++m_deleted) {
      m_placesOfDeleted[a] = b;
      m_pairs.push_back({a++, kNone});
    }
    for (; isAlone(m_partnersOfB, b); ++m_added) m_pairs.push_back({kNone, b++});
    if (a == std::ssize(m_partnersOfA)) return;
    const i32 partner = m_partnersOfA[static_cast<size_t>(a)];
    // With partners 1 and 0, b stands at 2 after the first page, beyond 0: the second counts as
    // rearranged.
    if (b > partner) m_rearranged.push_back({a, partner});
    b = partner + 1;
  }
}
