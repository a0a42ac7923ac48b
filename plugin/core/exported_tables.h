// The two tables that other plug-ins call this one through, "VeraneHFT" and "VeranePrivHFT". The plug-in
// itself calls its selectors through them too, like any other operation.
//
// Each file that implements selectors ends with one list of them:
//
//   const Selectors selectors{selector<hostVerane_FileGetEOF, VeraneFileGetEOFImpl>(), …};
//
// A selector that nobody implements raises kErrNotAvailable.
#pragma once

#include <initializer_list>

#include "host/api/table.h"
#include "plugin/core/call_from_outside.h"

// One as others are to call it.
template <const auto& operation, auto procedure>
Implementation selector() {
  return {operation, fromOutside<procedure>};
}

struct Selectors {
  Selectors(std::initializer_list<Implementation> implementations);
};

// Announces the names to the host; the tables are built when somebody asks for them. False when the host
// refuses.
bool ExportVeraneHFT();
bool ExportVeranePrivHFT();

// Asks the host for both, as any other plug-in does, so that the plug-in can call its own selectors.
void AcquireOwnTables();
