// Readers that repair a file: they search it for objects then, and go by what they find.
#pragma once

#include "host/cos/updates/reach.h"

namespace host::cos {

// Whether they do so with the file as it is.
bool isRepairedByPoppler(StoredObjects& objects, const Reach& now);
bool isRepairedByMuPdf(StoredObjects& objects, const Reach& now);
// Whether it does so for what was appended since this section.
bool isRepairedByGhostscript(StoredObjects& objects, size_t signedSection);

// Raises kErrFailed when they find something in place of the document's objects, those of a file that is
// attached as it is, or words such as "12 5 objects"; or when they read on behind the data of a stream that
// was appended since.
void requireOwnObjects(StoredObjects& objects, const Reach& now, i32 signedAge);
// The same for readers that then take any catalog.
void requireOwnPages(StoredObjects& objects, const Reach& now);

}  // namespace host::cos
