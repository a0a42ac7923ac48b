#include "plugin/compare/run/compare_run.h"

#include "host/api/notifications.h"
#include "host/api/view.h"
#include "plugin/core/call_from_outside.h"
#include "plugin/core/guard.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/extension.h"
#include "plugin/model/document/document.h"

namespace {

CVeraneErrorHandler& errors() { return *gpMain->GetErrorHandler(); }

}  // namespace

// Not everything that fails raises: some operations only log. The run itself remembers it, as anybody may
// clear the log.
template <class Work>
void CompareRun::attempt(Work work) {
  const size_t logged = errors().NumErrors();
  guard(work, [&](const HostError& error) {
    m_state = State::kFailed;
    if (!errors().ErrorLogged()) guard([&] { logError(IDS_VERANEERR_DIFF, error.code); }, swallow);
  });
  if (errors().NumErrors() > logged) m_state = State::kFailed;
}

// --- working ---

bool CompareRun::Start(Aim aim, const Make& make) {
  errors().ClearLog();
  errors().SetContext(CVeraneErrorHandler::kComparing);
  const std::shared_ptr<CompareRun> run(new CompareRun(aim));
  run->attempt([&] { run->begin(make); });
  if (run->m_self && run->m_state == State::kWorking) {
    run->m_dialog = run->m_comparison->params().GetModalDialog();
    return true;
  }
  while (run->m_state == State::kWorking) run->step();
  run->FinishCompareOperation();
  return run->m_state == State::kSucceeded;
}

void CompareRun::begin(const Make& make) {
  m_comparison = make();
  m_comparison->m_run = this;
  m_pages.emplace(*m_comparison->params().GetDocA(), *m_comparison->params().GetDocB());
  m_comparison->Plan(m_tasks);
  if (!m_comparison->params().IsIdleProc()) return;
  m_self = shared_from_this();
  hostQuenView_RegisterNotification(kNotifyExtensionsWillEnd, gExtensionID, applicationWillEnd, this);
  hostQuenView_RegisterIdleProc(idleProc, this, 0);
}

void CompareRun::step() {
  m_isInTask = true;
  attempt([this] {
    if (m_comparison->progress().CallCancelProc()) {
      m_state = State::kCancelled;
    } else if (m_pages->haveChanged()) {
      hostCore_Raise(kErrGeneral);
    } else if (m_tasks.empty()) {
      m_state = State::kSucceeded;
    } else {
      m_tasks.runNext();
    }
  });
  m_isInTask = false;
}

void CompareRun::idleProc(void* data) {
  const CallFromOutside call;
  const std::shared_ptr<CompareRun> run = static_cast<CompareRun*>(data)->shared_from_this();
  if (run->m_state == State::kSucceeded) return run->OpenResultDocCB();
  if (run->m_state != State::kWorking) return;  // it is ending, and an alert lets time pass
  run->step();
  if (run->m_state != State::kWorking) run->FinishCompareOperation();
}

// The dialog that asks for this is about to go, and its items with it: no later task may report to them.
void CompareRun::Cancel() {
  const std::shared_ptr<CompareRun> keep = shared_from_this();
  m_dialog = nullptr;
  if (m_state != State::kWorking) return;
  m_comparison->progress().CancelOperation();
  m_state = State::kCancelled;
  if (!m_isInTask) FinishCompareOperation();
}

void CompareRun::applicationWillEnd(void* data) {
  const CallFromOutside call;
  const std::shared_ptr<CompareRun> run = static_cast<CompareRun*>(data)->shared_from_this();
  run->Cancel();
  if (!run->m_comparison) return;
  run->m_comparison->Discard();
  run->release();
}

// --- ending ---

void CompareRun::FinishCompareOperation() {
  m_tasks.clear();
  if (m_comparison) attempt([this] { m_comparison->progress().End(); });
  const bool isToBeShown = m_aim == Aim::kShow && m_comparison && m_comparison->params().CreatesReport();
  if (m_state == State::kSucceeded && isToBeShown) attempt([this] { tellHost(); });
  settle();
  if (CompareProgressDialog* dialog = std::exchange(m_dialog, nullptr))
    guard([&] { dialog->ComparisonDidEnd(); }, swallow);
  if (m_comparison) guard([this] { m_comparison->progress().CallFinishProc(); }, swallow);

  if (m_state != State::kSucceeded || !isToBeShown) return release();
  if (!m_self) OpenResultDocCB();
}

void CompareRun::tellHost() const {
  const std::vector<CQSText> lines = m_comparison->GetResultLines();
  const std::vector<const _t_QSTextRec*> texts(lines.begin(), lines.end());
  hostQuenView_ComparisonDidSucceed(m_comparison->GetResultDoc(), m_comparison->IsSame(), texts.data(),
                                    static_cast<i32>(texts.size()));
}

// In idle time this waits until the dialog has gone.
void CompareRun::OpenResultDocCB() {
  if (m_self && guard([] { return hostQuenView_AppIsBusy() != 0; }, fail(false))) return;
  errors().ClearLog();
  // What the new window logs, such as a signature that can't be validated, is no failure of the comparison.
  guard([this] { m_comparison->ShowResult(); },
        [this](const HostError& error) { attempt([&] { throw error; }); });
  settle();
  release();
}

// Unless all went well nothing of the result stays, and the user hears why.
void CompareRun::settle() {
  if (m_comparison && m_state != State::kSucceeded) m_comparison->Discard();
  if (m_state == State::kFailed && m_aim != Aim::kKeep) {
    guard([] { errors().ReportLog(); }, swallow);
    errors().ClearLog();
  }
  errors().SetContext(CVeraneErrorHandler::kNone);
}

void CompareRun::release() {
  m_pages.reset();
  if (m_self) {
    guard([this] { hostQuenView_UnregisterIdleProc(idleProc, this); }, swallow);
    guard(
        [this] {
          hostQuenView_UnregisterNotification(kNotifyExtensionsWillEnd, gExtensionID, applicationWillEnd,
                                              this);
        },
        swallow);
  }
  if (const std::shared_ptr<Comparison> comparison = std::move(m_comparison)) {
    comparison->m_run = nullptr;
    if (m_aim != Aim::kKeep) {
      comparison->m_progress.reset();
      comparison->m_params.reset();
    }
  }
  m_self.reset();
}
