// What a document for the archive holds once it was prepared, commented on and certified.
#include "tests/program/fixture.h"

namespace {

// Prepares, comments on and signs documents whose metadata name different standards, then searches
// the bytes of the results for what each standard asks for. makeDocument() writes a one-page file
// around the given metadata, wide() and hex() disguise that metadata as UTF-16 or packed data, and
// scripts run by the program add fields and comments. Other tests check that signed pages aren't
// touched again, how fonts are shared among comments, and that flattened ticks stay readable as
// text. The steps hand files to each other by name within the test's folder.
std::string wide(std::string_view text, bool isLittleEndian) {
  std::string units = isLittleEndian ? "\xFF\xFE" : "\xFE\xFF";
  for (const char c : text) units += isLittleEndian ? std::string{c, '\0'} : std::string{'\0', c};
  return units;
}

// The cast keeps bytes from 0x80 on from being extended with their sign: 0xFE becomes "FE" and not
// "FFFFFFFE". The ">" at the end is the mark that closes ASCIIHex data.
std::string hex(std::string_view bytes) {
  std::string digits;
  char pair[3];
  for (const char byte : bytes) {
    std::snprintf(pair, sizeof pair, "%02X", static_cast<u8>(byte));
    digits += pair;
  }
  return digits + ">";
}

class Archive : public Program {
 protected:
  // The metadata are object 4. They are stored as given, so with `packing` they must be packed
  // already, and /Length counts the packed bytes. `colorants` is the /N of the output intent's
  // profile, and 0 leaves the list of intents empty.
  void makeDocument(const std::string& metadata, const std::string& packing = "",
                    const std::string& annotations = "", int colorants = 0) const {
    const std::string intent = "<</S/GTS_PDFA1/DestOutputProfile<</N " + std::to_string(colorants) + ">>>>";
    const std::string objects[] = {
        "<</Type/Catalog/Pages 2 0 R/Metadata 4 0 R/StructTreeRoot<</Type/StructTreeRoot>>/OutputIntents[" +
            (colorants ? intent : "") + "]>>",
        "<</Type/Pages/Kids[3 0 R]/Count 1>>",
        "<</Type/Page/Parent 2 0 R/MediaBox[0 0 300 300]/Annots[" + annotations + "]>>",
        "<</Type/Metadata/Subtype/XML" + packing + "/Length " + std::to_string(metadata.size()) +
            ">>\nstream\n" + metadata + "\nendstream"};
    writePdf(file("document.pdf"), "1.7", objects);
  }
};

}  // namespace

TEST_F(Archive, KeepsToWhatItsMetadataName) {
  // Both stop right before the number, so that each case adds its own number and its own ending.
  // The spaces around the equals sign in `attribute` are part of the test.
  const std::string element = "<pdfaid:conformance>B</pdfaid:conformance><pdfaid:part>",
                    attribute = "<rdf:Description rdf:about='' pdfaid:part = '";
  // The first case only mentions the property's name in a title and so must be treated like a
  // document without a standard. It shares its expectations with none of the PDF/A cases.
  const struct {
    const char* name;
    std::string metadata, packing;
    bool embedsLetters, hasDigest, drawsComments;
    int colorants;
    bool definesRgb, definesGrey;
  } cases[] = {
      {"nothing", "<dc:title>About pdfaid:part</dc:title>", "", false, true, false, 0, false, false},
      {"PDF/A-1", element + "1</pdfaid:part>", "", true, true, false, 0, true, true},
      {"PDF/A-2, UTF-16BE", wide(attribute + "2'/>", false), "", true, false, true, 0, true, true},
      {"PDF/A-3, packed UTF-16LE", hex(wide(element + "3<", true)), "/Filter/ASCIIHexDecode", true, false,
       true, 0, true, true},
      {"PDF/A-4", element + "4</pdfaid:part>", "", true, true, true, 3, false, false},
      {"PDF/A-2 for print", element + "2</pdfaid:part>", "", true, false, true, 4, true, false},
      {"PDF/UA", "<pdfuaid:part>1</pdfuaid:part>", "", true, true, false, 0, false, false},
  };
  write(file("prepare.js"), R"(
    this.addField("Approval", "signature", 0, [20, 120, 220, 60]);
    this.addAnnot({type: "Square", page: 0, rect: [20, 200, 90, 240]});
    this.addAnnot({type: "FreeText", page: 0, rect: [100, 200, 290, 240], contents: "Noted"}); 0)");
  for (const auto& each : cases) {
    SCOPED_TRACE(each.name);
    makeDocument(each.metadata, each.packing, "", each.colorants);
    // From the second case on prepared.pdf is there already, hence --replace.
    const Result preparing = verane("run document.pdf prepare.js --save prepared.pdf --replace");
    ASSERT_EQ(preparing.status, 0) << preparing.errors;
    const std::string prepared = bytesIn(file("prepared.pdf"));
    size_t looks = 0;
    // Counts appearances. One is there in either case, and the square and the free text add one
    // each if comments are drawn, which makes 3.
    for (size_t at = 0; (at = prepared.find("/AP", at)) != prepared.npos; ++at) ++looks;
    EXPECT_EQ(looks, each.drawsComments ? 3 : 1);
    EXPECT_TRUE(contains(prepared, "/Tabs /S"));

    const Result signing = sign("prepared.pdf signed.pdf --field Approval --certify forms");
    ASSERT_EQ(signing.status, 0) << signing.errors;
    EXPECT_EQ(verify("signed.pdf").status, 0);
    const std::string certified = bytesIn(file("signed.pdf"));
    EXPECT_EQ(contains(certified, "/Digest"), each.hasDigest);
    // A font that is only named shows up as plain Helvetica, so this name must be missing wherever
    // letters are embedded.
    EXPECT_EQ(contains(certified, "/BaseFont /Helvetica"), !each.embedsLetters);
    // Without an intent both colour spaces must be defined. Three colorants make both needless,
    // and with four only RGB still needs its own.
    EXPECT_EQ(contains(certified, "/DefaultRGB"), each.definesRgb);
    EXPECT_EQ(contains(certified, "/DefaultGray"), each.definesGrey);
  }
}

