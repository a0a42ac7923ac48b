// How a run is made, formatted and edited.
#include "plugin/library/rich_text/run.h"

#include "plugin/appearance/fonts/font_store.h"
#include "plugin/foundation/base/guard.h"
#include "plugin/foundation/geometry/colour.h"
#include "plugin/library/rich_text/state.h"

CRichTextRun::CRichTextRun(const CAgg& span, i32 start, CosObj fontStore)
    : RichTextSpan(span), start_(start), fontStore_(fontStore) {
  storeText(span_.has(sm_textKey) ? getText() : CEStr());
  getMetrics();
  updateSizes();
}

CRichTextRun::CRichTextRun(const CRichTextRun& other, i32 start, const _EStrRec* text) : CRichTextRun(other) {
  setIndices(start);
  storeText(text);
}

CRichTextRun::CRichTextRun(const CRichTextState& state, const _EStrRec* text, CosObj fontStore)
    : CRichTextRun(state.getSpan(), 0, fontStore) {
  setText(text);
}

CRichTextRun::CRichTextRun(const CRichTextRun& other)
    : RichTextSpan(other), start_(other.start_), fontStore_(other.fontStore_), units_(other.units_) {
  getMetrics();
  updateSizes();
  if (font_ == other.font_) widths_ = other.widths_;
}

// --- formatting ---

bool CRichTextRun::changeFlag(Atom key, bool on) {
  if (flag(key) == on) return false;
  setChangeMarker();
  span_[key] = on;
  return true;
}

void CRichTextRun::setScript(Atom key, Atom otherKey, bool on) {
  if (changeFlag(key, on) && on) changeFlag(otherKey, false);
  updateSizes();
}

void CRichTextRun::setFontSize(QSFixed size) {
  if (size == fontSize_) return;
  setChangeMarker();
  storeFontSize(size);
  updateSizes();
}

void CRichTextRun::updateSizes() {
  fontSize_ = getFontSize();
  const bool isHalved = isSuperscript() || isSubscript();
  displaySize_ = isHalved ? static_cast<QSFixed>(static_cast<u32>(fontSize_) >> 1) : fontSize_;
  widths_.reset();
}

void CRichTextRun::setColor(const _t_PDColorValueRec& colour) {
  const _t_PDColorValueRec current = getColor();
  if (QFPDColorValueEqual(&colour, &current)) return;
  setChangeMarker();
  storeColor(colour);
}

void CRichTextRun::setAlignment(i32 alignment) {
  if (alignment == getAlignment()) return;
  setChangeMarker();
  storeAlignment(alignment);
}

void CRichTextRun::setState(const CRichTextState& state) {
  const CRichTextState::Known& known = state.known();
  if (known.underline) setUnderlined(state.isUnderlined());
  if (known.strikethrough) setStrikethrough(state.isStrikethrough());
  if (known.superscript) setSuperscript(state.isSuperscript());
  if (known.subscript) setSubscript(state.isSubscript());
  if (known.fontSize) setFontSize(state.getFontSize());
  if (known.font) setFont(state.getFont());
  if (known.alignment) setAlignment(state.getAlignment());
  if (known.style) setStyle(state.getStyle());
  if (known.weight) setWeight(state.getWeight());
  if (known.stretch) setStretch(state.getStretch());
  if (known.colour) setColor(state.getColor());
  if (known.fontFamily) setFontFamily(state.getFontFamily());
  setEndsLine(false);
}

// --- the font ---

void CRichTextRun::setStyle(Atom style) {
  if (style != getStyle()) clearFont();
  span_[sm_fontStyleKey] = style;
}

void CRichTextRun::setWeight(i32 weight) {
  if (weight != getWeight()) {
    clearFont();
    setChangeMarker();
  }
  span_[sm_fontWeightKey] = weight;
}

void CRichTextRun::setStretch(Atom stretch) {
  if (stretch != getStretch()) {
    clearFont();
    setChangeMarker();
  }
  span_[sm_fontStretchKey] = stretch;
}

void CRichTextRun::setFontFamily(const miVector<Atom>& families) {
  storeFontFamily(families);
  clearFont();
  setChangeMarker();
}

void CRichTextRun::clearFont() {
  setSynthBold(false);
  setSynthItalic(false);
  setFont(kClearedAtom);
}

void CRichTextRun::setFont(Atom font) {
  span_[sm_textFontKey] = font;
  getMetrics();
  forgetWidths();
}

void CRichTextRun::setFont(Atom font, CosObj fontStore) {
  fontStore_ = fontStore;
  setFont(font);
}

void CRichTextRun::getMetrics() {
  font_ = nullptr;
  fontDict_ = {};
  metrics_ = {};
  if (!namesFont()) return;
  guard(
      [&] {
        const CosObj dict = FontGet(fontStore_, getFont());
        if (hostCos_ObjGetType(dict) == kCosNull) return;
        fontDict_ = dict;
        font_ = hostPDModel_FontFromCosObj(dict);
        if (font_) metrics_ = PlainLineMetrics(font_);
      },
      swallow);
}

// --- the text ---

void CRichTextRun::storeText(const _EStrRec* text) {
  CEStr ucs = text ? EStrCopySetEncodingImpl(text, kESUCS2) : EStrNewImpl(nullptr, kESUCS2);
  std::u16string units = EStrGetUnits(ucs);
  span_[sm_textKey] = std::move(ucs);
  units_ = std::move(units);
  forgetWidths();
}

void CRichTextRun::setText(const _EStrRec* text) {
  storeText(text);
  setChangeMarker();
}

void CRichTextRun::appendText(const _EStrRec* text) { setText(EStrCatEStr(getText(), {text})); }

void CRichTextRun::replaceText(const _EStrRec* text, i32 from, i32 to) {
  from = std::clamp(from, 0, getNChars());
  to = std::clamp(to, from, getNChars());
  std::u16string units = units_;
  units.replace(units.begin() + from, units.begin() + to, text ? EStrGetUnits(text) : u"");
  setText(EStrNewFromUnits(units));
}

CRichTextRun CRichTextRun::split(i32 at) {
  CRichTextRun tail = *this;
  tail.replaceText(nullptr, 0, at);
  replaceText(nullptr, at, getNChars());
  removeParagraphTag();
  setEndsLine(false);
  tail.setIndices(getEndIndex());
  return tail;
}

i32 CRichTextRun::getIndexForChar(char16_t character) const {
  const size_t index = units_.find(character);
  return index == std::u16string::npos ? -1 : static_cast<i32>(index) + 1;
}

// --- line ends ---

void CRichTextRun::setEndsLine(bool ends, i32 lineNumber, i32 endIndex) {
  if (ends) {
    span_[sm_endLineKey] = true;
    span_[sm_endLineNumKey] = lineNumber;
    span_[sm_endLineIndexKey] = fixedmath::difference(endIndex, start_);
  } else {
    span_.remove(sm_endLineKey);
    span_.remove(sm_endLineNumKey);
    span_.remove(sm_endLineIndexKey);
  }
}

bool CRichTextRun::getEndsLine(i32 endIndex, i32* lineNumber) const {
  if (!span_.has(sm_endLineKey) || !span_.has(sm_endLineNumKey) || !span_.has(sm_endLineIndexKey))
    return false;
  *lineNumber = span_[sm_endLineNumKey].toQSInt32();
  return span_[sm_endLineIndexKey].toQSInt32() == i64{endIndex} - start_ && flag(sm_endLineKey);
}

bool CRichTextRun::updateLine(i32 lineNumber) {
  if (!span_.has(sm_endLineKey)) return false;
  span_[sm_endLineNumKey] = lineNumber;
  return true;
}
