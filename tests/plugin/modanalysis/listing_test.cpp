// The counters and lists that other plug-ins and scripts get.
#include "host/test/script_driver.h"
#include "plugin/modanalysis/objects/object_sets.h"
#include "tests/plugin/modanalysis/fixture.h"
#include "tests/support/signing.h"

namespace {

using namespace signed_form;

// Compares what is listed since the signature in two ways: as the structures that other plug-ins
// get from summarize(), and as the text that askScript() makes of the script method's result. A
// test first writes its updates into form, then apply() ends the revision and loads it, and only
// then can the document be asked. Some tests also change the open document or compare the
// verdicts, which tell whether the changes are allowed rather than what they are.
class Listing : public AnalysisTest {
 protected:
  // All the updates go into one revision, on top of what earlier edits left in form. With an empty
  // list the form is loaded as it stands.
  void apply(std::initializer_list<const char*> updates) {
    for (const char* update : updates) laterUpdate(update).write(form);
    load(form.endRevision().bytes());
  }
  // Looked up again each time, since load() replaces the document.
  CPDField* field(const char* name) const { return hostQuenForm_DocGetFieldByName(document, name); }
  bool summarize() {
    return hostVeranePriv_GetDetailedChangesSummary(document, hostQuenForm_FieldGetCosObj(field("signed")),
                                                    &details, &counters);
  }

  // Each with the kinds of its changes, and a mark when they were all allowed.
  std::string fields() const {
    std::string all;
    for (const auto& entry : std::span(details.fields, static_cast<size_t>(details.numFields))) {
      all += utf8(entry.name) + ':' + utf8(entry.fieldType) + ':';
      // The digits are 0 for created, 1 for deleted, 2 for modified and 3 for filled in. So
      // name:Tx:32 was filled in and modified, and not all of it was allowed.
      for (i32 i = 0; i < entry.numChanges; ++i) all += std::to_string(entry.changes[i].modType);
      all += entry.allowedOnly ? "+ " : " ";
    }
    return all;
  }

  // What isn't 0 or empty.
  std::string askScript(const char* name = "signed") const {
    // Empty lists turn into an empty string and drop out together with the zeros. concat() makes a
    // list of a single value too, so that a count gives numPagesCreated=1. Angle brackets mark
    // real objects, as opposed to text.
    const std::string script =
        "var all = this.getField('" + std::string(name) + R"(').signatureGetModifications();
        Object.keys(all).filter(function(key) { return String(all[key]) != "" && all[key] !== 0; }).map(function(key) {
          return key + "=" + [].concat(all[key]).map(function(one) { return one.name ? "<" + one.name + ">" : one; });
        }).join("; "))";
    std::string result;
    hostTest_RunScript("Console", "Exec", document, script.c_str(), &result);
    return result;
  }

  // Filled by summarize(), so a test reads these after that has returned true.
  _t_DetailedModSummary details;
  _t_ModificationSummary counters;
};

TEST_F(Listing, HasFieldsUnderEachKindOfChange) {
  apply({"filled in and enlarged", "filled in above its widget", "a locked field removed",
         "an invisible signature"});
  ASSERT_TRUE(summarize());
  // The entries are in the order of the names, not of the updates. The field name counts twice,
  // once as filled in and once as modified.
  EXPECT_EQ(fields(), "address:Tx:3+ name:Tx:32 second:Sig:0+ total:Tx:1 ");
  EXPECT_EQ(std::tuple(counters.formFieldsCreated, counters.formFieldsDeleted, counters.formFieldsFilledIn,
                       counters.formFieldsModified),
            std::tuple(1u, 1u, 2u, 1u));
  EXPECT_EQ(details.fields[1].pageIndex, 1);
  // The removed field comes as text, for there is no longer an object to hand out.
  EXPECT_EQ(askScript(),
            "formFieldsCreated=<second>; formFieldsDeleted=total : Tx; formFieldsModified=<name>; "
            "formFieldsFilledIn=<address>,<name>");
}

TEST_F(Listing, SaysWhichObjectOfAFieldChanged) {
  apply({"the script of a field above its widget"});
  ASSERT_TRUE(summarize());
  ASSERT_EQ(fields(), "address:Tx:22 ");
  // One field can have several entries. Here the first has no path, and the second tells which
  // object differs and how to get there from the catalog.
  const _t_OneFormFieldChange& found = details.fields[0].changes[1];
  EXPECT_EQ(details.fields[0].changes[0].path, nullptr);
  EXPECT_STREQ(found.path, "Catalog->QuenForm->Fields->[6]->");
  EXPECT_EQ(found.changedObj, hostQuenForm_FieldGetCosObj(field("address")));
  EXPECT_EQ(std::tuple(found.hasDetail, found.changedObjModType, found.typeCode),
            std::tuple(1, kModModified, 0x12u));
}

