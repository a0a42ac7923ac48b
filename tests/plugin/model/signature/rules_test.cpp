// What authors ask of a signature, and what signing locks: written to a file, read again, and obeyed.
#include "plugin/core/handler.h"
#include "plugin/core/prefs_cab.h"
#include "plugin/model/document/document.h"
#include "plugin/model/signature/signature.h"
#include "tests/support/one_page.h"

namespace {

class Rules : public OnePage {
 protected:
  // Looks the field up at each call, so it also works after the document has been reopened. The
  // name must belong to a signature field, as the result is used without a check.
  CVeraneSignature& signature(const char* name) const {
    return *gpMain->GetDoc(document)->FindSigField(field(name));
  }
  static std::string words(const CQSText& text) {
    // A text may have no bytes to give, and a string can't be made from null.
    const char* bytes = text.getString(nullptr, CQSText::kUserInterface);
    return bytes ? bytes : "";
  }
};

Atom atom(const char* name) { return hostCore_AtomFromString(name); }

}  // namespace

TEST_F(Rules, OfTheAuthorAreKeptInTheFile) {
  addField("author", Sig_K, {});
  CQSCab attestations, level, seedValue;
  // Lists are cabs with numbers as keys, counted from 0.
  attestations.setText(0, text("Only this"));
  level.setInt32("P", kMDPFillAndSign);
  seedValue.setAtom("Filter", atom("Test.Handler"));
  seedValue.setDouble("V", 1.5);
  // Together 21. In a seed value 1 makes the filter binding, 4 the version and 16 the legal
  // attestation.
  seedValue.setInt32("Ff", 1 | 4 | 16);
  seedValue.putCab("MDP", level);
  seedValue.putCab("LegalAttestations", attestations);
  signature("author").SetSigSeedValue(seedValue);
  // From here on the rules come from the file and not from the cab above.
  reopen();

  const auto filter = signature("author").GetSeedValueFilter();
  EXPECT_TRUE(filter.filter == atom("Test.Handler") && filter.filterRequired && filter.versionRequired);
  EXPECT_EQ(filter.version, 1.5);
  const auto type = signature("author").GetSeedValueSigType();
  EXPECT_TRUE(type.type == CVeraneSignature::kCertifyingSignature && type.level == kMDPFillAndSign);
  EXPECT_TRUE(signature("author").CanSpecifyLegalAttestation(text("Only this"), nullptr));
  // Constant, though it is filled in: only the handle is fixed, not the text behind it.
  const CQSText message;
  EXPECT_FALSE(signature("author").CanSpecifyLegalAttestation(text("Something else"), message));
  EXPECT_EQ(words(message).substr(0, 29), "Not a valid Legal attestation");

  // Null takes the rules away, after which the cab is empty and the attestation refused above is
  // allowed.
  signature("author").SetSigSeedValue(nullptr);
  reopen();
  EXPECT_EQ(CQSCabRef(signature("author").GetSigSeedValue()).numEntries(), 0);
  EXPECT_TRUE(signature("author").CanSpecifyLegalAttestation(text("Something else"), nullptr));
}

TEST_F(Rules, ThatAreBrokenHideNoOtherField) {
  // An integer where a dictionary belongs. Opening must still count both fields, and the error
  // comes when the rules of this one are read.
  addField("broken", Sig_K, {}).put(SV_K, objects().newInteger(1));
  addField("fine", Sig_K, {});
  reopen();
  EXPECT_EQ(gpMain->GetDoc(document)->NumSigs(), 2);
  EXPECT_THROW(signature("broken").GetSigSeedValue(), HostError);

  // Gives the field a seed value with this one entry and reads it. The result is 0 if that works,
  // otherwise the code of the error raised.
  const auto codeOf = [&](const char* key, CosObj value) {
    const CCosDict seedValue = objects().newDict(1);
    seedValue.put(atom(key), value);
    field("broken").put(SV_K, seedValue);
    return guard(
        [&] {
          signature("broken").GetSigSeedValue();
          return 0;
        },
        answerCode);
  };
  // This is a name, but not one that a seed value may have as its type.
  EXPECT_EQ(codeOf("Type", objects().newName(Annot_K)), kErrNotName);
  EXPECT_EQ(codeOf("Filter", objects().newString("Test.Handler")), kErrNotName);
  // The array itself is in order; the element in it has the wrong type.
  const CCosArray reasons = objects().newArray(1);
  reasons.put(0, objects().newInteger(1));
  EXPECT_EQ(codeOf("Reasons", reasons), kErrNotName);
  // A version may be a whole number. The entry stays in the field, so the next line reads 2 from
  // it.
  EXPECT_EQ(codeOf("V", objects().newInteger(2)), 0);
  EXPECT_EQ(signature("broken").GetSeedValueFilter().version, 2);
}

