#include "host/cos/cross_reference_writer.h"

#include <array>

#include "host/api/error.h"
#include "host/cos/filters.h"

namespace host::cos {
namespace {

constexpr size_t kRowLength = 1 + 8 + 4;  // in a stream
constexpr i64 kLargestTablePlace = 9'999'999'999;
constexpr std::string_view kFreeEntry = "0000000000 65535 f \n";

void addTableEntry(std::string& lines, i64 place, u32 generation, char kind) {
  lines += "0000000000 00000   \n";
  char* digit = lines.data() + lines.size() - 10;
  for (; place > 0; place /= 10) *--digit = static_cast<char>('0' + place % 10);
  digit = lines.data() + lines.size() - 4;
  for (; generation > 0; generation /= 10) *--digit = static_cast<char>('0' + generation % 10);
  lines[lines.size() - 3] = kind;
}

// Each row holds its differences to the one before: LibreOffice reads no others, and they take less space.
std::string rows(const std::vector<Entry>& entries, i64 base) {
  constexpr char kDifferences = 2;
  std::string data;
  data.reserve(entries.size() * (kRowLength + 1));
  std::array<u8, kRowLength> previous{};
  for (const Entry& entry : entries) {
    const bool isCompressed = entry.kind == Entry::Kind::kCompressed;
    std::array<u8, kRowLength> row;
    u8* at = row.data();
    const auto field = [&](int width, u64 value) {
      for (int shift = (width - 1) * 8; shift >= 0; shift -= 8) *at++ = static_cast<u8>(value >> shift);
    };
    field(1, static_cast<u64>(entry.kind));
    field(8, static_cast<u64>(entry.isInUse() ? entry.place - (isCompressed ? 0 : base) : 0));
    field(4, isCompressed ? entry.index : entry.generation);
    data += kDifferences;
    for (size_t i = 0; i < kRowLength; ++i) data += static_cast<char>(row[i] - previous[i]);
    previous = row;
  }
  return data;
}

}  // namespace

std::string crossReferenceTable(const std::vector<Entry>& entries, i64 base) {
  std::vector<std::pair<u32, std::string>> parts{{0, std::string(kFreeEntry)}};
  u32 next = 1;
  for (const Entry& entry : entries) {
    if (entry.number != next) parts.emplace_back(next = entry.number, "");
    if (entry.place - base > kLargestTablePlace) throw HostError{kErrFailed, "file too large for a table"};
    addTableEntry(parts.back().second, entry.isInUse() ? entry.place - base : 0, entry.generation,
                  entry.isInUse() ? 'n' : 'f');
    ++next;
  }
  std::string table = "xref\n";
  for (const auto& [first, lines] : parts)
    table += std::to_string(first) + ' ' + std::to_string(lines.size() / kFreeEntry.size()) + '\n' + lines;
  return table;
}

CrossReferenceStream crossReferenceStream(const std::vector<Entry>& entries, i64 base) {
  const std::string data = deflate(rows(entries, base));
  std::string keys = "/Type/XRef/W[1 8 4]/Filter/FlateDecode/DecodeParms<</Columns " +
                     std::to_string(kRowLength) + "/Predictor 12>>/Length " + std::to_string(data.size()) +
                     "/Index[";
  for (size_t i = 0; i < entries.size();) {
    const size_t first = i;
    while (++i < entries.size() && entries[i].number == entries[i - 1].number + 1) continue;
    keys += std::to_string(entries[first].number) + ' ' + std::to_string(i - first) + ' ';
  }
  return {keys + ']', data};
}

}  // namespace host::cos
