// Readers that repair a file go through its bytes and take the last copy of each object. They do that for
// many reasons, and a signed file may have had one all along: what is appended must read the same to them.
#pragma once

#include "host/cos/updates/reach.h"

namespace host::cos {

// Raises kErrFailed when they find another copy of an object that was written since this section, or another
// catalog.
void checkLastCopies(StoredObjects& objects, size_t signedSection);

// Whether readers miss nothing but comments and fields when an object goes unnoticed that was written in the
// revision of this age, with all that it holds.
bool isLikeBefore(StoredObjects& objects, u32 number, i32 age, i32 signedAge);

// poppler gives the number of a removed comment to whatever it writes next, such as the font of a field.
// Raises kErrFailed when a page itself shows that, since these readers find the comment there.
void checkReusedNumbers(StoredObjects& objects, const Reach& now, i32 signedAge);

}  // namespace host::cos
