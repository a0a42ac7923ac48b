// Breaks text into lines and writes them as content operators. Text is in the one-byte codes of its font.
#pragma once

#include <array>
#include <bitset>
#include <string>
#include <string_view>
#include <vector>

#include "host/forms/content.h"

namespace host {

// Distance of two baselines, and of the first one from the top of the text, at size 1: no glyph of the
// standard fonts reaches further.
inline constexpr double kLineHeight = 1.156;
inline constexpr double kAscent = 0.931;

inline constexpr double kSlack = 0.001;  // rounding must not break a line that fits exactly

struct TextFont {
  std::string resource;              // its name in the resources
  std::array<double, 256> widths{};  // of each code, in em
  std::bitset<256> breaksBefore;     // codes before which a line may end, as after a space
  double ascent = kAscent, lineHeight = kLineHeight;

  double widthOf(std::string_view text, double size) const;
};

// One of the fonts that every viewer has, by its full or short name; Helvetica for any other.
TextFont standardTextFont(std::string_view name);

struct TextStyle {
  double size = 0;
  _t_PDColorValueRec colour;
  int alignment = 0;  // 0 left, 1 centre, 2 right
};

// Breaks at line ends, and with a width above 0 also between words, or inside one that is too long.
std::vector<std::string> breakLines(std::string_view text, const TextFont& font, double size, double width);

// The largest size from `smallest` to `largest` at which the text fits into the box without a broken word;
// `smallest` when there is none.
double fittingSize(std::string_view text, const TextFont& font, const Box& box, double smallest,
                   double largest);

// A text in the largest letters that the box has room for; its paragraphs share a line, a wide gap between
// them, where that makes it larger. Letters that are easy to read may be up to an eighth smaller, for fewer
// and plainer lines. No word is broken.
struct FittedText {
  double size = 0;
  std::vector<std::string> lines;
};
FittedText fitText(std::string_view text, const TextFont& font, const Box& box, double largest);

// Writes BT … ET with the lines from the top of the box; those below its bottom are left out. Answers how
// many were written.
size_t showLines(ContentWriter& out, const std::vector<std::string>& lines, const TextFont& font,
                 const TextStyle& style, const Box& box);

}  // namespace host
