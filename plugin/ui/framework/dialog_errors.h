// What a dialog does when it can't do its own work: nobody waits for its result, so it tells the user at
// once.
#pragma once

#include "plugin/core/guard.h"
#include "plugin/core/verane.h"

// An ending for guard: logs an internal error and shows the log.
inline void reportInternalError(const HostError& error) {
  logError(IDS_VERANEERR_INTERNAL, error.code);
  CVeraneErrorHandler* const errors = gpMain->GetErrorHandler();
  errors->SetContext(CVeraneErrorHandler::kNone);
  errors->ReportLog();
}
