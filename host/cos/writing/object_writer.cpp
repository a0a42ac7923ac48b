#include "host/cos/writing/object_writer.h"

#include <algorithm>

#include "host/cos/parser.h"
#include "host/cos/safe_forms.h"
#include "host/cos/signature_gaps.h"
#include "host/cos/stream_data.h"

namespace host::cos {
namespace {

constexpr size_t kPiece = 1 << 20;
constexpr i64 kNearby = 1 << 15;  // streams up to this size are read together with what follows them

}  // namespace

void ObjectWriter::beginFile(bool hasObjectStreams) {
  isUpdate_ = false;
  if (hasObjectStreams) nextSigner_.emplace(doc_);
}

ObjectText ObjectWriter::textOf(ObjectStore& store) {
  ObjectText text(store);
  text.keepsReference = [this, &store](Slot member) {
    return wanted_.keeps({store.unread(member).number, store.unread(member).generation});
  };
  if (&store == &doc_.objects) text.catalog = doc_.root();
  text.isUpdate = isUpdate_;
  return text;
}

// The encryption dictionary, which is never encrypted itself.
bool ObjectWriter::holdsKey(const Object& object) {
  return object.number == doc_.objects.unread(doc_.objects.value(doc_.trailer, "Encrypt")).number;
}

void ObjectWriter::write(ObjectStore& store, Slot slot) {
  if (pack(store, slot)) return;
  const Object& object = store[slot];
  const Encryption* const encryption = holdsKey(object) ? nullptr : doc_.reader.encryption();

  ObjectText text = textOf(store);
  if (encryption) text.cipher = encryption->forStrings(object.number, object.generation);

  const Stream* stream = object.as<Stream>();
  WrittenStream place;
  Slot written = slot;
  if (stream) {
    if (encryption)
      place.cipher = encryption->forStream(store, stream->dict, object.number, object.generation);
    if (isUpdate_ && place.cipher.method == Cipher::Method::kNone) written = safeStream(store, slot);
    stream = store[written].as<Stream>();
    const StreamData::Span* stored = stream->data->stored(place.cipher);
    place.length = stored ? stored->length : place.cipher.encryptedLength(stream->data->length());
    text.dataLength = place.length;
  }

  beginObject(object.number, object.generation);
  const i64 start = output_.position();
  text.content(written);
  if (&store == &doc_.objects) {
    for (const ObjectText::Span& span : text.spans)
      spans.push_back({{doc_.number, span.slot}, start + i64(span.offset), i64(span.length)});
  }
  output_.write(text.text);
  if (stream) {
    output_.write("\nstream\n");
    place.offset = output_.position();
    writeData(stream->data, place);
    output_.write("\nendstream");
    if (&store == &doc_.objects && written == slot) streams.emplace(object.number, place);
  }
  output_.write("\nendobj\n");
}

void ObjectWriter::writeNull(const Entry& entry) {
  beginObject(entry.number, entry.generation);
  output_.write("null\nendobj\n");
}

bool ObjectWriter::takeOver(PlainReader& old, const Entry& entry) {
  const PlainObject& object = old.object();
  for (const Reference& reference : object.references())
    if (!wanted_.keeps(reference)) return false;
  if (old.streamStart() >= 0) return takeOverStream(old, entry);
  if (nextSigner_ && entry.generation == 0 && pack(entry.number, object.text(), object)) return true;
  if (old.withNumber().empty()) {
    beginObject(entry.number, entry.generation);
    output_.write(object.text());
  } else {
    enter(entry.number, entry.generation);
    output_.write(old.withNumber());
  }
  output_.write("\nendobj\n");
  return true;
}

bool ObjectWriter::takeOverStream(PlainReader& old, const Entry& entry) {
  const i64 start = old.streamStart(), length = old.streamLength();
  if (length < 0 || length > doc_.fileLength - start) return false;
  Scanner behind(old.bytesAt(start + length, kEndMarkDistance).substr(0, kEndMarkDistance));
  if (!behind.take("endstream") || behind.hasMetEnd()) return false;
  const size_t head = static_cast<size_t>(start - entry.place);
  const size_t nearby = length < kNearby ? static_cast<size_t>(length) : 0;
  const std::string_view text = old.bytesAt(entry.place, head + nearby);
  enter(entry.number, entry.generation);
  output_.write(text.substr(0, head + nearby));
  if (!nearby) copy(*doc_.reader.file(), start, length);
  output_.write("\nendstream\nendobj\n");
  return true;
}

// A file that had object streams gets new ones. Streams, encryption keys and whatever is found again by its
// place in the file stand outside.
bool ObjectWriter::pack(ObjectStore& store, Slot slot) {
  const Object& object = store[slot];
  if (object.as<Stream>() || object.generation > 0 || holdsKey(object)) return false;
  if (isUpdate_ ? !wasPackedSinceSigned(object.number) : !nextSigner_) return false;
  ObjectText text = textOf(store);
  text.content(slot);
  PlainObject plain;
  plain.read(text.text, 0);  // its first entries will do where it can't read all
  return text.spans.empty() && pack(object.number, text.text, plain);
}

bool ObjectWriter::pack(u32 number, std::string_view text, const PlainObject& object) {
  return (isUpdate_ || !nextSigner_->mayChange(number, object)) && packer_.pack(number, text);
}

// Whether the newest copy stands in an object stream that was appended to a signed file. When MuPDF repairs
// the file, it prefers such a copy to all that stand outside, and the signature would lead to another
// document.
bool ObjectWriter::wasPackedSinceSigned(u32 number) {
  const CrossReferences& references = doc_.reader.references();
  const Entry* const entry = references.find(number);
  if (!entry || entry->kind != Entry::Kind::kCompressed || doc_.reader.isRebuilt()) return false;
  const Entry* const container = references.find(static_cast<u32>(entry->place));
  if (!container || container->place < references.sections().back().end) return false;
  return hasSignature(&doc_);
}

void ObjectWriter::enter(u32 number, u16 generation) {
  entries.push_back(
      {.number = number, .generation = generation, .kind = Entry::Kind::kPlain, .place = output_.position()});
}

void ObjectWriter::beginObject(u32 number, u16 generation) {
  enter(number, generation);
  output_.write(ObjectHead(number, generation).text());
  output_.write("\n");
}

void ObjectWriter::writeData(const std::shared_ptr<const StreamData>& data, const WrittenStream& place) {
  if (const StreamData::Span* stored = data->stored(place.cipher)) {
    copy(*stored->file, stored->offset, stored->length);
  } else {
    StreamDataReader reader(data);
    CipherRun encryption(place.cipher, CipherRun::kEncrypt);
    for (std::string piece = reader.next(); !piece.empty(); piece = reader.next())
      output_.write(encryption.process(piece, false));
    output_.write(encryption.process("", true));
  }
  if (output_.position() != place.offset + place.length)
    throw HostError{kErrFileIO, "stream data went missing"};
}

void ObjectWriter::copy(const FileBytes& file, i64 offset, i64 length) {
  piece_.resize(kPiece);
  for (const i64 end = offset + length; offset < end;) {
    const size_t count =
        file.read(offset, piece_.data(), std::min(kPiece, static_cast<size_t>(end - offset)));
    if (count == 0) throw HostError{kErrFileIO, "the file became shorter"};
    output_.write(std::string_view(piece_).substr(0, count));
    offset += static_cast<i64>(count);
  }
}

}  // namespace host::cos
