// Signatures from outside, as the viewer meets them: the plug-in shows them, the handler verifies them.
#pragma once

#include "fuzz/target.h"

// Once a process, before anything that the plug-ins do.
void startPlugins();

// Opens the document in a window and asks everything that can be asked about its signatures. Answers the best
// status among them, a VRSigStatus.
i32 examineSignatures(std::string_view document);
