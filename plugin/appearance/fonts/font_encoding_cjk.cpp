/*
 * Replaces characters that a Japanese, Korean or Chinese font shows in another form by the
 * character that is shown. The constructor picks a list of substitutes once, by the font's
 * collection and character map, and remapCJK looks each character up in it. The lists are
 * constants, so an object only refers to one.
 */
#include "plugin/appearance/fonts/font_encoding_cjk.h"

#include <algorithm>

#include "host/api/pdmodel.h"
#include "plugin/appearance/fonts/font_encoding.h"
#include "plugin/foundation/base/guard.h"
#include "plugin/foundation/text/strings.h"

namespace {

using Substitute = CJKRemapping::Substitute;
using Substitutes = std::span<const Substitute>;

constexpr char16_t kPound = 0x00A3, kYen = 0x00A5;
constexpr char16_t kWidePound = 0xFFE1, kWideYen = 0xFFE5, kWideWon = 0xFFE6;

constexpr Substitute kJapaneseUnicode[] = {{u'\\', kYen}};
constexpr Substitute kKoreanUnicode[] = {{u'\\', kWideWon}, {kPound, kWidePound}, {kYen, kWideYen}};
constexpr Substitute kKoreanNative[] = {{u'\\', kWideWon}};
constexpr Substitute kChineseUnicode[] = {{kPound, kWidePound}};

constexpr struct {
  const char* ordering;
  const char* cmap;  // null: any whose codes are Unicode
  Substitutes substitutes;
} kSubstitutesByFont[] = {
    {"Kelvo-Japan1", nullptr, kJapaneseUnicode},    {"Kelvo-Korea1", nullptr, kKoreanUnicode},
    {"Kelvo-Korea1", "KSCms-UHC-H", kKoreanNative}, {"Kelvo-Korea1", "KSCpc-EUC-H", kKoreanNative},
    {"Kelvo-GB1", nullptr, kChineseUnicode},
};

Substitutes substitutesOf(_t_PDFont* font) {
  const Atom ordering = hostPDModel_FontGetCIDOrdering(font);
  const char* cmap = hostPDModel_FontGetEncodingName(font);
  // The map matters as well as the collection: "Kelvo-Korea1" with a Unicode map changes the
  // backslash, the pound and the yen, but with "KSCms-UHC-H" only the backslash.
  for (const auto& row : kSubstitutesByFont) {
    const bool isCMap = row.cmap ? miStrEq(row.cmap, cmap) : isUnicodeCMap(cmap);
    if (isCMap && ordering == hostCore_AtomFromString(row.ordering)) return row.substitutes;
  }
  return {};
}

}  // namespace

CJKRemapping::CJKRemapping(_t_PDFont* font) {
  // Without a font, or when the host raises, the list stays empty and only the no-break blank is
  // changed.
  if (font) guard([&] { m_substitutes = substitutesOf(font); }, swallow);
}

char16_t CJKRemapping::remapCJK(char16_t character) const {
  constexpr char16_t kNoBreakBlank = 0xA0;
  // Comes before the lookup and so holds for every font.
  if (character == kNoBreakBlank) return ' ';
  const auto substitute = std::ranges::find(m_substitutes, character, &Substitute::character);
  return substitute == m_substitutes.end() ? character : substitute->shown;
}
