// How a run is made, formatted and edited.
#include "plugin/library/rich_text/run.h"

#include "plugin/appearance/fonts/font_store.h"
#include "plugin/foundation/base/guard.h"
#include "plugin/foundation/geometry/colour.h"
#include "plugin/library/rich_text/state.h"

// The text goes in through storeText, which sets no change marker. A span without text gets an
// empty one, so that getText finds its key later.
CRichTextRun::CRichTextRun(const CAgg& span, i32 start, CosObj fontStore)
    : RichTextSpan(span), m_start(start), m_fontStore(fontStore) {
  storeText(m_span.has(sm_textKey) ? getText() : CEStr());
  getMetrics();
  updateSizes();
}

// The copy brings the other's text along; storeText replaces it without marking the run, as
// setText would.
CRichTextRun::CRichTextRun(const CRichTextRun& other, i32 start, const _EStrRec* text) : CRichTextRun(other) {
  setIndices(start);
  storeText(text);
}

CRichTextRun::CRichTextRun(const CRichTextState& state, const _EStrRec* text, CosObj fontStore)
    : CRichTextRun(state.getSpan(), 0, fontStore) {
  setText(text);
}

CRichTextRun::CRichTextRun(const CRichTextRun& other)
    : RichTextSpan(other), m_start(other.m_start), m_fontStore(other.m_fontStore), m_units(other.m_units) {
  getMetrics();
  updateSizes();
  // Must follow updateSizes, which empties m_widths. A copy has the same text and sizes, so with
  // the same font the sums still hold.
  if (m_font == other.m_font) m_widths = other.m_widths;
}

// --- formatting ---

bool CRichTextRun::changeFlag(Atom key, bool on) {
  if (flag(key) == on) return false;
  setChangeMarker();
  m_span[key] = on;
  return true;
}

// changeFlag answers whether the value was new, so the other flag is turned off only when this one
// has just been turned on. The sizes come last, as either flag halves them.
void CRichTextRun::setScript(Atom key, Atom otherKey, bool on) {
  if (changeFlag(key, on) && on) changeFlag(otherKey, false);
  updateSizes();
}

void CRichTextRun::setFontSize(QSFixed size) {
  if (size == m_fontSize) return;
  setChangeMarker();
  storeFontSize(size);
  updateSizes();
}

// Brings the cached sizes in line with the span: 12 points stay 12 for plain text and become 6
// when raised or lowered. The traverser may stay, as its widths are in em, but the sums in
// m_widths are in points and must go.
void CRichTextRun::updateSizes() {
  m_fontSize = getFontSize();
  const bool isHalved = isSuperscript() || isSubscript();
  m_displaySize = isHalved ? static_cast<QSFixed>(static_cast<u32>(m_fontSize) >> 1) : m_fontSize;
  m_widths.reset();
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
  if (known.alignment) setAlignment(state.getAlignment());
  if (known.style) setStyle(state.getStyle());
  if (known.weight) setWeight(state.getWeight());
  if (known.stretch) setStretch(state.getStretch());
  if (known.colour) setColor(state.getColor());
  // Last, since the others clear it. Runs of several fonts keep theirs, whatever families they share.
  if (known.font) {
    if (known.fontFamily) storeFontFamily(state.getFontFamily());
    if (state.namesFont()) {
      setFont(state.getFont());
      // A new weight or style above has cleared these flags together with the old font, so they
      // are set again beside the new one.
      if (known.weight) setSynthBold(state.isSynthBold());
      if (known.style) setSynthItalic(state.isSynthItalic());
    } else {
      clearFont();
    }
    setChangeMarker();
  }
  setEndsLine(false);
}

// --- the font ---

void CRichTextRun::setStyle(Atom style) {
  if (style != getStyle()) clearFont();
  m_span[sm_fontStyleKey] = style;
}

void CRichTextRun::setWeight(i32 weight) {
  if (weight != getWeight()) {
    clearFont();
    setChangeMarker();
  }
  m_span[sm_fontWeightKey] = weight;
}

