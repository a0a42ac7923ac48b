/*
 * Reduces markup to plain text in a single pass from front to back. Each step takes one tag,
 * reference or character off the view and appends what it stands for, looking at the end of the
 * words so far to fold blanks.
 */
#include "host/forms/markup_words.h"

#include <algorithm>
#include <charconv>
#include <utility>

namespace host {
namespace {

constexpr std::u16string_view kBlanks = u" \t\r\n";
// Counts the "&" and the ";" too: "&#x10FFFF;" has just these ten characters.
constexpr size_t kLongestReference = 10;

// The search starts at 1 to keep a leading slash in the name: "/p" stays whole, "br/" becomes
// "br". An opening p ends no line.
bool endsLine(std::u16string_view tag) {
  const std::u16string_view name = tag.substr(0, tag.find_first_of(u" \t\r\n/", 1));
  return name == u"/p" || name == u"br";
}

// What stands between "&" and ";". Empty when it means nothing.
std::u16string referredTo(std::u16string_view name) {
  constexpr std::pair<std::u16string_view, char16_t> kNamed[] = {
      {u"amp", u'&'}, {u"lt", u'<'}, {u"gt", u'>'}, {u"quot", u'"'}, {u"apos", u'\''}, {u"nbsp", u' '}};
  for (const auto& [known, character] : kNamed)
    if (name == known) return {character};
  if (!name.starts_with(u'#')) return {};
  const bool isHex = name.starts_with(u"#x");
  const std::string digits(name.begin() + (isHex ? 2 : 1), name.end());
  unsigned code = 0;
  std::from_chars(digits.data(), digits.data() + digits.size(), code, isHex ? 16 : 10);
  // Digits that can't be read or overflow leave the code at 0, so they are turned down here as
  // well.
  if (code == 0 || code > 0x10FFFF) return {};
  if (code < 0x10000) return {char16_t(code)};
  // Splits into surrogates: 0x1F600 gives 0xD83D and 0xDE00.
  return {char16_t(0xD7C0 + (code >> 10)), char16_t(0xDC00 | (code & 0x3FF))};
}

// Takes the next tag, reference or character off the markup, and adds what it says to the words.
void takeNext(std::u16string_view& markup, std::u16string& words) {
  size_t taken = 1;
  if (markup.front() == u'<') {
    // A tag that is never closed takes the rest of the markup.
    const size_t end = std::min(markup.find(u'>'), markup.size() - 1);
    if (endsLine(markup.substr(1, end - 1))) words += u'\r';
    taken = end + 1;
  } else if (markup.front() == u'&') {
    const size_t end = markup.substr(0, kLongestReference).find(u';');
    const std::u16string character = end == markup.npos ? u"" : referredTo(markup.substr(1, end - 1));
    // An "&" without a known reference stays as text, and what follows it is read as usual.
    words += character.empty() ? u"&" : character;
    if (!character.empty()) taken = end + 1;
  } else if (kBlanks.find(markup.front()) == kBlanks.npos) {
    words += markup.front();
  } else if (!words.empty() && kBlanks.find(words.back()) == kBlanks.npos) {
    words += u' ';
  }
  markup.remove_prefix(taken);
}

}  // namespace

std::u16string wordsOfMarkup(std::u16string_view markup) {
  const size_t first = markup.find_first_not_of(kBlanks);
  if (first == markup.npos || markup[first] != u'<') return std::u16string(markup);
  std::u16string words;
  while (!markup.empty()) takeNext(markup, words);
  // With nothing but blanks the search gives npos, and npos + 1 is 0, so everything goes.
  words.erase(words.find_last_not_of(kBlanks) + 1);
  return words;
}

}  // namespace host
