#include "plugin/mdp/references/fdf_mdp.h"

#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"

namespace {

enum Protection { kNone = 0, kDigest = 1 };

i32 protectionOf(CCosDict transformParams) { return CCosInteger(transformParams.get(P_K)).value(); }

}  // namespace

bool CFdfMDPHandler::Register() {
  if (gpMain->SigRefGetHandler(Identity_K)) return false;
  gpMain->SigRefRegisterHandler(std::make_unique<CFdfMDPHandler>());
  return true;
}

void CFdfMDPHandler::Unregister() { gpMain->SigRefUnregisterHandler(Identity_K); }

Atom CFdfMDPHandler::getKey() const { return Identity_K; }

bool CFdfMDPHandler::validateCacheParams(CCosDict params) const {
  if (params.getType() != kCosDict || params.get(P_K).getType() != kCosInteger) return false;
  return !params.known(Type_K) || isName(params.get(Type_K), TransformParams_K);
}

CCosString CFdfMDPHandler::digestOf(CosObj sigDict, const Reference& reference) {
  const CCosObj data = reference.data == CosObj() ? CCosDoc(reference.dict).getRoot() : reference.data;
  return hostVeranePriv_ObjHash(data, excludeSigValProc, &sigDict);
}

bool CFdfMDPHandler::commit(CosObj, const Reference& reference) {
  reserveDigest(reference.dict);
  const i32 protection = protectionOf(reference.transformParams);
  return protection == kNone || protection == kDigest;
}

i32 CFdfMDPHandler::finish(CosObj sigDict, CosObj refDict) {
  const std::optional<Reference> reference = parse(refDict);
  if (!reference) return 0;
  const i32 protection = protectionOf(reference->transformParams);
  if (protection != kDigest) return protection == kNone;
  const CCosString digest = digestOf(sigDict, *reference);
  if (digest.getType() != kCosString) return 0;
  putDigest(reference->dict, digest.value());
  return 1;
}

i32 CFdfMDPHandler::verify(CosObj sigDict, CosObj refDict) {
  const std::optional<Reference> reference = parse(refDict);
  if (!reference) return 0;
  const i32 protection = protectionOf(reference->transformParams);
  if (protection != kDigest) return protection == kNone;
  return CompareHashes(digestOf(sigDict, *reference), reference->dict.get(DigestValue_K));
}
