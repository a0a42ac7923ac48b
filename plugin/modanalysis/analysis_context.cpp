#include "plugin/modanalysis/analysis_context.h"

#include "host/api/core.h"

// Nothing compares revisions yet. Whoever asks hears so.

CVeraneDocModAnalysisContext::CVeraneDocModAnalysisContext(CVeraneDocument*, i64, VRMDPType, ModAnalysisType)
    : CVeraneBase(false) {
  hostCore_Raise(kErrNotAvailable);
}

CVeraneDocModAnalysisContext::CVeraneDocModAnalysisContext(CVeraneDocument*, i64, miSet<CQSText>,
                                                           ModAnalysisType)
    : CVeraneBase(false) {
  hostCore_Raise(kErrNotAvailable);
}

CVeraneDocModAnalysisContext::~CVeraneDocModAnalysisContext() = default;

ModAnalysisResult CVeraneDocModAnalysisContext::DoModAnalysis() { return ModAnalysisResult::kFailed; }
const _t_ModificationSummary* CVeraneDocModAnalysisContext::GetModSummary() { return nullptr; }
const _t_DetailedModSummary* CVeraneDocModAnalysisContext::GetDetailedModSummary() { return nullptr; }
