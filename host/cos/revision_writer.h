// Writes the objects of a document into a file: what changed as a new revision, or everything.
//
// The document itself stays as it is until finish() tells it where its objects stand now; whoever gives up
// before leaves it as it was.
#pragma once

#include <algorithm>
#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "host/cos/document_state.h"
#include "host/cos/file_output.h"
#include "host/cos/object_text.h"
#include "host/cos/plain_reader.h"

namespace host::cos {

// Numbers of objects. They are mostly low, so that a bit for each is little.
class NumberSet {
 public:
  bool contains(u32 number) const {
    return number < kMostObjects ? number < low_.size() && low_[number] : high_.contains(number);
  }
  // False when it was there.
  bool insert(u32 number) {
    if (contains(number)) return false;
    if (number >= kMostObjects) return high_.insert(number).second;
    if (number >= low_.size()) low_.resize(std::max<size_t>(number + 1, 2 * low_.size()));
    return low_[number] = true;
  }

 private:
  std::vector<bool> low_;
  std::unordered_set<u32> high_;
};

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
  // After writeAll(): whether the old file may hold a signature. One is good only at its own place, whoever
  // made it and whatever leads to it, so it would be lost in the new file.
  bool losesSignature();

  struct Span {
    CosObj obj;
    i64 offset, length;
  };
  // Of every patchable object that was written.
  const std::vector<Span>& spans() const { return spans_; }

  // The document's objects stand in this file from now on.
  void finish(std::shared_ptr<const FileBytes> file);

 private:
  struct WrittenStream {
    i64 offset = 0, length = 0;
    Cipher cipher;
  };

  // Small objects on their way into an object stream.
  struct Container {
    u32 number = 0, count = 0;
    std::string index, text;
  };

  bool keepsReference(const ObjectStore& store, Slot slot);
  bool keepsReference(const Reference& reference);
  Slot findInMemory(u32 number) const;
  void writeObject(u32 number);
  void writeObject(ObjectStore& store, Slot slot);
  void enter(u32 number, u16 generation);
  void beginObject(u32 number, u16 generation);
  bool takeOver(const Entry& entry);
  bool mayBeSignature(const Entry& entry);
  bool isUnreadable(const Entry& entry);
  bool takeOverStream(const Entry& entry);
  bool pack(ObjectStore& store, Slot slot);
  bool pack(u32 number, std::string_view text);
  void writeContainer();
  void writeData(const std::shared_ptr<const StreamData>& data, const WrittenStream& place);
  void copy(const FileBytes& file, i64 offset, i64 length);
  void endRevision(bool asStream, i64 previous);
  std::string trailerText(const std::string& more);
  void writeTable();
  std::string streamOfEntries();

  _t_CosDoc& doc_;
  FileOutput& output_;
  ObjectStore unasked_{doc_.names, &doc_.reader};  // objects that nobody has a handle of pass through here
  std::optional<PlainReader> old_;                 // or there, when they can go as they are
  std::string piece_;
  bool isWhole_ = false, packs_ = false;
  i64 base_ = 0;
  Container container_;
  std::vector<u32> waiting_;  // to be written, the last one first
  NumberSet inMemory_;        // most objects of a large file aren't, and this tells faster than the store
  NumberSet noted_;
  NumberSet seen_;  // in the old file, as plain text
  bool hasSeenSignature_ = false;
  bool hasGenerations_ = false;  // then a number alone doesn't tell whether a reference is good
  std::vector<Entry> entries_;
  std::unordered_map<u32, WrittenStream> streams_;
  std::vector<Span> spans_;
  Section section_;
};

}  // namespace host::cos
