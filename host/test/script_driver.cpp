/*
 * Runs scripts for tests and turns their outcome into text. A run converts the source to the
 * engine's form, executes it under a new event and brings the value back as UTF-8; an exception is
 * described for the test and also reported to the context.
 */
#include "host/test/script_driver.h"

#include "host/script/host_objects.h"
#include "host/script/scripts.h"
#include "host/script/strings.h"

using namespace host::script;

namespace {

// Something thrown that is no object has no code, so throwing "x" gives "0: x". If reading the
// message throws, the code already read is kept.
std::string describe(const Value& exception) {
  i32 code = 0;
  std::string message;
  try {
    if (_s_JVObjectRec* object = exception.object.get()) {
      code = saturated<i32>(toNumber(getProperty(object, "code")));
      message = utf8Of(toString(getProperty(object, "message")));
    } else {
      message = utf8Of(toString(exception));
    }
  } catch (const ScriptException&) {  // an exception that can't be read
  }
  return std::to_string(code) + ": " + message;
}

}  // namespace

HostBool hostTest_RunScript(const char* type, const char* name, _t_PDDoc* document, const char* text,
                            std::string* result) {
  std::string unused;
  std::string& answer = result ? *result : unused;
  if (std::string_view(type) == "Doc" && !context().documentScriptsEnabled) {
    answer = std::to_string(kScriptNotAllowed) + ": scripts of documents are disabled";
    return 0;
  }
  const Context::Call call;
  // Held in a local so that the object lasts for the whole run, which gets just a bare pointer.
  const ObjectRef self = adopt(document ? hostJV_DocObjFromPDDoc(document) : nullptr);
  try {
    answer = utf8Of(toString(run(engineString(text), name, newEvent(type, name), self.get())));
    return 1;
  } catch (const ScriptException& exception) {
    answer = describe(exception.value);
    context().report(exception.value);
    return 0;
  }
}

_s_JVObjectRec* hostTest_MakeFDF(_t_CosDoc* fdf) {
  context();
  // Detaching passes the reference on to the caller instead of dropping it here.
  return newFdfObject(fdf).detach();
}

void hostTest_SetGlobal(const char* name, _s_JVObjectRec* object) {
  setProperty(globalObject().get(), name, Value::ofObject(ObjectRef(object)));
}

void hostTest_CollectGarbage() {
  // Collecting comes first: the finalisers then run for what it found unreachable.
  collectGarbage();
  runFinalisers();
}
