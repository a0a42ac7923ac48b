// The error log for the length of one piece of work.
#pragma once

#include "plugin/core/error_handler.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/guard.h"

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

// Runs what the user began, and tells him in one alert of all that goes wrong in it; the message is for
// errors that pass through it. He may begin it in the middle of something else, such as a click on one
// signature while a handler asks for his PIN for another.
template <class Command>
void runAndReport(Command command, StrIDS message = {}) {
  CVeraneErrorHandler* const errors = gpMain->GetErrorHandler();
  const CVeraneErrorHandler::Nested nested(errors);
  guard(command, [&](const HostError& error) { errors->LogError(message, error.code); });
  if (errors->ErrorLogged()) errors->ReportLog();
}
