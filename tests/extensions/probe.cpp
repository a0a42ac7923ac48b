// An extension that writes down what it is asked for. Its file name is its name, so that copies of it can be
// loaded side by side. Configuration: "Steps", the file to write to; "Refuse", the step to answer no to;
// "Raise", the step to raise an error in.
#include <filesystem>
#include <fstream>
#include <string>

#include "host/api/core.h"
#include "host/api/extension.h"
#include "host/api/resources.h"
#include "host/api/support.h"
#include "host/api/tansyrel.h"
#include "host/api/unix.h"

namespace {

// Both are set in setUp(), before the first answer() needs the name.
ExtID self = 0;
std::string name;

// Writes down the step and decides how it ends. A copy named "one" writes "one begins", and
// "Refuse" or "Raise" must equal that whole line, so a test can pick one step of one copy.
HostBool answer(const char* step) {
  const std::string line = name + " " + step;
  // The stream lives for this statement only, so the line is in the file before an error is
  // raised. Appending lets several copies share the file.
  std::ofstream(hostCore_GetConfiguration(hostCore_AtomFromString("Steps")), std::ios::app) << line << "\n";
  const auto isAsked = [&](const char* what) {
    const char* wanted = hostCore_GetConfiguration(hostCore_AtomFromString(what));
    return wanted && wanted == line;
  };
  if (isAsked("Raise")) hostCore_Raise(kErrFailed);
  return !isAsked("Refuse");
}

const char* tellName() { return name.c_str(); }

// Where the host looks up the texts of this extension.
void* tellModule() {
  gQuenViewTansyrelHFT = hostCore_GetFunctionTable(hostCore_AtomFromString("QuenViewTansyrel"), 0x50000);
  void* module = nullptr;
  hostQuenViewTansyrel_GetPluginResourceHandle(hostQuenViewTansyrel_GetPluginRef(), &module);
  return module;
}

// Versions 0 and 1 get the table, higher ones get null. It is made at the first request and kept,
// so later requests get the same one.
HostTable* provide(HostTableServer* server, u32 version, void*) {
  static HostTable* table = nullptr;
  if (version > 1) return nullptr;
  if (!table) {
    // Of the three entries only 1 and 2 are filled.
    table = hostQuenSupport_NewTable(server, 3);
    hostQuenSupport_ReplaceEntry(table, 1, &tellName, kFillOwnEntry);
    hostQuenSupport_ReplaceEntry(table, 2, &tellModule, kFillOwnEntry);
  }
  return table;
}

HostBool exportTables() {
  // The server is there before the step is answered, so also when the answer is no or an error.
  hostQuenSupport_NewTableServer(name.c_str(), provide, nullptr, nullptr);
  return answer("exports");
}

// Ignores what it is asked for, so the text shows which copy answered.
const char* widgetString(void*, const char*, const char*) { return name.c_str(); }

HostBool importAndRegister() {
  gUnixHFT = hostCore_GetFunctionTable(hostCore_AtomFromString("Unix"), 0x80040001);
  hostQuenSupport_ReplaceEntry(gUnixHFT, hostUnix_GetWidgetResourceString.slot(), &widgetString,
                               kReplaceInFront);
  return answer("imports");
}

i32 handshake(u32, HandshakeRecord* record) {
  record->name = hostCore_AtomFromString(name.c_str());
  record->exportTables = exportTables;
  record->importAndRegister = importAndRegister;
  // These lambdas capture nothing, so they can stand in the record as plain function pointers.
  record->init = [] { return answer("begins"); };
  record->terminate = [] { return answer("ends"); };
  return answer("shakes hands");
}

i32 setUp(u32, SetupRecord* record) {
  // The order matters: the core table gives access to the others, the Unix table gives the path,
  // and the path gives the name that answer() writes. A file "one.so" makes the name "one".
  gCoreHFT = record->core;
  self = record->extension;
  gQuenSupportHFT = hostCore_GetFunctionTable(hostCore_AtomFromString("QuenSupport"), 0x60000);
  gUnixHFT = hostCore_GetFunctionTable(hostCore_AtomFromString("Unix"), 0x80040001);
  name = std::filesystem::path(hostUnix_GetPluginFilePath(self, kPluginSharedObject)).stem();
  record->handshake = handshake;
  return answer("sets up");
}

}  // namespace

// The sizes count the bytes without the closing zero: 4 for "icon", 5 for "texts". The last row is
// empty, as the array carries no count.
const ResourceRow _resourceData[] = {
    {1, "PNGI", "", 4, "icon"},
    {1, "ZDCT", "", 5, "texts"},
    {},
};

// The exported symbol has to be called "main", but C++ doesn't let a function of that name have
// these parameters, so only the symbol gets it.
extern "C" __attribute__((visibility("default"))) i32 probeMain(u32 hostVersion, u32* version, void** set,
                                                                void**) __asm__("main");
// Gives the host its own version back, so the probe fits whatever version asks.
i32 probeMain(u32 hostVersion, u32* version, void** set, void**) {
  *version = hostVersion;
  *set = reinterpret_cast<void*>(&setUp);
  return 1;
}
