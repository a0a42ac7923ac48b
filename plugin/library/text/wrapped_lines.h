// A text as the lines that it was wrapped into, and the caret's place in them. A line that was full ends in a
// line feed that the text doesn't have; one that the text ends keeps its carriage return. Widths and offsets
// are in em.
#pragma once

#include <string_view>

#include "plugin/foundation/text/estring.h"

// --- wrapping; each answers the number of lines, 0 for no string. maxLines 0 is no limit ---

// Appends to the lines, which may be null.
i32 EStrWrapWithPtr(const _EStrRec* text, _t_PDFont* font, QSFixed width, miVector<CEStr>* lines,
                    i32 maxLines);
inline i32 EStrWrap(const _EStrRec* text, _t_PDFont* font, QSFixed width, miVector<CEStr>& lines,
                    i32 maxLines) {
  return EStrWrapWithPtr(text, font, width, &lines, maxLines);
}
inline i32 EStrCountLines(const _EStrRec* text, _t_PDFont* font, QSFixed width, i32 maxLines) {
  return EStrWrapWithPtr(text, font, width, nullptr, maxLines);
}

// Adds empty lines up to this one where they are missing. Raises kErrBadParameter for a negative index.
void CEStrVectorSetUCSBytesWithSize(miVector<CEStr>& lines, std::u16string_view units, i32 lineIndex);

// --- indexes, which run through all lines ---

// Where a caret stands whose index is the end of one line and the start of the next.
enum CaretDensity : i32 { kCaretAtLineEnd = 0, kCaretAtLineStart = 1 };

// The added line feeds count here. With `crEndsLine` the place behind a carriage return is on the next line.
void CEStrVectorGetLineIndexFromIndex(const miVector<CEStr>& lines, i32 index, i32* line, i32* column,
                                      CaretDensity density, bool crEndsLine);
// A column behind the line is its end, a line behind the text the end of that.
i32 CEStrVectorGetIndexFromLineIndex(const miVector<CEStr>& lines, i32 line, i32 column, bool countAddedLF);
// How many lines end in a line feed between the two indexes.
i32 CEStrVectorCountLF(const miVector<CEStr>& lines, i32 from, i32 end, bool countAddedLF);

// --- offsets, from the start of a line; charWidth may be null ---

// 0, and a width of kNoOffset, behind the last line.
QSFixed CEStrVectorGetOffsetFromIndex(const miVector<CEStr>& lines, _t_PDFont* font, i32 index,
                                      QSFixed* charWidth, CaretDensity density, bool crEndsLine);
// With the flags the caret stays in front of the line's carriage return, and of its line feed.
i32 CEStrVectorGetIndexFromOffset(const miVector<CEStr>& lines, _t_PDFont* font, i32 line, QSFixed* offset,
                                  QSFixed* charWidth, bool crEndsLine, bool skipAddedLF);