TEST_F(Rules, RequireNothingWithoutAValue) {
  addField("author", Sig_K, {});
  CQSCab seedValue;
  // The same three flags as above, but with nothing that they could make binding.
  seedValue.setInt32("Ff", 1 | 4 | 16);
  signature("author").SetSigSeedValue(seedValue);
  reopen();
  const auto filter = signature("author").GetSeedValueFilter();
  EXPECT_FALSE(filter.filterRequired || filter.versionRequired);
  EXPECT_TRUE(signature("author").CanSpecifyLegalAttestation(text("Anything"), nullptr));
}

TEST_F(Rules, LockFieldsThatExist) {
  addField("signature", Sig_K, {});
  addField("amount", Tx_K, {});
  CQSCab fields;
  fields.setText(0, text("amount"));
  EXPECT_TRUE(signature("signature").SetLock("Include", fields));
  reopen();
  const auto lock = signature("signature").GetLock(nullptr);
  ASSERT_TRUE(lock);
  EXPECT_STREQ(lock->action, "Include");
  EXPECT_EQ(lock->fields, fields);

  // Emptied, so that the log below begins with the error of this call.
  gpMain->GetErrorHandler()->ClearLog();
  // One of the two names exists. The call has to fail as a whole, and the lock from before stays
  // in force.
  fields.setText(1, text("total"));
  EXPECT_FALSE(signature("signature").SetLock("Exclude", fields));
  EXPECT_EQ(words(gpMain->GetErrorHandler()->GetLogText(true)).substr(0, 21), "Field total not found");
  EXPECT_STREQ(signature("signature").GetLock(nullptr)->action, "Include");

  // Without a lock dictionary the result is null, and the reason is filled in.
  field("signature").remove(Lock_K);
  const CQSText reason;
  EXPECT_FALSE(signature("signature").GetLock(reason));
  EXPECT_EQ(words(reason), "There are no locking rules for this signature field");
}

// Who signs when the author, the user and the administrator want different handlers.
TEST_F(Rules, DecideWhichHandlerSigns) {
  for (const char* name : {"Authors", "Users"}) {
    _t_VeraneHandlerRec handler;
    handler.uiName = name;
    handler.filterKey = atom(name);
    gpMain->RegisterHandler(handler);
  }
  // The user's own choice, which counts where the author asks for nothing or for a handler that
  // can't be had.
  gpMain->GetPrefs()->setSignHandler(atom("Users"));
  addField("signature", Sig_K, {});
  // Writes the author's wish into the field and returns the name of the handler chosen, or the
  // start of the reason when there is none.
  const auto signer = [&](const char* wanted, bool required) -> std::string {
    CQSCab seedValue;
    if (wanted) seedValue.setAtom("Filter", atom(wanted));
    // The flag becomes 1 or 0, and 1 is the bit that makes the filter binding.
    seedValue.setInt32("Ff", required);
    signature("signature").SetSigSeedValue(seedValue);
    const CQSText reason;
    const CVeraneHandler* handler = signature("signature").GetSignHandler(false, reason);
    return handler ? hostCore_AtomGetString(handler->GetKey()) : words(reason).substr(0, 45);
  };
  EXPECT_EQ(signer(nullptr, false), "Users");
  EXPECT_EQ(signer("Authors", false), "Authors");
  EXPECT_EQ(signer("Authors", true), "Authors");
  // A handler that isn't there gives way to the user's unless it is required; then nobody signs.
  EXPECT_EQ(signer("Missing", false), "Users");
  EXPECT_EQ(signer("Missing", true), "The author of this document has specified tha");
  const CQSText told;
  signature("signature").GetSignHandler(true, told);
  EXPECT_EQ(words(told), "No handlers could be found for signing this document.") << "he was asked already";

  const auto lock = [](bool isLocked) {
    // The preference is written as the administrator's, and the mode is left again at once.
    hostTest_AdminPrefs(1);
    CQVAppPrefs::SetBool("FeatureLockdown", "Security:Handlers:PrivKey", !isLocked);
    hostTest_AdminPrefs(0);
  };
  lock(true);
  // While locked, the user's handler wins over a mere wish. A requirement for another one can't be
  // met and gives a reason instead.
  EXPECT_EQ(signer("Authors", false), "Users");
  EXPECT_EQ(signer("Authors", true), "The author required signature handler and the");
  EXPECT_EQ(signer("Users", true), "Users");
  EXPECT_FALSE(signature("signature").CanSignUsingHandler(gpMain->GetHandler(atom("Authors")), nullptr));
  // The lock is about signing; signatures of other handlers can still be verified.
  EXPECT_TRUE(signature("signature").CanVerifyUsingHandler(gpMain->GetHandler(atom("Authors")), nullptr));

  lock(false);
  // Without a chosen handler there is none that the lock could hold people to, so the author's
  // wish counts again.
  gpMain->GetPrefs()->setSignHandler(kNoAtom);
  lock(true);
  EXPECT_EQ(signer("Authors", false), "Authors") << "the administrator wants users to be asked";
  EXPECT_TRUE(signature("signature").CanSignUsingHandler(gpMain->GetHandler(atom("Authors")), nullptr));
}
