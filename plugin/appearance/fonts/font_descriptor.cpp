/*
 * Finds the descriptor of a font and fills in what it lacks from the properties the system
 * reports. A request for the family reads the descriptor first and runs the update only when no
 * family is there, then reads again. Entries that exist are never overwritten by the update.
 * Separately, the character collection of a CID font is written into its /CIDSystemInfo.
 */
#include "plugin/appearance/fonts/font_descriptor.h"

#include <optional>

#include "plugin/core/saved_state.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/cos/editing_object.h"
#include "plugin/foundation/text/text.h"

namespace {

// Only the first element of the array is looked at.
CCosDict descendantOf(CCosDict font) { return CCosArray(font.get(DescendantFonts_K)).get(0); }

// The null object when there is none.
CCosDict descriptorOf(CCosDict font) {
  if (font.getType() != kCosDict) return {};
  _t_PDFont* const handle = hostPDModel_FontFromCosObj(font);
  if (!handle) return {};
  const bool isComposite = hostPDModel_FontGetSubtype(handle) == Type0_K;
  return (isComposite ? descendantOf(font) : font).get(FontDescriptor_K);
}

Atom familyOf(CCosDict font) {
  const CCosDict descriptor = descriptorOf(font);
  if (descriptor == CosObj()) return kNoAtom;
  // The update writes into this same dictionary, so the lookup below can find the new entry.
  // Passing false means that merely asking for the family doesn't leave the document needing to be
  // saved.
  if (descriptor.get(FontFamily_K) == CosObj()) UpdateFontDescriptor(font, false);
  const CCosObj family = descriptor.get(FontFamily_K);
  // A name is taken as it stands; a string is first converted to UTF-8.
  if (family.getType() == kCosName) return CCosName(family).value();
  if (family.getType() != kCosString) return kNoAtom;
  const HostBlock<char> name = CQSText(family).getStringCopy(nullptr, CQSText::kUnicode, kTextUtf8);
  return name ? hostCore_AtomFromString(name.get()) : kNoAtom;
}

}  // namespace

void UpdateFontDescriptorFromOSFontProperties(CosObj font, const OSFontProperties* properties) {
  constexpr u32 kThinnest = 100, kBoldest = 900;
  const CCosDict descriptor = descriptorOf(font);
  if (descriptor == CosObj()) return;
  const CCosDoc document(descriptor);
  const auto lacks = [&](Atom key) { return descriptor.get(key) == CosObj(); };
  if (properties->familyName != kNoAtom && lacks(FontFamily_K)) {
    CQSText family;
    family.set(hostCore_AtomGetString(properties->familyName), CQSText::kUnicode, kTextUtf8);
    descriptor.put(FontFamily_K, document.newString(family));
  }
  if (properties->stretch != kNoAtom && lacks(FontStretch_K))
    descriptor.put(FontStretch_K, document.newName(properties->stretch));
  // A weight outside 100 to 900, such as 0 or 950, is left out rather than clamped.
  if (properties->weight >= kThinnest && properties->weight <= kBoldest && lacks(FontWeight_K))
    descriptor.put(FontWeight_K, document.newInteger(static_cast<i32>(properties->weight)));
}

void UpdateFontDescriptor(CosObj font, bool keepDocState) {
  // Declared first so that it outlives the changes made to the descriptor below. It stays empty
  // when the font belongs to no document or the caller wants the change to count.
  std::optional<KeepSavedState> state;
  if (_t_PDDoc* const document = CCosDoc(font).getPDDoc(); document && !keepDocState) state.emplace(document);
  const EditingObject<_t_PDEFont> editingFont(hostPDFEditWrite_FontCreateFromCosObj(font));
  hostCoreTool_FontPrepareForEdit(hostPDModel_FontFromCosObj(font));
  OSFontProperties properties;
  hostCoreTool_FontGetOSProperties(editingFont.get(), &properties, 1);
  UpdateFontDescriptorFromOSFontProperties(font, &properties);
}

Atom GetFontFamilyFromCosObj(CosObj font) {
  return guard([&] { return familyOf(font); }, fail(kNoAtom));
}

void nameCharacterCollection(CosObj systemInfo, const char* ordering, i32 supplement) {
  const CCosDict info = systemInfo;
  const CCosDoc document(info);
  info.put(Registry_K, document.newString("Kelvo"));
  info.put(Ordering_K, document.newString(ordering));
  info.put(Supplement_K, document.newInteger(supplement));
}

void FixUpCIDSystemInfoForIdentityFont(CosObj font) {
  // An error part of the way through leaves the entries written so far, and the caller goes on
  // with its font.
  guard([&] { nameCharacterCollection(descendantOf(font).get(CIDSystemInfo_K), "Identity", 0); }, swallow);
}
