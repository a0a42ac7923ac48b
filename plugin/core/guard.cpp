#include "plugin/core/guard.h"

#include <cstdio>
#include <new>

HostError handledError() {
  try {
    throw;
  } catch (const HostError& error) {
    return error;
  } catch (const std::bad_alloc&) {
    return {kErrOutOfMemory, nullptr};
  } catch (...) {
    return {kErrGeneral, "foreign exception"};
  }
}

void logError(i32 message, i32 code) {
  std::fprintf(stderr, "Verane: message %d, error 0x%X\n", message, static_cast<u32>(code));
}
