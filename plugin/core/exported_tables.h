// The two tables that other plug-ins call this one through, "VeraneHFT" and "VeranePrivHFT". The plug-in
// itself calls its selectors through them too, like any other operation.
//
// Each file that implements selectors ends with one list of them:
//
//   const Selectors selectors{{hostVerane_FileGetEOF, VeraneFileGetEOFImpl}, …};
//
// A selector that nobody implements raises kErrNotAvailable.
#pragma once

#include <cassert>
#include <initializer_list>

#include "host/api/table.h"
#include "plugin/core/call_from_outside.h"

// What stands in the tables for selectors of this signature, of which there are five at most. Each passes its
// calls on, as calls from outside.
template <class Signature>
class SelectorEntries;
template <class Result, class... Arguments>
class SelectorEntries<Result(Arguments...)> {
 public:
  using Procedure = Callback<Result(Arguments...)>;
  static Procedure add(Procedure selector) {
    static constexpr Procedure kEntries[] = {enter<0>, enter<1>, enter<2>, enter<3>, enter<4>};
    assert(s_count < std::size(kEntries));
    s_selectors[s_count] = selector;
    return kEntries[s_count++];
  }

 private:
  template <size_t i>
  static Result enter(Arguments... arguments) {
    const CallFromOutside call;
    return s_selectors[i](arguments...);
  }
  static inline size_t s_count = 0;
  static inline Procedure s_selectors[5];
};

struct Selector : Implementation {
  template <class Signature>
  Selector(const Operation<Signature>& operation, std::type_identity_t<Callback<Signature>> procedure)
      : Implementation(operation, SelectorEntries<Signature>::add(procedure)) {}
};

struct Selectors {
  Selectors(std::initializer_list<Selector> selectors);
};

// Announces the names to the host; the tables are built when somebody asks for them. False when the host
// refuses.
bool ExportVeraneHFT();
bool ExportVeranePrivHFT();

// Asks the host for both, as any other plug-in does, so that the plug-in can call its own selectors.
void AcquireOwnTables();
