/*
 * Builds a file of several revisions and checks how the document's context counts them, finds
 * their ends and copies them out. A signature belongs to the revision that its byte range covers,
 * so addSigned is given the end of the latest revision, and append then writes the signature into
 * the next one. Further tests cover a copy that cannot be written, a copy that nobody drops, and
 * the one context that each open document has.
 */
#include "host/api/script.h"
#include "plugin/model/document/document_script.h"
#include "tests/plugin/model/fixture.h"

namespace {

class Revisions : public ModelTest {
 protected:
  // A field whose signature covers the file up to this end.
  static void addSigned(_t_PDDoc* document, const char* name, i64 end) {
    {
      const DocumentScript script(document);
      script.call("addField",
                  {script.value(name), script.value("signature"), script.value(0),
                   script.array({script.value(10), script.value(60), script.value(90), script.value(20)})});
    }
    CPDField* field = hostQuenForm_DocGetFieldByName(document, name);
    const CCosDoc cos(hostPDModel_DocGetCosDoc(document));
    const CCosDict signature = cos.newDict(4);
    signature.put(Contents_K, cos.newString("made by hand"));
    const CCosArray range = cos.newArray(4);
    // The second part has to stop exactly at end: for 1001 the range is 0, 500, 510, 491, and 510
    // + 491 = 1001. The ten bytes left out are where a range skips the signature's own contents.
    for (const i64 number : {i64{0}, end / 2, end / 2 + 10, end - end / 2 - 10})
      range.insert(range.size(), cos.newInteger(static_cast<i32>(number)));
    signature.put(ByteRange_K, range);
    hostQuenForm_FieldSetValue(field, signature);
    CVeraneDocument* context = gpMain->GetDoc(document);
    CVeraneSignature* object = context->FindSigField(hostQuenForm_FieldGetCosObj(field));
    // The object may have read the field while it was still unsigned, so its cache is dropped
    // before the context hears of the change.
    object->ResetCachedData();
    context->SigDidChange(object);
  }
};

}  // namespace

// Three revisions, the first of which is linearised and names an end near its beginning too.
TEST_F(Revisions, AreCountedFoundAndOpenedAgain) {
  const std::string path = copy("linearized.pdf");
  _t_PDDoc* document = open(path);
  CVeraneDocument* context = gpMain->GetDoc(document);
  ASSERT_TRUE(context);
  const std::string original = bytesOf(path);
  const i64 first = context->GetEOF();
  EXPECT_EQ(context->GetDisplayedRevEOF(0), first) << "unsigned";
  const std::string firstTitle = titleOf(document);

  addSigned(document, "Second", first);
  append(document, "second");
  const i64 second = context->GetEOF();
  addSigned(document, "Third", second);
  append(document, "third");

  EXPECT_EQ(context->GetNumRevisions(), 3);
  // One byte off still finds a revision, two bytes off do not.
  const struct {
    i64 end;
    bool found;
  } ends[] = {{first, true},      {second, true},      {context->GetEOF(), true}, {second + 1, true},
              {second - 1, true}, {second + 2, false}, {second - 2, false},       {second / 2, false}};
  for (const auto& each : ends) EXPECT_EQ(context->VerifyEOF(each.end), each.found) << each.end;

  ASSERT_EQ(context->NumSigs(), 2);
  // The highest signature is "Third": it covers the file up to second and so belongs to revision
  // 2, though it is stored in revision 3.
  CVeraneSignature* highest = context->GetHighSig();
  ASSERT_TRUE(highest);
  EXPECT_EQ(CQSText(highest->GetFieldTitle()), CQSText(CCosDict(highest->GetField()).get(T_K)));
  EXPECT_EQ(highest->GetSignatureValue()->GetEOF(), second);
  EXPECT_EQ(highest->GetRevisionNum(), 2);
  EXPECT_EQ(highest->GetDisplayedRevisionNum(), 2);
  EXPECT_EQ(context->GetDisplayedNumRevisions(), 3) << "two signed, and what came after them";
  EXPECT_EQ(context->GetDisplayedRevEOF(1), first);
  // With signatures present the displayed revisions count from 1, so 0 throws; in the unsigned
  // document above, 0 gave the end of the file.
  EXPECT_THROW(context->GetDisplayedRevEOF(0), HostError);
  EXPECT_EQ(context->GetDisplayedRevEOF(3), context->GetEOF());
  EXPECT_TRUE(context->ModifiedAfterSig(highest));

  // Both signatures were written after first, so the copy has none and equals the original file
  // byte for byte.
  CVeraneDocument* copy = context->BuildDocCopy(first, true);
  ASSERT_TRUE(copy);
  _t_PDDoc* const copied = *copy;
  // Read while the copy is open, since dropping it from the cache closes the document and deletes
  // the file.
  const std::string copyPath = CQSPathName(hostPDModel_DocGetFile(copied)).diPath();
  EXPECT_EQ(titleOf(copied), firstTitle);
  EXPECT_TRUE(copy->IsTemp());
  EXPECT_EQ(copy->NumSigs(), 0);
  EXPECT_EQ(bytesOf(copyPath), original);
  EXPECT_EQ(std::filesystem::status(copyPath).permissions(),
            std::filesystem::perms::owner_read | std::filesystem::perms::owner_write);
  gpMain->RemoveDocFromCache(copied);
  EXPECT_FALSE(CPDDoc(copied).isValid());
  EXPECT_FALSE(std::filesystem::exists(copyPath));

  _t_QSFileRec* file = highest->GenerateSignedVersionQSFile();
  ASSERT_TRUE(file);
  // Closing this file deletes it, so its path and bytes are read before that.
  const std::string filePath = CQSPathName(file).diPath();
  EXPECT_EQ(bytesOf(filePath), bytesOf(path).substr(0, static_cast<size_t>(second)));
  hostQuenSupport_FileClose(file);
  EXPECT_FALSE(std::filesystem::exists(filePath));
  hostPDModel_DocClose(document);
}

