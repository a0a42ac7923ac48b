#include "plugin/script/engine/safe_call.h"

#include "plugin/foundation/base/guard.h"
#include "plugin/script/engine/script_event.h"

bool JVObjectSafeCallWithPDDoc(_s_JVObjectRec* object, _t_PDDoc* document, const char* method,
                               _s_JVObjectRec* args, _s_JVValRec* result) {
  const ScriptEvent event(hostJV_ObjectGetContext(object), "Internal", document);
  return hostJV_ObjectCallMethod(object, method, args, result);
}

CQSText JVObjectSafeToSource(_s_JVObjectRec* object) {
  return guard(
      [&] {
        const EngineBracket bracket(hostJV_ObjectGetContext(object));
        _s_JVValRec* const source = hostJV_ValCreate(hostJV_ObjectGetContext(object), 1);
        const bool isDone = JVObjectSafeCall(object, "toSource", nullptr, source);
        return CQSText::own(isDone ? hostJV_ValGetText(source) : nullptr);
      },
      [](const HostError&) { return CQSText::own(nullptr); });
}
