// Words that are broken at the end of a line, a column or a page, as they read in one piece. The same text
// set anew breaks others, so the words of both documents tell which hyphens are a word's own.
#include <glib.h>

#include <algorithm>

#include "plugin/compare/text/compared_words.h"

namespace {

// Footnotes, footers and headers may stand between the parts of a word.
constexpr i32 kFarthestRest = 100;

bool isLetter(char byte) { return byte < 0 || g_ascii_isalpha(byte); }

// Only there hyphenation adds one.
bool isBetweenLetters(const std::string& word, size_t hyphen) {
  return word[hyphen] == '-' && hyphen > 0 && hyphen + 1 < word.size() && isLetter(word[hyphen - 1]) &&
         isLetter(word[hyphen + 1]);
}

std::optional<u32> findWhole(const StringNumbers& numbers, const std::string& broken) {
  std::optional<u32> whole = numbers.find(broken);
  for (size_t at = broken.size(); !whole && at-- > 0;)
    if (isBetweenLetters(broken, at)) whole = numbers.find(std::string(broken).erase(at, 1));
  return whole;
}

// Only the hyphen between the parts may have been added.
std::optional<u32> findJoined(const StringNumbers& numbers, const std::string& beginning,
                              const std::string& rest) {
  const std::optional<u32> whole = numbers.find(beginning + rest);
  if (whole || !isLetter(beginning[beginning.size() - 2])) return whole;
  return numbers.find(beginning.substr(0, beginning.size() - 1) + rest);
}

std::string withoutHyphens(std::string word) {
  for (size_t at = word.size(); at-- > 0;)
    if (isBetweenLetters(word, at)) word.erase(at, 1);
  return word;
}

// Korean lines may end between any two syllables, without a hyphen.
bool isBreakable(const std::string& beginning, const std::string& rest) {
  const auto isKorean = [](const char* character) {
    return g_unichar_get_script(g_utf8_get_char(character)) == G_UNICODE_SCRIPT_HANGUL;
  };
  return !beginning.empty() && !rest.empty() &&
         (isKorean(g_utf8_prev_char(beginning.data() + beginning.size())) || isKorean(rest.data()));
}

}  // namespace

void ComparedWords::JoinBrokenWords(ComparedWords& a, ComparedWords& b) {
  const u32 firstBroken = a.m_numbers.next();
  a.joinOverLines();
  b.joinOverLines();
  a.joinOverPages(firstBroken);
  b.joinOverPages(firstBroken);

  WholeWords wholes;
  a.findWholes(wholes);
  b.findWholes(wholes);
  if (wholes.empty()) return;
  a.dropSeparate(wholes);
  b.dropSeparate(wholes);
  a.joinWithoutHyphens(wholes);
  b.joinWithoutHyphens(wholes);
}

void ComparedWords::joinOverLines() {
  for (const auto& [word, text] : m_broken) {
    const std::optional<u32> whole = findWhole(m_numbers, text);
    m_numbered.texts[static_cast<size_t>(word)] = whole ? *whole : m_numbers.numberOf(withoutHyphens(text));
  }
}

// In one line "in- and output" are three words, unless the other document breaks the line behind "in-".
// Numbers from the given one on are of words that only occur broken.
void ComparedWords::joinOverPages(u32 firstBroken) {
  const u32 nothing = m_numbers.numberOf("");
  for (const i32 beginning : m_beginnings) {
    if (textOf(beginning).empty()) continue;  // the rest of another word
    const bool endsLine = !isFollowedInLine(beginning);
    const i32 end = std::min(pages().wordCount(), beginning + (endsLine ? kFarthestRest : 2));
    for (i32 rest = beginning + 1; rest < end; ++rest) {
      if ((endsLine && isFollowedInLine(rest - 1)) || textOf(rest).empty() || !isLetter(textOf(rest)[0]))
        continue;
      // Within a page the order of words counts.
      if (rest > beginning + 1 && pages().indexOfPageWith(rest) == pages().indexOfPageWith(beginning))
        continue;
      const std::optional<u32> whole = findJoined(m_numbers, textOf(beginning), textOf(rest));
      if (!whole || (!endsLine && *whole < firstBroken)) continue;
      m_numbered.texts[static_cast<size_t>(beginning)] = *whole;
      m_numbered.texts[static_cast<size_t>(rest)] = nothing;
      m_numbered.rests.emplace(beginning, rest);
      break;
    }
  }
}

// What may be parts of a word at the end of a line, since it stands whole elsewhere.
void ComparedWords::findWholes(WholeWords& wholes) const {
  for (i32 rest = 1; rest < pages().wordCount(); ++rest) {
    const std::string &before = textOf(rest - 1), &text = textOf(rest);
    if (!isBreakable(before, text) || isFollowedInLine(rest - 1)) continue;
    if (const std::optional<u32> whole = m_numbers.find(before + text)) wholes[pairBefore(rest)] = *whole;
  }
}

// Words that also stand beside each other within a line are no parts.
void ComparedWords::dropSeparate(WholeWords& wholes) const {
  for (i32 rest = 1; rest < pages().wordCount(); ++rest)
    if (const auto found = wholes.find(pairBefore(rest)); found != wholes.end() && isFollowedInLine(rest - 1))
      wholes.erase(found);
}

void ComparedWords::joinWithoutHyphens(const WholeWords& wholes) {
  const u32 nothing = m_numbers.numberOf("");
  for (i32 rest = 1; rest < pages().wordCount(); ++rest) {
    const auto whole = wholes.find(pairBefore(rest));
    if (whole == wholes.end()) continue;
    m_numbered.texts[static_cast<size_t>(rest - 1)] = whole->second;
    m_numbered.texts[static_cast<size_t>(rest)] = nothing;
    m_numbered.rests.emplace(rest - 1, rest);
  }
}

// By less than two letters' height. Without places nobody can tell that a line ends.
bool ComparedWords::isFollowedInLine(i32 word) const {
  if (!m_wanted.quads) return true;
  if (word + 1 >= pages().wordCount() || pages().indexOfPageWith(word) != pages().indexOfPageWith(word + 1))
    return false;
  const FixedQuadVector before = GetWordQuads(word), after = GetWordQuads(word + 1);
  if (before.empty() || after.empty()) return false;
  const auto distance = [](_t_QSFixedPoint from, _t_QSFixedPoint to) {
    return std::max(std::abs(i64{to.h} - from.h), std::abs(i64{to.v} - from.v));
  };
  return distance(before.back().br, after.front().bl) < 2 * distance(before.back().bl, before.back().tl);
}
