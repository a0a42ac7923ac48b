#include "plugin/compare/text/text_flow.h"

namespace {

using Words = std::vector<DiffPoint>;

// From the first one that stands before the word in one document and behind it in the other, to the last.
std::pair<Words::const_iterator, Words::const_iterator> jumpedOver(const Words& words, DiffPoint word) {
  return std::minmax({std::ranges::lower_bound(words, word.a, {}, &DiffPoint::a),
                      std::ranges::lower_bound(words, word.b, {}, &DiffPoint::b)});
}

bool isChangedBehind(const CVeraneMarkupList& list, i32 word) {
  const auto next = list.ranges().find(word + 1);
  return next != list.ranges().end() && next->second.block == kAddedOrDeleted;
}

}  // namespace

TextFlow::TextFlow(const ComparedWords& a, const ComparedWords& b, const CVeraneFuzzyDiagMatcher& matched,
                   std::span<const CPagePairList::Pair> facing)
    : m_a(a), m_b(b), m_matched(matched) {
  for (const auto [pageA, pageB] : facing) m_facing[pageA] = pageB;
  for (const auto& [start, range] : matched.listA().ranges())
    for (i32 i = 0; range.block == kUnchangedText && i < range.length; ++i)
      m_unchanged.push_back({start + i, range.partner->start + i});
  std::ranges::copy_if(m_unchanged, std::back_inserter(m_staying),
                       [this](DiffPoint word) { return isOnFacingPage(word); });
}

bool TextFlow::leavesInPlace(DiffPoint word) const {
  const auto [first, end] = jumpedOver(m_staying, word);
  const auto flowed = jumpedOver(m_unchanged, word).first;
  return isOnFacingPage(word) && isNear(word, &_t_QSFixedPoint::v) && first == end &&
         flowed != m_unchanged.begin() && letsTextFlowOn(*std::prev(flowed));
}

bool TextFlow::isOnFacingPage(DiffPoint word) const {
  return m_facing.at(m_a.pages().GetPageAndWordNum(word.a).page) ==
         m_b.pages().GetPageAndWordNum(word.b).page;
}

bool TextFlow::isNear(DiffPoint word, QSFixed _t_QSFixedPoint::*side) const {
  constexpr i64 kNear = 2 * kFixedOne;
  const FixedQuadVector a = m_a.GetWordQuads(word.a), b = m_b.GetWordQuads(word.b);
  return !a.empty() && !b.empty() && std::abs(i64{a[0].bl.*side} - b[0].bl.*side) <= kNear;
}

// Behind an unchanged word in the same place nothing flows on to another page: somebody moved it.
bool TextFlow::letsTextFlowOn(DiffPoint word) const {
  return !isOnFacingPage(word) || !isNear(word, &_t_QSFixedPoint::v) || !isNear(word, &_t_QSFixedPoint::h) ||
         isChangedBehind(m_matched.listA(), word.a) || isChangedBehind(m_matched.listB(), word.b);
}
