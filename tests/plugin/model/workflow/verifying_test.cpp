// Verifying: by whom, what it changes, and what is known afterwards.
#include "host/api/view.h"
#include "plugin/appearance/icon_bundles.h"
#include "plugin/model/workflow/signing_workflow.h"
#include "plugin/model/workflow/verify_workflow.h"
#include "tests/plugin/model/workflow/fixture.h"

namespace {

class Verifying : public Workflows {
 protected:
  void SetUp() override {
    path = write("page.pdf");
    CVeraneDocument* made = open(path);
    CVeraneSigningWorkflow workflow(made);
    ASSERT_TRUE(signPage(made, workflow)) << errors();
    document = open(path);
    signature = document->GetHighSig();
    ASSERT_TRUE(signature);
    told.clear();
  }
  bool verify(Atom id = kNoAtom) {
    gpMain->GetErrorHandler()->ClearLog();
    return CVeraneBasicVerifyWorkflow(document, signature, false, nullptr, nullptr, id).BeginVerify();
  }

  std::string path;
  CVeraneDocument* document = nullptr;
  CVeraneSignature* signature = nullptr;
};

}  // namespace

TEST_F(Verifying, LeavesACleanDocumentClean) {
  const std::string before = bytesOf(path);
  EXPECT_TRUE(verify());
  EXPECT_EQ(told, "5 6 ");
  EXPECT_EQ(signature->GetStatus(), kSigValid);
  EXPECT_FALSE(hostPDModel_DocGetFlags(*document) & kDocNeedsSave);
  hostPDModel_DocSave(*document, 0, nullptr, nullptr, nullptr, nullptr);
  EXPECT_EQ(bytesOf(path), before);

  CVeraneSignatureFieldValue* value = signature->GetSignatureValue();
  EXPECT_EQ(utf8(value->GetSignerName()), "Test Signer");
  EXPECT_EQ(utf8(value->GetStatusText(CVeraneSignatureValue::kOneLine)), text(IDS_STATUS_VALID));
  hostPDModel_DocSetFlags(*document, kDocNeedsSave);
  document->MarkAllSigsAsUknown();
  EXPECT_EQ(signature->GetStatus(), kSigNotValidated);
  EXPECT_TRUE(verify());
  EXPECT_EQ(utf8(value->GetStatusText(CVeraneSignatureValue::kOneLine)), text(IDS_STATUS_VALIDMODS));
  EXPECT_TRUE(hostPDModel_DocGetFlags(*document) & kDocNeedsSave);
}

TEST_F(Verifying, IsForgottenWithAChangeAlsoWhenTheHandlerHasLeft) {
  EXPECT_TRUE(verify());
  const _t_VeraneHandlerRec gone = TestHandler::record("Test.Digest");
  hostVerane_UnregisterFilter(&gone);
  EXPECT_EQ(signature->GetStatus(), kSigValid);
  hostPDModel_PageRelease(hostPDModel_DocCreatePage(*document, -2, {0, 400 << 16, 400 << 16, 0}));
  EXPECT_EQ(signature->GetStatus(), kSigNotValidated);
}

TEST_F(Verifying, NeedsAHandlerThatMay) {
  CVeranePrefs* prefs = gpMain->GetPrefs();
  const auto expectRefusal = [&](StrIDS reason, Atom id = kNoAtom) {
    signature->MarkAsSigUnknown();
    told.clear();
    EXPECT_FALSE(verify(id));
    EXPECT_TRUE(isLogged(reason)) << errors();
    EXPECT_EQ(told, "7 ");
    EXPECT_EQ(signature->GetStatus(), kSigNotValidated);
  };
  expectRefusal(IDS_VERANEERR_NOHANDVALIDATE, hostCore_AtomFromString("Test.Missing"));

  const _t_VeraneHandlerRec other = TestHandler::record("Test.Other");
  hostVerane_RegisterFilter(0, &other);
  prefs->setAtom("Handlers:Verify", other.filterKey);
  hostTest_AdminPrefs(1);
  CPrefsCab("FeatureLockdown").setBool("Security:Handlers:Verify", false);
  hostTest_AdminPrefs(0);
  expectRefusal(IDS_VERANEERR_VRFY_HDLR_PREF_USER_MISMATCH);
  EXPECT_TRUE(verify(other.filterKey));
}

TEST_F(Verifying, ShowsWhatTheHandlerSays) {
  CVeraneSignatureFieldValue* value = signature->GetSignatureValue();
  const auto small = [](const char* name) { return miGetIconBundle6FromName(name); };
  EXPECT_EQ(signature->GetSmallStatusIcon(), small("C_ValidityCheck_Md_N.png"));
  EXPECT_TRUE(signature->GetLargeStatusIcon());
  EXPECT_TRUE(value->GetSigPropTrustedDate(true));

  CQSCab properties;
  handler->properties = properties;
  properties.setInt32("KLVO:sigIconState", 11);
  properties.setInt32("KLVO:sigDisplayOnPageIcon", 1);
  properties.setBool("Trusted_M", false);
  properties.setString("M", nullptr);
  CQSText words;
  words.set("All is well");
  properties.setText("SigValTextTop", words);
  words.set("Certificate Holder");
  properties.setText("Name", words);
  EXPECT_TRUE(verify());
  EXPECT_EQ(signature->GetSmallStatusIcon(), small("C_BlueSeal_Md_N.png"));
  EXPECT_FALSE(signature->GetLargeStatusIcon()) << "a valid one shows none on the page";
  EXPECT_FALSE(value->GetSigPropTrustedDate(true));
  EXPECT_EQ(utf8(value->GetStatusText(CVeraneSignatureValue::kOneLine)), "All is well");
  EXPECT_EQ(utf8(value->GetSignerName()), "Certificate Holder");
  EXPECT_TRUE(value->GetTimeObject());

  properties.setInt32("KLVO:sigIconState", 99);
  EXPECT_EQ(signature->GetSmallStatusIcon(), small("C_ValidityCheck_Md_N.png"));
}

TEST_F(Verifying, BringsTheWidgetIntoView) {
  const CSmartPDPage added(hostPDModel_DocCreatePage(*document, -1, {0, 792 << 16, 612 << 16, 0}));
  _t_QVPageView* const view = hostQuenView_DocGetPageView(*document);
  hostQuenView_PageViewGoTo(view, 0);
  for (const QSFixed zoom : {1 << 16, 12 << 16}) {
    hostQuenView_PageViewZoomTo(view, 0, zoom);
    signature->FocusPageView();
    EXPECT_EQ(hostQuenView_PageViewGetPageNum(view), 1);
    QVRect widget, seen;
    hostQuenView_PageViewGetAnnotRect(view, signature->GetAnnot(), &widget);
    hostQuenView_PageViewGetAperture(view, &seen);
    EXPECT_TRUE(seen.left <= widget.left && widget.right <= seen.right && seen.top <= widget.top &&
                widget.bottom <= seen.bottom)
        << zoom;
  }
}
