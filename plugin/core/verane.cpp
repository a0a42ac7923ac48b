#include "plugin/core/verane.h"

#include "host/api/core.h"
#include "plugin/core/handler_list.h"
#include "plugin/core/notification_server.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/text/strings.h"

// The host's library for PDF files, which runs without windows.
static constexpr const char* kHeadlessProduct = "Sollenar";

CVerane::CVerane()
    : CVeraneBase(isFirstInstance<CVerane>()),
      m_headless(miStrEq(hostCore_GetConfiguration(Product_K), kHeadlessProduct)),
      m_handlers(new CVeraneHandlerList),
      m_notificationServer(new CNotificationServer) {
  makeSigRefHandlerList();
  makeDocumentCache();
}

// A context may close a document that only the plug-in knows, and then the host tells everybody, this object
// too.
CVerane::~CVerane() {
  dropDocuments();
  m_tool.reset();
  m_menus.reset();
  m_panel.reset();
  m_dialogs.reset();
  m_prefs.reset();
  m_errorHandler.reset();
  m_jsHandler.reset();
  m_handlers.reset();
  m_sigRefHandlers.reset();
  m_documents.reset();
  m_selServer.reset();
  m_prefsPage.reset();
  m_notificationServer.reset();
}

CVeraneErrorHandler* CVerane::GetErrorHandler() {
  if (!m_errorHandler) m_errorHandler.reset(new CVeraneErrorHandler);
  return m_errorHandler->IsValid() ? m_errorHandler.get() : nullptr;
}

CVeranePrefs* CVerane::GetPrefs() {
  if (!m_prefs) m_prefs = std::make_unique<CVeranePrefs>();
  return m_prefs.get();
}

void CVerane::Shutdown() {
  if (m_prefs) m_prefs->flush(true);
}
