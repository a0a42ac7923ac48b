// Text encodings: the one place in the host that knows what bytes mean.
//
// No conversion fails. What is malformed in its encoding reads as U+FFFD, what an encoding lacks is written
// as its bullet, else as "?"; whoever needs to know asks with `exact`.
#pragma once

#include <string>
#include <string_view>

#include "host/api/types.h"

namespace host {

enum class Encoding { Utf8, Utf16, Utf16BE, PdfDoc, WinAnsi, ShiftJis, Big5, Korean, Gbk };

// The encoding of this name; the platform's, UTF-8, for null and any other name.
Encoding encodingNamed(HostEncoding name);
// The name of a byte encoding, the same pointer each time.
HostEncoding nameOf(Encoding encoding);

// `exact` (may be null): whether every byte had a character.
std::u16string decode(std::string_view bytes, Encoding encoding, bool* exact = nullptr);

// `exact` (may be null): whether every character had a code. PDFDocEncoding bytes that would
// read as another encoding, since they begin with its mark, are not exact.
std::string encode(std::u16string_view text, Encoding encoding, bool* exact = nullptr);
bool fits(std::u16string_view text, Encoding encoding);

// The bytes up to the terminator: a zero unit in the UTF-16 encodings, a zero byte in the others. Null has
// none.
std::string_view terminated(const void* bytes, Encoding encoding);

// --- PDF text strings: PDFDocEncoding, or FE FF and UTF-16BE with a language in front. Other programs also
// write UTF-8 and little-endian UTF-16, which are read.

struct PdfText {
  std::u16string units;
  u16 language = 0;  // two ASCII letters, 0 none
  u16 country = 0;
};

PdfText readPdfString(std::string_view bytes);
// PDFDocEncoding when every character fits; the language is then dropped.
std::string writePdfString(std::u16string_view units, u16 language, u16 country);
// The bytes up to 00, or up to 00 00 when they begin FE FF. Null has none.
std::string_view terminatedPdfString(const char* bytes);

}  // namespace host
