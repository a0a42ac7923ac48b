// One span of a rich text at its place in the whole, with its font and its measures. A value. Lengths are in
// points; indexes count UTF-16 units from the run's start, unless they are said to be the whole text's.
#pragma once

#include <optional>

#include "plugin/library/rich_text/span.h"
#include "plugin/library/text/line_metrics.h"
#include "plugin/library/text/string_traverser.h"

class CRichTextState;
class CSSFontData;

class CRichTextRun : public RichTextSpan {
 public:
  // A font that the store lacks is no error: such a run has no height, and its characters are 1 em wide.
  CRichTextRun(const CAgg& span, i32 start, CosObj fontStore);
  // With the other's formatting, tags and marker.
  CRichTextRun(const CRichTextRun& other, i32 start, const _EStrRec* text);
  CRichTextRun(const CRichTextState& state, const _EStrRec* text, CosObj fontStore);
  // A copy looks its font up anew, and has no origin.
  CRichTextRun(const CRichTextRun& other);
  CRichTextRun& operator=(const CRichTextRun& other) { return *this = CRichTextRun(other); }
  CRichTextRun(CRichTextRun&&) = default;
  CRichTextRun& operator=(CRichTextRun&&) = default;

  bool compareState(const CRichTextRun& other) const { return hasFormattingOf(other); }
  bool operator==(const CRichTextRun& other) const {
    return compareState(other) && compareText(&m_span, &other.m_span);
  }

  // --- formatting; a new value marks the run as changed ---

  void setUnderlined(bool on) { changeFlag(sm_underlineKey, on); }
  void setStrikethrough(bool on) { changeFlag(sm_strikeThroughKey, on); }
  // Each turns the other off.
  void setSuperscript(bool on) { setScript(sm_superScriptKey, sm_subScriptKey, on); }
  void setSubscript(bool on) { setScript(sm_subScriptKey, sm_superScriptKey, on); }
  void setFontSize(QSFixed size);
  void setColor(const _t_PDColorValueRec& colour);
  void setAlignment(i32 alignment);
  // What the state knows. The run forgets its line end.
  void setState(const CRichTextState& state);

  // --- the font ---

  // A new value clears the font, for another to be sought. A new style doesn't mark the run.
  void setStyle(Atom style);
  void setWeight(i32 weight);
  void setStretch(Atom stretch);
  // Any list counts as new.
  void setFontFamily(const miVector<Atom>& families);
  Atom getStretch() const { return stretchOr("normal"); }

  // None of these marks the run.
  void setFont(Atom font);
  void setFont(Atom font, CosObj fontStore);
  // Takes the description's font, if that is of the run's weight, style, stretch and first family.
  bool setFontFromCSSData(const CSSFontData& description);
  void setSynthBold(bool on) { m_span[sm_synthBoldKey] = on; }
  void setSynthItalic(bool on) { m_span[sm_synthItalicKey] = on; }

  CosObj getFontStore() const { return m_fontStore; }
  // Null without a font.
  _t_PDFont* getFontObj() const { return m_font; }
  // The null object once it was forgotten: a writer then finds the font by name in its document.
  CosObj getFontDict() const { return m_fontDict; }
  void forgetFontDict() { m_fontDict = {}; }

  // --- the text, in UCS-2; an edit marks the run as changed ---

  CEStr getText() const { return m_span[sm_textKey].toEStr(); }
  void setText(const _EStrRec* text);
  void appendText(const _EStrRec* text);
  void insertText(const _EStrRec* text, i32 at) { replaceText(text, at, at); }
  // Null is empty. Indexes outside the text mean its ends.
  void replaceText(const _EStrRec* text, i32 from, i32 to);
  // Answers the characters from this one on, with the run's paragraph tag and line end.
  CRichTextRun split(i32 at);
  void merge(const CRichTextRun& other) { appendText(other.getText()); }

