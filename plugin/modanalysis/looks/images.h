// Images in appearances. At some of them readers give up: they crash or hang, or leave out all that the page
// draws later.
#pragma once

#include "plugin/foundation/cos/cos_object.h"

namespace modanalysis {

bool isDrawableImage(CosObj image);

}  // namespace modanalysis
