// Whose word is taken for who a certificate belongs to: the system's authorities, and the certificates that
// the run's settings name.
#pragma once

#include <ctime>
#include <string>

#include "handler/openssl.h"

struct Trust {
  bool isGiven = false;
  std::string reason;  // in words for the user: why it isn't given, or what limits it
};

// Whether somebody trusted vouched for it at that time. The others are certificates that may lead there.
Trust findTrust(X509* certificate, STACK_OF(X509) * others, std::time_t time);
