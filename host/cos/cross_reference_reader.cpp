#include "host/cos/cross_reference_reader.h"

#include <algorithm>
#include <functional>
#include <numeric>
#include <span>
#include <unordered_set>

#include "host/core/work.h"
#include "host/cos/characters.h"
#include "host/cos/filters.h"
#include "host/cos/text_window.h"

namespace host::cos {
namespace {

constexpr std::string_view kStart = "startxref";
constexpr std::string_view kMark = "%%EOF";
// How far behind a section its end-of-file mark may stand.
constexpr size_t kMarkDistance = 1024;
constexpr size_t kEntryLength = 20;

i64 position(ObjectStore& store, Slot dict, std::string_view key) {
  const Object& value = store[store.value(dict, key)];
  if (const i32* integer = value.as<i32>()) return *integer;
  const Real* real = value.as<Real>();
  return real && real->value >= 0 && real->value < 1e18 ? static_cast<i64>(real->value) : 0;
}

struct TableLine {
  i64 offset = 0, generation = 0;
  char kind = 0;
};

// Nearly all lines of all tables are "0123456789 00000 n" with two characters that end the line. Large
// documents open faster when these are not taken apart word by word.
std::optional<TableLine> usualLine(std::string_view text) {
  constexpr std::string_view kBehindOffset = " 00000 n";
  constexpr size_t kOffset = 10;
  if (text.size() < kEntryLength || text.substr(kOffset, kBehindOffset.size()) != kBehindOffset ||
      classOf(text[kEntryLength - 2]) != kSpace || classOf(text[kEntryLength - 1]) != kSpace)
    return std::nullopt;
  TableLine line{.kind = 'n'};
  for (const char digit : text.substr(0, kOffset)) {
    if (!isDigit(digit)) return std::nullopt;
    line.offset = line.offset * 10 + digit - '0';
  }
  return line;
}

std::optional<TableLine> readLine(Scanner& scanner) {
  if (const std::optional<TableLine> usual = usualLine(scanner.rest())) {
    scanner.skip(kEntryLength);
    return usual;
  }
  const std::optional<i64> offset = scanner.integer(), generation = scanner.integer();
  const std::string_view kind = scanner.word();
  if (!offset || !generation || (kind != "n" && kind != "f")) return std::nullopt;
  scanner.skipSpace();
  return TableLine{*offset, *generation, kind[0]};
}

// MuPDF counts bytes where we take words.
bool isProperLine(std::string_view text) {
  constexpr std::string_view kPattern = "0000000000 00000 ";
  const auto fits = [](char c, char wanted) { return wanted == '0' ? isDigit(c) : c == wanted; };
  if (text.size() < kEntryLength) return false;
  const std::string_view end = text.substr(kEntryLength - 2, 2);
  return std::ranges::equal(text.substr(0, kPattern.size()), kPattern, fits) &&
         (end == " \n" || end == " \r" || end == "\r\n");
}

// An empty one may still make room for what stands before it.
bool isProperRange(i64 first, i64 count) {
  return first >= 0 && count >= (first > 0) && count <= i64{kMostObjects} + 1 - first;
}

// "12 3" on a line of its own, with the space that follows.
bool isProperHead(std::string_view text, i64 first, i64 count) {
  const std::string numbers = std::to_string(first) + ' ' + std::to_string(count);
  if (!text.starts_with(numbers) || !isProperRange(first, count)) return false;
  text.remove_prefix(numbers.size());
  if (text.starts_with(' ')) text.remove_prefix(1);
  return text == "\n" || text == "\r" || text == "\r\n";
}

// What a stream says of one object.
struct Row {
  u64 type = 1, second = 0, third = 0;
};

class Rows {
 public:
  // Only with widths that canUse() takes.
  Rows(std::string data, const std::vector<i64>& widths)
      : data_(std::move(data)),
        widths_(widths),
        left_(std::ssize(data_) / std::accumulate(widths.begin(), widths.begin() + kFields, i64{0})) {}

  static bool canUse(const std::vector<i64>& widths) {
    if (widths.size() < kFields) return false;
    const std::span fields(widths.begin(), kFields);
    return std::ranges::all_of(fields, [](i64 width) { return width >= 0 && width <= 8; }) &&
           std::ranges::any_of(fields, [](i64 width) { return width > 0; });
  }

