// The objects of a file as they are spelled there: where they end, what they refer to, and what the parser
// had to forgive. Each is read once, whichever revisions have it. A revision is known by the age of its
// section.
//
// All operations raise kErrFailed for what readers may not agree on.
#pragma once

#include <algorithm>
#include <unordered_map>
#include <vector>

#include "host/cos/file_reader.h"
#include "host/cos/filters.h"
#include "host/cos/parser.h"

namespace host::cos {

struct StoredObject {
  enum class Type : u8 { kOther, kContainer, kCrossReferences };

  u32 number = 0;
  u16 generation = 0;
  Slips slips = 0;
  std::vector<Reference> references;
  std::optional<i32> integer;  // when it is one
  bool isNull = false;
  bool isReference = false;  // nothing else
  // The comment that a reply answers. It may have been removed since: no reader draws anything by that.
  std::optional<Reference> answered;
  // Streams that it has drawn, or the arrays and dictionaries that hold these.
  std::vector<Reference> drawings;

  // Positions in the file, which trailers don't have.
  i64 start = 0, value = 0;  // before and behind "12 0 obj"
  i64 end = 0;               // behind "endobj", or what else ends it
  // A member of an object stream has only the start of that, and its place in the unpacked text.
  i64 container = 0, place = 0;

  // A stream ends where its length says, which may be another in each revision: these and the end are those
  // of the revision that it was last asked for.
  bool isStream() const { return data > 0; }
  i64 data = 0, length = -1, endMark = 0;
  std::optional<i32> ownLength;
  u32 lengthObject = 0;
  Type type = Type::kOther;
  bool isDeflated = false;
  bool isDrawing = false;  // whoever names it
  bool lacksEndobj = false;
};

// Comments, zero bytes as white space, bare carriage returns and what exceeds the limits are common in signed
// objects, and harmless as long as they stay as they were signed.
enum class Spelling { kSigned, kAppended };
void requireSpelling(const StoredObject& object, Spelling spelling);

// Whether each filter of a stream is a name that stands there itself: what it refers to could change later.
bool namesItsFilters(ObjectStore& store, Slot dict);
// That a stream's dictionary leaves no doubt how to decode its data.
void requirePlainFilters(ObjectStore& store, Slot dict);

class StoredObjects {
 public:
  // The reader's file must stay as it is.
  explicit StoredObjects(FileReader& reader) : reader_(reader), bytes_(*reader.file()) {}

  const FileReader& reader() const { return reader_; }
  const FileBytes& file() const { return *reader_.file(); }
  const CrossReferences& references() const { return reader_.references(); }
  // At least so many bytes, fewer only at the end of the file. They stay until the next call of anything
  // here.
  std::string_view bytesAt(i64 place, size_t count) { return bytes_.at(place, count); }
  // What an offset means that points at white space just before something.
  i64 behindSpace(i64 place);
  bool beginsLine(i64 place);

  // Null when no object begins there.
  const StoredObject* at(i64 place, i32 age);
  // The entry is in use.
  const StoredObject& of(const Entry& entry, i32 age);
  // The object of an entry of the whole file, if it was read to its end already; else null.
  const StoredObject* known(const Entry& entry) const;
  // Calls procedure(Reference) for all that these refer to, but for what carries others.
  template <class Procedure>
  void eachReference(Procedure procedure) const;
  // Of an object stream that was just asked for.
  const std::vector<StoredObject>& membersOf(const StoredObject& container);
  // Of a stream that is drawn, unpacked.
  std::string contentOf(const StoredObject& stream);

  // A trailer's text, with the references that readers follow; or by its position in the file a table's
  // trailer.
  StoredObject trailer(std::string_view text);
  StoredObject trailerAt(i64 place);

  // The number of the one that its trailer names, and so many numbers it counts.
  u32 catalogOf(const Section& section);
  i64 sizeOf(const Section& section);
  // The same for the document's information and its encryption; 0 when it names none.
  u32 infoOf(std::string_view trailer);
  u32 encryptionOf(std::string_view trailer);

  // The value that begins there. It and what it holds stay until anything else is read; what it refers to has
  // its number and no value.
  Slot valueAt(i64 place);
  Slot valueOf(std::string_view text);
  Slot valueOf(const StoredObject& object);
  // The same, beside what was read last.
  Slot valueBeside(const StoredObject& object);
  ObjectStore& values() { return store_; }

 private:
  struct AnyObject : ObjectSource {
    bool isInUse(u32, u16) const override { return true; }
    u16 generationOf(u32, u16) const override { return 0; }
    void read(ObjectStore&, Slot) override {}
  };
  struct Members {
    i64 length = 0;
    std::vector<StoredObject> objects;
  };

  template <class Procedure>
  void parseAt(i64 place, Procedure procedure);
  Slot readBeside(Parser& parser);
  Slot readValue(Parser& parser, StoredObject& object);
  void keepAnswered(Slot value, StoredObject& reply);
  void noteDrawings(const Dict& dict, StoredObject& object) const;
  void noteReferences(Slot value, std::vector<Reference>& references) const;
  void readObject(Parser& parser, i64 place, StoredObject& object);
  void noteStream(Slot dict, StoredObject& stream);
  bool beginsSection(i64 place);
  StoredObject* head(i64 place);
  std::optional<i32> lengthOf(const StoredObject& stream, i32 age);
  bool endsRevision(const StoredObject& stream, i64 behindMark);
  void findEnd(StoredObject& stream, i32 age);
  const StoredObject& member(const Entry& entry, i32 age);
  std::string packedData(const StoredObject& stream, ObjectStore& values, Slot dict);
  std::string textOf(const StoredObject& container, Slot dict);
  std::vector<StoredObject> readMembers(const StoredObject& container);

  FileReader& reader_;
  NearbyBytes bytes_;
  NameTable names_;
  // Below these stand streams that are drawn, whatever they say of themselves.
  const NameId drawingKeys_[4] = {names_.id("Contents"), names_.id("AP"), names_.id("CharProcs"),
                                  names_.id("G")};
  AnyObject anyObject_;
  ObjectStore store_{names_, &anyObject_};
  std::vector<Reference> met_;                     // by the parser; objects get a copy of the right size
  std::unordered_map<i64, StoredObject> objects_;  // by their start
  std::unordered_map<i64, Members> members_;       // by that of their object stream
  std::unordered_map<i64, std::string> unpacked_;  // the text of these, once one was read again
};

template <class Procedure>
void StoredObjects::eachReference(Procedure procedure) const {
  const auto visit = [&](const StoredObject& object) {
    if (object.type == StoredObject::Type::kOther) std::ranges::for_each(object.references, procedure);
  };
  for (const auto& [start, object] : objects_) visit(object);
  for (const auto& [start, members] : members_) std::ranges::for_each(members.objects, visit);
}

}  // namespace host::cos
