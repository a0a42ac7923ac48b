// Data and strings that every reader unpacks alike.
#pragma once

#include "host/cos/updates/stored_objects.h"

namespace host::cos {

// Both raise kErrFailed for an object that was appended when some reader may get something else than we do:
// out of the data of a stream, or out of strings. The first answers whether the data also end alike:
// Ghostscript may read on behind them, which matters only where they draw what was signed.
bool requirePlainPacking(StoredObjects& objects, const StoredObject& stream);
void requirePlainStrings(StoredObjects& objects, const StoredObject& object);

}  // namespace host::cos
