// The bytes of a document's file, read by position. Nothing is cached: others patch the file while it is
// open. When another file takes its place on disk, these are still the bytes of the old one, which objects
// that are not in the new one may need.
#pragma once

#include <algorithm>
#include <array>
#include <string>
#include <string_view>

#include "host/api/types.h"

namespace host::cos {

class FileBytes {
 public:
  // Raises kErrCannotOpen for anything but a readable file.
  explicit FileBytes(const char* path);
  // The same file as if it ended there.
  FileBytes(const FileBytes& whole, i64 end);
  ~FileBytes();
  FileBytes(const FileBytes&) = delete;
  FileBytes& operator=(const FileBytes&) = delete;

  i64 size() const;
  // Fewer than count only at the end. Raises kErrFileIO when the disk fails.
  size_t read(i64 offset, char* to, size_t count) const;
  std::string read(i64 offset, size_t count) const;

 private:
  int descriptor_ = -1;
  i64 end_ = INT64_MAX;
};

// Reads small pieces of a file that are mostly near some others. Only for a time in which nobody writes it.
class NearbyBytes {
 public:
  explicit NearbyBytes(const FileBytes& file) : file_(file) {}
  // At least count bytes from a position on, fewer only at the end. They stay until the next call.
  std::string_view at(i64 offset, size_t count) {
    if (offset < 0) return {};
    const i64 block = offset / kBlock;
    const size_t skipped = static_cast<size_t>(offset % kBlock);
    Piece& piece = pieces_[static_cast<size_t>(block) % kPieces];
    if (piece.block != block || piece.wanted < skipped + count) {
      piece.block = block;
      piece.wanted = std::max(size_t{kBlock} + kUsual, skipped + count);
      piece.bytes.resize(piece.wanted);
      piece.bytes.resize(file_.read(block * kBlock, piece.bytes.data(), piece.bytes.size()));
    }
    return std::string_view(piece.bytes).substr(std::min(piece.bytes.size(), skipped));
  }

 private:
  static constexpr i64 kBlock = 1 << 16;
  static constexpr size_t kUsual = 1 << 12;  // bytes behind a block, for what begins near its end
  static constexpr size_t kPieces = 64;
  struct Piece {
    i64 block = -1;
    size_t wanted = 0;  // the file may have had less
    std::string bytes;
  };

  const FileBytes& file_;
  std::array<Piece, kPieces> pieces_;
};

}  // namespace host::cos
