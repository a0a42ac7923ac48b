// Certifications and locks: what signing writes, what a failure leaves, and what clearing takes back.
#include <functional>

#include "handler/host_values.h"
#include "host/core/files.h"
#include "tests/support/locking_form.h"
#include "tests/support/small_pdf.h"
#include "tests/support/with_identity.h"

namespace {

// Signs small forms through scripts and compares what signing writes, what a failed signing leaves
// and what clearing takes back. Each test takes its objects from lockingForm, has openObjects
// write and open them, signs with signIn and then looks at the digests, the read-only flags or the
// status. The helpers share the members document and file, so a test reopens the file where it
// wants to judge what was saved and not what is still in memory. The lock strings below are the
// entries of a lock dictionary, and 14 0 R is an array in an object of its own.
constexpr const char* kAll = "/Action/All";
constexpr const char* kIncludeGroup = "/Action/Include/Fields 14 0 R";
constexpr const char* kExcludeGroup = "/Action/Exclude/Fields[(group)(second)]";

class Protection : public WithIdentity {
 protected:
  Protection() { gVeranePrivHFT = hostCore_GetFunctionTable(atom("VeranePrivHFT"), 1); }

  // Closes first, because the rounds of a loop write the same form.pdf that the round before still
  // has open. The strings count from 0 and the objects from 1, so form[3] in a test is object 4.
  void openObjects(const std::vector<std::string>& objects) {
    close();
    writePdf(file = path("form.pdf"), "1.7", objects);
    open(file);
  }
  // What it answers, or why it failed.
  [[nodiscard]] std::string run(const std::string& script) const {
    std::string result;
    hostTest_RunScript("Console", "Exec", document, script.c_str(), &result);
    return result;
  }
  void fillIn(const char* name) const {
    const CosObj value = hostCos_NewString(hostPDModel_DocGetCosDoc(document), 0, "9", 1);
    EXPECT_TRUE(hostQuenForm_FieldSetValue(hostQuenForm_DocGetFieldByName(document, name), value)) << name;
  }
  // Reopening drops the objects in memory, so that a verification afterwards sees what the save
  // has really written.
  void saveAndReopen() {
    hostPDModel_DocSave(document, 0, nullptr, nullptr, nullptr, nullptr);
    open(file);
  }
  // "true", or why not.
  std::string signIn(const std::string& name, const std::string& level = "") const {
    // Without a level the script passes an empty object and asks for a plain signature. With one,
    // signIn("first", "default") runs this.getField('first').signatureSign({oInfo: {mdp:
    // 'default'}}).
    const std::string info = level.empty() ? "" : "oInfo: {mdp: '" + level + "'}";
    return run("this.getField('" + name + "').signatureSign({" + info + "})");
  }

  // Lists the fields with flag bit 1, which is ReadOnly, in the fixed order of this array and with
  // a space behind each name. Expected strings must keep that order and the last space, as in
  // "group.a group.b ".
  std::string readOnly() const {
    std::string names;
    for (const char* name : {"free", "group.a", "group.b", "first", "second"})
      if (hostQuenForm_FieldGetFlags(hostQuenForm_DocGetFieldByName(document, name), 1) & 1)
        names += name + std::string(" ");
    return names;
  }
  CosObj signature(const char* name) const { return entryOf(field(name), "V", kCosDict); }
  // In a signature that both certifies and locks, index 0 is the certification and index 1 the
  // lock.
  CosObj reference(const char* name, i32 index) const {
    return hostCos_ArrayGet(entryOf(signature(name), "Reference", kCosArray), index);
  }

