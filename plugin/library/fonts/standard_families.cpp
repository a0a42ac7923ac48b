#include "plugin/library/fonts/standard_families.h"

#include <algorithm>

#include "plugin/appearance/fonts/font_store.h"
#include "plugin/library/fonts/scripts.h"

namespace {

enum Style { kPlain = 0, kBold = 1, kItalic = 2, kBoldItalic = kBold | kItalic };

struct StandardFont {
  CLazyAtom& abbreviation;
  const char* family;
  Style style = kPlain;
  i32 script = kRomanScript;
};

constexpr StandardFont kFonts[] = {
    {Cour_K, "Courier"},
    {CoBl_K, "Courier", kBold},
    {CoOb_K, "Courier", kItalic},
    {CoBO_K, "Courier", kBoldItalic},
    {Helv_K, "Helvetica"},
    {HeBl_K, "Helvetica", kBold},
    {HeOb_K, "Helvetica", kItalic},
    {HeBO_K, "Helvetica", kBoldItalic},
    {TiRo_K, "Times-Roman"},
    {TiBo_K, "Times-Roman", kBold},
    {TiIt_K, "Times-Roman", kItalic},
    {TiBI_K, "Times-Roman", kBoldItalic},
    {Symb_K, "Symbol", kPlain, kNoScript},
    {ZaDb_K, "ZapfDingbats", kPlain, kNoScript},
    {KaGo_K, "Heisei Kaku Go", kPlain, kJapaneseScript},
    {KaMi_K, "Heisei Min", kPlain, kJapaneseScript},
    {MHei_K, "M Hei", kPlain, kTraditionalChineseScript},
    {MSun_K, "M Sung", kPlain, kTraditionalChineseScript},
    {STSo_K, "ST Song", kPlain, kSimplifiedChineseScript},
    {HySm_K, "HYS Myeong Jo", kPlain, kKoreanScript},
    {HyGo_K, "HY Go Thic", kPlain, kKoreanScript},
};

const StandardFont* fontNamed(Atom abbreviation) {
  const auto found = std::ranges::find_if(
      kFonts, [&](const StandardFont& font) { return font.abbreviation == abbreviation; });
  return found == std::end(kFonts) ? nullptr : found;
}

// A family that has one face only answers that, if the store knows it.
Atom faceOf(Atom family, const CSSFontData& wanted) {
  const Atom styled =
      ExtendedBase14FontFromFamilyNameWithStyle(family, wanted.wantsBold(), wanted.wantsItalic());
  const Atom face =
      styled != kNoAtom ? styled : ExtendedBase14FontFromFamilyNameWithStyle(family, false, false);
  return FontGetType(face) == kUnknownFont ? kNoAtom : face;
}

Atom standardFamilyFor(Atom generic) {
  if (generic == css::monospace_K) return Courier_K;
  if (generic == css::serif_K || generic == css::fantasy_K || generic == css::cursive_K) return TimesRoman_K;
  return generic == Symbol_K ? Symbol_K : Helvetica_K;
}

}  // namespace

Atom BaseFontGetFamilyName(Atom abbreviation) {
  const StandardFont* const font = fontNamed(abbreviation);
  return font ? hostCore_AtomFromString(font->family) : kNoAtom;
}

Atom FamilyNameAndStyleFromBase14(Atom abbreviation, bool* bold, bool* italic) {
  const StandardFont* const font = fontNamed(abbreviation);
  *bold = font && font->style & kBold;
  *italic = font && font->style & kItalic;
  return BaseFontGetFamilyName(abbreviation);
}

Atom ExtendedBase14FontFromFamilyNameWithStyle(Atom family, bool bold, bool italic) {
  for (const StandardFont& font : kFonts)
    if (font.style == (bold * kBold | italic * kItalic) && hostCore_AtomFromString(font.family) == family)
      return font.abbreviation;
  return kNoAtom;
}

Atom getFontNameFromProps(bool bold, bool italic, Atom boldName, Atom italicName, Atom boldItalicName,
                          Atom regularName) {
  if (bold) return italic ? boldItalicName : boldName;
  return italic ? italicName : regularName;
}

void BaseFontGetOSFontProperties(Atom name, OSFontProperties* properties) {
  const Atom abbreviation = FontGetAbbrevName(name);
  const StandardFont* const font = fontNamed(abbreviation);
  bool bold = false, italic = false;
  const Atom family = FamilyNameAndStyleFromBase14(abbreviation, &bold, &italic);
  *properties = {.weight = static_cast<u32>(bold ? css::kBold : css::kRegular),
                 .italic = italic,
                 .script = font ? font->script : kRomanScript,
                 .stretch = css::normal_K,
                 .genericFamily = properties->genericFamily,
                 .familyName = family};
}

bool CSSFontData::cacheMatchingBaseFont() {
  for (FontResRec& record : m_fonts) {
    if (css::isNamed(record.resName)) return false;
    const Atom name = faceOf(record.family, *this);
    if (name == kNoAtom || FontGetOrNew(m_store, name) == CosObj()) continue;
    record.resName = name;
    m_searching = false;
    return true;
  }
  return false;
}

bool BasefontGetOrNewFromGenericFamilyAndScript(CSSFontData& description) {
  const CJKScript* const script = findCJKScript(description.m_script);
  const Atom name =
      script ? script->standardFont : faceOf(standardFamilyFor(description.m_generic), description);
  if (FontGetOrNew(description.m_store, name) == CosObj()) return false;
  description.m_baseResName = name;
  return true;
}
