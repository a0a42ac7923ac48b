// Looks through the text of an object for what it refers to, without making objects of it. That is many times
// as fast as the parser, and enough for objects that go from one file into another as they are.
#pragma once

#include <algorithm>
#include <array>
#include <charconv>
#include <string_view>
#include <utility>
#include <vector>

#include "host/api/types.h"

namespace host::cos {

struct Reference {
  u32 number = 0;
  u16 generation = 0;
};

// "12 0 obj", which stands before each object in a file.
class ObjectHead {
 public:
  ObjectHead(u32 number, u16 generation) {
    char* at = std::to_chars(text_.begin(), text_.end(), number).ptr;
    *at++ = ' ';
    at = std::to_chars(at, text_.end(), generation).ptr;
    size_ = static_cast<size_t>(std::ranges::copy(std::string_view(" obj"), at).out - text_.begin());
  }
  std::string_view text() const { return {text_.data(), size_}; }

 private:
  std::array<char, 24> text_;
  size_t size_;
};

class PlainObject {
 public:
  // The object that begins here. False when it goes on behind the text, or isn't written as it should be: the
  // parser knows what others make of it.
  bool read(std::string_view text, size_t at);

  std::string_view text() const { return text_.substr(begin_, at_ - begin_); }
  size_t end() const { return at_; }
  const std::vector<Reference>& references() const { return references_; }
  // The text behind a key of a dictionary, such as "/Length"; empty when there is none.
  std::string_view entry(std::string_view key) const;

 private:
  char peek(size_t ahead = 0) const { return at_ + ahead < text_.size() ? text_[at_ + ahead] : '\0'; }
  void skipSpace();
  i64 digits();
  bool value(int depth);
  bool number();
  bool word();
  bool literalString();
  bool hexString();
  bool array(int depth);
  bool dictionary(int depth);
  bool isNew(std::string_view key, size_t firstKey);

  std::string_view text_;
  size_t begin_ = 0, at_ = 0;
  std::vector<Reference> references_;
  std::vector<std::pair<std::string_view, std::string_view>> entries_;  // of the object itself
  std::vector<std::string_view> keys_;  // of the dictionaries around this place
};

}  // namespace host::cos
