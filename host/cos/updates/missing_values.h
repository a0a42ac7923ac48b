// References that lead nowhere or to null, and null itself. For us such a key has no value; for MuPDF
// and pdf.js it has one, which keeps them from looking for another.
#pragma once

#include "host/cos/updates/reach.h"

namespace host::cos {

struct ReachedRevision {
  const Reach& reach;
  const std::string& trailer;
  i32 age;
};

// Raises kErrFailed when such a key has come or gone since, or a reference to an object that was freed.
void checkMissingValues(StoredObjects& objects, const ReachedRevision& now, const ReachedRevision& then);

}  // namespace host::cos
