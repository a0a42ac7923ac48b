// Reads pages of two documents to find those that show much the same text.
#pragma once

#include <optional>
#include <unordered_map>

#include "plugin/compare/run/page_alignment.h"
#include "plugin/compare/run/word_list.h"

class SharedWords {
 public:
  SharedWords(_t_PDDoc* a, _t_PDDoc* b) : m_readerA{newWordFinder(a)}, m_readerB{newWordFinder(b)} {}

  // First all pages of the second document, then those of the first, at least one. Those that can't be read
  // have no words, nor have those behind very much text.
  void AddPageOfB(i32 page);
  void AddPageOfA(i32 page);
  // By their places among the added ones.
  std::vector<PageAlignment::Pair> GetPairs() const;

 private:
  using Counts = std::unordered_map<size_t, i32>;  // by the hash of a word
  struct Occurrence {
    size_t page = 0;
    i32 count = 0;
  };

  struct Reader {
    OwnWordFinder finder;
    i64 wordsRead = 0;
  };

  static Counts wordsOn(Reader& reader, i32 page);

  Reader m_readerA, m_readerB;
  std::unordered_map<size_t, std::vector<Occurrence>> m_occurrences;  // in the second document
  std::vector<i32> m_wordsOfB;
  std::optional<PageAlignment> m_alignment;
  i64 m_steps = 0;
};
