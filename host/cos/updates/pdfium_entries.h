// How PDFium joins the cross-references of all revisions: the newest entry of an object doesn't always win.
#pragma once

#include "host/cos/cross_references.h"

namespace host::cos {

// Raises kErrFailed when it doesn't, or when PDFium would repair the file, for something that was written
// since the signed revision, which has this age.
void checkPdfiumEntries(const CrossReferences& references, i32 signedAge);

}  // namespace host::cos
