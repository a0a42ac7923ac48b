#include "host/script/scripts.h"

#include <algorithm>

#include "host/api/core.h"
#include "host/api/extra.h"
#include "host/core/provide.h"
#include "host/script/strings.h"

struct _s_JVScriptRec {
  host::script::ObjectRef function;
};

struct JVExec {
  host::script::ObjectRef self;
};

namespace host::script {
namespace {

constexpr i32 kHighestFirstLine = 100000;

// --- Events

HostBool endEvent(_s_JVObjectRec* event) {
  hostQSExtra_CabDestroy(static_cast<_t_QSCabinet*>(event->datum("Event")));
  release(static_cast<_s_JVObjectRec*>(event->datum("TargetDoc")));
  event->privateData.clear();
  return 1;
}

_s_JVObjectRec* createEvent(_s_JVContextRec*, u16 own) { return owned(own, newEvent()); }

void pushEvent(_s_JVObjectRec* event) {
  if (!event) return;
  context().disown(event);  // the creation reference ends with the event
  context().pushEvent(adopt(event));
}

void popEvent() {
  const Context::Call call;  // the event is finalised at the end
  context().popEvent();
}

void setTargetDoc(_s_JVObjectRec* event, _s_JVObjectRec* doc) {
  if (!event) return;
  acquire(doc);
  release(static_cast<_s_JVObjectRec*>(std::exchange(event->privateData["TargetDoc"], doc)));
}

HostBool currentEventIsOneOf(const Atom* pairs, HostBool) {
  static const Atom privileged[] = {hostCore_AtomFromString("Batch"),
                                    hostCore_AtomFromString("Exec"),
                                    hostCore_AtomFromString("Console"),
                                    hostCore_AtomFromString("Exec"),
                                    hostCore_AtomFromString("App"),
                                    hostCore_AtomFromString("Init"),
                                    kNoAtom,
                                    kNoAtom};
  const _s_JVObjectRec* event = context().event();
  if (!event) return 0;
  const auto* cabinet = static_cast<const _t_QSCabinet*>(event->datum("Event"));
  const Atom type = hostQSExtra_CabGetAtom(cabinet, "asType", kNoAtom);
  const Atom name = hostQSExtra_CabGetAtom(cabinet, "asName", kNoAtom);
  for (const Atom* pair = pairs ? pairs : privileged; pair[0] != kNoAtom || pair[1] != kNoAtom; pair += 2)
    if (pair[0] == type && pair[1] == name) return 1;
  return 0;
}

// --- Scripts

// Errors name their line, so a text that begins further down gets as many empty ones in front.
_s_JVScriptRec* newScript(u16 own, const std::string& text, const char* name, i32 line) {
  return attempt([&]() -> _s_JVScriptRec* {
    const std::string before(std::clamp(line - 1, 0, kHighestFirstLine), '\n');
    auto* script = new _s_JVScriptRec{compile(before + text, engineString(name))};
    return owned(own, script, [](void* item) { delete static_cast<_s_JVScriptRec*>(item); });
  });
}

_s_JVScriptRec* createScript(_s_JVContextRec*, u16 own, const char* text, const char* name, i32 line) {
  return newScript(own, engineString(text), name, line);
}

_s_JVScriptRec* createScriptFromUnits(_s_JVContextRec*, u16 own, const char16_t* text, const char* name,
                                      i32 line) {
  return newScript(own, engineString(text ? std::u16string_view(text) : std::u16string_view()), name, line);
}

void destroyScript(_s_JVScriptRec* script) { delete script; }

JVExec* createExec(_s_JVObjectRec* self, u16) { return new JVExec{ObjectRef(self)}; }

i32 execScript(JVExec* exec, _s_JVScriptRec* script, _s_JVValRec* result, u16) {
  if (!exec || !script) return 0;
  return attempt([&] {
    const ObjectRef self = exec->self ? exec->self : globalObject();
    Value value = call(Value::ofObject(script->function), self.get(), nullptr);
    if (result) result->content = std::move(value);
    return 1;
  });
}

void destroyExec(JVExec* exec) { delete exec; }

HostBool evaluateText(void*, const char* text, _s_JVObjectRec* event, _s_JVValRec* result, u16, u16) {
  context().disown(event);
  return attempt([&]() -> HostBool {
    Value value = run(engineString(text), "", adopt(event), nullptr);
    if (result) result->content = std::move(value);
    return 1;
  });
}

const Provided provided{{hostJV_EventCreate, createEvent},
                        {hostJV_EventPush, pushEvent},
                        {hostJV_EventPop, popEvent},
                        {hostJV_EventSetTargetDoc, setTargetDoc},
                        {hostJV_CurrentEventIsOneOf, currentEventIsOneOf},
                        {hostJV_ScriptCreate, createScript},
                        {hostJV_ScriptCreateFromPlatformUCSString, createScriptFromUnits},
                        {hostJV_ScriptDestroy, destroyScript},
                        {hostJV_ExecCreate, createExec},
                        {hostJV_ExecScript, execScript},
                        {hostJV_ExecDestroy, destroyExec},
                        {hostJV_EvaluateText, evaluateText}};

}  // namespace

ObjectRef newEvent(const char* type, const char* name) {
  ObjectRef event = newObject();
  event->objectClass = context().classNamed("Event");
  _t_QSCabinet* cabinet = hostQSExtra_CabNew();
  event->privateData["Event"] = cabinet;
  event->destruct = endEvent;
  if (type) hostQSExtra_CabPutAtom(cabinet, "asType", hostCore_AtomFromString(type));
  if (name) hostQSExtra_CabPutAtom(cabinet, "asName", hostCore_AtomFromString(name));
  return event;
}

Value run(const std::string& text, const std::string& name, ObjectRef event, _s_JVObjectRec* self) {
  const Context::Scope scope;  // ends the event
  context().pushEvent(std::move(event));
  const ObjectRef function = compile(text, name);
  const ObjectRef global = self ? ObjectRef() : globalObject();
  return call(Value::ofObject(function), self ? self : global.get(), nullptr);
}

}  // namespace host::script
