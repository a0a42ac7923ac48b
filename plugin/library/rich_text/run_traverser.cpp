/*
 * Joins the texts of the runs into one string and leads a position in it back to the run and the
 * character it came from. takeRuns prepares the runs, whether owned or borrowed, and reads their
 * text once. Width and break queries then share the cursor m_current, which setState moves.
 * Cutting a run at a line break changes neither text nor indexes, so the string stays valid.
 */
#include "plugin/library/rich_text/run_traverser.h"

CRichTextStringTraverser::CRichTextStringTraverser(const CAgg::Vector& spans, CosObj fontStore,
                                                   bool splitAtBreaks)
    : m_splitsAtBreaks(splitAtBreaks) {
  for (const CAgg& span : spans) m_ownRuns.emplace_back(span, 0, fontStore);
  takeRuns(fontStore, true);
}

CRichTextStringTraverser::CRichTextStringTraverser(CRichTextRunVector* runs, CosObj fontStore,
                                                   bool splitAtBreaks)
    : m_runs(runs), m_splitsAtBreaks(splitAtBreaks) {
  takeRuns(fontStore, false);
}

void CRichTextStringTraverser::takeRuns(CosObj fontStore, bool anyDocFont) {
  runs().updateIndices();
  runs().realizeFonts(hostCos_ObjGetDoc(fontStore), nullptr, false, anyDocFont);
  setText(EStrGetUnits(runs().getLineText()));
}

// An index on a boundary belongs to the run behind it: with "abc" and "de", 3 gives position 1,
// and so does 9, while -1 gives 0. Callers that read the run need at least one.
CRichTextRunVector::Position CRichTextStringTraverser::setState(i32 index) {
  while (m_current + 1 < runs().size() && runs()[m_current].getEndIndex() <= index) ++m_current;
  while (m_current > 0 && runs()[m_current].getCharOffset() > index) --m_current;
  return m_current;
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
  // A break at a run's end needs no cut. After one, the current run is the part behind the break.
  if (m_splitsAtBreaks && !runAt(position).isIndexAtEnd(position + 1))
    m_current = runs().getRunAtIndex(position + 1, true, false);
}

CRichTextRunVector CRichTextStringTraverser::getTextRuns(i32 from, i32 to) {
  CRichTextRunVector pieces;
  if (from == 0 && to == 0 && !runs().empty()) pieces.emplace_back(runs()[m_current], 0, nullptr);
  to = std::min(to, length());
  for (i32 start = std::max(from, 0); start < to;) {
    const CRichTextRun& run = runAt(start);
    const i32 end = std::min(run.getEndIndex(), to);
    // With runs "abc" and "de", the range 1 to 4 gives "bc" starting at 1 and "d" starting at 3.
    pieces.emplace_back(run, start, EStrNewFromUnits({text().begin() + start, text().begin() + end}));
    start = end;
  }
  return pieces;
}
