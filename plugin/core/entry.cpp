// The way into the plug-in: set-up, handshake, and the four steps that the host takes with every extension.
#include "host/api/core.h"
#include "host/api/extension.h"
#include "plugin/core/exported_tables.h"
#include "plugin/core/guard.h"
#include "plugin/core/host_tables.h"
#include "plugin/core/termination.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/base/extension.h"
#include "plugin/foundation/platform/resource_module.h"
#include "plugin/foundation/platform/strings_resource.h"

namespace {

// A step is a row of conditions: the first that fails ends it. An error goes on to the host, which can tell
// people what it lacks.
HostBool runStep(bool (*step)()) {
  return guard([&] { return step(); });
}

void ensureMain() {
  if (!gpMain) gpMain = new CVerane;
}

HostBool ExtensionExportHFT() {
  return runStep([] {
    ensureMain();
    return ExportVeraneHFT() && ExportVeranePrivHFT();
  });
}

HostBool ExtensionImportAndRegister() {
  return runStep([] {
    if (!gpMain || !InitHFTs()) return false;
    AcquireOwnTables();
    gpMain->RegisterNotifications();
    gpMain->ReplaceFunctions();
    return gpMain->IsValid();
  });
}

HostBool ExtensionInit() {
  return runStep([] {
    mdCommonInit();
    AcquireZStringSuites();
    ensureMain();
    gpMain->InitUI();
    gpMain->InitJS();
    return gpMain->RegisterSigRefHandlers();
  });
}

HostBool ExtensionTerm() {
  return runStep([] {
    // A full disk must not keep half of the plug-in alive.
    const auto save = [] {
      gpMain->Shutdown();
      return true;
    };
    const bool isSaved = !gpMain || guard(save, fail(false));
    delete gpMain;
    gpMain = nullptr;
    FontTerm();
    ReleaseZStringSuites();
    return isSaved;
  });
}

i32 PIHandshake(u32 version, HandshakeRecord* record) {
  if (version != kHandshakeVersion) return 0;
  record->name = VERANE_K;
  record->exportTables = ExtensionExportHFT;
  record->importAndRegister = ExtensionImportAndRegister;
  record->init = ExtensionInit;
  record->terminate = ExtensionTerm;
  return 1;
}

}  // namespace

i32 PISetupSDK(u32 version, SetupRecord* record) {
  if (version != kHandshakeVersion || record->version != version) return 0;
  gCoreHFT = record->core;
  gExtensionID = record->extension;
  if (!RequestSetUpTables()) return 0;
  record->handshake = PIHandshake;
  return 1;
}
