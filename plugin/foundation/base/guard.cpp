/*
 * Rethrows the exception in flight to sort it by type, so it needs an active handler.
 */
#include "plugin/foundation/base/guard.h"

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
