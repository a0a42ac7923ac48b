// Other forms for what must not be appended to a signed file as it is, since not all readers would take it
// alike.
#pragma once

#include "host/cos/document_state.h"

namespace host::cos {

// The stream itself, unless readers that rebuild would find objects or its end in its data: then a new one,
// without a number, that has the data behind one more filter.
Slot safeStream(ObjectStore& store, Slot stream);

// What is nested too deep in new and changed objects becomes an object of its own.
void numberDeepMembers(_t_CosDoc& doc);

}  // namespace host::cos
