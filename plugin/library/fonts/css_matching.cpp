/*
 * Fills in CSS font descriptions with fonts of the document or the system. The walks hand one font
 * after another to cacheMatchingFont, which compares it with the families of a description and
 * keeps what it finds in the description itself. An exact match clears m_searching, which is what
 * the walks and the later stages look at; a near match is kept but leaves it set.
 * FontGetOrNewFromCSSFontProperties runs the stages from the document's own fonts to a generic
 * one, and createFonts has to come last because it works on what they left behind.
 */
#include "plugin/library/fonts/css_matching.h"

#include <algorithm>
#include <utility>

#include "plugin/appearance/fonts/system_fonts.h"
#include "plugin/foundation/cos/cos_object.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/library/fonts/standard_families.h"

// --- one font against one description ---

bool CSSFontData::checkEmbedPrefs(_t_PDSysFont* font) {
  // A font that may be embedded passes without an alert. Any other passes if either preference is
  // set, and then the alert is due. The flag is overwritten on each call, so a caller that doesn't
  // use the font has to put the old value back.
  const bool isLegal = LegalToEmbedThisSysFont(font, kEmbedForEditing);
  m_needsEmbedAlert = !isLegal && (m_preferences.useNonEmbeddable || m_preferences.useSymbolicNonEmbeddable);
  return isLegal || m_needsEmbedAlert;
}

bool CSSFontData::checkEmbedPrefs(_t_PDEFont* font) const {
  return hostPDFEditRead_FontIsEmbedded(font) ||
         (m_preferences.useNonEmbeddable && m_preferences.useSymbolicNonEmbeddable);
}

bool CSSFontData::isExactly(const OSFontProperties& properties) const {
  return std::cmp_equal(properties.weight, m_weight) && (properties.italic != 0) == wantsItalic();
}

// False when the preferences refuse it.
bool CSSFontData::take(_t_PDSysFont* font, const OSFontProperties& properties, FontResRec& record) {
  // Kept because checkEmbedPrefs overwrites the flag, even for a font that ends up behind an
  // earlier family.
  const bool neededAlert = m_needsEmbedAlert;
  if (!checkEmbedPrefs(font)) return false;
  record.sysFont = shareSysFont(font);
  // The flags for synthetic styles and the alert describe the first family that has a font. For
  // "A, B", a font of B sets them while A has none; when one of A turns up later, they are worked
  // out again for A.
  if (&*std::ranges::find_if(m_fonts, &FontResRec::hasFont) == &record) {
    m_synthBold = wantsBold() && std::cmp_less(properties.weight, m_weight);
    m_synthItalic = wantsItalic() && !properties.italic;
  } else {
    // An earlier family is the one that is used.
    m_needsEmbedAlert = neededAlert;
  }
  return true;
}

bool CSSFontData::cacheMatchingFont(_t_PDSysFont* font, const OSFontProperties& properties) {
  // With the generic fallback on, the first font of the right generic family becomes the base
  // font. If the preferences refuse it, its family name isn't compared either.
  if (m_genericFallback && properties.genericFamily == m_generic && !m_baseSysFont &&
      !css::isNamed(m_baseResName)) {
    if (!checkEmbedPrefs(font)) return false;
    m_baseSysFont = shareSysFont(font);
  }
  // Near matches for a bold or italic description: right slant but perhaps not the weight, or
  // right weight but perhaps not the slant. For 700 italic, a 400 upright font is taken first, and
  // then a 400 italic or a 700 upright one replaces it. Of several such fonts the last one met
  // stays.
  const bool lacksOnlyWeight = wantsBold() && (properties.italic != 0) == wantsItalic();
  const bool lacksOnlySlant = wantsItalic() && std::cmp_equal(properties.weight, m_weight);
  for (FontResRec& record : m_fonts) {
    if (record.family != properties.familyName) continue;
    // An exact font of any listed family ends the search, whatever was stored in its record
    // before.
    if (isExactly(properties)) {
      if (!take(font, properties, record)) return false;
      m_searching = false;
      return true;
    }
    const bool isBetter = m_searching && (lacksOnlyWeight || lacksOnlySlant);
    if ((!record.hasFont() || isBetter) && !take(font, properties, record)) return false;
  }
  return false;
}

