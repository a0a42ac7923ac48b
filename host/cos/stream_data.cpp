/*
 * Works out how long encrypted data will be without decrypting all of it, and hands the data out
 * whole or in pieces. Data in memory has no file_ and passes as it is; data in a file is read anew
 * at each call and decrypted on the way.
 */
#include "host/cos/stream_data.h"

#include <algorithm>

#include "host/core/work.h"

namespace host::cos {
namespace {

constexpr i64 kPiece = 1 << 16;
constexpr i64 kBlock = 16;

}  // namespace

StreamData::StreamData(std::shared_ptr<const FileBytes> file, i64 offset, i64 storedLength, Cipher cipher)
    : file_(std::move(file)),
      span_{file_.get(), offset, storedLength},
      cipher_(std::move(cipher)),
      length_(storedLength) {
  if (cipher_.method != Cipher::Method::kAes) return;
  // The last block, decrypted with the one before it, tells how much of it is padding.
  const i64 blocks = storedLength / kBlock;
  if (blocks < 2) {
    length_ = 0;
    return;
  }
  // The first of these two blocks only serves to decrypt the second. With 48 bytes stored, 5 of
  // them padding, 16 + 11 gives a length of 27.
  const std::string end = file_->read(offset + (blocks - 2) * kBlock, 2 * kBlock);
  length_ = (blocks - 2) * kBlock + static_cast<i64>(cipher_.decrypt(end).size());
}

std::string StreamData::bytes() const {
  work.spend(length_);
  if (!file_) return bytes_;
  return cipher_.decrypt(file_->read(span_.offset, static_cast<size_t>(span_.length)));
}

bool StreamData::isPadded() const {
  const i64 end = std::max<i64>(0, span_.length / kBlock - 2) * kBlock;
  return cipher_.isPadded(file_->read(span_.offset + end, static_cast<size_t>(span_.length - end)));
}

StreamDataReader::StreamDataReader(std::shared_ptr<const StreamData> data)
    : data_(std::move(data)), decryption_(data_->cipher_, CipherRun::kDecrypt) {
  work.spend(data_->length());
}

std::string StreamDataReader::next() {
  if (!data_->file_) {
    const std::string piece = data_->bytes_.substr(static_cast<size_t>(done_), kPiece);
    done_ += static_cast<i64>(piece.size());
    return piece;
  }
  std::string piece;
  // An empty piece means the end to the caller, so this goes on while the cipher gives nothing
  // back yet.
  while (piece.empty() && done_ < data_->span_.length) {
    const i64 count = std::min(kPiece, data_->span_.length - done_);
    const std::string stored = data_->file_->read(data_->span_.offset + done_, static_cast<size_t>(count));
    done_ += count;
    piece = decryption_.process(stored, done_ >= data_->span_.length);
  }
  return piece;
}

}  // namespace host::cos
