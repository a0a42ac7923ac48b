// PDFium mixes up the numbers of object streams and places in the file.
#pragma once

#include "host/cos/cross_references.h"

namespace host::cos {

// Raises kErrFailed when something that was written since the signed revision, which has this age, makes it
// do so.
void checkPdfiumEntries(const CrossReferences& references, i32 signedAge);

}  // namespace host::cos
