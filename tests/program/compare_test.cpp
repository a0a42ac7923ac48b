// People compare two files, or one with what it was when it was signed.
#include <csignal>

#include "tests/program/fixture.h"
#include "tests/support/document_text.h"
#include "tests/support/misplaced_entry.h"

namespace {

class CompareCommand : public Program {
 protected:
  CompareCommand() {
    std::filesystem::create_directory(file("temporary"));
    setenv("TMPDIR", file("temporary").c_str(), 1);
    setenv("LSAN_OPTIONS", "print_suppressions=0", 1);
    writePages("a.pdf", {linesOfText({"Pay 100 today"}), linesOfText({"Second page"})});
    writePages("b.pdf", {linesOfText({"Pay 900 today"}), linesOfText({"Second page"})});
  }
  ~CompareCommand() override { EXPECT_TRUE(std::filesystem::is_empty(file("temporary"))); }

  void writePages(const std::string& name, const std::vector<PageText>& pages) const {
    write(file(name), pdfOf(DocumentText{pages}));
  }
  // "status: output", when nothing else was said and the report is sound.
  std::string compare(const std::string& words) const {
    std::filesystem::remove(file("report.pdf"));
    const Result result = verane("compare " + words + " report.pdf");
    EXPECT_EQ(result.errors, "") << words;
    EXPECT_EQ(shell("qpdf --check report.pdf").status, 0) << words;
    return std::to_string(result.status) + ": " + result.output;
  }
  std::string reportText() const { return shell("pdftotext report.pdf -").output; }
  // It says so, and leaves no file behind.
  void expectTrouble(const std::string& command, const std::string& reason) const {
    const std::string before = shell("ls -A").output;
    const Result result = shell(command);
    EXPECT_EQ(result.status, 2) << command;
    EXPECT_TRUE(result.output.empty() && contains(result.errors, reason)) << command << ": " << result.errors;
    EXPECT_EQ(shell("ls -A").output, before) << command;
  }

  const std::string command_ = std::string(kVerane) + " compare ";
};

const std::string kSamePages = "0: Pages are identical\n";
const std::string kSameText =
    "0: Text is identical\nPictures, scans, comments and form values were not compared.\n";

}  // namespace

TEST_F(CompareCommand, SaysWhatDiffers) {
  EXPECT_EQ(compare("a.pdf b.pdf"), "1: 1 page(s) differ\n");
  EXPECT_TRUE(contains(reportText(), "Pay 100") && contains(reportText(), "Pay 900"));
  EXPECT_EQ(compare("a.pdf b.pdf --sensitivity coarse"), "1: 1 page(s) differ\n");
  EXPECT_EQ(compare("a.pdf b.pdf --text"),
            "1: 1 word(s) added\n1 word(s) deleted\n4 word(s) matched\n1 block(s) matched\n");

  writePages("times.pdf", {linesOfText({"*Pay 100 today"}), linesOfText({"Second page"})});
  EXPECT_EQ(compare("a.pdf times.pdf --text"), kSameText);
  EXPECT_TRUE(contains(compare("a.pdf times.pdf --text --fonts"), "3 word(s) differ in font"));
}

// The library that draws counts one page, and knows no other.
TEST_F(CompareCommand, GoesOnAfterAPageThatCannotBeDrawn) {
  writePages("b.pdf", {linesOfText({"Pay 900 today"}), linesOfText({"Another page"})});
  replace("b.pdf", "/Count 2", "/Count 1");
  EXPECT_EQ(compare("a.pdf b.pdf"), "1: 2 page(s) differ\n");
}

TEST_F(CompareCommand, FindsARewrittenCopyTheSame) {
  ASSERT_EQ(shell("cp " TEST_FILES "/form_reportlab.pdf form.pdf &&"
                  " qpdf --object-streams=generate --recompress-flate --linearize form.pdf copy.pdf")
                .status,
            0);
  for (const std::string how : {"", "--sensitivity normal", "--sensitivity=coarse", "--consolidated"})
    EXPECT_EQ(compare("form.pdf copy.pdf " + how), kSamePages) << how;
  for (const std::string how : {"", "--fonts", "--consolidated"})
    EXPECT_EQ(compare("form.pdf copy.pdf --text " + how), kSameText) << how;
}

