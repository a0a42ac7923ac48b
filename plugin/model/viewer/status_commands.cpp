#include "plugin/model/viewer/status_commands.h"

#include "host/api/pdmodel.h"
#include "host/api/view.h"
#include "plugin/appearance/icon_bundles.h"
#include "plugin/core/call_from_outside.h"
#include "plugin/core/handler.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/text/localised.h"
#include "plugin/foundation/values/cabinet.h"
#include "plugin/mdp/references/doc_mdp.h"
#include "plugin/model/document/document.h"
#include "plugin/model/signature/signature.h"
#include "plugin/model/signature/signature_value.h"

namespace {

bool isCertified(_t_PDDoc* document) { return CDocMDPHandler::GetAuthorSig(document) != CosObj(); }

// What one of the commands shows.
struct Status {
  CQSText tip{}, help{}, longTip{};
  CQSText preference;                            // label of the choice to show it when a document opens …
  CQSText preferenceWarning = CQSText(nullptr);  // … and what to say to who turns it off
  const char* smallIcon = nullptr;
  const char* largeIcon = nullptr;
  bool isShownByDefault = false;
};

// --- signed documents ---

CQSText howToVerify() {
  CQSText text = localised(IDS_SIGNEDDOC_HELP);
  text.replace("%sCLICK%", localised(IDS_RIGHTCLICK));
  return text;
}

Status signedStatus() {
  return {.tip = localised(IDS_SIGNEDDOC_TIP),
          .help = howToVerify(),
          .longTip = howToVerify(),
          .preference = localised(IDS_SIGNEDDOC_ALWAYS_SHOW),
          .smallIcon = "C_DocumentSigned_Md_N.png",
          .largeIcon = "C_DocumentSigned_Xl_N.png"};
}

// --- certified documents ---

Status certifiedStatus() {
  Status status{.tip = localised(IDS_CERTIFIEDDOC_TIP),
                .preference = localised(IDS_CERTIFIEDDOC_ALWAYS_SHOW),
                .preferenceWarning = localised(IDS_PREF_STARTUP_CERTIFIEDDOC_WARN1),
                .isShownByDefault = true};
  for (const StrIDS id : {IDS_PREF_STARTUP_CERTIFIEDDOC_WARN2, IDS_PREF_STARTUP_CERTIFIEDDOC_WARN3,
                          IDS_PREF_STARTUP_CERTIFIEDDOC_WARN4, IDS_PREF_STARTUP_CERTIFIEDDOC_WARN5,
                          IDS_PREF_STARTUP_CERTIFIEDDOC_WARN6})
    status.preferenceWarning += localised(id);
  status.preferenceWarning.replace("%sCLICK%", localised(IDS_RIGHTCLICK));
  return status;
}

// Who certified the document, and who vouches for his name.
CQSText authorOf(CVeraneSignatureFieldValue* value) {
  const CQSText issuer(value->GetSigPropText("IssuerCN", -1));
  const CQSText organisation(value->GetSigPropText("SubjectOrg", -1));
  const bool hasIssuer = !issuer.isEmpty(), hasOrganisation = !organisation.isEmpty();
  CQSText text = localised(hasIssuer && hasOrganisation ? IDS_CERTIFIEDDOC_HELP_VALID_ALT2
                           : hasIssuer                  ? IDS_CERTIFIEDDOC_HELP_VALID_ALT1
                           : hasOrganisation            ? IDS_CERTIFIEDDOC_HELP_VALID_ALT3
                                                        : IDS_CERTIFIEDDOC_HELP_VALID);
  if (hasOrganisation) text.replace("%sORG%", organisation);
  if (hasIssuer) text.replace("%sISSUER%", issuer);
  text.replace("%sNAME%", CQSText(value->GetSignerName()));
  return text;
}

void describeCertification(Status& shown, CVeraneSignatureFieldValue* value, CVeraneHandler* handler,
                           VRSigStatus status) {
  shown.smallIcon = "C_ValidityCross_Md_N.png";
  shown.largeIcon = "C_ValidityCross_XL_N.png";
  switch (status) {
    case kSigValid:
      shown.smallIcon = "C_BlueSeal_Md_N.png";
      shown.largeIcon = "C_OfficialSeal_Xl_N.png";
      shown.help = localised(IDS_CERTIFIEDDOC_HELP_VALID0) + authorOf(value);
      shown.help += localised(IDS_CERTIFIEDDOC_HELP_VALID2);
      break;
    case kSigIdentityUnknown:
      shown.smallIcon = "C_IdentityUnknown_Md_N.png";
      shown.largeIcon = "C_IdentityUnknown_Xl_N.png";
      shown.help = localised(IDS_CERTIFIEDDOC_HELP_IDUNKNOWN);
      break;
    case kSigInvalid:
      shown.help = localised(IDS_CERTIFIEDDOC_HELP_INVALID);
      break;
    case kSigNotValidated:
      shown.smallIcon = "C_VaildityQuestion_Md_N.png";
      shown.largeIcon = "C_VaildityQuestion_XL_N.png";
      shown.help =
          localised(handler ? IDS_CERTIFIEDDOC_HELP_UNKNOWN : IDS_CERTIFIEDDOC_HELP_UNKNOWN_NOHANDLER);
      break;
    default:
      shown.help = localised(IDS_UKNOWN);
      return;
  }

  shown.longTip = shown.help;
  if (status != kSigNotValidated) {
    shown.help += localised(IDS_CERTIFIEDDOC_HELP_CLICK_SIGPROP);
    shown.help += localised(IDS_CERTIFIEDDOC_HELP_CLICK_LEGAL);
  }
  if (status != kSigValid) shown.help += localised(IDS_CERTIFIEDDOC_HELP_CONTACT_AUTHOR);
  const bool hasProperties = handler && handler->CanProperties();
  shown.help += localised(hasProperties ? IDS_CERTIFIEDDOC_HELP_MOREINFO : IDS_CERTIFIEDDOC_HELP_NOHANDLER);
}

// The dialog about the status opens by itself when the status is another one than the user saw last time.
void decideDialog(CQSCab& props, CVeraneDocument* document, i32 status) {
  const auto forced = document->GetForceDocStatusState();
  if (forced != CVeraneDocument::kForceNone) {
    props.setBool("DocStatus:ForceDialog", forced == CVeraneDocument::kForceDialog);
  } else if (status > 0) {
    const CVeranePrefs* preferences = gpMain->GetPrefs();
    const bool isNew = preferences->GetLastStatusForDoc(*document) != status;
    if (isNew) props.setBool("DocStatus:ForceDialog", true);
    document->SetForceDocStatusState(isNew ? CVeraneDocument::kForceDialog : CVeraneDocument::kForceNoDialog);
    preferences->SetLastStatusForDoc(*document, status);
  }
}

Status certifiedStatus(CQSCab& props, CVeraneDocument* document) {
  Status shown = certifiedStatus();
  i32 status = -1;
  const bool isOnDisk = document && document->IsOnDisk();
  if (CVeraneSignature* certifying = isOnDisk ? document->GetDocAuthSig(true) : nullptr) {
    const VRSigStatus found = certifying->GetStatus();
    CVeraneSignatureFieldValue* value = certifying->GetSignatureValue();
    CVeraneHandler* handler = value ? value->GetHandler(false, nullptr) : nullptr;
    describeCertification(shown, value, handler, found);
    if (handler && handler->CanProperties()) props.setBool("DocStatus:HasMoreInfo", true);
    if (handler && handler->CanLegalInfo() && found != kSigNotValidated)
      props.setBool("DocStatus:HasDisclaimer", true);
    status = found;
  } else if (document && isCertified(*document)) {
    shown.smallIcon = "C_VaildityQuestion_Md_N.png";
    shown.largeIcon = "C_VaildityQuestion_XL_N.png";
    shown.help = localised(isOnDisk ? IDS_CERTIFIEDDOC_HELP_NOFIELD : IDS_CERTIFIEDDOC_HELP_NOTREADY);
    if (isOnDisk) shown.tip = shown.longTip = shown.help;
    shown.isShownByDefault = isOnDisk;
    status = kSigNotValidated;
  }
  if (document && document->HasReceivedQVNotify()) decideDialog(props, document, status);
  return shown;
}

// --- the commands ---

// Only of documents that the plug-in has met.
CVeraneDocument* documentOf(_t_QVCommand* command) {
  _t_QVDoc* const viewer = hostQuenView_CommandGetQVDoc(command);
  return viewer ? gpMain->FindDoc(viewer) : gpMain->FindDoc(hostQuenView_CommandGetPDDoc(command));
}

bool StatusDocStatusApplies(_t_QVCommand* command) {
  const Atom name = hostQuenView_CommandGetName(command);
  CVeraneDocument* document = documentOf(command);
  if (!document) return false;
  if (name == DocSignatureStatus_K) return document->HasUserSigs();
  return name == DocCertifiedStatus_K && isCertified(*document);
}

void StatusGetProps(_t_QVCommand* command, _t_QSCabinet* cabinet) {
  CQSCabRef props(cabinet);
  const auto putText = [&](const char* key, CQSText text) {
    hostQSExtra_TextPrepareForDisplay(text);
    hostQSExtra_CabPutText(cabinet, key, text.release());
  };
  const auto putIcon = [&](const char* key, const char* file) {
    hostQSExtra_CabPutPointerRaw(cabinet, key, "QVIcon", file ? miGetIconBundle6FromName(file) : nullptr,
                                 nullptr);
  };

  props.setBool("CanBatch", false);
  props.setBool("CanShowDialog", false);
  props.setBool("CanDescribeParams", false);
  props.setBool("IsDocStatus", true);
  props.setBool("DocStatus:IsStandard", true);

  const Atom name = hostQuenView_CommandGetName(command);
  Status status;
  if (name == DocSignatureStatus_K) {
    status = signedStatus();
  } else if (name == DocCertifiedStatus_K) {
    _t_QVDoc* const viewer = hostQuenView_DocFromPDDoc(hostQuenView_CommandGetPDDoc(command));
    status = certifiedStatus(props, gpMain->FindDoc(viewer));
    if (viewer) {
      putText("DocStatus:BalloonTipText", {});
      putText("DocStatus:BalloonTitleTipText", {});
    }
  }

  props.setAtom("DocStatus:Name", name);
  putIcon("DocStatus:SmallIcon", status.smallIcon);
  putIcon("DocStatus:LargeIcon", status.largeIcon);
  putText("DocStatus:TipText", std::move(status.tip));
  putText("DocStatus:HelpText", std::move(status.help));
  putText("DocStatus:PrefText", std::move(status.preference));
  putText("DocStatus:LongTipText", std::move(status.longTip));
  props.setBool("DocStatus:DefaultsToChecked", status.isShownByDefault);
  props.setBool("DocStatusApplies", StatusDocStatusApplies(command));
  if (status.preferenceWarning) putText("DocStatus:PrefWarning", std::move(status.preferenceWarning));
}

void StatusRegisterCommands(Atom name) {
  const bool isOurs = name == DocSignatureStatus_K || name == DocCertifiedStatus_K;
  if (isOurs && !hostQuenView_CommandFindByName(name))
    hostQuenView_CommandRegister(hostQuenView_CommandNew(name));
}

CQSCabRef paramsOf(_t_QVCommand* command) { return hostQuenView_CommandGetCab(command, "Params", 1); }

i32 StatusSetParams(_t_QVCommand* command, _t_QSCabinet* params) {
  hostQuenView_CommandPutCab(command, "Params", CQSCab(params).release());
  hostQuenView_CommandPutCab(command, "ParamsDesc", nullptr);
  return 0;
}

void StatusGetParams(_t_QVCommand* command, _t_QSCabinet* out) {
  hostQSExtra_CabMakeEmpty(out);
  hostQSExtra_CabCopy(out, paramsOf(command));
}

void showDialog(_t_QVCommand* command) {
  enum { kLegalNotice = 1, kProperties = 2 };
  _t_QVDoc* const viewer = hostQuenView_CommandGetQVDoc(command);
  CVeraneDocument* document = viewer ? gpMain->GetDoc(viewer) : nullptr;
  CVeraneSignature* certifying = document ? document->GetDocAuthSig(true) : nullptr;
  if (!certifying || hostQuenView_CommandGetName(command) != DocCertifiedStatus_K) return;
  const CVeraneErrorHandler::Nested log(gpMain->GetErrorHandler());
  const i32 dialog = paramsOf(command).getInt32("DialogType", 0);
  if (dialog == kProperties) certifying->Properties(nullptr);
  if (dialog == kLegalNotice) certifying->LegalInfo(nullptr);
}

// The user pressed a button beside the explanation.
i32 StatusWork(_t_QVCommand* command) {
  showDialog(command);
  return 2;
}

const CommandHandlerRec StatusHandler = [] {
  CommandHandlerRec record;
  record.Init = [](Atom) -> i32 { return 1; };
  record.RegisterCommands = StatusRegisterCommands;
  record.SetParams = StatusSetParams;
  record.GetParams = StatusGetParams;
  record.GetProps = StatusGetProps;
  record.ShowDialog = [](_t_QVCommand*) -> i32 { return 0; };
  record.Work = fromOutside<StatusWork>;
  record.Cancel = [](_t_QVCommand*) -> i32 { return 3; };
  record.Reset = [](_t_QVCommand*) -> i32 { return 0; };
  return record;
}();

}  // namespace

void VeraneQVStatusCommandsInit() {
  hostQuenView_RegisterCommandHandler(DocSignatureStatus_K, &StatusHandler);
  hostQuenView_RegisterCommandHandler(DocCertifiedStatus_K, &StatusHandler);
}
