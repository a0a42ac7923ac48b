#include "host/documents/scripts.h"

#include <algorithm>
#include <numeric>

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

// Digits in all scripts.
bool isRightward(char32_t character) {
  constexpr Range kOthers[] = {{'0', '9'},     {'A', 'Z'},       {'a', 'z'},
                               {0xC0, 0x1FFF}, {0x2C00, 0x2DFF}, {0x3040, 0xFFDC}};
  return isIn(kOthers, character) && !isLeftward(character);
}

}  // namespace

bool isLeftward(char32_t character) {
  constexpr Range kHebrewToArabic[] = {{0x590, 0x65F},   {0x66A, 0x6EF},   {0x6FA, 0x8FF},
                                       {0xFB1D, 0xFDFF}, {0xFE70, 0xFEFC}, {0x10800, 0x10FFF}};
  return isIn(kHebrewToArabic, character);
}

bool isWordByItself(char32_t character) {
  constexpr Range kWithoutBlanks[] = {
      {0x2E80, 0x312F}, {0x3190, 0xA4CF}, {0xF900, 0xFAFF}, {0xFF00, 0xFF9F}, {0x20000, 0x3FFFF}};
  return isIn(kWithoutBlanks, character);
}

bool isDash(char32_t character) { return character >= 0x2012 && character <= 0x2015; }

bool isPresentationForm(char32_t character) {
  constexpr Range kForms[] = {{0xFB00, 0xFDFF}, {0xFE70, 0xFEFC}};
  return isIn(kForms, character);
}

std::vector<size_t> readingOrder(std::span<const char32_t> line) {
  std::vector<size_t> order(line.size());
  std::iota(order.begin(), order.end(), 0);
  const bool isTurned = std::ranges::count_if(line, isLeftward) > std::ranges::count_if(line, isRightward);
  if (isTurned) std::ranges::reverse(order);
  const auto isOfLine = [&](size_t at) { return isTurned ? isLeftward(line[at]) : isRightward(line[at]); };
  const auto isForeign = [&](size_t at) { return isTurned ? isRightward(line[at]) : isLeftward(line[at]); };
  for (auto run = std::ranges::find_if(order, isForeign); run != order.end();) {
    const auto behind = std::find_if(run, order.end(), isOfLine);
    auto end = behind;
    while (!isForeign(end[-1])) --end;
    std::reverse(run, end);
    run = std::find_if(behind, order.end(), isForeign);
  }
  return order;
}

}  // namespace host
