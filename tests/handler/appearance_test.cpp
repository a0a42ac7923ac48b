// The signature on its page, as long as the document is open.
#include <regex>

#include "tests/support/small_pdf.h"
#include "tests/support/with_identity.h"

namespace {

class SignatureOnItsPage : public WithIdentity {
 protected:
  // Sets file on the way, which wordsShown() and the tests read later.
  void writeAndOpen(std::span<const std::string> objects) {
    writePdf(file = path("document.pdf"), "1.7", objects);
    open(file);
  }
  // What another program reads, with the corners of each word on the page as it is shown.
  std::string wordsShown() const {
    // Needs pdftotext on the search path. It reads the file on disk, so it shows only what has
    // been saved.
    EXPECT_EQ(std::system(("pdftotext -bbox " + file + ' ' + path("words")).c_str()), 0);
    return contents(path("words"));
  }
};

// One field has two widgets on the same page, and is signed once.
TEST_F(SignatureOnItsPage, IsNotCopiedAgainByValidating) {
  writeAndOpen(
      {{"<</Type/Catalog/Pages 2 0 R/AcroForm<</Fields[4 0 R]>>>>", "<</Type/Pages/Kids[3 0 R]/Count 1>>",
        "<</Type/Page/Parent 2 0 R/MediaBox[0 0 400 400]/Annots[5 0 R 6 0 R]>>",
        "<</FT/Sig/T(both)/Kids[5 0 R 6 0 R]>>",
        "<</Type/Annot/Subtype/Widget/Parent 4 0 R/F 4/P 3 0 R/Rect[50 300 350 360]>>",
        "<</Type/Annot/Subtype/Widget/Parent 4 0 R/F 4/P 3 0 R/Rect[50 100 350 160]>>"}});
  sign(field("both"));
  const std::string signedFile = contents(file), words = wordsShown();
  // The first and last place differ only if the word occurs at least twice. If it is missing, both
  // are npos and the test fails.
  EXPECT_NE(words.find("Digitally"), words.rfind("Digitally")) << "in both widgets";

  open(file);
  EXPECT_EQ(verify(field("both")), kSigValid);
  // Once more, so that a repeated validation is covered as well.
  EXPECT_EQ(verify(field("both")), kSigValid);
  // Else the save wouldn't even look for changes.
  hostPDModel_DocSetFlags(document, kDocNeedsSave);
  hostCos_DocSetDirty(hostPDModel_DocGetCosDoc(document), 1);
  hostPDModel_DocSave(document, 0, nullptr, nullptr, nullptr, nullptr);
  // An equal size shows that the save added nothing; the bytes themselves aren't compared.
  EXPECT_EQ(contents(file).size(), signedFile.size());
}

TEST_F(SignatureOnItsPage, ReadsUprightInANewFieldOnATurnedPage) {
  for (const std::string turn : {"90", "180", "270"}) {
    SCOPED_TRACE(turn);
    close();
    // The page isn't square, so turned by 90 or 270 it is shown 500 wide and 400 high.
    writeAndOpen({{"<</Type/Catalog/Pages 2 0 R>>", "<</Type/Pages/Kids[3 0 R]/Count 1>>",
                   "<</Type/Page/Parent 2 0 R/MediaBox[0 0 400 500]/Rotate " + turn + ">>"}});
    std::string result;
    ASSERT_TRUE(hostTest_RunScript(
        "Console", "Exec", document,
        "this.addField('new', 'signature', 0, [50, 160, 350, 100]).signatureSign({})", &result))
        << result;
    const std::string words = wordsShown();
    // Gives the left and upper edge of a word. The dot doesn't match a line break, so the numbers
    // come from the word's own line, and the '<' after it keeps longer words out.
    const auto cornerOf = [&](const std::string& word) {
      std::smatch found;
      EXPECT_TRUE(
          std::regex_search(words, found, std::regex(R"-(xMin="(.*?)" yMin="(.*?)".*>)-" + word + '<')));
      return std::pair(std::stod(found[1]), std::stod(found[2]));
    };
    // The field begins at 50 on the page as shown, and the text 2 further in.
    EXPECT_NEAR(cornerOf("Digitally").first, 52, 0.1);
    EXPECT_GT(cornerOf("signed").first, 80);
    // The second word stands to the right of the first and at the same height. Text that had
    // turned with the page would run down, up or to the left.
    EXPECT_NEAR(cornerOf("signed").second, cornerOf("Digitally").second, 0.1);
  }
}

}  // namespace
