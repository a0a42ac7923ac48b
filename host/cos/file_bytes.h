// The bytes of a document's file, read by position. Nothing is cached: others patch the file while it is
// open. When another file takes its place on disk, these are still the bytes of the old one, which objects
// that are not in the new one may need.
#pragma once

#include <algorithm>
#include <string>
#include <string_view>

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

// Reads small pieces of a file that are mostly near each other. Only for a time in which nobody writes it.
class NearbyBytes {
 public:
  explicit NearbyBytes(const FileBytes& file) : file_(file) {}
  // At least count bytes from a position on, fewer only at the end. They stay until the next call.
  std::string_view at(i64 offset, size_t count) {
    const i64 end = start_ + static_cast<i64>(bytes_.size());
    if (offset < start_ || offset > end || static_cast<i64>(count) > end - offset) {
      constexpr i64 kBefore = 1 << 14;
      constexpr size_t kBehind = 1 << 15;
      start_ = std::max<i64>(0, offset - kBefore);
      bytes_.resize(static_cast<size_t>(offset - start_) + std::max(count, kBehind));
      bytes_.resize(file_.read(start_, bytes_.data(), bytes_.size()));
    }
    return std::string_view(bytes_).substr(std::min(bytes_.size(), static_cast<size_t>(offset - start_)));
  }

 private:
  const FileBytes& file_;
  i64 start_ = 0;
  std::string bytes_;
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
