// Which signature handler signs a field, and whether one may: the author of the field, the user and the
// administrator each have a say.
#include "host/api/userinterface.h"
#include "plugin/core/handler.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/platform/strings_resource.h"
#include "plugin/model/document/document.h"
#include "plugin/model/signature/signature.h"

namespace {

// Asks whether to look for the handler that the author requires.
void offerMissingHandler(_t_QVDoc* document, Atom filter) {
  CQSText question, name;
  question.set(IDS_VERANEERR_NOSVHANDSIGN);
  name.set(hostCore_AtomGetString(filter));
  question.replace("%sNAME%s", name);
  if (gpMain->GetErrorHandler()->Confirm(question, nullptr, document))
    hostQuenViewUserInterface_DownloadMissingPlugIn(document, "", Verane_K, hostCore_AtomGetString(filter));
}

}  // namespace

CVeraneHandler* CVeraneSignature::GetSignHandler(bool allowUI, _t_QSTextRec* error) {
  const SeedValueFilter author = GetSeedValueFilter();
  const CVeranePrefs::HandlerFilter user = gpMain->GetPrefs()->GetPrefSignFilter();
  CVeraneHandler* const preferred = gpMain->GetHandler(user.key);
  // A user has been told the reason already.
  const auto refuse = [&](StrIDS reason) -> CVeraneHandler* {
    miGetQSText(allowUI ? IDS_VERANEERR_NOHANDSIGN : reason, error);
    return nullptr;
  };
  const auto usersChoice = [&] {
    CVeraneHandler* const handler = preferred ? preferred : gpMain->GetCurrentHandler(allowUI);
    return handler ? handler : refuse(IDS_VERANEERR_NOHANDSIGN);
  };
  if (author.filter == kNoAtom) return usersChoice();

  _t_QVDoc* const document = *GetParentVeraneDoc();
  if (user.isLocked && user.key != kNoAtom) {
    if (!author.filterRequired) return usersChoice();
    if (author.filter != user.key && !(preferred && preferred->IsNamed(author.filter))) {
      if (allowUI) gpMain->GetErrorHandler()->ReportError(IDS_VERANEERR_SV_PREF_MISMATCH, 0, document);
      return refuse(IDS_VERANEERR_SV_PREF_MISMATCH);
    }
  }
  if (CVeraneHandler* const wanted = gpMain->GetHandler(author.filter)) return wanted;
  if (!author.filterRequired) return usersChoice();
  if (allowUI) offerMissingHandler(document, author.filter);
  return refuse(IDS_VERANEERR_NOSVHANDSIGN);
}

bool CVeraneSignature::CanSignUsingHandler(CVeraneHandler* handler, _t_QSTextRec* error) {
  if (!handler) return false;
  const auto refuse = [&](StrIDS reason) {
    miGetQSText(reason, error);
    return false;
  };
  const SeedValueFilter author = GetSeedValueFilter();
  if (author.filterRequired && !handler->IsNamed(author.filter))
    return refuse(IDS_VERANEERR_SV_USER_MISMATCH);
  const CVeranePrefs::HandlerFilter user = gpMain->GetPrefs()->GetPrefSignFilter();
  if (!user.isLocked || user.key == kNoAtom || handler->IsNamed(user.key)) return true;
  return refuse(IDS_VERANEERR_SIGN_HDLR_PREF_USER_MISMATCH);
}

bool CVeraneSignature::CanVerifyUsingHandler(CVeraneHandler* handler, _t_QSTextRec* error) const {
  if (!handler) return false;
  const CVeranePrefs::HandlerFilter user = gpMain->GetPrefs()->GetPrefVerifyFilter();
  if (!user.isLocked || user.key == kNoAtom || handler->IsNamed(user.key)) return true;
  miGetQSText(IDS_VERANEERR_VRFY_HDLR_PREF_USER_MISMATCH, error);
  return false;
}
