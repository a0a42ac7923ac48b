/*
 * Looks through a page's resources for transparency, overprinting and extra inks. A first walk
 * covers everything but fonts with glyph procedures, which it sets aside; a second goes below
 * those and looks for blending alone.
 */
#include "plugin/modanalysis/objects/page_effects.h"

#include <algorithm>

namespace modanalysis {
namespace {

LAZY_ATOM(CharProcs, "CharProcs")
LAZY_ATOM(DeviceN, "DeviceN")
LAZY_ATOM(Normal, "Normal")
LAZY_ATOM(OP, "OP")
LAZY_ATOM(op, "op")
LAZY_ATOM(Separation, "Separation")

bool overprints(CosObj object) {
  // A value that is no boolean counts as off.
  return std::ranges::any_of(std::initializer_list<Atom>{OP_K, op_K}, [&](Atom key) {
    const CCosBoolean isOn = entryOf(object, key);
    return isOn.getType() == kCosBoolean && isOn.value();
  });
}

bool hasInks(CCosArray colourSpace) {
  const Atom family = isArray(colourSpace) && colourSpace.size() > 0 ? nameOf(colourSpace.get(0)) : kNoAtom;
  return family == Separation_K || family == DeviceN_K;
}

// As the widths of a font, of which there may be thousands.
bool listsNumbers(CCosArray array) { return isArray(array) && array.size() > 0 && isNumber(array.get(0)); }

}  // namespace

bool blends(CosObj object) {
  // Any /BM other than the name Normal counts as blending, and so does an array, whatever it
  // lists.
  return isName(entryOf(entryOf(object, Group_K), S_K), Transparency_K) ||
         (has(object, BM_K) && !isName(entryOf(object, BM_K), Normal_K));
}

PageEffects pageEffectsBelow(CosObj resources, const Revision& document) {
  PageEffects effects;
  std::vector<CosObj> fonts;
  walkBelow(resources, [&](CCosObj object) {
    // Not going below the font here keeps its blending out of `blend`, so that it shows up in
    // `glyphsBlend` only.
    if (has(object, CharProcs_K)) {
      fonts.push_back(object);
      return false;
    }
    effects.blend |= blends(object);
    effects.overprint |= overprints(object);
    effects.inks |= hasInks(object);
    // What is left out here is still tested itself; only its members go unread.
    return !listsNumbers(object) && !document.hasOwnStep(object);
  });
  for (const CosObj font : fonts)
    walkBelow(font, [&](CCosObj object) {
      effects.glyphsBlend |= blends(object);
      return !document.hasOwnStep(object);
    });
  return effects;
}

}  // namespace modanalysis
