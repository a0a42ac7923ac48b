#include "plugin/model/workflow/long_operation.h"

#include <algorithm>

#include "host/api/view.h"
#include "plugin/core/guard.h"

namespace {

// Whoever shows the progress may leave out any procedure.
template <class Procedures, class Result, class... Parameters, class... Arguments>
Result call(const Procedures* procedures, Callback<Result(Parameters...)> Procedures::*procedure,
            Arguments... arguments) {
  if (!procedures || !(procedures->*procedure)) return Result();
  return (procedures->*procedure)(arguments...);
}

}  // namespace

// --- the host's monitor ---

CVeraneLongOp::CVeraneLongOp() : CVeraneBase(true) {
  m_monitor = hostQuenView_GetProgressMonitor(&m_monitorData);
  m_cancelProc = hostQuenView_GetCancelProc(&m_cancelData);
}

CVeraneLongOp::~CVeraneLongOp() {
  guard([this] { CVeraneLongOp::End(); }, swallow);
}

void CVeraneLongOp::start(i32 maximum, bool simple) {
  if (m_running) return;
  m_running = true;
  m_cancelled = false;
  m_maximum = maximum;
  m_simple = simple;
  SetCurrentStageLimit(0);
  hostQuenView_SetBusyState(1, 0);
  showRange(maximum);
}

void CVeraneLongOp::showRange(i32 maximum) {
  call(m_monitor, &ProgressMonitor::beginOperation, m_monitorData);
  call(m_monitor, &ProgressMonitor::setDuration, maximum, m_monitorData);
  setValue(0);
}

void CVeraneLongOp::End() {
  if (!m_running) return;
  m_running = false;
  hostQuenView_SetBusyState(0, 0);
  call(m_monitor, &ProgressMonitor::endOperation, m_monitorData);
}

bool CVeraneLongOp::CallCancelProc() {
  if (!m_cancelled && m_cancelProc) m_cancelled = m_cancelProc(m_cancelData);
  return m_cancelled;
}

void CVeraneLongOp::SetProgMonText(_t_QSTextRec* text) {
  call(m_monitor, &ProgressMonitor::setText, text, m_monitorData);
}

void CVeraneLongOp::setValue(i32 value) {
  call(m_monitor, &ProgressMonitor::setCurrentValue, value, m_monitorData);
}

i32 CVeraneLongOp::GetProgMonCurrValue() {
  return call(m_monitor, &ProgressMonitor::getCurrentValue, m_monitorData);
}

void CVeraneLongOp::SetProgMonCurrValue(i32 value) {
  if (m_simple) setValue(std::min(value, m_maximum));
}

void CVeraneLongOp::SetCurrentStageLimit(i32 steps) {
  m_stageLimit = steps;
  m_stageProgress = 0;
}

// Each step shows what the stage has reached, less what was shown before: however many steps there are, they
// add up to the whole stage.
void CVeraneLongOp::IncrementStageProgressBy(i32 steps) {
  if (m_simple || steps <= 0 || steps > m_stageLimit - m_stageProgress) return;
  const auto reached = [this] { return i64{m_stageProgress} * kStageUnits / m_stageLimit; };
  const i64 before = reached();
  m_stageProgress += steps;
  if (const i32 gain = static_cast<i32>(reached() - before)) setValue(GetProgMonCurrValue() + gain);
}

// --- dialogs ---

void CVeraneDialogLongOp::showRange(i32 maximum) {
  SetProgressBarMinIntValue(0);
  SetProgressBarMaxIntValue(maximum);
  SetProgressBarIntValue(0);
}

void CVeraneDialogLongOp::End() {
  if (!m_running) return;
  CVeraneLongOp::End();
  SetProgressBarIntValue(m_maximum);
}

// --- another plug-in ---

bool CVeraneClientDialogLongOp::CallCancelProc() {
  if (!m_cancelled && m_client.cancel) m_cancelled = m_client.cancel(nullptr);
  return m_cancelled;
}

void CVeraneClientDialogLongOp::CallFinishProc() {
  if (m_client.finish) m_client.finish(m_cancelled, m_client.finishData);
}

using Progress = _t_VeraneCompareWordsProgress;

void CVeraneClientDialogLongOp::SetProgressBarQSText(_t_QSTextRec* text) {
  call(m_client.progress, &Progress::setText, text);
}
void CVeraneClientDialogLongOp::SetProgressBarMinIntValue(i32 value) {
  call(m_client.progress, &Progress::setMin, value);
}
void CVeraneClientDialogLongOp::SetProgressBarMaxIntValue(i32 value) {
  call(m_client.progress, &Progress::setMax, value);
}
i32 CVeraneClientDialogLongOp::GetProgressBarIntValue() {
  return call(m_client.progress, &Progress::getValue, 0);
}
void CVeraneClientDialogLongOp::SetProgressBarIntValue(i32 value) {
  call(m_client.progress, &Progress::setValue, value);
}
