// Tokens of content streams and default appearances, one at a time.
#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>
#include <string>
#include <string_view>

#include "host/api/pdmodel.h"
#include "host/core/provide.h"
#include "host/core/streams.h"

namespace host {
namespace {

constexpr int kEnd = -1;

bool isSpace(int c) { return c == 0 || c == '\t' || c == '\n' || c == '\f' || c == '\r' || c == ' '; }
bool isDelimiter(int c) { return c > 0 && std::strchr("()<>[]{}/%", c); }
bool isRegular(int c) { return c != kEnd && !isSpace(c) && !isDelimiter(c); }

int hexDigit(int c) {
  if (c >= '0' && c <= '9') return c - '0';
  const int letter = c | 0x20;
  return letter >= 'a' && letter <= 'f' ? letter - 'a' + 10 : -1;
}

class TokenReader {
 public:
  explicit TokenReader(_t_QSStmRec& stream) : stream_(stream) {}

  void read(PDStmToken& token) {
    int c = take();
    while (isSpace(c) || c == '%') {
      if (c == '%')
        while (c != '\n' && c != '\r' && c != kEnd) c = take();
      else
        c = take();
    }
    std::string text;
    token = {};
    if (c == kEnd) return;
    if (c == '(') {
      token.type = kTokenString;
      text = literalString();
    } else if (c == '<' && peek() != '<') {
      token.type = kTokenString;
      text = hexString();
    } else {
      token.type = kTokenWord;
      text = static_cast<char>(c);
      if (c == '/')
        readName(text);
      else if ((c == '<' || c == '>') && peek() == c)
        text += static_cast<char>(take());
      else if (!isDelimiter(c))
        while (isRegular(peek())) text += static_cast<char>(take());
      readNumber(text, token);
    }
    const std::size_t length = std::min(text.size(), sizeof token.text - 1);
    std::memcpy(token.text, text.data(), length);
    token.stringLength = static_cast<i32>(length);
  }

 private:
  // The stream keeps the byte that was looked at: it belongs to the next token.
  int peek() {
    if (stream_.ahead == kEnd) {
      char c;
      if (stream_.read(&c, 1) == 1) stream_.ahead = static_cast<u8>(c);
    }
    return stream_.ahead;
  }
  int take() {
    const int c = peek();
    stream_.ahead = kEnd;
    return c;
  }

  void readName(std::string& text) {
    while (isRegular(peek())) {
      const int c = take();
      const int high = c == '#' ? hexDigit(peek()) : -1;
      if (high < 0) {
        text += static_cast<char>(c);
        continue;
      }
      const int first = take(), low = hexDigit(peek());
      if (low < 0) {
        text += {'#', static_cast<char>(first)};
      } else {
        take();
        text += static_cast<char>(high << 4 | low);
      }
    }
  }

  std::string literalString() {
    std::string text;
    int depth = 1;
    for (int c = take(); c != kEnd; c = take()) {
      if (c == '\\') {
        appendEscaped(text);
        continue;
      }
      if (c == '(') ++depth;
      if (c == ')' && --depth == 0) break;
      text += static_cast<char>(c);
    }
    return text;
  }

  void appendEscaped(std::string& text) {
    constexpr std::string_view kLetters = "nrtbf", kMeanings = "\n\r\t\b\f";
    const int c = take();
    if (c == kEnd || c == '\n') return;
    if (c == '\r') {
      if (peek() == '\n') take();
      return;
    }
    const auto isOctal = [](int digit) { return digit >= '0' && digit <= '7'; };
    if (isOctal(c)) {
      int value = c - '0';
      for (int i = 0; i < 2 && isOctal(peek()); ++i) value = value * 8 + take() - '0';
      text += static_cast<char>(value);
      return;
    }
    const std::size_t letter = kLetters.find(static_cast<char>(c));
    text += letter == std::string_view::npos ? static_cast<char>(c) : kMeanings[letter];
  }

  std::string hexString() {
    std::string text;
    int high = -1;
    for (int c = take(); c != kEnd && c != '>'; c = take()) {
      const int digit = hexDigit(c);
      if (digit < 0) continue;
      if (high < 0) {
        high = digit;
      } else {
        text += static_cast<char>(high << 4 | digit);
        high = -1;
      }
    }
    if (high >= 0) text += static_cast<char>(high << 4);
    return text;
  }

  // Digits with a sign and a point make a number; a word that only begins so is none.
  static void readNumber(std::string_view text, PDStmToken& token) {
    if (text.find_first_not_of("+-.0123456789") != text.npos || text.find_first_of("0123456789") == text.npos)
      return;
    if (text.front() == '+') text.remove_prefix(1);
    const char* end = text.data() + text.size();
    i32 integer = 0;
    if (const auto [stop, error] = std::from_chars(text.data(), end, integer);
        stop == end && error == std::errc()) {
      token.type = kTokenInteger;
      token.value = integer;
      return;
    }
    double real = 0;
    const auto [stop, error] = std::from_chars(text.data(), end, real, std::chars_format::fixed);
    if (stop != end || error != std::errc()) return;
    token.type = kTokenReal;
    token.value = static_cast<i32>(std::clamp(std::round(real * 0x10000), -2147483648.0, 2147483647.0));
  }

  _t_QSStmRec& stream_;
};

void stmReadToken(_t_QSStmRec* stream, i32, i32, i32, PDStmToken* out) {
  if (!stream) throw HostError{kErrBadParameter, "stream"};
  TokenReader(*stream).read(*out);
}

const Provided provided{{hostPDModel_StmReadToken, stmReadToken}};

}  // namespace
}  // namespace host
