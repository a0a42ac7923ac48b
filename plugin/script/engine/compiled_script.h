// Script text that is compiled once and run as often as wanted.
#pragma once

#include "plugin/script/engine/value.h"

namespace CJV {

class Script {
 public:
  // UTF-8 or PDF text. Errors name the script and count lines from `line`. Raises error 1 for a text that is
  // no script.
  Script(const Context& context, const char* text, const char* name, i32 line);
  Script(const Context& context, const _t_QSTextRec* text, const char* name, i32 line);

  // Without an object `this` is the global one. The result is the value of the last statement. False when an
  // exception ended it.
  bool execute(Val& result, const Object& thisObject, bool flag = false) const;
  // Raises the exception instead.
  void executeOrRaise(Val& result, const Object& thisObject, bool flag = false) const;

 private:
  std::unique_ptr<_s_JVScriptRec, Owner<hostJV_ScriptDestroy>> m_script;
};

}  // namespace CJV
