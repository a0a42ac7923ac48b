#include "host/cos/signed_objects.h"

#include <algorithm>
#include <functional>

#include "host/core/work.h"
#include "host/cos/characters.h"
#include "host/cos/document_state.h"
#include "host/cos/text_window.h"

namespace host::cos {
namespace {

// Most of a large file is the data of a few streams, which nobody needs to read for this.
constexpr i64 kLargeObject = 1 << 16;

// Old copies of objects too: what stands in one belongs to no other.
std::vector<const Entry*> inFileOrder(const CrossReferences& references, i64 fileSize) {
  std::vector<const Entry*> objects;
  for (const Entry& entry : references.entries())
    if (entry.kind == Entry::Kind::kPlain && entry.place >= 0 && entry.place < fileSize)
      objects.push_back(&entry);
  std::ranges::sort(objects, {}, &Entry::place);
  return objects;
}

// Where the data of a stream begins, -1 for any other object.
i64 dataOf(const FileBytes& file, i64 object) {
  constexpr size_t kUsualHead = 1 << 10;
  TextWindow window(file, object, kUsualHead);
  const size_t value = window.scan(0, [](Scanner& head) {
    return head.integer() && head.integer() && head.take("obj") ? head.position() : std::string::npos;
  });
  const size_t end = value == std::string::npos ? value : window.endOfObject(value);
  if (end == std::string::npos) return -1;
  const std::optional<size_t> data = window.scan(end, std::mem_fn(&Scanner::streamStart));
  return data ? object + static_cast<i64>(*data) : -1;
}

constexpr std::string_view kName = "/ByteRange";
constexpr size_t kLongestName = 3 * kName.size();  // with all letters escaped

// Whether the name around an escape is this one. Nobody writes it so but to hide a signature.
bool isEscapedByteRange(std::string_view text, size_t escape) {
  const size_t slash = text.rfind('/', escape);
  if (slash == text.npos || escape - slash > kLongestName) return false;
  std::string name;
  for (size_t at = slash; at < text.size() && name.size() < kName.size(); ++at) {
    const int high = text[at] == '#' && at + 2 < text.size() ? hexDigit(text[at + 1]) : -1;
    const int low = high >= 0 ? hexDigit(text[at + 2]) : -1;
    name += low >= 0 ? static_cast<char>(16 * high + low) : text[at];
    if (low >= 0) at += 2;
  }
  return name == kName;
}

// Calls procedure(place) for each /ByteRange between two places.
template <class Procedure>
void eachByteRange(const FileBytes& file, i64 from, i64 to, Procedure procedure) {
  constexpr i64 kPiece = 1 << 16;
  // Many names begin with a slash, and few with a B.
  constexpr std::string_view kSought = kName.substr(1);
  std::string piece(static_cast<size_t>(std::min(to - from, kPiece + i64{kLongestName})), '\0');
  for (; from < to; from += kPiece) {
    const size_t wanted = std::min(piece.size(), static_cast<size_t>(to - from));
    work.spend(static_cast<i64>(wanted));
    const std::string_view text(piece.data(), file.read(from, piece.data(), wanted));
    for (size_t at = 0; (at = text.find(kSought, at + 1)) != text.npos;)
      if (text[at - 1] == kName[0]) procedure(from + static_cast<i64>(at) - 1);
    for (size_t at = 0; (at = text.find('#', at + 1)) != text.npos;)
      if (isEscapedByteRange(text, at)) procedure(from + static_cast<i64>(at));
  }
}

}  // namespace

std::vector<CosObj> objectsWithByteRange(_t_CosDoc* doc) {
  if (!doc->reader.file()) return {};
  const FileBytes& file = *doc->reader.file();
  const i64 size = file.size();
  const CrossReferences& references = doc->reader.references();
  const std::vector<const Entry*> objects = inFileOrder(references, size);
  std::vector<CosObj> found;
  const auto noteHolder = [&](i64 place) {
    const auto next = std::ranges::upper_bound(objects, place, {}, &Entry::place);
    if (next == objects.begin()) return;
    const Entry& holder = **std::prev(next);
    if (references.find(holder.number) == &holder)
      found.push_back(doc->handle(doc->objects.reference(holder.number, holder.generation)));
  };

  i64 from = 0;
  for (size_t i = 0; i < objects.size(); ++i) {
    const i64 end = i + 1 < objects.size() ? objects[i + 1]->place : size;
    if (end - objects[i]->place < kLargeObject) continue;
    const i64 data = dataOf(file, objects[i]->place);
    if (data < 0) continue;
    eachByteRange(file, from, data, noteHolder);
    from = end;
  }
  eachByteRange(file, from, size, noteHolder);
  return found;
}

}  // namespace host::cos
