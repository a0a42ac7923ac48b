// Brings the lines of a rich text up to date while it is wrapped. The runs remember where lines ended and
// which of them changed, so lines that stay the same keep their forms, and the wrap ends once the rest is as
// it was.
#pragma once

#include "plugin/library/rich_text/lines.h"
#include "plugin/library/rich_text/run_traverser.h"

class RichTextWrapMonitor : public WrapMonitor {
 public:
  // For one wrap. Both stay the caller's.
  RichTextWrapMonitor(CRichTextStringTraverser* traverser, CRichTextLines* lines)
      : m_traverser(*traverser), m_lines(*lines) {}

  // Takes every line as changed. For a new width, and for lines other than those that the runs remember.
  void setForce(bool force) { m_isForced = force; }

  bool notifyLineWrap(i32 lineStart, i32 lineEnd, i32 lineIndex) override;
  void setLineEnd(i32 lineStart, i32 lineEnd, i32 lineIndex) override;
  void notifyWrapEnd(i32 lineCount) override;
  void synchronizeLineEnds(i32 position, i32 lineIndex) override;

  // How many of the lines lie before this character.
  i32 countSkippedLines(i32 lineStart) const;
  // The first and the last line to be drawn anew; -1 for none.
  void getWrapLineRange(i32* first, i32* last) const;
  CRichTextRunVector& getLine(i32 line) { return m_lines[line]; }
  i32 getNLines() const { return m_lines.size(); }

 private:
  bool endsLine(i32 lineEnd, i32* oldLine);
  void eraseReplacedLines(i32 line, i32 oldLine);
  bool hasChangesFrom(i32 index);
  void noteChanged(i32 line);
  i32 skipped() const { return m_skippedLines.value_or(0); }

  CRichTextStringTraverser& m_traverser;
  CRichTextLines& m_lines;
  std::optional<i32> m_skippedLines;  // before the start of this wrap
  i32 m_insertedLines = 0;            // less those erased
  i32 m_firstChanged = -1, m_lastChanged = -1;
  bool m_hasMetChange = false;
  bool m_isForced = false;
};

// Wraps from the index on; maxLines 0 is no limit. Appends the texts of the lines and answers how many,
// unless `lines` is null. The monitor may be null too.
i32 EStrWrapRichText(CRichTextStringTraverser* traverser, QSFixed width, miVector<CEStr>* lines,
                     RichTextWrapMonitor* monitor, i32 fromIndex, i32 maxLines);
