// The dialog in which the user chooses two documents or revisions, and how they are compared. It stays open
// and shows the progress while the comparison runs in idle time, and it remembers his choices.
#pragma once

#include "plugin/compare/commands/document_choice.h"
#include "plugin/compare/report/compare_report.h"
#include "plugin/ui/framework/dialog.h"

class CVeraneCompareDialog : public CVeraneDialog, public CompareProgressDialog {
 public:
  static constexpr i32 kLayout = 130;

  // It fills the parameters, which must live as long.
  explicit CVeraneCompareDialog(CVeraneCompareParams& params) : m_params(params) {}

  std::unique_ptr<CVeraneLongOp> NewProgress() override;
  void ComparisonDidEnd() override { EndModal(kKDMOK); }

 protected:
  void InitSelf() override;
  bool Validate() override;
  void Save() override;
  void Notify(IKDMNotifier notifier) override;
  void DestroySelf() override;
  _t_QSRect GetPrefBounds() override;
  void SetPrefBounds(_t_QSRect bounds) override;

 private:
  void InitDocLists();
  void InitCompareType();
  void InitSensitivity();
  void InitCompareReportType();
  void SaveDocLists();
  void SaveCompareType();
  void SaveSensitivity();
  void SaveCompareReportType();

  void follow(i32 changedItem);
  void offerWhatGoesTogether() const;
  void enable(std::initializer_list<i32> items, bool on) const;
  void showProgress(bool shown) const;
  void start();
  void cancel();

  CVeraneCompareParams& m_params;
  std::optional<DocumentChoice> m_older, m_newer;
  void* m_colourPicker = nullptr;
  std::shared_ptr<CVeraneCompareReport> m_running;
};
