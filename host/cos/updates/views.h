// What other readers may show of a file that has grown. Whatever makes one take another copy of an object, it
// can only take one that stands in the file: so each copy that came since stands in one of the views.
#pragma once

#include "host/cos/reader_view.h"
#include "host/cos/updates/reach.h"

namespace host::cos {

// Since this section was written. Only views that differ from what can be reached now.
std::vector<ReaderView> viewsSince(StoredObjects& objects, size_t signedSection, const Reach& now);

}  // namespace host::cos
