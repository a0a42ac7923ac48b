#include "host/values/encodings.h"

#include <iconv.h>

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>
#include <map>
#include <memory>

#include "host/api/extra.h"
#include "host/core/work.h"
#include "host/values/characters.h"

namespace host {
namespace {

constexpr char32_t kBullet = 0x2022;
constexpr char16_t kEscape = 0x001B;

struct NamedEncoding {
  Encoding encoding = Encoding::Utf8;
  HostEncoding name = nullptr;
  const char* codePage = nullptr;  // for iconv, of those with two-byte codes
};

constexpr NamedEncoding kNamedEncodings[] = {
    {Encoding::PdfDoc, kPdfDocEncoding},      {Encoding::WinAnsi, kWinAnsiEncoding},
    {Encoding::ShiftJis, kShiftJis, "CP932"}, {Encoding::Big5, "CP950", "CP950"},
    {Encoding::Korean, "CP949", "CP949"},     {Encoding::Gbk, "GBK", "GBK"},
};

void append(std::u16string& text, char32_t character) {
  if (character < 0x10000) {
    text += char16_t(character);
  } else {
    text += char16_t(0xD7C0 + (character >> 10));
    text += char16_t(0xDC00 | (character & 0x3FF));
  }
}

// --- UTF-8

// Takes the next character off bytes that aren't empty. A sequence that breaks off gives one U+FFFD and ends
// before the byte that doesn't belong to it.
char32_t takeUtf8(std::string_view& bytes, bool& exact) {
  const u8 lead = bytes.front();
  size_t length = 1;
  char32_t character = lead;
  u8 lowest = 0x80, highest = 0xBF;  // of the second byte: no overlong forms, no surrogates
  if (lead >= 0xC2 && lead <= 0xDF) {
    length = 2;
    character = lead & 0x1F;
  } else if ((lead & 0xF0) == 0xE0) {
    length = 3;
    character = lead & 0x0F;
    if (lead == 0xE0) lowest = 0xA0;
    if (lead == 0xED) highest = 0x9F;
  } else if (lead >= 0xF0 && lead <= 0xF4) {
    length = 4;
    character = lead & 0x07;
    if (lead == 0xF0) lowest = 0x90;
    if (lead == 0xF4) highest = 0x8F;
  } else if (lead >= 0x80) {
    character = kReplacement;
    exact = false;
  }
  size_t taken = 1;
  for (; taken < length; ++taken) {
    const u8 next = taken < bytes.size() ? bytes[taken] : 0;
    if (next < lowest || next > highest) {
      character = kReplacement;
      exact = false;
      break;
    }
    character = character << 6 | (next & 0x3F);
    lowest = 0x80, highest = 0xBF;
  }
  bytes.remove_prefix(taken);
  return character;
}

void appendUtf8(std::string& bytes, char32_t character) {
  if (character < 0x80) {
    bytes += char(character);
    return;
  }
  const int more = character < 0x800 ? 1 : character < 0x10000 ? 2 : 3;
  bytes += char(0xFF00 >> (more + 1) | character >> 6 * more);
  for (int i = more; i-- > 0;) bytes += char(0x80 | (character >> 6 * i & 0x3F));
}

// --- UTF-16

std::u16string decodeUtf16(std::string_view bytes, std::endian order, bool& exact) {
  std::u16string units(bytes.size() / 2, 0);
  if (!units.empty()) std::memcpy(units.data(), bytes.data(), units.size() * 2);
  if (order != std::endian::native)
    for (char16_t& unit : units) unit = __builtin_bswap16(unit);
  // Half a unit at the end is as malformed as half a pair.
  if (bytes.size() % 2) units += char16_t(kReplacement), exact = false;
  for (std::u16string_view rest = units; !rest.empty();) {
    const size_t at = units.size() - rest.size();
    if (takeCharacter(rest) == kReplacement && units[at] != kReplacement) {
      units[at] = kReplacement;
      exact = false;
    }
  }
  return units;
}

std::string encodeUtf16(std::u16string_view text, std::endian order) {
  std::u16string units(text);
  if (order != std::endian::native)
    for (char16_t& unit : units) unit = __builtin_bswap16(unit);
  return {reinterpret_cast<const char*>(units.data()), units.size() * 2};
}

// --- encodings of one byte a character

// Characters of the codes 0 to 255; 0 for a code without one.
using ByteTable = std::array<char16_t, 256>;

constexpr ByteTable byteTable(std::initializer_list<std::pair<u8, std::u16string_view>> differences) {
  ByteTable table{};
  for (int code = 0; code < 256; ++code) table[code] = char16_t(code);
  for (auto [first, characters] : differences)
    for (char16_t character : characters) table[first++] = character;
  return table;
}

// Codes without a character (7F, 9F, AD) stand for the code point of the same value, so that different bytes
// never give equal texts.
constexpr ByteTable kPdfDocTable = byteTable({
    {0x18, u"\u02D8\u02C7\u02C6\u02D9\u02DD\u02DB\u02DA\u02DC"},
    {0x80,
     u"\u2022\u2020\u2021\u2026\u2014\u2013\u0192\u2044\u2039\u203A\u2212\u2030\u201E\u201C\u201D\u2018"},
    {0x90, u"\u2019\u201A\u2122\uFB01\uFB02\u0141\u0152\u0160\u0178\u017D\u0131\u0142\u0153\u0161\u017E"},
    {0xA0, u"\u20AC"},
});

constexpr ByteTable kWinAnsiTable = byteTable({
    {0x7F, std::u16string_view(u"\0\u20AC\0\u201A\u0192\u201E\u2026\u2020\u2021", 9)},
    {0x88, std::u16string_view(u"\u02C6\u2030\u0160\u2039\u0152\0\u017D\0", 8)},
    {0x90, std::u16string_view(u"\0\u2018\u2019\u201C\u201D\u2022\u2013\u2014", 8)},
    {0x98, std::u16string_view(u"\u02DC\u2122\u0161\u203A\u0153\0\u017E\u0178", 8)},
});

std::u16string decodeBytes(std::string_view bytes, const ByteTable& table, bool& exact) {
  std::u16string text;
  text.reserve(bytes.size());
  for (u8 code : bytes) {
    text += table[code];
    if (code && !table[code]) {
      text.back() = kBullet;  // what such a code shows in a font
      exact = false;
    }
  }
  return text;
}

// The code of a character, or -1.
int codeIn(const ByteTable& table, char32_t character) {
  if (character < 256 && table[character] == character) return int(character);
  auto at = character ? std::find(table.begin(), table.end(), character) : table.end();
  return at == table.end() ? -1 : int(at - table.begin());
}

// --- encodings of one or two bytes a character, with the extensions that files made on Windows use

class DoubleByte {
 public:
  // Null for any other encoding.
  static const DoubleByte* table(Encoding encoding) {
    static std::map<Encoding, std::unique_ptr<const DoubleByte>> tables;
    for (const NamedEncoding& row : kNamedEncodings) {
      if (row.encoding != encoding || !row.codePage) continue;
      if (!tables[encoding]) tables[encoding] = std::make_unique<const DoubleByte>(row.codePage);
      return tables[encoding].get();
    }
    return nullptr;
  }

