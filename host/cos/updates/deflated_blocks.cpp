#include "host/cos/updates/deflated_blocks.h"

#include <zlib.h>

#include <algorithm>
#include <array>
#include <new>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "host/core/work.h"
#include "host/cos/characters.h"

namespace host::cos {
namespace {

// Each block begins with a bit that marks the last one, and two for its type.
constexpr size_t kHeadBits = 3;
constexpr size_t kStoredLength = 4;  // bytes before the data of a stored block
enum BlockType : u8 { kStored, kFixedCodes, kOwnCodes };
constexpr size_t kFixedExcess = 9 - 7;  // as excessOfCodes

// Of blocks that zlib has inflated, so all that is taken must be there.
class Bits {
 public:
  Bits(std::string_view data, size_t place) : data_(data), place_(place) {}

  size_t take(size_t count) {
    size_t value = 0;
    for (size_t i = 0; i < count; ++i, ++place_)
      value |= static_cast<size_t>(static_cast<u8>(data_[place_ / 8]) >> place_ % 8 & 1) << i;
    return value;
  }

  // Takes a code and answers what it stands for, when each has a code of this length. Codes of one length
  // follow each other, and the longer ones follow them.
  template <class Lengths>
  size_t takeCode(const Lengths& lengths) {
    for (size_t length = 1, code = take(1), next = 0;; ++length, code = 2 * code + take(1), next *= 2)
      for (size_t each = 0; each < lengths.size(); ++each)
        if (lengths[each] == length && next++ == code) return each;
  }

 private:
  std::string_view data_;
  size_t place_;
};

// By how many bits the longest code of a block exceeds the one that ends it.
size_t excessOfCodes(Bits& bits) {
  constexpr size_t kEndOfBlock = 256;
  constexpr u8 kOrder[] = {16, 17, 18, 0, 8, 7, 9, 6, 10, 5, 11, 4, 12, 3, 13, 2, 14, 1, 15};
  size_t count = bits.take(5) + 257;
  count += bits.take(5) + 1;
  const size_t ofLengths = bits.take(4) + 4;
  std::array<size_t, std::size(kOrder)> codes{};
  for (size_t i = 0; i < ofLengths; ++i) codes[kOrder[i]] = bits.take(3);
  std::vector<size_t> lengths;
  while (lengths.size() < count) {
    const size_t length = bits.takeCode(codes);
    if (length < 16) lengths.push_back(length);
    if (length == 16) lengths.insert(lengths.end(), 3 + bits.take(2), size_t{lengths.back()});
    if (length == 17) lengths.insert(lengths.end(), 3 + bits.take(3), 0);
    if (length == 18) lengths.insert(lengths.end(), 11 + bits.take(7), 0);
  }
  return std::ranges::max(lengths) - lengths[kEndOfBlock];
}

// PDFium draws deflated data as they stand when they hold nothing. They may hide what follows then, by
// opening a text in their head, or leave a number to the next operator.
bool drawNothingAsTheyStand(const StreamData& data) {
  constexpr i64 kMostEncrypted = 64;
  constexpr size_t kHead = 2, kMost = 16;
  if (data.length() > kMostEncrypted) return false;
  // As the most widespread editor writes them. The zero belongs to an operator that no reader knows.
  static constexpr std::string_view kOfEditor("H\x89\x02\b0\0\0\0\0\1", 10);
  const std::string bytes = data.bytes();
  const auto isDelimiter = [](char byte) { return classOf(byte) == kDelimiter; };
  const auto isPrinted = [](char byte) { return byte > ' ' && byte <= '~'; };
  return bytes == kOfEditor ||
         (bytes.size() >= kHead && bytes.size() <= kMost && std::ranges::none_of(bytes, isDelimiter) &&
          std::none_of(bytes.begin() + kHead, bytes.end(), isPrinted));
}

size_t bytesFor(size_t bits) { return (bits + 7) / 8; }

class Inflation {
 public:
  explicit Inflation(std::shared_ptr<const StreamData> data) : data_(std::move(data)) {
    if (inflateInit(&stream_) != Z_OK) throw std::bad_alloc();
  }
  ~Inflation() { inflateEnd(&stream_); }
  Inflation(const Inflation&) = delete;

