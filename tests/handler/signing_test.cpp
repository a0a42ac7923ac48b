// Signing real files with a real certificate, and what other programs say about them.
#include <array>
#include <cstdio>
#include <functional>

#include "host/core/files.h"
#include "host/test/dialog_driver.h"
#include "tests/support/with_identity.h"

namespace {

// Signs real files with an identity from the fixture and judges the result from three sides: by
// the handler's own verification, by poppler's pdfsig and by the bytes of the file. Signing is
// started directly, by a click or by a script, and the settings that it reads come from
// host::setConfiguration, so a test sets these first. What a click has to report ends up in the
// log, while a script gets it as its result.
class Signing : public WithIdentity {
 protected:
  // As a person does it, who is shown what went wrong.
  void click(const char* name) const {
    hostVerane_Click(field(name), hostQuenView_DocGetPageView(window), 0, 0, 0, 1);
  }
  // What another program finds in the file.
  std::string report() const {
    std::string text;
    // Runs anew on each call and reads the file from disk, so it sees only what was saved. Error
    // messages are taken along and show up when a test fails.
    FILE* output = popen(("pdfsig '" + file + "' 2>&1").c_str(), "r");
    std::array<char, 4096> piece;
    while (const size_t size = std::fread(piece.data(), 1, piece.size(), output))
      text.append(piece.data(), size);
    pclose(output);
    return text;
  }
};

int count(const std::string& text, const std::string& words) {
  int found = 0;
  // Goes on one character after each find, so overlapping matches count too: "aa" is found twice
  // in "aaa".
  for (size_t at = text.find(words); at != text.npos; at = text.find(words, at + 1)) ++found;
  return found;
}

class SigningFiles : public Signing, public testing::WithParamInterface<const char*> {};

}  // namespace

// The first signature writes the whole document, the next one appends.
TEST_P(SigningFiles, IsGoodForOtherPrograms) {
  copyAndOpen(GetParam());
  // The umlauts make the reason text that isn't plain ASCII.
  host::setConfiguration(kSigningReason, "Größe geprüft");
  sign({});
  EXPECT_EQ(count(report(), "Signature is Valid."), 1) << report();
  EXPECT_EQ(count(report(), "Total document signed"), 1) << report();

  const std::string first = contents(file);
  sign({});
  // The first signature covers these bytes, so the second one may only add behind them.
  EXPECT_EQ(contents(file).substr(0, first.size()), first);
  EXPECT_EQ(count(report(), "Signature is Valid."), 2) << report();

  open(file);
  EXPECT_EQ(verify(field("Signature1")), kSigValid);
  EXPECT_EQ(verify(field("Signature2")), kSigValid);
}

INSTANTIATE_TEST_SUITE_P(Makers, SigningFiles,
                         testing::Values("ghostscript.pdf", "pdftex_form.pdf", "libreoffice.pdf",
                                         "linearized.pdf", "object_streams.pdf", "encrypted_aes256.pdf"),
                         [](const auto& info) {
                           const std::string name = info.param;
                           // Cuts off ".pdf", since a test's name may not contain a dot.
                           return name.substr(0, name.size() - 4);
                         });

TEST_F(Signing, LeavesRoomForAnyRangeAndForTheFieldsOfOthers) {
  copyAndOpen("ghostscript.pdf");
  sign({});
  const std::string bytes = contents(file);
  // Measures from the bracket to the next key. The numbers are known only when the file is
  // written, so there must be room for three of ten digits; otherwise a large file would push
  // everything behind them to other offsets.
  const size_t range = bytes.find('[', bytes.find("/ByteRange"));
  EXPECT_GT(bytes.find('/', range) - range, std::string("[0 1000000000 1000000000 1000000000 ]").size());
  // poppler can't add a field to an indirect array.
  EXPECT_EQ(count(bytes, "/Fields ["), 1);
}

TEST_F(Signing, IsRefusedWithAReasonBeforeTheFileIsTouched) {
  openForm();
  // One signature is already there, so a refused second one could do harm to it.
  sign(field("visible"));
  const std::string before = contents(file);

  const struct {
    const char* reason;
    std::function<void()> prepare;
  } cases[] = {
      {"The password doesn't open the identity", [&] { host::setConfiguration(kSigningPassword, "wrong"); }},
      {"can't be read", [&] { host::setConfiguration(kSigningIdentity, path("missing.p12")); }},
      {"holds no identity", [&] { host::setConfiguration(kSigningIdentity, file); }},
      {"There is no identity to sign with", [&] { host::setConfiguration(kSigningIdentity, ""); }},
      {"has expired", [&] { become({.firstDay = -20, .lastDay = -10}); }},
      {"isn't valid yet", [&] { become({.firstDay = 10}); }},
      {"may not be used for signatures", [&] { become({.keyUsage = "keyEncipherment"}); }},
      {"is only for code", [&] { become({.purposes = "codeSigning"}); }},
      {"has a key of only 768 bits", [&] { become({.keyBits = 768}); }},
      {"has an Ed25519 key, which can't sign here", [&] { become({.keyKind = "Ed25519"}); }},
      {"has an RSA-PSS key, which can't sign here", [&] { become({.keyKind = "RSA-PSS"}); }},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.reason);
    one.prepare();
    hostTest_Log().clear();
    click("invisible");
    EXPECT_EQ(count(logged(), one.reason), 1) << logged();
    EXPECT_FALSE(isSigned(field("invisible")));
    EXPECT_EQ(contents(file), before);
    // Puts a good identity back, along with the settings that a case has spoiled, so that the next
    // reason is the only one.
    become({});
  }
  // The same click works now, so the refusals were due to the identity and not to the field.
  click("invisible");
  EXPECT_TRUE(isSigned(field("invisible")));
}

