// Finds the pages of two documents that show much the same text: those pairs, rising in both documents, that
// have the most words in common.
#pragma once

#include <span>
#include <vector>

#include "host/api/types.h"

class PageAlignment {
 public:
  // Places among the pages that were added.
  struct Pair {
    i32 a = 0, b = 0;
    bool operator==(const Pair&) const = default;
  };

  // How many words each page of the second document has.
  explicit PageAlignment(std::vector<i32> wordsOfB);
  // The next page of the first one: how many words it has, and how many of them each page of the second has
  // too.
  void AddPageOfA(i32 words, std::span<const i32> shared);
  std::vector<Pair> GetPairs() const;

 private:
  enum class Step : u8 { kLeaveA, kLeaveB, kPair };

  std::vector<i32> m_wordsOfB;
  // By the pages of the first document so far and each number of pages of the second, and how it came about.
  std::vector<i64> m_mostShared;
  std::vector<Step> m_steps;
};
