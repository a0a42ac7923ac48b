// The signature references that gpMain knows handlers for.
#include "plugin/core/guard.h"
#include "plugin/core/verane.h"
#include "plugin/mdp/references/doc_mdp.h"
#include "plugin/mdp/references/fdf_mdp.h"
#include "plugin/mdp/references/field_mdp.h"
#include "plugin/mdp/references/handler_list.h"

void CVerane::makeSigRefHandlerList() { m_sigRefHandlers = std::make_shared<CSigRefHandlerList>(); }

bool CVerane::RegisterSigRefHandlers() {
  return guard(
      [] { return CDocMDPHandler::Register() && CFieldMDPHandler::Register() && CFdfMDPHandler::Register(); },
      fail(false));
}

void CVerane::UnregisterSigRefHandlers() {
  guard(
      [] {
        CDocMDPHandler::Unregister();
        CFieldMDPHandler::Unregister();
        CFdfMDPHandler::Unregister();
      },
      swallow);
}

void CVerane::SigRefRegisterHandler(std::unique_ptr<CSigRefHandler> handler) {
  m_sigRefHandlers->Add(std::move(handler));
}

void CVerane::SigRefUnregisterHandler(Atom method) { m_sigRefHandlers->Remove(SigRefGetHandler(method)); }

CSigRefHandler* CVerane::SigRefGetHandler(Atom method) const {
  return m_sigRefHandlers ? m_sigRefHandlers->GetHandler(method) : nullptr;
}

i32 CVerane::SigRefGetNumHandlers() const { return m_sigRefHandlers->Size(); }

void CVerane::SigRefSigningEnded(_t_PDDoc* document, bool isSigned) {
  for (i32 i = 0; CSigRefHandler* const handler = m_sigRefHandlers->GetHandler(i); ++i)
    guard([&] { handler->SigningEnded(document, isSigned); }, logAs(IDS_VERANEERR_SIGNBACK));
}
