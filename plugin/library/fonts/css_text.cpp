// Descriptions of fonts and styles as the text of a style sheet.
#include <algorithm>
#include <charconv>

#include "plugin/core/viewer_utilities.h"
#include "plugin/foundation/geometry/colour.h"
#include "plugin/foundation/text/strings.h"
#include "plugin/library/fonts/css_font_data.h"

namespace {

struct Stretch {
  std::string_view css, pdf;
};
// Pairs the CSS keyword with the PDF name of the same width. The entries are literals, so data()
// of either is terminated and can be passed as a C string.
constexpr Stretch kStretches[] = {
    {"normal", "Normal"},       {"ultra-condensed", "UltraCondensed"}, {"extra-condensed", "ExtraCondensed"},
    {"condensed", "Condensed"}, {"semi-condensed", "SemiCondensed"},   {"semi-expanded", "SemiExpanded"},
    {"expanded", "Expanded"},   {"extra-expanded", "ExtraExpanded"},   {"ultra-expanded", "UltraExpanded"},
};

// Both atoms for "none" give an empty word, which matches no entry of the table.
std::string wordOf(Atom atom) { return css::isNamed(atom) ? hostCore_AtomGetString(atom) : ""; }

// By either of its names; null for any other.
const Stretch* stretchNamed(Atom atom) {
  const std::string name = wordOf(atom);
  const auto found = std::ranges::find_if(
      kStretches, [&](const Stretch& one) { return name == one.css || name == one.pdf; });
  return found == std::end(kStretches) ? nullptr : found;
}

// The weight with a space after it, ready to stand before the family. Regular is left out because
// it is the default in CSS: 400 gives nothing, 700 gives "bold ", 300 gives "300 ".
std::string weightText(i32 weight) {
  if (weight == css::kRegular) return "";
  if (weight == css::kBold) return "bold ";
  return weight >= 100 && weight <= 900 && weight % 100 == 0 ? std::to_string(weight) + " " : " ";
}

// One decimal place, with a point whatever the locale, since to_chars ignores it. A size of 786432
// is 12 times 65536 and gives "12.0". The largest fixed number takes seven characters, so the
// buffer can't run out.
std::string sizeText(QSFixed size) {
  char digits[16];
  const double points = static_cast<float>(size / 65536.0);
  return {digits, std::to_chars(digits, std::end(digits), points, std::chars_format::fixed, 1).ptr};
}

// Scales each part from 0..1 to 0..255 and rounds it by adding half before the shift. A part of
// 0x8000, which is 0.5, becomes 0x7F8000, with the half 0x800000, and so 128 or 80 in hex. The
// addition is done in 64 bits so that it can't overflow.
std::string colourText(const _t_PDColorValueRec& rgb) {
  u32 number = 0;
  for (const QSFixed part : {rgb.value[0], rgb.value[1], rgb.value[2]})
    number = number * 256 + static_cast<u32>((i64{hostQuenSupport_FixedMul(part, 255 << 16)} + 0x8000) >> 16);
  // Just room for "#", six digits and the terminator; the mask keeps the number to six digits.
  char text[8];
  miSnprintfSAFE(text, sizeof text, "#%06X", number & 0xFFFFFF);
  return text;
}

CQSText fromUTF8(const std::string& bytes) {
  CQSText text;
  text.set(bytes.c_str(), CQSText::kUnicode, kTextUtf8);
  return text;
}

}  // namespace

// Takes PDF names only. "SemiCondensed" gives "semi-condensed", while a CSS keyword or an unknown
// word gives normal.
Atom cssStretchOf(Atom pdfStretch) {
  const Stretch* const stretch = stretchNamed(pdfStretch);
  return stretch && wordOf(pdfStretch) == stretch->pdf ? hostCore_AtomFromString(stretch->css.data())
                                                       : css::normal_K;
}

// The two may be spelled differently, as "Condensed" and "condensed". Words outside the table
// match nothing, not even themselves.
bool CSSFontData::stretchMatches(Atom a, Atom b) {
  return stretchNamed(a) && stretchNamed(a) == stretchNamed(b);
}

CQSText CSSFontData::createCSSFontDescriptor(QSFixed size) const {
  std::string text = std::string("font: ") + (wantsItalic() ? "italic " : "") + weightText(m_weight);
  for (const FontResRec& record : m_fonts) {
    const std::string family = wordOf(record.family);
    // The comma goes before every family but the first, which is recognised by its address.
    if (&record != m_fonts.data()) text += ',';
    // A family with a space is quoted, as in 'Times New Roman'; one without stays bare.
    text += family.find(' ') == family.npos ? family : "'" + family + "'";
  }
  if (css::isNamed(m_generic)) text += "," + wordOf(m_generic);
  text += " " + sizeText(size ? size : QFGetDefaultFontSize()) + "pt";
  if (m_stretch != css::normal_K) text += ";font-stretch:" + wordOf(m_stretch);
  return fromUTF8(text);
}

CQSText CSSStyleData::createCSSStyleDescriptor(QSFixed size) {
  // Converts the stored colour itself, so the style is left in RGB afterwards. What can't be
  // converted becomes black.
  if (!QFPDColorValueConvert(&m_color, kRGB)) QFPDColorValueSet(&m_color, kRGB, 0, 0, 0, 0);
  std::string more = "; text-align:";
  more += m_alignment == 1 ? "right" : m_alignment == 2 ? "center" : "left";
  more += "; color:" + colourText(m_color);
  if (m_underline || m_strikeThrough) more += "; text-decoration:";
  if (m_underline) more += "underline";
  if (m_strikeThrough) more += " line-through";

  // A negative size asks for the style's own. Zero is passed on, and createCSSFontDescriptor puts
  // the default size in its place.
  CQSText text = createCSSFontDescriptor(size < 0 ? m_fontSize : size);
  text += fromUTF8(more + " ");
  return text;
}
