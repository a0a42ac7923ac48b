// Certifications and locks that other programs made: without digests, and in objects of their own.
#include <functional>

#include "handler/host_values.h"
#include "host/api/coretool.h"
#include "tests/support/hand_made.h"
#include "tests/support/made_elsewhere.h"
#include "tests/support/with_identity.h"

namespace {

// Builds signed files whose references carry no digest and may lie in objects of their own, and
// checks how later changes are judged. Without a digest the verdict has to come from comparing the
// document with its signed state. Most tests call make to write and open a file and then
// statusAfter to apply a change, save, reopen and verify; the last one writes its revisions by
// hand. The two strings are dictionary entries without their brackets, so that a test can add
// parameters.
const std::string kCertifies = "/Type/SigRef/TransformMethod/DocMDP", kLocks = "/TransformMethod/FieldMDP";

class ReferencesElsewhere : public WithIdentity {
 protected:
  // Objects 6 and 7 are the fields "locked" and "free"; the others follow from 8.
  void make(const std::string& references, std::vector<std::string> others = {},
            const std::string& form = "") {
    // Put in front of the others, so that a test's own first object is number 8. It also means
    // that others.back() below has something to return.
    others.insert(others.begin(), {"<</FT/Tx/T(locked)/V(1)>>", "<</FT/Tx/T(free)/V(1)>>"});
    // The reference may be written in place or be the last object, so both are searched. A
    // certification needs the Perms entry in the catalog, which points to the signature, object 5;
    // a mere lock must not have it.
    const bool certifies = (references + others.back()).find("DocMDP") != std::string::npos;
    const MoreEntries more{certifies ? "/Perms<</DocMDP 5 0 R>>" : "", "/Reference " + references, form,
                           "6 0 R 7 0 R", others};
    const auto sign = [&](const std::string& bytes) { return holder.sign(bytes); };
    close();
    write(file = path("made.pdf"), makeSigned("adbe.pkcs7.detached", everythingElse, sign, more));
    open(file);
  }
  i32 status() const { return verify(field("made")); }
  // The save goes into the same file and the document stays open, so a second call builds on the
  // first change.
  i32 statusAfter(const std::function<void()>& change) {
    change();
    hostPDModel_DocSave(document, 0, nullptr, nullptr, nullptr, nullptr);
    open(file);
    return status();
  }

  _t_CosDoc* objects() const { return hostPDModel_DocGetCosDoc(document); }
  CosObj object(u32 number) const { return hostCoreTool_CosDocGetObjByID(objects(), number); }
  // Returns the change instead of making it, because the tables are built before make opens the
  // document. The object is looked up when the change runs.
  std::function<void()> put(u32 number, const char* key, i32 value) const {
    return [=, this] { hostCos_DictPut(object(number), atom(key), hostCos_NewInteger(objects(), 0, value)); };
  }
  std::function<void()> putText(u32 number, const char* key) const {
    return
        [=, this] { hostCos_DictPut(object(number), atom(key), hostCos_NewString(objects(), 0, "new", 3)); };
  }
  // Takes out the first entry, which is enough because the arrays in the tables have just one.
  std::function<void()> empty(u32 array) const {
    return [=, this] { hostCos_ArrayRemoveNth(object(array), 0); };
  }

  const Holder holder = authority.issue({});
};

}  // namespace

TEST_F(ReferencesElsewhere, HoldUntilTheyAreSwapped) {
  // In these cases the signed bytes stay as they are, but the signature now leads to something
  // else: another level, another method, an emptied array or no object at all. The last one also
  // has a reference of another kind in front, which must not hide the lock behind it.
  const struct {
    std::string references;
    std::string other;
    std::function<void()> swap;
  } cases[] = {
      {"[<<" + kCertifies + "/TransformParams 8 0 R>>]", "<</P 2/V/1.2>>", put(8, "P", 0)},
      {"[<<" + kCertifies + "/DigestMethod/SHA256/TransformParams 8 0 R>>]", "<</P 2/V/9.9>>",
       put(8, "P", 3)},
      {"[8 0 R]", "<<" + kCertifies + ">>", put(8, "TransformMethod", 0)},
      {"8 0 R", "[<<" + kCertifies + "/Data 1 0 R>>]", empty(8)},
      {"8 0 R", "[<<" + kCertifies + ">>]", [this] { hostCos_ObjDestroy(object(8)); }},
      {"[<</TransformMethod/UR3>><<" + kLocks + "/TransformParams<</Action/Include/Fields 8 0 R/P 1>>>>]",
       "[(locked)]", empty(8)},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.references);
    make(one.references, {one.other});
    EXPECT_EQ(status(), kSigValid);
    EXPECT_EQ(statusAfter(one.swap), kSigInvalid);
  }
}

