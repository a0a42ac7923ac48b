// The pages that plug-ins add to the preferences dialog.
#pragma once

#include <vector>

#include "host/api/view_records.h"

namespace host {

// In order of registration.
const std::vector<const _t_PrefsPanelRec*>& preferencePages();

}  // namespace host
