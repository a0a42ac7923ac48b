/*
 * Carries out menu commands for the active document: comparing, clearing or validating all
 * signatures, showing warnings about its content, and picking the tool for a blank field. The
 * Compute methods accept that there is no document, while the Execute methods that work on one
 * rely on ComputeEnabled having found it. Clearing and validating ask first and then tell how it
 * ended.
 */
#include "plugin/ui/menus/document_commands.h"

#include <algorithm>

#include "host/api/optional.h"
#include "host/api/support.h"
#include "plugin/core/legal_warnings.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/model/document/document.h"
#include "plugin/model/signature/signature.h"
#include "plugin/model/signature/signature_value.h"
#include "plugin/model/workflow/signing_workflow.h"
#include "plugin/ui/menus/command_support.h"

// --- comparing ---

// The dialog tells of its comparison itself.
void CVeraneCompareMenuItem::Execute() {
  runAndReport([] {
    gpMain->CompareDocuments();
    // Reached only when the comparison didn't throw; what it logged is then not reported a second
    // time.
    gpMain->GetErrorHandler()->ClearLog();
  });
}

// --- all signatures; after a failure the report speaks instead of "Finished" ---

bool CVeraneClearAllMenuItem::ComputeEnabled() {
  CVeraneDocument* const document = gpMain->GetCurrentDoc();
  return document && (document->HasUserSigs() || document->IsCertified()) &&
         isGrantedNow(kPermSignatureField, kPermSignOrClear);
}

void CVeraneClearAllMenuItem::Execute() {
  // The document is taken before the question is asked, so the work stays with it whichever is
  // active afterwards.
  runAndReport([document = gpMain->GetCurrentDoc()] {
    const CVeraneErrorHandler* const errors = gpMain->GetErrorHandler();
    if (!errors->Confirm(IDS_CONFIRM_CLEARALL, "VERANE:okClearAll", nullptr)) return;
    // False is told as a cancelled run, whether or not errors were logged. True with a logged
    // error shows no message here.
    if (!document->ClearAllSigs()) {
      tellUser(IDS_CONFIRM_CANCELCLEARALL, "VERANE:cancelClearAll");
    } else if (!errors->ErrorLogged()) {
      tellUser(IDS_CONFIRM_FINISHCLEARALL, "VERANE:finishClearAll");
    }
  });
}

bool CVeraneVerifyAllMenuItem::ComputeEnabled() {
  const CVeraneDocument* const document = gpMain->GetCurrentDoc();
  return document && document->IsSigned() && document->HasHandler(false);
}

void CVeraneVerifyAllMenuItem::Execute() {
  runAndReport([document = gpMain->GetCurrentDoc()] {
    const CVeraneErrorHandler* const errors = gpMain->GetErrorHandler();
    // The download comes first: when it is refused, the user isn't asked to confirm anything.
    if (!offerDownload(document) || !errors->Confirm(IDS_CONFIRM_VALALL, "VERANE:okValidateAll", nullptr))
      return;
    if (!document->VerifyAllSigs(true)) {
      tellUser(IDS_CONFIRM_CANCELVALALL, "VERANE:cancelValidateAll");
    } else if (!errors->ErrorLogged()) {
      tellUser(IDS_CONFIRM_FINISHVALALL, "VERANE:finishValidateAll");
    }
  });
}

// --- integrity ---

namespace {

// No cabinet when there are none. Looking for them doesn't count as a change.
CQSCab findWarnings(_t_PDDoc* document) {
  const u32 flags = hostPDModel_DocGetFlags(document);
  CQSCab findings = CQSCab::own(hostBrisvalePriv_DocGetLegalWarnings(document));
  // Clears only the flags that the search has set. With 1 before and 5 after, 5 & ~1 gives 4 to
  // clear, and the 1 stays.
  hostPDModel_DocClearFlags(document, hostPDModel_DocGetFlags(document) & ~flags);
  return findings;
}

// Null unless the author has recorded warnings.
CVeraneCertifiedSigFieldValue* valueWithWarnings(CVeraneDocument* document) {
  const CVeraneSignature* const certifying = document->GetDocAuthSig(true);
  if (!certifying) return nullptr;
  // The cast rests on a certifying signature having a value of the certified kind.
  auto* const value = static_cast<CVeraneCertifiedSigFieldValue*>(certifying->GetSignatureValue());
  return hostCos_ObjGetType(value->GetBrisvaleDict()) == kCosDict ? value : nullptr;
}

// What the author has recorded beyond that is no news.
bool WarningsAreEqual(const miVector<CQSText>& current, const miVector<CQSText>& recorded) {
  // Looks one way only. Current A against recorded A and B is equal; current A and C against
  // recorded A is not. An empty current list is equal to whatever was recorded.
  return std::ranges::all_of(current, [&](const CQSText& warning) {
    return std::ranges::find(recorded, warning) != recorded.end();
  });
}

void showIntegrity(CVeraneDocument* document) {
  const CVeraneErrorHandler* const errors = gpMain->GetErrorHandler();
  // Has to come before findWarnings, which calls through this table.
  if (!hostQuenSupport_TableIsValid(gBrisvalePrivHFT))
    return errors->AlertUser(IDS_VERANE_NO_BRISVALE_AGENT, nullptr, *document);
  const CQSCab findings = findWarnings(*document);
  if (!findings) return errors->AlertUser(IDS_VERANEPANEL_DOCAUTHSIG_NOBRISVALEWARNING, nullptr, *document);

  CVeraneCertifiedSigFieldValue* const value = valueWithWarnings(document);
  // Made before the test for a value, because an uncertified document gets its list too, with
  // kMDPNotCertified as the setting.
  const miVector<CQSText> current =
      CreateScrubberWarningStrings(*document, findings, value ? value->GetMDPSetting() : kMDPNotCertified);
  if (!value) return signingDialogs().ShowBrisvaleWarningsToUser(current, nullptr, document);

  const miVector<CQSText> recorded = value->GetBrisvaleWarnings();
  const CQSText comment = value->GetAuthorAttestation();
  if (WarningsAreEqual(current, recorded)) {
    // Shows the recorded list, which may hold warnings that no longer turn up in the current one.
    signingDialogs().ShowBrisvaleWarningsToUser(recorded, comment, document);
  } else {
    signingDialogs().ShowComparedWarningsToUser(current, recorded, comment, document);
  }
}

}  // namespace

bool CVeraneShowBrisvaleWarningMenuItem::ComputeEnabled() { return gpMain->GetCurrentDoc(); }

void CVeraneShowBrisvaleWarningMenuItem::Execute() {
  runAndReport([document = gpMain->GetCurrentDoc()] {
    if (offerDownload(document)) showIntegrity(document);
  });
}

// --- a blank field ---

bool CVeraneCreateFieldItem::ComputeEnabled() {
  // Takes both rights, for fields and for the document. Without a document the item is visible,
  // but the rights are false and it stays disabled.
  return ComputeVisible() && isGrantedNow(kPermSignatureField, kPermCreate) &&
         isGrantedNow(kPermDocument, kPermCreate);
}

bool CVeraneCreateFieldItem::ComputeVisible() {
  const CVeraneDocument* const document = gpMain->GetCurrentDoc();
  return !document || !document->IsExternal();
}

void CVeraneCreateFieldItem::Execute() {
  // No field is made here: the command only switches the tool and then tells the user how to go
  // on.
  hostQuenView_SetActiveTool(hostQuenView_GetToolByName(Sig_K), 1);
  tellUser(IDS_VERANE_SIGNDOCUMENT_CREATENEWINSTRUCTION, "VERANE:CreateNewSigFieldQVAlert");
}
