#include "plugin/library/rich_text/state.h"

#include "plugin/foundation/geometry/colour.h"
#include "plugin/library/rich_text/run.h"

void CRichTextState::set(const CRichTextRun& run) {
  span_ = run.getSpan();
  known_ = {true, true, true, true, true, true, true, true, true, true, true, true};
}

void CRichTextState::update(const CRichTextRun& run) {
  known_.underline &= isUnderlined() == run.isUnderlined();
  known_.strikethrough &= isStrikethrough() == run.isStrikethrough();
  known_.superscript &= isSuperscript() == run.isSuperscript();
  known_.subscript &= isSubscript() == run.isSubscript();
  known_.fontSize &= getFontSize() == run.getFontSize();
  known_.font &= getFont() == run.getFont();
  known_.alignment &= getAlignment() == run.getAlignment();
  known_.style &= getStyle() == run.getStyle();
  known_.weight &= getWeight() == run.getWeight();
  known_.stretch &= getStretch() == run.getStretch();

  const miVector<Atom> families = getFontFamily(), itsFamilies = run.getFontFamily();
  if (!families.empty() && !itsFamilies.empty()) known_.fontFamily &= families[0] == itsFamilies[0];
  const _t_PDColorValueRec colour = getColor(), itsColour = run.getColor();
  known_.colour &= QFPDColorValueEqual(&colour, &itsColour);
}

void CRichTextState::store(Atom key, CAgg value, bool& isKnown) {
  span_[key] = std::move(value);
  isKnown = true;
}

void CRichTextState::setSuperscript(bool on) {
  if (on) setSubscript(false);
  store(sm_superScriptKey, on, known_.superscript);
}

void CRichTextState::setSubscript(bool on) {
  if (on) setSuperscript(false);
  store(sm_subScriptKey, on, known_.subscript);
}

void CRichTextState::setFontSize(QSFixed size) {
  storeFontSize(size);
  known_.fontSize = true;
}

void CRichTextState::setColor(const _t_PDColorValueRec& colour) {
  storeColor(colour);
  known_.colour = true;
}

void CRichTextState::setAlignment(i32 alignment) {
  if (alignment != getAlignment()) storeAlignment(alignment);
  known_.alignment = true;
}

void CRichTextState::setStyle(Atom style) {
  if (style != getStyle()) setFont(kClearedAtom);
  store(sm_fontStyleKey, style, known_.style);
}

void CRichTextState::setWeight(i32 weight) {
  if (weight != getWeight()) setFont(kClearedAtom);
  store(sm_fontWeightKey, weight, known_.weight);
}

void CRichTextState::setStretch(Atom stretch) {
  if (stretch != getStretch()) setFont(kClearedAtom);
  store(sm_fontStretchKey, stretch, known_.stretch);
}

void CRichTextState::setFontFamily(const miVector<Atom>& families) {
  storeFontFamily(families);
  known_.fontFamily = true;
  setFont(kClearedAtom);
}
