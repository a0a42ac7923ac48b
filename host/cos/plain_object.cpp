/*
 * Walks over the text of an object to find where it ends, and collects its references and the
 * entries of an outermost dictionary on the way. read() clears what the last call left and starts
 * value(), which picks a method by the first character; arrays and dictionaries call value() again
 * for what they hold. Each answers with the place behind what it took, and a null goes up through
 * the callers until read() gives false. Entries are views into the given text, which must outlive
 * them.
 */
#include "host/cos/plain_object.h"

#include <algorithm>

#include "host/cos/characters.h"
#include "host/cos/parser.h"

namespace host::cos {
namespace {

constexpr int kDeepest = 50;
constexpr size_t kMostKeys = 100;  // each is compared with those before it
constexpr std::ptrdiff_t kLongestReal = kLongestNumber, kLongestInteger = 10;  // which fits into 32 bits

struct Digits {
  i64 value = 0;
  const char* end = nullptr;
};

// No more of them than fit.
Digits digitsAt(const char* at, const char* limit) {
  constexpr int kMostDigits = 10;
  // Ten digits fit easily into i64. In a number of eleven, the last one stays behind the end, so
  // numberOrReference() finds a regular character there and doesn't take the first ten for the
  // whole.
  if (limit - at > kMostDigits) limit = at + kMostDigits;
  i64 value = 0;
  for (; at != limit && isDigit(*at); ++at) value = value * 10 + *at - '0';
  return {value, at};
}

// Others take a zero byte for something else.
bool isUsualSpace(char c) { return classOf(c) == kSpace && c != '\0'; }

}  // namespace

bool PlainObject::read(std::string_view text, size_t at) {
  start_ = text.data();
  limit_ = start_ + text.size();
  begin_ = behindSpace(start_ + std::min(at, text.size()));
  entries_.clear();
  references_.clear();
  hasByteRange_ = false;
  keys_.clear();
  behind_ = value(begin_, 0);
  return behind_ && (references_.empty() || !isDigit(*begin_));  // a reference by itself is no object
}

std::string_view PlainObject::entry(std::string_view key) const {
  const auto found = std::ranges::find(entries_, key, &decltype(entries_)::value_type::first);
  return found == entries_.end() ? std::string_view() : found->second;
}

const char* PlainObject::behindSpace(const char* at) const {
  while (at != limit_ && isUsualSpace(*at)) ++at;
  return at;
}

const char* PlainObject::behindRegular(const char* at) const {
  while (at != limit_ && classOf(*at) == kRegular) ++at;
  return at;
}

const char* PlainObject::value(const char* at, int depth) {
  if (depth > kDeepest) return nullptr;
  switch (peek(at)) {
    case '/':
      return name(at);
    case '(':
      return literalString(at);
    case '[':
      return array(at + 1, depth + 1);
    case '<':
      return peek(at + 1) == '<' ? dictionary(at + 2, depth + 1) : hexString(at + 1);
    case 't':
    case 'f':
    case 'n':
      return word(at);
    default:
      return numberOrReference(at);
  }
}

// Tries a reference first: of "12 0 R" it takes all three words, but of "12 0 5" just the 12, and
// the array comes back for the 0.
const char* PlainObject::numberOrReference(const char* at) {
  const Digits first = digitsAt(at, limit_);
  const char* end = first.end;
  if (end != at && classOf(peek(end)) != kRegular) {
    const char* const next = behindSpace(end);
    const Digits second = digitsAt(next, limit_);
    const char* const mark = behindSpace(second.end);
    if (second.end == next || peek(mark) != 'R' || classOf(peek(mark + 1)) == kRegular)
      return first.value <= INT32_MAX ? end : nullptr;
    references_.push_back({static_cast<u32>(first.value), static_cast<u16>(second.value)});
    const bool isPossible = first.value > 0 && first.value <= INT32_MAX && second.value <= UINT16_MAX;
    return isPossible ? mark + 1 : nullptr;
  }
  bool hasDigits = end != at;
  if (!hasDigits && (peek(end) == '-' || peek(end) == '+')) ++end;
  bool hasPoint = false;
  for (; isDigit(peek(end)) || (peek(end) == '.' && !hasPoint); ++end) {
    hasDigits |= *end != '.';
    hasPoint |= *end == '.';
  }
  // Counts characters, with the sign: -999999999 has ten and passes, while -1000000000 has eleven
  // and is refused although it would fit.
  const bool isShort = end - at <= (hasPoint ? kLongestReal : kLongestInteger);
  return hasDigits && isShort && classOf(peek(end)) != kRegular ? end : nullptr;
}

const char* PlainObject::name(const char* at) const {
  const char* const end = behindRegular(at + 1);
  if (std::find(at, end, '#') == end) return end;
  Scanner escaped({at + 1, end});
  escaped.name();
  return escaped.slips() & kBadEscape ? nullptr : end;
}

const char* PlainObject::word(const char* at) const {
  const char* const end = behindRegular(at);
  const std::string_view text(at, end);
  return text == "true" || text == "false" || text == "null" ? end : nullptr;
}

// The count of open parentheses goes 1, 2, 1, 0 in "(a(b)c)", so the last one ends it. A backslash
// keeps the next character out of the count, be it a parenthesis or another backslash.
const char* PlainObject::literalString(const char* at) const {
  int open = 0;
  for (bool isEscaped = false; at != limit_; ++at) {
    if (isEscaped || *at == '\\') {
      isEscaped = !isEscaped;
    } else if (*at == '(') {
      ++open;
    } else if (*at == ')' && --open == 0) {
      return at + 1;
    }
  }
  return nullptr;
}

const char* PlainObject::hexString(const char* at) const {
  while (at != limit_ && (hexDigit(*at) >= 0 || isUsualSpace(*at))) ++at;
  return peek(at) == '>' ? at + 1 : nullptr;
}

const char* PlainObject::array(const char* at, int depth) {
  for (at = behindSpace(at); peek(at) != ']'; at = behindSpace(at))
    if (!(at = value(at, depth))) return nullptr;
  return at + 1;
}

const char* PlainObject::dictionary(const char* at, int depth) {
  // keys_ is a stack. The keys of this dictionary begin here, above those of the dictionaries
  // around it, so /Type may stand in an outer and an inner one. The resize at the end uncovers the
  // outer keys again.
  const size_t firstKey = keys_.size();
  for (at = behindSpace(at); peek(at) == '/'; at = behindSpace(at)) {
    const char* const keyEnd = behindRegular(at + 1);
    const std::string_view key(at, keyEnd);
    if (!isNew(key, firstKey)) return nullptr;
    keys_.push_back(key);
    hasByteRange_ |= key == "/ByteRange";
    const char* const begin = behindSpace(keyEnd);
    if (peek(begin) == 'n') return nullptr;  // no entry, and some programs drop it later
    if (!(at = value(begin, depth))) return nullptr;
    // The outermost value has depth 0 and its dictionary 1, so a /Length deeper down doesn't get
    // into entries_.
    if (depth == 1) entries_.emplace_back(key, std::string_view(begin, at));
  }
  keys_.resize(firstKey);
  return peek(at) == '>' && peek(at + 1) == '>' ? at + 2 : nullptr;
}

// Of a key that comes twice only one value counts, and not all programs choose the same one.
bool PlainObject::isNew(std::string_view key, size_t firstKey) {
  const auto others = keys_.begin() + static_cast<std::ptrdiff_t>(firstKey);
  // With a # the same key can be spelled in two ways, as /#41 is /A, and comparing the text
  // wouldn't show it.
  return keys_.size() - firstKey < kMostKeys && key.find('#') == key.npos &&
         std::find(others, keys_.end(), key) == keys_.end();
}

}  // namespace host::cos