  i64 left() const { return left_; }
  Row next() {
    --left_;
    Row row;
    read(widths_[0], row.type);
    read(widths_[1], row.second);
    read(widths_[2], row.third);
    return row;
  }

 private:
  static constexpr size_t kFields = 3;

  // A field without width keeps its value.
  void read(i64 width, u64& value) {
    if (width > 0) value = 0;
    for (; width > 0; --width) value = value << 8 | static_cast<u8>(data_[at_++]);
  }

  std::string data_;
  const std::vector<i64>& widths_;
  size_t at_ = 0;
  i64 left_;
};

// One byte for the type, or none where no object is packed or free.
bool areProperWidths(const std::vector<i64>& widths) { return widths.size() == 3 && widths[0] <= 1; }

bool isProperRow(i64 number, const Row& row) {
  if (row.second > INT64_MAX / 2) return false;
  // Some programs give object 0 this generation. poppler forgives no other one that is so large.
  if (number == 0 && row.type == 0 && row.third == 0xFFFFFFFF) return true;
  return row.type == 2 ? row.third <= kMostObjects
                       : row.third <= 0xFFFF && (row.type == 0 || (row.type == 1 && row.second != 0));
}

// The position behind the end-of-file mark of a section that ends here, one line end included; -1 when there
// is none.
i64 endOfMark(const FileBytes& file, i64 from) {
  // qpdf fills with blanks what it had kept free for the section, which can be much.
  const size_t behindStart = TextWindow(file, from, kMarkDistance).scan(0, [](Scanner& scanner) {
    while (scanner.take("endstream") || scanner.take("endobj")) continue;
    return scanner.take(kStart) && scanner.integer() ? scanner.position() : 0;
  });
  if (behindStart == 0) return -1;
  from += static_cast<i64>(behindStart);
  const std::string text = file.read(from, kMarkDistance + kMark.size() + 1);
  const size_t mark = text.find_first_not_of("\r\n ");
  if (mark > kMarkDistance || text.compare(mark, kMark.size(), kMark) != 0) return -1;
  const size_t end = mark + kMark.size();
  const bool hasLineEnd = end < text.size() && (text[end] == '\n' || text[end] == '\r');
  return from + static_cast<i64>(end) + hasLineEnd;
}

class ChainReader {
 public:
  ChainReader(const FileBytes& file, i64 base) : file_(file), base_(base) {}

  bool read(i64 start) {
    std::unordered_set<i64> seen;
    for (i64 at = start; at > 0;) {
      at += base_;
      if (!seen.insert(at).second || at >= file_.size() || entries.size() > kMostObjects) return false;
      Section& section = sections.emplace_back();
      section.start = at;
      if (!readTable(section) && !readStream(at, section)) return false;
      store_.clear();
      const Slot trailer = parse(section.trailer);
      // Objects that only newer readers find: they come before the ones that the table calls free.
      if (const i64 extra = section.isStream ? 0 : position(store_, trailer, "XRefStm")) {
        Section ignored;
        readStream(extra + base_, ignored);
      }
      entries.insert(entries.end(), freeEntries_.begin(), freeEntries_.end());
      freeEntries_.clear();
      store_.clear();
      const Slot last = parse(section.trailer);
      at = position(store_, last, "Prev");
      if (at <= 0 && store_.value(last, "Prev") && !listsAllObjects()) return false;
    }
    return !sections.empty();
  }

  std::optional<Listing> readOne(i64 at) {
    Section& section = sections.emplace_back();
    section.start = at;
    isStrict_ = true;
    if (!readTable(section) && !readStream(at, section)) return std::nullopt;
    notes_.entries = std::move(entries);
    notes_.entries.insert(notes_.entries.end(), freeEntries_.begin(), freeEntries_.end());
    return std::move(notes_);
  }

  std::deque<Section> sections;
  std::vector<Entry> entries;

 private:
  Slot parse(std::string_view text) {
    const Slot slot = store_.add();
    Parser(text, store_).object(slot);
    return slot;
  }

  // A /Prev that leads nowhere does no harm in a file of one section. Elsewhere it hides those before it.
  bool listsAllObjects() {
    std::unordered_set<u32> numbers;
    for (const Entry& entry : entries) numbers.insert(entry.number);
    return std::ssize(numbers) >= position(store_, parse(sections.front().trailer), "Size");
  }

