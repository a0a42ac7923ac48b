#include "host/program/names.h"

#include <locale.h>

#include <algorithm>
#include <cwctype>
#include <functional>
#include <string_view>

#include "host/program/terminal.h"
#include "host/values/characters.h"
#include "host/values/encodings.h"

namespace {

using Text = std::u16string;

bool isOneOf(char32_t letter, std::u32string_view letters) { return letters.find(letter) != letters.npos; }

// Letters and marks that look like a colon, a comma, a quote or a blank, or like nothing.
bool isDeceptive(char32_t letter) {
  static constexpr struct {
    char32_t first, last;
  } kRanges[] = {{0x02BA, 0x02BA}, {0x02C0, 0x02FF},   {0x0326, 0x0326},  {0x034F, 0x034F}, {0x115F, 0x1160},
                 {0x17B4, 0x17B5}, {0x180B, 0x180F},   {0x3164, 0x3164},  {0xA4F8, 0xA4FF}, {0xFE00, 0xFE0F},
                 {0xFFA0, 0xFFA0}, {0x16FE4, 0x16FE4}, {0xE0000, 0xE0FFF}};
  return std::ranges::any_of(kRanges,
                             [&](auto range) { return letter >= range.first && letter <= range.last; });
}

// In any language, whatever the terminal's.
bool isOfClass(char32_t letter, const char* name) {
  static const locale_t languages = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
  if (!languages) return letter < 0x80 && std::iswctype(letter, std::wctype(name));
  return iswctype_l(letter, wctype_l(name, languages), languages);
}

bool isMark(char32_t letter) { return isOfClass(letter, "combining"); }
bool isLetterOrDigit(char32_t letter) { return isOfClass(letter, "alnum"); }

// Vowels, accents and joiners belong to the letter before them. Behind one of another script, some are
// nothing but a colon.
bool belongsTo(char32_t before, char32_t mark) {
  constexpr char32_t kFirstAccent = 0x300, kLastAccent = 0x36F, kFirstJoinedScript = 0x590;
  if (!isLetterOrDigit(before) && !isMark(before)) return false;
  if (isOneOf(mark, U"\u200C\u200D")) return before >= kFirstJoinedScript;
  return isMark(mark) && ((mark >= kFirstAccent && mark <= kLastAccent) || mark >> 8 == before >> 8);
}

bool isPlain(const std::string& name) {
  constexpr std::u32string_view kUsual =
      U" .-_()[]'@&/#+*%?\u00A7\u00B0\u00B4\u00B7\u2013\u2019\u20AC\u30FB\uFF08\uFF09";
  if (name.starts_with(' ') || name.ends_with(' ')) return false;
  const Text text = host::decode(name, host::Encoding::Utf8);
  char32_t before = 0;
  for (std::u16string_view rest = text; !rest.empty();) {
    const char32_t letter = host::takeCharacter(rest);
    const bool isHonest =
        isOneOf(letter, kUsual) || belongsTo(before, letter) || (isLetterOrDigit(letter) && !isMark(letter));
    if (!isHonest || isDeceptive(letter)) return false;
    before = letter;
  }
  return true;
}

// With at most two blanks in place of all that moves the cursor, and nothing that looks like the end of the
// quotes.
std::string tidied(const std::string& name) {
  Text text;
  for (const char16_t unit : host::decode(withoutControls(name), host::Encoding::Utf8)) {
    if (unit == u' ' && text.ends_with(u"  ")) continue;
    text += isOneOf(unit, U"\"\u201C\u201D\u201F\u2033\uFF02") ? u'\'' : unit;
  }
  return host::encode(text, host::Encoding::Utf8);
}

std::string withoutMiddle(const std::string& name) {
  constexpr size_t kLongest = 64, kEnd = 24;
  constexpr char16_t kLeftOut = u'\u2026';
  const Text text = host::decode(name, host::Encoding::Utf8);
  if (text.size() <= kLongest) return name;
  // Of a letter in two units neither half stays alone.
  const size_t head = kLongest - kEnd - 1, tail = text.size() - kEnd;
  return host::encode(text.substr(0, head - host::isLowSurrogate(text[head])) + kLeftOut +
                          text.substr(tail + host::isLowSurrogate(text[tail])),
                      host::Encoding::Utf8);
}

std::string inQuotes(const std::string& text) { return '"' + text + '"'; }

std::string numbered(const std::string& text, const std::string& name) {
  return inQuotes(text + " #" + std::to_string(std::hash<std::string>()(name) % 100'000'000));
}

}  // namespace

std::string quoted(const std::string& name) {
  if (name.empty()) return "(no name)";
  const std::string text = tidied(name);
  return text == name && isPlain(name) ? name : inQuotes(text);
}

std::string fieldLabel(const std::string& name) {
  const std::string text = tidied(name);
  return text == name ? quoted(name) : numbered(text, name);
}

std::string shortFieldLabel(const std::string& name) {
  const std::string label = fieldLabel(name), text = tidied(name), rest = withoutMiddle(text);
  return label == name || rest == text ? label : numbered(rest, name);
}

bool isMeantBy(const std::string& typed, const std::string& name) {
  const auto isTyped = [&](const std::string& label) { return typed == label || inQuotes(typed) == label; };
  return typed == name || isTyped(fieldLabel(name)) || isTyped(shortFieldLabel(name));
}