  // What stands in the file where the reference says that its digest does.
  std::string textAtLocation(CosObj reference) const {
    // The location is a pair of offset and length in the file on disk, so it fits only as long as
    // the file is the one that was signed.
    const CosObj location = entryOf(reference, "DigestLocation", kCosArray);
    const auto number = [&](i32 i) {
      return static_cast<size_t>(hostCos_IntegerValue(hostCos_ArrayGet(location, i)));
    };
    return contents(file).substr(number(0), number(1));
  }
  std::string textOfDigest(Callback<VRSelectiveHashProc> isPart, void* data) const {
    const std::string_view digest = bytesOf(hostVeranePriv_SelectiveHash(document, isPart, data));
    // Room for 34 characters and the terminating zero. The failing write further down recognizes
    // the digest by the same 34.
    char text[35];
    hostVerane_ByteToHex(reinterpret_cast<const u8*>(digest.data()), text, static_cast<i32>(digest.size()));
    return text;
  }
};

}  // namespace

TEST_F(Protection, StoresDigestsThatCanBeMadeAgain) {
  struct Signed {
    int level;
    CosObj field;
  };
  // Rebuilds the choice of parts for a certification. Field values count at level 1 only, and
  // there without the signature's own field, whose value holds the digest itself. Annotations
  // count at levels 1 and 2 and are left out at level 3, where comments are allowed.
  const auto byLevel = [](CosObj object, i32 kind, i32 subKind, void* data) -> u16 {
    const Signed& by = *static_cast<Signed*>(data);
    if (kind == kHashField && subKind == kHashSubValue) return by.level == 1 && object != by.field;
    return kind != kHashAnnot || by.level < 3;
  };
  // The choice for the lock on the group: fields whose full name starts with "group", so group.a
  // and group.b but not free, and of the rest the plain parts and the pages and templates without
  // a sub-kind.
  const auto ofGroup = [](CosObj object, i32 kind, i32 subKind, void*) -> u16 {
    if (kind != kHashField)
      return kind == kHashPlain || ((kind == kHashPage || kind == kHashTemplate) && !subKind);
    return std::string_view(hostQuenForm_FieldGetName(hostQuenForm_FieldFromCosObj(object)))
        .starts_with("group");
  };
  // Raised once a round, so the names must stay in the order of their levels: allowNone is 1,
  // default 2 and defaultAndComments 3.
  int level = 0;
  for (const char* name : {"allowNone", "default", "defaultAndComments"}) {
    SCOPED_TRACE(name);
    openObjects(lockingForm(kIncludeGroup));
    ASSERT_EQ(signIn("first", name), "true");
    open(file);
    EXPECT_EQ(verify(field("first")), kSigValid);
    Signed by{++level, field("first")};
    EXPECT_EQ(textAtLocation(reference("first", 0)), textOfDigest(byLevel, &by));
    EXPECT_EQ(textAtLocation(reference("first", 1)), textOfDigest(ofGroup, nullptr));
    EXPECT_NE(contents(file).find("/NM"), std::string::npos) << "the comment has a name now";

    // The form keeps the list of locked fields in object 14, yet the signature must hold its own
    // direct copy. An indirect object could be exchanged by a later revision without touching the
    // signature.
    const CosObj lock = reference("first", 1), params = entryOf(lock, "TransformParams", kCosDict);
    for (const CosObj direct : {lock, params, entryOf(params, "Fields", kCosArray)})
      EXPECT_TRUE(direct != CosObj() && !hostCos_ObjIsIndirect(direct));
    EXPECT_EQ(entryOf(lock, "Data", kCosDict), hostCos_DocGetRoot(hostPDModel_DocGetCosDoc(document)));
  }
}

TEST_F(Protection, MakesLockedFieldsReadOnlyUntilItIsCleared) {
  // A name without a field is passed over, so the second lock catches group.a alone. Exclude turns
  // the list round: without the group and second, free and first remain, and the signed field
  // itself becomes read-only too.
  const std::pair<const char*, const char*> cases[] = {
      {kIncludeGroup, "group.a group.b "},
      {"/Action/Include/Fields[(group.a)(missing)]/P 1", "group.a "},
      {"/Action/Include/Fields[<EFBBBF66726565>]", "free "},  // in UTF-8
      {kExcludeGroup, "free first "},
      {kAll, "free group.a group.b first second "},
  };
  for (const auto& [lock, expected] : cases) {
    SCOPED_TRACE(lock);
    openObjects(lockingForm(lock));
    ASSERT_EQ(signIn("first"), "true");
    // The flags have to be in the file, not just in the open document.
    open(file);
    EXPECT_EQ(readOnly(), expected);
    EXPECT_EQ(verify(field("first")), kSigValid);
    hostVerane_ClearSig(document, field("first"));
    EXPECT_EQ(readOnly(), "");
  }
}

