// The runs of one rich text while it is edited, or of one line of it. An index counts the characters of all
// runs; a position is the number of a run, and size() is that of none.
#pragma once

#include "plugin/library/rich_text/run.h"
#include "plugin/library/rich_text/state.h"

class CRichTextRunVector : public miVector<CRichTextRun> {
 public:
  using Position = size_t;

  // --- spans and text ---

  // Appends a changed run for each span. Their indexes begin at 0, whatever runs there are.
  void setRunsFromCAgg(const CAgg::Vector& spans, CosObj fontStore);
  // Replaces what `out` holds.
  void getCAggFromRuns(CAgg::Vector& out) const;
  void getCharacterData(CEStr& out) const;
  CEStr getLineText() const;
  i32 getCharLen() const;

  // Whether any run is marked.
  bool hasChanged(bool clear);
  void clearChangeMarkers();

  // --- finding ---

  // The run that holds the character; with `endSide` the one before, where that ends at the index. With
  // `split` the index becomes the boundary of two runs first.
  Position getRunAtIndex(i32 index, bool split, bool endSide);
  // Makes each run begin where the one before ends.
  void updateIndices();
  CRichTextState getStateInRange(i32 from, i32 to) const;
  // Appends to `dest`, which isn't renumbered. The copies remember no line ends.
  void copyRunsInRange(CRichTextRunVector& dest, i32 from, i32 to) const;

  // --- editing; each leaves the runs renumbered, and marked where they changed ---

  // Each run of the range keeps its formatting for as many characters as it had, the last takes the rest.
  // Nothing for an empty range.
  void replaceText(const _EStrRec* text, i32 from, i32 to);
  // The run's own paragraph tag is dropped. Where the formatting is the same, only its text is taken.
  void insertRun(CRichTextRun run, i32 at);
  // A run without characters deletes the range.
  void insertRun(CRichTextRun run, i32 from, i32 to);
  // The other's last run may gain or lose its paragraph tag, as the end of the range has one.
  void insertRunVector(CRichTextRunVector& other, i32 from, i32 to);
  // Joins neighbours of equal formatting from one position to the other, but none across a paragraph's end.
  void mergeRuns(Position first, Position last);
  // Makes each carriage return the end of a run with a paragraph tag. Answers whether any run was cut.
  bool carriageReturnsToParagraphs();

  // --- measuring as one line, in points ---

  i32 getIndexFromOffset(QSFixed offset) const;
  QSFixed getOffsetFromIndex(i32 index, bool includeTrailing) const;
  QSFixed getLineWidth(bool trimTrailingBlanks) const;
  QSFixed getLineHeight() const;
  // 0 or negative.
  QSFixed getLineDescent() const { return leastOf(&CRichTextRun::getDescent); }
  QSFixed getLineDisplayDescent() const { return leastOf(&CRichTextRun::getDisplayDescent); }
  // Around the runs where they were drawn. Without runs each side lies at the opposite limit of numbers.
  _t_QSFixedRect getLineBBox(bool trimBlanks = false) const;
  // That of the first run.
  RichTextAlignment getAlignment() const { return empty() ? kRichTextLeft : front().getAlignment(); }
  // How far its alignment moves the line from the left of the box.
  QSFixed getTweak(const _t_QSFixedRect& box) const;

  // --- fonts ---

  // Gives each run a font of the document's default store: the one it names, copied or made where that is
  // missing, else one that fits its families, weight, style and stretch. The descriptions by which those were
  // sought are appended to `cssFonts`, which may be null; they carry `cssFlag`. With `anyDocFont` an
  // embedded font of the document will do whatever its licence says.
  void realizeFonts(_t_CosDoc* doc, miVector<CSSFontData>* cssFonts, bool cssFlag, bool anyDocFont);
  // Only copies the named fonts that the document lacks; the runs stay as they are.
  void copyFontsToDR(_t_CosDoc* doc) const;

 private:
  struct Place {
    Position run = 0;
    i32 offset = 0;
  };

  Place locate(i32 index) const;
  Position findRun(i32 index, bool endSide) const;
  // Answers whether a run had to be cut.
  bool splitAt(i32 index);
  iterator iteratorAt(Position position) { return begin() + static_cast<difference_type>(position); }
  void spreadText(std::u16string_view text, Position first, Position end);
  void eraseRuns(Position first, Position end);
  QSFixed leastOf(QSFixed (CRichTextRun::*measure)() const) const;
};
