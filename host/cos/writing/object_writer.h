// Writes the objects of a document into a file, one after the other, and notes where each stands.
#pragma once

#include <optional>
#include <unordered_map>
#include <vector>

#include "host/cos/document_state.h"
#include "host/cos/file_output.h"
#include "host/cos/object_text.h"
#include "host/cos/plain_reader.h"
#include "host/cos/writing/next_signer.h"
#include "host/cos/writing/object_packer.h"
#include "host/cos/writing/wanted_objects.h"

namespace host::cos {

class ObjectWriter {
 public:
  ObjectWriter(_t_CosDoc& doc, FileOutput& output, WantedObjects& wanted)
      : doc_(doc), output_(output), wanted_(wanted) {}

  // The objects are for a new file, not for an update of one.
  void beginFile(bool hasObjectStreams);
  void write(ObjectStore& store, Slot slot);
  // Writes an object that the reader has just found, as it stands in the old file. False when it has to be
  // read for that, also because it refers to something that is gone.
  bool takeOver(PlainReader& old, const Entry& entry);
  // In place of an object that is gone.
  void writeNull(const Entry& entry);
  // Writes what is still to go into an object stream.
  void finish() { packer_.finish(); }

  // For objects, and the trailer.
  ObjectText textOf(ObjectStore& store);

  // Of everything that was written. Others add what there is besides.
  std::vector<Entry> entries;

  struct Span {
    CosObj obj;
    i64 offset, length;
  };
  // Of every patchable object.
  std::vector<Span> spans;

  struct WrittenStream {
    i64 offset = 0, length = 0;
    Cipher cipher;
  };
  // The document's own, by their numbers.
  std::unordered_map<u32, WrittenStream> streams;

 private:
  void enter(u32 number, u16 generation);
  void beginObject(u32 number, u16 generation);
  bool takeOverStream(PlainReader& old, const Entry& entry);
  bool holdsKey(const Object& object);
  bool pack(ObjectStore& store, Slot slot);
  bool pack(u32 number, std::string_view text, const PlainObject& object);
  bool wasPackedSinceSigned(u32 number);
  void writeData(const std::shared_ptr<const StreamData>& data, const WrittenStream& place);
  void copy(const FileBytes& file, i64 offset, i64 length);

  _t_CosDoc& doc_;
  FileOutput& output_;
  WantedObjects& wanted_;
  ObjectPacker packer_{doc_, output_, entries};
  bool isUpdate_ = true;
  std::optional<NextSigner> nextSigner_;  // for a new file with object streams
  std::string piece_;
};

}  // namespace host::cos
