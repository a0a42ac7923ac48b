// Calls methods of script objects that documents may have replaced: under an event of its own, ("Internal",
// "Exec"), no script has privileges.
#pragma once

#include "host/api/script.h"
#include "plugin/foundation/text/text.h"

// As hostJV_ObjectCallMethod, which also says what the arguments may be. Errors of the host pass through. The
// document, which may be null, is the event's.
bool JVObjectSafeCallWithPDDoc(_s_JVObjectRec* object, _t_PDDoc* document, const char* method,
                               _s_JVObjectRec* args, _s_JVValRec* result);
inline bool JVObjectSafeCall(_s_JVObjectRec* object, const char* method, _s_JVObjectRec* args,
                             _s_JVValRec* result) {
  return JVObjectSafeCallWithPDDoc(object, nullptr, method, args, result);
}

// The object as script text; no text when it can't say.
CQSText JVObjectSafeToSource(_s_JVObjectRec* object);
