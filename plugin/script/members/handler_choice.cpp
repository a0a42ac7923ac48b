#include "plugin/script/members/handler_choice.h"

#include "plugin/core/handler.h"
#include "plugin/core/verane.h"
#include "plugin/model/signature/signature.h"
#include "plugin/script/members/js_handler.h"

Atom handlerName(const CJV::Object& object) {
  return hostCore_AtomFromString(std::string(CJV::Val(object["name"])).c_str());
}

CVeraneHandler* CVeraneJSHandler::GetHandler(_s_JVObjectRec* named, Atom key, CVeraneSignature* signature,
                                             bool allowUI) {
  if (named) return gpMain->GetHandler(handlerName(named));
  // Callers who leave their record zero-filled mean no key either.
  if (CVeraneHandler* handler = key == Atom{} ? nullptr : gpMain->GetHandler(key)) return handler;
  return signature ? signature->GetSignHandler(allowUI, nullptr) : gpMain->GetCurrentHandler(allowUI);
}

// An object names a handler by its key and by the name that people know.
static bool isHandlerObject(const CJV::Object& object) {
  return !CJV::Val(object["name"]).isUndefined() && !CJV::Val(object["uiName"]).isUndefined();
}

static VerifyingHandler handlerNamedBy(const CJV::Object& object) {
  const Atom key = handlerName(object);
  return {gpMain->GetHandler(key), object, key};
}

// What `oSig` says: the handler itself, one that goes with it, or only that another one may do it.
static VerifyingHandler namedHandler(const CJV::Object& wanted, bool* alternative) {
  const bool isNamed = isHandlerObject(wanted);
  VerifyingHandler found;
  if (isNamed) found = handlerNamedBy(wanted);
  if (found.handler) return found;

  if (const CJV::Val inner = wanted["oSecHdlr"]; inner.type() == kJVObject) {
    const CJV::Object object(inner);
    if (!isHandlerObject(object)) refuse(kScriptBadArgument, "oSig:oSecHdlr must have name and uiName");
    found = handlerNamedBy(object);
    if (found.handler) return found;
  } else if (!isNamed) {
    const CJV::Val flag = wanted["bAltSecHdlr"];
    *alternative = flag.type() == kJVBoolean && flag;
    return {};
  }
  refuse(kScriptBadArgument, kNoHandlerNamed);
}

static VerifyingHandler handlerOfFilter(Atom filter, bool alternative, bool allowUI) {
  if (alternative) {
    CQSText reason;
    reason.set("oSig ");
    filter = gpMain->GetVerifyHandlerName(nullptr, allowUI, filter, reason);
    if (filter == kNoAtom) refuse(kScriptFailed, reason);
  }
  CVeraneHandler* const handler = gpMain->GetHandler(filter);
  if (!handler) refuse(kScriptFailed, "No security handler found");
  return {handler, CJV::Object(), filter};
}

VerifyingHandler chooseVerifyingHandler(const MemberCall& call, Atom filter) {
  _s_JVObjectRec* wanted = nullptr;
  HostBool allowUI = 0;
  call.parse({{"oSig", kArgObject, 0, 1, &wanted}, {"bUI", kArgBoolean, 0, 1, &allowUI}});

  bool alternative = false;
  VerifyingHandler choice;
  if (wanted) choice = namedHandler(wanted, &alternative);
  if (!choice.handler) choice = handlerOfFilter(filter, alternative, allowUI);
  if (!choice.handler->GetBoolProperty(kHandlerUsableByScripts)) refuse(kScriptFailed, kUnsupported);
  choice.allowUI = allowUI;
  return choice;
}
