#include "host/cos/cross_references.h"

#include <algorithm>
#include <functional>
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

// MuPDF counts bytes where we take words.
bool isProperLine(std::string_view text) {
  constexpr std::string_view kPattern = "0000000000 00000 ";
  const auto fits = [](char c, char wanted) { return wanted == '0' ? isDigit(c) : c == wanted; };
  if (text.size() < kEntryLength) return false;
  const std::string_view end = text.substr(kEntryLength - 2, 2);
  return std::ranges::equal(text.substr(0, kPattern.size()), kPattern, fits) &&
         (end == " \n" || end == " \r" || end == "\r\n");
}

bool isProperRow(u64 type, u64 second, u64 third) {
  if (second > INT64_MAX / 2) return false;
  return (type == 0 && third <= 0xFFFF) || (type == 1 && second != 0 && third <= 0xFFFF) ||
         (type == 2 && second <= kMostObjects && third <= kMostObjects);
}

// One byte for the type, as everybody writes it. Readers have different limits for the others.
bool areProperWidths(const std::vector<i64>& widths) {
  return widths.size() == 3 && widths[0] == 1 && widths[1] > 0 && widths[2] <= 4;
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
        std::optional<TableLine> line = usualLine(scanner.rest());
        if (line) {
          scanner.skip(kEntryLength);
        } else {
          const std::optional<i64> offset = scanner.integer(), generation = scanner.integer();
          const std::string_view kind = scanner.word();
          if (!offset || !generation || (kind != "n" && kind != "f")) return false;
          line = {*offset, *generation, kind[0]};
          scanner.skipSpace();
        }
        notes_.beginsWithFreeOne |= i == 0 && *first == 1 && line->kind == 'f';
        notes_.isSloppy |= line->generation > 0xFFFF || (line->kind == 'n' && line->offset == 0);
        // Some programs number the first subsection from 1 though it begins with the entry of object 0.
        if (i == 0 && *first == 1 && line->offset == 0 && line->generation == 0xFFFF) first = 0;
        if (*first + i < 0 || *first + i > INT32_MAX) continue;
        Entry entry = this->entry(*first + i);
        entry.place = line->offset + base_;
        const bool isFree = line->kind == 'f' || line->offset == 0;
        if (!isFree) {
          entry.kind = Entry::Kind::kPlain;
          entry.generation = static_cast<u16>(std::min<i64>(line->generation, 0xFFFF));
        }
        (isFree ? freeEntries_ : entries).push_back(entry);
      }
    }
    notes_.isSloppy |= scanner.slips() != 0;
    return true;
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
    return readEntries(dict, file_.read(data, static_cast<size_t>(length)));
  }

  bool readEntries(Slot dict, std::string data) {
    const auto integers = [&](std::string_view key) {
      std::vector<i64> values;
      if (const Array* array = store_[store_.value(dict, key)].as<Array>()) {
        for (Slot item : array->items) {
          const i32* value = store_[item].as<i32>();
          values.push_back(value ? *value : -1);
        }
      }
      return values;
    };
    const std::vector<i64> widths = integers("W");
    if (widths.size() < 3) return false;
    size_t rowLength = 0;
    for (size_t i = 0; i < 3; ++i) {
      if (widths[i] < 0 || widths[i] > 8) return false;
      rowLength += static_cast<size_t>(widths[i]);
    }
    if (rowLength == 0) return false;
    std::vector<i64> ranges = integers("Index");
    if (ranges.empty()) ranges = {0, position(store_, dict, "Size")};

    Decoded decoded = decodeAndJudge(std::move(data), filtersOf(store_, dict));
    data = std::move(decoded.bytes);
    notes_.isSloppy |=
        decoded.isDamaged || decoded.hasFiltersLeft || !areProperWidths(widths) || ranges.size() % 2 != 0;
    size_t at = 0;
    const auto field = [&](i64 width, u64 value) {
      if (width > 0) value = 0;
      for (; width > 0; --width) value = value << 8 | static_cast<u8>(data[at++]);
      return value;
    };
    for (size_t range = 0; range + 1 < ranges.size(); range += 2) {
      notes_.isSloppy |= !isProperRange(ranges[range], ranges[range + 1]) ||
                         ranges[range + 1] > static_cast<i64>((data.size() - at) / rowLength);
      for (i64 i = 0; i < ranges[range + 1] && at + rowLength <= data.size(); ++i) {
        const u64 type = field(widths[0], 1), second = field(widths[1], 0), third = field(widths[2], 0);
        const i64 number = ranges[range] + i;
        notes_.isSloppy |= !isProperRow(type, second, third);
        if (number < 0 || number > INT32_MAX || second > INT64_MAX / 2) continue;
        Entry entry = this->entry(number);
        entry.place = static_cast<i64>(second);
        if (type == 1 && second != 0) {
          entry.kind = Entry::Kind::kPlain;
          entry.place += base_;
          entry.generation = static_cast<u16>(third);
        } else if (type == 2) {
          entry.kind = Entry::Kind::kCompressed;
          entry.index = static_cast<u32>(third);
        } else {
          entry.generation = static_cast<u16>(std::min<u64>(third, 0xFFFF));
        }
        entries.push_back(entry);
      }
    }
    return true;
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

}  // namespace

