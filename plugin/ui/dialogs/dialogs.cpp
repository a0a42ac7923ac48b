#include "plugin/ui/dialogs/dialogs.h"

#include "plugin/ui/dialogs/author_warnings.h"
#include "plugin/ui/dialogs/certification_level.h"
#include "plugin/ui/dialogs/download.h"
#include "plugin/ui/dialogs/handler_choice.h"
#include "plugin/ui/dialogs/reader_warnings.h"
#include "plugin/ui/dialogs/signing_questions.h"

namespace {

class CVeraneSigningDialogs : public SigningDialogs {
  bool GetMDPSetting(CVeraneDocument* document, VRMDPType* level, bool chooseLevel, i8* lockField,
                     bool lockChoiceOpen) override {
    return VeraneGetMDPSetting(document, level, chooseLevel, lockField, lockChoiceOpen);
  }

  bool ShowBrisvaleWarningsToAuthor(const miVector<CQSText>& warnings, bool allowed,
                                    const _t_QSTextRec* notice, CVeraneSignature* signature,
                                    CQSText* attestation) override {
    return VeraneShowBrisvaleWarningsToAuthor(warnings, allowed, notice, signature, attestation);
  }

  bool ChooseSignHandler(CVeraneHandlerList& handlers) override {
    return CVeraneHandlerDialog(handlers).Run() == kKDMOK;
  }

  VerifyHandlerChoice ChooseVerifyHandler(CVeraneHandlerList& handlers, _t_QVDoc* document,
                                          Atom filter) override {
    const i32 button = CVeraneChooseAltHandlerDialog(handlers, document, filter).Run();
    return button == kKDMOK ? kUseFront : button == kKDMOther ? kGetMissing : kNone;
  }

  FirstSignature ChooseFirstSignature(bool mayCertify, CVeraneHandler* handler) override {
    const i32 button = CVeraneAlertDocNotCertified(mayCertify, handler);
    return button == kKDMOK ? kSign : button == kKDMOther ? kCertify : kCancel;
  }

  bool ExplainCertifying() override { return DisplaySaveAsCertifiedDlg(); }
  bool ChooseCertificationLook(bool* visible) override { return DisplayCertifyDocModeDlg(visible); }
  SigningPlace ChooseSigningPlace(bool hasUnsignedFields) override {
    return DisplaySignDocumentDlg(hasUnsignedFields);
  }

  void ShowBrisvaleWarningsToUser(const miVector<CQSText>& warnings, const _t_QSTextRec* comment,
                                  CVeraneDocument* document) override {
    VeraneShowBrisvaleWarningsToUser(warnings, comment, document);
  }

  void ShowComparedWarningsToUser(const miVector<CQSText>& current, const miVector<CQSText>& recorded,
                                  const _t_QSTextRec* comment, CVeraneDocument* document) override {
    ::ShowComparedWarningsToUser(current, recorded, comment, document);
  }

  void DownloadDocument(CVeraneDocument* document, StrIDS question) override {
    VeraneDownloadDocAtIdleProc(document, question);
  }
};

}  // namespace

std::shared_ptr<SigningDialogs> makeSigningDialogs() { return std::make_shared<CVeraneSigningDialogs>(); }