  explicit DoubleByte(const char* codePage) {
    const iconv_t toUnicode = iconv_open("UTF-16LE", codePage);
    const iconv_t fromUnicode = iconv_open(codePage, "UTF-16LE");
    for (int code = 1; code < 0x10000; ++code) {
      if (code > 0xFF && !isLead(code >> 8)) continue;
      const std::string bytes = bytesOf(u16(code));
      const std::string unit = convert(toUnicode, bytes);
      if (unit.size() != 2) continue;
      const char16_t character = char16_t(u8(unit[0]) | u8(unit[1]) << 8);
      characters_[code] = character;
      // Some characters have several codes; the library knows the usual one.
      if (!codes_[character] || convert(fromUnicode, unit) == bytes) codes_[character] = u16(code);
    }
    if (toUnicode != iconv_t(-1)) iconv_close(toUnicode);
    if (fromUnicode != iconv_t(-1)) iconv_close(fromUnicode);
  }

  // Takes the next character off bytes that aren't empty.
  char32_t take(std::string_view& bytes, bool& exact) const {
    const u8 first = bytes.front();
    bytes.remove_prefix(1);
    if (!first || characters_[first]) return characters_[first];
    const u8 second = isLead(first) && !bytes.empty() ? bytes.front() : 0;
    const char16_t character = second ? characters_[first << 8 | second] : 0;
    if (character || second >= 0x80) bytes.remove_prefix(1);
    if (character) return character;
    exact = false;
    return kReplacement;
  }

