#include "host/forms/text_layout.h"

#include <algorithm>

#include "host/forms/standard_widths.h"

namespace host {
namespace {

// The part of a paragraph that fits on one line, at least one character, and whether it ends inside a word.
struct LineEnd {
  size_t length = 0;
  bool insideWord = false;
};

LineEnd findLineEnd(std::string_view text, const TextFont& font, double size, double width) {
  double used = 0;
  size_t gap = std::string_view::npos;
  for (size_t i = 0; i < text.size(); ++i) {
    if (text[i] == ' ' || (i && font.breaksBefore[u8(text[i])])) gap = i;
    used += font.widths[u8(text[i])] * size;
    if (used <= width + kSlack || text[i] == ' ') continue;
    if (gap != std::string_view::npos) return {gap, false};
    return {std::max<size_t>(i, 1), true};
  }
  return {text.size(), false};
}

// Answers whether no word had to be broken.
bool breakParagraph(std::string_view text, const TextFont& font, double size, double width,
                    std::vector<std::string>& lines) {
  bool isWhole = true;
  do {
    const LineEnd end = findLineEnd(text, font, size, width);
    const std::string_view line = text.substr(0, end.length);
    text.remove_prefix(end.length);
    text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
    isWhole &= !end.insideWord;
    // Blanks at the end may reach beyond the box.
    lines.emplace_back(line.substr(0, line.find_last_not_of(' ') + 1));
  } while (!text.empty());
  return isWhole;
}

std::vector<std::string_view> paragraphsOf(std::string_view text) {
  std::vector<std::string_view> paragraphs;
  while (true) {
    const size_t end = std::min(text.find_first_of("\r\n"), text.size());
    paragraphs.push_back(text.substr(0, end));
    if (end == text.size()) return paragraphs;
    text.remove_prefix(end + (text.substr(end).starts_with("\r\n") ? 2 : 1));
  }
}

bool breakText(std::string_view text, const TextFont& font, double size, double width,
               std::vector<std::string>& lines) {
  bool isWhole = true;
  for (const std::string_view paragraph : paragraphsOf(text)) {
    if (width > 0)
      isWhole &= breakParagraph(paragraph, font, size, width, lines);
    else
      lines.emplace_back(paragraph);
  }
  return isWhole;
}

// As breakText, but a paragraph that has room behind the one before stays beside it.
bool breakSharingLines(std::string_view text, const TextFont& font, double size, double width,
                       std::vector<std::string>& lines) {
  constexpr char kGap[] = "     ";
  bool isWhole = true;
  for (const std::string_view paragraph : paragraphsOf(text)) {
    const std::string shared = lines.empty() ? "" : lines.back() + kGap + std::string(paragraph);
    if (!lines.empty() && font.widthOf(shared, size) <= width + kSlack)
      lines.back() = shared;
    else
      isWhole &= breakParagraph(paragraph, font, size, width, lines);
  }
  return isWhole;
}

template <class Fits>
double largestSize(double smallest, double largest, Fits fits) {
  if (fits(largest)) return largest;
  double low = smallest, high = std::max(smallest, largest);
  for (int step = 0; step < 16; ++step) {
    const double middle = (low + high) / 2;
    (fits(middle) ? low : high) = middle;
  }
  return low;
}

}  // namespace

double TextFont::widthOf(std::string_view text, double size) const {
  double width = 0;
  for (char c : text) width += widths[u8(c)];
  return width * size;
}

TextFont standardTextFont(std::string_view name) {
  TextFont font;
  font.resource = name;
  for (int code = 0; code < 256; ++code) font.widths[code] = standardFontWidth(name, u8(code)) / 1000.0;
  return font;
}

std::vector<std::string> breakLines(std::string_view text, const TextFont& font, double size, double width) {
  std::vector<std::string> lines;
  breakText(text, font, size, width, lines);
  return lines;
}

double fittingSize(std::string_view text, const TextFont& font, const Box& box, double smallest,
                   double largest) {
  return largestSize(smallest, largest, [&](double size) {
    std::vector<std::string> lines;
    return breakText(text, font, size, box.width(), lines) &&
           double(lines.size()) * size * font.lineHeight <= box.height() + kSlack;
  });
}

FittedText fitText(std::string_view text, const TextFont& font, const Box& box, double largest) {
  constexpr double kSmallest = 0.01, kEasyToRead = 9;
  FittedText fitted;
  const auto fits = [&](auto breakInto, double size) {
    fitted = {size, {}};
    return breakInto(text, font, size, box.width(), fitted.lines) &&
           double(fitted.lines.size()) * size * font.lineHeight <= box.height() + kSlack;
  };
  const double best =
      largestSize(kSmallest, largest, [&](double size) { return fits(breakSharingLines, size); });
  const double enough = std::min(best, std::max(best * 7 / 8, kEasyToRead));
  const auto breakInto = fits(breakText, enough) ? breakText : breakSharingLines;
  const size_t count = fits(breakInto, enough) ? fitted.lines.size() : SIZE_MAX;
  fits(breakInto, largestSize(enough, best, [&](double size) {
         return fits(breakInto, size) && fitted.lines.size() <= count;
       }));
  return fitted;
}

size_t showLines(ContentWriter& out, const std::vector<std::string>& lines, const TextFont& font,
                 const TextStyle& style, const Box& box) {
  out.op("BT");
  out.font(font.resource, style.size);
  out.colour(style.colour, Paint::kFill);
  double x = 0, y = 0;  // where the last line began
  size_t count = 0;
  for (const std::string& line : lines) {
    const double bottom = box.top - double(count + 1) * font.lineHeight * style.size;
    if (bottom < box.bottom - kSlack) break;
    const double room = box.width() - font.widthOf(line, style.size);
    const double left = box.left + room * style.alignment / 2;
    const double baseline = bottom + (font.lineHeight - font.ascent) * style.size;
    out.op("Td", left - x, baseline - y);
    out.show(line);
    x = left;
    y = baseline;
    ++count;
  }
  out.op("ET");
  return count;
}

}  // namespace host
