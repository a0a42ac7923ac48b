/*
 * Asks the questions that come before signing or certifying, each in a small modal dialog that
 * lives for one run. The functions at the end build a dialog and run it; its InitSelf fills the
 * texts and hides the choices that don't apply, Notify reacts to clicks, and Save copies the items
 * into a result when OK is accepted. Two answer through the item that ended the run or a
 * comparison with it, one also writes through the caller's pointer, and the signing question
 * answers with a stored choice.
 */
#include "plugin/ui/dialogs/signing_questions.h"

#include "host/api/optional.h"
#include "plugin/core/handler.h"
#include "plugin/core/verane.h"
#include "plugin/ui/dialogs/explaining_dialog.h"

namespace {

// Has three ways out: the base's Notify ends the run for OK and Cancel, and this class adds
// kKDMOther, for certifying instead.
class CVeraneDocNotCertifiedAlertDialog : public ExplainingDialog {
 public:
  explicit CVeraneDocNotCertifiedAlertDialog(bool canCertify) : m_canCertify(canCertify) {}

 private:
  void InitSelf() override {
    if (m_canCertify) {
      explain("exp1"_item, IDS_VERANE_DOCNOTCERT_CAN_CERT_EXP1);
      explain("exp2"_item, IDS_VERANE_DOCNOTCERT_CAN_CERT_EXP2);
      explain("exp3"_item, IDS_VERANE_DOCNOTCERT_CAN_CERT_EXP3);
    } else {
      explain("exp1"_item, IDS_VERANE_DOCNOTCERT_CANNOT_CERT_EXP);
      // Without the hidden kKDMOther button the user is left with signing or giving up, so the
      // caller doesn't get an offer that it can't fulfil.
      for (i32 item : {"exp2"_item, "exp3"_item, i32{kKDMOther}}) hideItem(item);
    }
    showIcon(kAlertIcon);
  }

  void Notify(IKDMNotifier notifier) override {
    ExplainingDialog::Notify(notifier);
    // The base has seen the notifier first. EndModal takes effect only after this has returned, so
    // the order does no harm.
    if (notifyingItem(notifier) == kKDMOther) EndModal(kKDMOther);
  }

  const bool m_canCertify;
};

class CVeraneSaveAsCertifiedDialog : public ExplainingDialog {
 public:
  // Also the key under which the host remembers that it isn't wanted.
  static constexpr const char* kName = "VeraneSaveAsCertified";

 private:
  static constexpr i32 kGetCertificate = "cert"_item;

  void InitSelf() override {
    // Either condition alone removes the button: no gHNHFT, or the preference set to false. A
    // preference that is missing counts as true.
    if (!gHNHFT || !CQVAppPrefs::GetBool("FeatureLockdown", "KelvoOnline", true)) {
      kdmItem_Enable(GetItem(kGetCertificate), false);
      hideItem(kGetCertificate);
    }
    explain("exp1"_item, IDS_VERANE_SAVEASCERTIFIED_EXPLANATION1);
    explain("exp2"_item, IDS_VERANE_SAVEASCERTIFIED_EXPLANATION2);
    showIcon(kInformationIcon);
    SetContextHelpID("Dlg_SaveAsCertifiedDocument");
  }

  // Whoever goes for a certificate can't certify now.
  void Notify(IKDMNotifier notifier) override {
    ExplainingDialog::Notify(notifier);
    if (notifyingItem(notifier) != kGetCertificate) return;
    const CQSText address = localised(IDS_URL_MARKETING_QRT);
    // With an empty address or without gHNHFT no page opens, but the run still ends as cancelled,
    // and DisplaySaveAsCertifiedDlg then answers false.
    if (gHNHFT && !address.isEmpty())
      hostHopnet_OpenAddress(0, address.getString(nullptr, CQSText::kUserInterface), 0);
    EndModal(kKDMCancel);
  }

  void Save() override {
    // Runs for OK but not for Cancel, so a user who ticks the box and then gives up will be asked
    // again. The 1 is what DisplaySaveAsCertifiedDlg looks for.
    if (IsChecked("pref"_item)) CAlert::SetSavedReturnValue(kName, 1);
  }
};

class CVeraneCertifyDocModeDialog : public ExplainingDialog {
 public:
  // Keeps a reference to the caller's variable, which must outlive the run. It is written in Save
  // alone, so giving up leaves it as it was.
  explicit CVeraneCertifyDocModeDialog(bool& visible) : m_visible(visible) {}

