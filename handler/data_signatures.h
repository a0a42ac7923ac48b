// Signing and validating forms data that lie in no PDF document. The signature is the catalog's /Sig.
#pragma once

#include "host/api/verane.h"

// Adds it to what the handler offers.
void offerDataSignatures(_t_VeraneHandlerRec& handler);
