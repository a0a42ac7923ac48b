// When two people comment on a document, fill it in or sign it, the program of one may use object streams and
// that of the other none. Then some readers find the earlier copy of what both wrote.
#pragma once

#include "host/cos/updates/stored_objects.h"

namespace host::cos {

// Whether that hides nothing but comments and fields that came since the revision of this age was signed:
// else the earlier copy must say the same as the present one. What neither revision has led to yet counts as
// missing.
bool hasOnlyGrown(const Entry& before, const Entry& now, i32 signedAge, StoredObjects& objects);

}  // namespace host::cos
