// The words of a document's compared pages have one running index. This tells on which page each stands.
#pragma once

#include <algorithm>
#include <optional>
#include <vector>

#include "host/api/types.h"

// A page's "index" is its place among the compared ones, its "number" that in the document. Both count from
// 0.
class WordPages {
 public:
  struct Place {
    i32 page = 0;  // its number
    i32 word = 0;  // on that page
  };

  // In rising order.
  void add(i32 number, i32 words) {
    m_numbers.push_back(number);
    m_ends.push_back(wordCount() + words);
  }

  i32 wordCount() const { return m_ends.empty() ? 0 : m_ends.back(); }
  i32 pageCount() const { return static_cast<i32>(m_numbers.size()); }
  i32 numberOf(i32 index) const { return m_numbers[static_cast<size_t>(index)]; }
  // Also of the page behind the last.
  i32 firstWordOf(i32 index) const { return index > 0 ? m_ends[static_cast<size_t>(index - 1)] : 0; }
  i32 wordsOn(i32 index) const { return firstWordOf(index + 1) - firstWordOf(index); }

  // These three take a word that exists.
  i32 indexOfPageWith(i32 word) const {
    return static_cast<i32>(std::ranges::upper_bound(m_ends, word) - m_ends.begin());
  }
  Place GetPageAndWordNum(i32 word) const {
    const i32 index = indexOfPageWith(word);
    return {numberOf(index), word - firstWordOf(index)};
  }
  // How many words of a stretch stand on the page where it begins.
  i32 GetChunkBoundingWords(i32 first, i32 length) const {
    return std::min(length, firstWordOf(indexOfPageWith(first) + 1) - first);
  }

  // Empty for a word that isn't there, or on a page that wasn't compared.
  std::optional<i32> wordAt(Place place) const {
    const auto page = std::ranges::lower_bound(m_numbers, place.page);
    if (page == m_numbers.end() || *page != place.page) return {};
    const i32 index = static_cast<i32>(page - m_numbers.begin());
    if (place.word < 0 || place.word >= wordsOn(index)) return {};
    return firstWordOf(index) + place.word;
  }

 private:
  std::vector<i32> m_numbers;
  std::vector<i32> m_ends;  // words up to the end of each page
};
