// PDF syntax in memory: tokens, and objects made of them. Broken text gives null values, never an error.
#pragma once

#include <algorithm>
#include <optional>
#include <string_view>

#include "host/cos/objects.h"

namespace host::cos {

// Deeper nesting is no document but an attack on the stack.
inline constexpr int kDeepestNesting = 500;

// What all readers can take, though we read more.
inline constexpr size_t kLongestNumber = 32, kLongestName = 127;
inline constexpr int kDeepestUsualNesting = 32;
// Before poppler reads more of a string, it looks whether it is still in the same object.
inline constexpr size_t kLongestSafeText = 128;

// What was forgiven on the way. Other readers forgive it too, each in a way of its own.
enum Slip : u16 {
  kStrayToken = 1 << 0,  // also a malformed one, and a missing value
  kMissingBracket = 1 << 1,
  kBadEscape = 1 << 2,    // in a name
  kRepeatedKey = 1 << 3,  // with another value; only noted together with references
  kComment = 1 << 4,
  kOddSpace = 1 << 5,      // a zero byte, or what only some readers take for a space
  kBeyondLimits = 1 << 6,  // those above, and 32 bits for an integer
  kLongText = 1 << 7,      // literal, beyond the length above, as the first value of a dictionary
  kGap = 1 << 8,           // white space before the first object of an object stream
  kNullValue = 1 << 9,     // of a key, which pdf.js takes for an entry; only noted with references
  kOddIndex = 1 << 10,     // of an object stream, with far more objects or white space than usual
};
using Slips = unsigned;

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
  Slips slips() const { return slips_; }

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

 protected:
  void note(Slip slip, bool isSo = true) { slips_ |= isSo ? slip : 0; }

 private:
  std::string_view text_;
  size_t at_ = 0;
  bool hasLookedAtEnd_ = false;
  Slips slips_ = 0;
};

// Where the parser is done with the object that begins here; npos when the text ends first.
size_t endOfObject(std::string_view text, size_t at);

class Parser : public Scanner {
 public:
  Parser(std::string_view text, ObjectStore& store, size_t at = 0) : Scanner(text, at), store_(store) {}

  // Reads the next object as the value of this slot. Its direct members get slots of their own.
  void object(Slot into);
  // From now on it adds each reference that it meets to these, also those that lead nowhere, and keeps the
  // keys whose value is null.
  void noteReferences(std::vector<Reference>& references) { references_ = &references; }

 private:
  Slot member(Slot holder);
  std::optional<Slot> reference();
  void number(Slot into);
  bool takeNoFont();
  void dictionary(Slot into);
  void settleEntries(Dict& dict);
  bool mayRepeat(NameId key, Slot value, Slot other, bool hasRange);
  void array(Slot into);

  ObjectStore& store_;
  std::vector<Reference>* references_ = nullptr;
  int depth_ = 0;
};

}  // namespace host::cos
