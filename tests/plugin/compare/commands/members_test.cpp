// Comparisons that scripts ask for.
#include "plugin/compare/commands/compare_members.h"
#include "tests/plugin/compare/fixture.h"
#include "tests/plugin/script/scripts.h"

namespace {

using CompareMembers = Comparing;

TEST_F(CompareMembers, AnswerReportsAndVerdictsOrSayWhatIsWrong) {
  openBoth({{linesOfText({"one"})}}, {{linesOfText({"two"})}});
  write("copy.pdf", {{linesOfText({"one"})}});
  {
    const CJV::Object feat("Feat");
    feat.setPreciseCallProc("opened", method<CompareOpenedDocuments>);
    feat.setPreciseCallProc("bitmaps", method<CompareDocBitmaps>);
    feat.setPreciseCallProc("identical", method<AreDocsIdentical>);
    feat.setPreciseCallProc("hashes", method<CompareSelectiveHash>);
    global("feat") = feat;
    global("newer") = CJV::docObject(b);
  }
  run(("var a = '" + folder_ +
       "/a.pdf', b = a.replace('/a.pdf', '/b.pdf'), copy = a.replace('/a.pdf', '/copy.pdf')")
          .c_str());
  const std::pair<const char*, const char*> cases[] = {
      {"typeof App.compareDocuments(feat, a, b).getField", "function"},
      {"Security.compareDocuments({}, a, b)", "1: Feat"},
      {"App.compareDocuments(feat, a, b + 'x')", "12: File not Found"},
      {"typeof feat.opened(feat, this, newer).getField", "function"},
      {"feat.opened(feat, this, {})", "1: Doc"},
      {"typeof feat.bitmaps(feat, a, b, 2).getField", "function"},
      {"[feat.identical(feat, a, b, 7), feat.identical(feat, a, copy, 1)].join()", "false,true"},
      {"[feat.hashes(a, b), feat.hashes(a, copy)].join()", "false,true"},
  };
  for (const auto& [script, answer] : cases) EXPECT_EQ(run(script, a), answer) << script;
  EXPECT_TRUE(run("App.compareDocuments(feat, a, b)", a, "Doc", "Open").starts_with("11"));
}

}  // namespace
