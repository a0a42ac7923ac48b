#include "host/documents/scripts.h"

#include <glib.h>

#include <algorithm>
#include <memory>
#include <numeric>
#include <string_view>

#include "host/api/types.h"

namespace host {
namespace {

using Range = std::pair<char32_t, char32_t>;

// Rising ones. Most characters come before them all.
template <size_t count>
bool isIn(const Range (&ranges)[count], char32_t character) {
  return character >= ranges[0].first && std::ranges::any_of(ranges, [=](Range range) {
           return character >= range.first && character <= range.second;
         });
}

bool isDigit(char32_t character) {
  constexpr Range kDigits[] = {{'0', '9'}, {0x660, 0x669}, {0x6F0, 0x6F9}};
  return isIn(kDigits, character);
}

}  // namespace

bool isLeftward(char32_t character) {
  constexpr Range kHebrewToArabic[] = {{0x590, 0x65F},   {0x66A, 0x6EF},   {0x6FA, 0x8FF},
                                       {0xFB1D, 0xFDFF}, {0xFE70, 0xFEFC}, {0x10800, 0x10FFF}};
  return isIn(kHebrewToArabic, character);
}

bool isVowelSign(char32_t character) {
  return isLeftward(character) && g_unichar_type(character) == G_UNICODE_NON_SPACING_MARK;
}

bool isRightward(char32_t character) {
  constexpr Range kOthers[] = {{'A', 'Z'}, {'a', 'z'}, {0xC0, 0x1FFF}, {0x2C00, 0x2DFF}, {0x3040, 0xFFDC}};
  return isIn(kOthers, character) && !isLeftward(character) && !isDigit(character);
}

bool isMark(char32_t character) {
  constexpr Range kThaiToKhmer[] = {{0xE31, 0xE31},   {0xE34, 0xE3A},   {0xE47, 0xE4E},   {0xEB1, 0xEB1},
                                    {0xEB4, 0xEBC},   {0xEC8, 0xECE},   {0x102B, 0x103E}, {0x1056, 0x1059},
                                    {0x105E, 0x1060}, {0x1062, 0x1064}, {0x1067, 0x106D}, {0x1071, 0x1074},
                                    {0x1082, 0x108D}, {0x108F, 0x108F}, {0x109A, 0x109D}, {0x17B4, 0x17D3},
                                    {0x17DD, 0x17DD}};
  // Indian marks that take room of their own may also be drawn before their letter.
  const bool isIndian = character >= 0x900 && character < 0xE00;
  return isIndian ? g_unichar_type(character) == G_UNICODE_NON_SPACING_MARK : isIn(kThaiToKhmer, character);
}

bool isDash(char32_t character) { return character >= 0x2012 && character <= 0x2015; }

std::u32string lettersIn(char32_t character) {
  // The bullets of lists in Word, by their places in Symbol and Wingdings. LibreOffice keeps these, and
  // writes them where it saves a text for Word. Places that are Greek letters in Symbol stay as they are.
  constexpr std::pair<char32_t, char32_t> kBullets[] = {{0xF02D, U'\u2013'}, {0xF0B7, U'\u2022'},
                                                        {0xF0D8, U'\u27A2'}, {0xF0E8, U'\u2794'},
                                                        {0xF0FB, U'\u2717'}, {0xF0FC, U'\u2714'}};
  for (const auto& [place, bullet] : kBullets)
    if (character == place) return {bullet};
  constexpr Range kForms[] = {{0xB5, 0xB5},     {0x132, 0x133},   {0x1C4, 0x1CC},
                              {0x2F00, 0x2FD5}, {0xFB00, 0xFDFF}, {0xFE70, 0xFEFC}};
  if (!isIn(kForms, character)) return {character};
  gunichar letters[G_UNICHAR_MAX_DECOMPOSITION_LENGTH];
  return {letters, letters + g_unichar_fully_decompose(character, true, letters, std::size(letters))};
}

std::string composed(std::string word) {
  constexpr u8 kAccents = 0xCC, kMoreAccents = 0xCD;  // begin them in UTF-8; what comes before needs nothing
  if (std::ranges::all_of(word, [](u8 byte) { return byte < kAccents; })) return word;
  // TeX puts accents above letters without a dot.
  for (const auto& [dotless, letter] : {std::pair("\u0131", 'i'), std::pair("\u0237", 'j')})
    for (size_t at = 0; (at = word.find(dotless, at)) != word.npos; ++at)
      if (const u8 next = word[at + 2]; next == kAccents || next == kMoreAccents)
        word.replace(at, 2, 1, letter);
  const std::unique_ptr<char, decltype(&g_free)> whole(
      g_utf8_normalize(word.data(), std::ssize(word), G_NORMALIZE_DEFAULT_COMPOSE), g_free);
  return whole ? whole.get() : word;
}

std::vector<size_t> readingOrder(std::span<const char32_t> line, bool isReadLeftward) {
  std::vector<size_t> order(line.size());
  std::iota(order.begin(), order.end(), 0);
  if (isReadLeftward) std::ranges::reverse(order);
  const auto isLeft = [&](size_t at) { return isLeftward(line[at]); };
  const auto isRight = [&](size_t at) { return isRightward(line[at]) || isDigit(line[at]); };
  const auto isOfLine = [&](size_t at) { return isReadLeftward ? isLeft(at) : isRight(at); };
  const auto isForeign = [&](size_t at) { return isReadLeftward ? isRight(at) : isLeft(at); };
  const auto isBracket = [&](size_t at) { return line[at] == '(' || line[at] == ')'; };
  const auto isStop = [&](size_t at) {
    return std::ranges::count(std::u32string_view(U".,:;!?"), line[at]) > 0;
  };
  for (auto run = std::ranges::find_if(order, isForeign); run != order.end();) {
    const auto behind = std::find_if(run, order.end(), isOfLine);
    auto end = behind;
    while (!isForeign(end[-1])) --end;
    // The bracket and the full stop that end it still stand in front of it.
    if (run != order.begin() && isBracket(run[-1]) && std::count_if(run, end, isBracket) % 2 == 1) --run;
    if (run != order.begin() && isStop(run[-1]) && (run - 1 == order.begin() || line[run[-2]] == ' ')) --run;
    std::reverse(run, end);
    run = std::find_if(behind, order.end(), isForeign);
  }
  return order;
}

}  // namespace host
