#include "plugin/modanalysis/looks/missing_letters.h"

#include <algorithm>
#include <array>

#include "host/api/coretool.h"
#include "host/api/pdmodel.h"
#include "plugin/modanalysis/objects/reading.h"
#include "plugin/modanalysis/objects/stream_data.h"

namespace modanalysis {
namespace {

LAZY_ATOM(BaseEncoding, "BaseEncoding")
LAZY_ATOM(CIDToGIDMap, "CIDToGIDMap")
LAZY_ATOM(DescendantFonts, "DescendantFonts")
LAZY_ATOM(Identity_H, "Identity-H")
LAZY_ATOM(Identity_V, "Identity-V")
LAZY_ATOM(PDFDocEncoding, "PDFDocEncoding")
LAZY_ATOM(notdef, ".notdef")
LAZY_ATOM(space, "space")

using Codes = std::bitset<256>;

Codes codesIn(std::initializer_list<std::pair<size_t, size_t>> ranges) {
  Codes codes;
  for (const auto& [first, last] : ranges)
    for (size_t code = first; code <= last; ++code) codes.set(code);
  return codes;
}

// The codes for which an encoding has no letter, or a blank: an embedded font may lack that, too.
Codes gapsOf(Atom encoding) {
  if (encoding == WinAnsiEncoding_K) return codesIn({{0x00, 0x20}, {0xA0, 0xA0}});
  if (encoding == MacRomanEncoding_K) return codesIn({{0x00, 0x20}, {0x7F, 0x7F}, {0xCA, 0xCA}});
  if (encoding == PDFDocEncoding_K)
    return codesIn({{0x00, 0x17}, {0x20, 0x20}, {0x7F, 0x7F}, {0x9F, 0x9F}, {0xAD, 0xAD}});
  return codesIn({{0x00, 0x20},
                  {0x7F, 0xA0},
                  {0xB0, 0xB0},
                  {0xB5, 0xB5},
                  {0xBE, 0xBE},
                  {0xC0, 0xC0},
                  {0xC9, 0xC9},
                  {0xCC, 0xCC},
                  {0xD1, 0xE0},
                  {0xE2, 0xE2},
                  {0xE4, 0xE7},
                  {0xEC, 0xF0},
                  {0xF2, 0xF4},
                  {0xF6, 0xF7},
                  {0xFC, 0xFF}});
}

Codes gapsInEncoding(CosObj encoding) {
  Codes gaps = gapsOf(nameOf(isDict(encoding) ? entryOf(encoding, BaseEncoding_K) : CCosObj(encoding)));
  size_t code = 0;
  for (const CCosObj difference : elementsOf(entryOf(encoding, Differences_K)))
    if (difference.getType() == kCosInteger)
      code = static_cast<size_t>(CCosInteger(difference).value());
    else if (code < gaps.size())
      gaps[code++] =
          nameOf(difference) == kNoAtom || isName(difference, notdef_K) || isName(difference, space_K);
  return gaps;
}

// The letter that is taken from another font: what the code stands for, or else has as its number.
char16_t letterBehind(CosObj font, u8 code) {
  std::array<u8, 64> text;
  const i32 size = hostCoreTool_FontBytesToUCS(hostPDModel_FontFromCosObj(font), &code, 1, text.data(),
                                               static_cast<i32>(text.size()));
  return size == 0 ? code : static_cast<char16_t>(text[0] << 8 | text[1]);
}

bool isSeen(char16_t letter) { return letter > 0xA0 || (letter > ' ' && letter < 0x7F); }

bool isEmbedded(CosObj font) {
  const CosObj descriptor = entryOf(font, FontDescriptor_K);
  return has(descriptor, FontFile_K) || has(descriptor, FontFile2_K) || has(descriptor, FontFile3_K);
}

// The first code of two bytes for which there may be none. An embedded font may be damaged: then other
// encodings than these have gaps.
size_t glyphsEnd(CosObj font, CosObj descendant) {
  constexpr size_t kAll = 0x10000;
  const CosObj glyphs = entryOf(descendant, CIDToGIDMap_K), encoding = entryOf(font, Encoding_K);
  const bool hasAll = isName(encoding, Identity_H_K) || isName(encoding, Identity_V_K);
  if (!isStream(glyphs)) return (isEmbedded(descendant) && hasAll) || !has(font, ToUnicode_K) ? kAll : 0;
  const std::optional<std::string> map = soundContentOf(glyphs);
  return map && isName(encoding, Identity_H_K) ? map->size() / 2 : 0;
}

}  // namespace

void ShownCodes::add(std::string_view text) {
  for (size_t i = 0; i < text.size(); ++i) {
    const auto byteAt = [&](size_t place) { return size_t{static_cast<u8>(text[place])}; };
    bytes.set(byteAt(i));
    if (i % 2) highestPair = std::max(highestPair, byteAt(i - 1) << 8 | byteAt(i));
  }
}

void ShownCodes::add(const ShownCodes& more) {
  bytes |= more.bytes;
  highestPair = std::max(highestPair, more.highestPair);
}

bool MissingLetters::areAmong(const ShownCodes& shown, CosObj font) {
  const auto [known, isNew] = m_gaps.try_emplace(font);
  if (isNew) known->second = gapsIn(font);
  const Gaps& gaps = known->second;
  if (shown.highestPair >= gaps.pairsFrom) return true;
  for (size_t code = 0; code < gaps.bytes.size(); ++code)
    if (gaps.bytes[code] && shown.bytes[code] && isSeen(letterBehind(font, static_cast<u8>(code))))
      return true;
  return false;
}

MissingLetters::Gaps MissingLetters::gapsIn(CosObj font) {
  constexpr i32 kSymbolic = 4;
  if (const CCosArray descendants = entryOf(font, DescendantFonts_K); isArray(descendants))
    return {.bytes = {}, .pairsFrom = glyphsEnd(font, descendants.get(0))};
  const Atom name = nameOf(entryOf(font, BaseFont_K));
  const bool hasSigns = name == Symbol_K || name == ZapfDingbats_K;
  if (hasSigns && !isName(entryOf(font, Subtype_K), Type1_K)) return {.bytes = {}, .pairsFrom = 0};
  const CCosInteger flags = entryOf(entryOf(font, FontDescriptor_K), Flags_K);
  if (hasSigns || (flags.getType() == kCosInteger && (flags.value() & kSymbolic))) return {};
  return {.bytes = gapsInEncoding(entryOf(font, Encoding_K))};
}

}  // namespace modanalysis
