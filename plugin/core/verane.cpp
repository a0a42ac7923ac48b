#include "plugin/core/verane.h"

#include "host/api/core.h"
#include "plugin/core/handler_list.h"
#include "plugin/core/notification_server.h"
#include "plugin/core/selection_server.h"
#include "plugin/core/status_commands.h"
#include "plugin/foundation/atoms.h"
#include "plugin/foundation/strings.h"
#include "plugin/mdp/signature_reference.h"
#include "plugin/model/document_cache.h"
#include "plugin/model/signature_tool.h"
#include "plugin/script/js_handler.h"

// The host's library for PDF files, which runs without windows.
static constexpr const char* kHeadlessProduct = "Sollenar";

CVerane::CVerane()
    : CVeraneBase(isFirstInstance<CVerane>()),
      m_headless(miStrEq(hostCore_GetConfiguration(Product_K), kHeadlessProduct)),
      m_handlers(new CVeraneHandlerList),
      m_sigRefHandlers(std::make_unique<CSigRefHandlerList>()),
      m_documents(std::make_unique<CVeraneDocumentCache>()),
      m_notificationServer(new CNotificationServer) {}

CVerane::~CVerane() {
  m_tool.reset();
  m_prefs.reset();
  m_errorHandler.reset();
  m_selServer.reset();
  m_handlers.reset();
  m_sigRefHandlers.reset();
  m_documents.reset();
  m_notificationServer.reset();
  m_jsHandler.reset();
}

void CVerane::InitUI() {
  if (IsHeadless()) return;
  m_tool = std::make_unique<CVeraneTool>();
  m_tool->Register();
  m_selServer = std::make_unique<CVeraneSelServer>();
  m_selServer->Register();
  VeraneQVStatusCommandsInit();
}

void CVerane::InitJS() {
  m_jsHandler.reset(new CVeraneJSHandler);
  m_jsHandler->RegisterClientJVObjects();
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

void CVerane::SigRefRegisterHandler(std::unique_ptr<CSigRefHandler> handler) {
  m_sigRefHandlers->Add(std::move(handler));
}

CSigRefHandler* CVerane::SigRefGetHandler(Atom method) const { return m_sigRefHandlers->GetHandler(method); }
