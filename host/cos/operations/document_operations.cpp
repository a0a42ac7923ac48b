// The operations of the "Cos" table on documents, their revisions and offsets.
#include "host/api/error.h"
#include "host/core/provide.h"
#include "host/cos/revisions.h"

namespace host::cos {
namespace {

_t_CosDoc* docCreate(u32) { return create(); }

// A missing header isn't an error: options then keeps its default, and only a header that was
// given replaces it.
_t_CosDoc* docOpenWithParams(const HostCosOpenParams* params) {
  if (!params || !params->path) throw HostError{kErrBadParameter, "no path to open"};
  OpenOptions options;
  if (params->header) options.header = params->header;
  return open(params->path, params->fileSys, options);
}

void docClose(_t_CosDoc* doc) {
  requireOpen(doc);
  close(doc);
}

CosObj docGetRoot(_t_CosDoc* doc) {
  requireOpen(doc);
  return doc->handle(doc->root());
}

CosObj docGetInfoDict(_t_CosDoc* doc) {
  requireOpen(doc);
  return doc->handle(doc->objects.value(doc->trailer, "Info"));
}

// Any value but 0 sets the flag, so 2 counts as dirty just as 1 does.
void docSetDirty(_t_CosDoc* doc, HostBool dirty) {
  requireOpen(doc);
  doc->isDirty = dirty != 0;
}

// The ends are gathered before the first call, so the procedure runs while no loop stands over the
// document's sections. An answer of 0 stops the enumeration and becomes the result; with no
// sections at all the result is 1 and nothing is called.
HostBool docEnumEOFs(_t_CosDoc* doc, Callback<HostBool(_t_CosDoc*, i64, void*)> procedure, void* data) {
  requireOpen(doc);
  std::vector<i64> ends;
  for (const Section& section : doc->reader.references().sections()) {
    // Only neighbours are compared: ends of 900, 900, 1500 are reported as 900, 1500, but 900,
    // 1500, 900 stays as it is.
    if (ends.empty() || ends.back() != section.end) ends.push_back(section.end);
  }
  for (const i64 end : ends) {
    if (!procedure(doc, end, data)) return 0;
  }
  return 1;
}

// Revisions are never compacted here.
HostBool docNoCompactTest(_t_CosDoc*) { return 0; }

// An object without a document, or one that reads as null, is passed over silently. The slot is
// appended at each call, so asking twice lists it twice.
void objMonitorSaveOffset(CosObj obj, i32) {
  _t_CosDoc* const doc = documentOf(obj);
  if (!doc || doc->handle(obj.slot) == CosObj{}) return;
  doc->objects[obj.slot].isPatchable = true;
  doc->patchable.push_back(obj.slot);
}

HostBool objUnchangedSince(CosObj obj, i64 revisionEnd, i32) {
  _t_CosDoc* const doc = documentOf(obj);
  // The order of the tests matters: the document must be known before the slot is looked up in it,
  // and an object that reads as null counts as changed.
  return doc && doc->handle(obj.slot) != CosObj{} && isUnchangedSince(*doc, obj.slot, revisionEnd);
}

const Provided provided{
    {hostCos_DocCreate, docCreate},
    {hostCos_DocOpenWithParams, docOpenWithParams},
    {hostCos_DocClose, docClose},
    {hostCos_DocGetRoot, docGetRoot},
    {hostCos_DocGetInfoDict, docGetInfoDict},
    {hostCos_DocSetDirty, docSetDirty},
    {hostCos_DocEnumEOFs, docEnumEOFs},
    {hostCos_DocNoCompactTestA, docNoCompactTest},
    {hostCos_DocNoCompactTestB, docNoCompactTest},
    {hostCos_ObjMonitorSaveOffset, objMonitorSaveOffset},
    {hostCos_ObjUnchangedSince, objUnchangedSince},
};

}  // namespace
}  // namespace host::cos