TEST_F(CompareCommand, ShowsWhatCameAfterASignature) {
  ASSERT_EQ(shell("cp " TEST_FILES "/../../host/program/sample.pdf form.pdf").status, 0);
  ASSERT_EQ(sign("form.pdf signed.pdf").status, 0);
  EXPECT_EQ(compare("signed.pdf signed.pdf --a-at Signature"), kSamePages);
  lengthen("signed.pdf");
  const std::string before = bytesIn(file("signed.pdf"));
  EXPECT_EQ(compare("signed.pdf signed.pdf --a-at Signature"), "1: 1 page(s) added\n");
  EXPECT_TRUE(contains(reportText(), "Signature, Signed by Ada") &&
              contains(reportText(), "Current Version"));
  EXPECT_EQ(compare("signed.pdf signed.pdf --b-at Signature --consolidated"), "1: 1 page(s) deleted\n");
  EXPECT_TRUE(contains(verify("report.pdf").output, "Signature: valid"));
  EXPECT_EQ(compare("signed.pdf signed.pdf"), kSamePages);
  EXPECT_EQ(bytesIn(file("signed.pdf")), before);
  expectTrouble(command_ + "signed.pdf signed.pdf r.pdf --a-at Sign",
                "no signature in a field Sign. It has them in: Signature");
  ASSERT_EQ(shell("qpdf signed.pdf anew.pdf").status, 0);
  for (const std::string side : {"--a-at", "--b-at"})
    expectTrouble(command_ + "anew.pdf anew.pdf r.pdf " + side + " Signature",
                  "could not be rolled back to the selected revision");
}

TEST_F(CompareCommand, SeesAnEntryThatWasBentAfterASignature) {
  ASSERT_EQ(sign("a.pdf signed.pdf").status, 0);
  // The library that draws always searches the file for the catalog, and for others in some releases.
  const int catalog =
      std::stoi(shell("qpdf --show-object=trailer signed.pdf | grep -o 'Root [0-9]*' | cut -c6-").output);
  write(file("signed.pdf"), withEntryMisplaced(bytesIn(file("signed.pdf")), catalog));
  EXPECT_EQ(compare("signed.pdf signed.pdf --a-at Signature1"),
            "1: 2 page(s) look alike, but can't be drawn in full\n");
  expectTrouble(command_ + "signed.pdf signed.pdf r.pdf --a-at Signature1 --text",
                "could not be completed. Page 1 of signed.pdf");
}

// Other readers search the file when they miss the cross-references.
TEST_F(CompareCommand, SeesAnUpdateThatCrossReferencesLeaveOut) {
  ASSERT_EQ(sign("a.pdf signed.pdf").status, 0);
  const std::string before = bytesIn(file("signed.pdf")), farFromEnd = "%" + std::string(1100, '-') + "\n";
  const std::string update =
      before + "4 0 obj\n" + streamObject(linesOfText({"Pay 900 today"})) + "\nendobj\n";
  constexpr int kUnused = 99;
  const std::pair<const char*, std::string> cases[] = {
      {"without startxref", update + farFromEnd + "%%EOF\n"},
      {"with one that leads astray", update + "startxref\n9 " + farFromEnd + "%%EOF\n"},
      {"with one too far from the end", withEntryMisplaced(update, kUnused) + farFromEnd}};
  for (const auto& [name, bytes] : cases) {
    write(file("forged.pdf"), bytes);
    EXPECT_EQ(compare("forged.pdf forged.pdf --a-at Signature1"), "1: 1 page(s) differ\n") << name;
    EXPECT_TRUE(contains(reportText(), "Pay 100") && contains(reportText(), "Pay 900")) << name;
    EXPECT_TRUE(contains(verify("forged.pdf").output, "Signature1: can't be checked")) << name;
  }
  write(file("forged.pdf"), before + farFromEnd);
  EXPECT_EQ(compare("forged.pdf forged.pdf --a-at Signature1"), kSamePages);
}

TEST_F(CompareCommand, KeepsSignaturesGoodInAConsolidatedReport) {
  for (const std::string kind : {"", "--certify comments"}) {
    ASSERT_EQ(sign("b.pdf signed.pdf " + kind).status, 0);
    for (const std::string how : {"", "--text"}) {
      EXPECT_TRUE(compare("a.pdf signed.pdf --consolidated " + how).starts_with("1: "));
      const std::string report = bytesIn(file("report.pdf")), original = bytesIn(file("signed.pdf"));
      EXPECT_TRUE(report.starts_with(original) && contains(report.substr(original.size()), "/Annot"));
      const std::string verdict = verify("report.pdf").output;
      EXPECT_TRUE(contains(verdict, "Signature1: valid") && contains(verdict, "comment")) << verdict;
      EXPECT_TRUE(contains(otherOpinion("report.pdf"), "Signature is Valid"));
    }
  }
}

TEST_F(CompareCommand, RespectsACertificationThatForbidsComments) {
  ASSERT_EQ(sign("b.pdf certified.pdf --certify forms").status, 0);
  const std::string words = "a.pdf certified.pdf --consolidated r.pdf";
  expectTrouble(command_ + words, "certified.pdf allows no comments");
  EXPECT_EQ(compare("a.pdf certified.pdf"), "1: 1 page(s) differ\n");
  lengthen("certified.pdf");
  expectTrouble(command_ + words, "Leave --consolidated out.");
}

