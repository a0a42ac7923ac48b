// Readers that follow the cross-references, but mix up the numbers and positions in them.
#pragma once

#include "host/cos/updates/reach.h"

namespace host::cos {

// Raises kErrFailed when something that was written since this section mixes them up, in what can be reached.
void checkLookUps(StoredObjects& objects, const Reach& now, size_t signedSection);

}  // namespace host::cos
