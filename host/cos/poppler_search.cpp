#include "host/cos/poppler_search.h"

#include <algorithm>
#include <charconv>
#include <optional>
#include <string>

#include "host/core/work.h"
#include "host/cos/characters.h"

namespace host::cos {
namespace {

using Procedure = std::function<void(const FoundByPoppler&)>;

constexpr std::string_view kSpaces = " \t\n\v\f\r", kObject = "obj", kStreamEnd = "endstream",
                           kObjectEnd = "endobj";
// It reads so much of a line at once.
constexpr size_t kLongestLine = 255;
// "12 0 obj" may stand in three lines, or as far apart as version 26 reads at once.
constexpr size_t kLongestHead = 1 << 12;

std::string_view behindSpaces(std::string_view text) {
  return text.substr(std::min(text.size(), text.find_first_not_of(kSpaces)));
}

// What parts it from the next word stays. There may be nothing behind it.
std::optional<i32> takeNumber(std::string_view& text) {
  u64 number = UINT64_MAX;
  const char* const end = std::from_chars(text.begin(), text.end(), number).ptr;
  if (end == text.begin() || (end != text.end() && kSpaces.find(*end) == kSpaces.npos)) return std::nullopt;
  text.remove_prefix(static_cast<size_t>(end - text.begin()));
  return static_cast<i32>(number);  // a larger one wraps around
}

class Search {
 public:
  explicit Search(std::string_view text) : text_(text), left_(text) {}

  // Reads lines until no more than this is left, and answers where the next one begins.
  size_t run(size_t left, const Procedure& procedure) {
    while (left_.size() > left) {
      line_ = behindSpaces(nextLine());
      do {
        if (const std::optional<FoundByPoppler> found = nextPart()) procedure(*found);
      } while (!line_.empty());
    }
    return text_.size() - left_.size();
  }

 private:
  // A zero byte ends it.
  std::string_view nextLine() {
    std::string_view line = left_.substr(0, kLongestLine);
    line = line.substr(0, line.find('\n'));
    line = line.substr(0, line.find('\r'));
    left_.remove_prefix(line.size());
    if (line.size() < kLongestLine && !left_.empty()) left_.remove_prefix(left_.starts_with("\r\n") ? 2 : 1);
    return line.substr(0, line.find('\0'));
  }

  // What the line has up to the end of an object begins with.
  std::optional<FoundByPoppler> nextPart() {
    const size_t end = std::min(line_.size(), line_.find(kObjectEnd));
    std::string_view part = line_.substr(0, end);
    line_ = behindSpaces(line_.substr(std::min(line_.size(), end + kObjectEnd.size())));

    FoundByPoppler found{.place = part.data() - text_.data()};
    if (part.starts_with(kStreamEnd)) return found;
    found.number = takeAcrossLines(part).value_or(0);
    if (found.number <= 0) return std::nullopt;
    const std::optional<i32> generation = takeAcrossLines(part);
    if (!generation || !part.starts_with(kObject)) return std::nullopt;
    found.generation = *generation;
    return found;
  }

  // With what parts it from the next word, which may be the end of the line. What had followed there is lost
  // then.
  std::optional<i32> takeAcrossLines(std::string_view& part) {
    const std::optional<i32> number = takeNumber(part);
    if (number && part.empty()) {
      part = nextLine();
      line_ = {};
    }
    if (number) part = behindSpaces(part);
    return number;
  }

  const std::string_view text_;
  std::string_view left_, line_;
};

i64 beginOfLine(const FileBytes& file, i64 place) {
  const i64 start = std::max<i64>(0, place - i64{kLongestLine});
  const std::string before = file.read(start, static_cast<size_t>(place - start));
  return start + static_cast<i64>(before.find_last_of("\r\n") + 1);
}

size_t searchLines(std::string_view text, size_t left, const Procedure& procedure) {
  return Search(text).run(left, procedure);
}

// Any word may begin an object. Behind one that doesn't, it goes on in the next line, or else behind what it
// took for numbers: then it overlooks the end of a stream.
size_t searchWords(std::string_view text, size_t left, const Procedure& procedure) {
  const auto isWhite = [](char c) { return classOf(c) == kSpace; };
  std::string_view rest = text;
  while (true) {
    const std::string_view word(std::ranges::find_if_not(rest, isWhite), rest.end());
    const std::string_view before = rest.substr(0, rest.size() - word.size());
    const size_t line = before.find_last_of("\r\n");
    const bool beginsLine = line != before.npos;
    if (word.size() <= left) {
      const size_t next = text.size() - word.size(), lineEnd = text.size() - rest.size() + line;
      return beginsLine && lineEnd > 0 ? lineEnd : next;
    }
    rest = word;
    if (beginsLine && word.starts_with(kStreamEnd)) procedure({.place = word.data() - text.data()});
    const std::optional<i32> number = takeNumber(rest);
    rest = behindSpaces(rest);
    const std::optional<i32> generation = number ? takeNumber(rest) : std::nullopt;
    rest = behindSpaces(rest);
    if (generation && rest.starts_with(kObject))
      procedure({.place = word.data() - text.data(), .number = *number, .generation = *generation});
    else
      rest = {std::find(word.begin(), rest.begin(), '\n'), word.end()};
    rest = {std::ranges::find_if(rest, isWhite), rest.end()};
  }
}

void searchPieces(const FileBytes& file, i64 from, i64 to, const Procedure& procedure,
                  size_t (&search)(std::string_view, size_t, const Procedure&)) {
  std::string piece(1 << 16, '\0');
  while (from < to) {
    const i64 size = std::min(std::ssize(piece), to - from);
    work.spend(size);
    const std::string_view text(piece.data(), file.read(from, piece.data(), static_cast<size_t>(size)));
    const bool isLast = from + size == to;
    const size_t next = search(text, isLast ? 0 : kLongestHead, [&](FoundByPoppler found) {
      found.place += from;
      procedure(found);
    });
    from += static_cast<i64>(next);
  }
}

}  // namespace

void searchAsPoppler(const FileBytes& file, i64 from, i64 to, const Procedure& procedure) {
  searchPieces(file, beginOfLine(file, from), to, procedure, searchLines);
}

void searchAsNewPoppler(const FileBytes& file, i64 from, i64 to, const Procedure& procedure) {
  searchPieces(file, from, to, procedure, searchWords);
}

bool popplerFindsEndBehind(std::string_view data) {
  const std::string stream = std::string(data) += kStreamEnd;
  bool isFound = false;
  Search(stream).run(0, [&](const FoundByPoppler& found) { isFound |= found.place == std::ssize(data); });
  return isFound;
}

}  // namespace host::cos
