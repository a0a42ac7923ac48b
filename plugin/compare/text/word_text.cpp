/*
 * Reads a word's text and flags and the name of a font from the host. Text and names land in a
 * buffer that the caller owns, and the views that come back point into it, so the next call with
 * the same buffer overwrites them.
 */
#include "plugin/compare/text/word_text.h"

#include <algorithm>

// Each file has a prefix of its own for a subset, as in ABCDEF+Times.
static std::string_view withoutSubsetPrefix(std::string_view font) {
  constexpr size_t kLetters = 6;
  const auto isCapital = [](char letter) { return letter >= 'A' && letter <= 'Z'; };
  // A name of six capitals and a plus alone gives an empty view; AbCDEF+Times stays as it is.
  const bool isSubset = font.size() > kLetters && font[kLetters] == '+' &&
                        std::ranges::all_of(font.substr(0, kLetters), isCapital);
  return isSubset ? font.substr(kLetters + 1) : font;
}

std::string_view textOfWord(_t_PDWord* word, WordBuffer& buffer) {
  constexpr u16 kHasSoftHyphens = 32;
  char* const text = buffer.data();
  hostPDModel_WordGetString(word, text, static_cast<i32>(buffer.size()));
  char* const end = text + hostPDModel_WordGetLength(word);
  if (hostPDModel_WordGetFlags(word) & kHasSoftHyphens) std::replace(text, end, '\xAD', '-');
  return {text, end};
}

bool isHyphenated(_t_PDWord* word) {
  constexpr u16 kIsHyphenated = 64;
  return hostPDModel_WordGetFlags(word) & kIsHyphenated;
}

std::string_view fontNameOf(_t_PDStyle* style, WordBuffer& buffer) {
  constexpr i32 kLongestName = 129;
  // The name becomes a view up to its first zero. The host is given room for 129 bytes, so a zero
  // follows even if it fills them all.
  buffer.fill('\0');
  hostPDModel_FontGetName(hostPDModel_StyleGetFont(style), buffer.data(), kLongestName);
  return withoutSubsetPrefix(buffer.data());
}
