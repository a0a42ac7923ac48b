#include "host/cos/signature_gaps.h"

#include <algorithm>
#include <vector>

#include "host/core/work.h"
#include "host/cos/document_state.h"
#include "host/cos/plain_reader.h"

namespace host::cos {
namespace {

// Most of a large file is the data of a few streams, which nobody needs to read for this.
constexpr i64 kLargeObject = 1 << 16;

// Old copies of objects too, since a signature may stand behind one.
std::vector<const Entry*> inFileOrder(const CrossReferences& references, i64 fileSize) {
  std::vector<const Entry*> objects;
  for (const Entry& entry : references.entries())
    if (entry.kind == Entry::Kind::kPlain && entry.place >= 0 && entry.place < fileSize)
      objects.push_back(&entry);
  std::ranges::sort(objects, {}, &Entry::place);
  return objects;
}

constexpr std::string_view kName = "ByteRange";
constexpr size_t kLongestEscaped = 3 * kName.size();
constexpr size_t kReach = 128;  // of the name and the numbers behind it

// The gap of the name behind this slash. Nothing for any other name.
std::optional<i64> gapBehind(std::string_view text, size_t slash) {
  Scanner scanner(text.substr(slash + 1, kReach));
  if (scanner.name() != kName) return std::nullopt;
  scanner.skipSpace();
  if (scanner.peek() != '[') return -1;
  scanner.skip();
  return scanner.integer() ? scanner.integer().value_or(-1) : -1;
}

void findGaps(const FileBytes& file, i64 from, i64 to, std::unordered_set<i64>& gaps) {
  constexpr i64 kPiece = 1 << 16;
  std::string piece(static_cast<size_t>(std::min(to - from, kPiece + i64{kReach})), '\0');
  for (; from < to; from += kPiece) {
    const size_t wanted = std::min(piece.size(), static_cast<size_t>(to - from));
    work.spend(static_cast<i64>(wanted));
    const std::string_view text(piece.data(), file.read(from, piece.data(), wanted));
    const auto look = [&](size_t slash) {
      if (slash >= kPiece) return;  // the next piece has all of it
      if (const std::optional<i64> gap = gapBehind(text, slash)) gaps.insert(*gap);
    };
    // Many names begin with a slash, and few with a B.
    for (size_t at = 0; (at = text.find(kName, at + 1)) != text.npos;)
      if (text[at - 1] == '/') look(at - 1);
    // Nobody escapes this one but to hide a signature.
    for (size_t at = 0; (at = text.find('#', at + 1)) != text.npos;) {
      const size_t near = at - std::min(at, kLongestEscaped);
      if (const size_t slash = text.substr(near, at - near).rfind('/'); slash != text.npos)
        look(near + slash);
    }
  }
}

}  // namespace

std::unordered_set<i64> signatureGaps(_t_CosDoc* doc) {
  std::unordered_set<i64> gaps;
  if (!doc->reader.file()) return gaps;
  const FileBytes& file = *doc->reader.file();
  const i64 size = file.size();
  const std::vector<const Entry*> objects = inFileOrder(doc->reader.references(), size);
  PlainReader reader(doc->reader);
  i64 from = 0;
  for (size_t i = 0; i < objects.size(); ++i) {
    const i64 end = i + 1 < objects.size() ? objects[i + 1]->place : size;
    if (end - objects[i]->place < kLargeObject) continue;
    // A length that stands elsewhere may have been changed since a signature, to hide that.
    const i64 data = reader.find(*objects[i]) ? reader.streamStart() : -1;
    if (data < from || data > end) continue;
    findGaps(file, from, data, gaps);
    from = data + std::clamp<i64>(reader.streamLength(), 0, end - data);
  }
  findGaps(file, from, size, gaps);
  return gaps;
}

bool hasSignature(_t_CosDoc* doc) {
  if (!doc->hasSignature) doc->hasSignature = !signatureGaps(doc).empty();
  return *doc->hasSignature;
}

}  // namespace host::cos
