// The dialog that fetches the rest of a document, which can't be signed or verified while parts are missing.
#pragma once

#include "plugin/foundation/text/string_ids.h"

class CVeraneDocument;

// Asks the user and shows the progress, until the file is there, fails, or he cancels. Nothing when it is
// there already, or while the application is busy. Callers learn the outcome from the document.
void VeraneDownloadDocAtIdleProc(CVeraneDocument* document, StrIDS question);
