// What changed since a revision.
#pragma once

#include <vector>

#include "host/cos/cos_document.h"

namespace host::cos {

struct Changes {
  std::vector<ObjId> added, changed, deleted;  // by ascending number
};

// Unsaved changes included. Raises 0x40000003 for an end beyond the file.
Changes changesSince(_t_CosDoc& doc, i64 revisionEnd);

bool isUnchangedSince(_t_CosDoc& doc, Slot slot, i64 revisionEnd);

}  // namespace host::cos
