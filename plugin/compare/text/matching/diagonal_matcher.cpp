#include "plugin/compare/text/matching/diagonal_matcher.h"

#include <ranges>

namespace {

// As many words as keep their order in both documents. The ranges come in the order of the first.
std::vector<MarkupRange*> largestChain(const std::vector<MarkupRange*>& ranges) {
  struct Link {
    MarkupRange* range;
    const Link* before;
    i32 words;  // of the chain up to here
  };
  std::vector<Link> links;
  links.reserve(ranges.size());
  std::map<i32, const Link*> ends;  // by their place in the second document; the farther, the more words
  for (MarkupRange* const range : ranges) {
    auto behind = ends.lower_bound(range->partner->start);
    const Link* const before = behind == ends.begin() ? nullptr : std::prev(behind)->second;
    const Link& link = links.emplace_back(range, before, range->length + (before ? before->words : 0));
    while (behind != ends.end() && behind->second->words < link.words) behind = ends.erase(behind);
    ends.emplace_hint(behind, range->partner->start, &link);
  }
  std::vector<MarkupRange*> chain;
  for (const Link* link = ends.empty() ? nullptr : ends.rbegin()->second; link; link = link->before)
    chain.push_back(link->range);
  return chain;
}

}  // namespace

void CVeraneFuzzyDiagMatcher::AddMatchingWordPair(i32 a, i32 b) {
  if (m_lastMatch && m_lastMatch->block == m_block && m_lastMatch->end() == a &&
      m_lastMatch->partner->end() == b) {
    ++m_lastMatch->length;
    ++m_lastMatch->partner->length;
    return;
  }
  m_lastMatch = &m_a.AddRange(a, m_block);
  m_lastMatch->partner = &m_b.AddRange(b, m_block);
  m_lastMatch->partner->partner = m_lastMatch;
}

void CVeraneFuzzyDiagMatcher::ConsolidateColors() {
  std::vector<MarkupRange*> moved;
  for (auto& [start, range] : m_a.ranges())
    if (range.partner) moved.push_back(&range);
  for (MarkupRange* const range : largestChain(moved)) range->block = kUnchangedText;
  std::erase_if(moved, [](const MarkupRange* range) { return range->block == kUnchangedText; });

  // In the order of the first document each range joins the earliest block that it continues in the second.
  // So the later a block begins, the earlier it ends there.
  std::vector<i32> lastInB;  // of each block
  for (MarkupRange* const range : moved) {
    auto block = std::ranges::upper_bound(lastInB, range->partner->start, std::greater());
    if (block == lastInB.end()) block = lastInB.emplace(block);
    *block = range->partner->start;
    range->block = static_cast<i32>(block - lastInB.begin()) + 1;
  }
  for (auto& [start, range] : m_a.ranges())
    if (range.partner) range.partner->block = range.block;
  m_block = kUnchangedText;
}

bool CVeraneFuzzyDiagMatcher::KeepInPlace(const std::function<bool(i32, i32)>& isInPlace) {
  bool hasMovedText = false;
  for (auto& [start, range] : m_a.ranges()) {
    if (range.block <= kAddedOrDeleted) continue;
    i32 kept = 0;
    while (kept < range.length && isInPlace(start + kept, range.partner->start + kept)) ++kept;
    if (kept == range.length)
      range.block = range.partner->block = kUnchangedText;
    else
      hasMovedText = true;
  }
  return hasMovedText;
}

std::vector<DiffPoint> CVeraneFuzzyDiagMatcher::TakeOutMovedText() {
  const auto hasMoved = [](const auto& item) { return item.second.block > kAddedOrDeleted; };
  std::vector<DiffPoint> words;
  for (const auto& [start, range] : m_a.ranges() | std::views::filter(hasMoved))
    for (i32 i = 0; i < range.length; ++i) words.push_back({start + i, range.partner->start + i});
  std::erase_if(m_a.ranges(), hasMoved);
  std::erase_if(m_b.ranges(), hasMoved);
  m_lastMatch = nullptr;
  return words;
}

void CVeraneFuzzyDiagMatcher::LineUpMarkupWithPageBounds() {
  m_a.LineUpWithPageBounds();
  m_b.LineUpWithPageBounds();
}
