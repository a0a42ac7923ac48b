// What changed since a revision. Nothing that was appended is believed: the revision is read by itself.
//
// All of this raises kErrFailed when other readers would take what follows the revision otherwise than we
// do; see EarlierRevision.
#pragma once

#include <vector>

#include "host/cos/document_state.h"

namespace host::cos {

struct Changes {
  std::vector<ObjId> added, changed, deleted;  // by ascending number
};

// Unsaved changes included. Raises kErrBadParameter for an end beyond the file.
Changes changesSince(_t_CosDoc& doc, i64 revisionEnd);

// What other readers may show of the file, beside what it says.
std::vector<ReaderView> viewsSince(_t_CosDoc& doc, i64 revisionEnd);

// An object has changed here also when one that it refers to was freed: its caller would never see that one.
bool isUnchangedSince(_t_CosDoc& doc, Slot slot, i64 revisionEnd);

}  // namespace host::cos
