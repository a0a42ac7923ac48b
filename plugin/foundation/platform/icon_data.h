// Icons and other data that the plug-in carries, by file name: "C_Sign_Md_N.png". The module for the user's
// language comes first, then the plug-in itself. The ending tells the kind, in either case of letters; the
// rest of the name must be exact.
#pragma once

#include "host/api/resources.h"
#include "plugin/foundation/base/memory.h"

// A copy of the bytes; null when there is no such resource.
HostBlock<char> mdGetDataFromName(const char* name, u32* size);
// The same as a stream, which the caller closes while the plug-in is loaded.
_t_QSStmRec* mdGetIconDataFromName(const char* name);

// Icons have no numbers here, and there are no bitmaps.
inline _t_QSStmRec* mdGetIconDataFromID(i32) { return nullptr; }
inline void* mdGetIconBundle(i32) { return nullptr; }
inline void* mdGetBitmap(i32) { return nullptr; }
inline i32 mdGetBitmapSize(void*) { return 0; }
inline void mdReleaseIconBundle(void*) {}
inline void mdReleaseBitmap(void*) {}

// The plug-in's own table. Type and name are compared without regard to case, null fits all.
const ResourceRow* _localFindResource(void* module, u32 id, const char* type, const char* name);
inline const void* _localLoadResource(void*, const ResourceRow* row) { return row->data; }
inline u32 _localSizeOfResource(void*, const ResourceRow* row) { return row->size; }
// Calls the procedure for each resource of this very type until it answers false. Answers true when it did,
// else what the last call answered, false without any.
bool _enumResourcesInType(void* module, const char* type,
                          bool (*procedure)(void* module, const char* type, u32 id, void* data), void* data);
