/*
 * Gathers which font is wanted, from a CSS-like map or an existing font, and turns what a search
 * has found into fonts of the store. Each wanted family has a record that may get a system font, a
 * resource name or an editing font; the base members hold the fallback. The getters take the first
 * record that has what they look for. createFonts() uses up the system fonts it works on, so
 * createFontsWithEncoding() has to run before it where both are needed.
 */
#include "plugin/library/fonts/css_font_data.h"

#include <algorithm>

#include "host/api/view.h"
#include "plugin/appearance/fonts/editing_fonts.h"
#include "plugin/appearance/fonts/font_descriptor.h"
#include "plugin/appearance/fonts/font_store.h"
#include "plugin/foundation/geometry/colour.h"

// Read once at construction: a CSSFontData keeps the answers it was made with, even if the user
// changes the preferences later.
EmbedPreferences::EmbedPreferences()
    : useNonEmbeddable(hostQuenView_PrefGetBool("CommonFontPrefs", "UseNonEmbeddable", 1)),
      useSymbolicNonEmbeddable(hostQuenView_PrefGetBool("CommonFontPrefs", "UseSymbolicNonEmbeddable", 1)) {}

std::shared_ptr<_t_PDSysFont> shareSysFont(_t_PDSysFont* font) {
  // This reference belongs to the shared pointer, whose deleter gives it back once, however many
  // copies there were.
  hostPDFEditRead_ObjectAcquire(font);
  return {font, ReleaseEditingObject()};
}

// --- what is wanted ---

bool CSSFontData::operator==(const CSSFontData& other) const {
  // The order of the families counts, as it is the order of preference. The names come last
  // because comparing them builds two lists.
  return m_weight == other.m_weight && m_style == other.m_style && m_script == other.m_script &&
         m_stretch == other.m_stretch && m_generic == other.m_generic &&
         getFamilyNames() == other.getFamilyNames();
}

miVector<Atom> CSSFontData::getFamilyNames() const {
  miVector<Atom> names;
  for (const FontResRec& record : m_fonts) names.push_back(record.family);
  return names;
}

void CSSFontData::addFamilies(std::span<const Atom> families) {
  const Atom generic[] = {Symbol_K,       css::serif_K,     css::sansSerif_K,
                          css::cursive_K, css::monospace_K, css::fantasy_K};
  for (const Atom family : families) {
    if (std::ranges::count(generic, family))
      m_generic = family;
    else
      m_fonts.push_back({family});
  }
  // Generic names alone leave no record to search with, so the first serves as a family: serif
  // followed by monospace gives one record for serif, with monospace as the generic family.
  if (m_fonts.empty() && !families.empty()) m_fonts.push_back({families.front()});
}

void CSSFontData::setPropsFromCAgg(CAgg description) {
  const auto atomUnder = [&](Atom key) {
    // A missing key means "normal", so values from an earlier call don't linger.
    return description.has(key) ? description[key].toQSAtom() : Atom{css::normal_K};
  };
  const Atom weight = css::fontWeight_K, family = css::fontFamily_K;
  m_weight = description.has(weight) ? description[weight].toQSInt32() : css::kRegular;
  m_style = atomUnder(css::fontStyle_K);
  m_stretch = atomUnder(css::fontStretch_K);
  miVector<Atom> families;
  for (CAgg& name : description[family].toVector()) families.push_back(name.toQSAtom());
  addFamilies(families);
  m_script = -1;
}

void CSSFontData::setPropsFromCosObj(CosObj font) {
  const EditingObject<_t_PDEFont> editingFont(hostPDFEditWrite_FontCreateFromCosObj(font));
  UpdateFontDescriptor(font, false);
  OSFontProperties properties;
  hostCoreTool_FontGetOSProperties(editingFont.get(), &properties, 0);
  m_weight = static_cast<i32>(properties.weight);
  m_style = properties.italic ? css::italic_K : css::normal_K;
  m_script = properties.script;
  m_stretch = cssStretchOf(properties.stretch);
  m_generic = properties.genericFamily;
  // Replaces the families already there, where addFamilies() would append. The generic family was
  // taken from the properties, so it needs no sorting out here.
  m_fonts.assign(1, {properties.familyName});
}

CSSStyleData::CSSStyleData(CosObj store) : CSSFontData(store) {
  // The colour has no initialiser of its own; this makes it black in RGB.
  QFPDColorValueSet(&m_color, kRGB, 0, 0, 0, 0);
}

void CSSStyleData::setProps(const _t_PDColorValueRec& colour, i32 alignment, bool underline,
                            bool strikeThrough, QSFixed fontSize) {
  m_color = colour;
  m_alignment = alignment;
  m_underline = underline;
  m_strikeThrough = strikeThrough;
  m_fontSize = fontSize;
}

// --- what was found ---

// Lets go of the system font, and answers the name in the store.
static Atom createIn(CosObj store, std::shared_ptr<_t_PDSysFont>& font) {
  // The name has to be read before the reset, which may give up the last reference to the font.
  const Atom name = hostPDSysFont_GetNameAtom(font.get());
  font.reset();
  if (FontGetOrNew(store, name) != CosObj()) return name;
  FontGetOrNew(store, Helv_K);
  return Helv_K;
}

void CSSFontData::createFonts(bool all) {
  for (FontResRec& record : m_fonts) {
    // A record that has a name already is left alone, so calling this again makes nothing twice.
    if (!css::isNamed(record.resName) && record.sysFont) record.resName = createIn(m_store, record.sysFont);
    // If the first family has nothing and the next two have system fonts, the second is made and
    // this returns; the third keeps its system font and the fallback isn't touched.
    if (css::isNamed(record.resName) && !all) return;
  }
  if (!css::isNamed(m_baseResName) && m_baseSysFont) m_baseResName = createIn(m_store, m_baseSysFont);
}

void CSSFontData::createFontsWithEncoding() {
  // m_encoding must be set by now. Records whose system font createFonts() has used up are passed
  // over. The pointer is a bare one that copies of this object share, so only one taker may
  // release it.
  for (FontResRec& record : m_fonts)
    if (record.sysFont)
      record.pdeFont = FontNewFromSysFontAndEncoding(record.sysFont.get(), m_encoding, true).release();
}

Atom CSSFontData::getResourceName() const {
  // Makes nothing: a family with only a system font is skipped in favour of a later one that has a
  // name.
  const auto named = std::ranges::find_if(m_fonts, css::isNamed, &FontResRec::resName);
  return named == m_fonts.end() ? m_baseResName : named->resName;
}

_t_PDSysFont* CSSFontData::getSysFont() const {
  // The pointer is lent, without a reference of its own, and createFonts() may end its life. The
  // fallback's system font is not considered.
  for (const FontResRec& record : m_fonts)
    if (record.sysFont) return record.sysFont.get();
  return nullptr;
}

_t_PDEFont* CSSFontData::getPDEFont() const {
  for (const FontResRec& record : m_fonts)
    if (record.pdeFont) return record.pdeFont;
  return nullptr;
}
