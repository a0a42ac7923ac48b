// How the host loads the small plug-ins here that have nothing of their own to do before the handshake.
#pragma once

#include "host/api/core.h"
#include "host/api/extension.h"

inline ExtID self = 0;

// Each plug-in's own: its name and its steps.
static i32 handshake(u32 version, HandshakeRecord* record);

inline HostBool nothingToDo() { return 1; }

static i32 setUp(u32, SetupRecord* record) {
  gCoreHFT = record->core;
  self = record->extension;
  record->handshake = handshake;
  return 1;
}

extern "C" __attribute__((visibility("default"))) ExtensionMain extensionMain __asm__("main");

i32 extensionMain(u32, u32* version, void** setUpProcedure, void**) {
  *version = kHandshakeVersion;
  *setUpProcedure = reinterpret_cast<void*>(&setUp);
  return 1;
}
