// How much of a document changed since its last signature. The next one records it as /Changes.
#pragma once

#include "host/api/types.h"
#include "plugin/core/verane_base.h"

class CVeraneDocument;

class CVeraneChanges : public CVeraneBase {
 public:
  // For a signed field what its signature recorded, else counted against the last signed revision.
  CVeraneChanges(CVeraneDocument* document, CosObj field);

  bool HasChanges() const { return m_pagesAltered + m_fieldsAltered + m_fieldsFilled > 0; }
  i32 PagesAltered() const { return m_pagesAltered; }
  i32 FieldsAltered() const { return m_fieldsAltered; }
  // Empty before, filled now.
  i32 FieldsFilled() const { return m_fieldsFilled; }

  // Writes them into the field's signature dictionary, when there are any.
  void CommitChanges(CosObj field) const;

 private:
  void CalculateModificationList(CVeraneDocument* current, CVeraneDocument* signedCopy);

  i32 m_pagesAltered = 0;
  i32 m_fieldsAltered = 0;
  i32 m_fieldsFilled = 0;
};