TEST_F(Listing, HasComments) {
  apply({"a comment added", "a frame filled with white", "a direct comment changed",
         "a comment removed and freed"});
  ASSERT_TRUE(summarize());
  EXPECT_EQ(std::tuple(counters.annotsCreated, counters.annotsDeleted, counters.annotsModified),
            std::tuple(1u, 1u, 2u));
  ASSERT_EQ(details.numAnnots, 4);
  EXPECT_EQ(
      std::tuple(details.annots[3].objectNumber, details.annots[3].modType, details.annots[3].pageIndex),
      std::tuple(kComment, kModDeleted, 1));
  // Two comments come as text although they are still in the document. The middle part, where
  // others have their name, is empty for them.
  EXPECT_EQ(
      askScript(),
      "annotsCreated=<new>; annotsDeleted=Bob : remark : FreeText; annotsModified= :  : Text, :  : Square");
}

TEST_F(Listing, HasPages) {
  laterUpdate("a page spawned").write(form);
  // These edits need the update before them, for the count is 4 only once it has added its page.
  // Dropping a spawned page makes it 3 again, and swapping the second page for the spare one
  // leaves it there.
  form.edit(kPages, ref(kSpawnedPage), "")
      .edit(kPages, ref(kSecondPage), ref(kSparePage))
      .edit(kPages, "Count 4", "Count 3");
  apply({"content"});
  ASSERT_TRUE(summarize());
  // Spawned pages are counted apart from the others, so five counts of 1 make up the five entries
  // below.
  EXPECT_EQ(std::tuple(counters.numPagesCreated, counters.numPagesDeleted, counters.numPagesModified,
                       counters.spawnedPagesCreated, counters.spawnedPagesDeleted),
            std::tuple(1u, 1u, 1u, 1u, 1u));
  ASSERT_EQ(details.numPages, 5);
  EXPECT_EQ(details.pages[0].templateName, nullptr);
  EXPECT_STREQ(details.pages[2].templateName, "Sheet");
  EXPECT_TRUE(details.pages[2].allowedOnly);
  EXPECT_EQ(askScript(),
            "numPagesCreated=1; numPagesDeleted=1; formFieldsCreated=<P2>; numPagesModified=1; "
            "spawnedPagesCreated=Sheet; "
            "spawnedPagesDeleted=Sheet");
}

TEST_F(Listing, HasAttachments) {
  // Ends a revision of its own, so that a and b are there at the point from which the list starts.
  // The signature is older, which is why the listing below is made by hand with this end.
  form.edit(kCatalog, "(terms)", "(a)<</F(direct.txt)>>(b)<</F(gone.txt)>>(terms)").endRevision();
  const i64 end = std::ssize(form.bytes());
  form.edit(kCatalog, "(b)<</F(gone.txt)>>", "(c)" + ref(kNew + 9)).put(kNew + 9, "<</F(new.txt)>>");
  apply({"an attachment", "a layer switched", "an action on opening", "validation data"});
  CVeraneDocModAnalysisContext listing(document, end, kMDPComments, ModAnalysisType::kListing);
  std::string all;
  const _t_DetailedModSummary& summary = *listing.GetDetailedModSummary();
  for (const auto& file : std::span(summary.attachments, summary.numAttachments))
    all += utf8(file.name) + ':' + std::to_string(file.modType) + ' ';
  // The attachment a stayed the same and isn't listed.
  EXPECT_EQ(all, "new.txt:0 terms.txt:2 gone.txt:1 ");
  EXPECT_EQ(askScript(), "documentChanges=actions,attachments,layers");
}

TEST_F(Listing, SeesUnsavedChanges) {
  apply({});
  ASSERT_TRUE(summarize());
  EXPECT_TRUE(!details.fields && !details.annots && !details.pages && !details.attachments &&
              !counters.numMiscChanges);
  EXPECT_EQ(askScript(), "");

  // Set in the open document and not saved, so the listing can't go by the file alone.
  hostQuenForm_FieldSetValue(field("name"), CCosDoc(hostPDModel_DocGetCosDoc(document)).newString("Eve"));
  ASSERT_TRUE(summarize());
  EXPECT_EQ(fields(), "name:Tx:3+ ");
  EXPECT_EQ(askScript(), "formFieldsFilledIn=<name>");
  EXPECT_EQ(verdictsSince(form.firstEnd()), "-+++");
}

