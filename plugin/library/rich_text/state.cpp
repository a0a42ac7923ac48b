/*
 * Holds one set of formatting and, for each attribute, whether it is known to be common. To sum up
 * a selection, call set with the first run and update with each further one. The values stay those
 * of the first run while update clears flags. The setters store a value and make its flag true
 * again, whatever the runs had.
 */
#include "plugin/library/rich_text/state.h"

#include "plugin/foundation/geometry/colour.h"
#include "plugin/library/rich_text/run.h"

void CRichTextState::set(const CRichTextRun& run) {
  m_span = run.getSpan();
  // One for each field of Known; a field added there without one here would start as unknown.
  m_known = {true, true, true, true, true, true, true, true, true, true, true, true};
}

// A flag once cleared stays so: for sizes 12, 14 and 12 the second run clears it and the third
// doesn't bring it back. Without set before it, nothing becomes known.
void CRichTextState::update(const CRichTextRun& run) {
  m_known.underline &= isUnderlined() == run.isUnderlined();
  m_known.strikethrough &= isStrikethrough() == run.isStrikethrough();
  m_known.superscript &= isSuperscript() == run.isSuperscript();
  m_known.subscript &= isSubscript() == run.isSubscript();
  m_known.fontSize &= getFontSize() == run.getFontSize();
  m_known.font &= getFont() == run.getFont();
  m_known.alignment &= getAlignment() == run.getAlignment();
  m_known.style &= getStyle() == run.getStyle();
  m_known.weight &= getWeight() == run.getWeight();
  m_known.stretch &= getStretch() == run.getStretch();

  const miVector<Atom> families = getFontFamily(), itsFamilies = run.getFontFamily();
  if (!families.empty() && !itsFamilies.empty()) m_known.fontFamily &= families[0] == itsFamilies[0];
  const _t_PDColorValueRec colour = getColor(), itsColour = run.getColor();
  m_known.colour &= QFPDColorValueEqual(&colour, &itsColour);
}

void CRichTextState::store(Atom key, CAgg value, bool& isKnown) {
  m_span[key] = std::move(value);
  isKnown = true;
}

void CRichTextState::setSuperscript(bool on) {
  // The two setters call each other, but the inner call passes false and so ends there. Turning
  // one off leaves the other alone.
  if (on) setSubscript(false);
  store(sm_superScriptKey, on, m_known.superscript);
}

void CRichTextState::setSubscript(bool on) {
  if (on) setSuperscript(false);
  store(sm_subScriptKey, on, m_known.subscript);
}

void CRichTextState::setFontSize(QSFixed size) {
  storeFontSize(size);
  m_known.fontSize = true;
}

void CRichTextState::setColor(const _t_PDColorValueRec& colour) {
  storeColor(colour);
  m_known.colour = true;
}

void CRichTextState::setAlignment(i32 alignment) {
  // Setting left where the key is missing doesn't write it, so the map still compares as before.
  if (alignment != getAlignment()) storeAlignment(alignment);
  m_known.alignment = true;
}

void CRichTextState::setStyle(Atom style) {
  // Compared before the new value is stored, and with the default in mind: "normal" on a span
  // without a style keeps the font.
  if (style != getStyle()) setFont(kClearedAtom);
  store(sm_fontStyleKey, style, m_known.style);
}

void CRichTextState::setWeight(i32 weight) {
  // Likewise, 400 on a span without a weight keeps the font.
  if (weight != getWeight()) setFont(kClearedAtom);
  store(sm_fontWeightKey, weight, m_known.weight);
}

void CRichTextState::setStretch(Atom stretch) {
  if (stretch != getStretch()) setFont(kClearedAtom);
  store(sm_fontStretchKey, stretch, m_known.stretch);
}

void CRichTextState::setFontFamily(const miVector<Atom>& families) {
  storeFontFamily(families);
  m_known.fontFamily = true;
  setFont(kClearedAtom);
}
