// Whose word is taken for who a certificate belongs to: the system's authorities, and the certificates that
// the run's settings name.
#pragma once

#include <ctime>
#include <string>

#include "handler/openssl.h"

// Empty when somebody trusted vouches for it at that time; else why nobody does, in words for the user. The
// others are certificates that may lead there.
std::string findDoubt(X509* certificate, STACK_OF(X509) * others, std::time_t time);
