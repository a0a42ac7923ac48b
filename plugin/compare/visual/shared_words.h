// Reads pages of two documents to find those that show the same text, or much of it.
#pragma once

#include <functional>

#include "plugin/compare/run/pages_by_words.h"
#include "plugin/compare/visual/page_texts.h"

class SharedWords {
 public:
  SharedWords(_t_PDDoc* a, _t_PDDoc* b) : m_textsOfA(a), m_textsOfB(b) {}

  // Whether these pages surely have different texts.
  bool AreUnlike(i32 a, i32 b);

  // Answers a hash. Only asked for when there is no text.
  using Picture = std::function<size_t()>;

  // First all pages of the second document, then those of the first, at least one. Each answers a digest of
  // all its words, in their order. The only word of a page without any is its picture. Pages that can't be
  // read, or stand behind very much text, have none.
  Look AddPageOfB(i32 page, const Picture& picture);
  Look AddPageOfA(i32 page, const Picture& picture);
  // Those that have the most in common, by their places among the added ones.
  std::vector<PagesByWords::Pair> GetPairs() const { return m_pages->GetPairs(); }

 private:
  struct Occurrence {
    size_t word = 0;  // its hash
    i32 page = 0, count = 0;
  };

  PageTexts m_textsOfA, m_textsOfB;
  std::vector<i32> m_lengthsOfB;
  std::vector<Occurrence> m_occurrences;  // in the second document; by words once all its pages are there
  std::optional<PagesByWords> m_pages;
  i64 m_steps = 0;
};
