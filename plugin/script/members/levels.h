// Levels of certification by the names that scripts have for them, in `mdp` of signatures and seed values.
#pragma once

#include <algorithm>
#include <string>
#include <string_view>

#include "host/api/verane.h"
#include "plugin/foundation/text/text.h"
#include "plugin/script/engine/member_call.h"

inline constexpr const char* kLevelNames[] = {"allowAll", "allowNone", "default", "defaultAndComments"};

// Empty for a level that files may hold but nobody knows.
inline CQSText nameOfLevel(i32 level) {
  CQSText name;
  if (level >= 0 && level < std::ssize(kLevelNames)) name.set(kLevelNames[level]);
  return name;
}

// Refuses any other name; `what` says whose level it is.
inline VRMDPType levelNamed(std::string_view name, const std::string& what) {
  const auto found = std::ranges::find(kLevelNames, name);
  if (found == std::end(kLevelNames))
    refuse(kScriptBadArgument, what + " must be allowAll, allowNone, default or defaultAndComments");
  return static_cast<VRMDPType>(found - kLevelNames);
}
