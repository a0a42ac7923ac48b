// Whether the cross-references of a file tell of all its objects. Where they don't, others may show a later
// document than we would.
#pragma once

#include "host/cos/cross_references.h"

namespace host::cos {

bool coverAllObjects(const CrossReferences& references, const FileBytes& file, i64 base);

}  // namespace host::cos
