// Which signature handler a script means.
#pragma once

#include "plugin/script/members/members.h"

class CVeraneHandler;

inline constexpr char kNoHandlerNamed[] = "oSig names no signature handler that is there";

// By which an object names a handler: its key or its alias.
Atom handlerName(const CJV::Object& object);

struct VerifyingHandler {
  CVeraneHandler* handler = nullptr;  // never null
  CJV::Object object;                 // that named it, or none
  Atom key = kNoAtom;
  bool allowUI = false;
};

// For a signature with this filter. Reads the arguments `oSig` and `bUI`; refuses the call when there is no
// handler, or one that scripts may not use.
VerifyingHandler chooseVerifyingHandler(const MemberCall& call, Atom filter);
