#include "plugin/modanalysis/looks/image_sizes.h"

#include <algorithm>
#include <array>
#include <string_view>

namespace modanalysis {
namespace {

// Reads big-endian numbers; behind the end all are 0.
class Reader {
 public:
  explicit Reader(const CQSStm& data) : m_data(data) {}

  bool isAtEnd() { return !has(1); }
  // Without moving on.
  size_t numberAt(size_t offset, size_t bytes) {
    has(offset + bytes);
    size_t number = 0;
    for (size_t i = offset; i < offset + bytes; ++i)
      number = number << 8 | (i < m_rest.size() ? static_cast<unsigned char>(m_rest[i]) : 0);
    return number;
  }
  size_t number(size_t bytes) {
    const size_t number = numberAt(0, bytes);
    skip(bytes);
    return number;
  }
  void skip(size_t bytes) {
    while (bytes > m_rest.size()) {
      bytes -= m_rest.size();
      m_rest = {};
      if (isAtEnd()) return;
    }
    m_rest.remove_prefix(bytes);
  }
  // Of an area whose sides stand there, each in so many bytes.
  double areaAt(size_t offset, size_t bytes) {
    return static_cast<double>(numberAt(offset, bytes)) *
           static_cast<double>(numberAt(offset + bytes, bytes));
  }

 private:
  // Reads on until so many are there.
  bool has(size_t bytes) {
    if (m_rest.size() >= bytes) return true;
    std::ranges::copy(m_rest, m_piece.begin());
    size_t count = m_rest.size();
    while (count < bytes) {
      const i32 read = m_data.read(m_piece.data() + count, 1, static_cast<i32>(m_piece.size() - count));
      if (read <= 0) break;
      count += static_cast<size_t>(read);
    }
    m_rest = {m_piece.data(), count};
    return count >= bytes;
  }

  const CQSStm& m_data;
  std::array<char, 1 << 14> m_piece;
  std::string_view m_rest;  // of that
};

}  // namespace

double pixelsInJpeg(const CQSStm& data) {
  constexpr size_t kMark = 0xFF, kFirstFrame = 0xC0, kLastFrame = 0xCF, kNoFrames[] = {0xC4, 0xC8, 0xCC};
  constexpr size_t kFirstBare = 0xD0, kLastBare = 0xD9;
  double most = 0;
  for (Reader reader(data); !reader.isAtEnd();) {
    if (reader.number(1) != kMark) continue;
    const size_t mark = reader.numberAt(0, 1);
    if (mark == 0 || mark == kMark || (mark >= kFirstBare && mark <= kLastBare)) continue;
    reader.skip(1);
    const bool isFrame = mark >= kFirstFrame && mark <= kLastFrame && !std::ranges::count(kNoFrames, mark);
    if (isFrame) most = std::max(most, reader.areaAt(3, 2));
    reader.skip(reader.numberAt(0, 2));
  }
  return most;
}

double pixelsInJbig2(const CQSStm& data) {
  constexpr size_t kFirstRegion = 4, kPatterns = 16, kPage = 48, kUnknown = 0xFFFFFFFF;
  double most = 0;
  for (Reader reader(data); !reader.isAtEnd();) {
    const size_t number = reader.number(4), flags = reader.number(1);
    size_t others = reader.numberAt(0, 1) >> 5;
    if (others < 7) {
      reader.skip(1);
    } else {
      others = reader.number(4) & 0x1FFFFFFF;
      reader.skip((others + 8) / 8);
    }
    reader.skip(others * (number <= 256 ? 1 : number <= 65536 ? 2 : 4));
    reader.skip(flags & 0x40 ? 4 : 1);
    const size_t length = reader.number(4), type = flags & 0x3F;
    const bool hasSides = type >= kFirstRegion && type <= kPage && type != kPatterns;
    if (hasSides && reader.numberAt(4, 4) != kUnknown) most = std::max(most, reader.areaAt(0, 4));
    reader.skip(length);
  }
  return most;
}

}  // namespace modanalysis
