#include "plugin/library/rich_text/wrap_monitor.h"

bool RichTextWrapMonitor::notifyLineWrap(i32 lineStart, i32 lineEnd, i32 lineIndex) {
  if (!skippedLines_) skippedLines_ = countSkippedLines(lineStart);
  const i32 line = lineIndex + skipped();
  CRichTextRunVector runs = traverser_.getTextRuns(lineStart, lineEnd);
  CEStr text = runs.getLineText();
  lines_.check(line + 1);

  const bool isChanged = runs.hasChanged(true) || isForced_;
  hasMetChange_ |= isChanged;
  i32 oldLine = -1;
  if (isChanged || (lineStart < lineEnd && !endsLine(lineEnd, &oldLine))) {
    noteChanged(line);
    lines_.insertData(std::move(runs), CosObj(), std::move(text), line);
    ++insertedLines_;
    return true;
  }

  // A line ended here before, so from here on the old lines hold, up to the next edit.
  eraseReplacedLines(line, oldLine);
  if (!std::ranges::equal(runs, lines_[line])) {
    noteChanged(line);
    lines_.setData(std::move(runs), CosObj(), std::move(text), line);
  }
  return !hasMetChange_ || hasChangesFrom(lineEnd);
}

i32 RichTextWrapMonitor::countSkippedLines(i32 lineStart) const {
  i32 count = 0;
  while (lineStart > 0 && count < lines_.size()) lineStart -= lines_[count++].getCharLen();
  return count;
}

bool RichTextWrapMonitor::endsLine(i32 lineEnd, i32* oldLine) {
  return traverser_.runs()[traverser_.setState(lineEnd - 1)].getEndsLine(lineEnd, oldLine);
}

// The old number comes from a span, and may name a line that isn't there.
void RichTextWrapMonitor::eraseReplacedLines(i32 line, i32 oldLine) {
  for (; i64{insertedLines_} + oldLine > line && line < lines_.size(); --insertedLines_) lines_.erase(line);
  lines_.check(line + 1);
}

bool RichTextWrapMonitor::hasChangesFrom(i32 index) {
  const std::span<const CRichTextRun> runs = traverser_.runs();
  return !runs.empty() &&
         std::ranges::any_of(runs.subspan(traverser_.setState(index)), &CRichTextRun::hasChanged);
}

void RichTextWrapMonitor::noteChanged(i32 line) {
  if (firstChanged_ < 0) firstChanged_ = line;
  lastChanged_ = line;
}

void RichTextWrapMonitor::setLineEnd(i32 lineStart, i32 lineEnd, i32 lineIndex) {
  const auto first = traverser_.setState(lineStart), last = traverser_.setState(lineEnd - 1);
  for (auto position = first; position <= last; ++position) {
    CRichTextRun& run = traverser_.runs()[position];
    run.setEndsLine(position == last, lineIndex + skipped(), lineEnd);
    run.clearChangeMarker();
  }
}

// By the lines, not by counting runs: one that wasn't cut holds several line ends, and remembers the last.
void RichTextWrapMonitor::synchronizeLineEnds(i32 position, i32 lineIndex) {
  for (i32 line = lineIndex + skipped() + 1; line < lines_.size() && position < traverser_.length(); ++line) {
    position += lines_[line].getCharLen();
    traverser_.runs()[traverser_.setState(position - 1)].updateLine(line);
  }
}

void RichTextWrapMonitor::notifyWrapEnd(i32 lineCount) {
  lastChanged_ = lines_.size() - 1;
  lines_.resize(skipped() + lineCount);
}

void RichTextWrapMonitor::getWrapLineRange(i32* first, i32* last) const {
  *first = firstChanged_;
  *last = lastChanged_;
}

i32 EStrWrapRichText(CRichTextStringTraverser* traverser, QSFixed width, miVector<CEStr>* lines,
                     RichTextWrapMonitor* monitor, i32 fromIndex, i32 maxLines) {
  CStringTraverser::Lines wrapped;
  traverser->wrapFromIndex(lines ? &wrapped : nullptr, width, fromIndex, maxLines, monitor);
  for (const std::u16string& line : wrapped) lines->push_back(EStrNewFromUnits(line));
  return static_cast<i32>(wrapped.size());
}
