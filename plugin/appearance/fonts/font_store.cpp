/*
 * Finds, makes and removes the fonts in a store's /Font dictionary. A request for a missing font
 * goes from FontGetOrNew to FontNew, which builds known fonts here as Type 1 or Type 0
 * dictionaries and hands other names to FontNewTrySysFonts. Latin fonts of a store share its
 * PDFDocEncoding entry, and FontGetOrNewInPDFDoc relies on that to tell them from fonts that a
 * form brought along.
 */
#include "plugin/appearance/fonts/font_store.h"

#include <algorithm>

#include "plugin/appearance/fonts/cjk_fonts.h"
#include "plugin/appearance/fonts/shared_encodings.h"
#include "plugin/appearance/fonts/store_entries.h"
#include "plugin/appearance/fonts/system_font_fallback.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/cos/cos_utilities.h"

namespace {

struct CompositeKind {
  FontKind kind;
  CLazyAtom& encoding;
  CosObj (*descendants)(CosObj store, Atom baseName);
};
// Kinds that aren't listed become Type 1 fonts in newKnownFont, so a new composite kind needs a
// row here.
constexpr CompositeKind kCompositeKinds[] = {
    {kJapaneseFont, KanjiEncoding_K, FontGetKanjiDescendant},
    {kTraditionalChineseFont, CHTEncoding_K, FontGetCHTDescendant},
    {kSimplifiedChineseFont, CHSEncoding_K, FontGetCHSDescendant},
    {kKoreanFont, KOREncoding_K, FontGetKORDescendant},
};

CosObj newKnownFont(CosObj store, Atom abbreviation) {
  const Atom baseName = FontGetBaseName(abbreviation);
  const FontKind kind = FontGetType(abbreviation);
  const CCosDoc document(store);
  // Six is the most entries that a font gets here: these three, /Subtype, /Encoding and
  // /DescendantFonts.
  const CCosDict font = document.newDict(6, true);
  font.put(Type_K, document.newName(Font_K));
  font.put(Name_K, document.newName(abbreviation));
  font.put(BaseFont_K, document.newName(baseName));

  const CompositeKind* const composite = std::ranges::find(kCompositeKinds, kind, &CompositeKind::kind);
  if (composite != std::end(kCompositeKinds)) {
    font.put(Subtype_K, document.newName(Type0_K));
    font.put(Encoding_K, document.newName(composite->encoding));
    font.put(DescendantFonts_K, composite->descendants(store, baseName));
  } else {
    font.put(Subtype_K, document.newName(Type1_K));
    // The fonts of symbols have encodings of their own.
    if (kind == kLatinFont) font.put(Encoding_K, EncodingGetOrNew(store, PDFDocEncoding_K));
  }
  return font;
}

// Whether this is such a font as the store makes for text.
bool isOfOurs(CCosDict store, CCosDict font, Atom abbreviation) {
  // EncodingGet adds nothing to the store. Without the shared entry no font can refer to it, so
  // the answer is no.
  const CosObj encoding = EncodingGet(store, PDFDocEncoding_K);
  return encoding != CosObj() && font.get(Encoding_K) == encoding &&
         isName(font.get(BaseFont_K), FontGetBaseName(abbreviation));
}

}  // namespace

CosObj FontGetDefaultStore(_t_CosDoc* document) {
  hostPDModel_DocPrepareCatalogEdit(hostPDModel_DocFromCosDoc(document), 1, 0);
  const CosObj form = PICosDictEnsureEx(CCosDoc(document).getRoot(), QuenForm_K, true);
  const CosObj store = PICosDictEnsure(form, DR_K);
  PICosArrayEnsure(form, Fields_K, false);
  return store;
}

CosObj FontGet(CosObj store, Atom name) { return getStoreEntry(store, Font_K, name); }

CosObj FontNew(CosObj store, Atom name, bool matchByPostScriptName) {
  const CCosDict fonts = PICosDictEnsure(store, Font_K);
  if (FontGetType(name) == kUnknownFont) return FontNewTrySysFonts(store, name, matchByPostScriptName);
  return guard(
      [&] {
        // Entered only when complete: if making it raises, the store keeps the font it had.
        const CosObj font = newKnownFont(store, name);
        fonts.put(name, font);
        return font;
      },
      fail(CosObj()));
}

CosObj FontGetOrNew(CosObj store, Atom name) {
  const CCosObj font = FontGet(store, name);
  // An entry that isn't a dictionary counts as missing, and FontNew replaces it.
  if (font.getType() == kCosDict) return font;
  return FontNew(store, name);
}

CosObj FontGetOrNewInPDFDoc(CosObj store, Atom name) {
  const CCosObj font = FontGetOrNew(store, name);
  // newKnownFont runs without a guard here, so errors of the host reach the caller.
  return font.getType() != kCosDict || isOfOurs(store, font, name) ? CosObj(font) : newKnownFont(store, name);
}

void FontDelete(CosObj store, Atom name) { removeStoreEntry(store, Font_K, name); }
