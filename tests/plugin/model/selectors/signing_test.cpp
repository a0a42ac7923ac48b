#include <fstream>
#include <functional>
#include <qpdf/QPDFCryptoProvider.hh>
#include <set>

#include "host/api/userinterface.h"
#include "host/test/dialog_driver.h"
#include "host/test/script_driver.h"
#include "plugin/model/signature/signature.h"
#include "tests/plugin/model/selectors/fixture.h"

namespace {

class SigningSelectors : public SelectorsTest {
 protected:
  // Two fields beside each other.
  SigningSelectors() : path(write("10 0 R 11 0 R", {emptyField("Left", 50), emptyField("Right", 300)})) {
    open(path);
    key = hostCore_AtomFromString("Test.Digest");
  }

  void append(const char* title) const {
    CPDDoc(document).setInfo("Title", title, 5);
    CPDDoc(document).save(0);
  }
  i32 errorOfSigning(CosObj field) const {
    try {
      hostVerane_SignDoc(document, field, key);
      return 0;
    } catch (const HostError& error) {
      return error.code;
    }
  }

  void click(const char* name) const {
    _t_QVPageView* const view = hostQuenView_DocGetPageView(window);
    QVRect place;
    hostQuenView_PageViewGetAnnotRect(view, field(name), &place);
    hostTest_Click(view, (place.left + place.right) / 2, (place.top + place.bottom) / 2);
  }

  std::string path;
  TestHandler handler;
  Atom key;
};

std::vector<std::string> alertsShown() {
  std::vector<std::string> alerts;
  for (const std::string& line : hostTest_Log())
    if (line.starts_with("alert ")) alerts.push_back(line);
  return alerts;
}

std::string md5(const std::string& bytes) {
  const auto md5 = QPDFCryptoProvider::getImpl();
  md5->MD5_init();
  md5->MD5_update(reinterpret_cast<const u8*>(bytes.data()), bytes.size());
  md5->MD5_finalize();
  QPDFCryptoImpl::MD5_Digest digest;
  md5->MD5_digest(digest);
  return {reinterpret_cast<const char*>(digest), sizeof digest};
}

}  // namespace

TEST_F(SigningSelectors, FillsThePlaceholdersOfARevisionThatItAppends) {
  EXPECT_EQ(errorOfSigning(field("Left")), 0) << "the first one writes the file anew";
  const std::string before = bytesOf(path);
  EXPECT_EQ(errorOfSigning(field("Right")), 0);
  const std::string after = bytesOf(path);
  ASSERT_GT(after.size(), before.size());
  EXPECT_TRUE(after.starts_with(before));
  close();

  open(path);
  const CCosDict signature = CCosDict(field("Right")).get(V_K);
  const CCosArray range = signature.get(ByteRange_K);
  ASSERT_EQ(range.size(), 4);
  const auto number = [&](i32 i) { return static_cast<size_t>(CCosInteger(range.get(i)).value()); };
  EXPECT_EQ(number(0), 0u);
  EXPECT_EQ(number(2) + number(3), after.size());
  const std::string digest = md5(after.substr(0, number(1)) + after.substr(number(2)));
  EXPECT_EQ(CCosString(signature.get(Contents_K)).value(), digest);
  char digits[2 * 16 + 3];
  hostVerane_ByteToHex(reinterpret_cast<const u8*>(digest.data()), digits, 16);
  EXPECT_EQ(after.substr(number(1), number(2) - number(1)), digits);
  u8 ours[16];
  EXPECT_EQ(hostVerane_MD5ByteRange(hostPDModel_DocGetFile(document), range, ours),
            static_cast<i64>(number(1) + number(3)));
  EXPECT_EQ(std::string(std::begin(ours), std::end(ours)), digest);

  for (const char* name : {"Left", "Right"}) {
    EXPECT_EQ(hostVerane_IsSigSigned(document, field(name)), 1);
    EXPECT_EQ(hostVerane_VerifySig(document, field(name), 0), kSigValid);
  }
  EXPECT_EQ(hostVerane_GetDocMDPSetting(document), kMDPNotCertified);
  EXPECT_EQ(hostVerane_VerifySig(document, signature, 0), kSigNotValidated) << "no field";
  close();
}

