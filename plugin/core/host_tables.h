// The function tables of the host that the plug-in works with: found by name and version, and kept in their
// global pointers while the plug-in is loaded.
#pragma once

#include "host/api/table.h"

// Those that everything else needs. False when one is missing; the plug-in can't be loaded then.
bool RequestSetUpTables();

// The others, once all extensions have exported theirs. Optional ones that are absent or unusable leave a
// null pointer; false when a required one is missing.
bool InitHFTs();
