#include "host/cos/updates/search.h"

#include <algorithm>

#include "host/cos/characters.h"
#include "host/cos/poppler_search.h"
#include "host/cos/updates/breach.h"

namespace host::cos {
namespace {

constexpr char kMisread[] = "readers that search the file may find other objects";

constexpr std::string_view kType = "/XRef";

// Whether pdf.js takes an object with this text for a stream of cross-references.
bool hasTypeOfCrossReferences(std::string_view text) {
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

Search::Search(const StoredObjects& objects, i64 from)
    : file_(objects.file()), isEncrypted_(objects.reader().encryption()), from_(from) {}

// What stands in the line of a mark that ends the file passes for a comment.
void Search::pass(const StoredObject& object, bool beginsLine) {
  if (beginsLine) objects_.push_back(object.start);
  const std::string text = read(object.start, object.isStream() ? object.data : object.end);
  Scanner value(text, static_cast<size_t>(object.value - object.start));
  value.skipSpace();
  const bool isReadByWords = !beginsLine || !value.rest().starts_with("<<");
  require(closesItsStrings(text) && !(isReadByWords && hasKeyOfTrailer(text)), kMisread);
  const bool isSection = object.type == StoredObject::Type::kCrossReferences;
  require(isSection || !hasTypeOfCrossReferences(text), kMisread);
  if (object.isStream()) passStream(object, text, beginsLine);
}

void Search::passStream(const StoredObject& stream, const std::string& head, bool beginsLine) {
  // MuPDF takes a blank there for data, and then the length for a wrong one.
  require(head.ends_with("stream\n") || head.ends_with("stream\r\n") || head.ends_with("stream\r"), kMisread);
  // Ghostscript overlooks the end behind these.
  constexpr std::string_view kHalfAnEnd = "endstr";
  require(read(stream.endMark - std::ssize(kHalfAnEnd), stream.endMark) != kHalfAnEnd, kMisread);
  for (i64 at = stream.data; at < stream.endMark; at += kPiece) {
    const std::string piece = read(at, std::min(at + kPiece + std::ssize(kType), stream.endMark));
    require(!hasTypeOfCrossReferences(piece) && (beginsLine || isHarmlessAsObjects(piece)), kMisread);
  }
  // Others may hide it by chance, which counts only where poppler repairs the file. Firefox doesn't deflate
  // cross-references.
  const bool isText = !stream.isDeflated && stream.type == StoredObject::Type::kOther;
  if (isText && !isEncrypted_) streamEnds_.push_back(stream.endMark);
}

void Search::end(i64 to) {
  auto object = objects_.begin(), streamEnd = streamEnds_.begin();
  searchAsPoppler(file_, from_, to, [&](const FoundByPoppler& found) {
    if (found.isObject())
      require(object != objects_.end() && *object++ == found.place, kMisread);
    else if (streamEnd != streamEnds_.end() && *streamEnd == found.place)
      ++streamEnd;
  });
  require(object == objects_.end() && streamEnd == streamEnds_.end(), kMisread);
}

}  // namespace host::cos
