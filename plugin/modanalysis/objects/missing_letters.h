// Letters that a font lacks. Some readers take them from another font, and reckon that they have no size.
#pragma once

#include <bitset>
#include <string_view>

#include "plugin/foundation/cos/cos_object.h"

namespace modanalysis {

// What a content shows in one font.
struct ShownCodes {
  void add(std::string_view text);

  std::bitset<256> bytes;
  size_t highestPair = 0;  // of two bytes
};

// Whether a reader may find nothing in the font itself for one of these.
bool mayLackLetters(CosObj font, const ShownCodes& shown);

}  // namespace modanalysis
