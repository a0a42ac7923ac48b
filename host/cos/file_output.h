// Writes a file from front to back, in large pieces.
#pragma once

#include <string>
#include <string_view>

#include "host/api/error.h"
#include "host/core/files.h"

namespace host::cos {

class FileOutput {
 public:
  // Raises kErrTooLargeToSign when the file would reach the limit. Eager: for a file that is flushed in the
  // end.
  FileOutput(_t_QSFileRec& file, i64 start, i64 limit, bool isEager = false)
      : file_(file), written_(start), limit_(limit), isEager_(isEager) {}

  i64 position() const { return written_ + static_cast<i64>(pending_.size()); }

  void write(std::string_view bytes) {
    if (static_cast<i64>(bytes.size()) >= limit_ - position())
      throw HostError{kErrTooLargeToSign, "file size"};
    if (bytes.size() >= kPiece) {  // large enough to go as it is
      flush();
      writeOut(bytes);
      return;
    }
    pending_ += bytes;
    if (pending_.size() >= kPiece) flush();
  }

  void flush() {
    writeOut(pending_);
    pending_.clear();
  }

 private:
  void writeOut(std::string_view bytes) {
    file_.writeAt(written_, bytes.data(), bytes.size());
    if (isEager_) file_.beginFlush(written_, bytes.size());
    written_ += static_cast<i64>(bytes.size());
  }

  static constexpr size_t kPiece = 1 << 20;
  _t_QSFileRec& file_;
  std::string pending_;
  i64 written_;
  i64 limit_;
  bool isEager_;
};

}  // namespace host::cos
