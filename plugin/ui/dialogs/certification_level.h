// The dialog in which an author says what may be changed in his document, and whether his signature is
// locked.
#pragma once

#include "host/api/verane.h"

class CVeraneDocument;

// A level that is given is the only one offered, unless `chooseLevel`. The lock is -1 while nobody has
// decided. False, with both as they were, when he gives up.
bool VeraneGetMDPSetting(CVeraneDocument* document, VRMDPType* level, bool chooseLevel, i8* lock,
                         bool lockEditable);
