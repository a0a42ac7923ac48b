// Which updates a certification and a lock let pass.
#include "host/api/auditor.h"
#include "host/api/script.h"
#include "host/api/xfa.h"
#include "tests/plugin/modanalysis/fixture.h"
#include "tests/support/signing.h"

namespace {

class Verdicts : public AnalysisTest, public testing::WithParamInterface<LaterUpdates> {};

TEST_P(Verdicts, AreThoseOfTheTable) {
  for (const LaterUpdate& update : GetParam().updates) {
    load(withUpdate(form, update.what));
    EXPECT_EQ(verdictsSince(form.firstEnd()), update.verdicts) << update.what;
  }
}

// The printed parameter becomes part of the test's name, so each LaterUpdates has to print as a
// distinct word of letters, digits and underscores.
INSTANTIATE_TEST_SUITE_P(Updates, Verdicts, testing::ValuesIn(laterUpdates()),
                         testing::PrintToStringParamName());

using namespace signed_form;

// An empty name means that the level allows the update. The first two rows differ only in the
// level: filling in passes at kMDPComments and is named as the refused change at kMDPNoChanges.
TEST_F(AnalysisTest, NamesAChangeThatIsNotAllowed) {
  const struct {
    const char* update;
    VRMDPType level;
    std::string named;
  } cases[] = {
      {"filled in", kMDPComments, ""},
      {"filled in", kMDPNoChanges, "a field filled in or signed"},
      {"a locked field moved", kMDPComments, "a field changed by more than filling it in"},
      {"a locked field removed", kMDPComments, "a removed field"},
      {"an unsigned signature field", kMDPComments, "a new field"},
      {"a visible signature", kMDPComments, "a visible signature in a new field"},
      {"a comment added", kMDPFillAndSign, "a change to its comments or links"},
      {"a widget without a field", kMDPComments, "an annotation that is more than a comment"},
      {"a page removed", kMDPComments, "a change to its pages"},
      {"a bookmark", kMDPComments, "a change to its bookmarks"},
  };
  for (const auto& [update, level, named] : cases) {
    load(withUpdate(form, update));
    // DoModAnalysis is not called first, so GetRefusedChange has to give its answer without that.
    CVeraneDocModAnalysisContext analysis(document, static_cast<i64>(form.firstEnd()), level,
                                          ModAnalysisType::kDocMDP);
    EXPECT_EQ(utf8(analysis.GetRefusedChange()), named) << update;
  }
}

TEST_F(AnalysisTest, KeepsEarlierSignatures) {
  form.add(kFree, "/V" + ref(kNew)).sign(kNew).endRevision();
  const size_t end = form.bytes().size();
  // Three ways to lose the first signature: its field drops the value, points to a newly made
  // signature, or leaves both form and page. The new one is kNew + 1 because kNew already holds
  // the second signature, which lies before the compared end.
  for (HandMadePdf forged : {HandMadePdf(form).edit(kSigned, "/V" + ref(kSignature), ""),
                             HandMadePdf(form).edit(kSigned, ref(kSignature), ref(kNew + 1)).sign(kNew + 1),
                             HandMadePdf(form).edit(kForm, ref(kSigned), "").edit(kPage, ref(kSigned), "")}) {
    load(forged.endRevision().bytes());
    EXPECT_EQ(verdictsSince(end), "---+");
  }
}

// The reference to the other object is written before the end and stays as it is. What changes
// later is the object it leads to, which is also the catalog, a page or a comment. In the third
// row the catalog is its own /AA dictionary, so a /WP entry added to the catalog becomes an action
// of the document.
TEST_F(AnalysisTest, FindsActionsInObjectsThatAreSomethingElseToo) {
  const std::string script = "/S/JavaScript/JS(1)";
  const struct {
    int holder;
    const char* key;
    int disguised;
    std::string gained;
  } cases[] = {
      {kCatalog, "/OpenAction", kCatalog, script},          {kCatalog, "/OpenAction", kComment, script},
      {kCatalog, "/AA", kCatalog, "/WP<<" + script + ">>"}, {kPage, "/AA", kPage, "/O<<" + script + ">>"},
      {kName, "/AA", kComment, "/K<<" + script + ">>"},
  };
  for (const auto& [holder, key, disguised, gained] : cases) {
    HandMadePdf prepared = form;
    const size_t end = prepared.add(holder, key + ref(disguised)).endRevision().bytes().size();
    load(prepared.add(disguised, gained).endRevision().bytes());
    EXPECT_EQ(verdictsSince(end), "---+") << key << " of " << holder;
  }
}

TEST_F(AnalysisTest, LetsOnlyTheDataOfXFAChange) {
  form.add(kForm, "/XFA[(template)" + ref(kNew) + "(datasets)" + ref(kNew + 1) + "]");
  form.put(kNew, streamOf("", "<template/>")).put(kNew + 1, streamOf("", "<data/>")).endRevision();
  // Measures from the end of form as it stands at the call, so a revision added to form in between
  // counts as old.
  const auto verdictsOn = [&](HandMadePdf changed) {
    load(changed.endRevision().bytes());
    return verdictsSince(form.bytes().size());
  };
  const auto withOtherData = [&] { return HandMadePdf(form).edit(kNew + 1, "data", "DATA"); };
  const auto withOtherTemplate = [&] { return HandMadePdf(form).edit(kNew, "template", "TEMPLATE"); };
  const auto withOtherPage = [&] { return HandMadePdf(form).edit(kContent, "100", "900"); };
  EXPECT_EQ(verdictsOn(withOtherData()), "-+++");
  EXPECT_EQ(verdictsOn(withOtherTemplate()), "---+");
  const HandMadePdf plain = form;
  // Written as a revision of form itself, this entry lies before the compared end: the form was
  // dynamic already.
  form.add(kCatalog, "/NeedsRendering true").endRevision();
  EXPECT_EQ(verdictsOn(withOtherData()), "-??+") << "the lock's own check refuses such a form";
  EXPECT_EQ(verdictsOn(withOtherPage()), "---+");
  form = plain;

  // The same questions again with the XFA table fetched. For a form that is not dynamic the
  // answers stay as they were.
  hostTest_SetTable("XFA", 2, 1);
  gXFAHFT = hostCore_GetFunctionTable(XFA_K, 2);
  EXPECT_EQ(verdictsOn(withOtherData()), "-+++");
  EXPECT_EQ(verdictsOn(withOtherTemplate()), "---+");
  // Nobody gets the short cut of dynamic forms by making the form one.
  EXPECT_EQ(verdictsOn(withOtherPage().add(kCatalog, "/NeedsRendering true")), "---+");

  form.add(kCatalog, "/NeedsRendering true").endRevision();
  // With the table, another template in a dynamic form fails all four verdicts, while changed page
  // contents, which gave "---+" without it, pass all four.
  EXPECT_EQ(verdictsOn(withOtherTemplate()), "----");
  EXPECT_EQ(verdictsOn(withOtherPage()), "++++");
  CVeraneDocModAnalysisContext listing(document, std::ssize(form.bytes()), kMDPComments,
                                       ModAnalysisType::kListing);
  EXPECT_TRUE(listing.GetDetailedModSummary()->isDynamicXFA);
  EXPECT_STREQ(listing.GetDocumentChanges().at(0), "XFA");
}

TEST_F(AnalysisTest, FollowsLongChainsAndRings) {
  constexpr int kLength = 5000;
  // The last object leads back to the first, so a walk along /Next meets no end of its own accord.
  const auto putRing = [&](int first) {
    for (int i = 0; i < kLength; ++i)
      form.put(first + i, "<</S/Named/Next" + ref(first + (i + 1) % kLength) + ">>");
  };
  putRing(1000);
  const size_t end = form.add(kCatalog, "/OpenAction" + ref(1000)).endRevision().bytes().size();
  // The second ring takes the numbers 6000 to 10999 and says the same as the first, 1000 to 5999.
  // Moving /OpenAction to it must therefore be allowed.
  putRing(1000 + kLength);
  load(form.edit(kCatalog, ref(1000), ref(1000 + kLength)).endRevision().bytes());
  const auto verdict = [&] {
    return CVeraneDocModAnalysisContext(document, static_cast<i64>(end), kMDPFillAndSign,
                                        ModAnalysisType::kDocMDP)
        .DoModAnalysis();
  };
  EXPECT_EQ(verdict(), ModAnalysisResult::kAllowed);
  // 999 + 2 * 5000 is 10999, the last link of the new ring. A walk that gave up early would miss
  // the launch action there.
  load(form.edit(999 + 2 * kLength, "Named", "Launch").endRevision().bytes());
  EXPECT_EQ(verdict(), ModAnalysisResult::kDisallowed);
}

TEST_F(AnalysisTest, FailsWithoutWhatItNeeds) {
  load(withUpdate(form, "filled in"));
  // Without this table two verdicts stay open as "?", but the first and the last are still
  // reached.
  gAuditorHFT = nullptr;
  EXPECT_EQ(verdictsSince(form.firstEnd()), "-??+");

  // When opening a document fails with a file error no verdict is reached, and the host setting
  // checked below must still be on afterwards.
  hostTest_Replace(hostPDModel_DocOpenLike, [](auto...) -> _t_PDDoc* { throw HostError{kErrFileIO}; });
  EXPECT_EQ(verdictsSince(form.firstEnd()), "????");
  EXPECT_TRUE(hostJV_GetEnabled());
  EXPECT_EQ(verdictsSince(std::filesystem::file_size(folder_ + "/form.pdf")), "++++") << "that needs no copy";
}

}  // namespace
