// What tests do with scripts: run them under an event, and put objects in their reach.
#pragma once

#include <string>

#include "host/api/types.h"

// Runs a text under the event (type, name). `this` is the document's Doc object, or the global object without
// a document. Answers 1 and the value as a string, or 0 and "code: message". Events of type "Doc" are refused
// while scripts are disabled.
HostBool hostTest_RunScript(const char* type, const char* name, _t_PDDoc* document, const char* text,
                            std::string* result);

// A new FDF object that stands for this document; one reference for the caller.
_s_JVObjectRec* hostTest_MakeFDF(_t_CosDoc* fdf);

void hostTest_SetGlobal(const char* name, _s_JVObjectRec* object);

// Finalises every object that nobody can reach any more, now.
void hostTest_CollectGarbage();
