#include "plugin/mdp/references/document_handler.h"

#include <utility>

#include "host/api/xfa.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/mdp/digest/entries.h"
#include "plugin/modanalysis/analysis_context.h"

// --- signing ---

Atom CPDSigRefHandler::getDigestMethod() const {
  const i32 archivePart = hostPDModel_DocGetArchivePart(m_document);
  return archivePart == 2 || archivePart == 3 ? Atom(kNoAtom) : CStepwiseSigRefHandler::getDigestMethod();
}

bool CPDSigRefHandler::hasPlaceInFile() const {
  return gpMain->HasPendingSignature(m_document) && getDigestMethod() != kNoAtom &&
         hostPDModel_DocGetSecurityHandlerName(m_document) == kNoAtom;
}

void CPDSigRefHandler::beginCommit(CosObj sigDict, CCosDict reference) {
  if (gpMain->HasPendingSignature(m_document)) m_committed = sigDict;
  if (!hasPlaceInFile()) return;
  reserveDigest(reference);
  m_digest.reserve(m_document, reference);
}

i32 CPDSigRefHandler::finish(CosObj sigDict, CosObj refDict) {
  if (!m_digest.isReservedIn(refDict)) return parseCommon(refDict).has_value();
  const std::optional<Reference> reference = parse(refDict);
  if (!reference || !DigestInFile::isLocation(reference->dict.get(DigestLocation_K))) return 0;
  const CCosString digest = digestOf(sigDict, *reference);
  if (digest.getType() != kCosString) return 0;
  if (!m_digest.OverWriteDigestValAndLoc(hostPDModel_DocGetFile(m_document), digest)) return 0;
  // Put there, the digest would be a change since the signature.
  reference->dict.revert();
  return 1;
}

void CPDSigRefHandler::SigningEnded(_t_PDDoc*, bool isSigned) {
  endSigning();
  const CosObj sigDict = std::exchange(m_committed, {});
  if (isSigned || sigDict == CosObj()) return;
  m_withdrawn = sigDict;
  withdraw(sigDict);
}

// --- verifying ---

bool CPDSigRefHandler::myIsXFADoc(_t_PDDoc* document) {
  const CCosDoc objects = document ? hostPDModel_DocGetCosDoc(document) : nullptr;
  return objects && entryOf(objects.getRoot(), QuenForm_K).known(XFA_K);
}

bool CPDSigRefHandler::lacksXFASupport() {
  if (gXFAHFT || !myIsXFADoc(m_document)) return false;
  m_errorCode = kNoXFASupport;
  m_errorText.set("XFA");
  return true;
}

i32 CPDSigRefHandler::verdictOf(CVeraneDocModAnalysisContext& analysis) {
  const ModAnalysisResult result = analysis.DoModAnalysis();
  if (result == ModAnalysisResult::kFailed) {
    m_errorText = analysis.GetDoubt();
    if (m_errorText.isEmpty()) hostCore_Raise(kErrFailed);
    m_errorCode = 0;
    return kError;
  }
  return result == ModAnalysisResult::kAllowed;
}
