#include "plugin/ui/menus/signing_commands.h"

#include "plugin/foundation/base/atoms.h"
#include "plugin/model/document/document.h"
#include "plugin/model/signature/signature.h"
#include "plugin/model/viewer/signature_tool.h"
#include "plugin/model/workflow/certifying_workflow.h"
#include "plugin/model/workflow/field_signing.h"
#include "plugin/ui/dialogs/unsigned_fields.h"
#include "plugin/ui/menus/command_support.h"

namespace {

// No signing begins while the user is placing another one.
bool mayBeginSigning(const CVeraneSignature* signature = nullptr) {
  return !gpMain->GetTool()->CheckTool(hostQuenView_GetActiveTool()) &&
         isGrantedNow(kPermSignatureField, kPermSignOrClear, signature);
}

bool mayCreateFields() {
  return isAllowedNow(kPermDocument, kPermCreate) && isAllowedNow(kPermSignatureField, kPermCreate);
}

bool maySignInvisibly() { return gpMain->GetPrefs()->getBool("Verane:AllowInvisibleSig", true); }

void takeSignatureTool() { hostQuenView_SetActiveTool(hostQuenView_GetToolByName(VeraneTool_K), 0); }

void signInvisibly(CVeraneSigningWorkflow& workflow) {
  CVeraneDocument* const document = workflow.GetDoc();
  _t_PDPage* const page = hostQuenView_PageViewGetPage(hostQuenView_DocGetPageView(*document));
  document->SignPage(workflow, nullptr, page, {}, true);
}

// The user signs them with a click. The key is that of the notice about a single one.
void pointToUnsignedFields(CVeraneDocument* document, const char* key) {
  CVeraneSignature* last = nullptr;
  const i32 count = GetNumUnsignedSigs(document, &last);
  if (count == 0) {
    tellUser(IDS_VERANE_SIGNDOCUMENT_NOEMPTYFIELDTOSIGN, nullptr);
  } else if (count == 1) {
    last->FocusPageView();
    tellUser(IDS_VERANE_SIGNDOCUMENT_SIGNONEEXISTINGSIGINSTRUCTION, key);
  } else {
    tellUser(IDS_VERANE_SIGNDOCUMENT_SIGNEXISTINGINSTRUCTION, "VERANE:SignExistingSigQVAlert");
  }
}

}  // namespace

// --- the document ---

bool CVeraneSignDocMenuItem::ComputeEnabled() { return mayBeginSigning(); }

void CVeraneSignDocMenuItem::Execute() {
  runAndReport([document = gpMain->GetCurrentDoc()] {
    if (maySignNow(document, nullptr)) Begin(document);
  });
}

void CVeraneSignDocMenuItem::Begin(CVeraneDocument* document) {
  const bool hasPlace = mayCreateFields() || GetNumUnsignedSigs(document, nullptr) > 0;
  if (!hasPlace || document->IsSigned() || document->IsExternal()) return ProvideSigningOptions(document);

  const Atom preferred = gpMain->GetPrefs()->GetPrefSignFilter().key;
  CVeraneHandler* const handler = preferred == kNoAtom ? nullptr : gpMain->GetHandler(preferred);
  switch (signingDialogs().ChooseFirstSignature(isAllowedNow(kPermDocument, kPermCreate), handler)) {
    case SigningDialogs::kCancel:
      return;
    case SigningDialogs::kSign:
      return ProvideSigningOptions(document);
    case SigningDialogs::kCertify:
      const HeldMenuItem certify(hostQuenView_MenubarAcquireMenuItemByName(hostQuenView_GetMenubar(),
                                                                           CVeraneSaveAuthMenuItem::kName));
      hostQuenView_MenuItemExecute(certify.get());
  }
}

void CVeraneSignDocMenuItem::ProvideSigningOptions(CVeraneDocument* document) {
  if (!mayCreateFields() || document->IsExternal())
    return pointToUnsignedFields(document, "VERANE:SignOneExistingSigQVAlert");

  const bool hasUnsigned = GetNumUnsignedSigs(document, nullptr) > 0;
  const bool hasChoice = hasUnsigned || maySignInvisibly();
  switch (hasChoice ? signingDialogs().ChooseSigningPlace(hasUnsigned) : SigningDialogs::kNewField) {
    case SigningDialogs::kExistingField:
      return pointToUnsignedFields(document, nullptr);
    case SigningDialogs::kNewField:
      takeSignatureTool();
      return tellUser(IDS_VERANE_SIGNDOCUMENT_DRAGNEWINSTRUCTION, "VERANE:CreateNewSigFieldQVAlert");
    case SigningDialogs::kInvisible:
      return InvisiblySignDoc(document);
    case SigningDialogs::kNowhere:
      return;
  }
}

void CVeraneSignDocMenuItem::InvisiblySignDoc(CVeraneDocument* document) {
  CVeraneSigningWorkflow workflow(document);
  signInvisibly(workflow);
}

// --- a field ---

bool CVeraneSignFieldMenuItem::ComputeEnabled() {
  const CVeraneSignature* const signature = onlyActiveSignature();
  return signature && !signature->IsSigned() && mayBeginSigning(signature);
}

void CVeraneSignFieldMenuItem::Execute() {
  runAndReport([] { signOrCertify(onlyActiveSignature()); });
}

// --- certifying ---

bool CVeraneSaveAuthMenuItem::ComputeEnabled() {
  CVeraneDocument* const document = gpMain->GetCurrentDoc();
  return document && !document->IsCertified() && !document->HasUserSigs() && mayBeginSigning() &&
         isGrantedNow(kPermDocument, kPermCreate);
}

void CVeraneSaveAuthMenuItem::Execute() {
  CVeraneErrorHandler* const errors = gpMain->GetErrorHandler();
  runAndReport([&, document = gpMain->GetCurrentDoc()] {
    if (!maySignInNewField(document) || !signingDialogs().ExplainCertifying()) return;
    auto workflow = std::make_unique<CVeraneCertifySigningWorkflow>(document);
    if (!workflow->PrepareDoc(nullptr, kMDPNotCertified)) return;
    bool isVisible = true;
    if (maySignInvisibly() && !signingDialogs().ChooseCertificationLook(&isVisible)) return;

    if (!isVisible) {
      errors->ClearLog();
      signInvisibly(*workflow);
    } else if (errors->Confirm(IDS_DOC_AUTHENTIC_SIG_CERTIFYTOOL, "VeraneCertifyToolInstruction", nullptr) &&
               static_cast<_t_QVDoc*>(*document)) {  // else it was closed meanwhile
      gpMain->GetTool()->SetWorkflow(std::move(workflow));
      takeSignatureTool();
    }
  });
}
