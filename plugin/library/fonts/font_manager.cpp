/*
 * Finds the font that a style description means by looking up its family in the catalogues and
 * letting the description judge the candidates. That judging writes to the description, which
 * remembers what matched. GetOrCreateMatchingFont therefore works on the caller's description and
 * ends by creating its fonts, while the questions about permissions, flags and properties go
 * through GetMatchingFontData, which works on a copy. The two search in different orders: the
 * first begins with the document's fonts, the second with the standard ones.
 */
#include "plugin/library/fonts/font_manager.h"

#include <algorithm>
#include <cstring>

#include "host/api/userinterface.h"
#include "host/api/view.h"
#include "plugin/appearance/fonts/font_store.h"
#include "plugin/appearance/fonts/system_fonts.h"
#include "plugin/library/fonts/font_catalogues.h"
#include "plugin/library/fonts/installed_resources.h"
#include "plugin/library/fonts/standard_families.h"

namespace {

using Fonts = std::span<const FontData>;

// The span looks into the catalogue's own vector, so it is good only until that family changes. A
// description without a family gives an empty span, which the searches treat as no match.
Fonts familyIn(const FontsByFamily& catalogue, const CSSFontData& description) {
  if (description.m_fonts.empty()) return {};
  const auto found = catalogue.find(description.m_fonts.front().family);
  return found == catalogue.end() ? Fonts() : found->second;
}

const FontsByFamily& documentFontsFor(const CSSFontData& description, bool reload) {
  return documentFonts(hostCos_ObjGetDoc(description.m_store), reload);
}

// More than a test: the description may keep the font it is shown, so the order in which fonts are
// offered matters.
bool matches(const FontData& font, CSSFontData& description) {
  return font.GetSysFont()
             ? description.cacheMatchingFont(font.GetSysFont(), font.GetOSFontProperties())
             : description.cacheMatchingFont(font.GetResourceName(), font.GetOSFontProperties());
}

// Null when none is exact; the description remembers the nearest of the system's.
const FontData* firstMatch(Fonts fonts, CSSFontData& description) {
  const auto found =
      std::ranges::find_if(fonts, [&](const FontData& font) { return matches(font, description); });
  return found == fonts.end() ? nullptr : &*found;
}

const FontData* firstWithScript(const FontsByFamily& catalogue, i32 script) {
  for (const auto& [family, fonts] : catalogue)
    for (const FontData& font : fonts)
      if (font.GetOSFontProperties().script == script) return &font;
  return nullptr;
}

bool isRestricted(const FontData& font) {
  return font.GetPermissions() & (kEmbeddingForbidden | kEmbeddingRestricted);
}

}  // namespace

// --- giving descriptions a font ---

void CFontManager::GetOrCreateMatchingFont(CSSFontData& description, bool reload, bool anyDocFont) {
  // The licence is checked before matches(), so that a font which is refused is not remembered by
  // the description.
  const auto serves = [&](const FontData& font) {
    return (anyDocFont || !font.IsEmbedded() || !isRestricted(font)) && matches(font, description);
  };
  // Each step runs only if those before it found nothing, and the first that succeeds has left its
  // font in the description.
  const bool isFound =
      std::ranges::any_of(familyIn(documentFontsFor(description, reload), description), serves) ||
      description.cacheMatchingBaseFont() ||
      firstMatch(familyIn(completeCatalogues().sysFonts, description), description);
  if (!isFound) {
    if (!css::isNamed(description.m_generic)) description.m_generic = css::sansSerif_K;
    GetFontForScript(description, true);
  }
  description.createFonts(false);
}

void CFontManager::GetOrCreateFonts(std::span<CSSFontData> descriptions, bool anyDocFont) {
  // Only the first description may reload the document's catalogue. With three descriptions
  // `reload` is true, false, false, so the others use what the first has loaded.
  for (CSSFontData& description : descriptions)
    GetOrCreateMatchingFont(description, &description == descriptions.data(), anyDocFont);
}

Atom CFontManager::GetFontForScript(CSSFontData& description, bool useDefault) {
  const i32 script = description.m_script;
  // These scripts first try a standard font of the generic family. If that gives none, the search
  // by script below still runs.
  if (script == kNoScript || script == kRomanScript || findCJKScript(script)) {
    if (description.m_generic == kNoAtom) description.m_generic = css::sansSerif_K;
    if (BasefontGetOrNewFromGenericFamilyAndScript(description)) return description.getResourceName();
  }
  // The family plays no part here: the first font of the right script will do, the document's
  // before the system's.
  const FontData* font = firstWithScript(documentFontsFor(description, false), script);
  if (!font) font = firstWithScript(completeCatalogues().sysFonts, script);
  if (!font && !useDefault) return kNoAtom;

  const FontData helvetica(getFontNameFromProps(description.wantsBold(), description.wantsItalic(), HeBl_K,
                                                HeOb_K, HeBO_K, Helv_K));
  // A document's font just gives its name, while one of the system or Helvetica is entered in the
  // store first, so the name set here can be found there.
  description.m_baseResName = (font ? *font : helvetica).GetOrCreateFontInDR(description.m_store);
  return description.getResourceName();
}

