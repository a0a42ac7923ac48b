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
      : traverser_(*traverser), lines_(*lines) {}

  // Takes every line as changed. For a new width, and for lines other than those that the runs remember.
  void setForce(bool force) { isForced_ = force; }

  bool notifyLineWrap(i32 lineStart, i32 lineEnd, i32 lineIndex) override;
  void setLineEnd(i32 lineStart, i32 lineEnd, i32 lineIndex) override;
  void notifyWrapEnd(i32 lineCount) override;
  void synchronizeLineEnds(i32 position, i32 lineIndex) override;

  // How many of the lines lie before this character.
  i32 countSkippedLines(i32 lineStart) const;
  // The first and the last line to be drawn anew; -1 for none.
  void getWrapLineRange(i32* first, i32* last) const;
  CRichTextRunVector& getLine(i32 line) { return lines_[line]; }
  i32 getNLines() const { return lines_.size(); }

 private:
  bool endsLine(i32 lineEnd, i32* oldLine);
  void eraseReplacedLines(i32 line, i32 oldLine);
  bool hasChangesFrom(i32 index);
  void noteChanged(i32 line);
  i32 skipped() const { return skippedLines_.value_or(0); }

  CRichTextStringTraverser& traverser_;
  CRichTextLines& lines_;
  std::optional<i32> skippedLines_;  // before the start of this wrap
  i32 insertedLines_ = 0;            // less those erased
  i32 firstChanged_ = -1, lastChanged_ = -1;
  bool hasMetChange_ = false;
  bool isForced_ = false;
};

// Wraps from the index on; maxLines 0 is no limit. Appends the texts of the lines and answers how many,
// unless `lines` is null. The monitor may be null too.
i32 EStrWrapRichText(CRichTextStringTraverser* traverser, QSFixed width, miVector<CEStr>* lines,
                     RichTextWrapMonitor* monitor, i32 fromIndex, i32 maxLines);
