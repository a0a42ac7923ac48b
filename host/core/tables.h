// The host's function tables by name. Each entry is a chain: the host's own procedure at the bottom, then
// those that extensions put in front of it.
#pragma once

#include <string>

#include "host/api/table.h"

namespace host {

// The table of this name, made with its info when the first operation is provided; null when there is none.
HostTable* findTable(const std::string& name);

// Puts a procedure in the place of the host's own, behind the extensions' replacements; null restores the
// host's. Answers the one that stood there.
AnyCallback replaceOwn(const OperationBase& operation, AnyCallback procedure);

}  // namespace host
