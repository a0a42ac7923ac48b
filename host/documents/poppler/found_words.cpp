#include "host/documents/poppler/found_words.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace host {
namespace {

// Whether so little room is left between two pieces of different size that they are one word: an exponent,
// the number of a footnote, small capitals. The library takes 3 % of the size for a blank, but programs
// leave up to 14 % between letters. A blank may have either size, and TeX squeezes it to 16 % of that.
bool areOneInTwoSizes(const ::TextWord& piece, const ::TextWord& next) {
  constexpr double kSameSize = 0.05, kNarrowestBlank = 0.15;
  const double size = piece.getFontSize();
  return std::abs(next.getFontSize() - size) > kSameSize * size &&
         piece.primaryDelta(&next) < kNarrowestBlank * std::min(size, next.getFontSize());
}

std::vector<FoundWord> wordsOf(const TextPage& page) {
  std::vector<FoundWord> words;
  for (const TextFlow* flow = page.getFlows(); flow; flow = flow->getNext())
    for (const TextBlock* block = flow->getBlocks(); block; block = block->getNext())
      for (const TextLine* line = block->getLines(); line; line = line->getNext())
        for (const ::TextWord* piece = line->getWords(); piece; piece = piece->nextWord()) {
          FoundWord word{block, line, piece, words.size(), piece->getCharPos()};
          while (const ::TextWord* const next = word.behind(*piece)) {
            piece = next;
            word.position = std::min(word.position, piece->getCharPos());
          }
          words.push_back(word);
        }
  return words;
}

std::vector<FoundWord*> asDrawn(FoundWords words) {
  std::vector<FoundWord*> sorted;
  for (FoundWord& word : words) sorted.push_back(&word);
  std::ranges::stable_sort(sorted, {}, &FoundWord::position);
  return sorted;
}

void numberAsDrawn(FoundWords words) {
  int number = 0;
  for (FoundWord* const word : asDrawn(words)) word->drawn = number++;
}

// Marks at the edge of their letter are found as words of their own, often in lines of their own.
void putMarksIntoLines(FoundWords words) {
  const FoundWord* before = nullptr;
  for (FoundWord* const word : asDrawn(words)) {
    if (before && word->beginsWithMark()) {
      word->block = before->block;
      word->line = before->line;
      word->found = before->found;
    }
    before = word;
  }
  std::ranges::sort(words, {}, [](const FoundWord& word) { return std::pair(word.found, word.position); });
}

bool areDrawnInOneGo(FoundWords words) {
  const auto [first, last] = std::ranges::minmax(words, {}, &FoundWord::drawn);
  return static_cast<size_t>(last.drawn - first.drawn) + 1 == words.size();
}

// Columns of vertical text are drawn from right to left.
bool beginsColumn(const FoundWord* word, const FoundWord* before) {
  return word < before && isWordByItself(*word->piece->getChar(0));
}

// What is drawn of a line in one go.
std::vector<std::vector<FoundWord*>> partsOf(FoundWords line) {
  std::vector<std::vector<FoundWord*>> parts;
  for (FoundWord* const word : asDrawn(line)) {
    const FoundWord* const before = parts.empty() ? nullptr : parts.back().back();
    if (!before || before->drawn + 1 != word->drawn || beginsColumn(word, before)) parts.emplace_back();
    parts.back().push_back(word);
  }
  return parts;
}

// Whether room is left in a part of the line for words that are drawn before or later. Cells and columns that
// share a line never leave any.
bool isDrawnInLayers(FoundWords line) {
  return !areDrawnInOneGo(line) && std::ranges::any_of(partsOf(line), [](const auto& part) {
    const auto [first, last] = std::ranges::minmax(part);
    return static_cast<size_t>(last - first) + 1 > part.size();
  });
}

// As some programs draw all bold words first, or links last. A few such lines are no reason to read the
// tables beside them otherwise.
bool isDrawnInLayers(const std::vector<FoundWords>& lines) {
  constexpr auto kLinesForEachLayered = 10;
  const auto layered = std::ranges::count_if(lines, [](FoundWords line) { return isDrawnInLayers(line); });
  return layered * kLinesForEachLayered > std::ssize(lines);
}

// From where to where a line runs, in its own direction. A word has an edge before each of its letters, but
// none behind the last.
std::pair<double, double> extentOf(FoundWords line) {
  const ::TextWord* last = line.back().piece;
  while (last->nextWord()) last = last->nextWord();
  double left, top, right, bottom;
  last->getBBox(&left, &top, &right, &bottom);
  const bool isUpright = last->getRotation() % 2 != 0;
  return std::minmax({line.front().piece->getEdge(0), isUpright ? top : left, isUpright ? bottom : right});
}

// Cells side by side are none.
bool isColumn(const std::vector<FoundWords>& lines) {
  double left = std::numeric_limits<double>::lowest(), right = std::numeric_limits<double>::max();
  for (const FoundWords line : lines) {
    const auto [start, end] = extentOf(line);
    left = std::max(left, start);
    right = std::min(right, end);
  }
  return left < right;
}

// Whether its words are read from line to line, whenever each is drawn.
bool isReadAsFound(FoundWords block, bool isPageInLayers) {
  const std::vector<FoundWords> lines = groupsOf(block, &FoundWord::line);
  const bool isDrawnByLines = areDrawnInOneGo(block) && std::ranges::all_of(lines, areDrawnInOneGo);
  return isDrawnByLines ? isColumn(lines) : isPageInLayers;
}

struct Letters {
  int leftward = 0, rightward = 0;
};

Letters lettersOf(FoundWords words) {
  Letters letters;
  for (const FoundWord& word : words)
    for (const ::TextWord* piece = word.piece; piece; piece = word.behind(*piece))
      for (int i = 0; i < piece->getLength(); ++i) {
        letters.leftward += isLeftward(*piece->getChar(i));
        letters.rightward += isRightward(*piece->getChar(i));
      }
  return letters;
}

// Whether its lines begin on the right, as far as phrases of both kinds that stand side by side tell. Not all
// programs draw them as they are read: others always go from left to right.
bool isDrawnLeftward(FoundWords block) {
  int leftward = 0;
  for (const FoundWords line : groupsOf(block, &FoundWord::line))
    for (size_t i = 1; i < line.size(); ++i) {
      const Letters left = lettersOf(line.subspan(i - 1, 1)), right = lettersOf(line.subspan(i, 1));
      if ((left.leftward > 0) == (right.leftward > 0)) continue;
      leftward += line[i].position < line[i - 1].position ? 1 : -1;
    }
  return leftward > 0;
}

// English phrases are frequent in Hebrew and Arabic, and make up most of many a paragraph. The reverse is
// rare, but names and quotations may fill a third of an English one.
bool isReadLeftward(FoundWords block) {
  const auto [leftward, rightward] = lettersOf(block);
  return leftward > rightward || (2 * leftward > rightward && isDrawnLeftward(block));
}

void readTogether(const std::vector<FoundWord*>& words) {
  for (FoundWord* const word : words) word->turn = words.front()->drawn;
}

}  // namespace

