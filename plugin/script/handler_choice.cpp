#include "host/api/script.h"
#include "plugin/core/guard.h"
#include "plugin/core/verane.h"
#include "plugin/model/signature.h"
#include "plugin/script/js_handler.h"

// What the object calls itself; kNoAtom when it has no name.
static Atom nameOf(_s_JVObjectRec* object) {
  _s_JVContextRec* const context = hostJV_ObjectGetContext(object);
  // What the engine gives out is valid until the end of the bracket.
  struct Bracket {
    explicit Bracket(_s_JVContextRec* context) : context(context) { hostJV_ContextEnter(context); }
    ~Bracket() {
      guard([this] { hostJV_ContextLeave(context); }, swallow);
    }
    _s_JVContextRec* context;
  } const bracket(context);
  _s_JVValRec* const name = hostJV_ValCreate(context, 1);
  if (!hostJV_ObjectGet(object, hostJV_ValCreateString(context, 1, "name"), name)) return kNoAtom;
  if (hostJV_ValGetType(name) == kJVUndefined) return kNoAtom;
  const char* const string = hostJV_ValGetString(name, 1);
  return string ? hostCore_AtomFromString(string) : kNoAtom;
}

CVeraneHandler* CVeraneJSHandler::GetHandler(_s_JVObjectRec* named, Atom key, CVeraneSignature* signature,
                                             bool allowUI) {
  if (named) return gpMain->GetHandler(nameOf(named));
  // Callers who leave their record zero-filled mean no key either.
  if (CVeraneHandler* handler = key == Atom{} ? nullptr : gpMain->GetHandler(key)) return handler;
  return signature ? signature->GetSignHandler(allowUI, nullptr) : gpMain->GetCurrentHandler(allowUI);
}
