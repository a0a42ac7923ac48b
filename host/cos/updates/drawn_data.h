// What readers draw for the data of a stream, also where it is damaged and they don't agree.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "host/cos/filters.h"

namespace host::cos {

// All that some reader gets out of the data, one version behind the other. Nothing when that can't be told.
std::optional<std::string> drawnByAnyReader(const std::string& data, std::vector<Filter> filters);

}  // namespace host::cos
