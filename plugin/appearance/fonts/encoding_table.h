// The encodings that simple fonts are given: PDFDocEncoding, and the code pages "WinCP1250" to "WinCP1253".
#pragma once

#include <span>
#include <string_view>

#include "host/api/types.h"

struct EncodingInfo {
  struct CodeRange {
    u8 first, last;
  };
  // Codes that follow one another, as their characters do.
  struct UnicodeRange {
    u8 first, last;
    u16 character;  // of the first
  };

  const char* name;
  const char* baseEncoding;      // may be null
  std::string_view differences;  // codes and glyph names as in /Differences, a blank between them
  // Both empty for an encoding whose glyph names tell every viewer enough.
  std::span<const CodeRange> codes;
  std::span<const UnicodeRange> characters;
};

// Null for any other name.
const EncodingInfo* findEncodingInfo(Atom name);
