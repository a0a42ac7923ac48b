// A signature handler beside the program's own. With the configuration "Refuse" it registers, and then
// refuses to load.
#include <optional>

#include "host/api/extension.h"
#include "tests/support/test_handler.h"

namespace {

ExtID self = 0;
std::optional<TestHandler> handler;

HostBool nothingToDo() { return 1; }

HostBool importAndRegister() {
  for (const TableInfo* info : {&kCosTable, &kPDModelTable, &kQSExtraTable, &kVeraneTable}) {
    *info->pointer = hostCore_GetFunctionTable(hostCore_AtomFromString(info->name), info->offered);
    if (!*info->pointer) return 0;
  }
  handler.emplace(self);
  return 1;
}

HostBool mayLoad() { return !hostCore_GetConfiguration(hostCore_AtomFromString("Refuse")); }

i32 handshake(u32, HandshakeRecord* record) {
  record->name = hostCore_AtomFromString("Handler");
  record->exportTables = record->terminate = nothingToDo;
  record->importAndRegister = importAndRegister;
  record->init = mayLoad;
  return 1;
}

i32 setUp(u32, SetupRecord* record) {
  gCoreHFT = record->core;
  self = record->extension;
  record->handshake = handshake;
  return 1;
}

}  // namespace

extern "C" __attribute__((visibility("default"))) ExtensionMain extensionMain __asm__("main");

i32 extensionMain(u32, u32* version, void** setUpProcedure, void**) {
  *version = kHandshakeVersion;
  *setUpProcedure = reinterpret_cast<void*>(&setUp);
  return 1;
}
