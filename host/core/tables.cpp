/*
 * Keeps the host's function tables, and those that extensions export, as chains of procedures.
 * Provided enters the host's procedures while the program is being initialised, offerTable gives a
 * table its version, and findTable looks among the host's tables first and then asks a server.
 * Extensions change entries through replaceEntry and reach the one behind their own through
 * getPreviousEntry. Callers see only the array `current`, so whoever changes a chain must call
 * update for that selector, or clear both as dropTablesOf does.
 */
#include "host/core/tables.h"

#include <algorithm>
#include <cassert>
#include <list>
#include <map>
#include <vector>

#include "host/api/core.h"
#include "host/api/coretool.h"
#include "host/api/support.h"
#include "host/core/provide.h"

namespace host {
namespace {

constexpr i32 kLargestSelector = 511;

struct Chain {
  // Stays as it was registered, so that replaceOwn can restore it after base has been changed.
  AnyCallback own;                        // as the host provided it
  AnyCallback base;                       // what stands at the bottom now
  std::vector<AnyCallback> replacements;  // newest last
};

struct Table : HostTable {
  // One element more than there are selectors: they count from 1 and serve as indices directly,
  // and element 0 stays unused.
  explicit Table(i32 selectors) : current(selectors + 1), chains(selectors + 1) {
    count = selectors;
    // Points into the vector, which therefore must not be resized later.
    entries = current.data();
  }
  void update(i32 selector) {
    const Chain& chain = chains[selector];
    current[selector] = chain.replacements.empty() ? chain.base : chain.replacements.back();
  }

  std::vector<AnyCallback> current;
  std::vector<Chain> chains;
  HostTable** pointer = nullptr;  // of the host's own
  bool isExported = false;        // by an extension
};

}  // namespace
}  // namespace host

struct HostTableServer {
  std::string name;
  Callback<HostTable*(HostTableServer* server, u32 version, void* data)> provide;
  void* data = nullptr;
  std::list<host::Table> tables;
};

