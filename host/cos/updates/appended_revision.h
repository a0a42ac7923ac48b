// What one save appended: objects, the section that lists them, and the end-of-file mark.
#pragma once

#include <optional>
#include <vector>

#include "host/cos/updates/stored_objects.h"

namespace host::cos {

struct AppendedRevision {
  i64 end = 0;  // behind its mark
  // Streams of cross-references that left themselves out, or list themselves as free. MuPDF enters them
  // all the same.
  std::vector<u32> unlisted;
  size_t sections = 1;       // some programs write two
  std::vector<i64> unended;  // where the data of streams begin behind which Ghostscript reads on
};

// From a position to the end of the section with this index, which has one before it. Raises kErrFailed for
// anything that honest programs don't write there.
AppendedRevision checkAppendedRevision(StoredObjects& objects, i64 from, size_t section);

// The next position that is neither white space nor in a comment.
i64 behindComments(const FileBytes& file, i64 from);

}  // namespace host::cos
