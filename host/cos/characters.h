// What single characters mean in PDF syntax.
#pragma once

#include <array>

#include "host/api/types.h"

namespace host::cos {

enum CharacterClass : u8 { kRegular, kSpace, kDelimiter };

inline constexpr std::array<CharacterClass, 256> kClasses = [] {
  std::array<CharacterClass, 256> classes = {};
  for (char c : {'\0', '\t', '\n', '\f', '\r', ' '}) classes[static_cast<u8>(c)] = kSpace;
  for (char c : {'(', ')', '<', '>', '[', ']', '{', '}', '/', '%'}) classes[static_cast<u8>(c)] = kDelimiter;
  return classes;
}();

inline CharacterClass classOf(char c) { return kClasses[static_cast<u8>(c)]; }
inline bool isDigit(char c) { return c >= '0' && c <= '9'; }
inline bool isLineEnd(char c) { return c == '\r' || c == '\n'; }

// -1 for others.
inline int hexDigit(char c) {
  if (isDigit(c)) return c - '0';
  const char lower = static_cast<char>(c | 0x20);
  return lower >= 'a' && lower <= 'f' ? lower - 'a' + 10 : -1;
}

}  // namespace host::cos
