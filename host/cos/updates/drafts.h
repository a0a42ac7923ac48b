// Drafts (`histories.h`) that show what was signed.
#pragma once

#include "host/cos/updates/stored_objects.h"

namespace host::cos {

// Whether a draft shows nothing else than the copy that was signed. At most it lacks signatures, comments or
// bookmarks: nearly every signed file has such drafts, as signing writes the page and the catalog anew.
bool showsNothingElse(StoredObjects& objects, const Entry& draft, const Entry& signedCopy);

}  // namespace host::cos
