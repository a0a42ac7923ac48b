// The classes by which characters hold together or part at the end of a line, and where that lets a line be
// broken. They follow the Unicode line-breaking algorithm, in tables of our own that don't change with it.
#pragma once

#include <span>

#include "host/api/types.h"

enum class CClass : u8 {
  // Pairs of these are decided by tables.
  OP,  // opening punctuation
  CL,  // closing punctuation
  QU,  // quotation mark
  GL,  // glue
  NS,  // never starts a line
  EX,  // exclamation and question mark
  SY,  // slash
  IS,  // comma, full stop, colon, semicolon
  PR,  // prefix of a number
  PO,  // postfix of a number
  NU,  // digit
  AL,  // letter, and whatever has no other class
  ID,  // ideograph
  IN,  // leader, ellipsis
  HY,  // hyphen-minus
  BA,  // break after
  BB,  // break before
  B2,  // break on either side
  ZW,  // zero-width space
  CM,  // combining mark, control character
  // These by rule.
  WS = 21,  // space
  CR,
  LF,
  BK,  // form feed, line and paragraph separator
  SH,  // high surrogate
  SL,  // low surrogate
};
inline constexpr size_t kPairedClasses = 20;

// The encoding code of fonts whose text is broken by the Japanese rules.
inline constexpr i32 kJapaneseEncodingCode = 1;

// With `kinsoku` by the Japanese rules, which keep more characters from the start and the end of a line.
CClass CharClassFromUCS(char16_t code, bool kinsoku);
CClass CharClassFromPDFDoc(u8 code);
// Of the first character that these codes of the font stand for.
CClass CharClassFromPDFont(std::span<const u8> codes, _t_PDFont* font);

constexpr bool IsLineEndChar(CClass c) { return c == CClass::CR || c == CClass::LF || c == CClass::BK; }
// These have no width when lines are wrapped.
constexpr bool IsControlChar(CClass c) { return c == CClass::CM || IsLineEndChar(c); }
// These may hang over the end of a line.
constexpr bool IsSpaceOrControlChar(CClass c) { return c == CClass::WS || IsControlChar(c); }

// `spaces`: there are some between the two characters, which the caller has skipped.
bool IsBreakOpportunity(CClass before, CClass after, bool spaces);
