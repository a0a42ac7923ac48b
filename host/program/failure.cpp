#include "host/program/failure.h"

#include "host/api/support.h"

std::string wordsOf(const HostError& error) {
  char text[256];
  return hostQuenSupport_GetErrorString(error.code, text, sizeof text);
}
