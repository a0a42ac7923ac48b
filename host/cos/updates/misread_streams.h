// Streams that some readers take for what had their number before.
#pragma once

#include "host/cos/updates/reach.h"

namespace host::cos {

// Raises kErrFailed when that may happen to something that came since the signed revision, which has this
// age.
void checkMisreadStreams(StoredObjects& objects, const Reach& now, i32 signedAge);

}  // namespace host::cos
