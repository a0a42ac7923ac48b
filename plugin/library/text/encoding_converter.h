// Turns one character at a time into the codes of a font, by which its width is found. A value; it owns the
// table of the font's differences, so converters of several fonts can work in turn.
#pragma once

#include <optional>
#include <string>

#include "plugin/appearance/fonts/font_encoding.h"
#include "plugin/appearance/fonts/font_encoding_cjk.h"

class CFontEncodingConverter {
 public:
  // Without a font the characters are their own codes.
  void setFont(_t_PDFont* font);

  // The font's encoding code, as hostCoreTool_FontGetEncodingCode has it.
  i32 getScript() const { return m_encodingCode; }
  char16_t remapCJK(char16_t character) const { return m_remapping.remapCJK(character); }
  // Of a character, or the two halves of a surrogate pair; two-byte codes have the high byte first. A
  // one-byte encoding of our own gives its bullet for what it lacks, one of the host's gives nothing.
  std::optional<std::string> toFontEncoding(char16_t unit, char16_t secondUnit = 0) const;

 private:
  PDFontEncoding m_encoding;
  CJKRemapping m_remapping;
  i32 m_encodingCode = 0;
};