// Other programs doubt a signature when a page has changed since by more than its annotations.
TEST_F(Archive, LeavesPagesAloneOnceTheyAreSigned) {
  // Three equal pages, objects 3 to 5. The field goes on the second one and the comment on the
  // third, so that the comment's page is one that bears no field.
  const std::string page = "<</Type/Page/Parent 2 0 R/MediaBox[0 0 300 300]>>";
  const std::string objects[] = {"<</Type/Catalog/Pages 2 0 R/StructTreeRoot<</Type/StructTreeRoot>>>>",
                                 "<</Type/Pages/Kids[3 0 R 4 0 R 5 0 R]/Count 3>>", page, page, page};
  writePdf(file("document.pdf"), "1.6", objects);
  write(file("field.js"), R"(this.addField("Approval", "signature", 1, [20, 120, 220, 60]); 0)");
  write(file("comment.js"), R"(this.addAnnot({type: "Text", page: 2, point: [20, 60]}); 0)");
  ASSERT_EQ(verane("run document.pdf field.js --save prepared.pdf").status, 0);
  ASSERT_EQ(sign("prepared.pdf first.pdf --field Approval").status, 0);
  ASSERT_EQ(sign("first.pdf second.pdf").status, 0);
  const Result commenting = verane("run second.pdf comment.js --save commented.pdf");
  ASSERT_EQ(commenting.status, 0) << commenting.errors;

  // Updates are appended, so whatever lies behind this length was written after the first
  // signature. The entry must be in the signed part, where it was set in time, and not in the
  // rest.
  const size_t signedEnd = bytesIn(file("first.pdf")).size();
  EXPECT_TRUE(contains(bytesIn(file("first.pdf")), "/Tabs /S"));
  EXPECT_FALSE(contains(bytesIn(file("commented.pdf")).substr(signedEnd), "/Tabs"));
}

// The script signs between its second and third comment. The two before share one font, and the
// two after need another, since the signed one can't be extended any more: four comments, two
// fonts.
TEST_F(Archive, HasOneFontForAllCommentsUntilItIsSigned) {
  makeDocument("<pdfaid:part>2</pdfaid:part>");
  write(file("comment.js"), R"(
    var self = this;
    function say(text, top) {
      self.addAnnot({type: "FreeText", page: 0, rect: [10, top - 30, 290, top], contents: text});
    }
    say("Gr\u00fc\u00dfe", 290);
    say("\u041f\u0440\u0438\u0432\u0435\u0442, hello", 250);
    this.addField("Own", "signature", 0, [0, 0, 0, 0]).signatureSign();
    say("hello", 210);
    say("and more", 170); 0)");
  const Result commenting = verane("run document.pdf comment.js --save commented.pdf --identity ada.p12");
  ASSERT_EQ(commenting.status, 0) << commenting.errors;
  const std::string commented = bytesIn(file("commented.pdf"));
  size_t fonts = 0;
  for (size_t at = 0; (at = commented.find("/Subtype /Type3", at)) != commented.npos; ++at) ++fonts;
  EXPECT_EQ(fonts, 2);
  // Reading the text back shows that the letters of both fonts still map to the right characters,
  // Cyrillic included. The form feed ends the page.
  EXPECT_EQ(shell("pdftotext -raw commented.pdf -").output,
            "Gr\u00fc\u00dfe\n\u041f\u0440\u0438\u0432\u0435\u0442, hello\nhello\nand more\n\f");
  // Only the two comments made after signing count as added, as the first two belong to what was
  // signed.
  const Result verdict = verify("commented.pdf");
  EXPECT_TRUE(contains(verdict.output, "valid") && contains(verdict.output, "2 comments added"))
      << verdict.output;
}

TEST_F(Archive, KeepsTicksThatAreLettersOfASymbolFont) {
  // The box is ticked by /V and /AS but has no appearance of its own, so the tick that ends up on
  // the flattened page has to be drawn by the program.
  makeDocument("<pdfaid:part>2</pdfaid:part>", "",
               "<</Subtype/Widget/FT/Btn/T(Agreed)/F 4/Rect[20 20 40 40]/V/Yes/AS/Yes>>");
  write(file("flatten.js"), "this.flattenPages(); 0");
  const Result flattening = verane("run document.pdf flatten.js --save flat.pdf");
  EXPECT_EQ(flattening.status, 0) << flattening.errors;
  // pdftotext must find the tick as U+2714, not as the letter that stands for it in a symbol font.
  // The list of fonts is printed if it doesn't.
  EXPECT_TRUE(contains(shell("pdftotext flat.pdf -").output, "\u2714")) << shell("pdffonts flat.pdf").output;
}
