// The part of CVerane that knows the signature handlers and chooses among them.
#include "host/api/userinterface.h"
#include "plugin/core/exported_tables.h"
#include "plugin/core/handler_list.h"
#include "plugin/core/user_interface.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"

namespace {

void VeraneRegisterFilterImpl(ExtID extension, const _t_VeraneHandlerRec* record) {
  if (record) gpMain->RegisterHandler(*record, extension);
}

void VeraneUnregisterFilterImpl(const _t_VeraneHandlerRec* record) {
  if (record) gpMain->UnregisterHandler(record->filterKey);
}

const Selectors selectors{selector<hostVerane_RegisterFilter, VeraneRegisterFilterImpl>(),
                          selector<hostVerane_UnregisterFilter, VeraneUnregisterFilterImpl>()};

}  // namespace

void CVerane::RegisterHandler(const _t_VeraneHandlerRec& record, ExtID extension) {
  m_handlers->Add(std::make_unique<CVeraneHandler>(record, extension));
}

void CVerane::UnregisterHandler(Atom key) {
  const CVeranePrefs* prefs = GetPrefs();
  if (prefs->getAtom("Handlers:PrivKey", kNoAtom) == key) prefs->remove("Handlers:PrivKey");
  // A locked choice waits until its handler is back.
  if (prefs->GetVerifyHandler() == key && prefs->isEditable("Handlers:Verify")) {
    prefs->remove("Handlers:Verify");
    prefs->setBool("Handlers:VerifyUseAlways", false);
  }
  m_handlers->Remove(GetHandler(key));
}

bool CVerane::IsRegistered(const CVeraneHandler* handler) const { return m_handlers->Contains(handler); }
i32 CVerane::GetNumHandlers() const { return m_handlers->Size(); }
miVector<CVeraneHandler*> CVerane::GetHandlers() const { return m_handlers->All(); }
CVeraneHandler* CVerane::GetHandler(i32 position) const { return m_handlers->GetHandler(position); }
CVeraneHandler* CVerane::GetHandler(Atom key) const { return m_handlers->GetHandler(key); }

CVeraneHandler* CVerane::GetCurrentHandler(bool allowUI) {
  const Atom preferred = GetPrefs()->getSignHandler();
  if (CVeraneHandler* handler = GetHandler(preferred)) {
    m_handlers->SetFront(preferred);
    return handler;
  }
  const bool mustChoose = GetNumHandlers() > 1 && allowUI && m_dialogs;
  if (mustChoose && !m_dialogs->ChooseSignHandler(*m_handlers)) return nullptr;
  return GetHandler(0);
}

Atom CVerane::GetVerifyHandlerName(_t_QVDoc* document, bool allowUI, Atom filter, _t_QSTextRec* error) {
  // Signatures of the older method are verified by the newer one.
  if (filter == filter_trkms_K) filter = filter_trklite_K;

  const Atom standard = GetPrefs()->GetVerifyHandler();
  const bool isForAll = GetPrefs()->getBool("Handlers:VerifyUseAlways", false);
  for (Atom key : {isForAll ? standard : filter, filter, standard})
    if (IsLoaded(key)) return key;

  if (!allowUI || IsHeadless()) {
    CQSText reason;
    reason.set(IDS_VERANEERR_NOHAND_NOUI);
    if (error) hostQSExtra_TextCat(error, reason);
    return kNoAtom;
  }
  const CVeraneHandler* handler = GetAvailableHandlerForFilter(document, filter);
  return handler ? handler->GetKey() : kNoAtom;
}

CVeraneHandler* CVerane::GetAvailableHandlerForFilter(_t_QVDoc* document, Atom filter) {
  if (CVeraneHandler* standard = GetHandler(GetPrefs()->GetVerifyHandler())) return standard;
  if (!GetNumHandlers() || !m_dialogs) return nullptr;
  switch (m_dialogs->ChooseVerifyHandler(*m_handlers, document, filter)) {
    case SigningDialogs::kUseFront:
      return GetHandler(0);
    case SigningDialogs::kGetMissing:
      hostQuenViewUserInterface_DownloadMissingPlugIn(document, "", Verane_K, hostCore_AtomGetString(filter));
      return nullptr;
    default:
      return nullptr;
  }
}
