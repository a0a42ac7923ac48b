// Finds the signatures of a document by the bytes of its file, whoever refers to them.
#pragma once

#include <vector>

#include "host/api/cos.h"

namespace host::cos {

// The numbered objects that hold a /ByteRange, as a signature does. It counts the bytes around itself, so
// that it can't stand in an object stream. Those that were made since the file was read aren't found.
std::vector<CosObj> objectsWithByteRange(_t_CosDoc* doc);

}  // namespace host::cos
