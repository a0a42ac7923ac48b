// The formatting that several runs have in common: what a toolbar shows of a selection, and what it applies
// to one. A value.
#pragma once

#include "plugin/library/rich_text/span.h"

class CRichTextRun;

class CRichTextState : public RichTextSpan {
 public:
  // An attribute that isn't known is mixed, or was never set.
  struct Known {
    bool underline = false, strikethrough = false, superscript = false, subscript = false;
    bool fontSize = false, colour = false, font = false, alignment = false;
    bool style = false, weight = false, fontFamily = false, stretch = false;
    bool operator==(const Known&) const = default;
  };

  // Both know nothing.
  CRichTextState() = default;
  explicit CRichTextState(const CAgg& span) : RichTextSpan(span) {}

  const Known& known() const { return m_known; }
  bool operator==(const CRichTextState& other) const {
    return m_known == other.m_known && hasFormattingOf(other);
  }
  // A run has "normal" instead.
  Atom getStretch() const { return stretchOr("Normal"); }

  // Knows all of the run.
  void set(const CRichTextRun& run);
  // Forgets whatever the run has otherwise. Of families only the first counts, where both have one.
  void update(const CRichTextRun& run);

  // --- each makes its attribute known ---

  void setUnderlined(bool on) { store(sm_underlineKey, on, m_known.underline); }
  void setStrikethrough(bool on) { store(sm_strikeThroughKey, on, m_known.strikethrough); }
  // Each turns the other off.
  void setSuperscript(bool on);
  void setSubscript(bool on);
  void setFontSize(QSFixed size);
  void setColor(const _t_PDColorValueRec& colour);
  void setAlignment(i32 alignment);
  void setFont(Atom font) { store(sm_textFontKey, font, m_known.font); }
  // A new value clears the font, and so does any list of families.
  void setStyle(Atom style);
  void setWeight(i32 weight);
  void setStretch(Atom stretch);
  void setFontFamily(const miVector<Atom>& families);

 private:
  void store(Atom key, CAgg value, bool& isKnown);

  Known m_known;
};