TEST_F(Revisions, ThatCannotBeWrittenLeaveNothingBehind) {
  _t_PDDoc* document = open(copy("two_pages.pdf"));
  CVeraneDocument* context = gpMain->GetDoc(document);
  const auto files = [] {
    return std::distance(std::filesystem::directory_iterator(host::temporaryFolder()), {});
  };
  const auto before = files();
  // The failed copy must return null, log an error and leave no partial file, which the number of
  // files before and after shows.
  host::failFileWrite(1);
  EXPECT_FALSE(context->BuildDocCopy(context->GetEOF(), true));
  EXPECT_TRUE(gpMain->GetErrorHandler()->ErrorLogged());
  EXPECT_FALSE(context->BuildDocCopyQSFile(-1)) << "nothing was signed";
  EXPECT_EQ(files(), before);
  hostPDModel_DocClose(document);
}

// The host tells everybody that the copy's document closes, also the plug-in that is just ending.
TEST_F(Revisions, ThatNobodyDroppedGoWithThePlugIn) {
  CVeraneDocument* context = gpMain->GetDoc(open(copy("two_pages.pdf")));
  // Nothing here drops the copy or closes its source, so the teardown that follows is part of the
  // test.
  EXPECT_TRUE(context->BuildDocCopy(context->GetEOF(), true));
}

// The context of a document is one object, from when it is first asked for until the document closes.
TEST_F(Revisions, BelongToDocumentsThatAreKeptOnceEach) {
  const std::string path = copy("two_pages.pdf");
  // One path opened three times gives three documents, and each has a context of its own: the path
  // does not matter.
  _t_PDDoc* documents[] = {open(path), open(path), open(path)};
  CVeraneDocument* contexts[3];
  std::transform(std::begin(documents), std::end(documents), contexts,
                 [](_t_PDDoc* document) { return gpMain->GetDoc(document); });
  for (const i32 i : {1, 0, 2, 0}) EXPECT_EQ(gpMain->GetDoc(documents[i]), contexts[i]);
  // This is a second object made for the same document, so IsCached has to go by the document and
  // not by the object's address.
  EXPECT_TRUE(gpMain->IsCached(std::make_unique<CVeraneDocument>(documents[1]).get()));

  // The middle one closes first, to show that its neighbours keep their contexts.
  hostPDModel_DocClose(documents[1]);
  EXPECT_FALSE(gpMain->FindDoc(documents[1]));
  EXPECT_EQ(gpMain->FindDoc(documents[0]), contexts[0]);
  EXPECT_EQ(gpMain->FindDoc(documents[2]), contexts[2]);
  hostPDModel_DocClose(documents[0]);
  hostPDModel_DocClose(documents[2]);
}