  // The head at first, then a block each time. False when none is left, or it is damaged.
  bool pass() {
    constexpr int kIsInLast = 64, kIsBetweenBlocks = 128;
    begin_ = end();
    do {
      if (stream_.avail_in == 0) readOn();
      stream_.next_out = out_.data();
      stream_.avail_out = static_cast<uInt>(out_.size());
      result_ = inflate(&stream_, Z_BLOCK);
      work.spend(static_cast<i64>(out_.size() - stream_.avail_out));
    } while (result_ == Z_OK && !(stream_.data_type & kIsBetweenBlocks));
    if (result_ != Z_OK) return false;
    wasLast_ = stream_.data_type & kIsInLast;
    return true;
  }

  // Whether the data end with the checksum. Nothing but ends of lines may follow: MuPDF may draw it.
  bool isWhole() {
    if (result_ != Z_STREAM_END) return false;
    std::string rest(reinterpret_cast<const char*>(stream_.next_in), stream_.avail_in);
    while (rest.find_first_not_of("\r\n") == rest.npos)
      if ((rest = data_.next()).empty()) return true;
    return false;
  }
  // Whether they end with the block that was passed last, which may be marked as the last one.
  bool endsBehindBlock() const { return bytesFor(end()) == bytesFor(begin_); }
  bool wasLast() const { return wasLast_; }
  bool holdsNothing() const { return stream_.total_out == 0; }
  // Whether this can't be taken for more of them.
  bool failsAt(std::string behind) {
    stream_.next_in = reinterpret_cast<Bytef*>(behind.data());
    stream_.avail_in = static_cast<uInt>(behind.size());
    do {
      stream_.next_out = out_.data();
      stream_.avail_out = static_cast<uInt>(out_.size());
      result_ = inflate(&stream_, Z_NO_FLUSH);
    } while (result_ == Z_OK);
    return result_ == Z_DATA_ERROR;
  }

  // Of what was passed last; the places count bits.
  size_t begin() const { return begin_; }
  size_t end() const {
    constexpr int kUnusedBits = 7;
    return 8 * stream_.total_in - static_cast<size_t>(stream_.data_type & kUnusedBits);
  }
  Bits bits() const { return {bytes_, begin_ - 8 * dropped_}; }

 private:
  void readOn() {
    bytes_.erase(0, begin_ / 8 - dropped_);
    dropped_ = begin_ / 8;
    const size_t kept = bytes_.size();
    bytes_ += data_.next();
    stream_.next_in = reinterpret_cast<Bytef*>(bytes_.data()) + kept;
    stream_.avail_in = static_cast<uInt>(bytes_.size() - kept);
  }

  StreamDataReader data_;
  std::string bytes_;  // from the last block on
  size_t dropped_ = 0, begin_ = 0;
  z_stream stream_ = {};
  int result_ = Z_OK;
  bool wasLast_ = false;
  std::array<Bytef, 1 << 16> out_;
};

}  // namespace

// poppler and older versions of pdf.js have as many bits at hand as the longest code needs before they take
// any code, and forget them at a stored block. With a whole byte of it among them they read on at the wrong
// place. What zlib packs never comes to that.
Blocks judgeBlocks(std::shared_ptr<const StreamData> data) {
  if (data->length() == 0) return Blocks::kProper;
  Inflation inflation(data);
  inflation.pass();
  size_t bytesAtHand = 0;
  bool isFlush = false;  // a stored block without data
  while (inflation.pass()) {
    Bits bits = inflation.bits();
    const size_t type = bits.take(kHeadBits) >> 1, behindHead = bytesFor(inflation.begin() + kHeadBits);
    if (type == kStored && bytesAtHand > behindHead) return Blocks::kOdd;
    isFlush = type == kStored && inflation.end() == 8 * (behindHead + kStoredLength);
    const size_t excess = type == kOwnCodes ? excessOfCodes(bits) : type == kFixedCodes ? kFixedExcess : 0;
    bytesAtHand = std::max(bytesAtHand, bytesFor(inflation.end() + excess));
  }
  if (inflation.holdsNothing() && !drawNothingAsTheyStand(*data)) return Blocks::kOdd;
  if (inflation.isWhole()) return Blocks::kProper;
  // Some programs leave out the checksum, and some end with a flush in place of a last block. Behind any
  // other block pdf.js gives up the whole stream.
  if (!inflation.endsBehindBlock()) return Blocks::kOdd;
  return inflation.wasLast() ? Blocks::kProper : isFlush ? Blocks::kUnended : Blocks::kOdd;
}

bool failsBehind(std::shared_ptr<const StreamData> data, std::string text) {
  Inflation inflation(std::move(data));
  while (inflation.pass()) continue;
  return inflation.failsAt(std::move(text));
}

}  // namespace host::cos
