/*
 * Brings an installed font into a store: its name is taken apart, the font is found and turned
 * into a font dictionary, the descriptor and encoding are filled in, and it is entered in /Font
 * last. An error before that last step leaves the store's former font of this name in place.
 */
#include "plugin/appearance/fonts/system_font_fallback.h"

#include <string>

#include "plugin/appearance/fonts/editing_fonts.h"
#include "plugin/appearance/fonts/font_descriptor.h"
#include "plugin/appearance/fonts/shared_encodings.h"
#include "plugin/appearance/fonts/system_fonts.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/cos/cos_utilities.h"

namespace {

bool canMakeSysFonts() {
  return hasSysFonts() && hostQuenSupport_TableIsValid(gPDFEditWriteHFT) &&
         hostQuenSupport_TableIsValid(gPDFEditReadHFT);
}

struct WantedFont {
  Atom name = kNoAtom, encoding = kNoAtom;
};

WantedFont takeApart(Atom name) {
  const std::string text = hostCore_AtomGetString(name);
  // The first plus divides, so the font's own name may hold others: "WinCP1251+A+B" gives "A+B"
  // and the encoding "WinCP1251". Without the prefix a plus is part of the name.
  const size_t plus = text.find('+');
  if (!text.starts_with("WinCP") || plus == text.npos) return {.name = name};
  return {.name = hostCore_AtomFromString(text.substr(plus + 1).c_str()),
          .encoding = hostCore_AtomFromString(text.substr(0, plus).c_str())};
}

void shareEncoding(CCosDict font, CosObj store, Atom name) {
  // Both are fetched before the font changes, so an error in either leaves it with the encoding it
  // came with.
  const CosObj encoding = EncodingGetOrNew(store, name), map = ToUnicodeGetOrNew(store, name);
  if (map != CosObj()) font.put(ToUnicode_K, map);
  if (encoding != CosObj()) font.put(Encoding_K, encoding);
}

CosObj newSysFont(CosObj store, Atom name, bool matchByPostScriptName) {
  const WantedFont wanted = takeApart(name);
  const EditingObject<_t_PDSysFont> installed = findSysFont(wanted.name, matchByPostScriptName);
  if (!installed) return {};
  const CCosDoc document(store);
  const CCosDict font = PDECosObjFromPDSysFont(installed.get(), document, true);
  if (font == CosObj()) return {};
  hostCoreTool_FontPrepareForEdit(hostPDModel_FontFromCosObj(font));
  // The whole name, prefix included, as it is also the key in the store.
  font.put(Name_K, document.newName(name));

  OSFontProperties properties;
  hostCoreTool_SysFontGetOSProperties(installed.get(), &properties);
  UpdateFontDescriptorFromOSFontProperties(font, &properties);

  // For simple text fonts this overrides the code page asked for; other fonts without one keep
  // their encoding.
  const Atom encoding = isSimpleTextFont(installed.get()) ? Atom(PDFDocEncoding_K) : wanted.encoding;
  // The font can be used in the encoding it came with too.
  if (encoding != kNoAtom) guard([&] { shareEncoding(font, store, encoding); }, swallow);

  CCosDict(PICosDictEnsure(store, Font_K)).put(name, font);
  return font;
}

}  // namespace

CosObj FontNewTrySysFonts(CosObj store, Atom name, bool matchByPostScriptName) {
  if (name == kNoAtom || !canMakeSysFonts()) return {};
  return guard([&] { return newSysFont(store, name, matchByPostScriptName); },
               [](const HostError& error) {
                 if (isMissingLanguage(error)) throw error;
                 return CosObj();
               });
}
