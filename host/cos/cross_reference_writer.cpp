#include "host/cos/cross_reference_writer.h"

#include <array>

#include "host/api/error.h"
#include "host/cos/filters.h"

namespace host::cos {
namespace {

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

// Of a stream: the type of an object, its place, and its index or generation.
using Row = std::array<u64, 3>;
using Widths = std::array<size_t, 3>;

Row rowOf(const Entry& entry, i64 base) {
  const bool isCompressed = entry.kind == Entry::Kind::kCompressed;
  return {static_cast<u64>(entry.kind),
          static_cast<u64>(entry.isInUse() ? entry.place - (isCompressed ? 0 : base) : 0),
          isCompressed ? entry.index : entry.generation};
}

// What all readers take: PoDoFo knows no place of more than four bytes. So wider ones are only for files that
// have no other way.
Widths widthsFor(const std::vector<Row>& rows) {
  Widths widths{1, 4, 2};
  for (const Row& row : rows) {
    if (row[1] > UINT32_MAX) widths[1] = 8;
    if (row[2] > UINT16_MAX) widths[2] = 4;
  }
  return widths;
}

// Each row holds its differences to the one before: LibreOffice reads no others, and they take less space.
std::string differences(const std::vector<Row>& rows, const Widths& widths) {
  constexpr char kDifferences = 2;
  std::string data;
  Row previous{};
  for (const Row& row : rows) {
    data += kDifferences;
    for (size_t field = 0; field < row.size(); ++field)
      for (size_t shift = 8 * widths[field]; shift > 0;) {
        shift -= 8;
        data += static_cast<char>((row[field] >> shift) - (previous[field] >> shift));
      }
    previous = row;
  }
  return data;
}

}  // namespace

std::string crossReferenceTable(const std::vector<Entry>& entries, i64 base) {
  std::vector<std::pair<u32, std::string>> parts{{0, std::string(kFreeEntry)}};
  u32 next = 1;
  for (const Entry& entry : entries) {
    if (entry.kind == Entry::Kind::kCompressed) continue;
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
  std::vector<Row> rows;
  for (const Entry& entry : entries) rows.push_back(rowOf(entry, base));
  const Widths widths = widthsFor(rows);
  const std::string data = deflate(differences(rows, widths));
  const auto [type, place, index] = widths;
  std::string keys = "/Type/XRef/W[" + std::to_string(type) + ' ' + std::to_string(place) + ' ' +
                     std::to_string(index) + "]/Filter/FlateDecode/DecodeParms<</Columns " +
                     std::to_string(type + place + index) + "/Predictor 12>>/Length " +
                     std::to_string(data.size()) + "/Index[";
  for (size_t i = 0; i < entries.size();) {
    const size_t first = i;
    while (++i < entries.size() && entries[i].number == entries[i - 1].number + 1) continue;
    keys += std::to_string(entries[first].number) + ' ' + std::to_string(i - first) + ' ';
  }
  return {keys + ']', data};
}

}  // namespace host::cos