TEST_F(SigningSelectors, IsRefusedWhereItMayNotBe) {
  const std::string before = bytesOf(path);
  hostVerane_SignDoc(document, field("Left"), hostCore_AtomFromString("Unknown"));
  hostTest_RefusePermission(document, 8, 12);
  EXPECT_EQ(errorOfSigning(field("Left")), kErrSigningNotPermitted);
  EXPECT_EQ(errorOfSigning({}), kErrSigningNotPermitted);
  EXPECT_EQ(bytesOf(path), before);
  close();

  open(path);
  EXPECT_EQ(errorOfSigning(field("Left")), 0);
  const std::string signedOnce = bytesOf(path);
  EXPECT_EQ(errorOfSigning(field("Left")), kErrSigningNotPermitted) << "signed already";
  EXPECT_EQ(bytesOf(path), signedOnce);
  close();
}

// A handler that gives up while the file is being saved.
TEST_F(SigningSelectors, LeavesTheFileAloneWhenTheHandlerGivesUp) {
  const std::string before = bytesOf(path);
  handler.reach = TestHandler::kNewData;
  EXPECT_EQ(errorOfSigning(field("Left")), 0) << "the user is told, not the caller";
  const std::vector<std::string> alerts = alertsShown();
  ASSERT_EQ(alerts.size(), 1u);
  EXPECT_NE(alerts[0].find("because signing was stopped."), std::string::npos) << alerts[0];
  EXPECT_EQ(hostVerane_IsSigSigned(document, field("Left")), 0);
  EXPECT_EQ(hostVerane_VerifySig(document, field("Left"), 0), kSigBlank);
  EXPECT_EQ(bytesOf(path), before);

  append("Draft");
  EXPECT_NE(bytesOf(path), before);
  handler.reach = TestHandler::kEverything;
  EXPECT_EQ(errorOfSigning(field("Left")), 0);
  EXPECT_EQ(hostVerane_VerifySig(document, field("Left"), 0), kSigValid);
  close();
}

TEST_F(SigningSelectors, OutliveObserversThatDeleteTheField) {
  static constexpr auto deleteField = [](_t_PDDoc* from) {
    hostTest_RunScript("Console", "Exec", from, "this.removeField('Left')", nullptr);
  };
  // Deleting clears the field, and tells of that too.
  const auto deleteOnce = [](VRNotification* told, void* isDone) {
    if (!std::exchange(*static_cast<bool*>(isDone), true)) deleteField(told->doc);
  };
  const struct {
    const char* what;
    std::function<void()> run;
    std::vector<VRNotificationType> told;
  } operations[] = {
      {"signing", [&] { errorOfSigning(field("Left")); }, {kSigWillSign, kSigDidSign, kSigWillVerify}},
      {"failing to sign", [&] { errorOfSigning(field("Left")); }, {kSigWillSign, kSigSignFailed}},
      {"verifying",
       [&] { hostVerane_VerifySig(document, field("Left"), 0); },
       {kSigWillVerify, kSigDidVerify}},
      {"clearing", [&] { hostVerane_ClearSig(document, field("Left")); }, {kSigWillClear, kSigDidClear}},
      {"deleting", [&] { deleteField(document); }, {kSigWillClear, kSigDidClear}},
  };
  const std::string unsignedFile = bytesOf(path);
  ASSERT_EQ(errorOfSigning(field("Left")), 0);
  const std::string signedFile = bytesOf(path);
  close();
  CNotificationServer* const observers = gpMain->GetNotificationServer();
  for (const auto& operation : operations) {
    const bool signs = operation.told.back() <= kSigWillVerify && operation.told.front() == kSigWillSign;
    handler.reach = operation.told.back() == kSigSignFailed ? TestHandler::kCommit : TestHandler::kEverything;
    for (const VRNotificationType type : operation.told) {
      SCOPED_TRACE(operation.what + std::string(", told ") + std::to_string(type));
      std::ofstream(path, std::ios::binary) << (signs ? unsignedFile : signedFile);
      open(path);
      bool isDone = false;
      const i32 observer = observers->RegisterObserver(type, deleteOnce, nullptr, &isDone);
      operation.run();
      EXPECT_TRUE(isDone);
      observers->UnregisterObserver(type, observer);
      EXPECT_EQ(signatures(), std::vector<std::string>{"Right"});
      close();
    }
  }
}

TEST_F(SigningSelectors, NamesTheSignerAsValidatingFoundHim) {
  ASSERT_EQ(errorOfSigning(field("Left")), 0);
  const CVeraneSignature* const signature = gpMain->GetDoc(document)->FindSigField(field("Left"));
  EXPECT_NE(utf8(signature->GetStringRep()).find("Test Signer"), std::string::npos) << "what /Name claims";
  CQSCab properties;
  CQSText name;
  name.set("Mallory");
  properties.putText("Name", std::move(name));
  handler.properties = properties;
  hostVerane_VerifySig(document, field("Left"), 0);
  EXPECT_NE(utf8(signature->GetStringRep()).find("Mallory"), std::string::npos);
  close();
}

