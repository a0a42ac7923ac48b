// Units of UTF-16 in machine order, ended by the unit 0.
#pragma once

#include <string_view>

#include "host/api/types.h"

// Null has no units.
inline size_t utf16len(const char16_t* units) { return units ? std::u16string_view(units).size() : 0; }
inline size_t utf16bytelen(const char16_t* units) { return 2 * utf16len(units); }
// The first occurrence, null when there is none; an empty text is found at the beginning.
const char16_t* utf16strstr(const char16_t* units, const char16_t* text);

// To bytes, the high half of each unit dropped.

// Bytes written: 1, or 0 for a null buffer.
i32 utf16tomb(char* buffer, char16_t unit);
// Bytes written, `size` at most. A zero byte follows when there is room for it.
size_t utf16tombs(char* to, const char16_t* from, size_t size);

// The decimal number at the beginning, as miAtoi reads it.
i32 unix_wtoi(const char16_t* units);
i32 unix_wtoi(const wchar_t* characters);

// Whether the digits of a script begin at this character.
bool IsValidZeroDigit(u32 character);
