// What a signature over forms data says of them, and when it holds.
#include "host/api/verane.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/mdp/references/signature_reference.h"
#include "tests/plugin/mdp/data_file.h"

namespace {

// Signs parts of a small forms data file with the Identity method, edits the objects and asks
// whether the signature still holds. sign takes the object to cover and the protection value, and
// stores the signature in the catalog; verify finds it again from there. The accessors start from
// the catalog each time, so they work after reopen too. Edits made by one step stay for the next,
// which makes the order within a test matter.
class Identity : public DataFile {
 protected:
  Identity() { open("1 0 obj <</FDF <</F (form.pdf) /Fields [<</T (name) /V (Ada)>>]>>>> endobj"); }

  CCosDict catalog() const { return data.getRoot(); }
  CCosDict signature() const { return catalog().get(Sig_K); }
  CCosDict reference() const { return CSigRefHandler::GetRefDict(signature(), Identity_K); }
  CCosDict params() const { return reference().get(TransformParams_K); }
  CCosDict field() const {
    return CCosArray(CCosDict(catalog().get(hostCore_AtomFromString("FDF"))).get(Fields_K)).get(0);
  }

  // As a signature handler does it.
  i32 sign(CCosObj covered, CCosObj protection) {
    const CCosDict signature = data.newDict(2);
    // Stored before New, so that the signature itself lies inside the catalog it may cover.
    catalog().put(Sig_K, signature);
    _t_VRSigRefDictParamsRec params;
    params.doc = data;
    params.data = covered;
    params.sigDict = signature;
    params.method = Identity_K;
    params.params = protection;
    // A refusal of any kind becomes 0 here, whereas the results of Commit and Finish are passed on
    // as they are.
    if (hostVerane_NewSigRefDict(&params, nullptr) != 1) return 0;
    CosObj reference;
    const i32 result = hostVerane_CommitSigRefDict(Identity_K, signature, &reference);
    if (result != 1) return result;
    const CCosArray references = data.newArray(1);
    references.put(0, reference);
    // verify looks for the reference in this array, so without it nothing could be found later.
    signature.put(Reference_K, references);
    return hostVerane_FinishSigRefDict(Identity_K, signature, reference, nullptr);
  }
  i32 verify(_t_VRSigRefDictErrParamsRec* error = nullptr) const {
    return hostVerane_VerifySigRefDict(Identity_K, signature(), reference(), error);
  }
};

}  // namespace

TEST_F(Identity, HoldsWhileTheDataAreAsTheyWereSigned) {
  ASSERT_EQ(sign(catalog(), data.newInteger(1)), 1);
  save();
  reopen();
  EXPECT_EQ(CCosName(params().get(V_K)).value(), hostCore_AtomFromString("1.2"));
  EXPECT_EQ(verify(), 1);
  signature().put(Contents_K, data.newString("signed"));
  EXPECT_EQ(verify(), 1) << "the signature itself comes later";

  field().put(V_K, data.newString("Eve"));
  EXPECT_EQ(verify(), 0);
  // A new string with the old value is enough: the content is compared, not the object or its
  // history.
  field().put(V_K, data.newString("Ada"));
  EXPECT_EQ(verify(), 1);
  catalog().put(Version_K, data.newName(VERANE_K));
  EXPECT_EQ(verify(), 0);
}

TEST_F(Identity, CoversWhatItNames) {
  ASSERT_EQ(sign(field(), data.newInteger(1)), 1);
  // Outside the covered field, so it does not matter here, though the same change broke the
  // signature over the catalog.
  catalog().put(Version_K, data.newName(VERANE_K));
  EXPECT_EQ(verify(), 1);
  field().put(V_K, data.newString("Eve"));
  EXPECT_EQ(verify(), 0);

  // With no object given the catalog is covered, which shows when a field below it changes.
  ASSERT_EQ(sign({}, data.newInteger(1)), 1) << "the catalog";
  EXPECT_EQ(verify(), 1);
  field().put(V_K, data.newString("Ada"));
  EXPECT_EQ(verify(), 0);

  // Protection 0 covers nothing, so even a changed value leaves the signature valid.
  ASSERT_EQ(sign(catalog(), data.newInteger(0)), 1) << "nothing";
  field().put(V_K, data.newString("Eve"));
  EXPECT_EQ(verify(), 1);
}

TEST_F(Identity, SaysWhatItCannotJudge) {
  // The protection must be an integer, and of the values tried only 0 and 1 are accepted.
  EXPECT_EQ(sign(catalog(), data.newName(All_K)), 0);
  EXPECT_EQ(sign(catalog(), data.newInteger(2)), 0);
  CosObj made;
  EXPECT_EQ(hostVerane_CommitSigRefDict(Identity_K, signature(), &made), 0) << "out of turn";

  ASSERT_EQ(sign(catalog(), data.newInteger(1)), 1);
  const CQSText text;
  // -2 means that no judgement is possible, 0 that the signature does not hold. A version that is
  // absent or below 1.2 gives code 3, a later one code 2. The twenty nines exceed 64 bits and must
  // still count as newer. An empty text to look for is found in any message, so those rows test
  // just the result and the code.
  const struct {
    Atom key;
    CCosObj value;
    i32 expected, code;
    const char* says;
  } cases[] = {
      {V_K, {}, -2, 3, "old Object Digest"},
      {V_K, data.newName(hostCore_AtomFromString("1.1")), -2, 3, "old Object Digest"},
      {V_K, data.newName(hostCore_AtomFromString("2.0")), -2, 2, "newer Object Digest"},
      {V_K, data.newName(hostCore_AtomFromString("99999999999999999999")), -2, 2, "newer Object Digest"},
      {V_K, data.newString("1.2"), -2, 0, ""},
      {P_K, {}, -2, 0, ""},
      {Type_K, data.newName(SigRef_K), -2, 0, ""},
      {P_K, data.newInteger(2), 0, 0, ""},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(hostCore_AtomGetString(one.key));
    const CCosObj before = params().get(one.key);
    params().put(one.key, one.value);
    // A new record for each row, so that no code is left over from the row before.
    _t_VRSigRefDictErrParamsRec error{.text = text};
    EXPECT_EQ(verify(&error), one.expected);
    EXPECT_EQ(error.code, one.code);
    EXPECT_NE(std::string(text.getString()).find(one.says), std::string::npos) << text.getString();
    // Puts the entry back, so that each row departs from the signed state in one place.
    params().put(one.key, before);
  }
  reference().remove(DigestValue_K);
  EXPECT_EQ(verify(), 0);
}
