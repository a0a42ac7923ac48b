// The part of CVerane that knows the signature handlers.
#include "plugin/core/exported_tables.h"
#include "plugin/core/handler_list.h"
#include "plugin/core/verane.h"

namespace {

void VeraneRegisterFilterImpl(ExtID, const _t_VeraneHandlerRec* record) {
  if (record) gpMain->RegisterHandler(*record);
}

const Selectors selectors{{hostVerane_RegisterFilter, VeraneRegisterFilterImpl}};

}  // namespace

void CVerane::RegisterHandler(const _t_VeraneHandlerRec& record) {
  m_handlers->Add(std::make_unique<CVeraneHandler>(record));
}

bool CVerane::IsRegistered(const CVeraneHandler* handler) const { return m_handlers->Contains(handler); }
i32 CVerane::GetNumHandlers() const { return m_handlers->Size(); }
CVeraneHandler* CVerane::GetHandler(i32 position) const { return m_handlers->GetHandler(position); }
CVeraneHandler* CVerane::GetHandler(Atom key) const { return m_handlers->GetHandler(key); }
