// Holds the error log's context for the length of one piece of work.
#pragma once

#include "plugin/core/error_handler.h"
#include "plugin/core/verane.h"

// A new piece of work: an empty log, and errors that say what the plug-in was at.
class FreshErrorContext {
 public:
  explicit FreshErrorContext(CVeraneErrorHandler::VeraneErrorContext context) {
    gpMain->GetErrorHandler()->ClearLog();
    gpMain->GetErrorHandler()->SetContext(context);
  }
  FreshErrorContext(const FreshErrorContext&) = delete;
  ~FreshErrorContext() { gpMain->GetErrorHandler()->SetContext(CVeraneErrorHandler::kNone); }
};
