// Fonts as codes, read by the library that draws pages.
#pragma once

#include <memory>
#include <string>

#include "host/api/types.h"

namespace host {

// What the character codes of a font mean and how wide they are.
class FontCodes {
 public:
  struct Code {
    i32 length = 0;  // bytes
    std::u16string text;
    double width = 0;  // in em
  };
  virtual ~FontCodes() = default;
  // The first code of these bytes; there is at least one byte.
  virtual Code read(const u8* bytes, i32 length) const = 0;

  // Null for a dictionary that makes no usable font.
  static std::unique_ptr<FontCodes> open(CosObj font);
};

// 0 for an unknown name.
char32_t characterOfGlyphName(const char* name);

}  // namespace host
