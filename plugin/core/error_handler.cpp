#include "plugin/core/error_handler.h"

#include "host/api/support.h"
#include "host/api/view.h"
#include "plugin/core/verane.h"

namespace {

void addLineFeeds(CQSText& text, i32 count) {
  const CQSText lineFeed('\n');
  while (count-- > 0) text += lineFeed;
}

// A code of the host adds its message, so many line feeds below.
CQSText errorText(const _t_QSTextRec* message, i32 code, i32 lineFeeds) {
  CQSText text(message);
  if (text.isEmpty()) text = AlertText(IDS_VERANEERR_UNKNOWN).take();
  if (code) {
    char hostMessage[255];
    addLineFeeds(text, lineFeeds);
    CQSText reason;
    reason.set(hostQuenSupport_GetErrorString(code, hostMessage, sizeof hostMessage),
               CQSText::kUserInterface);
    text += reason;
  }
  return text;
}

void report(CAlert::iconType icon, AlertText message, _t_QVDoc* parent) {
  if (gpMain->IsHeadless()) return;
  CAlert alert;
  alert.setIcon(icon);
  alert.setMessage(std::move(message));
  alert.setButton(1, IDS_BUTTON_OKAY);
  alert.confirm(parent, nullptr);
}

bool ask(CAlert& alert, AlertText message, const char* key, _t_QVDoc* parent) {
  if (gpMain->IsHeadless()) return true;
  alert.setIcon(CAlert::kNotice);
  alert.setMessage(std::move(message));
  return alert.confirm(parent ? parent : hostQuenView_GetActiveDoc(), key);
}

}  // namespace

// --- the log ---

void CVeraneErrorHandler::LogError(AlertText message, i32 code, bool show) {
  if (message || code) m_log.push_back({std::move(message).take(), code, show});
}

CQSText CVeraneErrorHandler::GetLogText(bool all) const {
  CQSText text;
  for (auto entry = m_log.rbegin(); entry != m_log.rend(); ++entry) {
    if (entry->isShown) {
      text += errorText(entry->message, entry->code, 2);
      addLineFeeds(text, 2);
    }
    if (!all) break;
  }
  return text;
}

// A log of nothing but the user's own cancelling is no reason to tell him of an unknown failure.
void CVeraneErrorHandler::ReportLog() const {
  const CQSText text = GetLogText(true);
  if (!text.isEmpty()) ReportError(text, 0, nullptr);
}

void CVeraneErrorHandler::ClearLog() {
  m_log.clear();
  m_context = kNone;
}

// --- at once ---

void CVeraneErrorHandler::ReportError(AlertText message, i32 code, _t_QVDoc* parent) const {
  report(CAlert::kError, errorText(message, code, 1), parent);
}

void CVeraneErrorHandler::ReportWarning(AlertText message, _t_QVDoc* parent) const {
  report(CAlert::kNotice, std::move(message), parent);
}

// --- questions and notices ---

bool CVeraneErrorHandler::Confirm(AlertText message, const char* key, _t_QVDoc* parent) const {
  return Confirm(std::move(message), {}, {}, key, parent);
}

bool CVeraneErrorHandler::Confirm(AlertText message, AlertText button1, AlertText button2, const char* key,
                                  _t_QVDoc* parent) const {
  CAlert alert;
  alert.setButton(1, std::move(button1));
  alert.setButton(2, std::move(button2));
  return ask(alert, std::move(message), key, parent);
}

void CVeraneErrorHandler::AlertUser(AlertText message, const char* key, _t_QVDoc* parent) const {
  CAlert alert;
  alert.setButton(1);
  ask(alert, std::move(message), key, parent);
}
