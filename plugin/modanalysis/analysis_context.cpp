#include "plugin/modanalysis/analysis_context.h"

#include <cstdlib>

#include "host/api/coretool.h"
#include "host/api/pdmodel.h"
#include "host/api/support.h"
#include "plugin/core/signed_copy.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/base/guard.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/foundation/cos/smart_page.h"
#include "plugin/mdp/digest/object_digest.h"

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

// Compares what pages draw, annotations aside. Nobody can make up another page with the same digests.
class PageComparison {
 public:
  bool isSame(CosObj now, CosObj before) {
    if (!isSameObject(CCosDict(now).get(Contents_K), CCosDict(before).get(Contents_K))) return false;
    for (const Atom key : {Atom{MediaBox_K}, Atom{CropBox_K}, Atom{Rotate_K}})
      if (!isSameObject(FindKey(now, key), FindKey(before, key))) return false;
    return hasAll(FindKey(now, Resources_K), FindKey(before, Resources_K), 2);
  }

 private:
  bool isSameObject(CosObj now, CosObj before) {
    return m_objects.HashObj(now) == m_objectsBefore.HashObj(before);
  }
  // Forms may have their fonts in the same dictionary, and add some.
  bool hasAll(CCosDict now, CCosDict before, int levels) {
    if (levels == 0 || now.getType() != kCosDict || before.getType() != kCosDict)
      return isSameObject(now, before);
    bool hasAllSoFar = true;
    before.forEach([&](Atom key, CCosObj value) {
      hasAllSoFar = hasAllSoFar && hasAll(now.get(key), value, levels - 1);
    });
    return hasAllSoFar;
  }

  CVeraneHash m_objects{nullptr, HashType::kMD5}, m_objectsBefore{nullptr, HashType::kMD5};
};

// Whether a page that was signed is gone or draws something else now.
bool isPageChangedSince(_t_PDDoc* document, i64 revisionEOF) {
  const SignedCopy before(document, revisionEOF);
  if (!before.get()) return false;
  PageComparison pages;
  for (i32 i = 0; i < hostPDModel_DocGetNumPages(before.get()); ++i) {
    const CSmartPDPage page(hostPDModel_DocAcquirePage(before.get(), i));
    const CosObj then = hostPDModel_PageGetCosObj(page);
    const CosObj now =
        hostCoreTool_CosDocGetObjByID(hostPDModel_DocGetCosDoc(document), hostCoreTool_CosObjGetID(then));
    if (hostPDModel_PageNumFromCosObj(now) < 0 || !pages.isSame(now, then)) return true;
  }
  return false;
}

}  // namespace

CVeraneDocModAnalysisContext::CVeraneDocModAnalysisContext(_t_PDDoc* document, i64 revisionEOF, VRMDPType,
                                                           ModAnalysisType type)
    : CVeraneBase(false), m_document(document), m_revisionEOF(revisionEOF), m_type(type) {}

CVeraneDocModAnalysisContext::CVeraneDocModAnalysisContext(_t_PDDoc* document, i64 revisionEOF,
                                                           miSet<CQSText>, ModAnalysisType type)
    : CVeraneBase(false), m_document(document), m_revisionEOF(revisionEOF), m_type(type) {}

CVeraneDocModAnalysisContext::~CVeraneDocModAnalysisContext() = default;

ModAnalysisResult CVeraneDocModAnalysisContext::DoModAnalysis() {
  if (!m_result) m_result = guard([&] { return analyse(); }, fail(ModAnalysisResult::kFailed));
  return *m_result;
}

// No certification lets others change what its pages draw. Changes of forms and comments are found, but not
// yet told apart: where there are any, nobody can say what they are.
ModAnalysisResult CVeraneDocModAnalysisContext::analyse() const {
  if (!m_document) return ModAnalysisResult::kFailed;
  if (isUnchangedSince(m_document, m_revisionEOF)) return ModAnalysisResult::kAllowed;
  return m_type == ModAnalysisType::kDocMDP && isPageChangedSince(m_document, m_revisionEOF)
             ? ModAnalysisResult::kDisallowed
             : ModAnalysisResult::kFailed;
}

const _t_ModificationSummary* CVeraneDocModAnalysisContext::GetModSummary() {
  return DoModAnalysis() == ModAnalysisResult::kAllowed ? &m_summary : nullptr;
}
const _t_DetailedModSummary* CVeraneDocModAnalysisContext::GetDetailedModSummary() {
  return DoModAnalysis() == ModAnalysisResult::kAllowed ? &m_details : nullptr;
}
