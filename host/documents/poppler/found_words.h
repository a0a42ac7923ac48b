// The words that the library finds on a page, in the order in which they are read.
#pragma once

#include <TextOutputDev.h>

#include <span>
#include <vector>

#include "host/documents/scripts.h"

namespace host {

struct FoundWord {
  const TextBlock* block = nullptr;
  const TextLine* line = nullptr;
  const ::TextWord* piece = nullptr;  // the first
  size_t found = 0;                   // its number in the library's order
  int position = 0;                   // so many letters are drawn before it
  int drawn = 0;                      // its number in the order of drawing
  int turn = 0;                       // when it is read: with others of the same turn, in the library's order
  bool isReadLeftward = false;        // as its whole block is

  bool beginsWithMark() const { return isMark(*piece->getChar(0)); }
  // The next piece of the word; null behind the last. Without blanks each piece is a word: its neighbour
  // may stand in the next column of vertical text, or be a mark that belongs elsewhere.
  const ::TextWord* behind(const ::TextWord& piece) const;
};
using FoundWords = std::span<FoundWord>;

// In the order in which the page draws them, but for lines and paragraphs that it draws otherwise than they
// are read. The order that the library guesses from their places jumps between columns and cells, and
// otherwise after every edit.
std::vector<FoundWord> wordsInOrder(const TextPage& page);

// Neighbours that have the same line, or block.
template <class Of>
std::vector<FoundWords> groupsOf(FoundWords words, Of FoundWord::*member) {
  std::vector<FoundWords> groups;
  for (size_t start = 0, end = 0; start < words.size(); start = end) {
    while (end < words.size() && words[end].*member == words[start].*member) ++end;
    groups.push_back(words.subspan(start, end - start));
  }
  return groups;
}

}  // namespace host
