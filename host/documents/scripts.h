// How the scripts of the world are written, as far as the words of a page depend on it.
#pragma once

#include <span>
#include <vector>

namespace host {

// Chinese and Japanese have no blanks: there each character is a word.
bool isWordByItself(char32_t character);
// Lines may break behind these, without a hyphen.
bool isDash(char32_t character);
// Other shapes and ligatures of letters have code points too, but no meaning of their own.
bool isPresentationForm(char32_t character);

// Of Hebrew, Arabic and their relatives, though not their digits.
bool isLeftward(char32_t character);
// A page shows its characters from left to right. Answers their places in the order in which they are read.
std::vector<size_t> readingOrder(std::span<const char32_t> line);

}  // namespace host
