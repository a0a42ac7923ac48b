#include "plugin/mdp/references/doc_mdp.h"

#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/mdp/digest/entries.h"
#include "plugin/mdp/references/annotation_names.h"
#include "plugin/mdp/references/dispatcher.h"
#include "plugin/modanalysis/analysis_context.h"

static bool isRestricted(i32 level) { return level >= kMDPNoChanges && level <= kMDPComments; }

bool CDocMDPHandler::Register() {
  if (gpMain->SigRefGetHandler(DocMDP_K)) return false;
  gpMain->SigRefRegisterHandler(
      std::make_unique<CDispatcher>(DocMDP_K, CDispatcher::GetNewHandler<CDocMDPHandler>));
  registerPermHandler();
  return true;
}

void CDocMDPHandler::Unregister() { gpMain->SigRefUnregisterHandler(DocMDP_K); }

Atom CDocMDPHandler::getKey() const { return DocMDP_K; }

// --- what signatures say ---

CosObj CDocMDPHandler::GetAuthorSig(_t_PDDoc* document) {
  const CCosDict catalog = CCosDoc(hostPDModel_DocGetCosDoc(document)).getRoot();
  const CCosDict signature = entryOf(entryOf(catalog, Perms_K), DocMDP_K);
  return signature.getType() == kCosDict ? signature : CCosDict();
}

VRMDPType CDocMDPHandler::GetMDPType(CosObj sigDict) {
  const CCosDict reference = GetRefDict(sigDict, DocMDP_K);
  if (reference == CosObj()) return kMDPNotCertified;
  // One who can't say it well still certifies: a document may not pass for an ordinary one by a damaged
  // entry.
  return static_cast<VRMDPType>(levelOf(reference.get(TransformParams_K)));
}

i32 CDocMDPHandler::levelOf(CCosDict params) {
  const CCosInteger level = entryOf(params, P_K);
  return level.getType() == kCosInteger ? level.value() : i32{kMDPFillAndSign};
}

bool CDocMDPHandler::validateCacheParams(CCosDict params) const {
  return !params.known(P_K) || params.get(P_K).getType() == kCosInteger;
}

i64 CDocMDPHandler::GetHashEOF(CCosArray byteRange) {
  if (byteRange.getType() != kCosArray || byteRange.size() % 2) return -1;
  return GetSigEOFFromByteRangeArray(byteRange);
}

// --- certifying ---

bool CDocMDPHandler::commit(CosObj sigDict, const Reference& reference) {
  const i32 level = levelOf(reference.transformParams);
  if (!isRestricted(level)) {
    if (hasPlaceInFile()) reserveDigest(reference.dict);
    return level == kMDPAllChanges;
  }
  beginCommit(sigDict, reference.dict);
  EnsureUniqueAnnotsIDs(m_document);
  hostCoreTool_DocRemovePermsEntry(m_document, DocMDP_K);
  hostCoreTool_DocSetPermsEntry(m_document, DocMDP_K, sigDict);
  return true;
}

// The host may have asked while the signature had no reference yet.
i32 CDocMDPHandler::finish(CosObj sigDict, CosObj refDict) {
  forgetPermissions();
  return CPDSigRefHandler::finish(sigDict, refDict);
}

CosObj CDocMDPHandler::digestOf(CosObj sigDict, const Reference& reference) const {
  switch (levelOf(reference.transformParams)) {
    case kMDPNoChanges:
      return hostVeranePriv_SelectiveHash(m_document, excludeSigValProc, &sigDict);
    case kMDPFillAndSign:
      return hostVeranePriv_SelectiveHash(m_document, excludeDefaultMutableProc, &sigDict);
    case kMDPComments:
      return hostVeranePriv_SelectiveHash(m_document, excludeAnnotsProc, &sigDict);
    default:
      return {};
  }
}

u16 CDocMDPHandler::excludeDefaultMutableProc(CosObj object, i32 kind, i32 subKind, void*) {
  if (kind == kHashDocument) return subKind != kHashSubPermsEntry || isName(object, DocMDP_K);
  if (kind == kHashField) return subKind != kHashSubValue;
  return kind != kHashSpawnedPage;
}

u16 CDocMDPHandler::excludeAnnotsProc(CosObj object, i32 kind, i32 subKind, void* data) {
  return kind != kHashAnnot && excludeDefaultMutableProc(object, kind, subKind, data);
}

// --- verifying ---

// Any signature can claim to certify, so permissions never come from the one that is verified.
i32 CDocMDPHandler::verify(CosObj sigDict, CosObj refDict) {
  guard([&] { GetDocPermsFromMDPSetting(GetAuthorSig(m_document)); }, swallow);
  m_refusedChange.erase();
  return isSigning() ? 0 : judge(sigDict, refDict);
}

i32 CDocMDPHandler::refuse(const char* change) {
  m_refusedChange.set(change);
  return 0;
}

i32 CDocMDPHandler::judge(CosObj sigDict, CosObj refDict) {
  const std::optional<Reference> reference = parseCommon(refDict);
  if (!reference) return 0;
  const i32 level = levelOf(reference->transformParams);
  const std::optional<SignedRevision> revision = SignedRevision::of(m_document, sigDict);
  if (!revision) return level == kMDPAllChanges;
  if (lacksXFASupport() && !revision->isWholeDocument()) return kError;

  if (level == kMDPNoChanges && !revision->endsTheFile() && !revision->hasGainedValidationData())
    return refuse(modanalysis::refused::kRevision);
  if (!revision->hasSigned(refDict)) return refuse(modanalysis::refused::kCertification);
  if (!isRestricted(level)) return level == kMDPAllChanges;
  if (revision->isWholeDocument()) return 1;
  CVeraneDocModAnalysisContext analysis(m_document, revision->end(), static_cast<VRMDPType>(level),
                                        ModAnalysisType::kDocMDP);
  m_refusedChange = analysis.GetRefusedChange();
  return verdictOf(analysis);
}

// --- clearing ---

void CDocMDPHandler::clear(CosObj sigDict, CosObj) { withdraw(sigDict); }

// The certification goes only with the signature that makes it.
void CDocMDPHandler::withdraw(CosObj sigDict) {
  forgetPermissions();
  if (GetAuthorSig(m_document) != sigDict) return;
  hostCoreTool_DocRemovePermsEntry(m_document, DocMDP_K);
  hostCoreTool_DocSetCertifiedState(m_document, 0);
}
