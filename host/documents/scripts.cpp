#include "host/documents/scripts.h"

#include <algorithm>
#include <numeric>
#include <string_view>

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
  return isIn(kThaiToKhmer, character);
}

bool isDash(char32_t character) { return character >= 0x2012 && character <= 0x2015; }

bool isPresentationForm(char32_t character) {
  constexpr Range kForms[] = {{0xFB00, 0xFDFF}, {0xFE70, 0xFEFC}};
  return isIn(kForms, character);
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
