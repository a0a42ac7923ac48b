// What a run is told from outside: configuration values and the special folders. Kept in memory only.
#pragma once

#include <string>

#include "host/api/types.h"

namespace host {

// Answered by hostCore_GetConfiguration. "Product" = "Sollenar" means a run without user interface.
void setConfiguration(const std::string& key, const std::string& value);

// Absolute path of a special folder, which may not exist yet: (0, 2) holds the user's data and preferences,
// (1, 0) the administrator's section; "Resource" stands beside it. Empty for a folder that there isn't;
// without the first one a run starts with no preferences and keeps none.
std::string specialFolder(i32 category, i32 folder);
void setSpecialFolder(i32 category, i32 folder, const std::string& path);

}  // namespace host
