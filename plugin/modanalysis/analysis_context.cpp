#include "plugin/modanalysis/analysis_context.h"

#include <cstdlib>

#include "host/api/coretool.h"
#include "host/api/pdmodel.h"
#include "host/api/support.h"
#include "plugin/foundation/guard.h"

namespace {

// Whether the revision is the last one and nobody has changed an object since. The end counts too: a later
// revision can show other objects without changing any.
bool isUnchangedSince(_t_PDDoc* document, i64 revisionEOF) {
  _t_QSFileRec* const file = hostPDModel_DocGetFile(document);
  if (!file || std::abs(hostQuenSupport_FileGetEOF(file) - revisionEOF) > 1) return false;
  ChangedObjects changes;
  changes.revisionEOF = revisionEOF;
  hostCoreTool_CosDocGetChangedObjects(hostPDModel_DocGetCosDoc(document), &changes);
  const HostBlock<ObjId> added(changes.added), changed(changes.changed), deleted(changes.deleted);
  return !added && !changed && !deleted;
}

}  // namespace

CVeraneDocModAnalysisContext::CVeraneDocModAnalysisContext(_t_PDDoc* document, i64 revisionEOF, VRMDPType,
                                                           ModAnalysisType)
    : CVeraneBase(false), m_document(document), m_revisionEOF(revisionEOF) {}

CVeraneDocModAnalysisContext::CVeraneDocModAnalysisContext(_t_PDDoc* document, i64 revisionEOF,
                                                           miSet<CQSText>, ModAnalysisType)
    : CVeraneBase(false), m_document(document), m_revisionEOF(revisionEOF) {}

CVeraneDocModAnalysisContext::~CVeraneDocModAnalysisContext() = default;

// Changes are found, but not yet told apart: where there are any, nobody can say what they are.
ModAnalysisResult CVeraneDocModAnalysisContext::DoModAnalysis() {
  if (!m_result)
    m_result = guard([&] { return m_document && isUnchangedSince(m_document, m_revisionEOF); }, fail(false))
                   ? ModAnalysisResult::kAllowed
                   : ModAnalysisResult::kFailed;
  return *m_result;
}

const _t_ModificationSummary* CVeraneDocModAnalysisContext::GetModSummary() {
  return DoModAnalysis() == ModAnalysisResult::kAllowed ? &m_summary : nullptr;
}
const _t_DetailedModSummary* CVeraneDocModAnalysisContext::GetDetailedModSummary() {
  return DoModAnalysis() == ModAnalysisResult::kAllowed ? &m_details : nullptr;
}
