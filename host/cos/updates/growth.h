// What must hold once a file has grown, even by white space only.
#pragma once

#include "host/cos/file_reader.h"

namespace host::cos {

// Raises kErrFailed when the header stands behind other bytes, as readers differ in where they count offsets
// from then; when a linearization holds for the present length, as they then begin with its own
// cross-references, which didn't count when the file was signed; and when the cross-references of the signed
// revision lead behind its end, as MuPDF repaired the file for that until it grew.
void checkGrowth(const FileReader& reader, const CrossReferences& then, i64 signedEnd);

}  // namespace host::cos
