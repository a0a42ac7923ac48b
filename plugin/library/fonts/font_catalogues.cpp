/*
 * Keeps the catalogues of standard, system and document fonts, grouped by family. Init enters the
 * standard fonts and merely queues the system's, because asking for their families takes time;
 * FM_IdleProc works through the queue in small batches, and LoadNames finishes it at once for
 * callers who need it complete. Document fonts are read from the form's resources on first request
 * and dropped when the document closes. All of it hangs on one pointer, which begun sets up when
 * needed and Term clears.
 */
#include "plugin/library/fonts/font_catalogues.h"

#include <algorithm>

#include "host/api/notifications.h"
#include "host/api/view.h"
#include "plugin/appearance/fonts/font_descriptor.h"
#include "plugin/appearance/fonts/known_fonts.h"
#include "plugin/appearance/fonts/system_fonts.h"
#include "plugin/foundation/base/extension.h"
#include "plugin/foundation/cos/cos_object.h"
#include "plugin/foundation/text/strings.h"
#include "plugin/library/fonts/font_manager.h"
#include "plugin/library/fonts/standard_families.h"

namespace {

constexpr u32 kIdlePeriod = 10;
constexpr int kFontsAtOnce = 4;

// Deleted by Term, not at exit: then it is too late to call the host.
FontCatalogues* catalogues = nullptr;

// Lets the functions below work even if they are called before FM_AppInit; once the catalogues are
// there, Init returns at once.
FontCatalogues& begun() {
  CFontManager::Init();
  return *catalogues;
}

void FM_DocClose(_t_PDDoc* document, void*) { CFontManager::RemoveDoc(document); }
void FM_DocSave(_t_PDDoc* document, i32, void*) {
  // Reads the fonts again only for a document that was listed. One that nobody asked about stays
  // unread.
  if (CFontManager::RemoveDoc(document)) CFontManager::LoadDoc(document);
}
void onAppWillTerminateExtensionsCB(void*) { CFontManager::Term(); }

// One list for registering and unregistering, so that the two can't drift apart.
void forNotifications(const auto& operation) {
  operation(kNotifyPDDocDidClose, gExtensionID, FM_DocClose, nullptr);
  operation(kNotifyDidSave, gExtensionID, FM_DocSave, nullptr);
  operation(kNotifyExtensionsWillEnd, gExtensionID, onAppWillTerminateExtensionsCB, nullptr);
}

void InitBase(FontsByFamily& fonts) {
  for (i32 i = 0; i < FontStoreGetNumFonts(); ++i) {
    const Atom abbreviation = FontStoreGetNthFontName(i);
    fonts[BaseFontGetFamilyName(abbreviation)].emplace_back(abbreviation);
  }
}

// True when the last one is entered.
bool nameSomeFonts(FontCatalogues& known) {
  for (int count = 0; count < kFontsAtOnce && !known.unnamed.empty(); ++count) {
    // Taken out of the queue before the host is asked for the family. If that raises, the font is
    // not met again and can't hold up the others.
    const std::shared_ptr<_t_PDSysFont> font = std::move(known.unnamed.front());
    known.unnamed.pop_front();
    known.sysFonts[hostCoreTool_SysFontGetFamilyAtom(font.get())].emplace_back(font);
  }
  // With ten fonts in the queue the calls take four, four and two, and the third answers true. An
  // empty queue answers true at once.
  return known.unnamed.empty();
}

// The null object, which reads as an empty dictionary, when the document's form has none.
CCosDict fontsOfForm(_t_CosDoc* document) {
  CCosDict fonts = hostCos_DocGetRoot(document);
  // Goes down one level per key and stops at the first that is no dictionary.
  for (const Atom key : {Atom{QuenForm_K}, Atom{DR_K}, Atom{Font_K}}) {
    fonts = fonts.get(key);
    if (fonts.getType() != kCosDict) return CCosObj();
  }
  return fonts;
}

// A font stays only while its resource name still leads to the same object. A family that loses
// all its members remains as an empty list, which readers must expect.
void forgetThoseThatLeft(FontsByFamily& families, CCosDict fonts) {
  for (auto& [family, members] : families)
    std::erase_if(
        members, [&](const FontData& font) { return fonts.get(font.GetResourceName()) != font.GetCosObj(); });
}

}  // namespace