 private:
  void InitSelf() override {
    // The box starts ticked whatever the caller's variable holds; its old value isn't read.
    SetChecked("visb"_item, true);
    explain("exp1"_item, IDS_VERANE_CERTIFYDOCMODE_EXPLANATION);
    showIcon(kQuestionIcon);
  }
  void Save() override { m_visible = IsChecked("visb"_item); }

  bool& m_visible;
};

class CVeraneSignDocumentDialog : public ExplainingDialog {
 public:
  explicit CVeraneSignDocumentDialog(bool hasUnsignedFields) : m_hasUnsignedFields(hasUnsignedFields) {}
  SigningDialogs::SigningPlace choice() const { return m_choice; }

 private:
  static constexpr i32 kExisting = "spre"_item, kNew = "snew"_item, kInvisible = "invs"_item;

  void InitSelf() override {
    explain("hdr1"_item, m_hasUnsignedFields ? IDS_VERANE_SIGNDOCUMENTDLG_HEADER
                                             : IDS_VERANE_SIGNDOCUMENTDLG_HEADER_NOBLANKSIG);
    // Preselects an item that stays visible: kExisting with unsigned fields, otherwise kNew, as
    // kExisting is then hidden.
    checkOnly(m_hasUnsignedFields ? kExisting : kNew);
    if (!m_hasUnsignedFields) hideItem(kExisting);
    if (!gpMain->GetPrefs()->getBool("Verane:AllowInvisibleSig", true)) hideItem(kInvisible);
    showIcon(kQuestionIcon);
    SetContextHelpID("Dlg_SignDocumentOptions");
  }

  void Notify(IKDMNotifier notifier) override {
    ExplainingDialog::Notify(notifier);
    const i32 item = notifyingItem(notifier);
    // An item that reports being cleared is passed over; otherwise checkOnly would tick it again.
    if ((item == kExisting || item == kNew || item == kInvisible) && IsChecked(item)) checkOnly(item);
  }

  // Makes the three items exclude each other: for kNew, it clears kExisting and kInvisible and
  // ticks kNew.
  void checkOnly(i32 chosen) const {
    for (i32 item : {kExisting, kNew, kInvisible}) SetChecked(item, item == chosen);
  }

  void Save() override {
    if (IsChecked(kInvisible)) m_choice = SigningDialogs::kInvisible;
    if (IsChecked(kNew)) m_choice = SigningDialogs::kNewField;
    if (IsChecked(kExisting)) m_choice = SigningDialogs::kExistingField;
  }

  const bool m_hasUnsignedFields;
  // Stays kNowhere unless Save runs, which is how a caller learns that the user gave up or that
  // the dialog couldn't run.
  SigningDialogs::SigningPlace m_choice = SigningDialogs::kNowhere;
};

}  // namespace

i32 CVeraneAlertDocNotCertified(bool canCertify, const CVeraneHandler* handler) {
  // The handler can only withdraw the offer: false from the caller stays false, and a null handler
  // leaves the caller's value alone. The property is read only if the handler says that it can be.
  if (canCertify && handler)
    canCertify = handler->CanGetBoolProperty() && handler->GetBoolProperty(kHandlerCanCertify);
  return CVeraneDocNotCertifiedAlertDialog(canCertify).RunModal("VeraneDocNotCertifiedAlert", 140);
}

bool DisplaySaveAsCertifiedDlg() {
  using Dialog = CVeraneSaveAsCertifiedDialog;
  // A remembered 1 counts as consent, and no dialog is even built.
  return CAlert::GetSavedReturnValue(Dialog::kName) == 1 || Dialog().RunModal(Dialog::kName, 136) == kKDMOK;
}

// `visible` must not be null, since it is dereferenced before the dialog opens.
bool DisplayCertifyDocModeDlg(bool* visible) {
  return CVeraneCertifyDocModeDialog(*visible).RunModal("VeraneCertifyDocMode", 135) == kKDMOK;
}

SigningDialogs::SigningPlace DisplaySignDocumentDlg(bool hasUnsignedFields) {
  CVeraneSignDocumentDialog dialog(hasUnsignedFields);
  // The two cases use different layouts. The item that ended the run isn't needed, as choice()
  // tells a cancelled run by kNowhere.
  if (hasUnsignedFields)
    dialog.RunModal("VeraneSignDocument", 139);
  else
    dialog.RunModal("VeraneSignDocNoBlankField", 141);
  return dialog.choice();
}