TEST_F(Signing, TakesTheKeyThatIsGoodForItNow) {
  copyAndOpen("cairo.pdf");
  // The new certificate comes from a branch, which the trusted authority has certified. Of the
  // four in the file, one has expired, one is for another use and one is the branch's own, so the
  // choice can't simply fall on the first.
  const Authority branch({.name = "Branch"}, &authority);
  const Holder old = authority.issue({.name = "Old", .firstDay = -20, .lastDay = -10}),
               post = authority.issue({.name = "Post", .keyUsage = "keyEncipherment"}),
               renewed = branch.issue({.name = "Renewed"});
  Authority::writeIdentities({old, post, branch.itself(), renewed}, path("identity.p12"), "secret");
  sign({});
  EXPECT_EQ(count(report(), "Signer Certificate Common Name: Renewed"), 1) << report();
  open(file);
  EXPECT_EQ(verify(field("Signature1")), kSigValid) << "the branch's certificate comes along";
}

TEST_F(Signing, SaysWhatAScriptGivesItToSay) {
  openForm();
  host::setConfiguration(kSigningReason, "Not this one");
  host::setConfiguration(kSigningLocation, "London");
  std::string result;
  ASSERT_TRUE(
      hostTest_RunScript("Console", "Exec", document,
                         "var field = this.getField('visible');"
                         "field.signatureSign({oInfo: {reason: 'Approved', contactInfo: 'ada@example.org',"
                         "                             date: new Date(Date.UTC(2024, 4, 17, 10, 30))}});"
                         "var info = field.signatureInfo();"
                         "[info.status, info.name, info.reason, info.location, info.contactInfo,"
                         " info.date.getTime(), info.verifyHandlerName].join()",
                         &result))
      << result;
  // Nobody vouches for her at that time.
  EXPECT_EQ(result, "3,Ada Lovelace,Approved,London,ada@example.org,1715941800000,Kelvo.TRKLite");
}

// Reading what a script says runs scripts too.
TEST_F(Signing, OutlivesWhatScriptsDoMeanwhile) {
  openForm();
  const auto run = [&](const char* script) {
    std::string result;
    hostTest_RunScript("Console", "Exec", document, script, &result);
    return result;
  };
  // The getter runs while visible is being signed, and tries to sign a second field. That inner
  // attempt must fail with code 14 and leave the outer one to succeed. The variables stay for the
  // scripts that follow.
  EXPECT_EQ(run("var doc = this, visible = this.getField('visible'), invisible = this.getField('invisible');"
                "var inner;"
                "visible.signatureSign({oInfo: {get reason() {"
                "  try { invisible.signatureSign({}); } catch (error) { inner = error.code; }"
                "}}}) + ',' + inner"),
            "true,14");
  EXPECT_FALSE(isSigned(field("invisible")));
  EXPECT_EQ(
      run("invisible.signatureSign({oInfo: {get mdp() { doc.removeField('invisible'); }}})").substr(0, 3),
      "14:");
  // The same during validation. The getter may run more than once, so it removes the field only if
  // it is still there.
  EXPECT_EQ(run("visible.signatureValidate({oSig: {uiName: '', get name() {"
                "  if (doc.getField('visible')) doc.removeField('visible'); return 'Kelvo.TRKLite'; }}})")
                .substr(0, 3),
            "14:");
}

// The author asks for it in the field.
TEST_F(Signing, CertifiesADocument) {
  openForm();
  _t_CosDoc* const objects = hostPDModel_DocGetCosDoc(document);
  const auto dictWith = [&](const char* key, CosObj value) {
    const CosObj dict = hostCos_NewDict(objects, 0, 1);
    hostCos_DictPut(dict, hostCore_AtomFromString(key), value);
    return dict;
  };
  // The seed value of the field asks for a certification at the level of filling in and signing,
  // so a plain click has to certify.
  hostCos_DictPut(field("visible"), hostCore_AtomFromString("SV"),
                  dictWith("MDP", dictWith("P", hostCos_NewInteger(objects, 0, kMDPFillAndSign))));

  // The answers are laid out beforehand, because the dialogs open and close within the click.
  hostTest_AnswerByPressing(138, {"lock"_item, kKDMOK});
  hostTest_AnswerByPressing(131, {kKDMOK});
  // The first attempt fails while writing, after the dialogs were answered. Neither the signature
  // nor the certification may remain.
  host::failFileWrite(3);
  click("visible");
  EXPECT_FALSE(isSigned(field("visible")));
  EXPECT_EQ(hostVerane_GetDocMDPSetting(document), kMDPNotCertified);

  // The first attempt has used up its answers, so they are given once more.
  hostTest_AnswerByPressing(138, {"lock"_item, kKDMOK});
  hostTest_AnswerByPressing(131, {kKDMOK});
  click("visible");
  ASSERT_TRUE(isSigned(field("visible"))) << logged();
  open(file);
  EXPECT_EQ(hostVerane_GetDocMDPSetting(document), kMDPFillAndSign);
  EXPECT_EQ(verify(field("visible")), kSigValid);
  EXPECT_EQ(count(report(), "Total document signed"), 1) << report();
  EXPECT_TRUE(hostCos_DictKnown(field("visible"), hostCore_AtomFromString("AP")));

  // Whoever signed may take it back.
  hostVerane_ClearSig(document, field("visible"));
  EXPECT_FALSE(isSigned(field("visible")));
  // Clearing must also take away the certification, or the document would stay restricted without
  // a signature.
  EXPECT_EQ(hostVerane_GetDocMDPSetting(document), kMDPNotCertified);
}
