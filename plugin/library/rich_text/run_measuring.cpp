// The widths, heights and box of a run.
#include "plugin/library/rich_text/run.h"

using fixedmath::difference;
using fixedmath::sum;

QSFixed CRichTextRun::getTextRise() const {
  if (isSuperscript()) return hostQuenSupport_FixedDiv(displaySize_, kFixedOne * 5 / 4);
  return isSubscript() ? -(displaySize_ / 4) : 0;
}

QSFixed CRichTextRun::getXHeight() const {
  return sum(metrics_.xHeight(fontSize_), metrics_.boxBottom(fontSize_));
}

QSFixed CRichTextRun::getWidth(i32 index) const {
  return index >= 0 && index < getNChars() ? atDisplaySize(traverser().getWidth(index)) : 0;
}

QSFixed CRichTextRun::getRunWidth(bool trimTrailingBlanks) const {
  return difference(widths().total, trimTrailingBlanks ? widths().trailingBlanks : 0);
}

i32 CRichTextRun::getIndexFromOffset(QSFixed offset) const {
  QSFixed inEm = hostQuenSupport_FixedDiv(offset, displaySize_);
  return traverser().indexFromOffset(&inEm, nullptr);
}

QSFixed CRichTextRun::getOffsetFromIndex(i32 index, bool includeTrailing) const {
  return atDisplaySize(traverser().offsetFromIndex(index, nullptr, includeTrailing));
}

_t_QSFixedRect CRichTextRun::getBBox(bool trimBlanks) const {
  _t_QSFixedRect box;
  QFFixedRectSet(&box, origin_.h, sum(origin_.v, getDescent()), sum(origin_.h, getRunWidth(false)),
                 sum(i64{origin_.v} + getTextRise(), metrics_.boxTop(displaySize_)));
  if (trimBlanks) {
    box.left = sum(box.left, widths().leadingBlanks);
    box.right = difference(box.right, widths().trailingBlanks);
  }
  return box;
}

CStringTraverser& CRichTextRun::traverser() const {
  if (!traverser_) traverser_ = CStringTraverser::CreateStringTraverser(getText(), font_);
  return *traverser_;
}

// Each character is rounded by itself, as where lines are wrapped: a box of this width then has room for all.
const CRichTextRun::Widths& CRichTextRun::widths() const {
  if (widths_) return *widths_;
  Widths widths;
  bool isLeading = true;
  for (i32 index = 0; index < getNChars(); ++index) {
    const CClass characterClass = traverser().getCClass(index);
    const bool isBlank = characterClass == CClass::WS || IsLineEndChar(characterClass);
    const QSFixed width = getWidth(index);
    isLeading = isLeading && isBlank;
    widths.total = sum(widths.total, width);
    widths.trailingBlanks = isBlank ? sum(widths.trailingBlanks, width) : 0;
    if (isLeading) widths.leadingBlanks = widths.total;
  }
  return widths_.emplace(widths);
}

void CRichTextRun::forgetWidths() {
  traverser_.reset();
  widths_.reset();
}
