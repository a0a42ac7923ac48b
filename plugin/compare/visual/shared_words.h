// Reads pages of two documents to find those that show the same text, or much of it.
#pragma once

#include <functional>
#include <unordered_map>

#include "plugin/compare/run/page_alignment.h"
#include "plugin/compare/run/page_looks.h"
#include "plugin/compare/run/word_list.h"

class SharedWords {
 public:
  SharedWords(_t_PDDoc* a, _t_PDDoc* b) : m_a{newWordFinder(a)}, m_b{newWordFinder(b)} {}

  // Answers a hash. Only asked for when there is no text.
  using Picture = std::function<size_t()>;

  // First all pages of the second document, then those of the first, at least one. Each answers a digest of
  // all its words, in their order. The only word of a page without any is its picture. Pages that can't be
  // read, or stand behind very much text, have none.
  Look AddPageOfB(i32 page, const Picture& picture);
  Look AddPageOfA(i32 page, const Picture& picture);
  // Those that have the most in common, by their places among the added ones.
  std::vector<PageAlignment::Pair> GetPairs() const { return m_alignment->GetPairs(); }

 private:
  struct Text {
    Look all;
    std::unordered_map<size_t, i32> counts;  // by the hash of a word
    i32 words = 0;
  };
  struct Occurrence {
    size_t page = 0;
    i32 count = 0;
  };
  struct Reader {
    OwnWordFinder finder;
    i64 wordsRead = 0;
  };

  static Text textOn(Reader& reader, i32 page, const Picture& picture);

  Reader m_a, m_b;
  std::vector<Text> m_textsOfB;                                       // without their counts
  std::unordered_map<size_t, std::vector<Occurrence>> m_occurrences;  // in the second document
  std::optional<PageAlignment> m_alignment;
  i64 m_steps = 0;
};
