// Letters that a font lacks. Some readers take them from another font, and reckon that they have no size.
#pragma once

#include <bitset>
#include <string_view>
#include <unordered_map>

#include "plugin/modanalysis/objects/reading.h"

namespace modanalysis {

// What a content shows in one font.
struct ShownCodes {
  void add(std::string_view text);
  void add(const ShownCodes& more);

  std::bitset<256> bytes;
  size_t highestPair = 0;  // of two bytes
};

class MissingLetters {
 public:
  // Whether a reader may find nothing in the font itself for one of these.
  bool areAmong(const ShownCodes& shown, CosObj font);

 private:
  struct Gaps {
    std::bitset<256> bytes;
    size_t pairsFrom = 0x10000;
  };
  static Gaps gapsIn(CosObj font);

  std::unordered_map<CosObj, Gaps, CosObjHash> m_gaps;
};

}  // namespace modanalysis
