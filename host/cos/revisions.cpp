#include "host/cos/revisions.h"

#include <algorithm>

#include "host/api/error.h"

namespace host::cos {
namespace {

bool isBeyondFile(const _t_CosDoc& doc, i64 revisionEnd) {
  return revisionEnd > (doc.reader.file() ? doc.reader.file()->size() : 0) + 1;
}

// Cross-references and object streams carry the document, they are none of its objects.
bool isStructure(ObjectStore& store, const Entry& entry) {
  store.clear();
  const Stream* stream = store[store.reference(entry.number, entry.generation)].as<Stream>();
  const Slot type = stream ? store.value(stream->dict, "Type") : 0;
  return store.isName(type, "XRef") || store.isName(type, "ObjStm");
}

bool isFreed(const _t_CosDoc& doc, u32 number) {
  return std::ranges::find(doc.freed, number, &Entry::number) != doc.freed.end();
}

}  // namespace

Changes changesSince(_t_CosDoc& doc, i64 revisionEnd) {
  if (isBeyondFile(doc, revisionEnd)) throw HostError{kErrBadParameter, "revision end beyond the file"};
  const CrossReferences& references = doc.reader.references();
  ObjectStore store(doc.names, &doc.reader);
  Changes changes;
  for (const Entry& now : references.entries()) {
    if (references.find(now.number) != &now) continue;
    const Slot slot = doc.objects.find(now.number);
    const bool isGone = !now.isInUse() || isFreed(doc, now.number);
    if (!isGone && !doc.changed.contains(slot) && !references.isWrittenSince(now, revisionEnd)) continue;
    const Entry* then = references.findAt(now.number, revisionEnd);
    const bool wasThere = then && then->isInUse();
    if (isGone && !wasThere) continue;
    if (!isGone && isStructure(store, now)) continue;
    if (!isGone && wasThere && then->generation == now.generation) {
      changes.changed.push_back({now.number, now.generation});
      continue;
    }
    if (wasThere) changes.deleted.push_back({then->number, then->generation});
    if (!isGone) changes.added.push_back({now.number, now.generation});
  }
  for (const Slot slot : doc.newObjects())
    changes.added.push_back({doc.objects.unread(slot).number, doc.objects.unread(slot).generation});
  std::ranges::sort(changes.added, {}, &ObjId::number);
  return changes;
}

bool isUnchangedSince(_t_CosDoc& doc, Slot slot, i64 revisionEnd) {
  const Slot owner = doc.owner(slot);
  const Object& object = doc.objects.unread(owner);
  if (isBeyondFile(doc, revisionEnd) || !object.isInFile) return false;
  const Entry* entry = doc.reader.references().find(object.number);
  if (!entry || doc.reader.references().isWrittenSince(*entry, revisionEnd)) return false;
  return slot == owner ? !doc.changed.contains(owner) : !doc.hasChanges(slot);
}

}  // namespace host::cos
