// The log of what went wrong, and the only way to the user for errors, warnings, questions and notices.
//
// Operations deep inside a workflow show nothing: they log a message and answer failure. The one at the top,
// a menu item, a tool, a script method, clears the log first and reports it afterwards:
//
//   errors->ClearLog();
//   errors->SetContext(CVeraneErrorHandler::kSigning);
//   …
//   errors->SetContext(CVeraneErrorHandler::kNone);
//   if (errors->ErrorLogged()) errors->ReportLog();
//
// Texts are given as in alert.h. Without a user interface nothing is shown and every question is answered
// yes. Errors that the host raises while it shows something pass through.
#pragma once

#include <utility>

#include "plugin/core/alert.h"
#include "plugin/core/verane_base.h"
#include "plugin/foundation/base/containers.h"

class CVeraneErrorHandler : public CVeraneBase {
 public:
  enum VeraneErrorContext : i32 {
    kNone = 0,
    kSigning = 1,
    kVerifying = 2,
    kClearing = 3,
    kDeleting = 4,
    kRollingBack = 5,
    kComparing = 6,
  };

  CVeraneErrorHandler() : CVeraneBase(isFirstInstance<CVeraneErrorHandler>()) {}

  // What the plug-in is at.
  void SetContext(VeraneErrorContext context) { m_context = context; }
  VeraneErrorContext GetContext() const { return m_context; }

  // --- the log ---

  // A code of the host adds the host's message for it. With `show` false it counts as an error, but reports
  // leave it out, such as the user's own "cancel". Nothing without a message and a code.
  void LogError(AlertText message, i32 code = 0, bool show = true);
  bool ErrorLogged() const { return !m_log.empty(); }
  size_t NumErrors() const { return m_log.size(); }
  // The newest message, or all from the newest on, each with two line feeds behind it.
  CQSText GetLogText(bool all) const;
  // All messages in one alert; none when there is nothing to show.
  void ReportLog() const;
  // Also ends the context.
  void ClearLog();
  // While it lives, the log is a new one: what began before finds its own again, and reports that itself.
  class Nested;

  // --- at once, past the log; the parent may be null ---

  void ReportError(AlertText message, i32 code, _t_QVDoc* parent) const;
  void ReportWarning(AlertText message, _t_QVDoc* parent) const;

  // --- questions and notices ---
  // With a key the user may choose not to see one again; it then counts as confirmed. Null when he may not.
  // A null parent means the active document.

  // True for the first button.
  bool Confirm(AlertText message, const char* key, _t_QVDoc* parent) const;
  bool Confirm(AlertText message, AlertText button1, AlertText button2, const char* key,
               _t_QVDoc* parent) const;
  void AlertUser(AlertText message, const char* key, _t_QVDoc* parent) const;

 private:
  struct Entry {
    CQSText message;
    i32 code = 0;
    bool isShown = true;
  };

  miVector<Entry> m_log;  // the newest last
  VeraneErrorContext m_context = kNone;
};

class CVeraneErrorHandler::Nested {
 public:
  explicit Nested(CVeraneErrorHandler* errors)
      : m_errors(errors), m_log(std::exchange(errors->m_log, {})), m_context(errors->m_context) {
    m_errors->m_context = kNone;
  }
  Nested(const Nested&) = delete;
  ~Nested() {
    m_errors->m_log = std::move(m_log);
    m_errors->m_context = m_context;
  }

 private:
  CVeraneErrorHandler* const m_errors;
  miVector<Entry> m_log;
  VeraneErrorContext m_context;
};
