#include "plugin/core/host_tables.h"

#include "host/api/auditor.h"
#include "host/api/core.h"
#include "host/api/coretool.h"
#include "host/api/cos.h"
#include "host/api/extra.h"
#include "host/api/fonts.h"
#include "host/api/forms.h"
#include "host/api/keyward.h"
#include "host/api/optional.h"
#include "host/api/pdfedit.h"
#include "host/api/pdmodel.h"
#include "host/api/script.h"
#include "host/api/support.h"
#include "host/api/tansyrel.h"
#include "host/api/textservices.h"
#include "host/api/unix.h"
#include "host/api/userinterface.h"
#include "host/api/view.h"
#include "host/api/xfa.h"

namespace {

constexpr u32 kUnknownVersion = 0xFFFFFFFF;
// From this version on the support table can tell the version of others.
constexpr u32 kTellingSupport = 0x60000;
// Tried one by one when a table's version can't be told, newest first.
constexpr u32 kVersionsToTry[] = {0x50001, 0x50000, 0x40005, 0x40000, 0x20003, 0x20002, 0x20001};

constexpr struct {
  const TableInfo& table;
  u32 minimum;
} kSetUpTables[] = {
    {kQuenSupportTable, 0x50000},  {kCoreTable, 0x50000},
    {kCosTable, 0x60000},          {kPDModelTable, 0x50000},
    {kPDFEditWriteTable, 0x40000}, {kPDFEditReadTable, 0x40000},
    {kPDSysFontTable, 0x40000},    {kPagePDEContentTable, 0x40000},
    {kQuenViewTable, 0x70000},     {kPDSWriteTable, 0x60000},
    {kPDSReadTable, 0x60000},      {kUnixTable, 0x80040001},
    {kQSExtraTable, 0x50000},      {kQuenViewTansyrelTable, 0x50000},
};

// Keeps the table and its version, also when the answer is false.
bool GetRequestedHFT(const TableInfo& info, u32 minimum) {
  const Atom name = hostCore_AtomFromString(info.name);
  HostTable* table = nullptr;
  u32 version = kUnknownVersion;
  if (gQuenSupportVersion >= kTellingSupport) {
    table = hostCore_GetFunctionTable(name, minimum);
    if (table) version = hostQuenSupport_TableGetVersion(table);
  }
  if (version == kUnknownVersion) {
    for (u32 older : kVersionsToTry) {
      if (older < minimum) break;
      table = hostCore_GetFunctionTable(name, older);
      if (table) {
        version = older;
        break;
      }
    }
    // A table that is newer than all of these was found above, only without its version.
    if (version == kUnknownVersion) version = table ? kVersionsToTry[0] : 0;
  }
  *info.pointer = table;
  *info.version = version;
  return version != 0;
}

// Asks for exactly this version. What set-up found out about the version stays.
bool obtain(const TableInfo& info, u32 version, Callback<HostTable*(Atom, u32)> lookUp) {
  *info.pointer = lookUp(hostCore_AtomFromString(info.name), version);
  if (*info.pointer && !*info.version) *info.version = version;
  return *info.pointer;
}
bool obtain(const TableInfo& info, u32 version) { return obtain(info, version, hostCore_GetFunctionTable); }

// Its minor version counts down to the oldest that will do.
bool obtainUserInterface() {
  constexpr u32 newest = 0x60000, oldest = 0x50000;
  gQuenViewUserInterfaceVersion = 0;
  for (u32 version = newest; version >= oldest; --version)
    if (obtain(kQuenViewUserInterfaceTable, version, hostCoreTool_AcquireHFT)) return true;
  return false;
}

void obtainOptional() {
  obtain(kBrisvalePrivTable, 1);
  obtain(kKeywardTable, 1);
  obtain(kHopnetTable, 2);
  obtain(kXFATable, 2);
  obtain(kAuditorUITable, 0x10000);
  gAuditorHFT = nullptr;
  if (hostQuenSupport_TableIsValid(gAuditorUIHFT)) obtain(kAuditorTable, 0x20000);
  obtain(kFeatTable, 1);
  if (!hostQuenSupport_TableIsValid(gFeatHFT)) gFeatHFT = nullptr;
  obtain(kNetSpanTable, 0x70500);
}

}  // namespace

bool RequestSetUpTables() {
  // The support table comes first, since it tells the versions of all others.
  if (obtain(kQuenSupportTable, kTellingSupport))
    gQuenSupportVersion = hostQuenSupport_TableGetVersion(gQuenSupportHFT);
  for (const auto& [table, minimum] : kSetUpTables)
    if (!GetRequestedHFT(table, minimum)) return false;
  return true;
}

bool InitHFTs() {
  const bool complete =
      obtain(kCoreToolTable, 0x80070005) && obtain(kQuenViewTable, 0x70000, hostCoreTool_AcquireHFT) &&
      obtainUserInterface() && obtain(kQuenFormTable, 0x10001) &&
      obtain(kPDModelTable, 0x70000, hostCoreTool_AcquireHFT) && (gJVHFT || obtain(kJVTable, 0x100)) &&
      obtain(kQuenTextServicesTable, 0x10000) && hostQuenSupport_TableIsValid(gQuenTextServicesHFT);
  if (complete) obtainOptional();
  return complete;
}
