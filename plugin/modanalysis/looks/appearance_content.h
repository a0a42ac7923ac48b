// What the content of an appearance does, one stream or string at a time.
#pragma once

#include <map>
#include <set>
#include <string_view>
#include <vector>

#include "plugin/foundation/base/atoms.h"
#include "plugin/modanalysis/looks/drawing_reach.h"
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
  StrayLines strayLines;                        // and in these
  bool takesLineWidth = false;                  // from another content, for some of them
  bool givesLineWidth = false;                  // to what it draws
  // By the names of the objects that it draws, without repetitions in a row.
  std::map<Atom, std::vector<Placement>> placements;
  std::map<Atom, ShownCodes> texts;  // by the names of their fonts
  size_t length = 0;                 // in bytes
  // How often, by the categories of resources and the names in them.
  std::map<std::pair<Atom, Atom>, size_t> uses;
  std::vector<Atom> lastingStates;  // that it sets outside q … Q, in their order
};

// Of one that is clipped to this box. Also what readers may take differently isn't sound.
AppearanceContent readAppearanceContent(std::string_view content, const Extent& box);

}  // namespace modanalysis
