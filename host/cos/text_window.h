// The text of a file from a position on, which grows as far as its reader needs. Nothing is decided on a
// token that touches the window's end: it may go on behind it.
#pragma once

#include "host/core/work.h"
#include "host/cos/file_bytes.h"
#include "host/cos/parser.h"

namespace host::cos {

class TextWindow {
 public:
  // It stops growing once it has the largest size.
  TextWindow(const FileBytes& file, i64 at, size_t size, size_t largest = SIZE_MAX)
      : file_(file), at_(at), largest_(largest), text_(file.read(at, size)) {}
  const std::string& text() const { return text_; }

  // False when the file has no more.
  bool grow() {
    const size_t size = text_.size();
    if (size >= largest_) return false;
    text_ = file_.read(at_, size * 8);
    work.spend(kTakenApart * std::ssize(text_));
    return text_.size() > size;
  }

  // What procedure(Scanner&) answers for the text from there on. It begins anew whenever it has met the end.
  template <class Procedure>
  auto scan(size_t from, Procedure procedure) {
    while (true) {
      Scanner scanner(text_, from);
      const auto answer = procedure(scanner);
      if (!scanner.hasMetEnd() || !grow()) return answer;
    }
  }

  // Where the object that begins here ends; npos when the file ends first.
  size_t endOfObject(size_t from) {
    size_t end = cos::endOfObject(text_, from);
    while (end == text_.npos && grow()) end = cos::endOfObject(text_, from);
    return end;
  }

 private:
  // Of a byte, which is read, copied and parsed anew.
  static constexpr i64 kTakenApart = 4;

  const FileBytes& file_;
  i64 at_;
  size_t largest_;
  std::string text_;
};

}  // namespace host::cos
