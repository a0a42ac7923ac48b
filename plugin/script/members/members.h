// What the members of the host's script classes share: who may call them, and how they find their document
// and their signature. plugin/script/engine/member_call.h shows how one is written.
#pragma once

#include "host/api/signing.h"
#include "plugin/foundation/values/cabinet.h"
#include "plugin/script/engine/member_call.h"

class CVeraneDocument;
class CVeraneSignature;

// Of the host's permission scheme, beside those in plugin/core/verane.h.
enum : u32 { kPermPages = 2, kPermComments = 6, kPermFormField = 7 };
enum : u32 { kPermChange = 4 };

// Refuses with what the error log says, if it says anything.
void refuseWithLog();

// Refuses callers that a document may have written.
void requirePrivilege();
[[noreturn]] void refuseUnprivileged();
bool isPrivileged();

// Refuses what the document's certification or its owner forbids.
[[noreturn]] void refuseForbidden(CVeraneDocument& document);

// Of a Doc or a Field object; null when it has lost it.
CVeraneDocument* documentOf(const CJV::Object& object);

// The signature of a Field object; null when it is no signature field.
CVeraneSignature* FieldObjGetVeraneSignature(const CJV::Object& field);
// The same, but it refuses an object that is dead or no signature field.
CVeraneSignature* requireSignature(const CJV::Object& field);

// An argument as texts under "0", "1", …. Refuses by the argument's name what is no array of strings.
CQSCab stringsOf(const CJV::Object& list, const char* name);
