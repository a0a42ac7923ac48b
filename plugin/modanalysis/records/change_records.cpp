#include "plugin/modanalysis/records/change_records.h"

#include <algorithm>
#include <map>
#include <tuple>

#include "host/api/pdmodel.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/modanalysis/objects/names.h"
#include "plugin/modanalysis/objects/reading.h"

namespace modanalysis {
namespace {

CQSText fieldTypeOf(CosObj fieldOrWidget) {
  CPDField* const field = hostQuenForm_FieldFromCosObj(fieldOrWidget);
  if (!field) return CQSText(GetInheritedValue(fieldOrWidget, FT_K));
  if (hostQuenForm_FieldIsTerminal(field))
    return CQSText(GetInheritedValue(hostQuenForm_FieldGetCosObj(field), FT_K));
  CQSText type;
  type.set("NonTerminalField");
  return type;
}

Atom textPropertyOf(CosObj annot) {
  char text[4096] = {};
  hostPDModel_AnnotGetTextProperty(annot, text, sizeof text - 2);
  return hostCore_AtomFromString(text);
}

// What an object is: something else under its name or number can't hide behind it.
const CQSText& kindOf(const _t_FormFieldModDetails& record) { return record.fieldType; }
Atom kindOf(const _t_AnnotModDetails& record) { return record.subtype; }
bool kindOf(const _t_PageModDetails& record) { return record.isSpawned; }

// Whether people are told of this. What may happen to any page or field counts as none, and what is new may
// have changed, too.
template <class Record>
bool tells(const Changes<Record>& object, const Record& record) {
  if (record.modType == kModModified && object.allowedOnly()) return false;
  return std::ranges::any_of(object.changes, [&](const Record& known) {
    return kindOf(known) == kindOf(record) &&
           (known.modType == record.modType || known.modType == kModCreated);
  });
}

// Calls procedure(key, record) for each change that only the view tells.
template <class Map, class Procedure>
void eachMissing(const Map& known, const Map& view, Procedure procedure) {
  for (const auto& [key, object] : view) {
    const auto same = known.find(key);
    for (const auto& record : object.changes)
      if (tells(object, record) && !(same != known.end() && tells(same->second, record)))
        procedure(key, record);
  }
}

// Direct comments have other slots in each view, so only the number of those with the same record tells
// whether all are known.
using AlikeComments = std::tuple<VRModType, Atom, i32, CQSText>;
AlikeComments alike(const _t_AnnotModDetails& record) {
  return {record.modType, record.subtype, record.pageIndex, record.name};
}
std::map<AlikeComments, int> countDirect(const miMap<RecordKey, _t_OneAnnotModStruct>& annots) {
  std::map<AlikeComments, int> counts;
  for (const auto& [key, annot] : annots)
    for (const _t_AnnotModDetails& record : annot.changes)
      if (key.slot) ++counts[alike(record)];
  return counts;
}

// Without the object that the record is about, which goes with the view. False when something else has its
// name or number here.
template <class Map, class Key, class Record>
bool add(Map& objects, const Key& key, Record record) {
  record.detail.reset();
  auto& changes = objects[key].changes;
  changes.push_back(std::move(record));
  return kindOf(changes.front()) == kindOf(changes.back());
}

}  // namespace

void ChangeRecords::AddFormFieldModDetails(CosObj fieldOrWidget, VRModType modType, i32 pageIndex,
                                           Detail detail) {
  (modType == kModDeleted ? deletedFieldChanges : fieldChanges)[fieldNameOf(fieldOrWidget)].changes.push_back(
      {modType, fieldTypeOf(fieldOrWidget), pageIndex, std::move(detail)});
}

void ChangeRecords::AddAnnotModDetails(CosObj annot, VRModType modType, i32 pageIndex, Detail detail) {
  (modType == kModDeleted ? deletedAnnotChanges : annotChanges)[RecordKey(annot)].changes.push_back(
      {modType, hostPDModel_AnnotGetSubtype(annot), pageIndex, GetNM(annot), textPropertyOf(annot),
       std::move(detail)});
}

void ChangeRecords::AddRemovedCommentOf(CosObj window, i32 pageIndex) {
  auto& changes = undoneAnnotChanges[RecordKey(entryOf(window, Parent_K))].changes;
  if (changes.empty())
    changes.push_back({kModCreated, hostPDModel_AnnotGetSubtype(window), pageIndex, {}, kNoAtom, {}});
}

void ChangeRecords::AddPageModDetails(CosObj page, VRModType modType, Atom templateName, Detail detail) {
  _t_PageModDetails record{modType, templateName != kNoAtom, {}, std::move(detail)};
  if (record.isSpawned) record.templateName.set(hostCore_AtomGetString(templateName));
  (modType == kModDeleted ? deletedPageChanges : pageChanges)[RecordKey(page)].changes.push_back(
      std::move(record));
}

void ChangeRecords::AddMiscModDetails(const ModDetail& change) {
  miscChanges.push_back(
      {CPDFObjID(change.changedObj), change.path, change.changedObjModType, change.typeCode});
}

void ChangeRecords::AddFileAttachmentModDetails(CosObj fileSpec, VRModType modType) {
  const _t_QSFileSpec spec = hostCoreTool_FileSpecFromCosObj(fileSpec);
  if (!hostCoreTool_FileSpecIsValid(spec)) return;
  CQSText name = CQSText::own(hostCoreTool_FileSpecGetFileName(spec));
  name.ensure();
  attachmentChanges.push_back({std::move(name), modType});
}

void ChangeRecords::AddDocumentChange(DocumentChange change, CosObj object) {
  documentChanges.insert(change);
  AddMiscModDetails(
      {object, kModModified, {}, change == DocumentChange::kXFA ? kTypeCodeOfXFA : kTypeCodeOfSteps});
}

bool ChangeRecords::AddFrom(const ChangeRecords& view) {
  bool isAll = std::ranges::includes(documentChanges, view.documentChanges);
  const auto refuse = [&](const auto&, const auto&) { isAll = false; };
  eachMissing(pageChanges, view.pageChanges, refuse);
  eachMissing(deletedPageChanges, view.deletedPageChanges, refuse);
  eachMissing(deletedFieldChanges, view.deletedFieldChanges, refuse);
  eachMissing(fieldChanges, view.fieldChanges, [&](const auto& name, const auto& record) {
    isAll = isAll && record.modType == kModFilledIn && add(fieldChanges, name, record);
  });
  // One number may have been that of several comments. What became of one that is gone doesn't matter.
  const auto addUndone = [&](const RecordKey& annot, const _t_AnnotModDetails& record) {
    const bool isGone = record.modType == kModModified && deletedAnnotChanges.contains(annot);
    if (!isGone && !tells(undoneAnnotChanges[annot], record)) add(undoneAnnotChanges, annot, record);
  };
  std::map<AlikeComments, int> direct = countDirect(annotChanges), ofView = countDirect(view.annotChanges);
  eachMissing(annotChanges, view.annotChanges, [&](const RecordKey& annot, const _t_AnnotModDetails& record) {
    if (!annot.slot || ofView[alike(record)] > direct[alike(record)]) addUndone(annot, record);
  });
  eachMissing(deletedAnnotChanges, view.deletedAnnotChanges, addUndone);
  return isAll;
}

}  // namespace modanalysis
