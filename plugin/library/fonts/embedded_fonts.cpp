/*
 * Compares the fonts of a document with the installed ones and looks after their embedded files.
 * Questions of licence go to the installed font's attributes, questions of embedding to the font
 * descriptor, which descriptorOfSimpleFont finds for the other functions. Where it finds none they
 * get the null object, in which no key is known, so they need no check of their own.
 */
#include "plugin/library/fonts/embedded_fonts.h"

#include "host/api/pdmodel.h"
#include "plugin/appearance/fonts/system_fonts.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_object.h"

// Either of the two bits is enough.
static bool isRestricted(const PDSysFontAttrs& font) {
  return font.embedding & (kEmbeddingForbidden | kEmbeddingRestricted);
}

bool IsLegallyEmbeddedForEdit(CosObj font) {
  constexpr i32 kByNameTypeAndCharacters = 7;
  const EditingObject<_t_PDEFont> editingFont(hostPDFEditWrite_FontCreateFromCosObj(font));
  // Without an installed counterpart there is nothing to read the permission from, and the answer
  // is no.
  _t_PDSysFont* const installed = hostPDSysFont_FindForFont(editingFont.get(), kByNameTypeAndCharacters);
  return installed && !isRestricted(sysFontAttributes(installed));
}

EditingObject<_t_PDSysFont> PDSysFontByNameForUsage(Atom name, i32 usage) {
  EditingObject<_t_PDSysFont> first = findSysFont(name);
  // Falls back on the first font found, even if it may not be embedded for the usage. A caller to
  // whom that matters has to check the result again.
  if (!first || LegalToEmbedThisSysFont(first.get(), usage)) return first;
  const Atom type = sysFontAttributes(first.get()).type;
  if (type != Type1_K && type != TrueType_K) return first;
  EditingObject<_t_PDSysFont> other = findSysFont(name, false, type == Type1_K ? TrueType_K : Type1_K);
  // Both choices are variables, so the result of the conditional would be copied without the move.
  return std::move(other && LegalToEmbedThisSysFont(other.get(), usage) ? other : first);
}

CosObj descriptorOfSimpleFont(CosObj font) {
  _t_PDFont* const handle = hostCos_ObjGetType(font) == kCosDict ? hostPDModel_FontFromCosObj(font) : nullptr;
  // A composite font keeps its descriptor in its descendant font, not in its own dictionary.
  if (!handle || hostPDModel_FontGetSubtype(handle) == Type0_K) return {};
  const CCosObj descriptor = CCosDict(font).get(FontDescriptor_K);
  return descriptor.getType() == kCosDict ? descriptor : CCosObj();
}

bool IsSingleByteFontEmbedded(CosObj font) {
  const CCosDict descriptor = descriptorOfSimpleFont(font);
  return descriptor.known(FontFile_K) || descriptor.known(FontFile2_K) || descriptor.known(FontFile3_K);
}

void UnembedFont(CosObj font) {
  const CCosDict descriptor = descriptorOfSimpleFont(font);
  // FontFile holds Type 1, FontFile2 TrueType and FontFile3 the compact formats. The rest of the
  // descriptor, with its metrics and flags, is kept.
  for (const Atom key : {Atom{FontFile_K}, Atom{FontFile2_K}, Atom{FontFile3_K}})
    if (descriptor.known(key)) descriptor.remove(key);
}

bool clashesWithInstalledFont(CosObj font, Atom name) {
  constexpr i32 kByName = 1;
  constexpr u32 kType1Technology = 1;
  const PDSysFontAttrs wanted{.name = name};
  _t_PDSysFont* const installed = hostPDSysFont_FindByAttrs(&wanted, sizeof wanted, kByName);
  if (!installed) return false;
  const PDSysFontAttrs attributes = sysFontAttributes(installed);
  const CCosDict descriptor = descriptorOfSimpleFont(font);
  // An installed Type 1 font clashes with an embedded TrueType file, an installed font of another
  // technology with the other two kinds. If nothing is embedded, only a restriction can make the
  // answer true.
  const bool isOtherFormat = attributes.technology == kType1Technology
                                 ? descriptor.known(FontFile2_K)
                                 : descriptor.known(FontFile_K) || descriptor.known(FontFile3_K);
  return isOtherFormat || isRestricted(attributes);
}
