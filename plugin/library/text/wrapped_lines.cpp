/*
 * Stores a wrapped text as one string per line and converts between the ways to name a caret's
 * place in it: an index through all lines, a line with a column, and an offset from the start of a
 * line. The traverser does the wrapping, while the conversions walk the vector and add up line
 * lengths. An index fits only functions that treat the added line feeds alike, so the flags for
 * them have to agree between calls.
 */
#include "plugin/library/text/wrapped_lines.h"

#include "plugin/library/text/measuring.h"
#include "plugin/library/text/string_traverser.h"

namespace {

// Null outside the lines.
const _EStrRec* lineAt(const miVector<CEStr>& lines, i32 index) {
  if (index < 0 || index >= std::ssize(lines)) return nullptr;
  return lines[static_cast<size_t>(index)];
}

i32 lengthOf(const _EStrRec* line) { return line ? EStrGetCharLen(line) : 0; }

bool endsWith(const _EStrRec* line, char16_t character) {
  return line && EStrCharAt(line, lengthOf(line) - 1) == character;
}

// Takes off one line feed at most: "abc\n" has 4 characters with it and 3 without.
i32 countedLength(const _EStrRec* line, bool countAddedLF) {
  return lengthOf(line) - (!countAddedLF && endsWith(line, '\n') ? 1 : 0);
}

// A line behind the last gives the length of all lines, a negative one 0.
i32 startOfLine(const miVector<CEStr>& lines, i32 line, bool countAddedLF) {
  i32 start = 0;
  for (i32 i = 0; i < line && i < std::ssize(lines); ++i)
    start += countedLength(lineAt(lines, i), countAddedLF);
  return start;
}

}  // namespace

// --- wrapping ---

i32 EStrWrapWithPtr(const _EStrRec* text, _t_PDFont* font, QSFixed width, miVector<CEStr>* lines,
                    i32 maxLines) {
  const auto traverser = CStringTraverser::CreateStringTraverser(text, font);
  if (!traverser) return 0;
  if (!lines) return traverser->countLines(width, maxLines);

  CStringTraverser::Lines wrapped;
  const i32 count = traverser->wrap(wrapped, width, maxLines, nullptr);
  // The last line gets no line feed, even where maxLines ended the wrapping early. A carriage
  // return already ends its line, so nothing is added behind it.
  for (std::u16string& line : wrapped) {
    if (&line != &wrapped.back() && !line.ends_with(u'\r')) line += u'\n';
    lines->push_back(EStrNewFromUnits(line));
  }
  return count;
}

void CEStrVectorSetUCSBytesWithSize(miVector<CEStr>& lines, std::u16string_view units, i32 lineIndex) {
  if (lineIndex < 0) hostCore_Raise(kErrBadParameter);
  const auto index = static_cast<size_t>(lineIndex);
  if (lines.size() <= index) lines.resize(index + 1, EStrNewFromUnits({}));
  lines[index] = EStrNewFromUnits(units);
}

// --- indexes ---

void CEStrVectorGetLineIndexFromIndex(const miVector<CEStr>& lines, i32 index, i32* line, i32* column,
                                      CaretDensity density, bool crEndsLine) {
  *line = *column = 0;
  i32 rest = index;
  for (; *line < std::ssize(lines) && rest > lengthOf(lineAt(lines, *line)); ++*line)
    rest -= lengthOf(lineAt(lines, *line));
  // Behind the text the line is the number of lines and the column 0, so callers must expect a
  // line that doesn't exist.
  if (rest <= 0 || *line == std::ssize(lines)) return;

  const _EStrRec* found = lineAt(lines, *line);
  const bool prefersNext = (density == kCaretAtLineStart && *line + 1 < std::ssize(lines)) ||
                           (crEndsLine && endsWith(found, '\r'));
  if (rest == lengthOf(found) && prefersNext)
    ++*line;
  else
    *column = rest;
}

i32 CEStrVectorGetIndexFromLineIndex(const miVector<CEStr>& lines, i32 line, i32 column, bool countAddedLF) {
  return startOfLine(lines, line, countAddedLF) +
         std::clamp(column, 0, countedLength(lineAt(lines, line), countAddedLF));
}

i32 CEStrVectorCountLF(const miVector<CEStr>& lines, i32 from, i32 end, bool countAddedLF) {
  i32 count = 0, lineEnd = 0;
  for (const CEStr& line : lines) {
    if (lineEnd >= end) break;
    lineEnd += countedLength(line, countAddedLF);
    // A line counts by where it ends: behind `from`, and at `end` at the latest. For "ab\n" and
    // "cd\n" with their line feeds the ends are 3 and 6, so from 3 to 6 only the second counts.
    if (lineEnd > from && lineEnd <= end && endsWith(line, '\n')) ++count;
  }
  return count;
}

// --- offsets ---

QSFixed CEStrVectorGetOffsetFromIndex(const miVector<CEStr>& lines, _t_PDFont* font, i32 index,
                                      QSFixed* charWidth, CaretDensity density, bool crEndsLine) {
  i32 line = 0, column = 0;
  CEStrVectorGetLineIndexFromIndex(lines, index, &line, &column, density, crEndsLine);
  if (const _EStrRec* text = lineAt(lines, line))
    return EStrGetOffsetFromIndex(text, font, column, charWidth, true);
  if (charWidth) *charWidth = kNoOffset;
  return 0;
}

i32 CEStrVectorGetIndexFromOffset(const miVector<CEStr>& lines, _t_PDFont* font, i32 line, QSFixed* offset,
                                  QSFixed* charWidth, bool crEndsLine, bool skipAddedLF) {
  // Skipping the added line feeds also leaves those of the earlier lines out of the start, so the
  // result is then an index into the text without them.
  const i32 start = startOfLine(lines, line, !skipAddedLF);
  const _EStrRec* text = lineAt(lines, line);
  if (!text) return start;
  i32 column = EStrGetIndexFromOffset(text, font, offset, charWidth);
  // Only a hit behind the last character can be behind the line's end characters; hits further in
  // front stay as they are.
  if (column == lengthOf(text)) {
    if (crEndsLine && endsWith(text, '\r')) --column;
    if (skipAddedLF && EStrCharAt(text, column - 1) == '\n') --column;
  }
  return start + column;
}
