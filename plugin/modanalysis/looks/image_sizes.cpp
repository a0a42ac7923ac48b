#include "plugin/modanalysis/looks/image_sizes.h"

#include <algorithm>

namespace modanalysis {
namespace {

// Reads big-endian numbers; behind the end all are 0.
class Reader {
 public:
  explicit Reader(std::string_view data) : m_rest(data) {}

  bool isAtEnd() const { return m_rest.empty(); }
  size_t number(size_t bytes) {
    size_t number = 0;
    for (size_t i = 0; i < bytes; ++i)
      number = number << 8 | (i < m_rest.size() ? static_cast<unsigned char>(m_rest[i]) : 0);
    skip(bytes);
    return number;
  }
  void skip(size_t bytes) { m_rest.remove_prefix(std::min(bytes, m_rest.size())); }

 private:
  std::string_view m_rest;
};

double areaAt(Reader reader, size_t bytes) {
  const size_t side = reader.number(bytes);
  return static_cast<double>(side) * static_cast<double>(reader.number(bytes));
}

}  // namespace

double pixelsInJpeg(std::string_view data) {
  constexpr size_t kMark = 0xFF, kFirstFrame = 0xC0, kLastFrame = 0xCF, kNoFrames[] = {0xC4, 0xC8, 0xCC};
  constexpr size_t kFirstBare = 0xD0, kLastBare = 0xD9;
  double most = 0;
  for (Reader reader(data); !reader.isAtEnd();) {
    if (reader.number(1) != kMark) continue;
    const size_t mark = Reader(reader).number(1);
    if (mark == 0 || mark == kMark || (mark >= kFirstBare && mark <= kLastBare)) continue;
    reader.skip(1);
    Reader segment = reader;
    reader.skip(segment.number(2));
    segment.skip(1);
    const bool isFrame = mark >= kFirstFrame && mark <= kLastFrame && !std::ranges::count(kNoFrames, mark);
    if (isFrame) most = std::max(most, areaAt(segment, 2));
  }
  return most;
}

double pixelsInJbig2(std::string_view data) {
  constexpr size_t kFirstRegion = 4, kPatterns = 16, kPage = 48, kUnknown = 0xFFFFFFFF;
  double most = 0;
  for (Reader reader(data); !reader.isAtEnd();) {
    const size_t number = reader.number(4), flags = reader.number(1);
    size_t others = Reader(reader).number(1) >> 5;
    if (others < 7) {
      reader.skip(1);
    } else {
      others = reader.number(4) & 0x1FFFFFFF;
      reader.skip((others + 8) / 8);
    }
    reader.skip(others * (number <= 256 ? 1 : number <= 65536 ? 2 : 4));
    reader.skip(flags & 0x40 ? 4 : 1);
    const size_t length = reader.number(4), type = flags & 0x3F;
    Reader sides = reader;
    const size_t width = sides.number(4), height = sides.number(4);
    if (type >= kFirstRegion && type <= kPage && type != kPatterns && height != kUnknown)
      most = std::max(most, static_cast<double>(width) * static_cast<double>(height));
    reader.skip(length);
  }
  return most;
}

}  // namespace modanalysis