void CRichTextRun::setStretch(Atom stretch) {
  if (stretch != getStretch()) {
    clearFont();
    setChangeMarker();
  }
  // Written even when nothing is new: a run without a stretch counts as "normal", so setting
  // "normal" keeps its font and merely spells the value out.
  m_span[sm_fontStretchKey] = stretch;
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
  m_span[sm_textFontKey] = font;
  // Looks the font up by the name just stored, so the span must be written first. The traverser
  // was made with the old font and goes next.
  getMetrics();
  forgetWidths();
}

void CRichTextRun::setFont(Atom font, CosObj fontStore) {
  m_fontStore = fontStore;
  setFont(font);
}

void CRichTextRun::getMetrics() {
  // Cleared up front, so that a run without a font, or with a name the store lacks, keeps nothing
  // of the previous one.
  m_font = nullptr;
  m_fontDict = {};
  m_metrics = {};
  if (!namesFont()) return;
  guard(
      [&] {
        const CosObj dict = FontGet(m_fontStore, getFont());
        if (hostCos_ObjGetType(dict) == kCosNull) return;
        m_fontDict = dict;
        m_font = hostPDModel_FontFromCosObj(dict);
        if (m_font) m_metrics = PlainLineMetrics(m_font);
      },
      swallow);
}

// --- the text ---

void CRichTextRun::storeText(const _EStrRec* text) {
  // Both forms of the text are made before either is stored, so a failed conversion leaves the
  // span and m_units in agreement. The units must be read before ucs is moved away.
  CEStr ucs = text ? EStrCopySetEncodingImpl(text, kESUCS2) : EStrNewImpl(nullptr, kESUCS2);
  std::u16string units = EStrGetUnits(ucs);
  m_span[sm_textKey] = std::move(ucs);
  m_units = std::move(units);
  forgetWidths();
}

void CRichTextRun::setText(const _EStrRec* text) {
  storeText(text);
  setChangeMarker();
}

void CRichTextRun::appendText(const _EStrRec* text) { setText(EStrCatEStr(getText(), {text})); }

void CRichTextRun::replaceText(const _EStrRec* text, i32 from, i32 to) {
  from = std::clamp(from, 0, getNChars());
  // Bounded by the clamped `from`, so a reversed range becomes an insertion: 5 to 3 in ten
  // characters inserts at 5.
  to = std::clamp(to, from, getNChars());
  std::u16string units = m_units;
  units.replace(units.begin() + from, units.begin() + to, text ? EStrGetUnits(text) : u"");
  setText(EStrNewFromUnits(units));
}

// Cutting "abcdef" at 2 leaves "ab" here and answers "cdef". Both halves are marked by their
// edits. The front loses its paragraph tag, because the paragraph now ends with the tail.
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
  const size_t index = m_units.find(character);
  return index == std::u16string::npos ? -1 : static_cast<i32>(index) + 1;
}

// --- line ends ---

void CRichTextRun::setEndsLine(bool ends, i32 lineNumber, i32 endIndex) {
  if (ends) {
    m_span[sm_endLineKey] = true;
    m_span[sm_endLineNumKey] = lineNumber;
    // Kept relative to the run's start, so that renumbering doesn't spoil it: a line end at 14 in
    // a run from 10 is stored as 4, and matches 24 once the run starts at 20.
    m_span[sm_endLineIndexKey] = fixedmath::difference(endIndex, m_start);
  } else {
    m_span.remove(sm_endLineKey);
    m_span.remove(sm_endLineNumKey);
    m_span.remove(sm_endLineIndexKey);
  }
}

bool CRichTextRun::getEndsLine(i32 endIndex, i32* lineNumber) const {
  if (!m_span.has(sm_endLineKey) || !m_span.has(sm_endLineNumKey) || !m_span.has(sm_endLineIndexKey))
    return false;
  *lineNumber = m_span[sm_endLineNumKey].toQSInt32();
  return m_span[sm_endLineIndexKey].toQSInt32() == i64{endIndex} - m_start && flag(sm_endLineKey);
}

bool CRichTextRun::updateLine(i32 lineNumber) {
  if (!m_span.has(sm_endLineKey)) return false;
  m_span[sm_endLineNumKey] = lineNumber;
  return true;
}
