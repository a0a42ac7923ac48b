// What the first bytes of a file must be like once it has grown, even by white space only.
#pragma once

#include "host/cos/file_reader.h"

namespace host::cos {

// Raises 0x40000001 when the header stands behind other bytes, as readers differ in where they count offsets
// from then; and when a linearization holds for the present length, as they then begin with its own
// cross-references, which didn't count when the file was signed.
void checkStartOfFile(const FileReader& reader);

}  // namespace host::cos
