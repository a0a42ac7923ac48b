#include "plugin/modanalysis/records/summaries.h"

#include <algorithm>

namespace modanalysis {
namespace {

// Null when it has none of this kind.
template <class Record>
const Record* firstOf(const Changes<Record>& object, VRModType modType) {
  const auto found = std::ranges::find(object.changes, modType, &Record::modType);
  return found == object.changes.end() ? nullptr : &*found;
}

u32 countOf(const auto& objects, VRModType modType) {
  return static_cast<u32>(
      std::ranges::count_if(objects, [&](const auto& entry) { return firstOf(entry.second, modType); }));
}

void countPages(const miMap<RecordKey, _t_OnePageModStruct>& pages, VRModType modType, u32& ordinary,
                u32& spawned) {
  for (const auto& [key, page] : pages)
    if (const _t_PageModDetails* first = firstOf(page, modType)) ++(first->isSpawned ? spawned : ordinary);
}

// Current objects first, then deleted ones. Those that were only examined have no entry.
template <class Map, class Summarize>
void summarizeAll(const Map& current, const Map& deleted, Summarize summarize) {
  for (const Map* objects : {&current, &deleted})
    for (const auto& [key, object] : *objects)
      if (!object.changes.empty()) summarize(key, object);
}

template <class Entry, class Count>
void handOut(miVector<Entry>& entries, Entry*& array, Count& count) {
  array = entries.empty() ? nullptr : entries.data();
  count = static_cast<Count>(entries.size());
}

_t_OneAnnotModSummary summarizeAnnot(const RecordKey& key, const _t_AnnotModDetails& record, i32 pageIndex) {
  return {key.id.objectNumber, key.id.generation, record.modType,         record.subtype,
          pageIndex,           record.name,       record.textPropertyAtom};
}

}  // namespace

_t_ModificationSummary CreateModSummary(const ChangeRecords& records) {
  _t_ModificationSummary summary;
  summary.formFieldsCreated = countOf(records.fieldChanges, kModCreated);
  summary.formFieldsDeleted = countOf(records.deletedFieldChanges, kModDeleted);
  summary.formFieldsFilledIn = countOf(records.fieldChanges, kModFilledIn);
  for (const auto& [name, field] : records.fieldChanges)
    summary.formFieldsModified += firstOf(field, kModModified) && !field.allowedOnly();
  const auto countAnnots = [&](const auto& annots, VRModType modType) {
    return countOf(annots, modType) + countOf(records.undoneAnnotChanges, modType);
  };
  summary.annotsCreated = countAnnots(records.annotChanges, kModCreated);
  summary.annotsDeleted = countAnnots(records.deletedAnnotChanges, kModDeleted);
  summary.annotsModified = countAnnots(records.annotChanges, kModModified);
  countPages(records.pageChanges, kModCreated, summary.numPagesCreated, summary.spawnedPagesCreated);
  countPages(records.pageChanges, kModModified, summary.numPagesModified, summary.spawnedPagesModified);
  countPages(records.deletedPageChanges, kModDeleted, summary.numPagesDeleted, summary.spawnedPagesDeleted);
  summary.numMiscChanges = static_cast<u32>(records.miscChanges.size());
  return summary;
}

DetailedSummary::DetailedSummary(const ChangeRecords& records, bool isDynamicXFA) {
  m_summary.isDynamicXFA = isDynamicXFA;
  if (isDynamicXFA) return;
  summarizeAll(records.fieldChanges, records.deletedFieldChanges,
               [&](const CQSText& name, const auto& field) {
                 m_fields.push_back(SummarizeOneFormFieldChanges(name, field));
               });
  summarizeAll(records.annotChanges, records.deletedAnnotChanges,
               [&](const RecordKey& key, const auto& annot) {
                 const _t_AnnotModDetails& first = annot.changes.front();
                 m_annots.push_back(summarizeAnnot(key, first, first.pageIndex));
               });
  for (const auto& [key, annot] : records.undoneAnnotChanges)
    for (const _t_AnnotModDetails& record : annot.changes)
      m_annots.push_back(summarizeAnnot(key, record, -1));
  summarizeAll(records.pageChanges, records.deletedPageChanges, [&](const RecordKey& key, const auto& page) {
    m_pages.push_back(SummarizeOnePageChanges(key, page));
  });
  for (const _t_OneFileAttachmentModStruct& file : records.attachmentChanges)
    m_attachments.push_back({file.modType, file.name});
  handOut(m_fields, m_summary.fields, m_summary.numFields);
  handOut(m_annots, m_summary.annots, m_summary.numAnnots);
  handOut(m_pages, m_summary.pages, m_summary.numPages);
  handOut(m_attachments, m_summary.attachments, m_summary.numAttachments);
}

// One record says all about a field that came or went, or with which only what is allowed was done.
_t_OneFormFieldModSummary DetailedSummary::SummarizeOneFormFieldChanges(
    const CQSText& name, const _t_OneFormFieldModStruct& field) {
  const _t_FormFieldModDetails& first = field.changes.front();
  miVector<_t_OneFormFieldChange>& changes = m_fieldChanges.emplace_back();
  if (first.modType == kModCreated || first.modType == kModDeleted) {
    changes.push_back(summarize(first));
  } else if (field.allowedOnly()) {
    const _t_FormFieldModDetails* const filledIn = firstOf(field, kModFilledIn);
    changes.push_back(summarize(filledIn ? *filledIn : first));
  } else {
    for (const _t_FormFieldModDetails& record : field.changes) changes.push_back(summarize(record));
  }
  return {static_cast<i32>(changes.size()),
          field.allowedOnly(),
          name,
          changes.data(),
          first.fieldType,
          first.pageIndex};
}

_t_OneFormFieldChange DetailedSummary::summarize(const _t_FormFieldModDetails& record) {
  _t_OneFormFieldChange change;
  change.modType = record.modType;
  change.pageIndex = record.pageIndex;
  if (!record.detail) return change;
  change.hasDetail = 1;
  change.changedObj = record.detail->changedObj;
  change.changedObjModType = record.detail->changedObjModType;
  change.path = keep(record.detail->path);
  change.typeCode = record.detail->typeCode;
  return change;
}

_t_OnePageModSummary DetailedSummary::SummarizeOnePageChanges(const RecordKey& key,
                                                              const _t_OnePageModStruct& page) {
  const _t_PageModDetails& first = page.changes.front();
  return {page.allowedOnly(), key.id.objectNumber, key.id.generation,
          first.modType,      first.isSpawned,     first.isSpawned ? keep(first.templateName) : nullptr};
}

char* DetailedSummary::keep(const CQSText& text) {
  return m_strings.emplace_back(text.getStringCopy(nullptr)).get();
}

}  // namespace modanalysis
