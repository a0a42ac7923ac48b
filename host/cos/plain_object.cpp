#include "host/cos/plain_object.h"

#include <algorithm>
#include <limits>

#include "host/cos/characters.h"

namespace host::cos {
namespace {

constexpr int kDeepest = 50;
constexpr size_t kMostKeys = 100;  // each is compared with those before it

}  // namespace

bool PlainObject::read(std::string_view text, size_t at) {
  text_ = text;
  at_ = at;
  skipSpace();
  begin_ = at_;
  entries_.clear();
  references_.clear();
  keys_.clear();
  return value(0);
}

std::string_view PlainObject::entry(std::string_view key) const {
  const auto found = std::ranges::find(entries_, key, &decltype(entries_)::value_type::first);
  return found == entries_.end() ? std::string_view() : found->second;
}

void PlainObject::skipSpace() {
  while (at_ < text_.size() && classOf(text_[at_]) == kSpace) ++at_;
}

bool PlainObject::value(int depth) {
  if (depth > kDeepest) return false;
  skipSpace();
  switch (peek()) {
    case '/':
      for (++at_; at_ < text_.size() && classOf(text_[at_]) == kRegular;) ++at_;
      return true;
    case '(':
      return literalString();
    case '[':
      return array(depth + 1);
    case '<':
      return peek(1) == '<' ? dictionary(depth + 1) : hexString();
    case 't':
    case 'f':
    case 'n':
      return word();
    default:
      return number();
  }
}

// -1 when there are none, or more than a reference can have.
i64 PlainObject::digits() {
  const size_t start = at_;
  i64 value = 0;
  for (; isDigit(peek()); ++at_)
    value = value < std::numeric_limits<i32>::max() ? value * 10 + peek() - '0' : value;
  return at_ == start || value > std::numeric_limits<i32>::max() ? -1 : value;
}

// Also a reference, which begins with one.
bool PlainObject::number() {
  const i64 first = digits();
  if (first >= 0 && classOf(peek()) == kSpace) {
    const size_t end = at_;
    skipSpace();
    const i64 second = digits();
    skipSpace();
    if (second < 0 || peek() != 'R' || classOf(peek(1)) == kRegular) {
      at_ = end;
      return true;
    }
    ++at_;
    references_.push_back({static_cast<u32>(first), static_cast<u16>(second)});
    return first > 0 && second <= std::numeric_limits<u16>::max();
  }
  bool hasDigits = first >= 0;
  if (!hasDigits && (peek() == '-' || peek() == '+')) ++at_;
  for (bool hasPoint = false; isDigit(peek()) || (peek() == '.' && !hasPoint); ++at_) {
    hasDigits |= peek() != '.';
    hasPoint |= peek() == '.';
  }
  return hasDigits && classOf(peek()) != kRegular;
}

bool PlainObject::word() {
  for (const std::string_view known : {"true", "false", "null"}) {
    if (text_.compare(at_, known.size(), known) != 0) continue;
    at_ += known.size();
    return classOf(peek()) != kRegular;
  }
  return false;
}

bool PlainObject::literalString() {
  int open = 0;
  for (; at_ < text_.size(); ++at_) {
    const char c = text_[at_];
    if (c == '\\') ++at_;
    if (c == '(') ++open;
    if (c != ')' || --open > 0) continue;
    ++at_;
    return true;
  }
  return false;
}

bool PlainObject::hexString() {
  for (++at_; hexDigit(peek()) >= 0 || classOf(peek()) == kSpace; ++at_)
    if (at_ >= text_.size()) return false;
  if (peek() != '>') return false;
  ++at_;
  return true;
}

bool PlainObject::array(int depth) {
  ++at_;
  for (skipSpace(); peek() != ']'; skipSpace())
    if (!value(depth)) return false;
  ++at_;
  return true;
}

bool PlainObject::dictionary(int depth) {
  at_ += 2;
  const size_t firstKey = keys_.size();
  for (skipSpace(); peek() == '/'; skipSpace()) {
    const size_t start = at_;
    value(depth);  // the key
    const std::string_view key = text_.substr(start, at_ - start);
    if (!isNew(key, firstKey)) return false;
    keys_.push_back(key);
    skipSpace();
    const size_t begin = at_;
    if (!value(depth)) return false;
    if (depth == 1) entries_.emplace_back(key, text_.substr(begin, at_ - begin));
  }
  keys_.resize(firstKey);
  if (peek() != '>' || peek(1) != '>') return false;
  at_ += 2;
  return true;
}

// Of a key that comes twice only one value counts, and not all programs choose the same one.
bool PlainObject::isNew(std::string_view key, size_t firstKey) {
  const auto others = keys_.begin() + static_cast<std::ptrdiff_t>(firstKey);
  return keys_.size() - firstKey < kMostKeys && key.find('#') == key.npos &&
         std::find(others, keys_.end(), key) == keys_.end();
}

}  // namespace host::cos
