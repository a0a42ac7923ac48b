#include "plugin/core/exported_tables.h"

#include <cassert>

#include "host/api/core.h"
#include "host/api/support.h"
#include "host/api/verane.h"
#include "plugin/core/guard.h"

namespace {

constexpr i32 kMostSelectors = 53;

struct ExportedTable {
  const TableInfo& info;
  i32 count;
  AnyCallback selectors[kMostSelectors + 1] = {};
  HostTableServer* server = nullptr;
  HostTable* table = nullptr;
};

// Constant-initialised: other files register their selectors while the plug-in is still being initialised.
constinit ExportedTable veraneTable{kVeraneTable, 53};
constinit ExportedTable veranePrivTable{kVeranePrivTable, 28};

HostTable* build(const ExportedTable& exported) {
  HostTable* table = hostQuenSupport_NewTable(exported.server, exported.count);
  for (i32 selector = 1; selector <= exported.count; ++selector)
    if (AnyCallback procedure = exported.selectors[selector])
      hostQuenSupport_ReplaceEntry(table, selector, procedure, kFillOwnEntry);
  return table;
}

template <ExportedTable& exported>
HostTable* provide(HostTableServer*, u32 version, void*) {
  if (version != exported.info.offered) return nullptr;
  if (!exported.table) exported.table = guard([] { return build(exported); }, fail(nullptr));
  return *exported.info.pointer = exported.table;
}

template <ExportedTable& exported>
bool exportTable() {
  return guard(
      [] {
        exported.server =
            hostQuenSupport_NewTableServer(exported.info.name, provide<exported>, nullptr, nullptr);
        return true;
      },
      fail(false));
}

// Other plug-ins announce changes with it; the panel follows the document by itself.
void VeraneUpdatePanelImpl(_t_PDDoc*) {}

const Selectors selectors{selector<hostVerane_UpdatePanel, VeraneUpdatePanelImpl>()};

}  // namespace

Selectors::Selectors(std::initializer_list<Implementation> implementations) {
  for (const Implementation& implementation : implementations) {
    const OperationBase& operation = *implementation.operation;
    ExportedTable& exported = &operation.table() == &kVeraneTable ? veraneTable : veranePrivTable;
    assert(&operation.table() == &exported.info && !exported.selectors[operation.slot()]);
    exported.selectors[operation.slot()] = implementation.procedure;
  }
}

bool ExportVeraneHFT() { return exportTable<veraneTable>(); }
bool ExportVeranePrivHFT() { return exportTable<veranePrivTable>(); }

void AcquireOwnTables() {
  for (const TableInfo* info : {&kVeraneTable, &kVeranePrivTable})
    hostCore_GetFunctionTable(hostCore_AtomFromString(info->name), info->offered);
}
