// Cabinets that are kept in files among the user's data, each under the name of a folder and of a file. Any
// bytes will do for a name. All who acquire one share it; the last to release it writes it back. One that was
// just read stays until the next idle time at least.
//
// A file is replaced in one step or not at all, and removed when its cabinet is empty. Where that fails,
// error kErrFailed is raised and the store keeps the cabinet. Cabinets that the store doesn't hold are passed
// over.
#pragma once

#include "host/api/extra.h"

// Empty when there is no such file. Raises when the file is damaged.
_t_QSCabinet* QSCabAcquireLocal(const char* folder, const char* file);
void QSCabReleaseLocal(_t_QSCabinet* cabinet);
// Releases it without writing.
void QSCabDiscardLocal(_t_QSCabinet* cabinet);
// Writes it now.
void QSCabSaveLocal(_t_QSCabinet* cabinet);
// The store lets go of a cabinet that was just read, without waiting for idle time.
void QSCabCancelIdleReleaseLocal(_t_QSCabinet* cabinet);

// What the file holds, in a cabinet for the caller alone, which is never written.
_t_QSCabinet* QSCabAcquireLocalTemp(const char* folder, const char* file);
inline void QSCabReleaseLocalTemp(_t_QSCabinet* cabinet) { hostQSExtra_CabDestroy(cabinet); }

// Around each client's use of the store. With the last one it ends: all its cabinets are written, as far as
// they can be, and destroyed.
void QSCabUtilsAcquire();
void QSCabUtilsRelease();
