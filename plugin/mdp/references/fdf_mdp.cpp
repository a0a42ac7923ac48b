#include "plugin/mdp/references/fdf_mdp.h"

#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"

namespace {

enum Protection { kNone = 0, kDigest = 1 };

i32 protectionOf(CCosDict transformParams) { return CCosInteger(transformParams.get(P_K)).value(); }

// Of the data, without the signature. No bytes when there can be none.
std::string_view digestOf(CCosObj data, CCosDict reference, CosObj sigDict) {
  if (data == CosObj()) data = CCosDoc(reference).getRoot();
  return CCosString(hostVeranePriv_ObjHash(data, CSigRefHandler::excludeSigValProc, &sigDict)).value();
}

}  // namespace

bool CFdfMDPHandler::Register() {
  gpMain->SigRefRegisterHandler(std::make_unique<CFdfMDPHandler>());
  return true;
}

Atom CFdfMDPHandler::getKey() const { return Identity_K; }

bool CFdfMDPHandler::areValid(CCosDict params) const {
  if (params.getType() != kCosDict || params.get(P_K).getType() != kCosInteger) return false;
  return !params.known(Type_K) || isName(params.get(Type_K), TransformParams_K);
}

i32 CFdfMDPHandler::New(_t_CosDoc* document, CosObj data, CosObj, CosObj params, bool indirect) {
  return prepare(document, data, params, indirect);
}

i32 CFdfMDPHandler::Commit(CosObj, CosObj* refDict) {
  const CCosDict reference = makeReference();
  if (reference == CosObj()) return 0;
  reserveDigest(reference);
  *refDict = reference;
  const i32 protection = protectionOf(m_transformParams);
  return protection == kNone || protection == kDigest;
}

i32 CFdfMDPHandler::Finish(CosObj sigDict, CosObj refDict) {
  if (!finish()) return 0;
  const std::optional<Reference> reference = readWithDigest(refDict);
  if (!reference) return 0;
  if (!hasKnownVersion(*reference)) return -2;
  const i32 protection = protectionOf(reference->transformParams);
  if (protection != kDigest) return protection == kNone;
  const std::string_view digest = digestOf(reference->data, reference->dict, sigDict);
  if (digest.empty()) return 0;
  putDigest(reference->dict, digest);
  return 1;
}

i32 CFdfMDPHandler::Verify(CosObj sigDict, CosObj refDict) {
  const std::optional<Reference> reference = readWithDigest(refDict);
  if (!reference) return 0;
  if (!hasKnownVersion(*reference)) return -2;
  if (protectionOf(reference->transformParams) != kDigest) return 1;
  const std::string_view digest = digestOf(reference->data, reference->dict, sigDict);
  return !digest.empty() && digest == reference->digest.value();
}

i32 CFdfMDPHandler::Clear(CosObj, CosObj refDict) {
  endSigning();
  if (CCosObj reference = refDict; reference.isIndirect()) reference.destroy();
  return 1;
}