  // False when the character has no code.
  bool append(std::string& bytes, char32_t character) const {
    if (character > 0xFFFF || (character && !codes_[character])) return false;
    bytes += character ? bytesOf(codes_[character]) : std::string(1, '\0');
    return true;
  }

 private:
  bool isLead(int byte) const { return byte > 0x80 && byte < 0xFF && !characters_[byte]; }

  static std::string bytesOf(u16 code) {
    return code > 0xFF ? std::string{char(code >> 8), char(code)} : std::string{char(code)};
  }

  // Empty when the bytes mean nothing.
  static std::string convert(iconv_t converter, std::string in) {
    if (converter == iconv_t(-1)) return {};
    char out[8];
    char *from = in.data(), *to = out;
    size_t left = in.size(), room = sizeof out;
    const bool done = iconv(converter, &from, &left, &to, &room) == 0;
    iconv(converter, nullptr, nullptr, nullptr, nullptr);
    return done ? std::string(out, to) : std::string();
  }

  std::array<char16_t, 0x10000> characters_{};  // by code
  std::array<u16, 0x10000> codes_{};            // by character
};

// False when the encoding lacks the character.
bool appendEncoded(std::string& bytes, char32_t character, Encoding encoding) {
  if (const DoubleByte* table = DoubleByte::table(encoding)) return table->append(bytes, character);
  const int code = codeIn(encoding == Encoding::PdfDoc ? kPdfDocTable : kWinAnsiTable, character);
  if (code >= 0) bytes += char(code);
  return code >= 0;
}

// How a PDF string says that it isn't in PDFDocEncoding. The last one is no standard's, but programs write it
// and viewers read it.
struct Mark {
  std::string_view bytes;
  Encoding encoding = Encoding::PdfDoc;
};
constexpr Mark kMarks[] = {
    {"\xFE\xFF", Encoding::Utf16BE}, {"\xEF\xBB\xBF", Encoding::Utf8}, {"\xFF\xFE", Encoding::Utf16}};

Mark markOf(std::string_view bytes) {
  const auto found =
      std::ranges::find_if(kMarks, [&](const Mark& mark) { return bytes.starts_with(mark.bytes); });
  return found == std::end(kMarks) ? Mark() : *found;
}

// --- language escapes

bool areLetters(u16 pair) {
  auto isLetter = [](int byte) { return (byte >= 'A' && byte <= 'Z') || (byte >= 'a' && byte <= 'z'); };
  return isLetter(pair >> 8) && isLetter(pair & 0xFF);
}

u16 takeLetters(std::string_view& bytes) {
  if (bytes.size() < 2) return 0;
  const u16 pair = u16(u8(bytes[0]) << 8 | u8(bytes[1]));
  if (!areLetters(pair)) return 0;
  bytes.remove_prefix(2);
  return pair;
}

bool takeEscape(std::string_view& bytes) {
  if (!bytes.starts_with(std::string_view("\0\x1B", 2))) return false;
  bytes.remove_prefix(2);
  return true;
}

}  // namespace

Encoding encodingNamed(HostEncoding name) {
  const std::string_view wanted = name ? name : kPlatformEncoding;
  for (const NamedEncoding& row : kNamedEncodings)
    if (wanted == row.name) return row.encoding;
  return Encoding::Utf8;
}

HostEncoding nameOf(Encoding encoding) {
  for (const NamedEncoding& row : kNamedEncodings)
    if (encoding == row.encoding) return row.name;
  return kPlatformEncoding;
}

std::u16string decode(std::string_view bytes, Encoding encoding, bool* exact) {
  work.spend(std::ssize(bytes));
  bool ignored = true;
  bool& isExact = exact ? *exact : ignored;
  isExact = true;
  switch (encoding) {
    case Encoding::Utf16:
      return decodeUtf16(bytes, std::endian::native, isExact);
    case Encoding::Utf16BE:
      return decodeUtf16(bytes, std::endian::big, isExact);
    case Encoding::PdfDoc:
      return decodeBytes(bytes, kPdfDocTable, isExact);
    case Encoding::WinAnsi:
      return decodeBytes(bytes, kWinAnsiTable, isExact);
    default:
      break;
  }
  std::u16string text;
  const DoubleByte* table = DoubleByte::table(encoding);
  while (!bytes.empty()) append(text, table ? table->take(bytes, isExact) : takeUtf8(bytes, isExact));
  return text;
}

std::string encode(std::u16string_view text, Encoding encoding, bool* exact) {
  work.spend(std::ssize(text));
  if (exact) *exact = true;
  if (encoding == Encoding::Utf16) return encodeUtf16(text, std::endian::native);
  if (encoding == Encoding::Utf16BE) return encodeUtf16(text, std::endian::big);
  std::string bytes;
  bytes.reserve(text.size());
  while (!text.empty()) {
    const char32_t character = takeCharacter(text);
    if (encoding == Encoding::Utf8) {
      appendUtf8(bytes, character);
    } else if (!appendEncoded(bytes, character, encoding)) {
      if (!appendEncoded(bytes, kBullet, encoding)) bytes += '?';
      if (exact) *exact = false;
    }
  }
  if (exact && encoding == Encoding::PdfDoc && !markOf(bytes).bytes.empty()) *exact = false;
  return bytes;
}

bool fits(std::u16string_view text, Encoding encoding) {
  bool exact = false;
  encode(text, encoding, &exact);
  return exact;
}

std::string_view terminated(const void* bytes, Encoding encoding) {
  const char* const start = static_cast<const char*>(bytes);
  if (!start) return {};
  if (encoding != Encoding::Utf16 && encoding != Encoding::Utf16BE) return start;
  size_t length = 0;
  while (start[length] || start[length + 1]) length += 2;
  return {start, length};
}

std::string_view terminatedPdfString(const char* bytes) {
  const bool isUtf16 = bytes && u8(bytes[0]) == 0xFE && u8(bytes[1]) == 0xFF;
  return terminated(bytes, isUtf16 ? Encoding::Utf16BE : Encoding::PdfDoc);
}

PdfText readPdfString(std::string_view bytes) {
  const auto [mark, encoding] = markOf(bytes);
  if (encoding != Encoding::Utf16BE) {
    bool isExact = false;
    std::u16string units = decode(bytes.substr(mark.size()), encoding, &isExact);
    // What only looks like a mark is text.
    return {isExact ? std::move(units) : decode(bytes, Encoding::PdfDoc)};
  }
  bytes.remove_prefix(mark.size());
  PdfText text;
  if (takeEscape(bytes)) {
    text.language = takeLetters(bytes);
    if (text.language) text.country = takeLetters(bytes);
    takeEscape(bytes);
  }
  text.units = decode(bytes, Encoding::Utf16BE);
  return text;
}

std::string writePdfString(std::u16string_view units, u16 language, u16 country) {
  bool exact = false;
  std::string bytes = encode(units, Encoding::PdfDoc, &exact);
  if (exact) return bytes;
  std::u16string escape;
  if (areLetters(language)) {
    escape = {kEscape, language};
    if (areLetters(country)) escape += country;
    escape += kEscape;
  } else if (units.starts_with(kEscape)) {
    escape = {kEscape, kEscape};  // an empty one, so that the text's own character isn't taken for it
  }
  return "\xFE\xFF" + encode(escape, Encoding::Utf16BE) + encode(units, Encoding::Utf16BE);
}

}  // namespace host
