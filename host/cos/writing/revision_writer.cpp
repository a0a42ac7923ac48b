#include "host/cos/writing/revision_writer.h"

#include <algorithm>
#include <unordered_set>

#include "host/api/support.h"
#include "host/cos/cross_reference_writer.h"
#include "host/cos/stream_data.h"

namespace host::cos {
namespace {

// Readers want one unbroken table in a new file. Larger gaps than this would only make it long.
constexpr u32 kLargestGap = 1000, kMostFreeNumbers = 100'000;
constexpr u16 kNeverUsed = 0xFFFF;  // the generation of free numbers that stay free

bool hasCompressed(const std::vector<Entry>& entries) {
  return std::ranges::any_of(entries,
                             [](const Entry& entry) { return entry.kind == Entry::Kind::kCompressed; });
}

}  // namespace

void RevisionWriter::appendChanges(const std::vector<CosObj>& watched) {
  const FileReader& reader = doc_.reader;
  base_ = reader.base();
  const std::string last = reader.file()->read(output_.position() - 1, 1);
  if (last != "\n" && last != "\r") output_.write("\n");
  for (const u32 number : changedNumbers(watched)) writeObject(number);
  objects_.finish();
  if (reader.isRebuilt()) return endRepairedFile();

  // iText calls a file damaged in which tables and streams take turns.
  const Section& newest = reader.references().sections().front();
  if (!newest.isStream && hasCompressed(reader.references().entries()))
    leaveNothingToSeek();
  else
    listFreed();
  endRevision(newest.isStream, newest.start - base_);
}

// What changed, and what has to be written again for another reason.
std::vector<u32> RevisionWriter::changedNumbers(const std::vector<CosObj>& watched) {
  std::vector<Slot> slots = doc_.newObjects();
  slots.insert(slots.end(), doc_.changed.begin(), doc_.changed.end());
  for (const CosObj& obj : watched) {
    const Slot owner = obj.document == doc_.number ? doc_.owner(obj.slot) : 0;
    if (doc_.objects.unread(owner).isInFile && !doc_.changed.contains(owner)) slots.push_back(owner);
  }
  std::vector<u32> numbers;
  for (const Slot slot : slots) numbers.push_back(doc_.objects.unread(slot).number);
  for (const u32 number : doc_.reader.unfinished()) {
    const Slot slot = doc_.objects.find(number);
    if (!slot || doc_.objects.unread(slot).isInFile) numbers.push_back(number);
  }
  std::ranges::sort(numbers);
  numbers.erase(std::ranges::unique(numbers).begin(), numbers.end());
  return numbers;
}

void RevisionWriter::writeAll(const std::string& header) {
  isWhole_ = true;
  const std::deque<Section>& sections = doc_.reader.references().sections();
  const bool hasObjectStreams = !sections.empty() && sections.front().isStream;
  if (doc_.reader.file()) {
    old_.emplace(doc_.reader);
    lost_.emplace(doc_, *old_);
  }
  wanted_.beginFile();
  objects_.beginFile(hasObjectStreams);
  output_.write(header + "\n%\xE2\xE3\xCF\xD3\n");  // a comment that tells programs: this is no text
  trailerText("");                                  // notes what it refers to
  wanted_.each([this](u32 number) { writeObject(number); });
  objects_.finish();
  endRevision(hasObjectStreams, 0);
}

void RevisionWriter::keepOthers() {
  for (Slot slot = 1; slot < doc_.objects.size(); ++slot) {
    const Object& object = doc_.objects.unread(slot);
    if (object.isInFile && !wanted_.contains(object.number)) doc_.objects[slot];
  }
}

void RevisionWriter::writeObject(u32 number) {
  const Slot slot = wanted_.findInMemory(number);
  if (slot && doc_.objects.unread(slot).isRead) return objects_.write(doc_.objects, slot);
  const Entry& entry = *doc_.reader.references().find(number);
  if (takeOver(entry)) return;
  unasked_.clear();
  objects_.write(unasked_, unasked_.reference(number, entry.generation));
}

bool RevisionWriter::takeOver(const Entry& entry) {
  if (!old_) return false;
  const bool isClear = old_->find(entry);
  lost_->note(entry);
  return isClear && !doc_.reader.encryption() && objects_.takeOver(*old_, entry);
}

// --- the end of a revision --------------------------------------------------------------------

void RevisionWriter::renewIdentifier() {
  ObjectStore& objects = doc_.objects;
  const Array* parts = objects[objects.value(doc_.trailer, "ID")].as<Array>();
  Slot permanent = parts && !parts->items.empty() ? parts->items[0] : 0;
  _t_QSUniqueId id;
  if (!hostQuenSupport_NewUniqueId(&id)) return;
  const Slot present = objects.add();
  objects.unread(present).value = String({reinterpret_cast<const char*>(id.bytes), sizeof id.bytes});
  objects.unread(present).isHex = true;
  if (!objects[permanent].as<String>()) {
    permanent = present;
    // The key of an encrypted file is derived from the first string, and was from an empty one.
    if (doc_.reader.encryption()) {
      permanent = objects.add();
      objects.unread(permanent).value = String("");
    }
  }
  const Slot array = objects.add(doc_.trailer);
  objects.unread(array).value = Array{{permanent, present}};
  objects.put(doc_.trailer, doc_.names.id("ID"), array);
}

std::string RevisionWriter::trailerText(const std::string& more) {
  ObjectText text = objects_.textOf(doc_.objects);
  text.content(doc_.trailer);
  text.text.resize(text.text.size() - 2);  // its brackets close behind the rest
  return text.text + more + ">>";
}

void RevisionWriter::endRevision(bool asStream, i64 previous) {
  // A table can't list packed objects. A stream beside it can.
  const bool hasStream = asStream || hasCompressed(entries_);
  const i64 place = output_.position();
  const u32 number = hasStream ? doc_.takeNumber() : 0;
  if (hasStream) entries_.push_back({.number = number, .kind = Entry::Kind::kPlain, .place = place});
  if (asStream && previous == 0)
    entries_.push_back({.generation = kNeverUsed});  // object 0 heads the free ones
  // LibreOffice gives a new object the number that is as large as the count of those listed.
  if (isWhole_) listFreeNumbers({}, 0);
  std::ranges::stable_sort(entries_, {}, &Entry::number);
  const u32 size = std::max(entries_.empty() ? 0 : entries_.back().number,
                            isWhole_ ? 0 : doc_.reader.references().largestNumber()) +
                   1;
  const std::string ownKeys = "/Size " + std::to_string(size);
  std::string more = ownKeys;
  if (previous > 0) more += "/Prev " + std::to_string(previous);

  section_.isStream = asStream;
  section_.start = place;
  if (asStream) {
    section_.trailer = writeStreamOfEntries(number, more);
  } else {
    if (hasStream) {
      writeStreamOfEntries(number, ownKeys);
      more += "/XRefStm " + std::to_string(place - base_);
      section_.start = output_.position();
    }
    output_.write(crossReferenceTable(entries_, base_));
    section_.trailer = trailerText(more);
    output_.write("trailer\n" + section_.trailer + "\n");
  }
  output_.write("startxref\n" + std::to_string(section_.start - base_) + "\n%%EOF\n");
  output_.flush();
  section_.end = output_.position();
}

// Answers its dictionary.
std::string RevisionWriter::writeStreamOfEntries(u32 number, const std::string& more) {
  const CrossReferenceStream stream = crossReferenceStream(entries_, base_);
  std::string dictionary = trailerText(more + stream.keys);
  output_.write(std::to_string(number) + " 0 obj\n" + dictionary + "\nstream\n" + stream.data +
                "\nendstream\nendobj\n");
  return dictionary;
}

void RevisionWriter::listFreed() {
  for (Entry entry : doc_.freed) {
    ++entry.generation;  // whoever uses the number again
    entries_.push_back(entry);
  }
}

// Behind a table, poppler loses compressed objects once a reference leads it to a free one, or when it looks
// for a number that no section lists. It looks for all of them when it meets a long text.
void RevisionWriter::leaveNothingToSeek() {
  for (const Entry& entry : doc_.freed) objects_.writeNull(entry);
  listFreeNumbers(doc_.reader.references().entries(), doc_.reader.highestNumber() + 1);
}

// All below the end that neither this revision nor an earlier one lists.
void RevisionWriter::listFreeNumbers(const std::vector<Entry>& earlier, u32 end) {
  std::vector<u32> listed{end};
  for (const std::vector<Entry>* entries : {&earlier, &std::as_const(entries_)})
    for (const Entry& entry : *entries) listed.push_back(entry.number);
  std::ranges::sort(listed);
  u32 next = 1, count = 0;
  for (const u32 number : listed) {
    if (number - next <= kLargestGap && count < kMostFreeNumbers)
      for (; next < number; ++next, ++count) entries_.push_back({.number = next, .generation = kNeverUsed});
    next = number + 1;
  }
}

// Its own cross-references are of no use: this revision lists everything.
void RevisionWriter::endRepairedFile() {
  listFreed();
  std::unordered_set<u32> listed;
  for (const Entry& entry : entries_) listed.insert(entry.number);
  for (const Entry& entry : doc_.reader.references().entries())
    if (listed.insert(entry.number).second) entries_.push_back(entry);
  // Those that could be read still tell where revisions end.
  const std::deque<Section>& sections = doc_.reader.references().sections();
  if (sections.size() < 2) return endRevision(hasCompressed(entries_), 0);
  endRevision(sections[1].isStream, sections[1].start - base_);
}

// --- afterwards ---------------------------------------------------------------------------------

void RevisionWriter::finish(std::shared_ptr<const FileBytes> file) {
  ObjectStore& objects = doc_.objects;
  if (isWhole_) {
    for (Slot slot = 1; slot < objects.size(); ++slot) {
      objects.unread(slot).isInFile = false;
      if (objects.unread(slot).number && wanted_.contains(objects.unread(slot).number))
        settleInFile(slot, file);
    }
  } else {
    for (const Entry& entry : entries_) {
      const Slot slot = entry.isInUse() ? objects.find(entry.number) : 0;
      if (slot) settleInFile(slot, file);
    }
  }
  settle(doc_.trailer);
  for (const Slot slot : doc_.patchable) objects.unread(slot).isPatchable = false;
  doc_.patchable.clear();
  doc_.changed.clear();
  doc_.freed.clear();
  doc_.isDirty = false;
  doc_.fileLength = output_.position();
  doc_.hasSignature.reset();

  FileReader& reader = doc_.reader;
  if (isWhole_ || reader.isRebuilt()) {
    std::deque<Section> older = isWhole_ ? std::deque<Section>() : reader.references().sections();
    if (!older.empty()) older.pop_front();
    reader.moveTo(std::move(file),
                  CrossReferences(std::move(section_), std::move(entries_), std::move(older)), base_);
  } else {
    reader.moveTo(std::move(file));
    reader.references().add(std::move(section_), std::move(entries_));
  }
}

// What is written is no change any more.
void RevisionWriter::settle(Slot slot) {
  doc_.objects.unread(slot).isChanged = false;
  doc_.objects.eachMember(slot, [&](Slot member) {
    if (!doc_.objects.unread(member).number) settle(member);
  });
}

void RevisionWriter::settleInFile(Slot slot, const std::shared_ptr<const FileBytes>& file) {
  Object& object = doc_.objects.unread(slot);
  object.isInFile = object.isAttached = true;
  settle(slot);
  if (const auto written = objects_.streams.find(object.number); written != objects_.streams.end()) {
    const ObjectWriter::WrittenStream& place = written->second;
    object.as<Stream>()->data = std::make_shared<StreamData>(file, place.offset, place.length, place.cipher);
  }
}

}  // namespace host::cos
