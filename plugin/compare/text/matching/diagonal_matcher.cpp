#include "plugin/compare/text/matching/diagonal_matcher.h"

void CVeraneFuzzyDiagMatcher::AddMatchingWordPair(i32 a, i32 b) {
  if (m_lastMatch && m_lastMatch->colour == m_colour && m_lastMatch->end() == a &&
      m_lastMatch->partner->end() == b) {
    ++m_lastMatch->length;
    ++m_lastMatch->partner->length;
    return;
  }
  m_lastMatch = &m_a.AddRange(a, m_colour);
  m_lastMatch->partner = &m_b.AddRange(b, m_colour);
  m_lastMatch->partner->partner = m_lastMatch;
}

// In the order of the first document each range joins the earliest block that it continues in the second. So
// the later a block begins, the earlier it ends there.
void CVeraneFuzzyDiagMatcher::ConsolidateColors() {
  struct Block {
    i32 lastInB = 0;
    i32 words = 0;
  };
  std::vector<Block> blocks;
  for (auto& [start, range] : m_a.ranges()) {
    if (!range.partner) continue;
    auto block = std::ranges::upper_bound(blocks, range.partner->start, std::greater(), &Block::lastInB);
    if (block == blocks.end()) block = blocks.emplace(block);
    *block = {range.partner->start, block->words + range.length};
    range.colour = static_cast<i32>(block - blocks.begin()) + 1;
  }
  const auto largest = std::ranges::max_element(blocks, {}, &Block::words) - blocks.begin() + 1;
  for (auto& [start, range] : m_a.ranges()) {
    if (!range.partner) continue;
    if (range.colour == largest) range.colour = kUnchangedText;
    if (range.colour > largest) --range.colour;
    range.partner->colour = range.colour;
  }
}

void CVeraneFuzzyDiagMatcher::LineUpMarkupWithPageBounds() {
  m_a.LineUpWithPageBounds();
  m_b.LineUpWithPageBounds();
}
