// A signature handler beside the program's own. With the configuration "Refuse" it registers, and then
// refuses to load.
#include <optional>

#include "tests/extensions/loading.h"
#include "tests/support/test_handler.h"

namespace {

std::optional<TestHandler> handler;

HostBool importAndRegister() {
  for (const TableInfo* info : {&kCosTable, &kPDModelTable, &kQSExtraTable, &kVeraneTable}) {
    *info->pointer = hostCore_GetFunctionTable(hostCore_AtomFromString(info->name), info->offered);
    if (!*info->pointer) return 0;
  }
  handler.emplace(self);
  return 1;
}

HostBool mayLoad() { return !hostCore_GetConfiguration(hostCore_AtomFromString("Refuse")); }

}  // namespace

i32 handshake(u32, HandshakeRecord* record) {
  record->name = hostCore_AtomFromString("Handler");
  record->exportTables = record->terminate = nothingToDo;
  record->importAndRegister = importAndRegister;
  record->init = mayLoad;
  return 1;
}
