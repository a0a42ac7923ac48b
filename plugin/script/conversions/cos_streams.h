// PDF objects as streams that scripts can pass on. The bytes are a small document that begins "%CSO-1.0" and
// has the object, with all that it refers to, under the key /- of its root. On the way they lie in a
// temporary file, which goes with the stream.
#pragma once

#include "host/api/cos.h"
#include "host/api/script.h"

// A "Stream" object to read a copy of the object from.
_s_JVObjectRec* CosObjToStreamJVObject(_s_JVContextRec* context, u16 own, CosObj object);

// A "Stream" object to write such bytes to. Its method `getCosObj()` ends the writing and answers a
// "CosObjShadow" object, once; nothing when the bytes are no such document.
_s_JVObjectRec* WrStreamToCosObjJVObjectCreate(_s_JVContextRec* context, u16 own);

// The object that a script's stream delivers, as a copy in the document. Raises when reading or writing
// fails, and when the bytes are no such document.
CosObj StreamJVObjectToCosObj(_s_JVObjectRec* stream, _t_CosDoc* destination);
