// How host and extension meet: the exported `main`, set-up, handshake, and the four steps of an extension.
//
// The host calls `main` of the shared object, which hands back the set-up procedure; that one gets the core
// table and hands back the handshake procedure, and that one the extension's name and steps. The host then
// runs the steps phase by phase over all extensions; `terminate` is the last call an extension gets.
#pragma once

#include "host/api/table.h"

inline constexpr u32 kHandshakeVersion = 0x20000;

struct HandshakeRecord {
  u32 size = sizeof(HandshakeRecord);
  u16 zero = 0;
  Atom name = kNoAtom;
  // Each answers 1, or 0 to end the loading of this extension. An error that it raises ends it too, and says
  // why.
  Callback<HostBool()> exportTables;
  Callback<HostBool()> importAndRegister;
  Callback<HostBool()> init;
  Callback<HostBool()> terminate;
};

struct SetupRecord {
  u32 version = kHandshakeVersion;
  ExtID extension = 0;
  HostTable* core = nullptr;  // works at once
  Callback<i32(u32 version, HandshakeRecord* record)> handshake{};
};

// The lower of both versions comes back in *version; answers 1. *moduleHandle is the host's dlopen handle.
using ExtensionMain = i32(u32 hostVersion, u32* version, void** setUp, void** moduleHandle);
// Answers 1, or 0 to refuse the load.
using ExtensionSetUp = i32(u32 version, SetupRecord* record);

// The set-up procedure of the plug-in that is linked into a program instead of being loaded.
i32 PISetupSDK(u32 version, SetupRecord* record);
