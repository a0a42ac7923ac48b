#include <cstdio>

#include "host/api/core.h"

int main() {
  try {
    hostCore_Raise(kErrGeneral);
  } catch (const HostError& error) {
    std::printf("%d\n", error.code);
  }
}
