// What is known about signatures that were validated: their states, names and texts.
#pragma once

#include "host/api/verane.h"

// Adds it to what the handler offers.
void offerStatus(_t_VeraneHandlerRec& handler);