TEST_F(ReferencesElsewhere, AreNeverValidWhenNobodyCanTell) {
  // An unknown action leaves open which fields are locked, so the answer is neither valid nor
  // invalid.
  make("[<<" + kLocks + "/TransformParams<</Action/Some>>>>]");
  EXPECT_EQ(status(), kSigNotValidated);

  for (const std::string& reference : {kCertifies, kLocks + "/TransformParams<</Action/All>>"}) {
    make("[<<" + reference + ">>]", {}, "/XFA[]");
    EXPECT_EQ(status(), kSigValid);
    // An untouched file can still be called valid. After a change the XFA form leaves it
    // undecided, even for the certification, where the same change passes without XFA in the next
    // test.
    EXPECT_EQ(statusAfter(putText(7, "V")), kSigNotValidated);
    hostVerane_DoProperties(window, field("made"));
    EXPECT_NE(logged().find("XFA form"), std::string::npos) << logged();
  }
}

TEST_F(ReferencesElsewhere, AreJudgedLikeOurOwn) {
  const std::string lock = "[<<" + kLocks + "/TransformParams<</Action/Include/Fields[(locked)]>>>>]";
  const struct {
    std::string references;
    std::function<void()> allowed, forbidden;
  } cases[] = {
      {"[<<" + kCertifies + ">>]", putText(7, "V"), put(3, "Rotate", 90)},
      {lock, putText(7, "V"), putText(6, "V")},
      {lock, put(3, "Rotate", 90), putText(6, "T")},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.references);
    make(one.references);
    // The allowed change goes first, since it stays in the file for the second verdict.
    EXPECT_EQ(statusAfter(one.allowed), kSigValid);
    EXPECT_EQ(statusAfter(one.forbidden), kSigInvalid);
  }
}

// The host writes nothing behind such a certification, so these revisions are made by hand.
TEST_F(ReferencesElsewhere, AtLevelOneAllowOnlyValidationData) {
  const struct {
    const char* what;
    void (*update)(HandMadePdf&);
    VRSigStatus expected;
  } cases[] = {
      {"nothing", [](HandMadePdf&) {}, kSigValid},
      {"validation data", [](HandMadePdf& pdf) { pdf.put(7, "<</Certs[]>>").add(1, "/DSS 7 0 R"); },
       kSigValid},
      {"and a page turned",
       [](HandMadePdf& pdf) { pdf.put(7, "<<>>").add(1, "/DSS 7 0 R").add(3, "/Rotate 90"); }, kSigInvalid},
      {"the same page again", [](HandMadePdf& pdf) { pdf.add(3, ""); }, kSigInvalid},
      {"the level turned to 0", [](HandMadePdf& pdf) { pdf.put(6, "<</P 0>>"); }, kSigInvalid},
      {"the parameters freed", [](HandMadePdf& pdf) { pdf.free(6); }, kSigInvalid},
      {"the level freed", [](HandMadePdf& pdf) { pdf.free(8); }, kSigInvalid},
  };
  for (const auto& one : cases) {
    HandMadePdf pdf([&](const std::string& bytes) { return holder.sign(bytes); });
    pdf.put(1, "<</Type/Catalog/Pages 2 0 R/AcroForm<</Fields[4 0 R]>>/Perms<</DocMDP 5 0 R>>>>")
        .put(2, "<</Type/Pages/Kids[3 0 R]/Count 1>>")
        .put(3, "<</Type/Page/Parent 2 0 R/MediaBox[0 0 9 9]>>")
        .put(4, "<</FT/Sig/T(made)/V 5 0 R>>")
        .put(6, "<</P 8 0 R>>")
        .put(8, "1")
        .sign(5, "/SubFilter/adbe.pkcs7.detached/Reference[<<" + kCertifies + "/TransformParams 6 0 R>>]")
        .endRevision();
    one.update(pdf);
    close();
    // Ends the second revision, the one that holds the update; the first ended with the signature.
    write(file = path("made.pdf"), pdf.endRevision().bytes());
    open(file);
    EXPECT_EQ(status(), one.expected) << one.what;
  }
}
