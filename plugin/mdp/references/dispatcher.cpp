#include "plugin/mdp/references/dispatcher.h"

#include "host/api/notifications.h"
#include "host/api/view.h"
#include "plugin/foundation/base/extension.h"
#include "plugin/foundation/base/guard.h"

CDispatcher::CDispatcher(Atom method, Factory* factory) : m_method(method), m_factory(factory) {
  hostQuenView_RegisterNotification(kNotifyPDDocWillClose, gExtensionID, DocWillClose, this);
}

CDispatcher::~CDispatcher() {
  guard([&] { hostQuenView_UnregisterNotification(kNotifyPDDocWillClose, gExtensionID, DocWillClose, this); },
        swallow);
}

CPDSigRefHandler* CDispatcher::GetHandler4Doc(_t_PDDoc* document, bool create) {
  if (const auto known = m_handlers.find(document); known != m_handlers.end()) return known->second.get();
  if (!document || !create) return nullptr;
  return m_handlers.emplace(document, m_factory(document)).first->second.get();
}

CPDSigRefHandler* CDispatcher::GetHandler4Doc(CCosDoc document, bool create) {
  return GetHandler4Doc(document.getPDDoc(), create);
}

void CDispatcher::DocWillClose(_t_PDDoc* document, void* dispatcher) {
  static_cast<CDispatcher*>(dispatcher)->m_handlers.erase(document);
}

// --- passing on ---

i32 CDispatcher::New(_t_CosDoc* document, CosObj data, CosObj sigDict, CosObj params, bool indirect) {
  CSigRefHandler* const handler = GetHandler4Doc(document, true);
  return handler ? handler->New(document, data, sigDict, params, indirect) : 0;
}

i32 CDispatcher::Commit(CosObj sigDict, CosObj* refDict) {
  CSigRefHandler* const handler = GetHandler4Doc(CCosDoc(sigDict), false);
  return handler ? handler->Commit(sigDict, refDict) : 0;
}

i32 CDispatcher::Finish(CosObj sigDict, CosObj refDict) {
  CSigRefHandler* const handler = GetHandler4Doc(CCosDoc(sigDict), false);
  return handler ? handler->Finish(sigDict, refDict) : 0;
}

i32 CDispatcher::Verify(CosObj sigDict, CosObj refDict) {
  CSigRefHandler* const handler = GetHandler(sigDict);
  return handler ? handler->Verify(sigDict, refDict) : 0;
}

i32 CDispatcher::Clear(CosObj sigDict, CosObj refDict) {
  CSigRefHandler* const handler = GetHandler(sigDict);
  return handler ? handler->Clear(sigDict, refDict) : 0;
}

void CDispatcher::SigningEnded(_t_PDDoc* document, bool isSigned) {
  if (CSigRefHandler* const handler = GetHandler4Doc(document, false))
    handler->SigningEnded(document, isSigned);
}
