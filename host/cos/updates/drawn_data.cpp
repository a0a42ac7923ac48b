#include "host/cos/updates/drawn_data.h"

#include <algorithm>

#include "host/cos/characters.h"

namespace host::cos {
namespace {

bool isSpace(char c) { return classOf(c) == kSpace; }

// poppler and pdf.js reckon with every character as if it were a digit.
std::string decoded85(std::string_view text) {
  constexpr char kZero = '!', kHighest = 'u', kFourZeros = 'z';
  constexpr size_t kDigits = 5, kBytes = 4;
  std::string bytes, group;
  const auto add = [&](size_t count) {
    u32 number = 0;
    for (const char digit : group) number = 85 * number + static_cast<u8>(digit) - kZero;
    for (size_t i = 0; i < count; ++i) bytes += static_cast<char>(number >> (24 - 8 * i));
    group.clear();
  };
  for (const char c : text.substr(0, text.find('~'))) {
    if (isSpace(c)) continue;
    if (group.empty() && c == kFourZeros) {
      bytes.append(kBytes, '\0');
    } else if ((group += c).size() == kDigits) {
      add(kBytes);
    }
  }
  if (const size_t rest = group.size()) {
    group.resize(kDigits, kHighest);
    add(rest - 1);
  }
  return bytes;
}

// The others are left out, or taken for zeros.
std::string hexDigitsOf(std::string_view text, bool hasZeros) {
  std::string digits;
  for (const char c : text.substr(0, text.find('>'))) {
    if (hexDigit(c) >= 0)
      digits += c;
    else if (hasZeros && !isSpace(c))
      digits += '0';
  }
  return digits + '>';
}

// Where a text filter meets a character that it doesn't have, some readers stop, as decode() does. This is
// what the others get.
std::vector<std::string> decodedBeyondDamage(const std::string& text, const Filter& filter) {
  if (filter.name == "ASCII85Decode") return {decoded85(text)};
  if (filter.name != "ASCIIHexDecode") return {};
  return {decode(hexDigitsOf(text, false), {filter}), decode(hexDigitsOf(text, true), {filter})};
}

// Where deflated data are damaged, all readers stop.
bool isClear(const Decoded& decoded, const std::vector<Filter>& filters) {
  return !decoded.hasFiltersLeft && (!decoded.isDamaged || (filters.size() == 1 && isDeflated(filters)));
}

}  // namespace

std::optional<std::string> drawnByAnyReader(const std::string& data, std::vector<Filter> filters) {
  Decoded drawn = decodeAndJudge(data, filters);
  if (isClear(drawn, filters)) return std::move(drawn.bytes);
  const std::vector<std::string> versions = decodedBeyondDamage(data, filters.front());
  filters.erase(filters.begin());
  for (const std::string& version : versions) {
    const Decoded other = decodeAndJudge(version, filters);
    if (!isClear(other, filters)) return std::nullopt;
    drawn.bytes += '\n' + other.bytes;
  }
  return versions.empty() ? std::nullopt : std::optional(std::move(drawn.bytes));
}

}  // namespace host::cos
