// Characters for which Japanese, Korean and Chinese fonts have their glyph elsewhere: the backslash, where
// these countries keep their currency sign, and other currency signs. Measuring and showing both ask here, so
// that what is measured is what is shown.
#pragma once

#include <span>

#include "host/api/types.h"

class CJKRemapping {
 public:
  struct Substitute {
    char16_t character = 0, shown = 0;
  };

  // Changes nothing for no font, or one of which the host can't tell.
  explicit CJKRemapping(_t_PDFont* font = nullptr);

  char16_t remapCJK(char16_t character) const;

 private:
  std::span<const Substitute> m_substitutes;
};
