// Signatures of forms that another extension renders. It throws fields away and makes new ones of the same
// names; what was signed in them is kept by name meanwhile and put back.
#include "host/api/coretool.h"
#include "host/api/xfa.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/model/document/document.h"
#include "plugin/model/signature/signature.h"
#include "plugin/model/signature/signature_value.h"

bool CVeraneDocument::isDynamicForm() const { return gXFAHFT && hostXFA_DocIsDynamic(*this); }

// A value that changed since it was signed is not worth keeping, unless it was kept before.
bool CVeraneDocument::keepSigValue(CVeraneSignature* signature, CosObj annotation) {
  const CCosDict field = signature->GetField();
  const CCosObj value = field.get(V_K);
  const CQSText name(signature->GetSigName());
  const i64 end = signature->GetSignatureValue()->GetEOF();
  if (!hostCos_ObjUnchangedSince(value, end, 2) && !m_sigValueCache.count(name)) return false;
  // A direct value would go with its field.
  const CCosObj kept = value.isIndirect() ? value : CCosObj(hostCos_ObjCopy(value, field.getCosDoc(), 0));
  m_sigValueCache[name] = {kept, CCosDict(annotation).get(AP_K)};
  return true;
}

// True when a value was put back under this name, which is PDF text.
bool CVeraneDocument::restoreSigValue(CosObj field, const char* name) {
  if (!name || !isDynamicForm()) return false;
  CQSText text;
  text.set(name);
  const auto kept = m_sigValueCache.find(text);
  if (kept == m_sigValueCache.end()) return false;
  CCosDict(field).put(V_K, kept->second.value);
  CCosDict(field).put(AP_K, kept->second.appearance);
  return true;
}

void CVeraneDocument::StartDynamicRendering() {
  if (!isDynamicForm()) return;
  m_dynamicRendering = true;
  CVeraneSignature* certifying = GetDocAuthSig(true);
  if (certifying && keepSigValue(certifying, certifying->GetAnnot())) certifying->Clear(1);
}

void CVeraneDocument::EndDynamicRendering() {
  if (!isDynamicForm()) return;
  bool restored = false;
  for (const auto& [name, kept] : m_sigValueCache) {
    const HostBlock<char> bytes = name.getStringCopy(nullptr);
    CPDField* field = hostQuenForm_DocGetFieldByName(*this, bytes.get());
    if (!field || hostQuenForm_FieldGetValue(field) != CosObj()) continue;
    restored = true;
    const CosObj dict = hostQuenForm_FieldGetCosObj(field);
    RemoveSigField(dict);
    ResetCachedData();
    EnsureCosSig(dict, bytes.get());
  }
  m_dynamicRendering = false;
  if (const CVeraneSignature* certifying = GetDocAuthSig(false))
    hostCoreTool_DocSetPermsEntry(*this, DocMDP_K, CCosDict(certifying->GetField()).get(V_K));
  if (restored) RefreshStatus();
}

void CVeraneDocument::RemoveCachedSigValues(const CQSText& name) {
  if (!m_dynamicRendering) m_sigValueCache.erase(name);
}
