// The one function that the plug-in exports. It has a file and a symbol of its own, so that the plug-in can
// be linked into a program that has a `main`.
#include "host/api/types.h"

extern "C" __attribute__((visibility("default"))) i32 pluginMain(u32 hostVersion, u32* version, void** setUp,
                                                                 void** moduleHandle) __asm__("main");

i32 pluginMain(u32, u32*, void**, void**) { return 0; }
