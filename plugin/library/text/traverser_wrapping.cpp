// How the traverser breaks its text into lines.
#include "plugin/appearance/content/fixed_sums.h"
#include "plugin/library/text/string_traverser.h"

i32 CStringTraverser::wrapWithPtr(Lines* lines, QSFixed width, i32 startIndex, i32 maxLines,
                                  WrapMonitor* monitor) {
  WrapMonitor nobody;
  if (!monitor) monitor = &nobody;
  i32 lineStart = advanceN(kBeforeText, startIndex), lineCount = 0;
  if (lineStart == length()) {
    monitor->notifyLineWrap(lineStart, lineStart, 0);
    monitor->notifyWrapEnd(1);
    if (lines) lines->emplace_back();
    return 1;
  }

  for (; lineStart < length() && (!maxLines || lineCount < maxLines); ++lineCount) {
    const i32 lineEnd = findLineEnd(lineStart, width);
    const bool goesOn = monitor->notifyLineWrap(lineStart, lineEnd, lineCount);
    monitor->setLineEnd(lineStart, lineEnd, lineCount);
    if (!goesOn) {
      if (lineEnd < length()) monitor->synchronizeLineEnds(lineEnd, lineCount);
      return lineCount;
    }
    if (lines) lines->emplace_back(m_text.begin() + lineStart, m_text.begin() + lineEnd);
    lineStart = lineEnd;
  }
  monitor->notifyWrapEnd(lineCount);
  return lineCount;
}

i32 CStringTraverser::findLineEnd(i32 lineStart, QSFixed width) {
  QSFixed used = 0;
  for (i32 position = lineStart; position < length(); ++position) {
    if (!IsControlChar(getCClass(position))) used = fixedmath::sum(used, getWidth(position));
    if (isLineBreak(position)) {
      setLineBreak(position);
      return position + 1;
    }
    if (used > width) {
      const i32 lineEnd = endOfFullLine(lineStart, position);
      if (lineEnd < length()) setLineBreak(lineEnd - 1);
      return lineEnd;
    }
  }
  return length();
}

// `overflow` is the first character for which the line has no room.
i32 CStringTraverser::endOfFullLine(i32 lineStart, i32 overflow) {
  i32 end = endsText(overflow) ? overflow : findFirstBreak(lineStart, backup(overflow));
  // Without a break the word is cut.
  if (end == lineStart) end = splitsPair(overflow) ? std::max(overflow - 1, lineStart) : overflow;

  // Spaces and control characters hang over the end, but blank lines that follow are lines of their own.
  while (end < length() && IsSpaceOrControlChar(getCClass(end)))
    if (isLineBreak(end++)) break;

  return end > lineStart ? end : endOfCharacter(lineStart);
}

// Nothing but spaces follows up to the end of the text or of its paragraph.
bool CStringTraverser::endsText(i32 position) const {
  while (position < length() && getCClass(position) == CClass::WS) ++position;
  return position == length() || IsLineEndChar(getCClass(position));
}

bool CStringTraverser::splitsPair(i32 position) const {
  return position > 0 && position < length() && getCClass(position - 1) == CClass::SH &&
         getCClass(position) == CClass::SL;
}
