#include "host/cos/parser.h"

#include <algorithm>
#include <charconv>
#include <limits>

#include "host/cos/characters.h"

namespace host::cos {
namespace {

// The last value of a key counts, at the place where the key stood first; a null value is no entry.
void settleEntries(Dict& dict) {
  std::vector<std::pair<NameId, size_t>> order;
  order.reserve(dict.entries.size());
  for (const auto& [key, value] : dict.entries) order.emplace_back(key, order.size());
  std::sort(order.begin(), order.end());
  size_t first = 0;
  for (size_t i = 1; i < order.size(); ++i) {
    if (order[i].first != order[first].first) {
      first = i;
      continue;
    }
    Slot& repeated = dict.entries[order[i].second].second;
    dict.entries[order[first].second].second = std::exchange(repeated, 0);
  }
  std::erase_if(dict.entries, [](const auto& entry) { return entry.second == 0; });
}

}  // namespace

void Scanner::skipSpace() {
  for (; at_ < text_.size(); ++at_) {
    if (text_[at_] == '%') {
      at_ = std::min(text_.size(), text_.find_first_of("\r\n", at_));
    } else if (classOf(text_[at_]) != kSpace) {
      return;
    }
  }
  at_ = std::min(at_, text_.size());
}

std::string_view Scanner::word() {
  skipSpace();
  const size_t start = at_;
  while (at_ < text_.size() && classOf(text_[at_]) == kRegular) ++at_;
  return text_.substr(start, at_ - start);
}

bool Scanner::take(std::string_view expected) {
  const size_t start = at_;
  if (word() == expected) return true;
  setPosition(start);
  return false;
}

std::optional<i64> Scanner::integer() {
  const size_t start = at_;
  skipSpace();
  const size_t first = at_;
  i64 value = 0;
  for (; isDigit(peek()) && value < std::numeric_limits<i64>::max() / 10; ++at_)
    value = value * 10 + peek() - '0';
  if (at_ > first && classOf(peek()) != kRegular) return value;
  setPosition(start);
  return std::nullopt;
}

std::optional<size_t> Scanner::streamStart() {
  if (!take("stream")) return std::nullopt;
  const size_t behindWord = at_;
  while (peek() == ' ') skip();
  if (peek() != '\r' && peek() != '\n') setPosition(behindWord);
  if (peek() == '\r') skip();
  if (peek() == '\n') skip();
  return at_;
}

std::string Scanner::name() {
  std::string name;
  for (; at_ < text_.size() && classOf(text_[at_]) == kRegular; ++at_) {
    const int high = text_[at_] == '#' ? hexDigit(peek(1)) : -1;
    const int low = high >= 0 ? hexDigit(peek(2)) : -1;
    if (low >= 0) {
      name += static_cast<char>(high * 16 + low);
      at_ += 2;
    } else {
      name += text_[at_];
    }
  }
  return name;
}

std::string Scanner::literalString() {
  std::string bytes;
  for (int open = 1; at_ < text_.size();) {
    char c = text_[at_++];
    if (c == ')' && --open == 0) break;
    if (c == '(') ++open;
    if (c == '\r') {  // any line end reads as one line feed
      if (peek() == '\n') ++at_;
      c = '\n';
    }
    if (c != '\\') {
      bytes += c;
      continue;
    }
    c = peek();
    skip();
    if (c >= '0' && c <= '7') {
      int code = c - '0';
      for (int more = 0; more < 2 && peek() >= '0' && peek() <= '7'; ++more)
        code = code * 8 + text_[at_++] - '0';
      bytes += static_cast<char>(code);
    } else if (c == '\r' || c == '\n') {  // the string goes on in the next line
      if (c == '\r' && peek() == '\n') ++at_;
    } else {
      constexpr std::string_view kLetters = "nrtbf", kMeanings = "\n\r\t\b\f";
      const size_t letter = kLetters.find(c);
      bytes += letter == kLetters.npos ? c : kMeanings[letter];
    }
  }
  return bytes;
}

std::string Scanner::hexString() {
  std::string bytes;
  int pending = -1;
  while (at_ < text_.size()) {
    const char c = text_[at_++];
    if (c == '>') break;
    const int digit = hexDigit(c);
    if (digit < 0) continue;
    if (pending < 0) {
      pending = digit;
    } else {
      bytes += static_cast<char>(pending * 16 + digit);
      pending = -1;
    }
  }
  if (pending >= 0) bytes += static_cast<char>(pending * 16);
  return bytes;
}

size_t endOfObject(std::string_view text, size_t at) {
  NameTable names;
  ObjectStore store(names, nullptr);
  Parser parser(text, store, at);
  parser.object(store.add());
  return parser.atEnd() ? std::string_view::npos : parser.position();
}

void Parser::object(Slot into) {
  if (++depth_ > kDeepestNesting) skipAll();
  skipSpace();
  const char c = peek();
  Object& object = store_[into];
  if (isDigit(c) || c == '+' || c == '-' || c == '.') {
    number(into);
  } else if (c == '/') {
    skip();
    object.value = store_.names().id(name());
  } else if (c == '(') {
    skip();
    object.value = String(literalString());
  } else if (c == '<' && peek(1) == '<') {
    skip(2);
    dictionary(into);
  } else if (c == '<') {
    skip();
    object.value = String(hexString());
    object.isHex = true;
  } else if (c == '[') {
    skip();
    array(into);
  } else if (const std::string_view word = this->word(); word == "true" || word == "false") {
    object.value = word == "true";
  } else if (word.empty()) {
    skip();
  }
  --depth_;
}

void Parser::number(Slot into) {
  std::string_view digits = word();
  while (digits.size() > 1 && (digits[0] == '+' || (digits[0] == '-' && digits[1] == '-')))
    digits.remove_prefix(1);
  const char* const end = digits.data() + digits.size();
  i32 integer = 0;
  const auto [integerEnd, integerError] = std::from_chars(digits.data(), end, integer);
  if (integerError == std::errc{} && (integerEnd == end || *integerEnd != '.')) {
    store_[into].value = integer;
    return;
  }
  double real = 0;
  const auto [realEnd, realError] = std::from_chars(digits.data(), end, real, std::chars_format::fixed);
  if (realError == std::errc::result_out_of_range)
    real = digits[0] == '-' ? std::numeric_limits<float>::lowest() : std::numeric_limits<float>::max();
  store_[into].value = real;
}

std::optional<Slot> Parser::reference() {
  const size_t start = position();
  if (const std::optional<i64> number = integer()) {
    const std::optional<i64> generation = integer();
    if (generation && take("R")) {
      const bool isPossible =
          *number > 0 && *number <= std::numeric_limits<i32>::max() && *generation <= 0xFFFF;
      return isPossible ? store_.reference(static_cast<u32>(*number), static_cast<u16>(*generation)) : 0;
    }
  }
  setPosition(start);
  return std::nullopt;
}

// Null for what is no object, so that a container goes on behind it.
Slot Parser::member(Slot holder) {
  skipSpace();
  if (isDigit(peek())) {
    if (const std::optional<Slot> known = reference()) return *known;
  }
  if (peek() == 'n' && take("null")) return 0;
  const Slot slot = store_.add(holder);
  object(slot);
  return store_[slot].isNull() ? 0 : slot;
}

void Parser::dictionary(Slot into) {
  Dict dict;
  for (skipSpace(); !atEnd(); skipSpace()) {
    if (peek() == '>') {
      skip(peek(1) == '>' ? 2 : 1);
      break;
    }
    if (peek() != '/') {
      const std::string_view stray = word();
      if (stray == "endobj" || stray == "endstream") break;
      if (stray.empty()) skip();
      continue;
    }
    skip();
    const NameId key = store_.names().id(name());
    skipSpace();
    dict.entries.emplace_back(key, peek() == '>' ? 0 : member(into));
  }
  settleEntries(dict);
  store_[into].value = std::move(dict);
}

void Parser::array(Slot into) {
  Array array;
  for (skipSpace(); !atEnd(); skipSpace()) {
    if (peek() == ']') {
      skip();
      break;
    }
    if (peek() == '>' || peek() == 'e') break;  // the bracket is missing
    array.items.push_back(member(into));
  }
  store_[into].value = std::move(array);
}

}  // namespace host::cos
