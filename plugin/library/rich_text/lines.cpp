#include "plugin/library/rich_text/lines.h"

void CRichTextLines::setData(CRichTextRunVector runs, CosObj form, CEStr text, i32 line) {
  check(line + 1);
  m_lines.begin()[line] = {std::move(runs), form, std::move(text)};
}

void CRichTextLines::insertData(CRichTextRunVector runs, CosObj form, CEStr text, i32 line) {
  check(line);
  m_lines.insert(m_lines.begin() + line, {std::move(runs), form, std::move(text)});
}

void CRichTextLines::assign(const CRichTextLines& other, i32 first, i32 count) {
  first = std::clamp(first, 0, other.size());
  count = std::clamp(count, 0, other.size() - first);
  m_lines = miVector<Line>(other.m_lines.begin() + first, other.m_lines.begin() + first + count);
}

RichTextAlignment GetExtentsForRichTextLines(const CRichTextLines& lines, QSFixed* width, QSFixed* height) {
  RichTextAlignment alignment = kRichTextLeft;
  QSFixed widest = 0;
  i64 total = 0;
  for (i32 line = 0; line < lines.size(); ++line) {
    if (const QSFixed lineWidth = lines[line].getLineWidth(false); lineWidth > widest) {
      widest = lineWidth;
      alignment = lines[line].getAlignment();
    }
    total += lines[line].getLineHeight();
  }
  if (lines.size() > 0) {
    const CRichTextRunVector& last = lines[lines.size() - 1];
    if (!last.empty() && last.back().isCharTerminated(u'\r')) total += last.getLineHeight();
    total -= 2 * i64{last.getLineDescent()};
  }
  *width = fixedmath::sum(widest, 1);
  *height = saturate<QSFixed>(total);
  return alignment;
}
