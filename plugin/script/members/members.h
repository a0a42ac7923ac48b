// What the members of the host's script classes share: who may call them, and how they find their document
// and their signature. plugin/script/engine/member_call.h shows how one is written.
#pragma once

#include <memory>

#include "plugin/script/engine/member_call.h"

class CVeraneSignature;

inline constexpr char kUnsupported[] = "Operation not supported by security handler";
// Refuses with what the error log says, if it says anything.
void refuseWithLog();

// Refuses callers that a document may have written.
void requirePrivilege();
bool isPrivileged();

// The signature of a Field object; null when it is no signature field. It outlives its field: reading
// arguments runs scripts, which may remove that.
std::shared_ptr<CVeraneSignature> FieldObjGetVeraneSignature(const CJV::Object& field);
