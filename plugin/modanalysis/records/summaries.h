// The change records in the two forms that other plug-ins and scripts get.
#pragma once

#include "plugin/modanalysis/records/change_records.h"

namespace modanalysis {

// Counts objects, not records.
_t_ModificationSummary CreateModSummary(const ChangeRecords& records);

// Owns the arrays and strings of a detailed summary. Its texts are those of the records, which must outlive
// it.
class DetailedSummary {
 public:
  // A dynamic XFA form has no entries.
  DetailedSummary(const ChangeRecords& records, bool isDynamicXFA);
  DetailedSummary(const DetailedSummary&) = delete;
  const _t_DetailedModSummary* get() const { return &m_summary; }

 private:
  _t_OneFormFieldModSummary SummarizeOneFormFieldChanges(const CQSText& name,
                                                         const _t_OneFormFieldModStruct& field);
  _t_OneFormFieldChange summarize(const _t_FormFieldModDetails& record);
  _t_OnePageModSummary SummarizeOnePageChanges(const RecordKey& key, const _t_OnePageModStruct& page);
  char* keep(const CQSText& text);

  _t_DetailedModSummary m_summary;
  miVector<_t_OneFormFieldModSummary> m_fields;
  miVector<_t_OneAnnotModSummary> m_annots;
  miVector<_t_OnePageModSummary> m_pages;
  miVector<_t_OneFileAttachmentModSummary> m_attachments;
  miList<miVector<_t_OneFormFieldChange>> m_fieldChanges;
  miList<HostBlock<char>> m_strings;
};

}  // namespace modanalysis
