#include "plugin/mdp/references/signature_reference.h"

#include <algorithm>
#include <cstdlib>

#include "host/api/forms.h"
#include "host/api/notifications.h"
#include "host/api/view.h"
#include "host/api/xfa.h"
#include "plugin/core/guard.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/base/extension.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/mdp/digest/object_digest.h"

namespace {

// CVeraneHash::kVersion, as references write it.
constexpr const char* kVersionName = "1.2";

// 0 when there is none. Numbers that no version has count as newer ones.
i32 versionOf(CCosObj name) {
  if (name == CosObj()) return 0;
  if (name.getType() != kCosName) hostCore_Raise(kErrVersionNotName);
  const auto number = [](const char* digits, char** end) {
    return static_cast<i32>(std::clamp(std::strtol(digits, end, 10), 0L, 0x7FFFL));
  };
  char* end = nullptr;
  const i32 major = number(hostCore_AtomGetString(CCosName(name).value()), &end);
  return major << 16 | (*end == '.' ? number(end + 1, &end) : 0);
}

}  // namespace

CosObj CSigRefHandler::GetRefDict(CosObj sigDict, Atom method) {
  const CCosObj references =
      CCosObj(sigDict).getType() == kCosDict ? CCosDict(sigDict).get(Reference_K) : CosObj();
  if (references.getType() != kCosArray) return {};
  for (i32 i = 0; i < CCosArray(references).size(); ++i) {
    const CCosDict reference = CCosArray(references).get(i);
    if (reference.getType() != kCosDict) continue;
    if (reference.known(Type_K) && !isName(reference.get(Type_K), SigRef_K)) continue;
    if (isName(reference.get(TransformMethod_K), method)) return reference;
  }
  return {};
}

u16 CSigRefHandler::excludeSigValProc(CosObj object, i32 kind, i32 subKind, void* data) {
  const CosObj signature = *static_cast<CosObj*>(data);
  if (kind == kHashPlain) return object != signature;
  if (kind != kHashField || subKind != kHashSubValue || object == CosObj()) return 1;
  CPDField* const field = hostQuenForm_FieldFromCosObj(object);
  return !field || hostQuenForm_FieldGetValue(field) != signature;
}

// --- writing references ---

i32 CStepwiseSigRefHandler::prepare(_t_CosDoc* document, CosObj data, CosObj level, bool indirect) {
  endSigning();
  if (CCosObj(level).getType() != kCosInteger) return 0;
  m_objects = document;
  m_data = data;
  m_indirect = indirect;
  m_transformParams = m_objects.newDict(3);
  m_transformParams.put(Type_K, m_objects.newName(TransformParams_K));
  m_transformParams.put(P_K, m_objects.newInteger(CCosInteger(level).value()));
  m_transformParams.put(V_K, m_objects.newName(hostCore_AtomFromString(kVersionName)));
  m_next = kCommit;
  return 1;
}

CCosDict CStepwiseSigRefHandler::makeReference() {
  if (m_next != kCommit) return {};
  m_next = kFinish;
  const CCosDict reference = m_objects.newDict(5, m_indirect);
  reference.put(Type_K, m_objects.newName(SigRef_K));
  reference.put(TransformMethod_K, m_objects.newName(getKey()));
  reference.put(TransformParams_K, m_transformParams);
  if (m_data != CosObj()) reference.put(Data_K, m_data);
  reference.put(DigestMethod_K, m_objects.newName(MD5_K));
  return reference;
}

void CStepwiseSigRefHandler::reserveDigest(CCosDict reference) {
  putDigest(reference, {"000000000000000", 16});
}

void CStepwiseSigRefHandler::putDigest(CCosDict reference, std::string_view digest) {
  reference.put(DigestValue_K, CCosDoc(reference).newString(digest, false, true));
}

bool CStepwiseSigRefHandler::finish() {
  if (m_next != kFinish) return false;
  endSigning();
  return true;
}

// --- reading references ---

std::optional<CStepwiseSigRefHandler::Reference> CStepwiseSigRefHandler::read(CosObj refDict) const {
  const CCosDict dict = refDict;
  if (dict.getType() != kCosDict || CCosName(dict.get(TransformMethod_K)).value() != getKey()) return {};
  if (dict.known(Type_K) && !isName(dict.get(Type_K), SigRef_K)) return {};
  const CCosDict params = dict.get(TransformParams_K);
  if (params != CosObj() && params.getType() != kCosDict) hostCore_Raise(kErrNotDict);
  if (!areValid(params)) hostCore_Raise(kErrBadParameter);
  return Reference{dict, dict.get(Data_K), params, versionOf(params.get(V_K))};
}

std::optional<CStepwiseSigRefHandler::Reference> CStepwiseSigRefHandler::readWithDigest(
    CosObj refDict) const {
  const CCosDict dict = refDict;
  if (dict.getType() != kCosDict || !dict.known(DigestValue_K) || !dict.known(DigestMethod_K)) return {};
  std::optional<Reference> reference = read(refDict);
  if (!reference) return {};
  reference->digest = dict.get(DigestValue_K);
  if (reference->digest.getType() != kCosString) hostCore_Raise(kErrNotString);
  if (CCosObj(dict.get(DigestMethod_K)).getType() != kCosName) hostCore_Raise(kErrNotName);
  return reference;
}

bool CStepwiseSigRefHandler::hasKnownVersion(const Reference& reference) {
  if (reference.version == CVeraneHash::kVersion) return true;
  const bool isOlder = reference.version < CVeraneHash::kVersion;
  m_errorCode = isOlder ? kOlderDigest : kNewerDigest;
  m_errorText.set(isOlder ? IDS_VERANEERR_OLD_OBJHASH_VER : IDS_VERANEERR_NEW_OBJHASH_VER);
  return false;
}

// --- one document ---

bool CPDSigRefHandler::lacksXFASupport() {
  if (gXFAHFT) return false;
  const CCosDict root = CCosDoc(hostPDModel_DocGetCosDoc(m_document)).getRoot();
  const CCosDict form = root.getType() == kCosDict ? root.get(QuenForm_K) : CosObj();
  if (form.getType() != kCosDict || !form.known(hostCore_AtomFromString("XFA"))) return false;
  m_errorCode = kNoXFASupport;
  m_errorText.set("XFA");
  return true;
}

// --- all documents ---

CDispatcher::CDispatcher(Atom method, Factory* factory) : m_method(method), m_factory(factory) {
  hostQuenView_RegisterNotification(kNotifyPDDocWillClose, gExtensionID, documentWillClose, this);
}

CDispatcher::~CDispatcher() {
  guard(
      [&] {
        hostQuenView_UnregisterNotification(kNotifyPDDocWillClose, gExtensionID, documentWillClose, this);
      },
      swallow);
}

CSigRefHandler* CDispatcher::GetHandler(CosObj sigDict) {
  _t_PDDoc* const document = CCosDoc(sigDict).getPDDoc();
  if (!document) return nullptr;
  auto& handler = m_handlers[document];
  if (!handler) handler = m_factory(document);
  return handler.get();
}

void CDispatcher::documentWillClose(_t_PDDoc* document, void* dispatcher) {
  static_cast<CDispatcher*>(dispatcher)->m_handlers.erase(document);
}
