// poppler drops the cross-references of a file whose last section is a table once it looks up an object that
// nobody lists, and finds nothing any more that stands in an object stream.
#pragma once

#include "host/cos/updates/reach.h"

namespace host::cos {

// Whether it does that with the file as it was when this section was the newest. A long text makes it look up
// all numbers below /Size.
bool isRebuiltByPoppler(StoredObjects& objects, const Reach& reach, size_t section);

}  // namespace host::cos
