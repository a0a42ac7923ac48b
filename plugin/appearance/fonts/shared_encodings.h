// Encoding dictionaries and Unicode maps, which all simple fonts of a store share. They stand in the store's
// /Encoding and /ToUnicode under the names of encoding_table.h.
//
// Get answers the null object for what isn't in the store, New for a name that isn't in the table. New
// replaces what the store had.
#pragma once

#include "host/api/cos.h"

CosObj EncodingGet(CosObj store, Atom name);
// The null object also when the host raises.
CosObj EncodingNew(CosObj store, Atom name);
CosObj EncodingGetOrNew(CosObj store, Atom name);
void EncodingDelete(CosObj store, Atom name);

CosObj ToUnicodeGet(CosObj store, Atom name);
// PDFDocEncoding has none. Errors of the host pass through.
CosObj ToUnicodeNew(CosObj store, Atom name);
CosObj ToUnicodeGetOrNew(CosObj store, Atom name);
void ToUnicodeDelete(CosObj store, Atom name);
