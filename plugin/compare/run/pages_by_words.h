// Pairs the pages of two documents by the words that they have in common.
#pragma once

#include "plugin/compare/run/page_alignment.h"

class PagesByWords {
 public:
  using Pair = PageAlignment::Pair;

  // Takes how many words there are on each page of the second document.
  explicit PagesByWords(std::vector<i32> wordsOfB)
      : m_wordsOfB(std::move(wordsOfB)), m_scores(m_wordsOfB.size()), m_alignment(m_wordsOfB.size()) {}

  // The next page of the first document: its words, and how many of them each page of the second has.
  void AddPageOfA(i32 words, std::span<const i32> shared);
  // In order the most words face their like. A page left over is paired with one that stands elsewhere only
  // when it differs from that one in fewer words than from all others.
  std::vector<Pair> GetPairs() const;

 private:
  struct Candidate {
    Pair pair;
    i32 shared = 0;
  };

  std::vector<i32> m_wordsOfB, m_scores;
  PageAlignment m_alignment;
  std::vector<Candidate> m_candidates;
  i32 m_pagesOfA = 0;
};
