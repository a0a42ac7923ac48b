// How a font of a document encodes its text, and strings on their way to its codes and back. What an encoding
// lacks becomes its bullet.
#pragma once

#include <optional>

#include "plugin/appearance/fonts/font_encoding_tables.h"
#include "plugin/foundation/text/estring.h"

struct PDFontEncoding {
  // kESPDFDoc or kESUCS2 when the font's codes are these; else kESHost, with one of the three ways below.
  ESEncoding kind = kESUCS2;
  const FontByteTable* byteTable = nullptr;
  std::optional<FontCodeTable> codeTable = std::nullopt;
  HostEncoding hostEncoding = nullptr;
};

// The name under /Encoding, owned by the host. Of a dictionary only MacRomanEncoding counts, as the base of
// differences. Else null, also when the host raises.
const char* PDFontGetEncodingNameEx(_t_PDFont* font);
// Whether the codes of a character map of this name, which may be null, are the characters themselves.
bool isUnicodeCMap(const char* name);

// Without `wantsCodeTable` differences aren't read. No font counts as one in PDFDocEncoding.
PDFontEncoding PDFontGetEncodingEx(_t_PDFont* font, bool wantsCodeTable = true);
inline ESEncoding EStrGetPDFontEncoding(_t_PDFont* font) { return PDFontGetEncodingEx(font, false).kind; }
// The first code of this character.
u8 codeInTable(const FontCodeTable& table, char16_t character);

// These convert in place and answer the string.
_EStrRec* EStrSetEncodingWithPDFont(_EStrRec* s, _t_PDFont* font);
// It stays UCS-2 when the host can't convert it.
_EStrRec* EStrSetEncodingWithVoidEncoding(_EStrRec* s, HostEncoding encoding);
// From the font's codes, unless the string is marked as PDFDocEncoding or UCS-2.
_EStrRec* EStrSetEncodingToUCSFromPDFont(_EStrRec* s, _t_PDFont* font);

// 0 for what is no hexadecimal digit.
i32 HexCharToDecimal(char digit);

// Of the host's conversions: some characters had no code, but the result can be used.
inline constexpr i32 kCharactersReplaced = 3;
