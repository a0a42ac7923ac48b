#include "plugin/modanalysis/analysis_context.h"

#include <algorithm>
#include <string>

#include "host/api/pdmodel.h"
#include "host/api/script.h"
#include "plugin/core/signed_copy.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/modanalysis/objects/scalars.h"
#include "plugin/modanalysis/records/summaries.h"
#include "plugin/modanalysis/steps/annotations.h"
#include "plugin/modanalysis/steps/document.h"
#include "plugin/modanalysis/steps/field_loop.h"
#include "plugin/modanalysis/steps/name_trees.h"
#include "plugin/modanalysis/steps/page_loop.h"
#include "plugin/modanalysis/steps/structure.h"
#include "plugin/modanalysis/walk/classification.h"

using namespace modanalysis;

struct CVeraneDocModAnalysisContext::Findings {
  ChangeRecords records;
  bool isAllowed = true;
  const char* firstRefused = refused::kOther;
  bool isDynamicXFA = false;
  std::optional<_t_ModificationSummary> summary;
  std::optional<DetailedSummary> details;
};

namespace {

// Scripts could make a copy into something else than was signed.
class ScriptsOff {
 public:
  ScriptsOff() { hostJV_SetEnabled(0); }
  ScriptsOff(const ScriptsOff&) = delete;
  ~ScriptsOff() {
    guard([&] { hostJV_SetEnabled(m_wereEnabled); }, swallow);
  }

 private:
  const HostBool m_wereEnabled = hostJV_GetEnabled();
};

// On a signed page. No step compares it with a signed one.
bool isNewComment(const Analysis& analysis, CosObj object) {
  const TreePage* const page = analysis.current.pageOf(object);
  return page && !CosObjIsWidgetAnnot(object) && analysis.sets.newObjects.contains(CPDFObjID(object)) &&
         !analysis.sets.newObjects.contains(CPDFObjID(page->dict));
}

// Whether an object that was written since still says the same can't be told of such numbers.
void refuseLargeNumbers(const Analysis& analysis) {
  const auto refuse = [&](CosObj catalog, const ObjectIDs& ids) {
    const CCosDoc document(catalog);
    for (const CPDFObjID& id : ids) {
      const CosObj object = hostCoreTool_CosDocGetObjByID(document, id.objectNumber);
      if (holdsLargeNumber(object) && !isNewComment(analysis, object)) hostCore_Raise(kErrFailed);
    }
  };
  refuse(analysis.revision.catalog, analysis.sets.modifiedObjects);
  refuse(analysis.current.catalog, analysis.sets.newObjects);
}

// Programs write objects again that they haven't changed. Another catalog is a change, even an old one.
void dropRewrittenObjects(Analysis& analysis) {
  ObjectSets& sets = analysis.sets;
  const CCosDoc now(analysis.current.catalog), before(analysis.revision.catalog);
  const bool isOtherCatalog = !isSameObject(analysis.current.catalog, analysis.revision.catalog);
  for (const CPDFObjID& id : sets.modifiedObjects) {
    const CosObj object = hostCoreTool_CosDocGetObjByID(now, id.objectNumber);
    if (isOtherCatalog && object == analysis.current.catalog) continue;
    if (analysis.comparison.CompareDirect(object, hostCoreTool_CosDocGetObjByID(before, id.objectNumber),
                                          Compared::kOneObject))
      sets.rewrittenObjects.insert(id);
  }
  for (const CPDFObjID& id : sets.rewrittenObjects) sets.modifiedObjects.erase(id);
}

void runSteps(Analysis& analysis) {
  const ObjectSets& sets = analysis.sets;
  const bool isLock = analysis.permissions.analysisType == ModAnalysisType::kFieldMDP;
  // The catalog's /Legal and /Perms are the only thing there that isn't recorded.
  for (const auto step :
       {CompareCatalogs, CompareNamesDicts, CompareQuenFormDict, CompareXFA, CompareStructure})
    if (!isLock && analysis.isRunning() && !step(analysis)) analysis.disallow(refused::kPermissions);
  if (analysis.isRunning()) runPageLoop(analysis);
  if (analysis.isRunning()) runFieldLoop(analysis);
  if (isLock) return;
  if (!std::ranges::includes(sets.examinedObjects, sets.referencedModifiedObjects))
    analysis.disallow(refused::kOther);
  if (analysis.isRunning()) AnalyzeInterestingObjectsTypes(analysis);
  if (!std::ranges::includes(sets.classifiedObjects, sets.pendingObjects)) analysis.disallow(refused::kOther);
}

}  // namespace

// Opened once for the document and all its views, when one of them differs.
class CVeraneDocModAnalysisContext::SignedRevision {
 public:
  SignedRevision(_t_PDDoc* document, i64 end) : m_document(document), m_end(end) {}

  const Revision& get() {
    if (m_revision) return *m_revision;
    const ScriptsOff scriptsOff;
    m_copy.emplace(m_document, m_end);
    if (!m_copy->get()) hostCore_Raise(kErrCannotOpen);
    return m_revision.emplace(m_copy->get());
  }

 private:
  _t_PDDoc* const m_document;
  const i64 m_end;
  std::optional<SignedCopy> m_copy;
  std::optional<Revision> m_revision;
};

CVeraneDocModAnalysisContext::CVeraneDocModAnalysisContext(_t_PDDoc* document, i64 revisionEOF,
                                                           VRMDPType level, ModAnalysisType type)
    : CVeraneBase(false), m_document(document), m_revisionEOF(revisionEOF), m_permissions(level, type) {}

