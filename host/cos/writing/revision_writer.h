// Writes the objects of a document into a file: what changed as a new revision, or everything.
//
// The document itself stays as it is until finish() tells it where its objects stand now; whoever gives up
// before leaves it as it was.
#pragma once

#include <optional>
#include <vector>

#include "host/cos/writing/lost_signatures.h"
#include "host/cos/writing/object_writer.h"

namespace host::cos {

class RevisionWriter {
 public:
  RevisionWriter(_t_CosDoc& doc, FileOutput& output) : doc_(doc), output_(output) {}

  // Behind what the file holds.
  void appendChanges(const std::vector<CosObj>& watched);
  // Everything that the trailer leads to, behind a header such as "%PDF-1.7".
  void writeAll(const std::string& header);
  // Before a save: the identifier tells the versions of a document apart.
  void renewIdentifier();
  // After writeAll() when the document moves to the new file: objects that have a handle but no place there
  // go on living in memory.
  void keepOthers();
  // After writeAll(): whether the old file may hold a signature, which would be lost in the new one.
  bool losesSignature() { return lost_ && lost_->mayBeAny(); }

  using Span = ObjectWriter::Span;
  // Of every patchable object that was written.
  const std::vector<Span>& spans() const { return objects_.spans; }

  // The document's objects stand in this file from now on.
  void finish(std::shared_ptr<const FileBytes> file);

 private:
  void writeObject(u32 number);
  bool takeOver(const Entry& entry);
  void endRevision(bool asStream, i64 previous);
  std::string trailerText(const std::string& more);
  void listFreeNumbers();
  void settle(Slot slot);
  void settleInFile(Slot slot, const std::shared_ptr<const FileBytes>& file);

  _t_CosDoc& doc_;
  FileOutput& output_;
  WantedObjects wanted_{doc_};
  ObjectWriter objects_{doc_, output_, wanted_};
  std::vector<Entry>& entries_ = objects_.entries;
  ObjectStore unasked_{doc_.names, &doc_.reader};  // objects that nobody has a handle of pass through here
  std::optional<PlainReader> old_;                 // or there, when they can go as they are
  std::optional<LostSignatures> lost_;
  bool isWhole_ = false;
  i64 base_ = 0;
  Section section_;
};

}  // namespace host::cos
