#include "host/program/names.h"

#include <locale.h>

#include <cwctype>
#include <string_view>

#include "host/values/encodings.h"

namespace {

using Text = std::u16string;

bool isOneOf(char16_t unit, std::u16string_view units) { return units.find(unit) != units.npos; }

// Letters that look like a colon, a comma or a blank.
bool isDeceptive(char16_t unit) {
  return (unit >= 0x2B0 && unit <= 0x2FF) || (unit >= 0xA4F8 && unit <= 0xA4FF) ||
         isOneOf(unit, u"\u115F\u1160\u3164\uFFA0");
}

// In any language, whatever the terminal's.
bool isLetterOrDigit(char16_t unit) {
  static const locale_t languages = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
  return languages ? iswalnum_l(unit, languages) && !isDeceptive(unit) : unit < 0x80 && std::iswalnum(unit);
}

// With single blanks in place of all that moves the cursor, and nothing that looks like the end of the
// quotes.
Text tidied(std::u16string_view name) {
  Text text;
  for (const char16_t unit : name) {
    const bool isBlank = unit <= u' ' || unit == 0x7F;
    if (isBlank && text.ends_with(u' ')) continue;
    text += isBlank ? u' ' : isOneOf(unit, u"\"\u201C\u201D\u201F\u2033\uFF02") ? u'\'' : unit;
  }
  return text;
}

bool isPlain(const Text& name) {
  if (name.starts_with(u' ') || name.ends_with(u' ')) return false;
  for (const char16_t unit : name)
    if (!isLetterOrDigit(unit) && !isOneOf(unit, u" ._-()[]")) return false;
  return true;
}

Text withoutMiddle(const Text& name) {
  constexpr size_t kLongest = 64, kEnd = 24;
  constexpr char16_t kLeftOut = u'\u2026';
  if (name.size() <= kLongest) return name;
  // Of a letter in two units neither half stays alone.
  const auto isSecondHalf = [&](size_t at) { return (name[at] & 0xFC00) == 0xDC00; };
  const size_t head = kLongest - kEnd - 1, tail = name.size() - kEnd;
  return name.substr(0, head - isSecondHalf(head)) + kLeftOut + name.substr(tail + isSecondHalf(tail));
}

std::string inQuotes(const Text& name) { return '"' + host::encode(name, host::Encoding::Utf8) + '"'; }

}  // namespace

std::string quoted(const std::string& name) {
  if (name.empty()) return "(no name)";
  const Text whole = host::decode(name, host::Encoding::Utf8), text = tidied(whole);
  return text == whole && isPlain(text) ? name : inQuotes(text);
}

std::string shortened(const std::string& name) {
  const Text text = tidied(host::decode(name, host::Encoding::Utf8)), rest = withoutMiddle(text);
  return rest == text ? quoted(name) : inQuotes(rest);
}
