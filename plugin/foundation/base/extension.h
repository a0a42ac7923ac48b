// What the host gives the plug-in when it loads it.
#pragma once

#include "host/api/types.h"

inline ExtID gExtensionID = 0;
// The host's handle of the plug-in's module, where its resources are; null when it is linked into a program.
inline void* gHandle = nullptr;
