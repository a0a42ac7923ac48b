// Icons: a bundle holds one image for each of its states.
#pragma once

#include <string>

#include "host/api/view_records.h"

namespace host {

// Size and contents of the normal image, so that a reader tells icons apart: "icon 16x16 1a2b3c4d". Asked of
// the icon's own handler.
std::string describeIcon(_t_QVIconBundleRec6* icon);

}  // namespace host
