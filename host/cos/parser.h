// PDF syntax in memory: tokens, and objects made of them. Broken text gives null values, never an error.
#pragma once

#include <algorithm>
#include <optional>
#include <string_view>

#include "host/cos/objects.h"

namespace host::cos {

// Deeper nesting is no document but an attack on the stack.
inline constexpr int kDeepestNesting = 500;

class Scanner {
 public:
  explicit Scanner(std::string_view text, size_t at = 0) : text_(text), at_(at) {}

  size_t position() const { return at_; }
  void setPosition(size_t at) {
    hasLookedAtEnd_ |= atEnd();
    at_ = at;
  }
  bool atEnd() const { return at_ >= text_.size(); }
  // Also when it went back from there: a longer text might have read otherwise.
  bool hasMetEnd() const { return hasLookedAtEnd_ || atEnd(); }
  std::string_view rest() const { return text_.substr(at_); }
  char peek(size_t ahead = 0) const { return at_ + ahead < text_.size() ? text_[at_ + ahead] : '\0'; }
  void skip(size_t count = 1) { at_ = std::min(text_.size(), at_ + count); }
  void skipAll() { at_ = text_.size(); }

  // White space and comments.
  void skipSpace();
  // A run of characters that are neither white space nor delimiters, behind white space.
  std::string_view word();
  // Takes the word that comes next when it is this one.
  bool take(std::string_view word);
  // Takes the next word when it is a number without sign.
  std::optional<i64> integer();
  // Takes "stream" with the end of its line when it comes next, and answers where the data begin.
  std::optional<size_t> streamStart();

  std::string name();           // behind the slash
  std::string literalString();  // behind the parenthesis
  std::string hexString();      // behind the bracket

 private:
  std::string_view text_;
  size_t at_ = 0;
  bool hasLookedAtEnd_ = false;
};

// Where the parser is done with the object that begins here; npos when the text ends first.
size_t endOfObject(std::string_view text, size_t at);

class Parser : public Scanner {
 public:
  Parser(std::string_view text, ObjectStore& store, size_t at = 0) : Scanner(text, at), store_(store) {}

  // Reads the next object as the value of this slot. Its direct members get slots of their own.
  void object(Slot into);

 private:
  Slot member(Slot holder);
  std::optional<Slot> reference();
  void number(Slot into);
  void dictionary(Slot into);
  void array(Slot into);

  ObjectStore& store_;
  int depth_ = 0;
};

}  // namespace host::cos
