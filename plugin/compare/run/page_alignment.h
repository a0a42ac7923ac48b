// Finds pages of two documents that belong together: those pairs, rising in both documents, that have the
// highest score in all.
#pragma once

#include <algorithm>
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

  explicit PageAlignment(size_t pagesOfB) : m_highest(pagesOfB + 1) {}
  // The next page of the first document: its score with each page of the second. Only those above 0 can be
  // pairs. False when there is no room for more pages: they find no partner.
  bool AddPageOfA(std::span<const i32> scores);
  std::vector<Pair> GetPairs() const;

 private:
  enum class Step : u8 { kLeaveA, kLeaveB, kPair };

  // By the pages of the first document so far and each number of pages of the second, and how it came about.
  std::vector<i64> m_highest;
  std::vector<Step> m_steps;
};
