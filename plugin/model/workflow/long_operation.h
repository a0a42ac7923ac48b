// Progress of a long operation, and the user's wish to end it.
//
// Either the operation says how far it is (BeginSimple, SetProgMonCurrValue), or it runs in stages worth 100
// units each and reports steps (Begin, SetCurrentStageLimit, IncrementStageProgress). It asks CallCancelProc
// between steps.
#pragma once

#include "host/api/verane.h"
#include "host/api/view_records.h"
#include "plugin/core/verane_base.h"
#include "plugin/foundation/base/saturate.h"

// Reports to the host's progress monitor.
class CVeraneLongOp : public CVeraneBase {
 public:
  CVeraneLongOp();
  // Ends an operation that is still running.
  ~CVeraneLongOp() override;

  // One at a time: both do nothing while an operation is running.
  void BeginSimple(i32 maximum) { start(maximum, true); }
  void Begin(i32 stages) { start(saturate<i32>(i64{stages} * kStageUnits), false); }
  virtual void End();
  // True from the first time on that the user cancelled.
  virtual bool CallCancelProc();
  virtual void SetProgMonText(_t_QSTextRec* text);
  void SetProgMonCurrValue(i32 value);
  virtual i32 GetProgMonCurrValue();
  void SetCurrentStageLimit(i32 steps);
  void IncrementStageProgress() { IncrementStageProgressBy(1); }
  // More steps than the stage has left change nothing.
  void IncrementStageProgressBy(i32 steps);
  void CancelOperation() { m_cancelled = true; }
  // Tells a client that has asked for it that all is over.
  virtual void CallFinishProc() {}

 protected:
  // Without the host's monitor.
  struct OwnDisplay {};
  explicit CVeraneLongOp(OwnDisplay) : CVeraneBase(true) {}

  virtual void showRange(i32 maximum);
  virtual void setValue(i32 value);

  bool m_running = false;
  bool m_cancelled = false;
  i32 m_maximum = 0;

 private:
  static constexpr i32 kStageUnits = 100;
  void start(i32 maximum, bool simple);

  ProgressMonitor* m_monitor = nullptr;
  void* m_monitorData = nullptr;
  Callback<HostBool(void* data)> m_cancelProc;
  void* m_cancelData = nullptr;
  bool m_simple = false;
  i32 m_stageProgress = 0;
  i32 m_stageLimit = 0;
};

// Reports to a bar and a text of some dialog. When it ends the bar is full.
class CVeraneDialogLongOp : public CVeraneLongOp {
 public:
  void End() override;
  bool CallCancelProc() override { return m_cancelled; }
  void SetProgMonText(_t_QSTextRec* text) override { SetProgressBarQSText(text); }
  i32 GetProgMonCurrValue() override { return GetProgressBarIntValue(); }

 protected:
  CVeraneDialogLongOp() : CVeraneLongOp(OwnDisplay()) {}
  virtual void SetProgressBarQSText(_t_QSTextRec* text) = 0;
  virtual void SetProgressBarMinIntValue(i32 value) = 0;
  virtual void SetProgressBarMaxIntValue(i32 value) = 0;
  virtual i32 GetProgressBarIntValue() = 0;
  virtual void SetProgressBarIntValue(i32 value) = 0;
  void showRange(i32 maximum) override;
  void setValue(i32 value) override { SetProgressBarIntValue(value); }
};

// Reports to another plug-in.
class CVeraneClientDialogLongOp : public CVeraneDialogLongOp {
 public:
  // Copies the record, but not the progress procedures that it names.
  explicit CVeraneClientDialogLongOp(const _t_VeraneCompareWordsLongOpHandler& client) : m_client(client) {}

  bool CallCancelProc() override;
  void CallFinishProc() override;

 protected:
  void SetProgressBarQSText(_t_QSTextRec* text) override;
  void SetProgressBarMinIntValue(i32 value) override;
  void SetProgressBarMaxIntValue(i32 value) override;
  i32 GetProgressBarIntValue() override;
  void SetProgressBarIntValue(i32 value) override;

 private:
  const _t_VeraneCompareWordsLongOpHandler m_client;
};
