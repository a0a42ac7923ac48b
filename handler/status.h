// What is known about signatures that were validated: their states, names and texts.
#pragma once

#include "handler/verification.h"
#include "host/api/verane.h"

// Adds it to what the handler offers.
void offerStatus(_t_VeraneHandlerRec& handler);

// In sentences for the user.
std::string describe(const Findings& findings, char separator);
// Into the cabinet that a script reads.
void fillInfo(const Findings& findings, _t_QSCabinet* info);
