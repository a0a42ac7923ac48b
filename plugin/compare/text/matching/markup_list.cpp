#include "plugin/compare/text/matching/markup_list.h"

void CVeraneMarkupList::AddMarkUp(i32 word, i32 block) {
  const auto joins = [block](const MarkupRange& range) { return range.block == block && !range.partner; };
  const auto behind = m_ranges.lower_bound(word);
  MarkupRange* const before = behind == m_ranges.begin() ? nullptr : &std::prev(behind)->second;
  const bool joinsBefore = before && before->end() == word && joins(*before);
  MarkupRange& range = joinsBefore ? *before : AddRange(word, block);
  if (joinsBefore) ++range.length;
  if (behind == m_ranges.end() || behind->first != range.end() || !joins(behind->second)) return;
  range.length += behind->second.length;
  m_ranges.erase(behind);
}

MarkupRange& CVeraneMarkupList::AddRange(i32 word, i32 block) {
  m_highestBlock = std::max(m_highestBlock, block);
  return m_ranges[word] = {word, 1, block};
}

void CVeraneMarkupList::TakeOut(i32 word) {
  const auto found = std::prev(m_ranges.upper_bound(word));
  const MarkupRange range = found->second;
  m_ranges.erase(found);
  if (word > range.start) m_ranges[range.start] = {range.start, word - range.start, range.block};
  if (word + 1 < range.end()) m_ranges[word + 1] = {word + 1, range.end() - word - 1, range.block};
}

void CVeraneMarkupList::ChangeColor(i32 newBlock, i32 oldBlock) {
  for (auto& [start, range] : m_ranges)
    if (range.block == oldBlock) range.block = newBlock;
}

void CVeraneMarkupList::ConsolidateColor(i32 newBlock, i32 oldBlock) {
  ChangeColor(newBlock, oldBlock);
  --m_highestBlock;
}

std::optional<i32> CVeraneMarkupList::partnerOf(i32 word) const {
  const auto behind = m_ranges.upper_bound(word);
  if (behind == m_ranges.begin()) return {};
  const MarkupRange& range = std::prev(behind)->second;
  if (word >= range.end() || !range.partner) return {};
  return range.partner->start + (word - range.start);
}

void CVeraneMarkupList::LineUpWithPageBounds() {
  m_pieces.clear();
  for (const auto& [first, range] : m_ranges) {
    for (i32 start = first; start < range.end(); start += m_pieces.back().length)
      m_pieces.push_back({start, m_pages.GetChunkBoundingWords(start, range.end() - start), range.block,
                          m_pages.GetPageAndWordNum(start).page, start == first ? range.partner : nullptr});
  }
}

std::span<const MarkupPiece> CVeraneMarkupList::piecesOn(i32 page) const {
  return std::ranges::equal_range(m_pieces, page, {}, &MarkupPiece::page);
}
