// "Unix": what is particular to this platform.
#pragma once

#include "host/api/table.h"

HOST_TABLE(Unix, "Unix", 0x80040001, gUnixHFT, gUnixVersion);

inline constexpr i32 kPluginSharedObject = -4000;
// The absolute path of the extension's shared object, host-owned.
HOST_OPERATION(Unix, 1, GetPluginFilePath, const char*(ExtID extension, i32 selector));
// The parent of dialogs: one fixed handle, to be passed back to the host only.
HOST_OPERATION(Unix, 2, GetAppTopLevelWidget, void*());
// Always the fallback.
HOST_OPERATION(Unix, 3, GetWidgetResourceString,
               const char*(void* widget, const char* name, const char* fallback));
