// The operations of the "CoreTool" table on objects, revisions and permission entries, and a few that stand
// near them.
#include <sys/time.h>

#include <algorithm>
#include <ctime>

#include "host/api/core.h"
#include "host/api/coretool.h"
#include "host/api/pdmodel.h"
#include "host/api/support.h"
#include "host/core/files.h"
#include "host/core/memory.h"
#include "host/core/provide.h"
#include "host/cos/revisions.h"
#include "host/values/text.h"

namespace host::cos {
namespace {

// --- objects and revisions ------------------------------------------------------------------------

u32 cosObjGetID(CosObj obj) {
  _t_CosDoc* const doc = documentOf(obj);
  // 0 means a direct object as well as one that the document gives no handle for, so callers can't
  // tell these apart.
  return doc && doc->handle(obj.slot) != CosObj{} ? doc->objects.unread(obj.slot).number : 0;
}

u16 cosObjGetGeneration(CosObj obj) { return hostCos_ObjGetGeneration(obj); }

HostBool cosObjIsCompressed(CosObj obj) {
  const u32 number = cosObjGetID(obj);
  // A number other than 0 proves that the object has a document, so documentOf isn't null here. An
  // object without an entry counts as not compressed.
  const Entry* entry = number ? documentOf(obj)->reader.references().find(number) : nullptr;
  return entry && entry->kind == Entry::Kind::kCompressed;
}

CosObj cosDocGetObjByID(_t_CosDoc* doc, u32 objectNumber) {
  requireOpen(doc);
  // Memory comes first: it also knows numbered objects that have no entry in the file's
  // cross-references.
  if (const Slot known = doc->objects.find(objectNumber)) return doc->handle(known);
  const Entry* entry = doc->reader.references().find(objectNumber);
  // The entry's own generation is passed, so the lookup isn't refused for a wrong one. An entry
  // that isn't in use leads to slot 0.
  return entry ? doc->handle(doc->objects.reference(objectNumber, entry->generation)) : CosObj{};
}

void cosDocGetChangedObjects(_t_CosDoc* doc, ChangedObjects* record) {
  requireOpen(doc);
  const Changes changes = changesSince(*doc, record->revisionEOF);
  const auto give = [](const std::vector<ObjId>& ids, ObjId*& out, i32& count) {
    count = static_cast<i32>(ids.size());
    const std::string_view bytes(reinterpret_cast<const char*>(ids.data()), ids.size() * sizeof(ObjId));
    // The vectors end with this call, so the ids go out in blocks of their own. An empty list
    // gives a null pointer and the count 0.
    out = ids.empty() ? nullptr : reinterpret_cast<ObjId*>(newBlock(bytes));
  };
  give(changes.added, record->added, record->numAdded);
  give(changes.changed, record->changed, record->numChanged);
  give(changes.deleted, record->deleted, record->numDeleted);
}

void cosObjRevert(CosObj obj) {
  _t_CosDoc* const doc = documentOf(obj);
  // Unlike cosObjGetID, which answers 0, this one throws when there is no object.
  if (!doc || doc->handle(obj.slot) == CosObj{}) throw HostError{kErrFailed, "no object to read anew"};
  doc->revert(obj.slot);
}

void cosDocGetVersion(_t_CosDoc* doc, i16* major, i16* minor) {
  requireOpen(doc);
  // The wanted version can raise the reported one but not lower it: with 1.7 in the document and
  // 1.4 wanted, the answer is 1.7.
  const Version version = std::max(doc->version(), doc->wantedVersion);
  *major = version.major;
  *minor = version.minor;
}

void cosDocSetMinorVersion(_t_CosDoc* doc, i16 minor) {
  requireOpen(doc);
  doc->wantedVersion = {1, minor};
}

void cosDocSaveToFile(_t_CosDoc* doc, _t_QSFileRec* file, u32, const HostCosSaveParams* params) {
  requireOpen(doc);
  // The arguments are checked before writeCopy touches the file. The third parameter isn't used.
  if (!file || !params || !params->header) throw HostError{kErrBadParameter, "no file or header to write"};
  writeCopy(doc, *file, params->header);
}

// 1 while bytes of the file are still to come, 0 once all have arrived or without a file.
u32 fileGetStatusFlags(_t_QSFileRec* file) { return file && file->arrived < file->length() ? 1 : 0; }

// --- permission entries -----------------------------------------------------------------------------

Atom permsKey() { return hostCore_AtomFromString("Perms"); }
_t_CosDoc* cosDocOf(_t_PDDoc* doc) { return hostPDModel_DocGetCosDoc(doc); }

void docSetPermsEntry(_t_PDDoc* doc, Atom key, CosObj sigDict) {
  const CosObj catalog = hostCos_DocGetRoot(cosDocOf(doc));
  CosObj perms = hostCos_DictGet(catalog, permsKey());
  // A Perms entry of another type is replaced, just like a missing one.
  if (hostCos_ObjGetType(perms) != kCosDict) {
    perms = hostCos_NewDict(cosDocOf(doc), 0, 1);
    hostCos_DictPut(catalog, permsKey(), perms);
  }
  // The signature's field refers to it too, perhaps only later.
  if (hostCos_ObjGetType(sigDict) == kCosDict && !hostCos_ObjIsIndirect(sigDict))
    documentOf(sigDict)->makeNumbered(sigDict.slot);
  hostCos_DictPut(perms, key, sigDict);
}

void docRemovePermsEntry(_t_PDDoc* doc, Atom key) {
  const CosObj perms = hostCos_DictGet(hostCos_DocGetRoot(cosDocOf(doc)), permsKey());
  if (hostCos_ObjGetType(perms) == kCosDict) hostCos_DictRemove(perms, key);
}

// --- file specifications --------------------------------------------------------------------------------

CosObj fileName(CosObj spec) {
  if (hostCos_ObjGetType(spec) == kCosString) return spec;
  if (hostCos_ObjGetType(spec) != kCosDict) return {};
  // UF holds the name as Unicode text and is preferred; F serves when UF is missing or isn't a
  // string.
  for (const char* key : {"UF", "F"}) {
    const CosObj name = hostCos_DictGet(spec, hostCore_AtomFromString(key));
    if (hostCos_ObjGetType(name) == kCosString) return name;
  }
  return {};
}

_t_QSFileSpec fileSpecFromCosObj(CosObj obj) { return {obj}; }
HostBool fileSpecIsValid(_t_QSFileSpec spec) { return fileName(spec.obj) != CosObj{}; }

_t_QSTextRec* fileSpecGetFileName(_t_QSFileSpec spec) {
  const CosObj name = fileName(spec.obj);
  if (name == CosObj{}) return nullptr;
  i32 length = 0;
  const char* bytes = hostCos_StringValue(name, &length);
  // The length is passed on because a name in UTF-16 can have zero bytes inside. The caller owns
  // the new record.
  return new _t_QSTextRec(readPdfString({bytes, static_cast<size_t>(length)}));
}

// --- layers ------------------------------------------------------------------------------------------------

std::string decimal(QSFixed value) {
  char text[32];
  hostQuenSupport_FixedToCString(value, text, sizeof text, 4);
  return text;
}

CosObj layerXObjects(_t_CosDoc* doc, const _t_QSFixedRect* box, const _t_PDMergeXObjEntryRec* first) {
  const auto atom = [](const std::string& name) { return hostCore_AtomFromString(name.c_str()); };
  std::string content;
  const CosObj layers = hostCos_NewDict(doc, 0, 4);
  // Layers are drawn in list order, so later ones cover earlier ones. An empty list gives a stream
  // without content.
  for (const _t_PDMergeXObjEntryRec* layer = first; layer; layer = layer->next) {
    if (hostCos_ObjGetType(layer->xobject) == kCosNull) continue;
    // The same name links the Do operator to its entry in the XObject dictionary: index 3 gives
    // n3. The indexes must differ, or one layer would replace another there.
    const std::string name = "n" + std::to_string(layer->index);
    const _t_QSFixedMatrix& m = layer->matrix;
    // q and Q keep each layer's matrix from adding to the next one's.
    content += "q ";
    // The order is that of the operands of cm: a b c d, then the translation h v.
    for (const QSFixed value : {m.a, m.b, m.c, m.d, m.h, m.v}) content += decimal(value) + ' ';
    content += "cm /" + name + " Do Q\n";
    hostCos_DictPut(layers, atom(name), layer->xobject);
  }

  const CosObj attributes = hostCos_NewDict(doc, 0, 3);
  const CosObj corners = hostCos_NewArray(doc, 0, 4);
  const QSFixed values[] = {box->left, box->bottom, box->right, box->top};
  for (i32 i = 0; i < 4; ++i) hostCos_ArrayPut(corners, i, hostCos_NewFixed(doc, 0, values[i]));
  const CosObj procedures = hostCos_NewArray(doc, 0, 1);
  hostCos_ArrayPut(procedures, 0, hostCos_NewName(doc, 0, atom("PDF")));
  const CosObj resources = hostCos_NewDict(doc, 0, 2);
  hostCos_DictPut(resources, atom("ProcSet"), procedures);
  hostCos_DictPut(resources, atom("XObject"), layers);
  hostCos_DictPut(attributes, atom("BBox"), corners);
  hostCos_DictPut(attributes, atom("Resources"), resources);

  _t_QSStmRec* const source =
      hostQuenSupport_MemReadStreamOpen(content.data(), static_cast<u32>(content.size()));
  // Closes the source on every way out, also when hostCos_NewStream throws. Declared after
  // content, it goes first, while the bytes it was opened on still exist.
  const std::unique_ptr<_t_QSStmRec, void (*)(_t_QSStmRec*)> closed(
      source, [](_t_QSStmRec* stream) { hostQuenSupport_StreamClose(stream); });
  return hostCos_NewStream(doc, 1, source, 0, 1, attributes, {}, -1);
}

// --- time
// ----------------------------------------------------------------------------------------------------

void getLocalTime(_t_QSTimeRec* out) {
  timeval now = {};
  gettimeofday(&now, nullptr);
  tm local = {};
  localtime_r(&now.tv_sec, &local);
  // The zone counts half hours east of UTC: 19800 seconds, or +5:30, give 11. The division drops
  // the rest, so +5:45 gives 11 too.
  constexpr int kHalfHour = 1800;
  // tm counts years from 1900 and months from 0, so 124 and 0 become 2024 and 1.
  const int fields[] = {local.tm_year + 1900,
                        local.tm_mon + 1,
                        local.tm_mday,
                        local.tm_hour,
                        local.tm_min,
                        local.tm_sec,
                        static_cast<int>(now.tv_usec / 1000),
                        local.tm_wday,
                        static_cast<int>(local.tm_gmtoff / kHalfHour)};
  // Paired with fields by position, so both lists need the same order and length.
  i16* const members[] = {&out->year,   &out->month,       &out->day,     &out->hour, &out->minute,
                          &out->second, &out->millisecond, &out->weekday, &out->zone};
  for (size_t i = 0; i < std::size(members); ++i) *members[i] = static_cast<i16>(fields[i]);
}

// Pairs each table entry with its function. Saving to a file and to a stream share one.
const Provided provided{
    {hostCoreTool_CosObjGetID, cosObjGetID},
    {hostCoreTool_CosObjGetGeneration, cosObjGetGeneration},
    {hostCoreTool_CosObjIsCompressed, cosObjIsCompressed},
    {hostCoreTool_CosDocGetObjByID, cosDocGetObjByID},
    {hostCoreTool_CosDocGetChangedObjects, cosDocGetChangedObjects},
    {hostCoreTool_CosObjRevert, cosObjRevert},
    {hostCoreTool_CosDocGetVersion, cosDocGetVersion},
    {hostCoreTool_CosDocSetMinorVersion, cosDocSetMinorVersion},
    {hostCoreTool_CosDocSaveToFile, cosDocSaveToFile},
    {hostCoreTool_CosDocSaveToStream, cosDocSaveToFile},
    {hostCoreTool_FileGetStatusFlags, fileGetStatusFlags},
    {hostCoreTool_DocSetPermsEntry, docSetPermsEntry},
    {hostCoreTool_DocRemovePermsEntry, docRemovePermsEntry},
    {hostCoreTool_FileSpecFromCosObj, fileSpecFromCosObj},
    {hostCoreTool_FileSpecIsValid, fileSpecIsValid},
    {hostCoreTool_FileSpecGetFileName, fileSpecGetFileName},
    {hostCoreTool_LayerXObjects, layerXObjects},
    {hostCoreTool_GetLocalTime, getLocalTime},
};

}  // namespace
}  // namespace host::cos
