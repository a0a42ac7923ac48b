// Running scripts under an event.
#pragma once

#include "host/script/context.h"

namespace host::script {

// A new event of this type and name.
ObjectRef newEvent(const char* type = nullptr, const char* name = nullptr);

// Runs a text under the event and answers the value of its last statement. `self` is its `this`; null: the
// global object. What the script throws arrives as ScriptException.
Value run(const std::string& text, const std::string& name, ObjectRef event, _s_JVObjectRec* self);

}  // namespace host::script
