/*
 * Compares two tables of cross-references: the current one, and the one that an EarlierRevision
 * has for the file up to the revision's end. Unsaved work is laid over that from memory: freed,
 * changed and new objects. When the file hasn't grown since the revision, both tables are the same
 * one and memory alone makes a difference. changesSince() lists whole objects, while
 * isUnchangedSince() answers for one slot, which may stand inside a numbered object.
 */
#include "host/cos/revisions.h"

#include <algorithm>
#include <optional>
#include <unordered_set>

#include "host/api/error.h"
#include "host/core/work.h"
#include "host/cos/earlier_revision.h"
#include "host/cos/updates/updates.h"

namespace host::cos {
namespace {

using Numbers = std::unordered_set<u32>;

i64 fileSize(const _t_CosDoc& doc) { return doc.reader.file() ? doc.reader.file()->size() : 0; }

// Ends may differ by one byte.
bool isBeyondFile(const _t_CosDoc& doc, i64 revisionEnd) { return revisionEnd > fileSize(doc) + 1; }

u32 rootNumber(_t_CosDoc& doc) { return doc.objects.unread(doc.root()).number; }

// Calls procedure(const Entry&) for each object that is in use.
template <class Procedure>
void eachInUse(const CrossReferences& references, Procedure procedure) {
  work.spend(std::ssize(references.entries()) * i64{sizeof(Entry)});
  // The table may hold several entries for a number. Only the one that find() gives counts, so
  // that no object is passed twice.
  for (const Entry& entry : references.entries())
    if (entry.isInUse() && references.find(entry.number) == &entry) procedure(entry);
}

bool isInUse(const CrossReferences& references, const Entry& object) {
  const Entry* entry = references.find(object.number);
  // A number that was freed and used again is another object: with 7 0 then and 7 1 now, 7 1 is
  // listed as added and 7 0 as deleted.
  return entry && entry->isInUse() && entry->generation == object.generation;
}

// Object streams and streams of cross-references, by what the reader does with them. /Type may lie.
Numbers carriersOf(const CrossReferences& references) {
  std::unordered_set<i64> starts;
  for (const Section& section : references.sections()) starts.insert(section.start);
  Numbers carriers;
  for (const Entry& entry : references.entries()) {
    if (entry.kind == Entry::Kind::kCompressed) carriers.insert(static_cast<u32>(entry.place));
    if (entry.kind == Entry::Kind::kPlain && starts.contains(entry.place)) carriers.insert(entry.number);
  }
  return carriers;
}

// They carry the document and are none of its objects, unless something refers to them.
void dropCarriers(std::initializer_list<std::vector<ObjId>*> lists, const CrossReferences& references,
                  const StoredObjects& objects) {
  const Numbers all = carriersOf(references);
  Numbers listed;
  for (const std::vector<ObjId>* list : lists)
    for (const ObjId& id : *list)
      if (all.contains(id.number)) listed.insert(id.number);
  // One reference from anywhere keeps a carrier listed. The walk over all references is spared
  // when there is none to decide on.
  if (listed.empty()) return;
  objects.eachReference([&](const Reference& reference) { listed.erase(reference.number); });
  for (std::vector<ObjId>* list : lists)
    std::erase_if(*list, [&](const ObjId& id) { return listed.contains(id.number); });
}

}  // namespace

Changes changesSince(_t_CosDoc& doc, i64 revisionEnd) {
  if (isBeyondFile(doc, revisionEnd)) throw HostError{kErrBadParameter, "revision end beyond the file"};
  std::optional<EarlierRevision> earlier;
  if (hasGrown(doc, revisionEnd)) earlier.emplace(doc, revisionEnd);
  const CrossReferences& now = doc.reader.references();
  const CrossReferences& then = earlier ? earlier->references() : now;
  // When the document has another root than it had then, the present one counts as changed even if
  // its own bytes are old.
  const u32 otherRoot = earlier && earlier->root() != rootNumber(doc) ? rootNumber(doc) : 0;
  Numbers freed;
  for (const Entry& entry : doc.freed) freed.insert(entry.number);

  Changes changes;
  eachInUse(now, [&](const Entry& entry) {
    const bool isWritten = earlier && !earlier->isUntouched(entry);
    // Freed objects are left to the second loop, which goes by the earlier table. One that was
    // both added and freed since the revision thus appears in no list.
    if (freed.contains(entry.number)) return;
    if (!isInUse(then, entry))
      changes.added.push_back({entry.number, entry.generation});
    else if (isWritten || entry.number == otherRoot || doc.changed.contains(doc.objects.find(entry.number)))
      changes.changed.push_back({entry.number, entry.generation});
  });
  eachInUse(then, [&](const Entry& entry) {
    if (freed.contains(entry.number) || !isInUse(now, entry))
      changes.deleted.push_back({entry.number, entry.generation});
  });
  if (earlier) {
    dropCarriers({&changes.added, &changes.changed}, now, doc.updates->objects());
    dropCarriers({&changes.deleted}, then, doc.updates->objects());
  }
  // These come from memory and go behind those of the table, so the list has to be sorted again.
  for (const Slot slot : doc.newObjects())
    changes.added.push_back({doc.objects.unread(slot).number, doc.objects.unread(slot).generation});
  std::ranges::sort(changes.added, {}, &ObjId::number);
  return changes;
}

std::vector<ReaderView> viewsSince(_t_CosDoc& doc, i64 revisionEnd) {
  if (!hasGrown(doc, revisionEnd)) return {};
  const EarlierRevision earlier(doc, revisionEnd);
  return doc.updates->views(revisionEnd);
}

bool isUnchangedSince(_t_CosDoc& doc, Slot slot, i64 revisionEnd) {
  const Slot owner = doc.owner(slot);
  const Object& object = doc.objects.unread(owner);
  if (isBeyondFile(doc, revisionEnd) || !object.isInFile) return false;
  const Entry* entry = doc.reader.references().find(object.number);
  if (!entry) return false;
  if (hasGrown(doc, revisionEnd)) {
    EarlierRevision earlier(doc, revisionEnd);
    const bool isOtherRoot = owner == doc.root() && earlier.root() != object.number;
    if (isOtherRoot || !earlier.isUntouched(*entry) || !earlier.refersAsThen(*entry)) return false;
  }
  // A member goes by its own changes in memory, so that a change beside it in the same object
  // doesn't count. The file makes no such distinction: an owner that was written again has already
  // failed above, with all its members.
  return slot == owner ? !doc.changed.contains(owner) : !doc.hasChanges(slot);
}

}  // namespace host::cos
