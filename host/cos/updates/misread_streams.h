// Streams that some readers take for what had their number before.
#pragma once

#include "host/cos/updates/histories.h"
#include "host/cos/updates/stored_objects.h"

namespace host::cos {

// Whether that may happen to one of the copies that came since the signed revision.
bool isStreamMisread(StoredObjects& objects, const History& history);

// Whether MuPDF, where it repairs the file, may unpack the newest copy as a signed one or a draft was packed.
bool isUnpackedAsBefore(StoredObjects& objects, const History& history);

}  // namespace host::cos
