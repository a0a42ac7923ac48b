// Keys whose value is null, or a reference that leads nowhere. For us such a key has no value; for MuPDF and
// pdf.js it has one, which keeps them from looking for another.
#pragma once

#include "host/cos/updates/reach.h"

namespace host::cos {

struct ReachedRevision {
  const Reach& reach;
  i32 age;
};

// Raises kErrFailed when such a key has come since.
void checkNullValues(StoredObjects& objects, const ReachedRevision& now, const ReachedRevision& then);

}  // namespace host::cos
