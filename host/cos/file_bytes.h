// The bytes of a document's file, read by position. Nothing is cached: others patch the file while it is
// open. When another file takes its place on disk, these are still the bytes of the old one, which objects
// that are not in the new one may need.
#pragma once

#include <string>

#include "host/api/types.h"

namespace host::cos {

class FileBytes {
 public:
  // Raises 0x400A0012 for anything but a readable file.
  explicit FileBytes(const char* path);
  ~FileBytes();
  FileBytes(const FileBytes&) = delete;
  FileBytes& operator=(const FileBytes&) = delete;

  i64 size() const;
  // Fewer than count only at the end. Raises 0x400A0006 when the disk fails.
  size_t read(i64 offset, char* to, size_t count) const;
  std::string read(i64 offset, size_t count) const;

 private:
  int descriptor_ = -1;
};

// The text of a file from a position on, longer when the reader asks for more.
class TextWindow {
 public:
  TextWindow(const FileBytes& file, i64 at, size_t size) : file_(file), at_(at), text_(file.read(at, size)) {}
  const std::string& text() const { return text_; }
  // False when the file has no more.
  bool grow() {
    const size_t size = text_.size();
    text_ = file_.read(at_, size * 8);
    return text_.size() > size;
  }

 private:
  const FileBytes& file_;
  i64 at_;
  std::string text_;
};

}  // namespace host::cos
