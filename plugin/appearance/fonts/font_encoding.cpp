/*
 * Works out which codes a font uses for its text and converts strings to and from them.
 * PDFontGetEncodingEx tries the sources from the most to the least explicit: the encoding's name,
 * the base encoding of its dictionary, then what the host reports. Its answer is either a plain
 * string encoding or one of a byte table, a code table and a host encoding, and
 * EStrSetEncodingWithPDFont takes the matching path. Going back to UCS-2 doesn't use that answer
 * but lets the host read the bytes by the font.
 */
#include "plugin/appearance/fonts/font_encoding.h"

#include <algorithm>

#include "host/api/coretool.h"
#include "host/api/pdmodel.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/base/saturate.h"
#include "plugin/foundation/cos/cos_object.h"
#include "plugin/foundation/text/strings.h"

namespace {

// Of hostCoreTool_FontGetEncodingCode; the others are scripts.
constexpr i32 kSimpleFontCode = 0, kTwoByteCode = 32, kPlatformCode = -1;
// Of hostPDModel_FontGetEncodingIndex.
constexpr i32 kMacRomanIndex = 0, kWinAnsiIndex = 2;

CCosObj encodingEntry(_t_PDFont* font) { return CCosDict(hostPDModel_FontGetCosObj(font)).get(Encoding_K); }

bool hasDifferences(CCosDict encoding) { return encoding.get(Differences_K).getType() == kCosArray; }

PDFontEncoding byByteTable(const FontByteTable& table) { return {.kind = kESHost, .byteTable = &table}; }
PDFontEncoding byHost(HostEncoding encoding) { return {.kind = kESHost, .hostEncoding = encoding}; }

// The host's list of glyph names comes first, then names of the form "uni" and four digits:
// "uni20AC" runs through 0x2, 0x20 and 0x20A to 0x20AC. The exact length keeps the value within 16
// bits; "uni20AC0" is too long and gives the bullet.
char16_t characterOfGlyph(const char* name) {
  if (const u16 character = hostCoreTool_GlyphNameToUCS(name)) return character;
  constexpr size_t kPrefix = 3, kDigits = 4;
  if (std::strlen(name) != kPrefix + kDigits || miStrncmp(name, "uni", kPrefix) != 0) return kWinAnsiBullet;
  i32 character = 0;
  for (const char digit : std::string_view(name + kPrefix))
    character = character * 16 + HexCharToDecimal(digit);
  return static_cast<char16_t>(character);
}

// Starts from WinAnsi and replaces only what the differences name. A number sets the code and each
// name after it takes the next one: [65 /B /C] puts B at 65 and C at 66.
FontCodeTable codeTableOf(CCosArray differences) {
  FontCodeTable table = winAnsiCodeTable();
  // Wide enough to count on from the largest 32-bit number without overflow.
  i64 code = 0;
  for (i32 i = 0; i < differences.size(); ++i) {
    const CCosObj element = differences.get(i);
    if (element.getType() == kCosInteger || element.getType() == kCosReal) {
      code = CCosInteger(element).value();
    } else if (element.getType() == kCosName) {
      // A name whose code lies outside the table is dropped but still counted, so those after it
      // keep their places.
      if (code >= 0 && code < std::ssize(table))
        table[static_cast<size_t>(code)] =
            characterOfGlyph(hostCore_AtomGetString(CCosName(element).value()));
      ++code;
    }
  }
  return table;
}

// No value for other names, such as "Identity-H", which sends the caller on to the next source.
std::optional<PDFontEncoding> encodingByName(const char* name) {
  if (miStrEq(name, "WinAnsiEncoding")) return byByteTable(s_PdfDoc2WinAnsi);
  if (miStrEq(name, "MacRomanEncoding")) return byByteTable(s_PdfDoc2MacRoman);
  if (isUnicodeCMap(name)) return PDFontEncoding{.kind = kESUCS2};
  return std::nullopt;
}

std::optional<PDFontEncoding> encodingByBase(CCosDict encoding, bool wantsCodeTable) {
  if (encoding.getType() != kCosDict) return std::nullopt;
  const CCosObj base = encoding.get(BaseEncoding_K);
  // The host's Latin encoding would show other letters in such a font.
  if (isName(base, MacRomanEncoding_K)) return byByteTable(s_PdfDoc2MacRoman);
  if (!isName(base, WinAnsiEncoding_K)) return std::nullopt;
  // The kind is kESHost with or without the table, so a caller who needs only the kind is spared
  // building it.
  if (wantsCodeTable && hasDifferences(encoding))
    return PDFontEncoding{.kind = kESHost, .codeTable = codeTableOf(encoding.get(Differences_K))};
  return byHost(hostQSExtra_GetEncodingForCode(kScriptLatin));
}

// The last resort, which always has an answer. The host's code decides unless it is 0, the one for
// simple fonts; then the index of the encoding does, and anything but MacRoman and WinAnsi counts
// as PDFDocEncoding.
PDFontEncoding encodingByCode(_t_PDFont* font) {
  const i32 code = hostCoreTool_FontGetEncodingCode(font);
  if (code == kTwoByteCode) return {.kind = kESUCS2};
  if (code == kPlatformCode) return byHost(hostPDModel_GetHostEncoding());
  if (code != kSimpleFontCode) return byHost(hostCoreTool_EncodingFromCode(code));
  const i32 index = hostPDModel_FontGetEncodingIndex(font);
  if (index == kMacRomanIndex) return byByteTable(s_PdfDoc2MacRoman);
  if (index == kWinAnsiIndex) return byByteTable(s_PdfDoc2WinAnsi);
  return {.kind = kESPDFDoc};
}

// The size is passed along, so a code of 0 among the others doesn't end the string.
_EStrRec* setCodes(_EStrRec* s, std::string_view codes) {
  return EStrSetBytesWithSize(s, codes.data(), kESHost, static_cast<u32>(codes.size()));
}

}  // namespace

