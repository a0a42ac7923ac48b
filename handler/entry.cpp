// The signature handler as a plug-in of the host: it loads, finds the tables that it calls, and registers
// with the plug-in that shows signatures and keeps them.
#include <algorithm>

#include "handler/data_signatures.h"
#include "handler/signing.h"
#include "handler/status.h"
#include "host/api/core.h"
#include "host/api/cos.h"
#include "host/api/extension.h"
#include "host/api/extra.h"
#include "host/api/forms.h"
#include "host/api/pdmodel.h"
#include "host/api/script.h"
#include "host/api/signing.h"
#include "host/api/support.h"
#include "host/api/view.h"

namespace {

ExtID self = 0;

HostBool nothingToDo() { return 1; }

HostBool getTables() {
  for (const TableInfo* info :
       {&kQuenSupportTable, &kCosTable, &kPDModelTable, &kQSExtraTable, &kQuenViewTable, &kQuenFormTable,
        &kJVTable, &kVeraneTable, &kVeranePrivTable}) {
    *info->pointer = hostCore_GetFunctionTable(hostCore_AtomFromString(info->name), info->offered);
    if (!*info->pointer) return 0;
  }
  return 1;
}

// Never taken back: that would delete the user's choice of this handler.
HostBool registerHandler() {
  _t_VeraneHandlerRec handler;
  handler.uiName = "Certificate";
  handler.filterKey = hostCore_AtomFromString(kCertificateHandler);
  // It certifies, and scripts may use it.
  handler.GetBoolProperty = [](Atom, i32) -> HostBool { return 1; };
  offerSigning(handler);
  offerDataSignatures(handler);
  offerStatus(handler);
  hostVerane_RegisterFilter(self, &handler);
  return 1;
}

i32 handshake(u32, HandshakeRecord* record) {
  record->name = hostCore_AtomFromString("VeraneCertificates");
  record->exportTables = nothingToDo;
  record->importAndRegister = getTables;
  record->init = registerHandler;
  record->terminate = nothingToDo;
  return 1;
}

i32 setUp(u32 version, SetupRecord* record) {
  if (version != kHandshakeVersion) return 0;
  gCoreHFT = record->core;
  self = record->extension;
  record->handshake = handshake;
  return 1;
}

}  // namespace

extern "C" __attribute__((visibility("default"))) ExtensionMain handlerMain __asm__("main");

i32 handlerMain(u32 hostVersion, u32* version, void** setUpProcedure, void**) {
  *version = std::min(hostVersion, kHandshakeVersion);
  *setUpProcedure = reinterpret_cast<void*>(&setUp);
  return 1;
}
