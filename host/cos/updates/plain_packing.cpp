#include "host/cos/updates/plain_packing.h"

#include <algorithm>

#include "host/cos/characters.h"
#include "host/cos/updates/breach.h"
#include "host/cos/updates/deflated_blocks.h"

namespace host::cos {
namespace {

constexpr char kOddData[] = "some readers unpack a stream in another way";
constexpr char kOddStructure[] = "objects or cross-references are packed in an unusual way";
constexpr char kOddEnd[] = "encrypted data or strings end in an unusual way";

// Also behind other filters. Answers whether the data lack an end of their own.
bool requirePlainDeflation(std::shared_ptr<const StreamData> data, const std::vector<Filter>& filters) {
  bool isUnended = false;
  for (const Filter& filter : filters) {
    const bool isFirst = &filter == &filters.front();
    const Blocks blocks = filter.name == "FlateDecode" ? judgeBlocks(data) : Blocks::kProper;
    require(blocks == Blocks::kProper || (blocks == Blocks::kUnended && isFirst), kOddData);
    isUnended |= blocks == Blocks::kUnended;
    if (&filter != &filters.back()) data = std::make_shared<StreamData>(decode(data->bytes(), {filter}));
  }
  return isUnended;
}

// Where readers lie differently in odd encodings, they lose objects.
void requirePlainStructure(const StreamData& data, const std::vector<Filter>& filters) {
  if (filters.empty()) return;
  const Filter& filter = filters.front();
  require(filters.size() == 1 && isDeflated(filters), kOddStructure);
  if (filter.predictor == 1) return;
  require(filter.columns > 0, kOddStructure);
  const std::string rows = decode(data.bytes(), {{.name = filter.name}});
  for (size_t row = 0; row < rows.size(); row += static_cast<size_t>(filter.columns) + 1)
    require(static_cast<u8>(rows[row]) <= 4, kOddStructure);
}

// Ghostscript loses the last word of data without a last block.
bool endsWithSpace(std::string_view text) { return text.empty() || classOf(text.back()) == kSpace; }

void requirePadding(const ObjectStore& values, Slot value, const Cipher& cipher) {
  const Object& object = values.unread(value);
  if (const String* const text = object.as<String>())
    require(text->bytes().empty() || cipher.isPadded(text->bytes()), kOddEnd);
  const Dict* const dict = object.as<Dict>();
  const std::string_view key = dict ? plainEntry(values, *dict) : "";
  const Slot plain = key.empty() ? 0 : dict->get(values.names().id(key));
  values.eachMember(value, [&](Slot member) {
    if (member != plain) requirePadding(values, member, cipher);
  });
}

// The end of a line that parts the data from the word behind; empty when something else does, or nothing.
std::string lineEndBehind(StoredObjects& objects, const StoredObject& stream) {
  const i64 end = stream.data + stream.length, size = stream.endMark - end;
  const std::string gap = size <= 2 ? objects.file().read(end, static_cast<size_t>(size)) : "";
  return gap == "\r\n" || gap == "\n" || gap == "\r" ? gap : "";
}

// Ghostscript goes on in the file behind data without a last block. It fails at a carriage return, and behind
// a short text soon after a line feed: that leaves a forger nothing to choose or to copy, as he could in a
// comment or from a longer text.
bool isReadOn(StoredObjects& objects, const StoredObject& stream, std::shared_ptr<const StreamData> data) {
  constexpr size_t kWordsAndNextHead = 32;
  constexpr i64 kShort = 128;
  const std::string text = objects.file().read(stream.data + stream.length, kWordsAndNextHead);
  return text[0] == '\n' &&
         (stream.length > kShort || !failsBehind(std::move(data), text.substr(0, text.find('%'))));
}

}  // namespace

bool requirePlainPacking(StoredObjects& objects, const StoredObject& stream) {
  ObjectStore& values = objects.values();
  const Slot dict = objects.valueAt(stream.value);
  require(namesItsFilters(values, dict), kOddData);
  Cipher cipher;
  const Encryption* const encryption = objects.reader().encryption();
  if (encryption && stream.type != StoredObject::Type::kCrossReferences)
    cipher = encryption->forStream(values, dict, stream.number, stream.generation);
  const auto data = std::make_shared<StreamData>(objects.reader().file(), stream.data, stream.length, cipher);
  const std::string lineEnd = lineEndBehind(objects, stream);
  // MuPDF also decrypts what else stands behind the data.
  const bool isEncrypted = cipher.method != Cipher::Method::kNone;
  require(
      data->isPadded() && (!isEncrypted || stream.endMark == stream.data + stream.length || !lineEnd.empty()),
      kOddEnd);
  const std::vector<Filter> filters = filtersOf(values, dict);
  if (stream.type != StoredObject::Type::kOther) requirePlainStructure(*data, filters);
  if (!requirePlainDeflation(data, filters)) return true;
  require(!lineEnd.empty(), kOddData);  // MuPDF unpacks all up to the word behind such data
  return !isReadOn(objects, stream, data) && endsWithSpace(decode(data->bytes(), filters));
}

// Cross-references and the encryption itself have plain ones.
void requirePlainStrings(StoredObjects& objects, const StoredObject& object) {
  const FileReader& reader = objects.reader();
  if (!reader.encryption() || object.type == StoredObject::Type::kCrossReferences ||
      object.number == objects.encryptionOf(reader.trailer()))
    return;
  requirePadding(objects.values(), objects.valueAt(object.value),
                 reader.encryption()->forStrings(object.number, object.generation));
}

}  // namespace host::cos
