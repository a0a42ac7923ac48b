// Temporary files that keep a given name: each has a folder of its own.
#pragma once

#include "plugin/foundation/files/path_name.h"

// A path that is free. The name is what stands behind the last "/"; no path when it is empty, "." or "..",
// or when the folder can't be made.
CQSPathName miCreateQSTempFile(const _t_QSTextRec* name);
// The name in the host's platform encoding.
CQSPathName miCreateTempFile(const char* name);
// Removes the file and its folder.
void miDestroyTempFile(CQSPathName path);
