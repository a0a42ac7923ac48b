// Values of any kind as script values and back. Reports and annotations are put together as CAgg and handed
// to scripts in one go. Errors of the host pass through.
#pragma once

#include "host/api/script.h"
#include "plugin/foundation/values/agg.h"

// --- to scripts ---

// Void becomes undefined, a map an "Aggregate" object, a vector an array, a time a Date and a PDF object a
// "CosObjShadow" object. A stream becomes a "Stream" object, and is from then on closed by the last value or
// object that holds it; an icon becomes one with `width` and `height`. What has no such form becomes null.
void CAggToJVVal(_s_JVValRec* value, CAgg aggregate);
// The same for maps, streams and icons; anything else is taken as a vector.
void CAggToJVValObject(_s_JVValRec* value, CAgg aggregate);
// Makes it one of the kinds that scripts have a form for, if it can become one.
void CAggConvertToJVValType(CAgg& aggregate);
void CCosObjShadowToJVValObject(_s_JVValRec* value, const CCosObjShadow& shadow);

// Sets a property for each entry of the aggregate as a map.
void JVSetObjectProps(_s_JVObjectRec* object, CAgg aggregate);
// Deletes the enumerable ones.
void JVClearObjectProps(_s_JVObjectRec* object);

// --- from scripts ---

// One conversion takes no more elements and properties than this, and raises error 2 for more.
inline constexpr i32 kMaxScriptElements = 1'000'000;

// Objects become maps by atom, or with `byString` by string, except inside arrays. An object that is met a
// second time becomes void, and so does one below kMaxObjectNesting others. A text leaves the aggregate as it
// is.
void JVValToCAgg(CAgg& aggregate, _s_JVValRec* value, bool byString);
