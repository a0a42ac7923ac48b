// Finds the signatures of a document by the bytes of its file, whoever refers to them.
#pragma once

#include <unordered_set>

#include "host/api/cos.h"

namespace host::cos {

// Where they stand themselves: the second number of each /ByteRange in the file, -1 for one that isn't
// written as usual. Those of removed signatures and attached files are among them, and none that was made
// since the file was read. A signature that stands in an object stream was copied there, since it counts the
// bytes around itself.
std::unordered_set<i64> signatureGaps(_t_CosDoc* doc);

// Whether there are any, so that a change may only add what it can't do without: other programs doubt a
// signature when anything else has changed since.
bool hasSignature(_t_CosDoc* doc);

}  // namespace host::cos
