/*
 * Runs the steps of signing in order and leaves the part of each that is special to a transform
 * method to virtual methods. New builds the parameters and keeps them, Commit wraps them in a
 * reference and Finish completes it; m_state admits Commit only after New and Finish only after
 * Commit. Verify and Clear need no earlier step. Reading goes through parseCommon, or through
 * parse where the reference has to carry a digest. In Finish and Verify, version errors become
 * kError with a text, while other errors pass through.
 */
#include "plugin/mdp/references/stepwise_handler.h"

#include <algorithm>
#include <cstdlib>
#include <string>

#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/base/guard.h"
#include "plugin/mdp/digest/error_codes.h"
#include "plugin/mdp/digest/object_digest.h"

namespace {

// The major number is in the upper 16 bits and the minor in the lower: 0x10002 gives 1.2, which
// versionOf reads back.
Atom versionName() {
  constexpr i32 kMajor = CVeraneHash::kVersion >> 16, kMinor = CVeraneHash::kVersion & 0xFFFF;
  return hostCore_AtomFromString((std::to_string(kMajor) + '.' + std::to_string(kMinor)).c_str());
}

// 0 when there is none. Numbers that no version has count as newer ones.
i32 versionOf(CCosObj name) {
  if (name == CosObj()) return 0;
  if (name.getType() != kCosName) hostCore_Raise(kErrVersionNotName);
  const auto number = [](const char* digits, char** end) {
    // Limits each part to 15 bits, so that the shifted major can't overflow: -1 becomes 0 and
    // 70000 becomes 32767.
    return static_cast<i32>(std::clamp(std::strtol(digits, end, 10), 0L, 0x7FFFL));
  };
  char* end = nullptr;
  const i32 major = number(hostCore_AtomGetString(CCosName(name).value()), &end);
  // Without a point the minor is 0: 1 gives 65536 and 1.2 gives 65538. Packed this way, versions
  // compare as plain numbers.
  return major << 16 | (*end == '.' ? number(end + 1, &end) : 0);
}

i32 objHashErrOlderVer() {
  // Registered once: answerVersionError recognizes the error by comparing codes, so the code must
  // stay the same.
  static const i32 code = registerError(IDS_VERANEERR_OLD_OBJHASH_VER);
  return code;
}

i32 objHashErrNewerVer() {
  static const i32 code = registerError(IDS_VERANEERR_NEW_OBJHASH_VER);
  return code;
}

}  // namespace

// --- the steps ---

bool CStepwiseSigRefHandler::isAllowedToInvoke(RefAPIState after) {
  // A call out of turn changes nothing, so the right step can still follow.
  if (m_state != after) return false;
  endSigning();
  return true;
}

i32 CStepwiseSigRefHandler::New(_t_CosDoc* document, CosObj data, CosObj, CosObj params, bool indirect) {
  endSigning();
  m_objects = document;
  m_data = data;
  m_indirect = indirect;
  m_transformParams = newTransformParams(m_objects, params);
  if (m_transformParams == CosObj()) return 0;
  // Replaces a /Type that came with the given parameters, such as a lock's own.
  m_transformParams.put(Type_K, m_objects.newName(TransformParams_K));
  m_transformParams.put(V_K, m_objects.newName(versionName()));
  if (!canProtect()) return kError;
  m_state = kAfterNew;
  return 1;
}

i32 CStepwiseSigRefHandler::Commit(CosObj sigDict, CosObj* refDict) {
  if (!isAllowedToInvoke(kAfterNew)) return 0;
  const std::optional<Reference> reference = CommitCommon();
  if (!reference) return 0;
  *refDict = reference->dict;
  // The caller already holds the reference here, even if this refuses.
  if (!commit(sigDict, *reference)) return 0;
  m_state = kAfterCommit;
  return 1;
}

i32 CStepwiseSigRefHandler::Finish(CosObj sigDict, CosObj refDict) {
  if (!isAllowedToInvoke(kAfterCommit)) return 0;
  return guard([&] { return finish(sigDict, refDict); },
               [&](const HostError& error) { return answerVersionError(error); });
}

i32 CStepwiseSigRefHandler::Verify(CosObj sigDict, CosObj refDict) {
  return guard([&] { return verify(sigDict, refDict); },
               [&](const HostError& error) { return answerVersionError(error); });
}

i32 CStepwiseSigRefHandler::Clear(CosObj sigDict, CosObj refDict) {
  endSigning();
  clear(sigDict, refDict);
  // Destroyed last, since clear still reads it. A direct one has no object of its own to destroy.
  if (CCosObj reference = refDict; reference.isIndirect()) reference.destroy();
  return 1;
}

