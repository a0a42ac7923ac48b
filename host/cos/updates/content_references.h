// References in what pages and appearances draw, as in an inline image.
#pragma once

#include "host/cos/updates/reach.h"

namespace host::cos {

// Raises kErrFailed when there is one that may lead to what was written since, which would then be part of a
// page. The signed revision has this age.
void checkContents(StoredObjects& objects, const Reach& now, i32 signedAge);

}  // namespace host::cos
