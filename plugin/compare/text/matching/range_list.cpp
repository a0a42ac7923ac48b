#include "plugin/compare/text/matching/range_list.h"

#include <numeric>

CVeraneRangeList::CVeraneRangeList(WordSpan words)
    : m_words(words.begin(), words.end()), m_origins(words.size()), m_colours(words.size(), kLeftOver) {
  std::iota(m_origins.begin(), m_origins.end(), 0);
}

void CVeraneRangeList::TakeOutRanges(std::span<const Range> spans) {
  const auto colourAt = [this](i32 position) -> i32& {
    return m_colours[static_cast<size_t>(GetSandBoxIdx(position))];
  };
  for (const Range& span : spans)
    for (i32 i = 0; i < span.length; ++i) colourAt(span.start + i) = span.colour;
  size_t kept = 0;
  for (size_t i = 0; i < m_words.size(); ++i) {
    if (colourAt(static_cast<i32>(i)) != kLeftOver) continue;
    m_words[kept] = m_words[i];
    m_origins[kept++] = m_origins[i];
  }
  m_words.resize(kept);
  m_origins.resize(kept);
}

std::vector<CVeraneRangeList::Range> CVeraneRangeList::GetColorRanges() const {
  std::vector<Range> ranges;
  for (i32 word = 0; const i32 colour : m_colours) {
    if (ranges.empty() || ranges.back().colour != colour) ranges.push_back({word, 0, colour});
    ++ranges.back().length;
    ++word;
  }
  return ranges;
}

std::vector<CVeraneRangeList::Range> CVeraneRangeList::takenOut() const {
  std::vector<Range> ranges = GetColorRanges();
  std::erase_if(ranges, [](const Range& range) { return range.colour == kLeftOver; });
  return ranges;
}

std::map<i32, CVeraneRangeList::Range> CVeraneRangeList::GetChunksData() const {
  std::map<i32, Range> chunks;
  for (const Range& range : takenOut())
    if (const auto [chunk, isNew] = chunks.emplace(range.colour, range); !isNew)
      chunk->second.length += range.length;
  return chunks;
}

i32 CVeraneRangeList::GetNumColoredBlocks() const { return static_cast<i32>(takenOut().size()); }

CVeraneRangeList::Range CVeraneRangeList::GetLongestDiag() const {
  const std::vector<Range> ranges = takenOut();
  return ranges.empty() ? Range() : *std::ranges::max_element(ranges, {}, &Range::length);
}