CVeraneDocModAnalysisContext::CVeraneDocModAnalysisContext(_t_PDDoc* document, i64 revisionEOF,
                                                           miSet<CQSText> lockedFieldNames,
                                                           ModAnalysisType type)
    : CVeraneBase(false),
      m_document(document),
      m_revisionEOF(revisionEOF),
      m_permissions(std::move(lockedFieldNames), type) {}

CVeraneDocModAnalysisContext::~CVeraneDocModAnalysisContext() = default;

ModAnalysisResult CVeraneDocModAnalysisContext::DoModAnalysis() {
  if (!m_result)
    m_result = guard([&] { return analyse() ? ModAnalysisResult::kAllowed : ModAnalysisResult::kDisallowed; },
                     fail(ModAnalysisResult::kFailed));
  return *m_result;
}

// The copy goes when the run ends: the records keep nothing of it.
bool CVeraneDocModAnalysisContext::analyse() {
  const auto asSigned = gpMain->UndoRedrawing(m_document);
  SignedRevision signedRevision(m_document, m_revisionEOF);
  m_findings = judge(m_document, true, signedRevision);
  if (m_findings->isAllowed || m_permissions.analysisType == ModAnalysisType::kListing)
    judgeViews(signedRevision);
  return m_findings->isAllowed;
}

std::unique_ptr<CVeraneDocModAnalysisContext::Findings> CVeraneDocModAnalysisContext::judge(
    _t_PDDoc* document, bool drawsWithoutBox, SignedRevision& signedRevision) const {
  auto findings = std::make_unique<Findings>();
  ObjectSets changed = BuildInterestingObjectsListEx(hostPDModel_DocGetCosDoc(document), m_revisionEOF);
  findings->isDynamicXFA = isDynamicXFA(document);
  if (changed.isEmpty()) return findings;
  const Revision& revision = signedRevision.get();

  // Pages and fields of such a form are made from its template.
  findings->isDynamicXFA &= isDynamicXFA(revision.document);
  if (findings->isDynamicXFA) {
    findings->records.AddDocumentChange(DocumentChange::kXFA);
    findings->isAllowed = haveSameXFATemplate(document, revision.document);
    return findings;
  }

  Analysis analysis(document, revision, m_permissions, std::move(changed), findings->records);
  analysis.appearances.areDrawnWithoutBox = drawsWithoutBox;
  refuseLargeNumbers(analysis);
  dropRewrittenObjects(analysis);
  // Also when all are equal by themselves: only the steps know for what a rewritten number is used.
  runSteps(analysis);
  findings->isAllowed = analysis.isAllowed;
  findings->firstRefused = analysis.firstRefused;
  return findings;
}

// A comment that was removed again still counts, since some programs find it.
void CVeraneDocModAnalysisContext::judgeViews(SignedRevision& signedRevision) {
  const ScriptsOff scriptsOff;
  auto judgeView = [&](_t_PDDoc* view, bool drawsWithoutBox) {
    const std::unique_ptr<Findings> findings = judge(view, drawsWithoutBox, signedRevision);
    const bool isListing = m_permissions.analysisType == ModAnalysisType::kListing;
    if (isListing ? !m_findings->records.AddFrom(findings->records) : !findings->isAllowed)
      hostCore_Raise(kErrFailed);
  };
  m_doubt = kShownElsewhere;
  hostCoreTool_DocEnumViews(
      m_document, m_revisionEOF,
      [](_t_PDDoc* view, HostBool drawsWithoutBox, void* judge) {
        (*static_cast<decltype(judgeView)*>(judge))(view, drawsWithoutBox);
      },
      &judgeView);
  m_doubt = "";
}

// No level lets anything change that belongs to the document as a whole. So where such a change was recorded,
// it was the first.
CQSText CVeraneDocModAnalysisContext::GetRefusedChange() {
  CQSText change;
  if (DoModAnalysis() != ModAnalysisResult::kDisallowed) return change;
  const miSet<DocumentChange>& ofDocument = m_findings->records.documentChanges;
  change.set(ofDocument.empty() ? m_findings->firstRefused
                                : (std::string("a change to its ") + textOf(*ofDocument.begin())).c_str());
  return change;
}

CQSText CVeraneDocModAnalysisContext::GetDoubt() {
  CQSText doubt;
  if (DoModAnalysis() == ModAnalysisResult::kFailed) doubt.set(m_doubt);
  return doubt;
}

const _t_ModificationSummary* CVeraneDocModAnalysisContext::GetModSummary() {
  if (DoModAnalysis() == ModAnalysisResult::kFailed) return nullptr;
  if (!m_findings->summary) m_findings->summary = CreateModSummary(m_findings->records);
  return &*m_findings->summary;
}

const _t_DetailedModSummary* CVeraneDocModAnalysisContext::GetDetailedModSummary() {
  if (DoModAnalysis() == ModAnalysisResult::kFailed) return nullptr;
  if (!m_findings->details) m_findings->details.emplace(m_findings->records, m_findings->isDynamicXFA);
  return m_findings->details->get();
}

miVector<const char*> CVeraneDocModAnalysisContext::GetDocumentChanges() {
  miVector<const char*> texts;
  if (DoModAnalysis() != ModAnalysisResult::kFailed)
    for (const DocumentChange change : m_findings->records.documentChanges) texts.push_back(textOf(change));
  return texts;
}
