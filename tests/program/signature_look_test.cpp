// What a signature looks like to another program.
#include <map>
#include <regex>

#include "tests/program/fixture.h"
#include "tests/support/small_pdf.h"

namespace {

// As the page is shown: from its top left corner, y downward.
struct Word {
  double left, top, right, bottom;
};

class SignatureLook : public Program {
 protected:
  // The page is 400 points square. The form's resources are object 5, with an icon that nobody should use.
  void writeForm(const std::string& rect, int turn,
                 const std::string& frame = "/BS<</W 3>>/MK<</BG[0 1 0]/BC[0 0 1]/R ") const {
    const std::string objects[] = {
        "<</Type/Catalog/Pages 2 0 R/AcroForm<</Fields[4 0 R]/DR 5 0 R/DA(/Helv 12 Tf 0 g)>>>>",
        "<</Type/Pages/Kids[3 0 R]/Count 1>>",
        "<</Type/Page/Parent 2 0 R/MediaBox[0 0 400 400]/Resources<<>>/Annots[4 0 R]>>",
        "<</Type/Annot/Subtype/Widget/FT/Sig/T(here)/F 4/P 3 0 R/Rect[" + rect + "]" + frame +
            std::to_string(turn) + ">>>>",
        "<</XObject<</VRz 6 0 R>>>>",
        "<</Subtype/Form/BBox[0 0 100 100]/Length 25>>stream\n1 0 0 rg 0 0 100 100 re f\nendstream"};
    writePdf(file("form.pdf"), "1.7", objects);
  }

