/*
 * Answers each question with a traverser made for that one call, so nothing is kept between calls
 * and the text is copied anew each time. A null string gives no traverser, and ask then returns
 * the value that its caller named for this case.
 */
#include "plugin/library/text/measuring.h"

#include "plugin/library/text/string_traverser.h"

namespace {

template <class Question>
i32 ask(const _EStrRec* text, _t_PDFont* font, i32 withoutText, Question question) {
  const auto traverser = CStringTraverser::CreateStringTraverser(text, font);
  return traverser ? question(*traverser) : withoutText;
}

}  // namespace

QSFixed EStrMeasure(const _EStrRec* text, _t_PDFont* font, bool includeTrailing) {
  return ask(text, font, INT32_MIN, [&](CStringTraverser& in) { return in.measure(includeTrailing); });
}

QSFixed EStrGetOffsetFromIndexToEnd(const _EStrRec* text, _t_PDFont* font, i32 index, bool includeTrailing) {
  return ask(text, font, kNoOffset,
             [&](CStringTraverser& in) { return in.measureToEnd(index, includeTrailing); });
}

QSFixed EStrGetOffsetFromIndex(const _EStrRec* text, _t_PDFont* font, i32 index, QSFixed* charWidth,
                               bool includeTrailing) {
  // Set beforehand, since without a string the traverser that would fill it is never asked.
  if (charWidth) *charWidth = kNoOffset;
  return ask(text, font, kNoOffset,
             [&](CStringTraverser& in) { return in.offsetFromIndex(index, charWidth, includeTrailing); });
}

i32 EStrGetIndexFromOffset(const _EStrRec* text, _t_PDFont* font, QSFixed* offset, QSFixed* charWidth) {
  return ask(text, font, -1, [&](CStringTraverser& in) { return in.indexFromOffset(offset, charWidth); });
}

i32 EStrCountContiguousSpaces(const _EStrRec* text, i32 index) {
  return ask(text, nullptr, 0, [&](CStringTraverser& in) { return in.countContiguousSpaces(index); });
}

// The search starts at the gap before the index and stops where the spaces begin; adding them
// leads to the next word. In "ab cd" index 4 gives 2 + 1 = 3. Index 2 would also give 3, and the
// minimum holds it at 2.
i32 EStrFindPreviousBreak(const _EStrRec* text, i32 index) {
  return ask(text, nullptr, 0, [&](CStringTraverser& in) {
    const i32 position = in.advanceN(0, index), end = in.findFirstBreak(0, position - 1);
    return std::min(end + in.countContiguousSpaces(end), position);
  });
}

// The mirror image: the search finds the next word, and the spaces before it are taken off. In "ab
// cd" index 1 gives 3 - 1 = 2. The maximum matters when the index lies among several spaces.
i32 EStrFindNextBreak(const _EStrRec* text, i32 index) {
  return ask(text, nullptr, 0, [&](CStringTraverser& in) {
    const i32 position = in.advanceN(0, index), start = in.findFirstBreakReverse(in.length(), position);
    return std::max(start - in.countContiguousSpacesReverse(start - 1), position);
  });
}
