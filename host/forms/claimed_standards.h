// What a document says that it conforms to. Whoever adds something to it keeps to that.
#pragma once

#include "host/api/types.h"

namespace host {

// The parts that its metadata names; 0 for none.
struct ClaimedStandards {
  i32 pdfA = 0, pdfUA = 0;

  bool needEmbeddedFonts() const { return pdfA || pdfUA; }
};

ClaimedStandards claimedStandardsOf(_t_CosDoc* document);

}  // namespace host
