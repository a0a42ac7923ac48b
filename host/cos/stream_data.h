// The encoded data of a stream: bytes in memory, or a span of a file that is read and decrypted when asked.
#pragma once

#include <memory>
#include <string>

#include "host/cos/cipher.h"
#include "host/cos/file_bytes.h"

namespace host::cos {

class StreamData {
 public:
  explicit StreamData(std::string bytes)
      : bytes_(std::move(bytes)), length_(static_cast<i64>(bytes_.size())) {}
  StreamData(std::shared_ptr<const FileBytes> file, i64 offset, i64 storedLength, Cipher cipher);

  // After decryption.
  i64 length() const { return length_; }
  std::string bytes() const;
  // Of what stands in a file: whether its cipher ends it as it should.
  bool isPadded() const;

  // The span as it stands in the file, when there is one and it is encrypted so.
  struct Span {
    const FileBytes* file;
    i64 offset, length;
  };
  const Span* stored(const Cipher& cipher) const {
    return span_.file && cipher == cipher_ ? &span_ : nullptr;
  }

 private:
  friend class StreamDataReader;
  std::string bytes_;
  std::shared_ptr<const FileBytes> file_;
  Span span_ = {};
  Cipher cipher_;
  i64 length_ = 0;
};

// Reads the data in order, in memory that doesn't grow with it.
class StreamDataReader {
 public:
  explicit StreamDataReader(std::shared_ptr<const StreamData> data);
  // The next piece; empty at the end.
  std::string next();

 private:
  std::shared_ptr<const StreamData> data_;
  CipherRun decryption_;
  i64 done_ = 0;
};

}  // namespace host::cos
