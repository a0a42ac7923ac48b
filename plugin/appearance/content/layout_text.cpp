// The writer's operators for text that its caller places.
#include <cstring>

#include "host/api/pdmodel.h"
#include "plugin/appearance/content/fixed_sums.h"
#include "plugin/appearance/content/layout.h"
#include "plugin/appearance/content/operands.h"
#include "plugin/appearance/fonts/font_encoding.h"
#include "plugin/appearance/fonts/font_encoding_cjk.h"
#include "plugin/appearance/fonts/font_store.h"
#include "plugin/foundation/text/strings.h"

namespace {

constexpr i32 kFillAndStroke = 2;

// By its encoding, not its first bytes: the one-byte codes of a font may be anything, FE FF and 0 too.
std::string shownOperand(const _EStrRec* text, _t_PDFont* font) {
  const CEStr codes(text);
  CLayout::scrubEStrForShow(codes, font);
  const std::string_view bytes = EStrGetContent(codes);
  return EStrGetEncoding(codes) == kESUCS2 ? hexOperand(bytes.substr(2)) : literalOperand(bytes);
}

}  // namespace

void CLayout::beginText() {
  addOperator("BT");
  m_isInText = true;
  m_lineOrigin = {};
  state().textMatrix = kIdentityMatrix;
  m_textMatrixSetAt = EStrGetLen(m_content);
}

void CLayout::endText() {
  addOperator("ET");
  m_isInText = false;
}

// --- the text state ---

void CLayout::setTextCharacterSpacing(QSFixed spacing) { setNumber(state().characterSpacing, spacing, "Tc"); }
void CLayout::setTextWordSpacing(QSFixed spacing) { setNumber(state().wordSpacing, spacing, "Tw"); }
void CLayout::setTextLeading(QSFixed leading) { setNumber(state().leading, leading, "TL"); }
void CLayout::setTextRender(i32 mode) { setInteger(state().textRender, mode, "Tr"); }
void CLayout::setTextRise(QSFixed rise) { setNumber(state().textRise, rise, "Ts"); }

void CLayout::setTextHorizontalScaling(QSFixed percent) {
  setNumber(state().horizontalScaling, percent, "Tz");
}

void CLayout::setTextFont(Atom font, QSFixed size) {
  if (font == state().font && size == state().fontSize) return;
  addName(font);
  addOperator("Tf", {size});
  state().font = font;
  state().fontSize = size;
}

QSFixed CLayout::getTextFont(Atom* font, QSFixed* size) const {
  if (font) *font = state().font;
  if (size) *size = state().fontSize;
  return state().fontSize;
}

// --- positions ---

void CLayout::setTextMatrix(const Matrix& matrix) {
  // Shown text moves the real matrix, so the one here is sure only straight after it was set.
  const bool isSure = m_textMatrixSetAt == EStrGetLen(m_content);
  if (isSure && std::memcmp(&matrix, &state().textMatrix, sizeof matrix) == 0) return;
  addOperator("Tm", {matrix.a, matrix.b, matrix.c, matrix.d, matrix.h, matrix.v});
  state().textMatrix = matrix;
  m_lineOrigin = {matrix.h, matrix.v};
  m_textMatrixSetAt = EStrGetLen(m_content);
}

void CLayout::textMoveTo(QSFixed dx, QSFixed dy) {
  addOperator("Td", {dx, dy});
  moveLineOrigin(dx, dy);
}

void CLayout::textMoveToSetLeading(QSFixed dx, QSFixed dy) {
  addOperator("TD", {dx, dy});
  moveLineOrigin(dx, dy);
  state().leading = fixedmath::negated(dy);
}

void CLayout::nextLine() {
  addOperator("T*");
  moveLineOrigin(0, -i64{getTextLeading()});
}

void CLayout::moveLineOrigin(i64 dx, i64 dy) {
  state().textMatrix.h = m_lineOrigin.h = fixedmath::sum(m_lineOrigin.h, dx);
  state().textMatrix.v = m_lineOrigin.v = fixedmath::sum(m_lineOrigin.v, dy);
}

