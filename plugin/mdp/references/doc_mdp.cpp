#include "plugin/mdp/references/doc_mdp.h"

#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/modanalysis/analysis_context.h"

namespace {

// Files may leave the level out.
i32 levelOf(CCosDict params) {
  return params.known(P_K) ? CCosInteger(params.get(P_K)).value() : i32{kMDPFillAndSign};
}

bool isRestricted(i32 level) { return level >= kMDPNoChanges && level <= kMDPComments; }

}  // namespace

bool CDocMDPHandler::Register() {
  gpMain->SigRefRegisterHandler(
      std::make_unique<CDispatcher>(DocMDP_K, [](_t_PDDoc* document) -> std::unique_ptr<CPDSigRefHandler> {
        return std::make_unique<CDocMDPHandler>(document);
      }));
  return true;
}

CosObj CDocMDPHandler::GetAuthorSig(_t_PDDoc* document) {
  CCosObj object = CCosDoc(hostPDModel_DocGetCosDoc(document)).getRoot();
  for (const Atom key : {Atom{Perms_K}, Atom{DocMDP_K}}) {
    if (object.getType() != kCosDict) return {};
    object = CCosDict(object).get(key);
  }
  return object.getType() == kCosDict ? object : CosObj();
}

VRMDPType CDocMDPHandler::GetMDPType(CosObj sigDict) {
  const CCosDict reference = GetRefDict(sigDict, DocMDP_K);
  if (reference == CosObj()) return kMDPNotCertified;
  const CCosDict params = reference.get(TransformParams_K);
  // One who can't say it well still certifies: a document may not pass for an ordinary one by a damaged
  // entry.
  if (params.getType() != kCosDict || params.get(P_K).getType() != kCosInteger) return kMDPFillAndSign;
  return static_cast<VRMDPType>(levelOf(params));
}

Atom CDocMDPHandler::getKey() const { return DocMDP_K; }

bool CDocMDPHandler::areValid(CCosDict params) const {
  return params.getType() == kCosDict && (!params.known(P_K) || params.get(P_K).getType() == kCosInteger);
}

i32 CDocMDPHandler::New(_t_CosDoc* document, CosObj data, CosObj, CosObj level, bool indirect) {
  return lacksXFASupport() ? -2 : prepare(document, data, level, indirect);
}

i32 CDocMDPHandler::Commit(CosObj sigDict, CosObj* refDict) {
  if (!isSigning()) return 0;
  const i32 level = levelOf(m_transformParams);
  if (level != kMDPAllChanges && !isRestricted(level)) return 0;
  const CosObj reference = makeReference();
  if (reference == CosObj()) return 0;
  *refDict = reference;
  if (level == kMDPAllChanges) return 1;
  hostCoreTool_DocRemovePermsEntry(m_document, DocMDP_K);
  hostCoreTool_DocSetPermsEntry(m_document, DocMDP_K, sigDict);
  return 1;
}

i32 CDocMDPHandler::Finish(CosObj, CosObj) { return finish(); }

i32 CDocMDPHandler::Verify(CosObj sigDict, CosObj refDict) {
  if (lacksXFASupport()) return -2;
  if (isSigning()) return 0;
  const std::optional<Reference> reference = read(refDict);
  if (!reference) return 0;
  const i32 level = levelOf(reference->transformParams);
  if (level == kMDPAllChanges) return 1;
  if (!isRestricted(level)) return 0;

  const CCosDict signature = sigDict;
  if (!signature.known(Contents_K) || signature.get(ByteRange_K).getType() != kCosArray) return 0;
  const i64 end = GetSigEOFFromByteRangeArray(signature.get(ByteRange_K));
  if (level == kMDPNoChanges && end != hostVerane_FileGetEOF(hostPDModel_DocGetFile(m_document))) return 0;
  CVeraneDocModAnalysisContext analysis(m_document, end, static_cast<VRMDPType>(level),
                                        ModAnalysisType::kDocMDP);
  switch (analysis.DoModAnalysis()) {
    case ModAnalysisResult::kAllowed:
      return 1;
    case ModAnalysisResult::kDisallowed:
      return 0;
    case ModAnalysisResult::kFailed:
      break;
  }
  hostCore_Raise(kErrFailed);
}

i32 CDocMDPHandler::Clear(CosObj sigDict, CosObj refDict) {
  endSigning();
  // Any signature can claim to certify; the certification goes only with the one that does.
  if (GetAuthorSig(m_document) == sigDict) {
    hostCoreTool_DocRemovePermsEntry(m_document, DocMDP_K);
    hostCoreTool_DocSetCertifiedState(m_document, 0);
  }
  if (CCosObj reference = refDict; reference.isIndirect()) reference.destroy();
  return 1;
}