std::optional<Listing> readListing(const FileBytes& file, i64 at) { return ChainReader(file, 0).readOne(at); }

i64 endOfMark(const FileBytes& file, i64 from) {
  const std::string text = file.read(from, kMarkDistance + kMark.size() + 1);
  Scanner scanner(text);
  while (scanner.take("endstream") || scanner.take("endobj")) continue;
  if (!scanner.take(kStart) || !scanner.integer()) return -1;
  const size_t mark = text.find_first_not_of("\r\n ", scanner.position());
  if (mark > kMarkDistance || text.compare(mark, kMark.size(), kMark) != 0) return -1;
  const size_t end = mark + kMark.size();
  const bool hasLineEnd = end < text.size() && (text[end] == '\n' || text[end] == '\r');
  return from + static_cast<i64>(end) + hasLineEnd;
}

CrossReferences::CrossReferences(Section section, std::vector<Entry> entries, std::deque<Section> older)
    : sections_(std::move(older)) {
  sections_.push_front(std::move(section));
  replaceEntries(std::move(entries));
}

void CrossReferences::replaceEntries(std::vector<Entry> entries) {
  entries_ = std::move(entries);
  sort(entries_);
}

std::optional<CrossReferences> CrossReferences::read(const FileBytes& file, i64 base) {
  // A save that was cut short leaves objects without a section behind the last revision: then an earlier
  // start counts, unless an end-of-file mark says that the newest one was complete.
  for (i64 at = file.size(); (at = lastStart(file, at)) >= 0;) {
    TextWindow window(file, at + static_cast<i64>(kStart.size()), 64);
    ChainReader reader(file, base);
    const std::optional<i64> start = window.scan(0, std::mem_fn(&Scanner::integer));
    if (start && reader.read(*start)) {
      CrossReferences references;
      references.sections_ = std::move(reader.sections);
      references.settleEnds(file.size());
      references.entries_ = std::move(reader.entries);
      references.sort(references.entries_);
      return references;
    }
    if (window.text().find(kMark) != std::string::npos) break;
  }
  return std::nullopt;
}

// A linearised file may begin with a section that has no mark of its own; it shares that of the section at
// its end. The last mark of a file may be missing altogether.
void CrossReferences::settleEnds(i64 fileSize) {
  for (size_t i = sections_.size(); i-- > 0;) {
    if (sections_[i].end >= 0) continue;
    const bool isFirstPart = i + 1 < sections_.size() && sections_[i + 1].start > sections_[i].start;
    sections_[i].end = isFirstPart ? sections_[i + 1].end : i == 0 ? fileSize : sections_[i].start;
  }
}

void CrossReferences::sort(std::vector<Entry>& entries) {
  const auto isBefore = [](const Entry& a, const Entry& b) {
    return a.number != b.number ? a.number < b.number : a.age < b.age;
  };
  const auto rest = std::ranges::is_sorted_until(entries, isBefore);  // mostly only a few
  std::stable_sort(rest, entries.end(), isBefore);
  std::inplace_merge(entries.begin(), rest, entries.end(), isBefore);
}

const Entry* CrossReferences::find(u32 number) const {
  // In most files each number has one entry, at its own place in the list.
  auto at = entries_.begin() + static_cast<std::ptrdiff_t>(std::min<size_t>(number, entries_.size()));
  const bool isFirst = at != entries_.end() && at->number == number &&
                       (at == entries_.begin() || std::prev(at)->number != number);
  if (!isFirst) at = std::ranges::lower_bound(entries_, number, {}, &Entry::number);
  return at != entries_.end() && at->number == number ? &*at : nullptr;
}

const Entry* CrossReferences::find(u32 number, i32 age) const {
  const Entry* entry = find(number);
  if (!entry || entry->age >= age) return entry;
  const auto at = std::ranges::lower_bound(entries_, std::pair(number, age), {}, [](const Entry& each) {
    return std::pair(each.number, each.age);
  });
  return at != entries_.end() && at->number == number ? &*at : nullptr;
}

bool CrossReferences::isReplaced(const Entry& entry) const {
  for (const Entry* newer = find(entry.number); newer->age < entry.age; ++newer)
    if (newer->isInUse() && !newer->isSamePlace(entry)) return true;
  return false;
}

bool CrossReferences::isDisputed(const Entry& entry) const {
  const Entry* const next = &entry + 1;
  return next != entries_.data() + entries_.size() && next->number == entry.number &&
         next->age == entry.age && next->isInUse() != entry.isInUse();
}

void CrossReferences::add(Section section, std::vector<Entry> entries) {
  sections_.push_front(std::move(section));
  --newest_;
  for (Entry& entry : entries) entry.age = newest_;
  sort(entries);
  const auto old = static_cast<std::ptrdiff_t>(entries_.size());
  entries_.insert(entries_.end(), entries.begin(), entries.end());
  std::inplace_merge(entries_.begin(), entries_.begin() + old, entries_.end(),
                     [](const Entry& a, const Entry& b) {
                       return a.number != b.number ? a.number < b.number : a.age < b.age;
                     });
}

}  // namespace host::cos
