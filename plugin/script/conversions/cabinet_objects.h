// Cabinets as script objects and back: signature information, seed values, locks and what scripts tell
// handlers about a signature.
#pragma once

#include "host/api/script.h"
#include "plugin/foundation/values/cabinet.h"

// An object, or for a cabinet with the keys "0", "1", … an array; the engine owns it. Cabinets inside become
// plain objects: their keys may come from a file, and name a class of the host. Atoms, strings and texts
// become strings; what scripts have no type for becomes null.
_s_JVObjectRec* QSCab2JVObject(_s_JVContextRec* context, _t_QSCabinet* cabinet,
                               const char* className = nullptr);

// The enumerable properties but methods; of null an empty cabinet. Numbers become doubles, strings texts, and
// dates the texts that PDF has for them. An object that is met again inside itself becomes null, and so does
// what is nested deeper than this.
inline constexpr size_t kMaxObjectNesting = 64;
CQSCab JVObject2QSCab(_s_JVObjectRec* object);

// Whether the keys have the values 0, 1, … and there is at least one. An empty key counts as 0.
bool IsCabAnArray(_t_QSCabinet* cabinet);
// The properties "0", "1", … of any object as a new array, which the engine owns.
_s_JVObjectRec* JVObjectCreateArrayFromJVObject(_s_JVContextRec* context, _s_JVObjectRec* object, i32 count);
