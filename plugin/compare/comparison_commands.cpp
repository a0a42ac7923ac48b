// What gpMain does for the two menu commands that compare.
#include "host/api/core.h"
#include "plugin/core/verane.h"

void CVerane::CompareDocuments() { hostCore_Raise(kErrNotAvailable); }

void CVerane::CompareSignedVersion(CVeraneSignature*) { hostCore_Raise(kErrNotAvailable); }
