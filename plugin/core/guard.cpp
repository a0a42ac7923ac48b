#include "plugin/core/guard.h"

#include <new>

#include "plugin/core/verane.h"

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

void logError(StrIDS message, i32 code) {
  CVeraneErrorHandler* errors = gpMain ? gpMain->GetErrorHandler() : nullptr;
  if (errors) errors->LogError(message, code);
}
