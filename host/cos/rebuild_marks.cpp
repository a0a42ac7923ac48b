#include "host/cos/rebuild_marks.h"

#include <algorithm>
#include <charconv>
#include <optional>

#include "host/core/work.h"
#include "host/cos/characters.h"
#include "host/cos/parser.h"

namespace host::cos {
namespace {

using Procedure = std::function<void(const RebuildMark&)>;

constexpr std::string_view kObject = "obj", kTrailer = "trailer", kTable = "xref";
// So far from its word the rest of a mark is looked for. What might stand farther off counts as found.
constexpr size_t kReach = 1024;
// Of a byte that is searched for three words.
constexpr i64 kSearched = 4;
// poppler cuts longer ones into pieces.
constexpr size_t kLongestLine = 240;

bool isLetter(char c) { return (c | 0x20) >= 'a' && (c | 0x20) <= 'z'; }

// Takes the text before a word apart, from its end.
class Backwards {
 public:
  explicit Backwards(std::string_view text) : text_(text), isCut_(text.size() >= kReach) {}
  size_t left() const { return text_.size(); }
  bool isOutOfReach() const { return isCut_ && text_.empty(); }

  // False when there is none.
  bool skipSpace(bool skipsComments) {
    const size_t before = left();
    while (!text_.empty() && classOf(text_.back()) == kSpace) {
      const bool endsLine = isLineEnd(text_.back());
      text_.remove_suffix(1);
      if (endsLine && skipsComments) dropComment();
    }
    return left() < before;
  }

  std::optional<i64> number() {
    const char* const end = text_.end();
    while (!text_.empty() && isDigit(text_.back())) text_.remove_suffix(1);
    if (text_.end() == end) return std::nullopt;
    i32 value = -1;
    std::from_chars(text_.end(), end, value);
    return value;
  }

  void skipSign() {
    if (text_.ends_with('+') || text_.ends_with('-')) text_.remove_suffix(1);
  }

 private:
  void dropComment() {
    const size_t line = text_.find_last_of("\r\n") + 1;
    text_ = text_.substr(0, line == 0 && isCut_ ? 0 : text_.find('%', line));
  }

  std::string_view text_;
  bool isCut_;
};

std::optional<RebuildMark> headBefore(std::string_view text, size_t word, bool skipsComments) {
  const size_t from = word - std::min(word, kReach);
  Backwards before(text.substr(from, word - from));
  before.skipSpace(skipsComments);
  const std::optional<i64> generation = before.number();
  if (generation) before.skipSign();
  const std::optional<i64> number =
      generation && before.skipSpace(skipsComments) ? before.number() : std::nullopt;
  RebuildMark mark{.start = i64(from + before.left()), .behind = i64(word + kObject.size())};
  if (before.isOutOfReach()) return mark;
  if (!number) return std::nullopt;
  mark.number = *number;
  mark.generation = *generation;
  return mark;
}

std::optional<RebuildMark> objectMark(std::string_view text, size_t word) {
  const bool isPartOfWord = isLetter(Scanner(text, word).peek(kObject.size()));
  std::optional<RebuildMark> mark = headBefore(text, word, false);
  if (!mark && !isPartOfWord) mark = headBefore(text, word, true);
  if (mark) mark->isPartOfWord = isPartOfWord;
  return mark;
}

std::optional<RebuildMark> trailerMark(std::string_view text, size_t word) {
  Scanner behind(text.substr(word, kReach), kTrailer.size());
  behind.skipSpace();
  if (!behind.rest().starts_with("<<") && behind.position() + 1 < kReach) return std::nullopt;
  return RebuildMark{
      .kind = RebuildMark::Kind::kTrailer, .start = i64(word), .behind = i64(word + kTrailer.size())};
}

std::optional<RebuildMark> tableMark(std::string_view text, size_t word) {
  const size_t end = word + kTable.size();
  if ((word > 0 && (isLetter(text[word - 1]) || isDigit(text[word - 1]) || text[word - 1] == '_')) ||
      (end < text.size() && classOf(text[end]) != kSpace))
    return std::nullopt;
  return RebuildMark{.kind = RebuildMark::Kind::kTable, .start = i64(word), .behind = i64(end)};
}

// Those whose word begins between two places of the text.
void eachMark(std::string_view text, size_t from, size_t to, const Procedure& procedure) {
  for (const auto& [word, markAt] :
       {std::pair{kObject, &objectMark}, {kTrailer, &trailerMark}, {kTable, &tableMark}}) {
    for (size_t at = text.find(word, from); at < to; at = text.find(word, at + word.size()))
      if (const std::optional<RebuildMark> mark = markAt(text, at)) procedure(*mark);
  }
}

std::string_view lastLine(std::string_view text) { return text.substr(text.find_last_of("\r\n") + 1); }

// A line that might end with the first numbers of "12 0 obj" takes the next one for the rest.
bool swallowsNextLine(std::string_view line) {
  constexpr std::string_view kNumbers = "0123456789 \t\f";
  return !line.empty() && isDigit(line.back()) &&
         (line.find_first_not_of(kNumbers) == line.npos || line.size() > kLongestLine ||
          hasRebuildWord(line));
}

}  // namespace

void eachRebuildMark(const FileBytes& file, i64 from, i64 to, const Procedure& procedure) {
  constexpr i64 kStep = 1 << 18, kMargin = kReach;
  std::string piece(kStep + 2 * kMargin, '\0');
  for (i64 at = from; at < to; at += kStep) {
    const i64 start = std::max(from, at - kMargin), end = std::min(to, at + kStep + kMargin);
    work.spend(kSearched * (end - start));
    const std::string_view text(piece.data(), file.read(start, piece.data(), size_t(end - start)));
    eachMark(text, size_t(at - start), size_t(at + kStep - start), [&](RebuildMark mark) {
      mark.start += start;
      mark.behind += start;
      procedure(mark);
    });
  }
}

bool hasRebuildMark(std::string_view bytes) {
  bool isFound = false;
  eachMark(bytes, 0, bytes.size(), [&](const RebuildMark& mark) { isFound |= !mark.isPartOfWord; });
  return isFound;
}

bool hasReference(std::string_view bytes) {
  for (size_t at = bytes.find('R'); at != bytes.npos; at = bytes.find('R', at + 1)) {
    const bool endsWord = at + 1 == bytes.size() || classOf(bytes[at + 1]) != kRegular;
    if (endsWord && headBefore(bytes, at, true)) return true;
  }
  return false;
}

bool hasRebuildWord(std::string_view bytes) {
  return bytes.find(kObject) != bytes.npos || bytes.find(kTrailer) != bytes.npos ||
         bytes.find(kTable) != bytes.npos;
}

bool hasClearEnd(std::string_view bytes, bool isDeflated) {
  if (bytes.find("endstream") != bytes.npos) return false;
  if (isDeflated) return true;
  const auto isSpace = [](char c) { return classOf(c) == kSpace; };
  const std::string_view line = lastLine(bytes);
  std::string_view before = bytes.substr(0, bytes.size() - line.size());
  while (!before.empty() && isSpace(before.back())) before.remove_suffix(1);
  if (swallowsNextLine(lastLine(before))) return false;
  // It goes unnoticed as the end of a word, and in a line that is taken for something else.
  const auto first = std::ranges::find_if_not(line, isSpace);
  return line.empty() || (isSpace(line.back()) && line.size() <= kLongestLine && !hasRebuildWord(line) &&
                          (first == line.end() || !isDigit(*first)));
}

}  // namespace host::cos
