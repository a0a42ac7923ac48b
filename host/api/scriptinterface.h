// "QuenScriptInterface": the encoding that a script text fits in. Optional, asked for on first use; without
// it callers take encoding code 0.
#pragma once

#include "host/api/table.h"

HOST_TABLE(QuenScriptInterface, "QuenScriptInterface", 0x70000, gQuenScriptInterfaceHFT,
           gQuenScriptInterfaceVersion);

// `preferred` when every character fits, else the first that fits of "PDFDocEncoding", "Shift-JIS" and the
// platform encoding. The bytes have no FE FF in front.
HOST_OPERATION(QuenScriptInterface, 1, BestEncodingWithPref,
               HostEncoding(const char* utf16be, i32 byteLength, HostEncoding preferred));
