// One question at a time about a string in a font: its width, the caret's place, the nearest breaks. Widths,
// offsets and flags are those of CStringTraverser; the string stays as it is, and may be null.
#pragma once

#include "plugin/foundation/geometry/geometry.h"
#include "plugin/foundation/text/estring.h"

// What these answer for no string, where nothing else is said.
inline constexpr QSFixed kNoOffset = -kFixedOne;

// The smallest fixed number for no string.
QSFixed EStrMeasure(const _EStrRec* text, _t_PDFont* font, bool includeTrailing);
QSFixed EStrGetOffsetFromIndexToEnd(const _EStrRec* text, _t_PDFont* font, i32 index, bool includeTrailing);
QSFixed EStrGetOffsetFromIndex(const _EStrRec* text, _t_PDFont* font, i32 index, QSFixed* charWidth,
                               bool includeTrailing);
// -1 for no string.
i32 EStrGetIndexFromOffset(const _EStrRec* text, _t_PDFont* font, QSFixed* offset, QSFixed* charWidth);

// --- without a font; 0 for no string ---

i32 EStrCountContiguousSpaces(const _EStrRec* text, i32 index);
// Where a line could begin, at the index at most.
i32 EStrFindPreviousBreak(const _EStrRec* text, i32 index);
// Where a line could end, without its spaces; at the index at least.
i32 EStrFindNextBreak(const _EStrRec* text, i32 index);
