#include "plugin/compare/run/comparison.h"

#include "plugin/compare/run/compare_run.h"
#include "plugin/core/guard.h"
#include "plugin/foundation/text/string_ids.h"

Comparison::Comparison(const CVeraneCompareParams& params, std::unique_ptr<CVeraneLongOp> progress)
    : m_params(std::make_unique<CVeraneCompareParams>(params)), m_progress(std::move(progress)) {
  if (params.GetDocA() && params.GetDocB()) return;
  if (params.LacksRevision()) logError(IDS_VERANEERR_ROLL, 0);
  hostCore_Raise(kErrBadParameter);
}

void Comparison::CancelCompareOperation() {
  if (m_run) m_run->Cancel();
}
