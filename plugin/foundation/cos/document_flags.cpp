#include "plugin/foundation/cos/document_flags.h"

#include "plugin/foundation/base/guard.h"

CKeepPDDocFlags::CKeepPDDocFlags(_t_PDDoc* doc, u32 mask)
    : doc_(doc), mask_(mask), saved_(doc ? hostPDModel_DocGetFlags(doc) : 0) {}

CKeepPDDocFlags::~CKeepPDDocFlags() {
  if (!doc_) return;
  guard(
      [&] {
        hostPDModel_DocSetFlags(doc_, saved_ & mask_);
        hostPDModel_DocClearFlags(doc_, mask_ & ~saved_);
      },
      swallow);
}
