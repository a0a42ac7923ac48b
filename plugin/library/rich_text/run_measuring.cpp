// The widths, heights and box of a run.
#include "plugin/library/rich_text/run.h"

using fixedmath::difference;
using fixedmath::sum;

QSFixed CRichTextRun::getTextRise() const {
  // Four fifths of the display size: raised 12 point text shows at 6 and rises by 4.8. Lowered
  // text sinks by a quarter of it, here 1.5.
  if (isSuperscript()) return hostQuenSupport_FixedDiv(m_displaySize, kFixedOne * 5 / 4);
  return isSubscript() ? -(m_displaySize / 4) : 0;
}

QSFixed CRichTextRun::getXHeight() const {
  return sum(m_metrics.xHeight(m_fontSize), m_metrics.boxBottom(m_fontSize));
}

QSFixed CRichTextRun::getWidth(i32 index) const {
  return index >= 0 && index < getNChars() ? atDisplaySize(traverser().getWidth(index)) : 0;
}

QSFixed CRichTextRun::getRunWidth(bool trimTrailingBlanks) const {
  // A run of blanks alone comes to 0 when trimmed, since its trailing blanks make up the total.
  return difference(widths().total, trimTrailingBlanks ? widths().trailingBlanks : 0);
}

i32 CRichTextRun::getIndexFromOffset(QSFixed offset) const {
  QSFixed inEm = hostQuenSupport_FixedDiv(offset, m_displaySize);
  return traverser().indexFromOffset(&inEm, nullptr);
}

QSFixed CRichTextRun::getOffsetFromIndex(i32 index, bool includeTrailing) const {
  return atDisplaySize(traverser().offsetFromIndex(index, nullptr, includeTrailing));
}

_t_QSFixedRect CRichTextRun::getBBox(bool trimBlanks) const {
  _t_QSFixedRect box;
  QFFixedRectSet(&box, m_origin.h, sum(m_origin.v, getDescent()), sum(m_origin.h, getRunWidth(false)),
                 sum(i64{m_origin.v} + getTextRise(), m_metrics.boxTop(m_displaySize)));
  if (trimBlanks) {
    box.left = sum(box.left, widths().leadingBlanks);
    box.right = difference(box.right, widths().trailingBlanks);
  }
  return box;
}

CStringTraverser& CRichTextRun::traverser() const {
  // Made at the first measuring, from the text and font of that moment, so a change of either has
  // to call forgetWidths.
  if (!m_traverser) m_traverser = CStringTraverser::CreateStringTraverser(getText(), m_font);
  return *m_traverser;
}

// Each character is rounded by itself, as where lines are wrapped: a box of this width then has room for all.
const CRichTextRun::Widths& CRichTextRun::widths() const {
  if (m_widths) return *m_widths;
  Widths widths;
  bool isLeading = true;
  for (i32 index = 0; index < getNChars(); ++index) {
    const CClass characterClass = traverser().getCClass(index);
    const bool isBlank = characterClass == CClass::WS || IsLineEndChar(characterClass);
    // Already at the display size, so the sums are in points; that is why updateSizes has to drop
    // them.
    const QSFixed width = getWidth(index);
    isLeading = isLeading && isBlank;
    widths.total = sum(widths.total, width);
    // A character that isn't blank starts this sum anew. For " ab " with widths 3, 5, 5 and 3 the
    // total is 16, and the leading and trailing blanks are 3 each.
    widths.trailingBlanks = isBlank ? sum(widths.trailingBlanks, width) : 0;
    if (isLeading) widths.leadingBlanks = widths.total;
  }
  return m_widths.emplace(widths);
}

void CRichTextRun::forgetWidths() {
  m_traverser.reset();
  m_widths.reset();
}
