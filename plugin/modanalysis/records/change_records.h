// What an analysis found, in the order in which it did. Nothing is merged: one object may have several
// records.
#pragma once

#include <optional>

#include "host/api/verane.h"
#include "plugin/foundation/text/text.h"
#include "plugin/modanalysis/objects/document_changes.h"
#include "plugin/modanalysis/objects/object_sets.h"

namespace modanalysis {

// Beside the walker's type codes: of what the steps record themselves.
enum : u32 { kTypeCodeOfSteps = 315, kTypeCodeOfXFA = 316 };

// The object that the walk found changed.
struct ModDetail {
  CosObj changedObj;
  VRModType changedObjModType = kModCreated;
  CQSText path;
  u32 typeCode = 0;
};
using Detail = std::optional<ModDetail>;

struct _t_FormFieldModDetails {
  VRModType modType = kModCreated;
  CQSText fieldType;
  i32 pageIndex = -1;
  Detail detail;
};
struct _t_AnnotModDetails {
  VRModType modType = kModCreated;
  Atom subtype = kNoAtom;
  i32 pageIndex = -1;
  CQSText name;
  Atom textPropertyAtom = kNoAtom;
  Detail detail;
};
struct _t_PageModDetails {
  VRModType modType = kModCreated;
  bool isSpawned = false;
  CQSText templateName;
  Detail detail;
};
struct _t_MiscModDetails {
  CPDFObjID id;
  CQSText path;
  VRModType modType = kModCreated;
  u32 typeCode = 0;
};
struct _t_OneFileAttachmentModStruct {
  CQSText name;
  VRModType modType = kModCreated;
};

template <class Record>
struct Changes {
  // Once one check has failed, no later one makes up for it.
  void judge(bool isAllowed) { (isAllowed ? hasPassed : hasFailed) = true; }
  bool allowedOnly() const { return hasPassed && !hasFailed; }

  bool hasPassed = false, hasFailed = false;
  miVector<Record> changes;
};
using _t_OneFormFieldModStruct = Changes<_t_FormFieldModDetails>;
using _t_OneAnnotModStruct = Changes<_t_AnnotModDetails>;
using _t_OnePageModStruct = Changes<_t_PageModDetails>;

// Orders by number, and tells direct objects apart.
struct RecordKey {
  explicit RecordKey(CosObj object) : id(object), slot(id.objectNumber ? 0 : object.slot) {}
  friend auto operator<=>(const RecordKey&, const RecordKey&) = default;
  CPDFObjID id;
  u32 slot = 0;
};

// What was deleted is an object of the signed revision, and has maps of its own.
struct ChangeRecords {
  void AddFormFieldModDetails(CosObj fieldOrWidget, VRModType modType, i32 pageIndex, Detail detail = {});
  void AddAnnotModDetails(CosObj annot, VRModType modType, i32 pageIndex, Detail detail = {});
  // One that came since and is gone, but for its window.
  void AddRemovedCommentOf(CosObj window, i32 pageIndex);
  // A page is spawned when it has the name of a template.
  void AddPageModDetails(CosObj page, VRModType modType, Atom templateName = kNoAtom, Detail detail = {});
  void AddMiscModDetails(const ModDetail& change);
  // Nothing for what is no file specification.
  void AddFileAttachmentModDetails(CosObj fileSpec, VRModType modType);
  // It is a misc change too.
  void AddDocumentChange(DocumentChange change, CosObj object = {});
  // Adds what only these records of the same file have, as another program finds it: filled-in fields, and
  // changes of comments, which were taken back. False when they have anything else that is missing here.
  bool AddFrom(const ChangeRecords& view);

  miMap<CQSText, _t_OneFormFieldModStruct> fieldChanges, deletedFieldChanges;
  miMap<RecordKey, _t_OneAnnotModStruct> annotChanges, deletedAnnotChanges;
  miMap<RecordKey, _t_OneAnnotModStruct> undoneAnnotChanges;  // that only copies in the file still show
  miMap<RecordKey, _t_OnePageModStruct> pageChanges, deletedPageChanges;
  miVector<_t_MiscModDetails> miscChanges;
  miVector<_t_OneFileAttachmentModStruct> attachmentChanges;
  miSet<DocumentChange> documentChanges;
};

}  // namespace modanalysis
