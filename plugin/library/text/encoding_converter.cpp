/*
 * Finds a font's code for one character by the first way its encoding allows: the UCS-2 bytes as
 * they stand, a table from characters to codes, the host's conversion, or else PDFDocEncoding,
 * whose code a byte table may turn into the font's. setFont replaces all three members together,
 * so that codes, remapping and encoding code belong to one font.
 */
#include "plugin/library/text/encoding_converter.h"

#include "host/api/coretool.h"
#include "plugin/foundation/base/guard.h"
#include "plugin/foundation/text/strings.h"

namespace {

constexpr u8 kPDFDocBullet = 0x80;

struct Converted {
  std::string codes;
  i32 error = 0;
};

Converted convertedByHost(const std::string& units, HostEncoding encoding) {
  char codes[8];
  i32 error = 0;
  const i32 length = hostCoreTool_UCSToHost(units.data(), static_cast<i32>(units.size()), encoding, codes,
                                            sizeof codes, &error);
  return {{codes, static_cast<size_t>(length)}, error};
}

std::optional<u8> pdfDocCode(const std::string& units) {
  const auto [codes, error] = convertedByHost(units, kPdfDocEncoding);
  // Has to come before the general test, because a replaced character is reported through the
  // error as well.
  if (error == kCharactersReplaced) return kPDFDocBullet;
  if (error || codes.empty()) return std::nullopt;
  return codes.front();
}

std::string oneByte(u8 code) { return std::string(1, static_cast<char>(code)); }

}  // namespace

void CFontEncodingConverter::setFont(_t_PDFont* font) {
  m_encodingCode = hostCoreTool_FontGetEncodingCode(font);
  m_encoding = PDFontGetEncodingEx(font);
  m_remapping = CJKRemapping(font);
}

std::optional<std::string> CFontEncodingConverter::toFontEncoding(char16_t unit, char16_t secondUnit) const {
  std::string units(secondUnit ? 4 : 2, '\0');
  putUCSUnit(&units[0], unit);
  if (secondUnit) putUCSUnit(&units[2], secondUnit);

  if (m_encoding.kind == kESUCS2) return units;
  // Only the first unit is looked up; a second one has no effect here.
  if (m_encoding.codeTable) return oneByte(codeInTable(*m_encoding.codeTable, unit));
  if (m_encoding.kind == kESHost && !m_encoding.byteTable) {
    const auto [codes, error] = convertedByHost(units, m_encoding.hostEncoding);
    return error ? std::nullopt : std::optional(codes);
  }
  // A failure caught by the guard counts as a character without a code.
  const std::optional<u8> code = guard([&] { return pdfDocCode(units); }, fail(std::nullopt));
  if (!code) return std::nullopt;
  return oneByte(m_encoding.byteTable ? (*m_encoding.byteTable)[*code] : *code);
}
