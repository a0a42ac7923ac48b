#include "plugin/compare/run/comparison.h"

#include "plugin/compare/run/compare_run.h"

Comparison::Comparison(const CVeraneCompareParams& params, std::unique_ptr<CVeraneLongOp> progress)
    : m_params(std::make_unique<CVeraneCompareParams>(params)), m_progress(std::move(progress)) {
  if (!params.GetDocA() || !params.GetDocB()) hostCore_Raise(kErrBadParameter);
}

void Comparison::CancelCompareOperation() {
  if (m_run) m_run->Cancel();
}
