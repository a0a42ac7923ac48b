// The one function that the plug-in exports. It has a file and a symbol of its own, so that the plug-in can
// be linked into a program that has a `main`.
#include <algorithm>

#include "host/api/extension.h"
#include "plugin/foundation/base/extension.h"

extern "C" __attribute__((visibility("default"))) ExtensionMain pluginMain __asm__("main");

i32 pluginMain(u32 hostVersion, u32* version, void** setUp, void** moduleHandle) {
  gHandle = *moduleHandle;
  *version = std::min(hostVersion, kHandshakeVersion);
  *setUp = reinterpret_cast<void*>(&PISetupSDK);
  return 1;
}
