// What the content of an appearance does, one stream or string at a time.
#pragma once

#include <set>
#include <string_view>
#include <vector>

#include "plugin/foundation/base/atoms.h"

namespace modanalysis {

struct AppearanceContent {
  bool isBalanced = false;
  std::set<std::pair<Atom, Atom>> uses;  // categories of resources, and names in them
  std::vector<Atom> lastingStates;       // that it sets outside q … Q, in their order
};

// Also those that readers may take differently aren't balanced.
AppearanceContent readAppearanceContent(std::string_view content);

}  // namespace modanalysis
