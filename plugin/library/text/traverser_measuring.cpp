// How the traverser measures its text, and finds the caret's place in it.
#include "plugin/appearance/content/fixed_sums.h"
#include "plugin/library/text/string_traverser.h"

namespace {

// Widths so far, and how much of them the spaces and control characters at the end have.
struct Widths {
  QSFixed total = 0, trailing = 0;

  void add(CClass characterClass, QSFixed width) {
    total = fixedmath::sum(total, width);
    trailing = IsSpaceOrControlChar(characterClass) ? fixedmath::sum(trailing, width) : 0;
  }
  QSFixed sum(bool includeTrailing) const {
    return includeTrailing ? total : fixedmath::difference(total, trailing);
  }
};

}  // namespace

QSFixed CStringTraverser::measureToEnd(i32 startIndex, bool includeTrailing) {
  Widths widths;
  for (i32 position = advanceN(kBeforeText, startIndex); position < length(); ++position) {
    widths.add(getCClass(position), getWidth(position));
  }
  return widths.sum(includeTrailing);
}

QSFixed CStringTraverser::offsetFromIndex(i32 index, QSFixed* charWidth, bool includeTrailing) {
  if (charWidth) *charWidth = 0;
  Widths widths;
  for (i32 position = 0; position < length(); ++position) {
    const CClass characterClass = getCClass(position);
    if (position == index) {
      if (charWidth) *charWidth = getWidth(position);
      // With a letter behind them the blanks end nothing.
      return widths.sum(includeTrailing || !IsSpaceOrControlChar(characterClass));
    }
    widths.add(characterClass, characterClass == CClass::LF ? 0 : getWidth(position));
  }
  return widths.sum(includeTrailing);
}

i32 CStringTraverser::indexFromOffset(QSFixed* offset, QSFixed* charWidth) {
  QSFixed edge = 0;
  for (i32 position = 0, end = 0; position < length(); position = end) {
    end = endOfCharacter(position);
    const QSFixed width = fixedmath::sum(getWidth(position), end - position > 1 ? getWidth(end - 1) : 0);
    if (*offset < fixedmath::sum(edge, width / 2)) {
      *offset = edge;
      if (charWidth) *charWidth = width;
      return position;
    }
    edge = fixedmath::sum(edge, width);
  }
  return length();
}