// Ignores case, so in a map ordered by this "Arial" and "arial" are one key. Both atoms for "none"
// count as the empty name and so are one key as well.
bool FontNameLess::operator()(Atom a, Atom b) const {
  const auto textOf = [](Atom name) { return css::isNamed(name) ? hostCore_AtomGetString(name) : ""; };
  return miStricmp(textOf(a), textOf(b)) < 0;
}

FontCatalogues& completeCatalogues() {
  // Also creates the catalogues if need be, so the pointer is set afterwards.
  CFontManager::LoadNames();
  return *catalogues;
}

// --- beginning and end ---

void CFontManager::Init() {
  if (catalogues) return;
  // Filled before the pointer is set. If the host raises during the walk, no half-made catalogue
  // is left and the next call starts afresh.
  auto made = std::make_unique<FontCatalogues>();
  InitBase(made->baseFonts);
  forEachSysFont([&](_t_PDSysFont* font) {
    made->unnamed.push_back(shareSysFont(font));
    return true;
  });
  catalogues = made.release();
  hostQuenView_RegisterIdleProc(FM_IdleProc, nullptr, kIdlePeriod);
  forNotifications(hostQuenView_RegisterNotification);
}

void CFontManager::FM_AppInit(void*) {
  // Needed once only, so it takes itself off the list first.
  hostQuenView_UnregisterNotification(kNotifyAppInitialised, gExtensionID, FM_AppInit, nullptr);
  Init();
}

void CFontManager::Term() {
  if (!catalogues) return;
  // The pointer is cleared before the deletion, so nothing can reach the catalogues while they are
  // being taken down, and a second call does nothing.
  delete std::exchange(catalogues, nullptr);
  hostQuenView_UnregisterIdleProc(FM_IdleProc, nullptr);
  forNotifications(hostQuenView_UnregisterNotification);
}

// --- the system's fonts ---

void CFontManager::FM_IdleProc(void*) {
  FontCatalogues& known = begun();
  if (!known.areNamesLoaded) {
    known.areNamesLoaded = nameSomeFonts(known);
    known.nextToRead = known.sysFonts.begin();
    if (known.areNamesLoaded) hostQuenView_UnregisterIdleProc(FM_IdleProc, nullptr);
  } else if (known.nextToRead != known.sysFonts.end()) {
    for (const FontData& font : (known.nextToRead++)->second) font.GetOSFontProperties();
  }
}

// Runs the idle step in a loop instead of waiting for idle time, so the caller waits until the
// last name is entered.
void CFontManager::LoadNames() {
  while (!begun().areNamesLoaded) FM_IdleProc(nullptr);
}

// --- documents ---

void CFontManager::LoadDoc(_t_CosDoc* document) {
  const CCosDict fonts = fontsOfForm(document);
  // Leaves before an entry is made, which is how documentFonts can tell that a document has no
  // fonts.
  if (fonts.getType() != kCosDict) return;
  FontsByFamily& families = begun().docFonts[document];
  fonts.forEach([&](Atom name, CCosObj font) {
    miVector<FontData>& family = families[GetFontFamilyFromCosObj(font)];
    // Name and object must both agree, so loading twice adds nothing twice. If a name now leads to
    // a new object, that is added beside the old one, which forgetThoseThatLeft removes.
    const auto isKnown = [&](const FontData& known) {
      return known.GetResourceName() == name && known.GetCosObj() == font;
    };
    if (std::ranges::none_of(family, isKnown)) family.emplace_back(name, font);
  });
}

const FontsByFamily& documentFonts(_t_CosDoc* document, bool reload) {
  // The result is a reference, so the empty answer needs an object that outlives the call.
  static const FontsByFamily kNone;
  auto& loaded = completeCatalogues().docFonts;
  if (reload || !loaded.contains(document)) CFontManager::LoadDoc(document);
  const auto found = loaded.find(document);
  if (found == loaded.end()) return kNone;
  // Done on every request: fonts taken out of the form disappear without a reload, while those
  // added later show up only with one.
  forgetThoseThatLeft(found->second, fontsOfForm(document));
  return found->second;
}

// Looks at the pointer itself instead of calling begun, so that closing a document doesn't build
// the catalogues. True if the document was listed.
bool CFontManager::RemoveDoc(_t_PDDoc* document) {
  return catalogues && catalogues->docFonts.erase(hostPDModel_DocGetCosDoc(document));
}
