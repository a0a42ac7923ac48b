// What the commands append to a file is what they accept behind a signature.
#include "tests/program/fixture.h"
#include "tests/support/document_text.h"
#include "tests/support/what_is_odd.h"

namespace {

std::vector<std::string> soundFiles() {
  std::vector<std::string> names;
  for (const auto& entry : std::filesystem::directory_iterator(TEST_FILES))
    if (entry.path().extension() == ".pdf" && entry.path().stem() != "password")
      names.push_back(entry.path().stem());
  return names;
}

class OwnUpdates : public Program, public testing::WithParamInterface<std::string> {
 protected:
  void expectAccepted(const std::string& before, const std::string& after) const {
    const std::string old = bytesIn(file(before)), grown = bytesIn(file(after));
    ASSERT_TRUE(grown.size() > old.size() && grown.starts_with(old)) << after;
    EXPECT_EQ(whatIsOdd(hostPDModel_DocGetCosDoc(open(file(after)).get()), old.size()), "") << after;
  }
};

TEST_P(OwnUpdates, AreAccepted) {
  write(file("old.pdf"), bytesIn(TEST_FILES "/" + GetParam() + ".pdf"));
  write(file("script.js"), R"(
      this.addField(this.getField('first') ? 'second' : 'first', 'signature', 0, [72, 120, 372, 60]);
      this.addAnnot({type: 'FreeText', page: 0, rect: [1e-17, 200, 300, 300], contents: '1 0 obj trailer<<'});
      )");
  ASSERT_EQ(verane("run old.pdf script.js --save prepared.pdf").errors, "");
  expectAccepted("old.pdf", "prepared.pdf");

  ASSERT_EQ(sign("prepared.pdf once.pdf --field first").errors, "");
  ASSERT_EQ(verane("run once.pdf script.js --save commented.pdf").errors, "");
  ASSERT_EQ(sign("commented.pdf twice.pdf --field second --reason '1 0 obj'").errors, "");
  write(file("other.pdf"), pdfOf(DocumentText{{linesOfText({"1 0 obj"})}}));
  for (const std::string how : {"--sensitivity coarse", "--text"}) {
    EXPECT_EQ(verane("compare other.pdf twice.pdf report.pdf --replace --consolidated " + how).status, 1)
        << how;
    expectAccepted("once.pdf", "report.pdf");
  }
}

INSTANTIATE_TEST_SUITE_P(Files, OwnUpdates, testing::ValuesIn(soundFiles()),
                         [](const auto& info) { return info.param; });

}  // namespace
