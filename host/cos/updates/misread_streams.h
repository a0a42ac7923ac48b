// Streams that some readers take for what had their number before.
#pragma once

#include "host/cos/updates/histories.h"
#include "host/cos/updates/stored_objects.h"

namespace host::cos {

// Whether that may happen to one of the copies that came since the signed revision.
bool isStreamMisread(StoredObjects& objects, const History& history);

// Whether MuPDF, where it repairs the file, may keep the dictionary of a signed copy or a draft for the
// newest.
bool isReadByOlderDictionary(StoredObjects& objects, const History& history);

}  // namespace host::cos
