// Streams of bytes between the plug-in and scripts, which see the bytes as hexadecimal digits. A stream of
// the host becomes a "Stream" object with `read(nBytes)` and `write(cHex)`; any script object with such
// methods becomes a stream of the host.
//
// With `own` 1 the engine owns an object that is made here, with 0 the caller.
#pragma once

#include "host/api/script.h"
#include "plugin/foundation/values/agg.h"

// --- to scripts ---

// Whatever a script asks for, one `read` gives no more bytes than this.
inline constexpr i32 kMaxScriptRead = 16 << 20;

// With `finalise` the stream is closed when the object ends.
_s_JVObjectRec* QSStmToJVObject(_s_JVContextRec* context, u16 own, _t_QSStmRec* stream, bool finalise);
// The object shares the stream with the values that hold it.
_s_JVObjectRec* QSStmToJVObject(_s_JVContextRec* context, u16 own, CAgg stream);
// The object gives up its stream, as it does when it ends.
HostBool QSStmJVObjectFinalizeProc(_s_JVObjectRec* object);
// The same for a caller who has closed the object's stream himself. Scripts read and write nothing from then
// on.
void JVObjectQSStmGotClosed(_s_JVObjectRec* object);

// --- from scripts ---

// A "Stream" object, or one with a method `read` or `write`.
bool JVObjectIsStream(_s_JVObjectRec* object);

// The stream of a "Stream" object, which keeps it. For any other object a new one that calls its method,
// without privileges, and keeps it alive until the caller closes the stream. *close, which may be null, tells
// which.
_t_QSStmRec* JVObjectToRdQSStm(_s_JVObjectRec* object, bool* close = nullptr);
_t_QSStmRec* JVObjectToWrQSStm(_s_JVObjectRec* object, bool* close = nullptr);
bool JVObjectStreamShouldClose(_s_JVObjectRec* object);
// The stream to read as a value, which may outlive the object.
CAgg JVObjectToStreamAgg(_s_JVObjectRec* object);