TEST_F(SigningSelectors, ShowsAStatusIconOnEachWidget) {
  close();
  const auto widget = [](const char* left, const char* right) {
    return std::string("<</Type/Annot/Subtype/Widget/F 4/P 3 0 R/Parent 12 0 R/Rect[") + left + " 700 " +
           right + " 750]>>";
  };
  open(write("12 0 R",
             {widget("50", "150"), widget("300", "400"), "<</FT/Sig/T(Both)/Kids[10 0 R 11 0 R]>>"}));
  ASSERT_EQ(errorOfSigning(field("Both")), 0);
  static std::vector<i32> places;
  hostTest_Replace(hostQuenViewUserInterface_PageViewDrawIcon,
                   [](_t_QVPageView*, _t_QVIconBundleRec6*, i32 left, i32, i32) { places.push_back(left); });
  hostTest_DrawPage(hostQuenView_DocGetPageView(window));
  EXPECT_EQ(places, (std::vector<i32>{50, 300}));
  close();
}

TEST_F(SigningSelectors, WithoutAFieldIsInvisible) {
  EXPECT_EQ(errorOfSigning({}), 0);
  EXPECT_EQ(signatures(), (std::vector<std::string>{"Left", "Right", "Signature3"}));
  EXPECT_EQ(hostVerane_VerifySig(document, field("Signature3"), 0), kSigValid);
  _t_QSFixedRect rect;
  hostPDModel_AnnotGetRect(field("Signature3"), &rect);
  EXPECT_EQ(rect.left, rect.right);
  close();
}

TEST_F(SigningSelectors, KeepsTheSignedRevisionForEverybody) {
  ASSERT_EQ(errorOfSigning(field("Left")), 0);
  const std::string signedBytes = bytesOf(path);
  EXPECT_EQ(hostVeranePriv_GetNumDocRevs(document), 1);
  EXPECT_EQ(hostVerane_DocModifiedAfterSig(document, field("Left")), 0);
  append("Later");
  EXPECT_EQ(hostVeranePriv_GetNumDocRevs(document), 2);
  EXPECT_EQ(hostVeranePriv_GetSigRev(document, field("Left")), 1);
  EXPECT_EQ(hostVerane_DocModifiedAfterSig(document, field("Left")), 1);

  _t_VRSigRollbackParamsRec rollback;
  rollback.doc = document;
  rollback.field = field("Left");
  hostVeranePriv_RollbackToSigEx(&rollback);
  EXPECT_EQ(rollback.outDoc, nullptr);
  ASSERT_NE(rollback.outFile, nullptr);
  std::string copy(static_cast<size_t>(hostVerane_FileGetEOF(rollback.outFile)), '\0');
  hostVerane_FileSetPos(rollback.outFile, 0);
  hostVerane_FileRead(rollback.outFile, copy.data(), static_cast<i32>(copy.size()));
  EXPECT_EQ(copy, signedBytes);
  hostQuenSupport_FileClose(rollback.outFile);

  rollback.open = 1;
  hostVeranePriv_RollbackToSigEx(&rollback);
  EXPECT_EQ(rollback.outFile, nullptr);
  ASSERT_NE(rollback.outDoc, nullptr);
  EXPECT_EQ(hostVeranePriv_GetNumDocRevs(hostQuenView_DocGetPDDoc(rollback.outDoc)), 1);
  hostQuenView_DocClose(rollback.outDoc, 1);

  rollback.field = field("Right");
  hostVeranePriv_RollbackToSigEx(&rollback);
  EXPECT_EQ(rollback.outDoc, nullptr) << "unsigned";
  close();
}

