/*
 * Compares each line of a running wrap with what its runs remember, and edits the list of lines to
 * match. Changed lines are inserted before the old ones; once a line ends where an old one did,
 * the old ones they replace are erased. The lines skipped before the wrap are counted once, at the
 * first line, and added to each index after that. setLineEnd clears the change markers that
 * notifyLineWrap reads, so a line must be notified first.
 */
#include "plugin/library/rich_text/wrap_monitor.h"

// Answers whether the wrap has to go on.
bool RichTextWrapMonitor::notifyLineWrap(i32 lineStart, i32 lineEnd, i32 lineIndex) {
  // Counted before anything is inserted, while the list still has the old lines.
  if (!m_skippedLines) m_skippedLines = countSkippedLines(lineStart);
  const i32 line = lineIndex + skipped();
  CRichTextRunVector runs = m_traverser.getTextRuns(lineStart, lineEnd);
  CEStr text = runs.getLineText();
  m_lines.check(line + 1);

  const bool isChanged = runs.hasChanged(true) || m_isForced;
  m_hasMetChange |= isChanged;
  i32 oldLine = -1;
  // An empty line has no last character whose run could be asked.
  if (isChanged || (lineStart < lineEnd && !endsLine(lineEnd, &oldLine))) {
    noteChanged(line);
    m_lines.insertData(std::move(runs), CosObj(), std::move(text), line);
    ++m_insertedLines;
    return true;
  }

  // A line ended here before, so from here on the old lines hold, up to the next edit.
  eraseReplacedLines(line, oldLine);
  // The runs may differ without being marked as changed. Equal ones leave the line untouched, and
  // its form with it.
  if (!std::ranges::equal(runs, m_lines[line])) {
    noteChanged(line);
    m_lines.setData(std::move(runs), CosObj(), std::move(text), line);
  }
  // Before the first change the wrap goes on to find it; after that, as long as changed runs
  // remain.
  return !m_hasMetChange || hasChangesFrom(lineEnd);
}

// A start within a line counts that line too: with lengths 10 and 8, 10 gives 1 and 12 gives 2.
i32 RichTextWrapMonitor::countSkippedLines(i32 lineStart) const {
  i32 count = 0;
  while (lineStart > 0 && count < m_lines.size()) lineStart -= m_lines[count++].getCharLen();
  return count;
}

bool RichTextWrapMonitor::endsLine(i32 lineEnd, i32* oldLine) {
  return m_traverser.runs()[m_traverser.setState(lineEnd - 1)].getEndsLine(lineEnd, oldLine);
}

// The old number comes from a span, and may name a line that isn't there.
void RichTextWrapMonitor::eraseReplacedLines(i32 line, i32 oldLine) {
  for (; i64{m_insertedLines} + oldLine > line && line < m_lines.size(); --m_insertedLines)
    m_lines.erase(line);
  m_lines.check(line + 1);
}

bool RichTextWrapMonitor::hasChangesFrom(i32 index) {
  const std::span<const CRichTextRun> runs = m_traverser.runs();
  return !runs.empty() &&
         std::ranges::any_of(runs.subspan(m_traverser.setState(index)), &CRichTextRun::hasChanged);
}

void RichTextWrapMonitor::noteChanged(i32 line) {
  if (m_firstChanged < 0) m_firstChanged = line;
  m_lastChanged = line;
}

void RichTextWrapMonitor::setLineEnd(i32 lineStart, i32 lineEnd, i32 lineIndex) {
  const auto first = m_traverser.setState(lineStart), last = m_traverser.setState(lineEnd - 1);
  for (auto position = first; position <= last; ++position) {
    CRichTextRun& run = m_traverser.runs()[position];
    // Of the line's runs, the last one is marked as ending it.
    run.setEndsLine(position == last, lineIndex + skipped(), lineEnd);
    run.clearChangeMarker();
  }
}

// By the lines, not by counting runs: one that wasn't cut holds several line ends, and remembers the last.
void RichTextWrapMonitor::synchronizeLineEnds(i32 position, i32 lineIndex) {
  // Gives the old lines behind the wrap their present numbers, which an edit may have shifted.
  for (i32 line = lineIndex + skipped() + 1; line < m_lines.size() && position < m_traverser.length();
       ++line) {
    position += m_lines[line].getCharLen();
    m_traverser.runs()[m_traverser.setState(position - 1)].updateLine(line);
  }
}

void RichTextWrapMonitor::notifyWrapEnd(i32 lineCount) {
  // Taken before the resize, so that lines about to be dropped are drawn anew as well.
  m_lastChanged = m_lines.size() - 1;
  m_lines.resize(skipped() + lineCount);
}

void RichTextWrapMonitor::getWrapLineRange(i32* first, i32* last) const {
  *first = m_firstChanged;
  *last = m_lastChanged;
}

i32 EStrWrapRichText(CRichTextStringTraverser* traverser, QSFixed width, miVector<CEStr>* lines,
                     RichTextWrapMonitor* monitor, i32 fromIndex, i32 maxLines) {
  CStringTraverser::Lines wrapped;
  traverser->wrapFromIndex(lines ? &wrapped : nullptr, width, fromIndex, maxLines, monitor);
  for (const std::u16string& line : wrapped) lines->push_back(EStrNewFromUnits(line));
  return static_cast<i32>(wrapped.size());
}