const ::TextWord* FoundWord::behind(const ::TextWord& last) const {
  const ::TextWord* const next = last.nextWord();
  if (!next || isWordByItself(*last.getChar(last.getLength() - 1))) return nullptr;
  // At the foot of the page a small number stands before its note.
  const bool isNumberOfNote = &last == piece && last.getFontSize() < next->getFontSize();
  return last.hasSpaceAfter() && (isNumberOfNote || !areOneInTwoSizes(last, *next)) ? nullptr : next;
}

std::vector<FoundWord> wordsInOrder(const TextPage& page) {
  std::vector<FoundWord> words = wordsOf(page);
  if (std::ranges::any_of(words, &FoundWord::beginsWithMark)) putMarksIntoLines(words);
  numberAsDrawn(words);
  const bool isInLayers = isDrawnInLayers(groupsOf(FoundWords(words), &FoundWord::line));
  for (const FoundWords block : groupsOf(FoundWords(words), &FoundWord::block)) {
    if (isReadLeftward(block))
      for (FoundWord& word : block) word.isReadLeftward = true;
    if (isReadAsFound(block, isInLayers)) {
      readTogether(asDrawn(block));
      continue;
    }
    for (const FoundWords line : groupsOf(block, &FoundWord::line))
      for (const std::vector<FoundWord*>& part : partsOf(line)) readTogether(part);
  }
  std::ranges::stable_sort(words, {}, &FoundWord::turn);
  return words;
}

}  // namespace host
