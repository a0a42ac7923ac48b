#include "plugin/core/guard.h"

#include "plugin/core/verane.h"

void logError(StrIDS message, i32 code) {
  CVeraneErrorHandler* errors = gpMain ? gpMain->GetErrorHandler() : nullptr;
  if (errors) errors->LogError(message, code);
}
