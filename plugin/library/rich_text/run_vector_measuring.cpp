// The measures of runs that stand in one line.
#include <limits>

#include "plugin/library/rich_text/run_vector.h"

using fixedmath::difference;
using fixedmath::sum;

// Walks the runs with a growing left edge and hands the remainder to the first run whose right
// edge reaches the offset. An offset right on a border thus goes to the earlier run: with widths
// 10 and 20, offset 10 asks the first run for 10, and offset 15 asks the second for 5. Past the
// last run the answer is the number of characters.
i32 CRichTextRunVector::getIndexFromOffset(QSFixed offset) const {
  i32 index = 0;
  QSFixed left = 0;
  for (const CRichTextRun& run : *this) {
    const QSFixed right = sum(left, run.getRunWidth(false));
    if (right >= offset) return index + run.getIndexFromOffset(difference(offset, left));
    index += run.getNChars();
    left = right;
  }
  return index;
}

QSFixed CRichTextRunVector::getOffsetFromIndex(i32 index, bool includeTrailing) const {
  const auto [holder, rest] = locate(index);
  // The index lies behind the last run, so there is none to ask. The flag turns round here, since
  // getLineWidth takes what to trim and not what to include.
  if (holder == size()) return getLineWidth(!includeTrailing);
  QSFixed offset = rest ? (*this)[holder].getOffsetFromIndex(rest, includeTrailing) : 0;
  for (Position run = 0; run < holder; ++run) offset = sum(offset, (*this)[run].getRunWidth(false));
  return offset;
}

QSFixed CRichTextRunVector::getLineWidth(bool trimTrailingBlanks) const {
  QSFixed width = 0;
  for (const CRichTextRun& run : *this)
    width = sum(width, run.getRunWidth(trimTrailingBlanks && &run == &back()));
  return width;
}

QSFixed CRichTextRunVector::getLineHeight() const {
  QSFixed height = 0;
  for (const CRichTextRun& run : *this) height = std::max(height, run.getHeight());
  return height;
}

// Starts from 0, so the answer is 0 or negative, and 0 without runs.
QSFixed CRichTextRunVector::leastOf(QSFixed (CRichTextRun::*measure)() const) const {
  QSFixed least = 0;
  for (const CRichTextRun& run : *this) least = std::min(least, (run.*measure)());
  return least;
}

_t_QSFixedRect CRichTextRunVector::getLineBBox(bool trimBlanks) const {
  constexpr QSFixed kLeast = std::numeric_limits<QSFixed>::min(), kMost = std::numeric_limits<QSFixed>::max();
  _t_QSFixedRect all;
  // Starts inside out, so that the first box replaces all four sides. Without runs it stays so.
  QFFixedRectSet(&all, kMost, kMost, kLeast, kLeast);
  for (const CRichTextRun& run : *this) {
    const _t_QSFixedRect box = run.getBBox(trimBlanks);
    QFFixedRectSet(&all, std::min(all.left, box.left), std::min(all.bottom, box.bottom),
                   std::max(all.right, box.right), std::max(all.top, box.top));
  }
  return all;
}

// How far to shift the line to the right within the box. With a box of 100 and a line of 60 that
// is 40 for right and 20 for centre. Trailing blanks are left out, or they would push the visible
// text off its edge.
QSFixed CRichTextRunVector::getTweak(const _t_QSFixedRect& box) const {
  const RichTextAlignment alignment = getAlignment();
  if (alignment == kRichTextLeft) return 0;
  const QSFixed slack = difference(fixedmath::width(box), getLineWidth(true));
  return alignment == kRichTextRight ? slack : hostQuenSupport_FixedDiv(slack, 2 * kFixedOne);
}
