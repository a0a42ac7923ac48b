// What the pages of a document say, to find the like in another one. Each page is read once.
#pragma once

#include <unordered_map>
#include <vector>

#include "plugin/compare/run/page_looks.h"
#include "plugin/compare/run/word_list.h"

class PageTexts {
 public:
  struct Word {
    size_t hash = 0;  // with the word before it
    i32 count = 0;
  };
  struct Text {
    // A digest of all words, in their order. Empty for a page that can't be read, or stands behind very much
    // text.
    Look all;
    std::vector<Word> words;
    i32 length = 0;
  };

  explicit PageTexts(_t_PDDoc* document) : m_document(document) {}

  // Kept until it is taken.
  const Text& of(i32 page);
  Text take(i32 page);

 private:
  Text read(i32 page);

  _t_PDDoc* m_document;
  OwnWordFinder m_finder;  // from the first page on
  std::unordered_map<i32, Text> m_texts;
  i64 m_wordsRead = 0;
};
