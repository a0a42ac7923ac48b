#include "plugin/library/rich_text/run_traverser.h"

CRichTextStringTraverser::CRichTextStringTraverser(const CAgg::Vector& spans, CosObj fontStore,
                                                   bool splitAtBreaks)
    : splitsAtBreaks_(splitAtBreaks) {
  for (const CAgg& span : spans) ownRuns_.emplace_back(span, 0, fontStore);
  takeRuns(fontStore, true);
}

CRichTextStringTraverser::CRichTextStringTraverser(CRichTextRunVector* runs, CosObj fontStore,
                                                   bool splitAtBreaks)
    : runs_(runs), splitsAtBreaks_(splitAtBreaks) {
  takeRuns(fontStore, false);
}

void CRichTextStringTraverser::takeRuns(CosObj fontStore, bool anyDocFont) {
  runs().updateIndices();
  runs().realizeFonts(hostCos_ObjGetDoc(fontStore), nullptr, false, anyDocFont);
  setText(EStrGetUnits(runs().getLineText()));
}

CRichTextRunVector::Position CRichTextStringTraverser::setState(i32 index) {
  while (current_ + 1 < runs().size() && runs()[current_].getEndIndex() <= index) ++current_;
  while (current_ > 0 && runs()[current_].getCharOffset() > index) --current_;
  return current_;
}

QSFixed CRichTextStringTraverser::getWidth(i32 position) {
  const CRichTextRun& run = runAt(position);
  return run.getWidth(position - run.getCharOffset());
}

bool CRichTextStringTraverser::isLineBreak(i32 position) {
  const CRichTextRun& run = runAt(position);
  return (run.isIndexAtEnd(position + 1) && run.getParagraphTag()) || CStringTraverser::isLineBreak(position);
}

void CRichTextStringTraverser::setLineBreak(i32 position) {
  if (splitsAtBreaks_ && !runAt(position).isIndexAtEnd(position + 1))
    current_ = runs().getRunAtIndex(position + 1, true, false);
}

CRichTextRunVector CRichTextStringTraverser::getTextRuns(i32 from, i32 to) {
  CRichTextRunVector pieces;
  if (from == 0 && to == 0 && !runs().empty()) pieces.emplace_back(runs()[current_], 0, nullptr);
  to = std::min(to, length());
  for (i32 start = std::max(from, 0); start < to;) {
    const CRichTextRun& run = runAt(start);
    const i32 end = std::min(run.getEndIndex(), to);
    pieces.emplace_back(run, start, EStrNewFromUnits({text().begin() + start, text().begin() + end}));
    start = end;
  }
  return pieces;
}
