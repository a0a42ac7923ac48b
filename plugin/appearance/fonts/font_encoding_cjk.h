// Characters for which fonts have their glyph elsewhere: the no-break blank, in Japanese, Korean and Chinese
// ones also the backslash, where these countries keep their currency sign, and other currency signs.
// Measuring and showing both ask here, so that what is measured is what is shown.
#pragma once

#include <span>

#include "host/api/types.h"

// Says only where a word may be broken.
inline constexpr char16_t kSoftHyphen = 0xAD;

class CJKRemapping {
 public:
  struct Substitute {
    char16_t character = 0, shown = 0;
  };

  // Changes no CJK characters for no font, or one of which the host can't tell.
  explicit CJKRemapping(_t_PDFont* font = nullptr);

  char16_t remapCJK(char16_t character) const;

 private:
  std::span<const Substitute> m_substitutes;
};
