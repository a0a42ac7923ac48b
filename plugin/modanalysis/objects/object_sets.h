// Which objects were added, changed and deleted since a revision, and which of them an analysis has seen to.
#pragma once

#include <compare>
#include <span>

#include "plugin/foundation/base/containers.h"
#include "plugin/foundation/cos/cos_object.h"

namespace modanalysis {

// An indirect object has the same in all revisions. Direct objects all have 0.
struct CPDFObjID {
  CPDFObjID(u32 number, u16 generation) : objectNumber(number), generation(generation) {}
  explicit CPDFObjID(CosObj object)
      : CPDFObjID(hostCoreTool_CosObjGetID(object), hostCoreTool_CosObjGetGeneration(object)) {}
  friend auto operator<=>(const CPDFObjID&, const CPDFObjID&) = default;

  u32 objectNumber = 0;
  u16 generation = 0;
};
using ObjectIDs = miSet<CPDFObjID>;

// Whether these are one indirect object, in two revisions.
bool isSameObject(CosObj now, CosObj before);

struct ObjectSets {
  bool isEmpty() const { return newObjects.empty() && modifiedObjects.empty() && deletedObjects.empty(); }
  // Whether nobody has written this object since, not even with the same content.
  bool isUntouched(CosObj now) const;
  bool isUntouched(CosObj now, CosObj before) const { return isSameObject(now, before) && isUntouched(now); }
  // Whether this object and all that it leads to came since, or are direct.
  bool isNewBelow(CosObj now) const;

  // A step has judged this object of the current document.
  void examine(CosObj now);
  // The one says what the other said: whatever happened to the two objects is no change.
  void settle(CosObj now, CosObj before);
  // The same for all new or deleted objects that hang on this one, which came or went rightly.
  void settleNewBelow(CosObj now) { classifyBelow(now, newObjects); }
  void settleDeletedBelow(CosObj before) { classifyBelow(before, deletedObjects); }

  ObjectIDs newObjects, modifiedObjects, deletedObjects;
  ObjectIDs rewrittenObjects;  // written again, but with equal content; not among the modified ones
  // A comparison stopped at them, so their own step must examine them.
  ObjectIDs referencedModifiedObjects;
  ObjectIDs examinedObjects;
  // The walk can't judge pending objects by their way; they must get classified by another one.
  ObjectIDs pendingObjects, classifiedObjects;

 private:
  void classifyBelow(CosObj top, const ObjectIDs& among);
};

// Asks the host. Unsaved changes count.
ObjectSets BuildInterestingObjectsListEx(_t_CosDoc* document, i64 revisionEOF);

// The same without the host's knowledge of revisions, from the objects that two documents lead to. It can't
// tell what was written: all that both have count as modified.
ObjectSets BuildInterestingObjectsList(_t_CosDoc* document, _t_CosDoc* revision);
HostBool EnumIndirectObjectsProc(CosObj object, ObjectIDs& ids);
bool iCollectionVectorHasColl(std::span<const CosObj> collections, CosObj collection);

}  // namespace modanalysis
