// The counters and lists of what changed.
#include "tests/plugin/modanalysis/fixture.h"
#include "tests/support/signing.h"

namespace {

using namespace signed_form;

// The analysis is kept as a member, so it still exists while a test reads the reference that
// listing returns.
class Summaries : public AnalysisTest {
 protected:
  const _t_DetailedModSummary& listing(const std::string& bytes) {
    // The previous analysis was built on the document that load is about to replace, so it goes
    // first.
    analysis.reset();
    load(bytes);
    analysis.emplace(document, static_cast<i64>(form.firstEnd()), kMDPComments, ModAnalysisType::kListing);
    return *analysis->GetDetailedModSummary();
  }
  // gtest runs TearDown before it destroys members, so without this reset the analysis would
  // outlive what the base class takes down.
  void TearDown() override {
    analysis.reset();
    AnalysisTest::TearDown();
  }

  std::optional<CVeraneDocModAnalysisContext> analysis;
};

TEST_F(Summaries, CountEachKindOfChange) {
  using Counters = _t_ModificationSummary;
  // Each update is paired with the one counter that it has to raise to 1; the loop does not look
  // at the others.
  const std::pair<const char*, u32 Counters::*> cases[] = {
      {"filled in", &Counters::formFieldsFilledIn},
      {"a new text field", &Counters::formFieldsCreated},
      {"a locked field removed", &Counters::formFieldsDeleted},
      {"a locked field moved", &Counters::formFieldsModified},
      {"a comment added", &Counters::annotsCreated},
      {"a comment changed", &Counters::annotsModified},
      {"a comment removed and freed", &Counters::annotsDeleted},
      {"a spare page put in", &Counters::numPagesCreated},
      {"content", &Counters::numPagesModified},
      {"a page spawned", &Counters::spawnedPagesCreated},
  };
  for (const auto& [update, counter] : cases) {
    listing(withUpdate(form, update));
    EXPECT_EQ(analysis->GetModSummary()->*counter, 1u) << update;
  }
  // Objects written again without a change must leave all ten counters at 0, so one listing serves
  // the whole loop.
  listing(withUpdate(form, "rewritten, but equal"));
  for (const auto& [update, counter] : cases) {
    EXPECT_EQ(analysis->GetModSummary()->*counter, 0u) << update;
  }
}

// Its widget, which is still shown, only knows the last part of the name.
TEST_F(Summaries, NameAFieldThatLeftTheFormInFull) {
  form.edit(kForm, ref(kName), ref(kNew)).add(kName, "/Parent" + ref(kNew));
  form.put(kNew, "<</T(group)/Kids[" + ref(kName) + "]>>").endRevision();
  // The grouping belongs to the revision that ends here. The next one only takes the group out of
  // the form, so a single field counts as changed, and its name has to be joined from the group's
  // part and its own.
  const i64 end = std::ssize(form.bytes());
  load(form.edit(kForm, ref(kNew), "").endRevision().bytes());
  analysis.emplace(document, end, kMDPComments, ModAnalysisType::kListing);
  const _t_DetailedModSummary& details = *analysis->GetDetailedModSummary();
  ASSERT_EQ(details.numFields, 1);
  EXPECT_EQ(utf8(details.fields[0].name), "group.name");
  EXPECT_EQ(details.fields[0].changes[0].modType, kModDeleted);
}

TEST_F(Summaries, NameAttachmentsThatCameWentOrWereRewritten) {
  const std::string terms = "(terms)" + ref(kFileSpec);
  // "more" stands before "terms" because the names in a PDF name tree are sorted. The last case
  // leaves the name and its reference alone and changes only the object kAttachment.
  const std::pair<HandMadePdf, VRModType> cases[] = {
      {HandMadePdf(form).put(kNew, "<</F(more.txt)>>").edit(kCatalog, terms, "(more)" + ref(kNew) + terms),
       kModCreated},
      {HandMadePdf(form).edit(kCatalog, terms, ""), kModDeleted},
      {HandMadePdf(form).edit(kAttachment, "30", "90"), kModModified},
  };
  for (auto [pdf, kind] : cases) {
    const _t_DetailedModSummary& details = listing(pdf.endRevision().bytes());
    ASSERT_EQ(details.numAttachments, 1) << kind;
    EXPECT_EQ(details.attachments[0].modType, kind);
  }
}

}  // namespace
