#include "plugin/mdp/signature_reference.h"

#include "host/api/notifications.h"
#include "host/api/view.h"
#include "host/api/xfa.h"
#include "plugin/core/guard.h"
#include "plugin/foundation/atoms.h"
#include "plugin/foundation/cos_document.h"
#include "plugin/foundation/extension.h"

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

// --- one document ---

i32 CPDSigRefHandler::prepare(CosObj data, CosObj transformParams, bool indirect) {
  m_state = kPrepared;
  if (lacksXFASupport()) return -2;
  m_data = data;
  m_transformParams = transformParams;
  m_indirect = indirect;
  return 1;
}

i32 CPDSigRefHandler::commit(CosObj* refDict) {
  if (m_state != kPrepared) return 0;
  m_state = kCommitted;
  const CCosDoc doc = hostPDModel_DocGetCosDoc(m_document);
  const CCosDict reference = doc.newDict(5, m_indirect);
  reference.put(Type_K, doc.newName(SigRef_K));
  reference.put(TransformMethod_K, doc.newName(getKey()));
  reference.put(TransformParams_K, m_transformParams);
  if (m_data != CosObj()) reference.put(Data_K, m_data);
  reference.put(DigestMethod_K, doc.newName(MD5_K));
  *refDict = reference;
  return 1;
}

CosObj CPDSigRefHandler::readParams(CosObj refDict) const {
  const CCosDict reference = refDict;
  if (reference.getType() != kCosDict || !isName(reference.get(TransformMethod_K), getKey())) return {};
  if (reference.known(Type_K) && !isName(reference.get(Type_K), SigRef_K)) return {};
  const CCosDict params = reference.get(TransformParams_K);
  if (params.getType() != kCosDict) hostCore_Raise(kErrNotDict);
  if (params.known(V_K) && params.get(V_K).getType() != kCosName) hostCore_Raise(kErrVersionNotName);
  return params;
}

bool CPDSigRefHandler::lacksXFASupport() {
  if (gXFAHFT) return false;
  const CCosDict root = CCosDoc(hostPDModel_DocGetCosDoc(m_document)).getRoot();
  const CCosDict form = root.getType() == kCosDict ? root.get(QuenForm_K) : CosObj();
  if (form.getType() != kCosDict || !form.known(hostCore_AtomFromString("XFA"))) return false;
  m_errorCode = 1;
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
