// The signature references that gpMain knows handlers for.
#include "plugin/core/verane.h"
#include "plugin/mdp/references/doc_mdp.h"
#include "plugin/mdp/references/fdf_mdp.h"
#include "plugin/mdp/references/signature_reference.h"

void CVerane::makeSigRefHandlerList() { m_sigRefHandlers = std::make_shared<CSigRefHandlerList>(); }

bool CVerane::RegisterSigRefHandlers() { return CDocMDPHandler::Register() && CFdfMDPHandler::Register(); }

void CVerane::SigRefRegisterHandler(std::unique_ptr<CSigRefHandler> handler) {
  m_sigRefHandlers->Add(std::move(handler));
}

CSigRefHandler* CVerane::SigRefGetHandler(Atom method) const { return m_sigRefHandlers->GetHandler(method); }
