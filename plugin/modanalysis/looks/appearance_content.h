// What the content of an appearance does, one stream or string at a time.
#pragma once

#include <map>
#include <set>
#include <string_view>
#include <vector>

#include "plugin/foundation/base/atoms.h"
#include "plugin/modanalysis/looks/missing_letters.h"

namespace modanalysis {

struct AppearanceContent {
  // Balanced, on no layer, and drawn no farther than all readers reckon.
  bool isSound = false;
  bool isSoundGlyph = false;                    // of a Type 3 font
  double glyphSize = 0;                         // in that font's units
  bool paints = false;                          // itself
  double largestLetter = 0, thickestCurve = 0;  // in its own units
  double farthestOrigin = 0;                    // in these, too
  std::map<Atom, double> enlargements;          // by the names of the objects that it draws
  std::map<Atom, ShownCodes> texts;             // by the names of their fonts
  size_t length = 0;                            // in bytes
  // How often, by the categories of resources and the names in them.
  std::map<std::pair<Atom, Atom>, size_t> uses;
  std::vector<Atom> lastingStates;  // that it sets outside q … Q, in their order
};

// Also what readers may take differently isn't sound.
AppearanceContent readAppearanceContent(std::string_view content);

}  // namespace modanalysis
