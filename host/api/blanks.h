// Which scripts have no blanks between their words: the host looks for the words of a page by it, and
// plug-ins put them together again.
#pragma once

#include <algorithm>
#include <utility>

// Chinese and Japanese have none, nor have Thai and its neighbours, but for their digits. Korean has.
inline bool isWrittenWithoutBlanks(char32_t character) {
  constexpr std::pair<char32_t, char32_t> kRanges[] = {
      {0xE01, 0xE3A},   {0xE40, 0xE4E},   {0xE81, 0xECE},    {0xEDC, 0xEDF},   {0x1000, 0x103F},
      {0x104A, 0x108F}, {0x109A, 0x109F}, {0x1780, 0x17DD},  {0x2E80, 0x312F}, {0x3190, 0xA4CF},
      {0xF900, 0xFAFF}, {0xFF00, 0xFF9F}, {0x20000, 0x3FFFF}};
  return character >= kRanges[0].first && std::ranges::any_of(kRanges, [=](const auto& range) {
           return character >= range.first && character <= range.second;
         });
}