  Entry entry(i64 number) const {
    work.spend(sizeof(Entry));
    Entry entry;
    entry.number = static_cast<u32>(number);
    entry.age = static_cast<i32>(sections.size()) - 1;
    return entry;
  }

  bool readTable(Section& section) {
    const size_t done = entries.size();
    TextWindow window(file_, section.start, 4 * kMarkDistance);
    const std::optional<size_t> begin = window.scan(0, [&](Scanner& scanner) {
      entries.resize(done);
      freeEntries_.clear();
      notes_ = {};
      return readLines(scanner) ? std::optional(scanner.position()) : std::nullopt;
    });
    const size_t end = begin ? window.endOfObject(*begin) : std::string::npos;
    if (end == std::string::npos) return false;
    notes_.trailer = section.start + static_cast<i64>(*begin);
    section.trailer = window.text().substr(*begin, end - *begin);
    section.end = endOfMark(file_, section.start + static_cast<i64>(end));
    return true;
  }

  // From "xref" to "trailer".
  bool readLines(Scanner& scanner) {
    if (!scanner.take("xref")) return false;
    while (!scanner.take("trailer")) {
      scanner.skipSpace();
      const std::string_view head = scanner.rest();
      std::optional<i64> first = scanner.integer();
      const std::optional<i64> count = scanner.integer();
      if (!first || !count) return false;
      const size_t possible = std::min(static_cast<size_t>(*count), scanner.rest().size() / kEntryLength);
      if (possible > entries.size()) entries.reserve(entries.size() + possible);
      scanner.skipSpace();
      if (isStrict_)
        notes_.isSloppy |= !isProperHead(head.substr(0, head.size() - scanner.rest().size()), *first, *count);
      const std::string_view lines = scanner.rest();
      for (i64 i = 0; i < *count; ++i) {
        if (isStrict_)
          notes_.isSloppy |= !isProperLine(lines.substr(std::min(lines.size(), size_t(i) * kEntryLength)));
        const std::optional<TableLine> line = readLine(scanner);
        if (!line) return false;
        notes_.beginsWithFreeOne |= i == 0 && *first == 1 && line->kind == 'f';
        // Some programs give object 0 one more than is allowed.
        notes_.isSloppy |=
            (line->generation > 0xFFFF && *first + i > 0) || (line->kind == 'n' && line->offset == 0);
        // Some programs number the first subsection from 1 though it begins with the entry of object 0.
        if (i == 0 && *first == 1 && line->offset == 0 && line->generation == 0xFFFF) first = 0;
        addLine(*first + i, *line);
      }
    }
    notes_.isSloppy |= scanner.slips() != 0;
    return true;
  }

  void addLine(i64 number, const TableLine& line) {
    if (number < 0 || number > INT32_MAX) return;
    Entry entry = this->entry(number);
    entry.place = line.offset + base_;
    const bool isFree = line.kind == 'f' || line.offset == 0;
    if (!isFree) {
      entry.kind = Entry::Kind::kPlain;
      entry.generation = static_cast<u16>(std::min<i64>(line.generation, 0xFFFF));
    }
    (isFree ? freeEntries_ : entries).push_back(entry);
  }

  bool readStream(i64 at, Section& section) {
    TextWindow window(file_, at, kMarkDistance);
    const size_t begin = window.scan(0, [](Scanner& scanner) {
      return scanner.integer() && scanner.integer() && scanner.take("obj") ? scanner.position() : 0;
    });
    const size_t end = begin ? window.endOfObject(begin) : std::string::npos;
    if (end == std::string::npos) return false;
    section.trailer = window.text().substr(begin, end - begin);
    section.isStream = true;
    const std::optional<size_t> start = window.scan(end, std::mem_fn(&Scanner::streamStart));
    if (!start) return false;

    store_.clear();
    const Slot dict = parse(section.trailer);
    const i64 data = at + static_cast<i64>(*start);
    const i64 length = position(store_, dict, "Length");
    if (length <= 0 || length > file_.size() - data) return false;
    section.end = endOfMark(file_, data + length);
    work.spend(length);
    return readRows(dict, file_.read(data, static_cast<size_t>(length)));
  }

