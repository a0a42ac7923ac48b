/*
 * Builds the sets of new, modified and deleted objects, either from the host's record of changes
 * or by comparing what two documents lead to. An analysis then marks objects as examined or
 * classified, singly or by walking down from one of them. All sets go by object number and
 * generation, so direct objects can't be told apart in them.
 */
#include "plugin/modanalysis/objects/object_sets.h"

#include <algorithm>

#include "plugin/modanalysis/objects/reading.h"

namespace modanalysis {
namespace {

ObjectIDs idsOf(const ObjId* ids, i32 count) {
  ObjectIDs set;
  for (const ObjId& id : std::span(ids, static_cast<size_t>(count))) set.emplace(id.number, id.generation);
  return set;
}

ObjectIDs idsOf(_t_CosDoc* document) {
  ObjectIDs ids;
  // The visitor always answers 1, so the walk goes below everything; an object that the catalog
  // doesn't lead to gets no entry.
  walkBelow(hostCos_DocGetRoot(document),
            [&](CosObj object) { return EnumIndirectObjectsProc(object, ids); });
  return ids;
}

}  // namespace

bool isSameObject(CosObj now, CosObj before) {
  const CPDFObjID id(now);
  // Without the test for 0, any two direct objects would pass for the same one.
  return id.objectNumber != 0 && id == CPDFObjID(before);
}

bool ObjectSets::isUntouched(CosObj now) const {
  const CPDFObjID id(now);
  // A direct object is never called untouched: that its 0 is missing from the sets says nothing
  // about the object that holds it.
  return id.objectNumber != 0 && !newObjects.contains(id) && !modifiedObjects.contains(id) &&
         !rewrittenObjects.contains(id);
}

bool ObjectSets::isNewBelow(CosObj now) const {
  bool isNew = true;
  walkBelow(now, [&](CCosObj object) {
    // Once an older object turns up, the answer stays false and the walk goes down no further.
    return isNew = isNew && (!object.isIndirect() || newObjects.contains(CPDFObjID(object)));
  });
  return isNew;
}

void ObjectSets::examine(CosObj now) {
  if (const CPDFObjID id(now); modifiedObjects.contains(id)) examinedObjects.insert(id);
}

void ObjectSets::settle(CosObj now, CosObj before) {
  // An object that is neither new nor modified enters no set here, so settling it does no harm.
  if (const CPDFObjID id(now); newObjects.contains(id) || modifiedObjects.contains(id)) {
    examinedObjects.insert(id);
    classifiedObjects.insert(id);
  }
  // Unless it is gone, its number stands for something else now, of which this says nothing.
  if (const CPDFObjID id(before); deletedObjects.contains(id)) classifiedObjects.insert(id);
}

void ObjectSets::classifyBelow(CosObj top, const ObjectIDs& among) {
  walkBelow(top, [&](CCosObj object) {
    const CPDFObjID id(object);
    // The walk passes through direct objects, but stops at indirect ones that are outside the set
    // or already classified. If new object 20 holds a direct array with new 21 and old 5, then 20
    // and 21 are classified and nothing below 5 is visited.
    const bool isFirstTime = among.contains(id) && classifiedObjects.insert(id).second;
    return isFirstTime || !object.isIndirect();
  });
}

ObjectSets BuildInterestingObjectsListEx(_t_CosDoc* document, i64 revisionEOF) {
  ChangedObjects changes;
  // This must be set before the call, which fills in the lists and their counts.
  changes.revisionEOF = revisionEOF;
  hostCoreTool_CosDocGetChangedObjects(document, &changes);
  const HostBlock<ObjId> added(changes.added), changed(changes.changed), deleted(changes.deleted);
  ObjectSets sets;
  sets.newObjects = idsOf(added.get(), changes.numAdded);
  sets.modifiedObjects = idsOf(changed.get(), changes.numChanged);
  sets.deletedObjects = idsOf(deleted.get(), changes.numDeleted);
  return sets;
}

ObjectSets BuildInterestingObjectsList(_t_CosDoc* document, _t_CosDoc* revision) {
  ObjectSets sets;
  sets.deletedObjects = idsOf(revision);
  // All objects of the revision start out as deleted, and each one met again is taken out. With 2,
  // 3, 4 in the revision and 1, 2, 3 in the document, 1 is new, 2 and 3 are modified, and 4 stays
  // deleted.
  for (const CPDFObjID& id : idsOf(document))
    (sets.deletedObjects.erase(id) ? sets.modifiedObjects : sets.newObjects).insert(id);
  return sets;
}

HostBool EnumIndirectObjectsProc(CosObj object, ObjectIDs& ids) {
  if (hostCos_ObjIsIndirect(object)) ids.emplace(object);
  return 1;
}

bool iCollectionVectorHasColl(std::span<const CosObj> collections, CosObj collection) {
  return std::ranges::any_of(collections, [&](CosObj other) { return hostCos_ObjEqual(other, collection); });
}

}  // namespace modanalysis
