#include "plugin/script/engine/script_event.h"

#include "host/api/core.h"
#include "host/api/extra.h"
#include "plugin/foundation/base/guard.h"
#include "plugin/script/engine/value.h"

EngineBracket::~EngineBracket() {
  guard([this] { hostJV_ContextLeave(m_context); }, swallow);
}

_s_JVObjectRec* newScriptEvent(_s_JVContextRec* context, const char* type, _t_PDDoc* target) {
  _s_JVObjectRec* const event = hostJV_EventCreate(context, 1);
  if (target) hostJV_EventSetTargetDoc(event, CJV::Object::own(hostJV_DocObjFromPDDoc(target)));
  auto* const properties = static_cast<_t_QSCabinet*>(hostJV_ObjectGetPrivateData(event, "Event"));
  hostQSExtra_CabPutAtom(properties, "asType", hostCore_AtomFromString(type));
  hostQSExtra_CabPutAtom(properties, "asName", hostCore_AtomFromString("Exec"));
  return event;
}

ScriptEvent::ScriptEvent(_s_JVContextRec* context, const char* type, _t_PDDoc* target) : m_bracket(context) {
  hostJV_EventPush(newScriptEvent(context, type, target));
}

ScriptEvent::~ScriptEvent() { guard(hostJV_EventPop, swallow); }