  bool readRows(Slot dict, std::string data) {
    const std::vector<i64> widths = integers(dict, "W");
    if (!Rows::canUse(widths)) return false;
    std::vector<i64> ranges = integers(dict, "Index");
    if (ranges.empty()) ranges = {0, position(store_, dict, "Size")};
    Decoded decoded = decodeAndJudge(std::move(data), filtersOf(store_, dict));
    notes_.isSloppy |=
        decoded.isDamaged || decoded.hasFiltersLeft || !areProperWidths(widths) || ranges.size() % 2 != 0;

    Rows rows(std::move(decoded.bytes), widths);
    for (size_t range = 0; range + 1 < ranges.size(); range += 2) {
      const i64 first = ranges[range], count = ranges[range + 1];
      notes_.isSloppy |= !isProperRange(first, count) || count > rows.left();
      for (i64 i = 0; i < count && rows.left() > 0; ++i) addRow(first + i, rows.next());
    }
    return true;
  }

  std::vector<i64> integers(Slot dict, std::string_view key) {
    std::vector<i64> values;
    if (const Array* array = store_[store_.value(dict, key)].as<Array>()) {
      for (Slot item : array->items) {
        const i32* value = store_[item].as<i32>();
        values.push_back(value ? *value : -1);
      }
    }
    return values;
  }

  void addRow(i64 number, const Row& row) {
    notes_.isSloppy |= !isProperRow(number, row);
    if (number < 0 || number > INT32_MAX || row.second > INT64_MAX / 2) return;
    Entry entry = this->entry(number);
    entry.isOfStream = true;
    entry.place = static_cast<i64>(row.second);
    if (row.type == 1 && row.second != 0) {
      entry.kind = Entry::Kind::kPlain;
      entry.place += base_;
      entry.generation = static_cast<u16>(row.third);
    } else if (row.type == 2) {
      entry.kind = Entry::Kind::kCompressed;
      entry.index = static_cast<u32>(row.third);
    } else {
      entry.generation = static_cast<u16>(std::min<u64>(row.third, 0xFFFF));
    }
    entries.push_back(entry);
  }

  const FileBytes& file_;
  i64 base_;
  NameTable names_;
  ObjectStore store_{names_, nullptr};
  std::vector<Entry> freeEntries_;  // of the table being read
  Listing notes_;
  bool isStrict_ = false;  // takes the time to note all
};

// The last "startxref" before a position; -1 when there is none.
i64 lastStart(const FileBytes& file, i64 before) {
  constexpr i64 kStep = 1 << 16;
  for (i64 end = before; end > 0; end -= kStep) {
    const i64 from = std::max<i64>(0, end - kStep);
    const size_t length =
        static_cast<size_t>(std::min(before, end + static_cast<i64>(kStart.size()) - 1) - from);
    work.spend(static_cast<i64>(length));
    const size_t found = file.read(from, length).rfind(kStart);
    if (found != std::string::npos) return from + static_cast<i64>(found);
  }
  return -1;
}

// A linearised file may begin with a section that has no mark of its own; it shares that of the section at
// its end. The last mark of a file may be missing altogether.
void settleEnds(std::deque<Section>& sections, i64 fileSize) {
  for (size_t i = sections.size(); i-- > 0;) {
    if (sections[i].end >= 0) continue;
    const bool isFirstPart = i + 1 < sections.size() && sections[i + 1].start > sections[i].start;
    sections[i].end = isFirstPart ? sections[i + 1].end : i == 0 ? fileSize : sections[i].start;
  }
}

}  // namespace

std::optional<Chain> readChain(const FileBytes& file, i64 base) {
  // A save that was cut short leaves objects without a section behind the last revision: then an earlier
  // start counts, unless an end-of-file mark says that the newest one was complete.
  for (i64 at = file.size(); (at = lastStart(file, at)) >= 0;) {
    TextWindow window(file, at + static_cast<i64>(kStart.size()), 64);
    ChainReader reader(file, base);
    const std::optional<i64> start = window.scan(0, std::mem_fn(&Scanner::integer));
    if (start && reader.read(*start)) {
      settleEnds(reader.sections, file.size());
      return Chain{std::move(reader.sections), std::move(reader.entries)};
    }
    if (window.text().find(kMark) != std::string::npos) break;
  }
  return std::nullopt;
}

std::optional<Listing> readListing(const FileBytes& file, i64 at) { return ChainReader(file, 0).readOne(at); }

}  // namespace host::cos