// --- showing codes ---

void CLayout::show(const char* bytes, QSFixed adjust, i32 length) {
  showOperand(stringOperand(bytes, length), adjust);
}

void CLayout::showOperand(std::string_view string, QSFixed adjust) {
  if (adjust) {
    const QSFixed inEm = hostQuenSupport_FixedDiv(adjust, state().fontSize);
    catString("[");
    addQSFixed(fixedmath::negated(hostQuenSupport_FixedMul(inEm, 1000 * kFixedOne)));
  }
  addOperand(string);
  addOperator(adjust ? "] TJ" : "Tj");
}

void CLayout::showGlyphs(std::span<const u16> glyphs) {
  miBasicString bytes(2 * glyphs.size(), '\0');
  for (size_t i = 0; i < glyphs.size(); ++i) putUCSUnit(&bytes[2 * i], glyphs[i]);
  showOperand(hexOperand(bytes), 0);
}

void CLayout::xShow(std::span<const _XShowRec> pieces) {
  catString("[");
  for (const auto& [string, adjustment] : pieces) {
    addString(string);
    addQSFixed(adjustment);
  }
  addOperator("] TJ");
}

void CLayout::nextLineSetWordCharSpacingShow(QSFixed wordSpacing, QSFixed characterSpacing,
                                             const char* bytes) {
  addQSFixed(wordSpacing);
  addQSFixed(characterSpacing);
  addString(bytes);
  addOperator("\"");
  state().wordSpacing = wordSpacing;
  state().characterSpacing = characterSpacing;
  moveLineOrigin(0, -i64{getTextLeading()});
}

// --- showing text ---

void CLayout::showUnicode(const _EStrRec* text, _t_PDFont* font, QSFixed adjust) {
  showOperand(shownOperand(text, font), adjust);
}

void CLayout::nextLineShowUnicode(const _EStrRec* text, _t_PDFont* font, QSFixed adjust) {
  const std::string string = shownOperand(text, font);
  if (adjust) {
    nextLine();
    showOperand(string, adjust);
  } else {
    addOperand(string);
    addOperator("'");
    moveLineOrigin(0, -i64{getTextLeading()});
  }
}

void CLayout::showUnicodeSynthBold(const _EStrRec* text, _t_PDFont* font, QSFixed size, QSFixed adjust) {
  const std::string string = shownOperand(text, font);
  _t_PDFontMetrics metrics;
  hostPDModel_FontGetMetrics(font, &metrics, sizeof metrics);
  const QSFixed stemInEm = hostQuenSupport_FixedDiv(metrics.stemWidth * kFixedOne, 1000 * kFixedOne);
  setTextRender(kFillAndStroke);
  setLineWidth(hostQuenSupport_FixedDiv(hostQuenSupport_FixedMul(size, stemInEm), 2 * kFixedOne));
  showOperand(string, adjust);
}

void CLayout::scrubEStrForShow(_EStrRec* text, _t_PDFont* font) {
  EStrSetEncoding(text, kESUCS2);
  const CJKRemapping remapping(font);
  for (i32 i = 0; i < EStrGetCharLen(text); ++i) {
    const char16_t character = EStrCharAt(text, i), shown = remapping.remapCJK(character);
    if (shown != character) EStrReplaceChar(text, shown, i);
  }
  EStrStripChar(text, '\n');
  EStrStripChar(text, '\r');
  EStrStripChar(text, kSoftHyphen);
  EStrSetEncodingWithPDFont(text, font);
}

Atom CLayoutGetFontName(CosObj font) {
  _t_PDFont* handle = hostPDModel_FontFromCosObj(font);
  const i32 length = handle ? hostPDModel_FontGetName(handle, nullptr, 0) : 0;
  if (length <= 0) hostCore_Raise(kErrGeneral);
  miBasicString name(static_cast<size_t>(length), '\0');
  hostPDModel_FontGetName(handle, name.data(), length + 1);
  return FontGetAbbrevName(hostCore_AtomFromString(name.c_str()));
}
