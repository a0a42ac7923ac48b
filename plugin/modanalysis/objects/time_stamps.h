// Document time stamps, which may follow even a certification that allows no changes.
#pragma once

#include "plugin/foundation/cos/cos_object.h"

namespace modanalysis {

// By the value of a signature field, which need not say its type.
bool isTimeStamp(CosObj signature);

}  // namespace modanalysis