TEST_F(Protection, OfOneLockStaysWhenAnotherIsCleared) {
  // The locks overlap in group.a. Clearing second frees group.b, but group.a stays read-only
  // because the lock of first still names it.
  openObjects(lockingForm("/Action/Include/Fields[(free)(group.a)]", kIncludeGroup));
  ASSERT_EQ(signIn("first"), "true");
  ASSERT_EQ(signIn("second"), "true");
  hostVerane_ClearSig(document, field("second"));
  EXPECT_EQ(readOnly(), "free group.a ");
}

TEST_F(Protection, LeavesNothingBehindWhenSigningFails) {
  // The second lock says Include but names no fields, which makes it damaged.
  std::vector<std::string> form = lockingForm(kAll, "/Action/Include");
  // The field free is read-only from the start. Taking back a lock on all fields must therefore
  // restore the old flags and not simply clear them.
  form[3].insert(2, "/Ff 1");
  const auto expectAsBefore = [&] {
    EXPECT_FALSE(isSigned(field("first")) || isSigned(field("second")));
    EXPECT_EQ(readOnly(), "free ");
    // A flag of 0 would be a trace too, so the key itself must be gone.
    EXPECT_FALSE(hostCos_DictKnown(field("group.b"), atom("Ff")));
    EXPECT_EQ(hostVerane_GetDocMDPSetting(document), kMDPNotCertified);
    EXPECT_EQ(hostPDModel_DocPermRequest(document, 6, 2, nullptr), 0);
  };
  openObjects(form);
  const std::string damaged = signIn("second", "default");
  EXPECT_NE(damaged.find("its lock is damaged"), damaged.npos) << damaged;
  expectAsBefore();

  // Here the save fails, while the replaced function below lets the save pass and fails
  // afterwards.
  host::failFileWrite(1);
  EXPECT_NE(signIn("first", "default"), "true");
  expectAsBefore();

  // Of the digest, after the save.
  static Callback<i32(_t_QSFileRec*, const void*, i32)> write;
  // The lambda captures nothing and reaches the real function through the static variable.
  // Answering 0 for 34 bytes means that nothing was written; writes of other lengths go through.
  write = hostTest_Replace(hostQuenSupport_FileWrite, [](_t_QSFileRec* file, const void* bytes, i32 count) {
    return count == 34 ? 0 : write(file, bytes, count);
  });
  EXPECT_NE(signIn("first", "default"), "true");
  hostTest_Replace(hostQuenSupport_FileWrite, nullptr);
  expectAsBefore();
  // The failed digest came after the save, so the file already held the signature once. Opening it
  // again shows that the file was put back as well as the document.
  open(file);
  expectAsBefore();

  // The same open document must still be able to sign after three failures.
  EXPECT_EQ(signIn("first", "default"), "true");
  EXPECT_EQ(verify(field("first")), kSigValid);
}

TEST_F(Protection, IsNoneAtLevelZero) {
  std::vector<std::string> form = lockingForm("");
  // Object 10 is the field first. Its seed value with P 0 asks for an ordinary signature and
  // outweighs the level that the script names: signing succeeds, but writes no reference.
  form[9].insert(2, "/SV<</MDP<</P 0>>>>");
  openObjects(form);
  ASSERT_EQ(signIn("first", "allowAll"), "true");
  EXPECT_EQ(reference("first", 0), CosObj());
}

TEST_F(Protection, IsRefusedForAnXFAFormThatNobodyReads) {
  std::vector<std::string> form = lockingForm(kAll);
  form[0].insert(form[0].find("/DA"), "/XFA[]");
  openObjects(form);
  // The first is refused for its lock and the second for its certification. Without either, the
  // second can be signed in the same document, which shows that the XFA entry alone is no
  // obstacle.
  for (const std::string& refusal : {signIn("first"), signIn("second", "default")})
    EXPECT_NE(refusal.find("XFA form"), refusal.npos) << refusal;
  EXPECT_EQ(signIn("second"), "true");
}