// --- about the font that a description means ---

const FontData* CFontManager::GetMatchingFontData(CSSFontData description, bool reload) {
  const FontCatalogues& known = completeCatalogues();
  // A standard font that matches ends the search before the document is looked at, and then
  // `reload` has no effect.
  if (const FontData* font = firstMatch(familyIn(known.baseFonts, description), description)) return font;
  if (const FontData* font =
          firstMatch(familyIn(documentFontsFor(description, reload), description), description))
    return font;

  const Fonts installed = familyIn(known.sysFonts, description);
  // A family with a single installed font is answered without comparing styles, so a request for
  // bold may get its regular face.
  if (installed.size() == 1) return installed.data();
  if (const FontData* font = firstMatch(installed, description)) return font;
  // No exact match, so the one that the description remembered as nearest is looked up by its
  // pointer, to return the catalogue's own entry.
  const auto nearest = std::ranges::find(installed, description.getSysFont(), &FontData::GetSysFont);
  return nearest == installed.end() ? nullptr : &*nearest;
}

void CFontManager::GetOSFontProperties(const CSSFontData& description, OSFontProperties* out) {
  const FontData* const font = GetMatchingFontData(description, true);
  if (!font) return;
  // A copy, because the size is changed next and the font keeps its record for later calls.
  OSFontProperties properties = font->GetOSFontProperties();
  // The caller must have set out->size. If it says 80 and ours is 64, 80 bytes are cleared, 64
  // copied and the size becomes 64; if it says 40, just 40 bytes are written.
  properties.size = std::min(properties.size, out->size);
  std::memset(static_cast<void*>(out), 0, out->size);
  std::memcpy(static_cast<void*>(out), &properties, properties.size);
}

u32 CFontManager::GetPermissions(const CSSFontData& description) {
  const FontData* const font = GetMatchingFontData(description, true);
  return font ? font->GetPermissions() : 0;
}

u32 CFontManager::GetFlags(const CSSFontData& description) {
  const FontData* const font = GetMatchingFontData(description, true);
  return font ? font->GetFlags() : 0;
}

bool CFontManager::CanEmbedFont(const CSSFontData& description, bool* symbolic) {
  // `symbolic` is left untouched here, which is why CanEmbedFonts sets its flag to false before
  // each call.
  if (description.m_fonts.empty()) return true;
  const FontData* const font = GetMatchingFontData(description, true);
  *symbolic = font && font->GetFlags() & kSysFontSymbolic;
  return !font || !isRestricted(*font);
}

bool CFontManager::CanEmbedFonts(CAgg descriptions, CosObj store, bool* symbolic, bool* plural) {
  *plural = descriptions.toVector().size() > 1;
  *symbolic = false;
  bool canEmbedAll = true;
  for (const CAgg& properties : descriptions.toVector()) {
    CSSFontData description(store);
    description.setPropsFromCAgg(properties);
    bool isSymbolic = false;
    // A font that may be embedded doesn't count towards `symbolic`. The loop goes on after a
    // refusal, since a later refused font may be the symbolic one.
    if (CanEmbedFont(description, &isSymbolic)) continue;
    canEmbedAll = false;
    *symbolic |= isSymbolic;
  }
  return canEmbedAll;
}

bool CFontManager::CheckRequiredResources(const CSSFontData& description, _t_QVDoc* window) {
  const FontData* const font = GetMatchingFontData(description, true);
  return !font || CheckRequiredResources(font->GetOSFontProperties().script, window);
}

bool CFontManager::CheckRequiredResources(i32 script, _t_QVDoc* window) {
  const CJKScript* const needs = findCJKScript(script);
  if (!needs) return true;
  miMap<i32, bool>& known = completeCatalogues().hasResources;
  // A negative answer is kept too, so the host isn't asked to download a second time.
  if (known.contains(script)) return known[script];
  // Without the folder nothing is entered in `known`, and the next call looks again.
  const CQSPathName cmaps = resourceFolder("CMap");
  if (!cmaps) return false;

  const Atom font = needs->standardFont;
  const bool isThere = known[script] =
      AllFilesPresent(cmaps, {}, needs->cmaps) && FontGetBaseName(font) != font;
  if (!isThere)
    hostQuenViewUserInterface_DownloadMissingResource(hostQuenView_DocGetPDDoc(window), needs->downloadCode,
                                                      "");
  return isThere;
}
