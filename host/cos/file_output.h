// Writes a file from front to back, in large pieces.
#pragma once

#include <string>
#include <string_view>

#include "host/api/error.h"
#include "host/core/files.h"

namespace host::cos {

class FileOutput {
 public:
  // Raises 0x400A000C when the file would reach the limit.
  FileOutput(_t_QSFileRec& file, i64 start, i64 limit) : file_(file), written_(start), limit_(limit) {}

  i64 position() const { return written_ + static_cast<i64>(pending_.size()); }

  void write(std::string_view bytes) {
    if (static_cast<i64>(bytes.size()) >= limit_ - position())
      throw HostError{kErrTooLargeToSign, "file size"};
    if (bytes.size() >= kPiece) {  // large enough to go as it is
      flush();
      file_.writeAt(written_, bytes.data(), bytes.size());
      written_ += static_cast<i64>(bytes.size());
      return;
    }
    pending_ += bytes;
    if (pending_.size() >= kPiece) flush();
  }

  void flush() {
    file_.writeAt(written_, pending_.data(), pending_.size());
    written_ += static_cast<i64>(pending_.size());
    pending_.clear();
  }

 private:
  static constexpr size_t kPiece = 1 << 20;
  _t_QSFileRec& file_;
  std::string pending_;
  i64 written_;
  i64 limit_;
};

}  // namespace host::cos