// A font of the document counts only when exact, and the first one found for a family keeps its
// place. The system font is dropped so that the record names a single source.
bool CSSFontData::cacheMatchingFont(Atom resourceName, const OSFontProperties& properties) {
  if (!isExactly(properties)) return false;
  for (FontResRec& record : m_fonts) {
    if (record.family != properties.familyName || css::isNamed(record.resName)) continue;
    record.sysFont.reset();
    record.resName = resourceName;
    m_searching = false;
    return true;
  }
  return false;
}

// --- walks ---

namespace {

OSFontProperties propertiesOf(_t_PDSysFont* font) {
  OSFontProperties properties;
  hostCoreTool_SysFontGetOSProperties(font, &properties);
  return properties;
}

// By its family only.
void offer(_t_PDSysFont* font, const OSFontProperties& properties, CSSFontData& description) {
  // Switches the generic fallback off for one call and back on leaving, also when the call raises.
  // Generic families are dealt with after the walks.
  struct Restore {
    ~Restore() { flag = before; }
    bool& flag;
    bool before;
  } restore{description.m_genericFallback, std::exchange(description.m_genericFallback, false)};
  description.cacheMatchingFont(font, properties);
}

bool isAnySearching(const miVector<CSSFontData>& descriptions) {
  return std::ranges::any_of(descriptions, &CSSFontData::m_searching);
}

}  // namespace

bool FontGetFromCSSFontProperties(CosObj resources, CSSFontData* description) {
  const auto offerEntry = [&](Atom name, CosObj dict) {
    const EditingObject<_t_PDEFont> font(hostPDFEditWrite_FontCreateFromCosObj(dict));
    if (!description->checkEmbedPrefs(font.get())) return false;
    OSFontProperties properties;
    hostCoreTool_FontGetOSProperties(font.get(), &properties, 0);
    description->cacheMatchingFont(name, properties);
    // Goes on after a match, so that the other families of the description can get their resource
    // names too.
    return true;
  };
  // What is no font hides none of the others.
  CCosDict(PICosDictEnsure(resources, Font_K)).forEach([&](Atom name, CCosObj dict) {
    return guard([&] { return offerEntry(name, dict); }, fail(true));
  });
  return !description->m_searching;
}

bool FontNewFromCSSFontProperties(CSSFontData* description, bool tryStandard) {
  if (tryStandard && description->cacheMatchingBaseFont()) return true;
  forEachSysFont([&](_t_PDSysFont* font) {
    guard([&] { offer(font, propertiesOf(font), *description); }, swallow);
    return description->m_searching;
  });
  return !description->m_searching;
}

bool FontVectorNewFromCSSFontProperties(miVector<CSSFontData>& descriptions) {
  forEachSysFont([&](_t_PDSysFont* font) {
    // Read once for each font and shared by the descriptions, which saves asking the host again
    // for every one.
    const OSFontProperties properties = propertiesOf(font);
    for (CSSFontData& description : descriptions)
      if (description.m_searching) offer(font, properties, description);
    return isAnySearching(descriptions);
  });
  return !isAnySearching(descriptions);
}

void FontGetOrNewFromCSSFontProperties(CosObj resources, miVector<CSSFontData>& descriptions) {
  for (CSSFontData& description : descriptions) FontGetFromCSSFontProperties(resources, &description);
  for (CSSFontData& description : descriptions)
    if (description.m_searching) description.cacheMatchingBaseFont();
  if (isAnySearching(descriptions)) FontVectorNewFromCSSFontProperties(descriptions);
  for (CSSFontData& description : descriptions) {
    // Still searching means that no exact font came, so a description with a near match gets a
    // base font as well, unless it has one already.
    if (description.m_searching && !description.m_baseSysFont && !css::isNamed(description.m_baseResName)) {
      if (!css::isNamed(description.m_generic)) description.m_generic = css::sansSerif_K;
      BasefontGetOrNewFromGenericFamilyAndScript(description);
    }
    description.createFonts(false);
  }
}
