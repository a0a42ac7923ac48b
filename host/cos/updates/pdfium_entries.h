// How PDFium joins the cross-references of all revisions: the newest entry of an object doesn't always win.
#pragma once

#include "host/cos/updates/stored_objects.h"

namespace host::cos {

// Raises kErrFailed when it doesn't, or when PDFium would repair the file, for something that was written
// since the signed revision, which has this age.
void checkPdfiumEntries(StoredObjects& objects, i32 signedAge);

}  // namespace host::cos
