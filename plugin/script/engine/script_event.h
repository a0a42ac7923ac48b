// What must be closed again around work with the engine, also when that raises.
#pragma once

#include "host/api/script.h"

// The engine frees what it owns at the end of the outermost one.
class EngineBracket {
 public:
  explicit EngineBracket(_s_JVContextRec* context) : m_context(context) { hostJV_ContextEnter(context); }
  EngineBracket(const EngineBracket&) = delete;
  ~EngineBracket();

 private:
  _s_JVContextRec* m_context;
};

// An event (type, "Exec") that the engine owns; scripts under it have no privileges. The document may be
// null.
_s_JVObjectRec* newScriptEvent(_s_JVContextRec* context, const char* type, _t_PDDoc* target = nullptr);

// The running event as long as this lives, in a bracket of its own.
class ScriptEvent {
 public:
  ScriptEvent(_s_JVContextRec* context, const char* type, _t_PDDoc* target = nullptr);
  ScriptEvent(const ScriptEvent&) = delete;
  ~ScriptEvent();

 private:
  EngineBracket m_bracket;
};
