// A second plug-in, which calls the first one's exported table. It refuses to load when that goes wrong.
#include <cstdio>

#include "host/api/verane.h"
#include "tests/extensions/loading.h"

namespace {

bool expect(bool holds, const char* what) {
  if (!holds) std::fprintf(stderr, "extension_caller: not so: %s\n", what);
  return holds;
}

// Calls the procedure without arguments and gives the code of the HostError it raises, or 0 if it
// returns. Other exceptions pass through.
i32 codeOf(AnyCallback procedure) {
  try {
    procedure.as<void()>()();
    return 0;
  } catch (const HostError& error) {
    return error.code;
  }
}

HostBool importAndRegister() {
  const Atom name = hostCore_AtomFromString("VeraneHFT");
  if (!expect(!hostCore_GetFunctionTable(name, 2), "there is no version 2")) return 0;
  gVeraneHFT = hostCore_GetFunctionTable(name, 1);
  if (!expect(gVeraneHFT, "there is a version 1")) return 0;
  // Goes through gVeraneHFT, so it has to come after the table is fetched and tested.
  hostVerane_UpdatePanel(nullptr);
  // The chain stops at the first expectation that fails, so only that one is printed. Selector 52
  // has an entry that can be called, but it raises kErrNotAvailable.
  return expect(hostCore_GetFunctionTable(name, 1) == gVeraneHFT, "it is the same table each time") &&
         expect(gVeraneHFT->count == 53, "it has 53 selectors") &&
         expect(codeOf(gVeraneHFT->entry(52)) == kErrNotAvailable, "selector 52 is free");
}

}  // namespace

i32 handshake(u32, HandshakeRecord* record) {
  record->name = hostCore_AtomFromString("Caller");
  record->exportTables = record->init = record->terminate = nothingToDo;
  record->importAndRegister = importAndRegister;
  return 1;
}