// --- writing ---

Atom CStepwiseSigRefHandler::getDigestMethod() const { return MD5_K; }

CCosDict CStepwiseSigRefHandler::newLevelParams(CCosDoc document, CosObj level) {
  if (CCosObj(level).getType() != kCosInteger) return {};
  // Leaves room for /Type and /V, which New adds.
  const CCosDict params = document.newDict(3);
  params.put(P_K, document.newInteger(CCosInteger(level).value()));
  return params;
}

std::optional<CStepwiseSigRefHandler::Reference> CStepwiseSigRefHandler::CommitCommon() const {
  if (!validateCacheParams(m_transformParams)) return {};
  const CCosDict reference = m_objects.newDict(5, m_indirect);
  reference.put(Type_K, m_objects.newName(SigRef_K));
  reference.put(TransformMethod_K, m_objects.newName(getKey()));
  reference.put(TransformParams_K, m_transformParams);
  if (m_data != CosObj()) reference.put(Data_K, m_data);
  // A method of kNoAtom leaves the entry out, and parse then gives nothing for such a reference.
  if (const Atom method = getDigestMethod(); method != kNoAtom)
    reference.put(DigestMethod_K, m_objects.newName(method));
  return Reference{reference, m_data, m_transformParams};
}

// The digit 0 throughout, and a zero byte at the end.
void CStepwiseSigRefHandler::reserveDigest(CCosDict reference) const {
  const Atom method = getDigestMethod();
  if (method != MD5_K && method != SHA1_K) return;
  // The lengths of an MD5 and a SHA-1 digest, so that the real one can take the same space when
  // putDigest replaces this.
  const size_t length = method == MD5_K ? 16 : 20;
  putDigest(reference, std::string(length - 1, '0') + '\0');
}

void CStepwiseSigRefHandler::putDigest(CCosDict reference, std::string_view digest) {
  reference.put(DigestValue_K, CCosDoc(reference).newString(digest, false, true));
}

// --- reading ---

std::optional<CStepwiseSigRefHandler::Reference> CStepwiseSigRefHandler::parseCommon(CosObj refDict) const {
  const CCosDict dict = refDict;
  // A reference of another method gives nothing, but one of this method with bad parameters
  // raises.
  if (dict.getType() != kCosDict || CCosName(dict.get(TransformMethod_K)).value() != getKey()) return {};
  if (dict.known(Type_K) && !isName(dict.get(Type_K), SigRef_K)) return {};
  const CCosDict params = dict.get(TransformParams_K);
  if (params != CosObj() && params.getType() != kCosDict) hostCore_Raise(kErrNotDict);
  // Absent parameters pass the test above and are left to the method to judge.
  if (!validateCacheParams(params)) hostCore_Raise(kErrBadParameter);
  return Reference{dict, dict.get(Data_K), params};
}

std::optional<CStepwiseSigRefHandler::Reference> CStepwiseSigRefHandler::parse(CosObj refDict) const {
  const CCosDict dict = refDict;
  if (!dict.known(DigestValue_K) || !dict.known(DigestMethod_K)) return {};
  const std::optional<Reference> reference = parseCommon(refDict);
  if (!reference) return {};
  // A missing /V reads as version 0, which then has to be a supported one.
  const i32 version = versionOf(reference->transformParams.get(V_K));
  if (dict.get(DigestValue_K).getType() != kCosString) hostCore_Raise(kErrNotString);
  if (dict.get(DigestMethod_K).getType() != kCosName) hostCore_Raise(kErrNotName);
  if (!CVeraneHash::IsVersionSupported(version)) QSRaiseUnsupportedVerError(CVeraneHash::kVersion, version);
  return reference;
}

// --- versions ---

void CStepwiseSigRefHandler::QSRaiseUnsupportedVerError(i32 supported, i32 version) {
  throw HostError{version < supported ? objHashErrOlderVer() : objHashErrNewerVer()};
}

i32 CStepwiseSigRefHandler::answerVersionError(const HostError& error) {
  const bool isOlder = error.code == objHashErrOlderVer();
  if (!isOlder && error.code != objHashErrNewerVer()) throw error;
  m_errorCode = isOlder ? kOlderDigest : kNewerDigest;
  m_errorText.set(isOlder ? IDS_VERANEERR_OLD_OBJHASH_VER : IDS_VERANEERR_NEW_OBJHASH_VER);
  return kError;
}
