/*
 * Converts script strings between the engine's form and the encodings used outside. Text goes in
 * through the engineString overloads, which bring it to UTF-16 units and write those one by one;
 * it comes out through unitsOf, on which the UTF-8 and big-endian forms build. Both directions
 * work on units, so a surrogate pair survives the round trip.
 */
#include "host/script/strings.h"

#include "host/values/encodings.h"
#include "host/values/text.h"

namespace host::script {

std::string engineString(std::u16string_view units) {
  std::string bytes;
  bytes.reserve(units.size());
  // U+1F600 arrives as the units D83D DE00 and leaves as ED A0 BD ED B8 80, six bytes where UTF-8
  // has four.
  for (const char16_t unit : units) {
    if (unit < 0x80) {
      bytes += static_cast<char>(unit);
      continue;
    }
    if (unit < 0x800) {
      bytes += static_cast<char>(0xC0 | unit >> 6);
    } else {
      bytes += static_cast<char>(0xE0 | unit >> 12);
      bytes += static_cast<char>(0x80 | (unit >> 6 & 0x3F));
    }
    bytes += static_cast<char>(0x80 | (unit & 0x3F));
  }
  return bytes;
}

std::string engineString(const char* text) {
  if (!text) return {};
  const std::string_view bytes = terminatedPdfString(text);
  // Must come before the UTF-8 attempt: FE FF is not valid UTF-8, so the text would end up read as
  // PDFDocEncoding.
  if (bytes.starts_with("\xFE\xFF")) return engineString(decode(bytes.substr(2), Encoding::Utf16BE));
  bool isUtf8 = false;
  const std::u16string units = decode(bytes, Encoding::Utf8, &isUtf8);
  return engineString(isUtf8 ? units : decode(bytes, Encoding::PdfDoc));
}

std::string engineString(const _t_QSTextRec* text) { return engineString(orEmpty(text).units()); }

std::u16string unitsOf(std::string_view engineString) {
  std::u16string units;
  units.reserve(engineString.size());
  for (std::size_t at = 0; at < engineString.size();) {
    const u8 lead = engineString[at++];
    // Scripts can make characters beyond Unicode, which take up to seven bytes.
    const int more = lead < 0xC0   ? 0
                     : lead < 0xE0 ? 1
                     : lead < 0xF0 ? 2
                     : lead < 0xF8 ? 3
                     : lead < 0xFC ? 4
                     : lead < 0xFE ? 5
                                   : 6;
    // Six further bytes bring 36 bits, hence the u64. The mask keeps the lead's payload: 0x1F with
    // one more byte, 0x0F with two.
    u64 character = more ? lead & (0x3F >> more) : lead;
    for (int i = 0; i < more && at < engineString.size(); ++i)
      character = character << 6 | (engineString[at++] & 0x3F);
    if (character > 0x10FFFF) character = 0xFFFD;
    if (character > 0xFFFF) {
      // D7C0 is D800 less 0x10000 >> 10. For 1F600 it gives D7C0 + 7D = D83D, and the next line
      // DC00 | 200 = DE00.
      units += static_cast<char16_t>(0xD7C0 + (character >> 10));
      character = 0xDC00 | (character & 0x3FF);
    }
    units += static_cast<char16_t>(character);
  }
  return units;
}

std::string utf8Of(std::string_view engineString) { return encode(unitsOf(engineString), Encoding::Utf8); }

std::string bigEndianOf(std::string_view engineString) {
  return "\xFE\xFF" + encode(unitsOf(engineString), Encoding::Utf16BE);
}

}  // namespace host::script
