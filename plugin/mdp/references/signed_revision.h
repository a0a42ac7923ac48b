// The revision that a signature signed, beside the document as it is now.
#pragma once

#include <optional>

#include "host/api/pdmodel.h"
#include "plugin/foundation/base/containers.h"
#include "plugin/foundation/cos/cos_object.h"

// Lives as long as one verification. Its questions raise when the host can't tell what changed.
class SignedRevision {
 public:
  // Nothing when the signature has no /Contents, or names no range.
  static std::optional<SignedRevision> of(_t_PDDoc* document, CCosDict sigDict);

  i64 end() const { return m_end; }
  bool endsTheFile() const;
  // Whether it ends the file, and nobody has changed an object since.
  bool isWholeDocument() const;
  // Whether the reference, with all that it holds, is still what was signed. What its /Data leads to may have
  // changed.
  bool hasSigned(CCosDict reference) const;
  // Whether the catalog's /DSS or a document time stamp is newer.
  bool hasGainedValidationData() const;

 private:
  SignedRevision(_t_PDDoc* document, i64 end) : m_document(document), m_end(end) {}

  // The numbers of the objects that were added, changed or deleted since.
  const miSet<u32>& touched() const;
  bool isTouched(CosObj object) const;

  _t_PDDoc* m_document;
  i64 m_end;
  mutable std::optional<miSet<u32>> m_touched;
};
