#include "plugin/model/document/dynamic_form.h"

#include "host/api/coretool.h"
#include "host/api/xfa.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/model/document/document.h"
#include "plugin/model/signature/signature.h"
#include "plugin/model/signature/signature_value.h"

bool DynamicForm::isThere() const { return gXFAHFT && hostXFA_DocIsDynamic(m_document); }

bool DynamicForm::keep(CVeraneSignature* signature, CosObj widget) {
  const CCosDict field = signature->GetField();
  const CCosObj value = field.get(V_K);
  const CQSText name(signature->GetSigName());
  const i64 end = signature->GetSignatureValue()->GetEOF();
  if (!hostCos_ObjUnchangedSince(value, end, 2) && !m_kept.count(name)) return false;
  // A direct value would go with its field.
  const CCosObj kept = value.isIndirect() ? value : CCosObj(hostCos_ObjCopy(value, field.getCosDoc(), 0));
  m_kept[name] = {kept, CCosDict(widget).get(AP_K)};
  return true;
}

bool DynamicForm::putBack(CosObj field, const char* name) const {
  if (!name || !isThere()) return false;
  CQSText text;
  text.set(name);
  const auto kept = m_kept.find(text);
  if (kept == m_kept.end()) return false;
  CCosDict(field).put(V_K, kept->second.value);
  CCosDict(field).put(AP_K, kept->second.appearance);
  return true;
}

void DynamicForm::StartDynamicRendering() {
  if (!isThere()) return;
  m_isRendering = true;
  CVeraneSignature* certifying = m_document.GetDocAuthSig(true);
  if (certifying && keep(certifying, certifying->GetAnnot())) certifying->LeaveUnsigned(1);
}

void DynamicForm::EndDynamicRendering() {
  if (!isThere()) return;
  bool isAnyBack = false;
  for (const auto& [name, kept] : m_kept) {
    const HostBlock<char> bytes = name.getStringCopy(nullptr);
    CPDField* field = hostQuenForm_DocGetFieldByName(m_document, bytes.get());
    if (!field || hostQuenForm_FieldGetValue(field) != CosObj()) continue;
    isAnyBack = true;
    const CosObj dict = hostQuenForm_FieldGetCosObj(field);
    m_document.RemoveSigField(dict);
    m_document.ResetCachedData();
    m_document.EnsureCosSig(dict, bytes.get());
  }
  m_isRendering = false;
  if (const CVeraneSignature* certifying = m_document.GetDocAuthSig(false))
    hostCoreTool_DocSetPermsEntry(m_document, DocMDP_K, CCosDict(certifying->GetField()).get(V_K));
  if (isAnyBack) m_document.RefreshStatus();
}

void DynamicForm::RemoveCachedSigValues(const CQSText& name) {
  if (!m_isRendering) m_kept.erase(name);
}
