// Looks through the text of an object for what it refers to, without making objects of it. That is many times
// as fast as the parser, and enough for objects that go from one file into another as they are.
#pragma once

#include <algorithm>
#include <array>
#include <charconv>
#include <string_view>
#include <utility>
#include <vector>

#include "host/cos/objects.h"

namespace host::cos {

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

  std::string_view text() const { return {begin_, behind_}; }
  // Where in the text it ends.
  size_t end() const { return static_cast<size_t>(behind_ - start_); }
  const std::vector<Reference>& references() const { return references_; }
  // Only signatures say which bytes they cover, so one may be here, however deep.
  bool hasByteRange() const { return hasByteRange_; }
  // The text behind a key of a dictionary, such as "/Length"; empty when there is none.
  std::string_view entry(std::string_view key) const;

 private:
  // These take the place where something begins and answer where it ends, null when it isn't written as
  // usual.
  const char* value(const char* at, int depth);
  const char* numberOrReference(const char* at);
  const char* name(const char* at) const;
  const char* word(const char* at) const;
  const char* literalString(const char* at) const;
  const char* hexString(const char* at) const;
  const char* array(const char* at, int depth);
  const char* dictionary(const char* at, int depth);
  const char* behindSpace(const char* at) const;
  const char* behindRegular(const char* at) const;
  char peek(const char* at) const { return at < limit_ ? *at : '\0'; }
  bool isNew(std::string_view key, size_t firstKey);

  const char *start_ = nullptr, *limit_ = nullptr;  // of all the text
  const char *begin_ = nullptr, *behind_ = nullptr;
  std::vector<Reference> references_;
  bool hasByteRange_ = false;
  std::vector<std::pair<std::string_view, std::string_view>> entries_;  // of the object itself
  std::vector<std::string_view> keys_;  // of the dictionaries around this place
};

}  // namespace host::cos
