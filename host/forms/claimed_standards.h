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

// Says in a new form, and in those that it draws, what the colours of a device mean. Documents for the
// archive need that unless their output intent says it.
void defineDeviceColours(CosObj newForm);

}  // namespace host