// --- what a font's codes are ---

const char* PDFontGetEncodingNameEx(_t_PDFont* font) {
  const auto read = [&]() -> const char* {
    const CCosDict encoding = encodingEntry(font);
    if (encoding.getType() == kCosName) return hostCore_AtomGetString(CCosName(encoding).value());
    // This lets differences on MacRoman be found by name. A dictionary with WinAnsi as its base
    // gives null here and is left to encodingByBase.
    const bool changesMacRoman = encoding.getType() == kCosDict &&
                                 isName(encoding.get(BaseEncoding_K), MacRomanEncoding_K) &&
                                 hasDifferences(encoding);
    return changesMacRoman ? hostCore_AtomGetString(MacRomanEncoding_K) : nullptr;
  };
  return guard(read, fail(nullptr));
}

bool isUnicodeCMap(const char* name) { return name && (miStrstr(name, "UCS2") || miStrstr(name, "UTF16")); }

PDFontEncoding PDFontGetEncodingEx(_t_PDFont* font, bool wantsCodeTable) {
  if (!font) return {.kind = kESPDFDoc};
  if (const auto named = encodingByName(PDFontGetEncodingNameEx(font))) return *named;
  // An error while reading the dictionary counts as no answer, and the host's code is used
  // instead.
  const auto based =
      guard([&] { return encodingByBase(encodingEntry(font), wantsCodeTable); }, fail(std::nullopt));
  return based ? *based : encodingByCode(font);
}

u8 codeInTable(const FontCodeTable& table, char16_t character) {
  const auto at = std::ranges::find(table, character);
  return at == table.end() ? kWinAnsiBullet : static_cast<u8>(at - table.begin());
}

i32 HexCharToDecimal(char digit) {
  if (digit >= '0' && digit <= '9') return digit - '0';
  if (digit >= 'A' && digit <= 'F') return digit - 'A' + 10;
  if (digit >= 'a' && digit <= 'f') return digit - 'a' + 10;
  return 0;
}

// --- strings ---

_EStrRec* EStrSetEncodingWithPDFont(_EStrRec* s, _t_PDFont* font) {
  const PDFontEncoding encoding = PDFontGetEncodingEx(font);
  // The string class knows these two encodings itself, so no codes have to be built.
  if (encoding.kind != kESHost) return EStrSetEncoding(s, encoding.kind);
  miBasicString codes;
  if (encoding.byteTable) {
    // The byte table is indexed by PDFDocEncoding codes, so the string has to be in that encoding
    // before its bytes are looked up.
    EStrSetEncoding(s, kESPDFDoc);
    for (const u8 byte : EStrGetContent(s)) codes += static_cast<char>((*encoding.byteTable)[byte]);
  } else if (encoding.codeTable) {
    // The code table holds characters and is searched for them, hence UCS-2 here.
    EStrSetEncoding(s, kESUCS2);
    for (i32 i = 0; i < EStrGetCharLen(s); ++i) {
      // The two halves of a pair such as D83D DE00 are told by their top six bits, D800 and DC00.
      // The first half gives one code and the second is stepped over, so the pair doesn't become
      // two bullets.
      codes += static_cast<char>(codeInTable(*encoding.codeTable, EStrCharAt(s, i)));
      // A surrogate pair is one character.
      if ((EStrCharAt(s, i) & 0xFC00) == 0xD800 && (EStrCharAt(s, i + 1) & 0xFC00) == 0xDC00) ++i;
    }
  } else {
    return EStrSetEncodingWithVoidEncoding(s, encoding.hostEncoding);
  }
  return setCodes(s, codes);
}

// The string goes through UCS-2, which is also what it is left in when the conversion fails.
_EStrRec* EStrSetEncodingWithVoidEncoding(_EStrRec* s, HostEncoding encoding) {
  EStrSetEncoding(s, kESUCS2);
  i32 lengthWithTerminator = 0, error = 0;
  const HostBlock<char> codes = ESUCS2Host(s, encoding, &lengthWithTerminator, &error);
  if (error && error != kCharactersReplaced) return s;
  // The host's length includes the terminator: for three codes it says 4, and 3 are kept.
  return setCodes(s, {codes.get(), static_cast<size_t>(lengthWithTerminator - 1)});
}

_EStrRec* EStrSetEncodingToUCSFromPDFont(_EStrRec* s, _t_PDFont* font) {
  // Strings in these encodings don't hold codes of the font, so the font has no say in converting
  // them.
  if (EStrGetEncoding(s) == kESPDFDoc || EStrGetEncoding(s) == kESUCS2 || EStrIsNull(s))
    return EStrSetEncoding(s, kESUCS2);
  miVector<u8> units;
  // A negative result is read as the room that is needed. Five bytes are first given room for 10;
  // should the host answer -24, the second call offers 24.
  const auto convert = [&](size_t room) {
    units.resize(room);
    return hostCoreTool_FontBytesToUCS(font, reinterpret_cast<const u8*>(EStrGetBytes(s)),
                                       static_cast<i32>(EStrGetLen(s)), units.data(), saturate<i32>(room));
  };
  i32 length = convert(size_t{2} * EStrGetLen(s));
  // Widened before the sign is turned, because the smallest 32-bit number has no positive
  // counterpart.
  if (length < 0) length = convert(static_cast<size_t>(-i64{length}));
  if (length <= 0) return EStrSetEncoding(s, kESUCS2);
  return EStrSetUCSBytesWithSize(s, reinterpret_cast<const char*>(units.data()), static_cast<u32>(length));
}
