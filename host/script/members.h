// Native members: what plug-ins and the host hang on script objects.
#pragma once

#include "host/script/engine.h"

namespace host::script {

// Replaces a member of the same kind and name.
void addMember(_s_JVObjectRec* object, Member::Kind kind, const char* name, AnyCallback procedure);

void removeMember(_s_JVObjectRec* object, const Member& member);

// Runs a member for a script. `arguments` is an array; a setter's value is its first element. What the member
// refuses is thrown as ScriptError.
Value callMember(const Member& member, const Value& self, _s_JVObjectRec* arguments);

}  // namespace host::script
