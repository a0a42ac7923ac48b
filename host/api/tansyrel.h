// "QuenViewTansyrel": the plug-in's own reference, its resource module, and the suites.
#pragma once

#include "host/api/table.h"

HOST_TABLE(QuenViewTansyrel, "QuenViewTansyrel", 0x50000, gQuenViewTansyrelHFT, gQuenViewTansyrelVersion);

struct TQPlugin;

// Suites are tables of procedures by name; *suite stays null for an unknown name or version.
struct _t_SuiteAccess {
  i32 (*acquire)(const char* name, i32 version, void** suite) = nullptr;
  i32 (*release)(const char* name, i32 version) = nullptr;
};

// "TQ Access Suite", version 3: the reference that string look-ups want. Never null.
struct TQAccessSuite {
  void* (*GetPluginAccess)(TQPlugin* plugin) = nullptr;
};

// The same every time.
HOST_OPERATION(QuenViewTansyrel, 1, GetPluginRef, TQPlugin*());
// The module in which the host looks up the plug-in's layouts and strings; at first the plug-in's own.
HOST_OPERATION(QuenViewTansyrel, 2, GetPluginResourceHandle, void(TQPlugin* plugin, void** module));
// A handle from the plug-in's entry or from dlopen. Callers put the old one back.
HOST_OPERATION(QuenViewTansyrel, 3, SetPluginResourceHandle, void(TQPlugin* plugin, void* module));
// Host-owned; null when the host offers no suites.
HOST_OPERATION(QuenViewTansyrel, 4, GetSuiteAccess, const _t_SuiteAccess*());
// Handles the window's pending events during long work; may call back into its dialog.
HOST_OPERATION(QuenViewTansyrel, 5, ProcessWindowEvents, void(void* nativeWindow));
