#include "plugin/script/engine/compiled_script.h"

namespace CJV {

Script::Script(const Context& context, const char* text, const char* name, i32 line)
    : m_script(callForResult(hostJV_ScriptCreate, context, u16{0}, text, name, line)) {}

Script::Script(const Context& context, const _t_QSTextRec* text, const char* name, i32 line)
    : m_script(callForResult(hostJV_ScriptCreateFromPlatformUCSString, context, u16{0},
                             call(hostQSExtra_TextGetUnicode, text), name, line)) {}

bool Script::execute(Val& result, const Object& thisObject, bool flag) const {
  const std::unique_ptr<JVExec, Owner<hostJV_ExecDestroy>> run(
      callForResult(hostJV_ExecCreate, thisObject, u16{0}));
  return call(hostJV_ExecScript, run.get(), m_script.get(), result, u16{flag}) == 1;
}

void Script::executeOrRaise(Val& result, const Object& thisObject, bool flag) const {
  const ExceptionHandler exceptions(thisObject.context());
  const bool isDone = execute(result, thisObject, flag);
  exceptions.raisePending();
  if (!isDone) raiseInternalException();
}

}  // namespace CJV
