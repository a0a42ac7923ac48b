// A comparison as its run sees it: tasks to be done, and a result to be shown or discarded. Always held by a
// shared pointer, which the run shares while it lasts.
#pragma once

#include <memory>
#include <vector>

#include "plugin/compare/run/compare_params.h"
#include "plugin/compare/run/task_stack.h"
#include "plugin/model/workflow/long_operation.h"

class CompareRun;

class Comparison : public std::enable_shared_from_this<Comparison> {
 public:
  virtual ~Comparison() = default;

  // Ends the run without a result: at once, or from inside one of its tasks when that returns. Nothing
  // happens when the run has ended.
  void CancelCompareOperation();

  // Both only after a run that succeeded.
  virtual bool IsSame() const = 0;
  virtual std::vector<CQSText> GetResultLines() const = 0;

 protected:
  // Raises when the parameters lack a document.
  Comparison(const CVeraneCompareParams& params, std::unique_ptr<CVeraneLongOp> progress);

  // Until the run frees them.
  const CVeraneCompareParams& params() const { return *m_params; }
  CVeraneLongOp& progress() const { return *m_progress; }

  // Begins the progress, and pushes the stages.
  virtual void Plan(TaskStack& tasks) = 0;
  virtual _t_PDDoc* GetResultDoc() const = 0;
  virtual void ShowResult() = 0;
  // Leaves nothing of what was found, and the compared documents as they were. Never raises.
  virtual void Discard() = 0;

 private:
  friend class CompareRun;

  std::unique_ptr<const CVeraneCompareParams> m_params;
  std::unique_ptr<CVeraneLongOp> m_progress;
  CompareRun* m_run = nullptr;
};
