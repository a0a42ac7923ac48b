// Keys of maps, as strings and as atoms. PDFDocEncoding comes first; what it lacks makes a string UCS-2, and
// an atom UTF-8, since atoms become names in PDF files, where no zero byte may stand.
#pragma once

#include "plugin/foundation/text/estring.h"

// Null is empty.
inline CEStr keyOf(const _EStrRec* string) {
  return string ? EStrCopySetEncodingImpl(string, kESPDFText) : EStrNewImpl(nullptr, kESPDFDoc);
}
CEStr keyOf(Atom atom);
// The name that the atom of a string has.
CEStr nameOf(const _EStrRec* string);
inline Atom atomOf(const _EStrRec* string) { return hostCore_AtomFromString(EStrGetBytes(nameOf(string))); }