TEST_F(Listing, HasWhatOnlyOtherReadersFind) {
  apply({"a comment taken back"});
  ASSERT_TRUE(summarize());
  // The comment came and went after the signature. The counters have it as created, it is on no
  // page, hence the -1, and the script has a separate list for it.
  EXPECT_EQ(counters.annotsCreated, 1u);
  EXPECT_EQ(details.annots[0].pageIndex, -1);
  EXPECT_EQ(askScript(), "annotsCreatedAndDeleted= : new : Text");

  hostQuenForm_FieldSetValue(field("name"), CCosDoc(hostPDModel_DocGetCosDoc(document)).newString("Eve"));
  EXPECT_EQ(askScript(), "formFieldsFilledIn=<name>; annotsCreatedAndDeleted= : new : Text");
  // The question mark is due to the comment: the same value alone gives a plus there in
  // SeesUnsavedChanges.
  EXPECT_EQ(verdictsSince(form.firstEnd()), "-?++");
}

TEST_F(Listing, FollowsFiftyRevisions) {
  // Each round takes two numbers, one for the comment and one for pack(), so 100 numbers make 50
  // revisions.
  for (int number = kNew; number < kNew + 100; number += 2)
    form.edit(kPage, "]>>", ref(number) + "]>>")
        .put(number, "<</Subtype/Text/Rect[0 0 9 9]>>")
        .pack(number + 1, {kPage})
        .endRevision();
  apply({});
  ASSERT_TRUE(summarize());
  EXPECT_EQ(counters.annotsCreated, 50u);
  EXPECT_EQ(verdictsSince(form.firstEnd()), "--++");
}

TEST_F(Listing, OutlastsMethodsThatTheDocumentReplaced) {
  apply({"filled in above its widget", "a comment added"});
  // The signature is fetched before getField is replaced. The replacement tries to change the
  // document in the middle of the listing and then fails. A code in refusal therefore proves both
  // that it ran and that the change was turned down.
  const char* const script = R"(
      var signature = this.getField("signed"), doc = this, refusal;
      this.getField = this.getAnnot = function() {
        try { doc.flattenPages(); } catch (error) { refusal = error.code; }
        throw new Error("not here");
      };
      var all = signature.signatureGetModifications();
      JSON.stringify([all.formFieldsFilledIn[0] === null, all.annotsCreated[0], refusal]))";
  std::string result;
  hostTest_RunScript("Console", "Exec", document, script, &result);
  // Without getField the field's entry is null, while the annotation falls back to its text.
  EXPECT_EQ(result, R"([true," : new : Redact",11])");
}

TEST_F(Listing, IsRefusedRatherThanEmpty) {
  apply({"objects without cross-references"});
  EXPECT_FALSE(summarize());
  // The messages tell apart changes that can't be listed, a signature field that isn't signed, and
  // a field of another kind.
  EXPECT_EQ(askScript(), "14: The changes since this signature can't be told");
  EXPECT_EQ(askScript("free"), "14: Not a signed signature field");
  EXPECT_EQ(askScript("name"), "14: Not a valid signature field");
}

TEST_F(Listing, CanDoWithoutTheHostsListOfChanges) {
  // Written before apply() adds to form, or both documents would be the same.
  std::ofstream(folder_ + "/signed.pdf", std::ios::binary) << form.bytes();
  _t_PDDoc* const before = open(folder_ + "/signed.pdf");
  apply({"a comment added", "a comment removed and freed"});
  const auto sets = modanalysis::BuildInterestingObjectsList(hostPDModel_DocGetCosDoc(document),
                                                             hostPDModel_DocGetCosDoc(before));
  EXPECT_EQ(sets.newObjects, (modanalysis::ObjectIDs{{kNew, 0}}));
  // The comment's appearance went with it. The page that lost them was only changed, so it is in
  // neither set.
  EXPECT_EQ(sets.deletedObjects, (modanalysis::ObjectIDs{{kComment, 0}, {kCommentLook, 0}}));
  // TearDown() releases just the member document.
  hostPDModel_DocRelease(before);
}

}  // namespace
