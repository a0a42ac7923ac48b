// The signature fields of a document that wait to be signed.
#pragma once

#include "host/api/types.h"

class CVeraneDocument;
class CVeraneSignature;

// The fields that are unsigned and not read-only. `last` gets the last of them or null, and may be null.
i32 GetNumUnsignedSigs(CVeraneDocument* document, CVeraneSignature** last);
