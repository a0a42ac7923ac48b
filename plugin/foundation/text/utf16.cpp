#include "plugin/foundation/text/utf16.h"

#include <algorithm>

#include "plugin/foundation/base/containers.h"
#include "plugin/foundation/text/strings.h"

namespace {

// Those of Tamil and Ethiopic name the place of the zero that these scripts don't have.
constexpr char32_t kZeroDigits[] = {0x0030, 0x0660, 0x06F0, 0x0966, 0x09E6, 0x0A66, 0x0AE6,
                                    0x0B66, 0x0BE6, 0x0C66, 0x0CE6, 0x0D66, 0x0E50, 0x0ED0,
                                    0x0F20, 0x1040, 0x1368, 0x17E0, 0x1810, 0xFF10};

template <class Character>
i32 numberAt(const Character* characters) {
  miBasicString ascii;
  // A character outside ASCII ends the number, even if its low byte looks like a digit.
  for (; *characters > 0 && *characters < 0x80; ++characters) ascii += static_cast<char>(*characters);
  return miAtoi(ascii.c_str());
}

}  // namespace

const char16_t* utf16strstr(const char16_t* units, const char16_t* text) {
  const size_t at = std::u16string_view(units).find(text);
  return at == std::u16string_view::npos ? nullptr : units + at;
}

i32 utf16tomb(char* buffer, char16_t unit) {
  if (!buffer) return 0;
  *buffer = static_cast<char>(unit);
  return 1;
}

size_t utf16tombs(char* to, const char16_t* from, size_t size) {
  if (!to || !from) return 0;
  const size_t length = utf16len(from), written = std::min(length, size);
  for (size_t i = 0; i < written; ++i) utf16tomb(to + i, from[i]);
  if (written < size) to[written] = 0;
  return written;
}

i32 unix_wtoi(const char16_t* units) { return numberAt(units); }
i32 unix_wtoi(const wchar_t* characters) { return numberAt(characters); }

bool IsValidZeroDigit(u32 character) {
  return std::find(std::begin(kZeroDigits), std::end(kZeroDigits), character) != std::end(kZeroDigits);
}