// Also of the copies in which the plug-in looks at what was signed.
TEST_F(SigningSelectors, TellHandlersWhenADocumentOpensAndCloses) {
  static std::multiset<_t_PDDoc*> isOpen;
  static size_t opened = 0, closed = 0;
  _t_VeraneHandlerRec listening = TestHandler::record("Listening");
  listening.DocOpen = [](_t_PDDoc* document) { isOpen.insert(document), ++opened; };
  listening.DocClose = [](_t_PDDoc* document) { isOpen.erase(document), ++closed; };
  hostVerane_RegisterFilter(0, &listening);
  close();
  EXPECT_EQ(closed, 1u) << "also of one that was open before";

  open(path);
  ASSERT_EQ(errorOfSigning(field("Left")), 0);
  append("Later");
  _t_DetailedModSummary details;
  _t_ModificationSummary counters;
  EXPECT_TRUE(hostVeranePriv_GetDetailedChangesSummary(document, field("Left"), &details, &counters));
  _t_VRSigRollbackParamsRec rollback{.doc = document, .field = field("Left"), .open = 1};
  hostVeranePriv_RollbackToSigEx(&rollback);
  hostQuenView_DocClose(rollback.outDoc, 1);
  EXPECT_GT(opened, 2u);
  EXPECT_EQ(isOpen.size(), 1u);
  close();
  EXPECT_TRUE(isOpen.empty());
  EXPECT_EQ(closed, opened + 1);
}

// The author wants the first signature to certify, so nobody is asked.
TEST_F(SigningSelectors, AskWhoeverSignsFirstWhetherToCertify) {
  hostTest_AnswerByPressing(140, {kKDMCancel});
  click("Left");
  hostTest_AnswerByPressing(140, {kKDMOther});
  hostTest_AnswerByPressing(136, {kKDMCancel});
  click("Left");
  EXPECT_EQ(hostVeranePriv_IsDocSigned(document), 0);

  hostTest_AnswerByPressing(140, {kKDMOther});
  hostTest_AnswerByPressing(136, {kKDMOK});
  hostTest_AnswerByPressing(138, {kKDMOK});
  click("Left");
  EXPECT_EQ(hostVerane_GetDocMDPSetting(document), kMDPFillAndSign);
  EXPECT_EQ(alertsShown(), std::vector<std::string>{});
}

TEST_F(SigningSelectors, CertifiesAFieldThatIsMeantForIt) {
  close();
  std::string wanted = emptyField("Author", 50);
  wanted.insert(2, "/SV<</MDP<</P 2>>>>");
  open(write("10 0 R 11 0 R", {wanted, emptyField("Reader", 300)}));
  hostTest_AnswerByPressing(138, {kKDMOK});
  click("Author");
  EXPECT_EQ(hostVerane_GetDocMDPSetting(document), kMDPFillAndSign);
  EXPECT_EQ(hostVerane_GetDocAuthorSignature(document), field("Author"));
  EXPECT_EQ(hostVeranePriv_IsDocCertified(document), 1);
  EXPECT_EQ(hostVeranePriv_DocIsCertified(document), 1);
  EXPECT_EQ(hostVeranePriv_IsDocSigned(document), 1);
  EXPECT_EQ(hostVeranePriv_DocHasUserSigs(document), 0);
  click("Reader");
  EXPECT_EQ(hostVerane_GetDocMDPSetting(document), kMDPFillAndSign);
  EXPECT_EQ(hostVeranePriv_DocHasUserSigs(document), 1);
  close();
}

TEST_F(SigningSelectors, AndVerifyingStartWithAClickOrAKey) {
  ASSERT_EQ(errorOfSigning(field("Left")), 0);
  _t_QVPageView* const view = hostQuenView_DocGetPageView(window);
  handler.reach = TestHandler::kNewData;
  hostTest_Reset();
  click("Right");
  const std::vector<std::string> alerts = alertsShown();
  ASSERT_EQ(alerts.size(), 1u);
  EXPECT_NE(alerts[0].find("because signing was stopped."), std::string::npos) << alerts[0];

  handler.reach = TestHandler::kEverything;
  click("Right");
  EXPECT_EQ(hostVerane_VerifySig(document, field("Right"), 0), kSigValid) << "nobody asks for a second one";

  handler.validations = 0;
  click("Right");
  EXPECT_EQ(handler.validations, 1);
  hostVerane_KeyDown(field("Right"), view, ' ', 0);
  EXPECT_EQ(handler.validations, 2);

  const auto iconsDrawn = [&] {
    hostTest_Reset();
    hostTest_DrawPage(view);
    return hostTest_Log().size();
  };
  EXPECT_EQ(iconsDrawn(), 2u);
  gpMain->GetPrefs()->setBool("Verane:SigAPStatusIconDisable", true);
  EXPECT_EQ(iconsDrawn(), 0u);

  hostVerane_ClearSig(document, field("Right"));
  EXPECT_EQ(hostVerane_IsSigSigned(document, field("Right")), 0);
  EXPECT_EQ(hostVeranePriv_DocHasUserSigs(document), 1) << "the other one";
  close();
}
