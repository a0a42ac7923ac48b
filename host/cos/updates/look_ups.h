// Readers that follow the cross-references, but mix up the numbers and positions in them.
#pragma once

#include "host/cos/updates/reach.h"

namespace host::cos {

// Raises kErrFailed when something that was written since mixes them up, in what can be reached. The signed
// revision has this age.
void checkLookUps(StoredObjects& objects, const Reach& now, i32 signedAge);

}  // namespace host::cos
