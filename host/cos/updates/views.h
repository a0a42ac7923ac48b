// What other readers show of a file that has grown, once they repair it. They do so for more reasons than
// anyone knows, so none is asked for: each view that shows something else is judged as the document is.
#pragma once

#include "host/cos/reader_view.h"
#include "host/cos/updates/reach.h"

namespace host::cos {

// Only views that differ from what can be reached now, and from what could be when this section was signed;
// those that are certain come first.
std::vector<ReaderView> viewsSince(StoredObjects& objects, size_t signedSection, const Reach& now,
                                   const Reach& then);

}  // namespace host::cos