namespace host {
namespace {

// Neither is ever destroyed: objects that die while the program ends still give their memory back through a
// table. Function-local, since files register operations while the program is being initialised.
std::map<std::string, Table>& hostTables() {
  static auto& all = *new std::map<std::string, Table>;
  return all;
}
// A list, because extensions hold pointers to servers and to their tables, and these must stay
// valid while others are added.
std::list<HostTableServer>& servers() {
  static auto& all = *new std::list<HostTableServer>;
  return all;
}

Table& tableNamed(const std::string& name) {
  return hostTables().try_emplace(name, kLargestSelector).first->second;
}

Table& tableFor(const TableInfo& info) {
  Table& table = tableNamed(info.name);
  // The first operation of a table connects the global pointer with it; for the later ones this is
  // done already.
  if (!table.pointer) {
    table.pointer = info.pointer;
    *info.pointer = &table;
  }
  return table;
}

template <class Visit>
void forEachTable(Visit visit) {
  for (auto& [name, table] : hostTables()) visit(table);
  for (HostTableServer& server : servers())
    for (Table& table : server.tables) visit(table);
}

HostTableServer* findServer(const std::string& name) {
  auto at = std::ranges::find(servers(), name, &HostTableServer::name);
  return at == servers().end() ? nullptr : &*at;
}

Table& tableWith(HostTable* wanted, i32 selector) {
  Table* found = nullptr;
  // Only addresses are compared, so a pointer that belongs to no table raises below without ever
  // being followed.
  forEachTable([&](Table& table) {
    if (&table == wanted) found = &table;
  });
  if (!found || selector < 1 || selector > found->count) throw HostError{kErrBadParameter, "table entry"};
  return *found;
}

// --- operations ----------------------------------------------------------------------------------

HostTable* getFunctionTable(Atom name, u32 version) {
  // Whatever is raised on the way, also by an extension's provide procedure, reaches the caller as
  // null, the same answer as for a table that there isn't.
  try {
    return findTable(hostCore_AtomGetString(name), version);
  } catch (...) {
    return nullptr;
  }
}

HostBool tableIsValid(const HostTable* table) { return table && table->usable; }
u32 tableGetVersion(const HostTable* table) { return table ? table->version : 0; }

HostTableServer* newTableServer(
    const char* name, Callback<HostTable*(HostTableServer* server, u32 version, void* data)> provide, void*,
    void* data) {
  if (!name || !*name || !provide) throw HostError{kErrBadParameter, "hostQuenSupport_NewTableServer"};
  // A host table that has operations but no version yet doesn't stand in the way of the name; one
  // that is offered does, since findTable would never get to the server.
  auto own = hostTables().find(name);
  if (findServer(name) || (own != hostTables().end() && own->second.version != 0))
    throw HostError{kErrExists, "hostQuenSupport_NewTableServer"};
  return &servers().emplace_back(HostTableServer{name, provide, data, {}});
}

HostTable* newTable(HostTableServer* server, i32 entryCount) {
  const bool known = std::ranges::any_of(servers(), [&](HostTableServer& each) { return &each == server; });
  if (!known || entryCount < 1) throw HostError{kErrBadParameter, "hostQuenSupport_NewTable"};
  Table& table = server->tables.emplace_back(entryCount);
  // Lets the extension fill the bottom of the chains with kFillOwnEntry, which replaceEntry
  // refuses for the host's tables.
  table.isExported = true;
  return &table;
}

void replaceEntry(HostTable* wanted, i32 selector, AnyCallback entry, i32 flags) {
  Table& table = tableWith(wanted, selector);
  Chain& chain = table.chains[selector];
  if (flags == kFillOwnEntry) {
    if (!table.isExported) throw HostError{kErrBadParameter, "an entry of the host's"};
    // Replacements that are there already stay in front: the new base shows in `current` only when
    // there are none.
    chain.base = entry;
  } else {
    if (!entry) throw HostError{kErrBadParameter, "hostQuenSupport_ReplaceEntry"};
    // A procedure may stand in a chain only once, since getPreviousEntry finds its place by its
    // address. In A, C, A the newest A would be taken for the first one, and C would be skipped.
    if (entry == chain.base || std::ranges::count(chain.replacements, entry)) return;
    chain.replacements.push_back(entry);
  }
  table.update(selector);
}

AnyCallback getPreviousEntry(HostTable* wanted, i32 selector, AnyCallback mine) {
  const Chain& chain = tableWith(wanted, selector).chains[selector];
  auto at = std::ranges::find(chain.replacements, mine);
  if (at == chain.replacements.end()) throw HostError{kErrBadParameter, "hostQuenSupport_GetPreviousEntry"};
  // With base B and the replacements A and then C, C gets A and A gets B. So each procedure can
  // call on down to the bottom.
  return at == chain.replacements.begin() ? chain.base : at[-1];
}

const Provided provided{
    {hostCore_GetFunctionTable, getFunctionTable},    {hostCoreTool_AcquireHFT, getFunctionTable},
    {hostQuenSupport_TableIsValid, tableIsValid},     {hostQuenSupport_TableGetVersion, tableGetVersion},
    {hostQuenSupport_NewTableServer, newTableServer}, {hostQuenSupport_NewTable, newTable},
    {hostQuenSupport_ReplaceEntry, replaceEntry},     {hostQuenSupport_GetPreviousEntry, getPreviousEntry},
};

}  // namespace

Provided::Provided(std::initializer_list<Entry> entries) {
  for (const Entry& provided : entries) {
    Table& table = tableFor(provided.operation->table());
    const i32 slot = provided.operation->slot();
    // The slot must be within the table and still empty: two procedures registered for the same
    // operation are a mistake in the program.
    assert(slot >= 1 && slot <= kLargestSelector && !table.current[slot]);
    table.chains[slot].own = table.chains[slot].base = provided.procedure;
    table.update(slot);
  }
}

void offerTable(const std::string& name, u32 version, HostBool usable) {
  Table& table = tableNamed(name);
  table.version = version;
  table.usable = usable;
}

HostTable* findTable(const std::string& name, u32 version) {
  auto own = hostTables().find(name);
  // An offered host table settles the matter, even when it is too old: the answer is null then,
  // and no server is asked. The version 0xFFFFFFFF is at least as high as any that can be wanted.
  if (own != hostTables().end() && own->second.version != 0)
    return own->second.version >= version ? &own->second : nullptr;
  HostTableServer* server = findServer(name);
  if (!server) return nullptr;
  HostTable* table = server->provide(server, version, server->data);
  // The server has answered this request with the table, so the table tells at least the version
  // that was asked for: one at 1 that is given out for 3 says 3 from then on.
  if (table && table->version < version) table->version = version;
  return table;
}

AnyCallback replaceOwn(const OperationBase& operation, AnyCallback procedure) {
  Table& table = tableFor(operation.table());
  Chain& chain = table.chains.at(operation.slot());
  const AnyCallback previous = chain.base;
  // Only the bottom changes. While an extension has a replacement in front, callers still get that
  // one first.
  chain.base = procedure ? procedure : chain.own;
  table.update(operation.slot());
  return previous;
}

void dropTablesOf(const std::function<bool(AnyCallback)>& isOwners) {
  for (HostTableServer& server : servers()) {
    if (!isOwners(server.provide)) continue;
    // Without its name the server isn't found by it any more, and the name is free for a new one.
    // The server itself stays in the list, for it holds the tables' memory.
    server.name.clear();
    for (Table& table : server.tables) {
      std::ranges::fill(table.chains, Chain{});
      std::ranges::fill(table.current, nullptr);
      table.usable = 0;
    }
  }
  forEachTable([&](Table& table) {
    for (i32 selector = 1; selector <= table.count; ++selector) {
      // The owner may also have replaced entries in tables of the host or of other extensions. The
      // order of those that remain is kept: when C goes from A, C, the entry is A again.
      if (std::erase_if(table.chains[selector].replacements, isOwners) > 0) table.update(selector);
    }
  });
}

void restoreTablePointers() {
  // A table that was only offered and has no operations yet has no global pointer to set.
  for (auto& [name, table] : hostTables())
    if (table.pointer) *table.pointer = &table;
}

}  // namespace host
