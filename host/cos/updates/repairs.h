// Readers that repair a file: they search it for objects then, and go by what they find.
#pragma once

#include "host/cos/updates/reach.h"

namespace host::cos {

// Whether they do so with the file as it was when a section was the newest, and could reach so much.
bool isRepairedByPoppler(StoredObjects& objects, size_t section, const Reach& reach);
bool isRepairedByMuPdf(StoredObjects& objects, const Reach& reach);

// Raises kErrFailed when they find something in place of the document's objects, those of a file that is
// attached as it is, or words such as "12 5 objects"; or when they read on behind the data of a stream that
// was appended since.
// When they repaired the file already when it was signed, they found the same there: `then` is what it could
// reach.
void requireOwnObjects(StoredObjects& objects, const Reach& now, i32 signedAge, const Reach* then);

}  // namespace host::cos
