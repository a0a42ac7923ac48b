// What the viewer says about a certified document as a whole.
#include "plugin/appearance/icon_bundles.h"
#include "plugin/foundation/base/atoms.h"
#include "tests/plugin/model/viewer/certified.h"

namespace {

// Asks the host for the properties of the document status commands and checks the icon, texts and
// flags that the plug-in puts into them. The answers depend on the certified fixture: the signer's
// name comes from the file, the issuer and the validity from its handler. viewer must be set by
// one of the open calls before props() is used, as every request is made for that window.
class DocStatus : public certified::Document {
 protected:
  // own() takes over the cabinet that the host returns, so it is released with the result.
  CQSCab props(Atom command) { return CQSCab::own(hostTest_CommandProps(command, viewer)); }
  static void* icon(const CQSCab& props) {
    return hostQSExtra_CabGetPointerRaw(props, "DocStatus:SmallIcon", "QVIcon");
  }
  static std::string text(const CQSCab& props, const char* key) {
    return CQSText(props.getText(key)).getString(nullptr, CQSText::kUserInterface);
  }
  static CQSText textOf(StrIDS id) {
    CQSText text;
    text.set(id);
    return text;
  }
};

}  // namespace

TEST_F(DocStatus, TellsWhoCertifiedAndThatItHolds) {
  ASSERT_TRUE(open());
  const CQSCab shown = props(DocCertifiedStatus_K);
  EXPECT_TRUE(shown.getBool("DocStatusApplies", false));
  EXPECT_EQ(icon(shown), miGetIconBundle6FromName("C_BlueSeal_Md_N.png"));
  // The name stands in the signature dictionary and the issuer comes from the handler's
  // GetSigProp. A placeholder still in the text would mean that one of them was not filled in.
  const std::string help = text(shown, "DocStatus:HelpText");
  for (const char* part : {"A. Author", "Test CA"}) EXPECT_NE(help.find(part), help.npos) << help;
  EXPECT_EQ(help.find("%s"), help.npos) << help;
  for (const char* key : {"DocStatus:HasMoreInfo", "DocStatus:HasDisclaimer", "DocStatus:DefaultsToChecked"})
    EXPECT_TRUE(shown.getBool(key, false)) << key;
  EXPECT_FALSE(props(DocSignatureStatus_K).getBool("DocStatusApplies", true)) << "nobody else signed";

  // Each dialog type answers 2, but only two of the three reach the handler, which appends to
  // certified::shown in the order of the calls.
  for (const i32 dialogType : {2, 1, 3})
    EXPECT_EQ(hostTest_RunCommand(DocCertifiedStatus_K, viewer, dialogType), 2);
  EXPECT_EQ(certified::shown, "properties legal notice ");
}

TEST_F(DocStatus, OpensItsDialogOnlyForNews) {
  const struct {
    VRSigStatus verdict;
    bool isNews;
  } openings[] = {{kSigValid, true}, {kSigValid, false}, {kSigInvalid, true}, {kSigInvalid, false}};
  // The order matters: a verdict is news the first time and no longer when the document is opened
  // again with the same one. A different verdict is news once more.
  for (const auto& [verdict, isNews] : openings) {
    certified::verdict = verdict;
    open();
    // Asked twice, because reading the properties must not use up the news.
    for (int reading = 0; reading < 2; ++reading)
      EXPECT_EQ(props(DocCertifiedStatus_K).getBool("DocStatus:ForceDialog", false), isNews);
    hostQuenView_DocClose(viewer, 1);
  }
}

TEST_F(DocStatus, IsOpenWhileTheDocumentIsArriving) {
  ASSERT_TRUE(openIncomplete());
  const CQSCab shown = props(DocCertifiedStatus_K);
  EXPECT_EQ(icon(shown), miGetIconBundle6FromName("C_VaildityQuestion_Md_N.png"));
  EXPECT_EQ(CQSText(shown.getText("DocStatus:HelpText")), textOf(IDS_CERTIFIEDDOC_HELP_NOTREADY));
  EXPECT_FALSE(shown.getBool("DocStatus:DefaultsToChecked", true));
}

TEST_F(DocStatus, SaysSoWhenNoFieldHoldsTheCertification) {
  CVeraneDocument* document = open();
  ASSERT_TRUE(document);
  CVeraneSignature* const signature = document->GetDocAuthSig(true);
  // The catalog still names the certifying signature, but no field has it as its value any more.
  // The cached data is dropped before the change is announced, so that whoever reacts reads the
  // field afresh.
  CCosDict(signature->GetField()).remove(V_K);
  signature->ResetCachedData();
  document->SigDidChange(signature);
  const CQSCab shown = props(DocCertifiedStatus_K);
  EXPECT_TRUE(shown.getBool("DocStatusApplies", false));
  EXPECT_EQ(icon(shown), miGetIconBundle6FromName("C_VaildityQuestion_Md_N.png"));
  for (const char* key : {"DocStatus:TipText", "DocStatus:HelpText"})
    EXPECT_EQ(CQSText(shown.getText(key)), textOf(IDS_CERTIFIEDDOC_HELP_NOFIELD));
}