TEST_F(Protection, OfALockBreaksOnlyWithItsFields) {
  const struct {
    const char* what;
    std::function<void()> change;
    // One character for each lock in the order I, E, A: its letter if the change broke it, a dash
    // if it still holds. Filling in free gives "-EA", since the Include lock doesn't name that
    // field.
    std::string brokenLocks;  // Include of the group, Exclude of it, All
  } cases[] = {
      {"outside the group", [&] { fillIn("free"); }, "-EA"},
      {"with two widgets", [&] { fillIn("group.a"); }, "I-A"},
      {"parent renamed",
       [&] {
         // The parent isn't signed for by itself, but its name is part of the full names group.a
         // and group.b, which now begin with "g".
         hostCos_DictPut(field("group"), atom("T"),
                         hostCos_NewString(hostPDModel_DocGetCosDoc(document), 0, "g", 1));
       },
       "I-A"},
      {"deleted", [&] { EXPECT_EQ(run("this.removeField('group.b')"), "undefined"); }, "I-A"},
      {"added", [&] { EXPECT_EQ(run("this.addField('later', 'signature', 0, [1, 9, 9, 1]).name"), "later"); },
       "---"},
  };
  std::string broken[std::size(cases)];
  for (const auto& [letter, lock] : {std::pair('I', kIncludeGroup), {'E', kExcludeGroup}, {'A', kAll}}) {
    openObjects(lockingForm(lock));
    ASSERT_EQ(signIn("first"), "true");
    // Each change starts from these bytes again, so that the changes don't add up.
    const std::string asSigned = contents(file);
    for (size_t i = 0; i < std::size(cases); ++i) {
      close();
      write(file, asSigned);
      open(file);
      cases[i].change();
      saveAndReopen();
      const i32 status = verify(field("first"));
      // A question mark stands for any other status and matches none of the expected strings.
      broken[i] += status == kSigValid ? '-' : status == kSigInvalid ? letter : '?';
    }
  }
  for (size_t i = 0; i < std::size(cases); ++i) EXPECT_EQ(broken[i], cases[i].brokenLocks) << cases[i].what;
}

TEST_F(Protection, OfACertificationOutlivesLaterSignaturesAndTheirLocks) {
  openObjects(lockingForm("", kIncludeGroup));
  ASSERT_EQ(signIn("first", "default"), "true");
  // At this level fields may be filled in and signed, but comments may not be added. Signing
  // second sets read-only flags on the group, and third is a wholly new field; the certification
  // has to accept both.
  EXPECT_EQ(run("this.addAnnot({type: 'Text', page: 0, rect: [1, 1, 9, 9]})"),
            "11: Operation not permitted: the document is certified");
  ASSERT_EQ(signIn("second"), "true");
  EXPECT_EQ(run("this.addField('third', 'signature', 0, [0, 0, 0, 0]).name"), "third");
  ASSERT_EQ(signIn("third"), "true");
  open(file);
  for (const char* name : {"first", "second", "third"}) EXPECT_EQ(verify(field(name)), kSigValid) << name;
}

// Nobody may show what the author has hidden.
TEST_F(Protection, OfACertificationOutlivesASignatureThatIsHiddenInOnePlace) {
  std::vector<std::string> form = lockingForm("");
  // Turns group.a into a signature field whose two widgets are objects 7 and 8. Flag 4 is Print
  // and 2 is Hidden, so changing 4 to 6 hides the second widget.
  form[5] = "<</FT/Sig/T(a)/Parent 5 0 R/Kids[7 0 R 8 0 R]>>";
  form[7].replace(form[7].find("/F 4"), 4, "/F 6");
  openObjects(form);
  ASSERT_EQ(signIn("first", "default"), "true");
  ASSERT_EQ(signIn("group.a"), "true");
  EXPECT_EQ(verify(field("first")), kSigValid);
}

