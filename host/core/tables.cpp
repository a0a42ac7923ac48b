#include "host/core/tables.h"

#include <cassert>
#include <map>
#include <vector>

#include "host/core/provide.h"

namespace host {
namespace {

constexpr i32 kLargestSelector = 511;

struct Entry {
  AnyCallback own;                        // as the host provided it
  AnyCallback base;                       // what stands at the bottom of the chain now
  std::vector<AnyCallback> replacements;  // newest last
};

struct Table {
  HostTable table;
  std::vector<AnyCallback> current;
  std::vector<Entry> entries;
};

// Function-local, since files register their operations while the program is still being initialised.
std::map<std::string, Table>& tables() {
  static std::map<std::string, Table> all;
  return all;
}

Table& tableFor(const TableInfo& info) {
  auto [at, isNew] = tables().try_emplace(info.name);
  Table& table = at->second;
  if (isNew) {
    table.current.resize(kLargestSelector + 1);
    table.entries.resize(kLargestSelector + 1);
    table.table = {info.offered, 1, kLargestSelector, table.current.data()};
    *info.pointer = &table.table;
  }
  return table;
}

}  // namespace

Provided::Provided(std::initializer_list<Entry> entries) {
  for (const Entry& provided : entries) {
    Table& table = tableFor(provided.operation->table());
    const i32 slot = provided.operation->slot();
    assert(slot >= 1 && slot <= kLargestSelector && !table.current[slot]);
    table.entries[slot].own = table.entries[slot].base = provided.procedure;
    table.current[slot] = provided.procedure;
  }
}

HostTable* findTable(const std::string& name) {
  auto at = tables().find(name);
  return at == tables().end() ? nullptr : &at->second.table;
}

AnyCallback replaceOwn(const OperationBase& operation, AnyCallback procedure) {
  Table& table = tableFor(operation.table());
  host::Entry& entry = table.entries[operation.slot()];
  const AnyCallback previous = entry.base;
  entry.base = procedure ? procedure : entry.own;
  if (entry.replacements.empty()) table.current[operation.slot()] = entry.base;
  return previous;
}

}  // namespace host
