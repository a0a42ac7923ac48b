// Comments that came since a file was signed. Whoever writes one can have it show anything.
#pragma once

#include "host/cos/updates/reach.h"

namespace host::cos {

// Whether the data of streams, by their position, are part of nothing but the looks of such comments.
bool belongToNewComments(const std::vector<i64>& data, StoredObjects& objects, const Reach& now,
                         i32 signedAge);

}  // namespace host::cos
