// The words of one text that no pass has matched yet, closed up, and where each of them came from.
#pragma once

#include <algorithm>
#include <map>

#include "plugin/compare/text/matching/unique_runs.h"

class CVeraneRangeList {
 public:
  static constexpr i32 kLeftOver = -1;
  struct Range {
    i32 start = 0, length = 0;
    i32 block = kLeftOver;
    bool operator==(const Range&) const = default;
  };

  explicit CVeraneRangeList(WordSpan words);

  WordSpan words(i32 first, i32 end) const {
    return WordSpan(m_words).subspan(static_cast<size_t>(first), static_cast<size_t>(end - first));
  }
  i32 size() const { return static_cast<i32>(m_words.size()); }
  // The running index of the word at this position.
  i32 GetSandBoxIdx(i32 position) const { return m_origins[static_cast<size_t>(position)]; }
  // Of the first word from this running index on.
  i32 positionOf(i32 word) const {
    return static_cast<i32>(std::ranges::lower_bound(m_origins, word) - m_origins.begin());
  }
  // All that one pass has matched, by positions, with blocks from 0 on.
  void TakeOutRanges(std::span<const Range> spans);

  // --- what became of the text, by running indexes ---

  // All of it in order, in stretches of one block.
  std::vector<Range> GetColorRanges() const;
  // For each block its first word, and how many it has.
  std::map<i32, Range> GetChunksData() const;
  i32 GetNumColoredBlocks() const;
  // The longest stretch that was taken out; of length 0 when none was.
  Range GetLongestDiag() const;

 private:
  std::vector<Range> takenOut() const;

  std::vector<u32> m_words;
  std::vector<i32> m_origins;
  std::vector<i32> m_blocks;  // by running index
};
