// Strings that native code made: they carry a mark that scripts can neither see nor give to their own.
#pragma once

#include "host/api/script.h"

// Plain bytes, or UTF-16BE led by FE FF.
_s_JVValRec* JVValCreateSafeString(_s_JVContextRec* context, u16 own, const char* bytes);
bool JVValIsSafeString(_s_JVValRec* value);
