// Signatures from outside, as the viewer meets them: the plug-in shows them, the handler verifies them.
#pragma once

#include "fuzz/target.h"

// Once a process, before anything that the plug-ins do.
void startPlugins();

// The user has an identity from now on.
void makeSigner(const Folder& folder);

// Asks everything that can be asked about the signatures of a document in a window. Answers the best status
// among them, a VRSigStatus.
i32 examineSignatures(_t_QVDoc* window);
// The same for the bytes of a file.
i32 examineSignatures(std::string_view document);
