// What `verane compare` says and writes.
#include "tests/program/fixture.h"

namespace {

class CompareCommand : public Program {
 protected:
  CompareCommand() {
    for (const std::string amount : {"100", "900"}) {
      const std::string content =
          "BT /F 12 Tf 20 60 Td (Pay " + amount + " to Ada within thirty days of this very day) Tj ET";
      const std::string objects[] = {
          "<</Type/Catalog/Pages 2 0 R>>", "<</Type/Pages/Kids[3 0 R]/Count 1>>",
          "<</Type/Page/Parent 2 0 R/MediaBox[0 0 400 99]/Contents 4 0 "
          "R/Resources<</Font<</F<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>>>>>>>",
          "<</Length " + std::to_string(content.size()) + ">>\nstream\n" + content + "\nendstream"};
      writePdf(file(amount + ".pdf"), "1.7", objects);
    }
  }
  bool hasReport() const { return std::filesystem::exists(file("report.pdf")); }
  Result compare(const std::string& words) const {
    std::filesystem::remove(file("report.pdf"));
    const Result result = verane("compare " + words + " report.pdf");
    EXPECT_EQ(hasReport(), result.status != 2) << words;
    EXPECT_TRUE(!hasReport() || shell("qpdf --check report.pdf").status == 0) << words;
    return result;
  }
};

TEST_F(CompareCommand, TellsWhatDiffersFromWhatIsOnlyWrittenOtherwise) {
  ASSERT_EQ(shell("qpdf --object-streams=generate --linearize 100.pdf rewritten.pdf").status, 0);
  for (const std::string mode :
       {"", " --sensitivity coarse", " --consolidated", " --text --fonts", " --text --consolidated"}) {
    const Result different = compare("100.pdf 900.pdf" + mode),
                 same = compare("100.pdf rewritten.pdf" + mode);
    EXPECT_EQ(std::pair(different.status, same.status), std::pair(1, 0))
        << mode << different.errors << same.errors;
    EXPECT_NE(different.output, same.output);
    EXPECT_EQ(different.errors + same.errors, "");
    EXPECT_EQ(contains(same.output, "were not compared"), contains(mode, "--text"));
  }
}

TEST_F(CompareCommand, ComparesRevisionsAndKeepsSignaturesGood) {
  ASSERT_EQ(sign("900.pdf signed.pdf").status, 0);
  EXPECT_EQ(compare("100.pdf signed.pdf --text --consolidated").status, 1);
  EXPECT_TRUE(bytesIn(file("report.pdf")).starts_with(bytesIn(file("signed.pdf"))));
  const Result commented = verify("report.pdf");
  EXPECT_TRUE(contains(commented.output, "Signature1: valid") && contains(commented.output, "Comments added"))
      << commented.output;

  lengthen("signed.pdf");
  EXPECT_EQ(compare("signed.pdf signed.pdf --a-at Signature1").output, "1 page(s) added\n");
  EXPECT_EQ(compare("signed.pdf signed.pdf --b-at Signature1").output, "1 page(s) deleted\n");
}

TEST_F(CompareCommand, HasNoReportAfterAnyTrouble) {
  ASSERT_EQ(sign("900.pdf certified.pdf --certify forms").status, 0);
  const std::pair<const char*, const char*> cases[] = {
      {"100.pdf", "three files"},
      {"100.pdf missing.pdf", "missing.pdf can't be read"},
      {"100.pdf ada.pem", "no PDF file"},
      {"100.pdf 900.pdf --text --fonts --consolidated", "--fonts"},
      {"100.pdf 900.pdf --a-at Missing", "has no signature in a field Missing"},
      {"100.pdf certified.pdf --consolidated", "security"},
  };
  for (const auto& [words, reason] : cases) {
    const Result result = compare(words);
    EXPECT_EQ(result.status, 2) << words;
    EXPECT_TRUE(contains(result.errors, reason)) << result.errors;
  }
  const std::string before = bytesIn(file("900.pdf"));
  EXPECT_EQ(verane("compare 100.pdf 900.pdf ./900.pdf").status, 2);
  EXPECT_EQ(bytesIn(file("900.pdf")), before);
}

}  // namespace
