// Names for temporary PDF and FDF files.
#pragma once

#include "plugin/foundation/base/memory.h"

// A path at which there is no file yet, ending in ".pdf" for 'p' and ".fdf" for 'f'. Null when there is none.
HostBlock<char> GetTempPathNameForPDForFDF(char kind);
