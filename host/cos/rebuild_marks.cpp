#include "host/cos/rebuild_marks.h"

#include <algorithm>
#include <charconv>
#include <optional>
#include <span>
#include <utility>
#include <vector>

#include "host/core/work.h"
#include "host/cos/characters.h"
#include "host/cos/parser.h"
#include "host/cos/poppler_search.h"

namespace host::cos {
namespace {

using Procedure = std::function<void(const RebuildMark&)>;

constexpr std::string_view kObject = "obj", kTrailer = "trailer", kTable = "xref", kStreamEnd = "endstream",
                           kObjectEnd = "endobj";
// So far from its word the rest of a mark is looked for. What might stand farther off counts as found.
constexpr size_t kReach = 1024;
// Of a byte that is searched for five words.
constexpr i64 kSearched = 6;

// For any reader: some count a vertical tab or bytes beyond ASCII.
bool isSpace(char c) {
  return classOf(c) == kSpace || std::string_view("\v\x80\x85\xA0\xFF").find(c) != std::string_view::npos;
}

bool isLetter(char c) { return (c | 0x20) >= 'a' && (c | 0x20) <= 'z'; }

struct Number {
  size_t start = 0;
  i64 value = -1;  // when all readers agree
};

// The one that ends there. Readers forgive signs, points and exponents in it, each in its own way.
std::optional<Number> numberBefore(std::string_view text, size_t end) {
  text = text.substr(0, end);
  const size_t start = text.find_last_not_of("0123456789+-.eE") + 1;
  const std::string_view word = text.substr(start);
  if (std::ranges::none_of(word, isDigit)) return std::nullopt;
  i32 value = -1;
  if (std::ranges::all_of(word, isDigit)) std::from_chars(word.begin(), word.end(), value);
  return Number{start, value};
}

// Those that only white space and comments part from one of these places; the last come first, in both. A %
// may belong to a string, and then begins no comment: both ways count.
std::vector<Number> numbersBefore(std::string_view text, bool isCut, std::span<const Number> places) {
  std::vector<Number> numbers;
  bool isPart = false, isBehindComment = false;
  size_t at = places[0].start;
  for (auto place = places.begin(); isPart || isBehindComment || place != places.end(); --at) {
    if (place != places.end() && place->start == at) {
      isPart = true;
      ++place;
    }
    if (at == 0) {
      if (isCut && (isPart || isBehindComment)) numbers.emplace_back();
      break;
    }
    const char before = text[at - 1];
    if (isLineEnd(before)) isBehindComment = isPart;
    if (isSpace(before)) continue;
    if (const auto number = isPart ? numberBefore(text, at) : std::nullopt)
      numbers.push_back(isCut && number->start == 0 ? Number() : *number);
    isPart = before == '%' && isBehindComment;
  }
  return numbers;
}

// Of what may stand before a word at the end of a text, "12 0", the first number.
std::vector<Number> headsBefore(std::string_view text, bool isCut) {
  const Number word{text.size()};
  const std::vector<Number> generations = numbersBefore(text, isCut, {&word, 1});
  return generations.empty() ? generations : numbersBefore(text, isCut, generations);
}

std::optional<RebuildMark> objectMark(std::string_view text, size_t word) {
  const size_t from = word - std::min(word, kReach);
  const std::vector<Number> heads = headsBefore(text.substr(from, word - from), from > 0);
  if (heads.empty()) return std::nullopt;
  return RebuildMark{.start = i64(from + heads[0].start),
                     .behind = i64(word + kObject.size()),
                     .isPartOfWord = isLetter(Scanner(text, word).peek(kObject.size()))};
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
      (end < text.size() && !isSpace(text[end]) && text[end] != '<'))
    return std::nullopt;
  return RebuildMark{.kind = RebuildMark::Kind::kTable, .start = i64(word), .behind = i64(end)};
}

template <const std::string_view& kWord>
std::optional<RebuildMark> endMark(std::string_view, size_t word) {
  return RebuildMark{.kind = RebuildMark::Kind::kEnd, .start = i64(word), .behind = i64(word + kWord.size())};
}

// Those whose word begins between two places of the text.
void eachMark(std::string_view text, size_t from, size_t to, const Procedure& procedure) {
  for (const auto& [word, markAt] : {std::pair{kObject, &objectMark},
                                     {kTrailer, &trailerMark},
                                     {kTable, &tableMark},
                                     {kStreamEnd, &endMark<kStreamEnd>},
                                     {kObjectEnd, &endMark<kObjectEnd>}}) {
    for (size_t at = text.find(word, from); at < to; at = text.find(word, at + word.size()))
      if (const std::optional<RebuildMark> mark = markAt(text, at)) procedure(*mark);
  }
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

void eachReference(std::string_view bytes, const std::function<void(i64)>& procedure) {
  for (size_t at = bytes.find('R'); at != bytes.npos; at = bytes.find('R', at + 1)) {
    if (at + 1 < bytes.size() && classOf(bytes[at + 1]) == kRegular) continue;
    for (const Number& number : headsBefore(bytes.substr(0, at), true)) procedure(number.value);
  }
}

bool hasRebuildWord(std::string_view bytes) {
  return bytes.find(kObject) != bytes.npos || bytes.find(kTrailer) != bytes.npos ||
         bytes.find(kTable) != bytes.npos;
}

bool hasClearEnd(std::string_view bytes, bool isDeflated) {
  return bytes.find(kStreamEnd) == bytes.npos && (isDeflated || popplerFindsEndBehind(bytes));
}

}  // namespace host::cos