// Fields of such a document are drawn anew when its page is shown.
TEST_F(Protection, AgainstAllChangesIsNotBrokenByLookingAtIt) {
  std::vector<std::string> form = lockingForm("");
  // The appearance starts as an empty stream, so a length above 0 later proves that showing the
  // page has drawn the field anew.
  form[3].insert(2, "/AP<</N 15 0 R>>");
  form.push_back("<</Subtype/Form/BBox[0 0 80 20]/Length 0>>\nstream\n\nendstream");
  openObjects(form);
  ASSERT_EQ(signIn("first", "allowNone"), "true");
  open(file);
  hostTest_DrawPage(hostQuenView_DocGetPageView(window));
  const auto drawn = [&] {
    return hostCos_StreamLength(entryOf(entryOf(field("free"), "AP", kCosDict), "N", kCosStream));
  };
  ASSERT_GT(drawn(), 0);
  // Asks about the certification alone: 1 means that the document is as certified, 0 that it was
  // changed.
  const auto isAsCertified = [&] {
    return hostVerane_VerifySigRefDict(atom("DocMDP"), signature("first"), reference("first", 0), nullptr);
  };
  EXPECT_EQ(verify(field("first")), kSigValid);
  EXPECT_EQ(isAsCertified(), 1);
  // Verifying must neither throw the new appearance away nor mark the document as changed.
  EXPECT_GT(drawn(), 0);
  EXPECT_FALSE(hostPDModel_DocGetFlags(document) & kDocNeedsSave);

  // The counterpart: a real change of the value is still noticed, so the new appearance isn't
  // excused by skipping the field altogether.
  hostQuenForm_FieldSetValue(hostQuenForm_DocGetFieldByName(document, "free"),
                             hostCos_NewString(hostPDModel_DocGetCosDoc(document), 0, "9", 1));
  EXPECT_EQ(isAsCertified(), 0);
}

// So are comments where only forms may be filled in. What is saved later is as it was signed too.
TEST_F(Protection, OfCommentsIsNotBrokenByLookingAtThem) {
  // Static, because the replaced function captures nothing and hands out its address.
  static _t_AnnotHandlerRec viewer;
  // Stands in for a viewer that makes a comment's appearance itself and puts a new, empty
  // dictionary in place of the signed one.
  viewer.newAppearance = [](_t_AnnotHandlerRec*, CosObj comment, u32*, _t_QVPageView*, CosObj*) {
    const CosObj look = hostCos_NewDict(hostCos_ObjGetDoc(comment), 0, 1);
    hostCos_DictPut(comment, atom("AP"), look);
  };
  hostTest_Replace(hostQuenView_GetAnnotHandlerByName,
                   [](Atom subtype) { return subtype == atom("Text") ? &viewer : nullptr; });
  std::vector<std::string> form = lockingForm("");
  const std::string comment = "<</Type/Annot/Subtype/Text", look = "/AP<</N 15 0 R>>";
  form[2].insert(form[2].find(comment) + comment.size(), look);
  form.push_back("<</Subtype/Form/BBox[0 0 9 9]/Length 0>>\nstream\n\nendstream");
  openObjects(form);
  ASSERT_EQ(signIn("first", "default"), "true");
  open(file);
  hostTest_DrawPage(hostQuenView_DocGetPageView(window));
  const char* const countModified =
      "this.getField('first').signatureGetModifications().annotsModified.length";
  EXPECT_EQ(run(countModified), "0");
  EXPECT_EQ(verify(field("first")), kSigValid);
  EXPECT_FALSE(hostPDModel_DocGetFlags(document) & kDocNeedsSave);

  // Filling in is allowed and makes a save necessary. The comment's new look is in memory by then,
  // and must not reach the file as a change to the comment.
  fillIn("free");
  saveAndReopen();
  EXPECT_EQ(verify(field("first")), kSigValid);
  EXPECT_EQ(run(countModified), "0");
}
