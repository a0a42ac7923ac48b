// What in a page's resources decides how some readers draw the whole page, even when nothing draws with it.
#pragma once

#include "plugin/modanalysis/objects/revision.h"

namespace modanalysis {

struct PageEffects {
  bool any() const { return blend || glyphsBlend || overprint || inks; }
  bool blend = false, overprint = false;
  bool glyphsBlend = false;  // of Type 3 fonts, where no reader looks beforehand
  bool inks = false;         // beside the usual four
};

// Of a transparency group, or a graphics state.
bool blends(CosObj object);
// Of all that resources lead to, up to what has a step of its own.
PageEffects pageEffectsBelow(CosObj resources, const Revision& document);

}  // namespace modanalysis
