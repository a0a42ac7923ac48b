#include "plugin/modanalysis/records/change_records.h"

#include "host/api/pdmodel.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/modanalysis/objects/revision.h"
#include "plugin/modanalysis/objects/scalars.h"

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

}  // namespace modanalysis
