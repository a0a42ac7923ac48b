// Reads what pages and appearances draw, token by token, as far as all readers agree on it. The host's own
// readers forgive what others forgive differently, and don't say where a token stands.
#pragma once

#include <string>
#include <string_view>
#include <unordered_map>

namespace modanalysis {

// The most that PDF allows. Readers differ in what they make of longer ones.
inline constexpr size_t kLongestName = 127;
// White space and delimiters.
inline constexpr std::string_view kEndsOfWord{"\0\t\n\f\r ()<>[]{}/%", 16};
inline constexpr std::string_view kWhiteSpace = kEndsOfWord.substr(0, 6);

// Of a name as it is written behind its slash.
std::string unescaped(std::string_view written);
// How often each name stands in this content, also in strings, comments and images: no trick of syntax hides
// one.
std::unordered_map<std::string, size_t> countNames(std::string_view content);
// The bytes of a string, as it is written between its brackets.
std::string bytesOf(std::string_view written);

struct ContentToken {
  enum Kind {
    kEnd,
    kOperator,
    kName,
    kOperand,  // any other that is one token
    kOpening,  // of an array or dictionary
    kClosing,
    kComment,
    kImage,    // from BI to EI
    kUnclear,  // all the rest of the content
  };
  Kind kind = kEnd;
  std::string_view text;
};

class ContentTokens {
 public:
  explicit ContentTokens(std::string_view content) : m_rest(content) {}
  ContentToken next();

 private:
  ContentToken nextOutsideImages();
  ContentToken takeWord();
  ContentToken takeName();
  ContentToken takeString();
  bool skipImage();
  ContentToken take(ContentToken::Kind kind, size_t length);
  ContentToken giveUp() { return take(ContentToken::kUnclear, m_rest.size()); }

  std::string_view m_rest;
};

}  // namespace modanalysis