  std::u16string_view units() const { return m_units; }
  i32 getNChars() const { return static_cast<i32>(m_units.size()); }
  // The index behind the first such character; -1 without one.
  i32 getIndexForChar(char16_t character) const;
  bool isCharTerminated(char16_t character) const { return m_units.ends_with(character); }

  // --- the place in the whole text, whose indexes these are ---

  void setIndices(i32 start) { m_start = start; }
  i32 getCharOffset() const { return m_start; }
  i32 getEndIndex() const { return fixedmath::sum(m_start, getNChars()); }
  bool isIndexAtStart(i32 index) const { return index == m_start; }
  bool isIndexAtEnd(i32 index) const { return index == getEndIndex(); }

  void insertParagraphTag() { m_span[sm_endParagraphKey] = true; }
  void removeParagraphTag() { m_span.remove(sm_endParagraphKey); }
  void setParagraphTag(bool on) { on ? insertParagraphTag() : removeParagraphTag(); }
  bool getParagraphTag() const { return flag(sm_endParagraphKey); }

  // A run remembers one line that ended in it at the last wrap.
  void setEndsLine(bool ends, i32 lineNumber = 0, i32 endIndex = 0);
  // Whether that line ended at this index. Stores its number wherever it ended.
  bool getEndsLine(i32 endIndex, i32* lineNumber) const;
  // Renumbers that line; false without one.
  bool updateLine(i32 lineNumber);

  // Since the last wrap.
  void setChangeMarker() { m_span[sm_changeMarker] = true; }
  void clearChangeMarker() { m_span.remove(sm_changeMarker); }
  bool hasChanged() const { return flag(sm_changeMarker); }

  // --- measures; blanks are spaces and line ends ---

  // Half the font size for raised and lowered text.
  QSFixed getDisplayFontSize() const { return m_displaySize; }
  QSFixed getTextRise() const;
  QSFixed getHeight() const { return m_metrics.lineHeight(m_fontSize); }
  QSFixed getXHeight() const;
  // From the run's own baseline, and from that of its line.
  QSFixed getDisplayDescent() const { return m_metrics.descent(m_displaySize); }
  QSFixed getDescent() const { return fixedmath::sum(getTextRise(), getDisplayDescent()); }

  // 0 outside the text.
  QSFixed getWidth(i32 index) const;
  QSFixed getRunWidth(bool trimTrailingBlanks) const;
  i32 getIndexFromOffset(QSFixed offset) const;
  QSFixed getOffsetFromIndex(i32 index, bool includeTrailing) const;

  // Where the run was drawn, on the baseline of its line.
  void setOrigin(const _t_QSFixedPoint& origin) { m_origin = origin; }
  _t_QSFixedPoint getOrigin() const { return m_origin; }
  _t_QSFixedRect getBBox(bool trimBlanks) const;

 private:
  // In em.
  struct Widths {
    QSFixed total = 0, leadingBlanks = 0, trailingBlanks = 0;
  };

  bool changeFlag(Atom key, bool on);
  void setScript(Atom key, Atom otherKey, bool on);
  void clearFont();
  void storeText(const _EStrRec* text);
  void getMetrics();
  void updateSizes();
  void forgetWidths();

  CStringTraverser& traverser() const;
  const Widths& widths() const;
  QSFixed atDisplaySize(QSFixed em) const { return hostQuenSupport_FixedMul(em, m_displaySize); }

  i32 m_start = 0;
  _t_QSFixedPoint m_origin;
  CosObj m_fontStore;

  // All that follows comes from the span, and is kept for speed.
  CosObj m_fontDict;
  _t_PDFont* m_font = nullptr;
  PlainLineMetrics m_metrics;
  std::u16string m_units;
  QSFixed m_fontSize = 0, m_displaySize = 0;
  mutable std::unique_ptr<CStringTraverser> m_traverser;
  mutable std::optional<Widths> m_widths;
};
