// From PDFDocEncoding to the other one-byte encodings of PDF fonts, and from their codes to characters.
#pragma once

#include <array>

#include "host/api/types.h"

// The font's code for each code of PDFDocEncoding; its bullet where it has none.
using FontByteTable = std::array<u8, 256>;
extern const FontByteTable s_PdfDoc2WinAnsi, s_PdfDoc2MacRoman;

// The character of each of the font's codes.
using FontCodeTable = std::array<char16_t, 256>;
// That of a font whose /Differences change WinAnsiEncoding, before they do.
FontCodeTable winAnsiCodeTable();

inline constexpr u8 kWinAnsiBullet = 149;
