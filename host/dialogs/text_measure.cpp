#include "host/dialogs/text_measure.h"

#include <algorithm>
#include <vector>

namespace host::dialogs {
namespace {

constexpr i32 kNarrowCharacter = 7;

bool isFirstOfPair(char16_t unit) { return unit >= 0xD800 && unit <= 0xDBFF; }

// A surrogate pair has all its width in the first unit.
i32 widthOf(char16_t unit) {
  if (unit >= 0xDC00 && unit <= 0xDFFF) return 0;
  const bool isWide = (unit >= 0x2E80 && unit <= 0xD7FF) || isFirstOfPair(unit) ||
                      (unit >= 0xF900 && unit <= 0xFAFF) || (unit >= 0xFF00 && unit <= 0xFF60);
  return isWide ? kWidestCharacter : kNarrowCharacter;
}

i64 widthOf(std::u16string_view line) {
  i64 width = 0;
  for (char16_t unit : line) width += widthOf(unit);
  return width;
}

std::vector<std::u16string_view> linesOf(std::u16string_view text) {
  std::vector<std::u16string_view> lines;
  for (size_t end; (end = text.find_first_of(u"\r\n")) != text.npos;) {
    lines.push_back(text.substr(0, end));
    text.remove_prefix(end + (text.substr(end).starts_with(u"\r\n") ? 2 : 1));
  }
  lines.push_back(text);
  return lines;
}

// Blanks never begin a new row: at the end of one they take no room.
i64 rowsOf(std::u16string_view line, i32 width) {
  i64 rows = 1;
  i64 used = 0;  // of the row
  i64 word = 0;  // what the word being read has of that
  for (char16_t unit : line) {
    const i32 step = widthOf(unit);
    const auto overflows = [&] { return unit != u' ' && step > 0 && used > 0 && used + step > width; };
    if (overflows() && word < used) {
      ++rows;
      used = word;
    }
    if (overflows()) {
      ++rows;
      used = word = 0;
    }
    used += step;
    word = unit == u' ' ? 0 : word + step;
  }
  return rows;
}

i32 saturated(i64 size) { return static_cast<i32>(std::min<i64>(size, INT32_MAX)); }

}  // namespace

i32 textWidth(std::u16string_view text) {
  i64 widest = 0;
  for (std::u16string_view line : linesOf(text)) widest = std::max(widest, widthOf(line));
  return saturated(widest);
}

i32 textHeight(std::u16string_view text, i32 width) {
  if (text.empty()) return 0;
  i64 rows = 0;
  for (std::u16string_view line : linesOf(text)) rows += rowsOf(line, width);
  return saturated(rows * kLineHeight);
}

std::u16string_view cutText(std::u16string_view text, size_t units) {
  if (units >= text.size()) return text;
  return text.substr(0, units > 0 && isFirstOfPair(text[units - 1]) ? units - 1 : units);
}

}  // namespace host::dialogs