TEST_F(CompareCommand, EndsWithStatusTwoAfterAnyTrouble) {
  write(file("text.pdf"), "no document");
  std::filesystem::create_symlink("b.pdf", file("link.pdf"));
  ASSERT_EQ(
      shell("qpdf --linearize " TEST_FILES "/libreoffice.pdf whole.pdf && head -c 2000 whole.pdf >half.pdf")
          .status,
      0);
  const std::pair<const char*, const char*> cases[] = {
      {"a.pdf b.pdf", "three files"},
      {"a.pdf b.pdf r.pdf --fonts", "goes with --text"},
      {"a.pdf b.pdf r.pdf --text --fonts --consolidated", "can't show --fonts"},
      {"a.pdf b.pdf r.pdf --text --sensitivity coarse", "is for pages"},
      {"a.pdf b.pdf r.pdf --sensitivity fine", "detailed, normal or coarse"},
      {"a.pdf b.pdf r.pdf --b-at=", "b.pdf has no signature"},
      {"a.pdf b.pdf ./a.pdf", "a.pdf stays as it is"},
      {"a.pdf b.pdf nowhere/../a.pdf", "a.pdf stays as it is"},
      {"a.pdf b.pdf link.pdf", "b.pdf stays as it is"},
      {"a.pdf b.pdf nowhere/r.pdf", "no folder"},
      {"a.pdf missing.pdf r.pdf", "missing.pdf can't be read"},
      {"text.pdf b.pdf r.pdf", "no PDF file"},
      {"half.pdf half.pdf r.pdf", "half.pdf has no pages. It is damaged"},
      {"a.pdf " TEST_FILES "/password.pdf r.pdf", "needs a password"}};
  for (const auto& [words, reason] : cases) expectTrouble(command_ + words, reason);
}

TEST_F(CompareCommand, NamesThePackageThatItLacks) {
  if (shell("unshare --mount true").status != 0) GTEST_SKIP() << "Only root can hide a folder.";
  for (const std::string name : {"a.pdf", "b.pdf"}) {
    const std::string objects[] = {
        "<</Type/Catalog/Pages 2 0 R>>",
        "<</Type/Pages/Kids[3 0 R]/Count 1>>",
        "<</Type/Page/Parent 2 0 R/MediaBox[0 0 99 99]/Contents 4 0 R/Resources<</Font<</F 5 0 R>>>>>>",
        "<</Length 38>>\nstream\nBT /F 9 Tf 9 9 Td <59517D0466F8> Tj ET\nendstream",
        "<</Type/Font/Subtype/Type0/BaseFont/" + name.substr(0, 1) +
            "/Encoding/UniJIS-UTF16-H/DescendantFonts[6 0 R]>>",
        "<</Type/Font/Subtype/CIDFontType0/BaseFont/X"
        "/CIDSystemInfo<</Registry(Adobe)/Ordering(Japan1)/Supplement 5>>>>"};
    writePdf(file(name), "1.7", objects);
  }
  std::filesystem::create_directory(file("empty"));
  expectTrouble("unshare --mount sh -c 'mount --bind empty /usr/share/poppler && " + command_ +
                    "a.pdf b.pdf r.pdf --text'",
                "Install the package poppler-data");
}

// `script` lends it a terminal, where Ctrl-C is typed once the progress is seen.
TEST_F(CompareCommand, ShowsItsProgressAndIsEndedByControlC) {
  writePages("a.pdf", std::vector<PageText>(3000, {"0 0 9 9 re f", "/MediaBox[0 0 2000 2000]"}));
  writePages("b.pdf", std::vector<PageText>(3000, {"0 0 8 9 re f", "/MediaBox[0 0 2000 2000]"}));
  const Result result = shell(
      "(timeout 60 sh -c 'until grep -qs % seen.txt; do sleep 0.1; done'; printf '\\003') |"
      " script -qefc 'exec " +
      command_ + "a.pdf b.pdf r.pdf' seen.txt");
  EXPECT_EQ(result.status, 128 + SIGINT);
  EXPECT_TRUE(contains(result.output, "% ")) << result.output;
  const std::string left = shell("ls -A").output;
  EXPECT_FALSE(contains(left, "r.pdf") || contains(left, "temporary-")) << left;
}

// In the background a shell has it ignore Ctrl-C.
TEST_F(CompareCommand, EndsInTheMiddleOfADrawing) {
  write(file("endless.pdf"), pdfOf(endlessDrawing()));
  const std::string endless = command_ + "endless.pdf b.pdf r.pdf";
  expectTrouble("ulimit -St 1 && " + endless, "too much work");
  expectTrouble(endless +
                    " & until ls -A | grep -q temporary-; do sleep 0.05; done;"
                    " grep -q 'SigIgn.*[2367abef]$' /proc/$!/status && kill -ABRT $! || kill $!; wait $!",
                "want of memory");
}
