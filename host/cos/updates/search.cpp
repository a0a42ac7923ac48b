#include "host/cos/updates/search.h"

#include <algorithm>
#include <optional>

#include "host/cos/characters.h"
#include "host/cos/updates/breach.h"

namespace host::cos {
namespace {

constexpr char kMisread[] = "readers that search the file may find other objects";

constexpr std::string_view kSpaces = " \t\n\v\f\r";

// poppler reads so much of a line at once, and takes what follows for another one. A zero byte ends it.
constexpr size_t kLongestLine = 255;

class Lines {
 public:
  explicit Lines(std::string_view text) : text_(text) {}

  std::optional<std::string_view> next() {
    if (text_.empty()) return std::nullopt;
    std::string_view line = text_.substr(0, kLongestLine);
    line = line.substr(0, line.find_first_of("\r\n"));
    text_.remove_prefix(line.size());
    if (line.size() < kLongestLine && !text_.empty()) text_.remove_prefix(text_.starts_with("\r\n") ? 2 : 1);
    return line.substr(0, line.find('\0'));
  }

 private:
  std::string_view text_;
};

std::string_view behindSpaces(std::string_view text) {
  return text.substr(std::min(text.size(), text.find_first_not_of(kSpaces)));
}

// A number and what parts it from the next word, which may be the end of a line. What had followed in that
// line is lost then.
bool takeNumber(std::string_view& line, std::string_view& rest, Lines& lines) {
  const size_t end = std::min(line.size(), line.find_first_not_of("0123456789"));
  if (end == 0 || (end < line.size() && kSpaces.find(line[end]) == kSpaces.npos)) return false;
  line.remove_prefix(end);
  if (line.empty()) {
    line = lines.next().value_or("");
    rest = "";
  }
  line = behindSpaces(line);
  return true;
}

// Whether poppler finds the end of a stream behind such data. It does at the begin of a line, unless it takes
// that for the rest of a number.
bool popplerFindsEndBehind(std::string_view data) {
  const std::string_view last = data.substr(data.find_last_of("\r\n") + 1);
  if (!behindSpaces(last).empty()) return false;
  data.remove_suffix(last.size());
  data = data.substr(0, data.size() - (data.ends_with("\r\n") ? 2 : !data.empty()));
  std::string_view line = data.substr(data.find_last_of("\r\n") + 1);
  if (line.size() < data.size()) line.remove_prefix(line.size() / kLongestLine * kLongestLine);
  return line.empty() || !isDigit(line.back()) || line.find_first_not_of("0123456789 \t\f") != line.npos;
}

// Whether pdf.js takes an object with this text for a stream of cross-references.
bool hasTypeOfCrossReferences(std::string_view text) {
  constexpr std::string_view kType = "/XRef";
  const size_t place = text.find(kType);
  return place != text.npos && place + kType.size() < text.size() &&
         static_cast<u8>(text[place + kType.size()]) < '@';
}

// A reader that takes up an object somewhere inside gets out of it again. MuPDF reads an array by its words
// from its first number on, and an open string would swallow what follows.
bool closesItsStrings(std::string_view object) {
  const size_t open = object.rfind('<');
  return open == object.npos || object.find('>', open) != object.npos;
}

// Whether a name begins so, which may have escapes.
bool beginsWith(std::string_view name, std::string_view key) {
  for (const char c : key) {
    const bool isEscaped =
        name.size() > 2 && name[0] == '#' && 16 * hexDigit(name[1]) + hexDigit(name[2]) == c;
    if (!isEscaped && !name.starts_with(c)) return false;
    name.remove_prefix(isEscaped ? 3 : 1);
  }
  return true;
}

// MuPDF takes a dictionary for a trailer that it reads by its words, and goes by the last one.
bool hasKeyOfTrailer(std::string_view text) {
  if (text.find("<<") == text.npos) return false;
  for (size_t name = text.find('/'); name != text.npos; name = text.find('/', name + 1))
    for (const std::string_view key : {"/Root", "/Encrypt", "/Info", "/ID"})
      if (beginsWith(text.substr(name), key)) return true;
  return false;
}

// Nobody is led astray who overlooks the head of a stream, and reads its data as objects.
bool isHarmlessAsObjects(std::string_view data) {
  return data.find("<<") == data.npos && closesItsStrings(data) &&
         std::ranges::count(data, '(') == std::ranges::count(data, ')');
}

}  // namespace

std::vector<size_t> headsFoundByPoppler(std::string_view text) {
  constexpr std::string_view kEnd = "endobj";
  std::vector<size_t> heads;
  Lines lines(text);
  while (const std::optional<std::string_view> line = lines.next()) {
    std::string_view rest = behindSpaces(*line);
    do {
      const size_t end = std::min(rest.size(), rest.find(kEnd));
      std::string_view here = rest.substr(0, end);
      rest = behindSpaces(rest.substr(std::min(rest.size(), end + kEnd.size())));
      const size_t place = static_cast<size_t>(here.data() - text.data());
      const bool isPositive = here.find_first_not_of('0') < here.find_first_not_of("0123456789");
      if (isPositive && takeNumber(here, rest, lines) && takeNumber(here, rest, lines) &&
          here.starts_with("obj"))
        heads.push_back(place);
    } while (!rest.empty());
  }
  return heads;
}

Search::Search(const StoredObjects& objects, i64 from)
    : file_(objects.file()), isEncrypted_(objects.reader().encryption()), at_(from) {
  const i64 start = std::max<i64>(0, from - i64{kLongestLine});
  text_ = file_.read(start, static_cast<size_t>(from - start));
  text_.erase(0, text_.find_last_of("\r\n") + 1);
}

std::string Search::readUpTo(i64 place) {
  std::string text = file_.read(at_, static_cast<size_t>(place - at_));
  text_ += text;
  at_ = place;
  return text;
}

// What stands in the line of a mark that ends the file passes for a comment.
void Search::pass(const StoredObject& object, bool beginsLine) {
  readUpTo(object.start);
  if (beginsLine) heads_.push_back(text_.size());
  const std::string text = readUpTo(object.isStream() ? object.data : object.end);
  const std::string_view value =
      std::string_view(text).substr(static_cast<size_t>(object.value - object.start));
  const bool isReadByWords = !beginsLine || !behindSpaces(value).starts_with("<<");
  require(closesItsStrings(text) && !(isReadByWords && hasKeyOfTrailer(text)), kMisread);
  const bool isSection = object.type == StoredObject::Type::kCrossReferences;
  require(hasTypeOfCrossReferences(text) == isSection, kMisread);
  if (object.isStream()) passStream(object, text, beginsLine);
}

void Search::passStream(const StoredObject& stream, const std::string& head, bool beginsLine) {
  // MuPDF takes a blank there for data, and then the length for a wrong one.
  require(head.ends_with("stream\n") || head.ends_with("stream\r\n") || head.ends_with("stream\r"), kMisread);
  std::string piece;
  for (at_ = stream.data; at_ < stream.endMark; at_ += std::ssize(piece)) {
    piece = file_.read(at_, static_cast<size_t>(std::min(kPiece, stream.endMark - at_)));
    require(stream.type == StoredObject::Type::kCrossReferences || !hasTypeOfCrossReferences(piece),
            kMisread);
    require(beginsLine || isHarmlessAsObjects(piece), kMisread);
    require(headsFoundByPoppler(piece).empty(), kMisread);
  }
  require(stream.isDeflated || isEncrypted_ || popplerFindsEndBehind(piece), kMisread);
  // Ghostscript overlooks the end behind these.
  require(!piece.ends_with("endstr"), kMisread);
}

void Search::end(i64 to) {
  readUpTo(to);
  require(headsFoundByPoppler(text_) == heads_, kMisread);
}

}  // namespace host::cos
