#include "plugin/compare/text/matching/range_list.h"

#include <numeric>

CVeraneRangeList::CVeraneRangeList(WordSpan words)
    : m_words(words.begin(), words.end()), m_origins(words.size()), m_blocks(words.size(), kLeftOver) {
  std::iota(m_origins.begin(), m_origins.end(), 0);
}

void CVeraneRangeList::TakeOutRanges(std::span<const Range> spans) {
  const auto blockAt = [this](i32 position) -> i32& {
    return m_blocks[static_cast<size_t>(GetSandBoxIdx(position))];
  };
  for (const Range& span : spans)
    for (i32 i = 0; i < span.length; ++i) blockAt(span.start + i) = span.block;
  size_t kept = 0;
  for (size_t i = 0; i < m_words.size(); ++i) {
    if (blockAt(static_cast<i32>(i)) != kLeftOver) continue;
    m_words[kept] = m_words[i];
    m_origins[kept++] = m_origins[i];
  }
  m_words.resize(kept);
  m_origins.resize(kept);
}

std::vector<CVeraneRangeList::Range> CVeraneRangeList::GetColorRanges() const {
  std::vector<Range> ranges;
  for (i32 word = 0; const i32 block : m_blocks) {
    if (ranges.empty() || ranges.back().block != block) ranges.push_back({word, 0, block});
    ++ranges.back().length;
    ++word;
  }
  return ranges;
}

std::vector<CVeraneRangeList::Range> CVeraneRangeList::takenOut() const {
  std::vector<Range> ranges = GetColorRanges();
  std::erase_if(ranges, [](const Range& range) { return range.block == kLeftOver; });
  return ranges;
}

std::map<i32, CVeraneRangeList::Range> CVeraneRangeList::GetChunksData() const {
  std::map<i32, Range> chunks;
  for (const Range& range : takenOut())
    if (const auto [chunk, isNew] = chunks.emplace(range.block, range); !isNew)
      chunk->second.length += range.length;
  return chunks;
}

i32 CVeraneRangeList::GetNumColoredBlocks() const { return static_cast<i32>(takenOut().size()); }

CVeraneRangeList::Range CVeraneRangeList::GetLongestDiag() const {
  const std::vector<Range> ranges = takenOut();
  return ranges.empty() ? Range() : *std::ranges::max_element(ranges, {}, &Range::length);
}
