// The host's function tables by name, and those that extensions export. Each entry is a chain: the host's own
// procedure at the bottom, then those that extensions put in front of it.
#pragma once

#include <functional>
#include <string>

#include "host/api/core.h"

namespace host {

// Offers a table at this version; 0 hides it, 0xFFFFFFFF: it doesn't tell its version. A table that only has
// operations isn't offered yet.
void offerTable(const std::string& name, u32 version, HostBool usable = 1);

// The table of this name when it is offered and at least this version, else null. One that an extension
// exports is asked of its provide procedure each time.
HostTable* findTable(const std::string& name, u32 version);

// What an extension offers for an operation of its own table; null when nobody does. To be asked each time,
// for extensions come and go.
template <class Signature>
Callback<Signature> exportedProcedure(const Operation<Signature>& operation) {
  const TableInfo& info = operation.table();
  const HostTable* table = hostCore_GetFunctionTable(hostCore_AtomFromString(info.name), info.offered);
  if (!table || !table->provides(operation.slot())) return nullptr;
  return table->entry(operation.slot()).template as<Signature>();
}

// Puts a procedure in the place of the host's own, behind the extensions' replacements; null restores the
// host's. Answers the one that stood there.
AnyCallback replaceOwn(const OperationBase& operation, AnyCallback procedure);

// Takes back the exported tables and the replacements whose procedures are the owner's. The tables' memory
// stays, for others may still hold a pointer: their entries raise kErrNotAvailable from now on.
void dropTablesOf(const std::function<bool(AnyCallback)>& isOwners);

// Points the global table pointers at the tables again, after a plug-in that shares them with this program.
void restoreTablePointers();

}  // namespace host
