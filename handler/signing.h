// Signing a document. The plug-in asks for these in turn: new data, commit while the document is being saved,
// finish when it lies in its file, and free.
#pragma once

#include "host/api/verane.h"

// Adds them to what the handler offers.
void offerSigning(_t_VeraneHandlerRec& handler);
