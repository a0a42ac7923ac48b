// Characters of UTF-16, of which those beyond the first 65,536 take two units.
#pragma once

#include <string_view>

namespace host {

inline constexpr char32_t kReplacement = 0xFFFD;

constexpr bool isHighSurrogate(char16_t unit) { return (unit & 0xFC00) == 0xD800; }
constexpr bool isLowSurrogate(char16_t unit) { return (unit & 0xFC00) == 0xDC00; }

// Takes the next character off a text that isn't empty; U+FFFD for half a surrogate pair.
constexpr char32_t takeCharacter(std::u16string_view& text) {
  const char16_t unit = text.front();
  text.remove_prefix(1);
  if (!isHighSurrogate(unit)) return isLowSurrogate(unit) ? kReplacement : unit;
  if (text.empty() || !isLowSurrogate(text.front())) return kReplacement;
  const char16_t low = text.front();
  text.remove_prefix(1);
  return 0x10000 + ((unit & 0x3FF) << 10) + (low & 0x3FF);
}

}  // namespace host
