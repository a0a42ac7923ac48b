// "Core": errors, atoms, callbacks, tables by name, configuration. Usable from set-up on.
#pragma once

#include "host/api/table.h"

HOST_TABLE(Core, "Core", 0x50000, gCoreHFT, gCoreVersion);

// Throws HostError with exactly this code. The innermost guard gets it and may raise it again.
// Callable inside any callback, allocator or comparison.
inline constexpr struct HostRaise : Operation<void(i32 code)> {
  using Operation::Operation;
  [[noreturn]] void operator()(i32 code) const {
    Operation::operator()(code);
    __builtin_unreachable();
  }
} hostCore_Raise{kCoreTable, 1, "hostCore_Raise"};

// In a handler the code of the error being handled, afterwards the last handled one until the next raise.
HOST_OPERATION(Core, 2, GetExceptionErrorCode, i32());

// Same bytes, same atom, for the whole process. A string that begins FE FF is UTF-16BE and ends at 00 00.
HOST_OPERATION(Core, 3, AtomFromString, Atom(const char* string));
// Whether the atom exists; makes none.
HOST_OPERATION(Core, 4, AtomExistsForString, HostBool(const char* string));
// The exact bytes, host-owned, followed by at least three zero bytes; "" for an unknown atom.
HOST_OPERATION(Core, 5, AtomGetString, const char*(Atom atom));

// The procedure itself; handles need no release.
HOST_OPERATION(Core, 6, NewCallback, AnyCallback(ExtID extension, AnyCallback procedure));
HOST_OPERATION(Core, 7, DestroyCallback, void(AnyCallback callback));

// The table of this name when it is at least this version (compared unsigned), else null. Never raises.
HOST_OPERATION(Core, 8, GetFunctionTable, HostTable*(Atom name, u32 version));
// Loaded extensions in load order; 0 from the procedure stops.
HOST_OPERATION(Core, 9, EnumExtensions,
               void(Callback<HostBool(ExtID extension, void* data)> procedure, void* data));
// 0xFFFF when unknown.
HOST_OPERATION(Core, 10, ExtensionGetName, Atom(ExtID extension));
// Host-owned; null when not set.
HOST_OPERATION(Core, 11, GetConfiguration, const char*(Atom key));
