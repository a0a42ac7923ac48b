// How the scripts of the world are written, as far as the words of a page depend on it.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "host/api/blanks.h"

namespace host {

// Without blanks between words each letter is one, with its marks.
inline bool isWordByItself(char32_t character) { return isWrittenWithoutBlanks(character); }
// Stands above, below or beside the letter before it.
bool isMark(char32_t character);
// Lines may break behind these, without a hyphen.
bool isDash(char32_t character);

// Ligatures, other shapes of letters and the bullets of some fonts have code points too, but no meaning of
// their own. These are their letters; any other character is its own.
std::u32string lettersIn(char32_t character);
// Letters and their accents as one character each, where there is one, and else in one order: every program
// writes them otherwise. In UTF-8.
std::string composed(std::string word);

// Of Hebrew, Arabic and their relatives, though not their digits.
bool isLeftward(char32_t character);
// Above or below one of their letters.
bool isVowelSign(char32_t character);
// Of all others. Digits are of neither.
bool isRightward(char32_t character);
// A page shows its characters from left to right. Answers their places in the order in which they are read,
// in a text that as a whole is read to the left or to the right.
std::vector<size_t> readingOrder(std::span<const char32_t> line, bool isReadLeftward);

}  // namespace host