  std::map<std::string, Word> wordsIn(const std::string& name) const {
    const std::string all = shell("pdftotext -bbox " + name + " -").output;
    const std::regex word(R"-(xMin="(.*?)" yMin="(.*?)" xMax="(.*?)" yMax="(.*?)">(.*?)<)-");
    std::map<std::string, Word> words;
    for (std::sregex_iterator at(all.begin(), all.end(), word), end; at != end; ++at)
      words[(*at)[5]] = {std::stod((*at)[1]), std::stod((*at)[2]), std::stod((*at)[3]), std::stod((*at)[4])};
    return words;
  }
  std::string iconsAndLayersIn(const std::string& name) const {
    return shell("qpdf --qdf --no-original-object-ids " + name + " - | grep -a -o '/VR[xyz]\\|/n[0-9] Do'")
        .output;
  }
};

TEST_F(SignatureLook, HasTheFieldsFrameAndDirectionAndLinesOfOneSize) {
  ASSERT_EQ(shell("openssl req -x509 -key key.pem -days 2 -utf8 -subj '/CN=Софья Ковалевская'"
                  " -addext keyUsage=digitalSignature -out ada.pem &&"
                  " openssl pkcs12 -export -inkey key.pem -in ada.pem -out ada.p12 -passout pass:secret")
                .status,
            0);
  const std::string reason =
      "I have read all of this agreement with great care and find nothing in it to quarrel about";
  const struct {
    int turn;
    int right, down;  // the way the words run
  } cases[] = {{0, 1, 0}, {90, 0, -1}, {180, -1, 0}, {270, 0, 1}};
  for (const auto& [turn, right, down] : cases) {
    SCOPED_TRACE(turn);
    const Word field = right ? Word{50, 150, 350, 250} : Word{150, 50, 250, 350};
    writeForm(right ? "50 150 350 250" : "150 50 250 350", turn);
    ASSERT_EQ(sign("form.pdf signed.pdf --reason '" + reason + "'").status, 0);
    EXPECT_EQ(shell("qpdf --check signed.pdf").status, 0);
    EXPECT_TRUE(contains(otherOpinion("signed.pdf"), "Signature is Valid"));
    EXPECT_EQ(iconsAndLayersIn("signed.pdf"), "/VRz\n/n0 Do\n/n2 Do\n")
        << "no icon, and none added to the form";

    const std::map<std::string, Word> words = wordsIn("signed.pdf");
    ASSERT_TRUE(words.contains("Ковалевская") && words.contains("about")) << words.size();
    const auto sizeOf = [across = right != 0](const Word& word) {
      return across ? word.bottom - word.top : word.right - word.left;
    };
    const Word first = words.at("Digitally"), second = words.at("signed");
    EXPECT_GT(right * (second.left - first.left) + down * (second.top - first.top), 10);
    EXPECT_GT(sizeOf(first), 9);
    for (const auto& [text, word] : words) {
      EXPECT_NEAR(sizeOf(word), sizeOf(first), 0.01) << text;
      EXPECT_TRUE(word.left > field.left && word.right < field.right && word.top > field.top &&
                  word.bottom < field.bottom)
          << text;
    }

    const Doc document = open(file("signed.pdf"));
    const CosObj form =
        entryOf(hostCos_DocGetRoot(hostPDModel_DocGetCosDoc(document.get())), "QuenForm"_name);
    EXPECT_FALSE(hostCos_DictKnown(entryOf(form, "DR"_name), "Font"_name));
    const Picture picture(page(document.get(), 0).get(), box(0, 0, 400, 400));
    const auto left = static_cast<i32>(field.left), top = static_cast<i32>(field.top);
    EXPECT_EQ(picture.at(left - 2, top - 2), kWhite);
    EXPECT_EQ(picture.at(left + 1, top + 1), kBlue);
    EXPECT_EQ(picture.at(left + 4, top + 4), kGreen);
    EXPECT_EQ(std::ranges::count(picture.pixels, kRed), 0);
  }
}

// Side by side or one below the other, whichever can be read best.
TEST_F(SignatureLook, FillsFieldsOfAnyFormWithWholeWords) {
  const struct {
    int width, height;
    std::string reason;
    double smallest;  // height of the words
  } cases[] = {{240, 19, "Approved", 6},
               {240, 19, "", 7.5},
               {200, 50, "Approved", 11},
               {100, 100, "Approved", 10},
               {60, 200, "Approved", 10},
               {300, 30, "Read and approved", 9},
               {60, 200, "Incomprehensibilities-everywhere", 2}};
  for (const auto& [width, height, reason, smallest] : cases) {
    SCOPED_TRACE(std::to_string(width) + " x " + std::to_string(height) + " " + reason);
    writeForm("50 100 " + std::to_string(50 + width) + " " + std::to_string(100 + height), 0, "/MK<</R ");
    ASSERT_EQ(sign("form.pdf signed.pdf --reason '" + reason + "'").status, 0);
    const std::map<std::string, Word> words = wordsIn("signed.pdf");
    for (const auto& [text, word] : words) {
      EXPECT_TRUE(word.left > 50 && word.right < 50 + width && word.top > 300 - height && word.bottom < 300)
          << text;
      EXPECT_GT(word.bottom - word.top, smallest) << text;
    }
    for (const std::string whole : {"Digitally", "signed", "by", "Ada", "Lovelace", "Date:"})
      EXPECT_TRUE(words.contains(whole)) << whole;
    EXPECT_TRUE(reason.empty() || words.contains(reason.substr(reason.rfind(' ') + 1)));
    const auto time = std::ranges::find_if(
        words, [](const auto& word) { return std::ranges::count(word.first, ':') == 2; });
    ASSERT_TRUE(time != words.end() && words.contains("Z"));
    EXPECT_EQ(words.at("Z").top, time->second.top) << "the zone stays with its time";
  }
}

TEST_F(SignatureLook, OwesNoWordToTheFile) {
  const std::string field = "/Type/Annot/Subtype/Widget/F 4/AP<</N 5 0 R>>", rect = "/Rect[10 10 310 80]";
  const std::string merged = "<</FT/Sig/T(here)/P 3 0 R" + field + rect + ">>";
  const std::string helvetica = "/Subtype/Type1/BaseFont/Helvetica";
  const std::string planted = "BT /F 20 Tf 5 25 Td (planted) Tj ET";
  const auto wordsWith = [&](const std::string& name, const std::string& font,
                             const std::string& first = "") {
    const std::string objects[] = {
        "<</Type/Catalog/Pages 2 0 R/AcroForm<</Fields[4 0 R]/Q 2/DA(/" + name +
            " 0 Tf 1 0 0 rg)/DR<</Font<</F 6 0 R/Helv 6 0 R>>>>>>>>",
        "<</Type/Pages/Kids[3 0 R]/Count 1>>",
        std::string("<</Type/Page/Parent 2 0 R/MediaBox[0 0 320 90]/Resources<<>>/Annots[") +
            (first.empty() ? "4 0 R" : "7 0 R 8 0 R") + "]>>",
        first.empty() ? merged : "<</FT/Sig/T(here)/Kids[7 0 R 8 0 R]>>",
        "<</Subtype/Form/BBox[0 0 300 70]/Resources<</Font<</F 6 0 R>>>>/Length " +
            std::to_string(planted.size()) + ">>stream\n" + planted + "\nendstream",
        "<</Type/Font" + font + ">>",
        "<</Parent 4 0 R" + field + first + ">>",
        "<</Parent 4 0 R/P 3 0 R" + field + rect + ">>"};
    writePdf(file("form.pdf"), "1.7", objects);
    EXPECT_EQ(sign("form.pdf signed.pdf --reason 'Müller 1203 €'").status, 0);
    const auto formFonts = [&](const std::string& name) {
      return shell("qpdf --qdf --no-original-object-ids " + name + " - | grep -a -c /Differences").output;
    };
    EXPECT_EQ(formFonts("signed.pdf"), formFonts("form.pdf"));
    return shell("pdftotext signed.pdf -").output;
  };

  const std::string otherDigits = "/Encoding<</BaseEncoding/WinAnsiEncoding/Differences[48/nine/nine/one]>>";
  const std::pair<const char*, std::string> fonts[] = {
      {"F", helvetica},
      {"F", helvetica + otherDigits},
      {"Helv", helvetica + otherDigits},
      {"F", "/Subtype/Type0/BaseFont/Own/Encoding/Identity-H/DescendantFonts[<</Subtype/CIDFontType2>>]"},
      {"ZaDb", helvetica},
  };
  for (const auto& [name, font] : fonts) {
    SCOPED_TRACE(name + font);
    ASSERT_TRUE(contains(wordsWith(name, font), "Reason: Müller 1203 €"));
    EXPECT_NEAR(wordsIn("signed.pdf").at("€").right, 308, 0.1);
    const Doc document = open(file("signed.pdf"));
    const Picture picture(page(document.get(), 0).get(), box(0, 0, 320, 90));
    EXPECT_GT(std::ranges::count(picture.pixels, kRed), 20);
  }
  // A first widget that gets no words of its own.
  for (const std::string& first : {std::string("/P 3 0 R/Rect[0 0 0 0]"), "/P 2 0 R" + rect})
    EXPECT_FALSE(contains(wordsWith("F", helvetica, first), "planted")) << first;
}

}  // namespace
