// Forms whose fields viewers draw themselves keep their values when they are flattened.
#include <regex>

#include "tests/program/fixture.h"
#include "tests/support/document_text.h"
#include "tests/support/misplaced_entry.h"
#include "tests/support/shown_page.h"

namespace {

std::string streamOf(const std::string& entries, const std::string& data) {
  return "<<" + entries + "/Length " + std::to_string(data.size()) + ">>\nstream\n" + data + "\nendstream";
}

std::string drawingOf(const std::string& word, const std::string& box = "0 0 100 40") {
  return streamOf("/Subtype/Form/BBox[" + box +
                      "]/Resources<</Font<</F<<"
                      "/Type/Font/Subtype/Type1/BaseFont/Helvetica>>>>>>",
                  "BT /F 20 Tf 5 12 Td (" + word + ") Tj ET");
}

const std::string kHelvetica = "/Subtype/Type1/BaseFont/Helvetica";
const std::string kStale = "/AP<</N 7 0 R>>", kStates = "/AP<</N<</Yes 8 0 R/Off 7 0 R>>>>";

struct Form {
  std::string field;
  std::string font = kHelvetica;
  std::string form = "/Fields[5 0 R]/NeedAppearances true";
};

class Flattening : public Program {
 protected:
  // The field stands on the second page; the first has a stamp. Answers the script's error.
  std::string flatten(const Form& form) const {
    const std::string objects[] = {
        "<</Type/Catalog/Pages 2 0 R/AcroForm<</DA(/F 12 Tf 0 g)/DR<</Font<</F 6 0 R>>>>" + form.form +
            ">>>>",
        "<</Type/Pages/Kids[3 0 R 4 0 R]/Count 2/MediaBox[0 0 200 200]>>",
        "<</Type/Page/Parent 2 0 R/Annots[<</Subtype/Stamp/F 4/Rect[0 0 100 40]/AP<</N 8 0 R>>>>]>>",
        "<</Type/Page/Parent 2 0 R/Annots[5 0 R]>>",
        "<</Subtype/Widget/Rect[20 100 120 140]/T(f)" + form.field + ">>",
        "<</Type/Font" + form.font + ">>",
        drawingOf("old"),
        drawingOf("ticked"),
        streamOf("", "from a stream"),
        streamOf("", contains(form.font, "/FontFile2")
                         ? bytesOf("/usr/share/fonts/truetype/dejavu/DejaVuSansMono.ttf")
                         : "no font"),
        drawingOf("squashed", "0 0 4 7"),
        drawingOf("empty", "0 0 0 0")};
    writePdf(file("form.pdf"), "1.7", objects);
    write(file("script.js"), "try { this.flattenPages() } catch (e) { e.code + ': ' + e.message }");
    const Result result = verane("run form.pdf script.js --save flat.pdf --replace");
    EXPECT_EQ(result.status, 0) << result.errors;
    return result.output;
  }
  std::string wordsShown() const {
    const std::string text = shell("pdftotext -raw -f 2 flat.pdf -").output;
    return std::regex_replace(std::regex_replace(text, std::regex("\\s+$"), ""), std::regex("\\s+"), " ");
  }
};

std::string embedded(const char* key) {
  std::string widths;
  for (int code = 32; code < 256; ++code) widths += "602 ";
  return "/Subtype/TrueType/BaseFont/Own/Encoding/WinAnsiEncoding/FirstChar 32/LastChar 255/Widths[" +
         widths + "]/FontDescriptor<</FontName/Own/Flags 33/" + key + " 10 0 R>>";
}

}  // namespace

TEST_F(Flattening, DrawsTheValuesOfNow) {
  const std::string sum = "/FT/Tx/V(900)" + kStale;
  const std::string options = "/Opt[[(a)(Apple)][(b)(Birch)][(c)(Cedar)][(d)(Date)][(d)(Dill)]]";
  const struct {
    Form form;
    std::string shown;
  } cases[] = {
      {{sum}, "900"},
      {{sum, kHelvetica, "/Fields[5 0 R]"}, "old"},
      {{sum, kHelvetica, "/Fields[]/NeedAppearances true"}, "900"},
      {{"/FT/Tx/V(900)", kHelvetica, "/Fields[5 0 R]"}, "900"},
      {{"/FT/Tx" + kStale}, ""},
      {{"/FT/Tx/V 9 0 R"}, "from a stream"},
      {{"/FT/Tx/V(\xEF\xBB\xBFJiří)"}, "Jiří"},
      {{"/FT/Tx/V(Jos\xE9 M\xFCller)"}, "José Müller"},
      {{sum, kHelvetica + "/Encoding<</Differences[48/one]>>"}, "900"},
      {{sum, "/Subtype/Type0/BaseFont/Own/Encoding/Identity-H/DescendantFonts[<</Subtype/CIDFontType2>>]"},
       "900"},
      {{"/FT/Tx/V(far more than a hundred points can hold at this size)"},
       "far more than a hundred points can hold at this size"},
      {{"/FT/Tx/Ff 4096/V(one\\rtwo\\nthree\\r\\nfour\\rfive)"}, "one two three four five"},
      {{"/FT/Tx/Ff 8192/V(secret)"}, "******"},
      {{"/FT/Tx/Ff 16777216/MaxLen 3/V(12345)"}, "12345"},
      {{"/FT/Ch/Ff 131072/V(b)" + options}, "Birch"},
      {{"/FT/Ch/Ff 131072/V(d)/I[4]" + options}, "Dill"},
      {{"/FT/Ch/Ff 393216/V(Elm)" + options}, "Elm"},
      {{"/FT/Ch/V(d)" + options}, "Date Dill"},
      {{"/FT/Ch/V(Elm)" + options}, "Apple Birch Cedar"},
      {{"/FT/Btn/V/Yes/AS/Off" + kStates}, "ticked"},
      {{"/FT/Btn/V(/Yes)/AS/Off" + kStates}, "ticked"},
      {{"/FT/Btn/AS/Yes" + kStates}, "ticked"},
      {{"/FT/Btn/V/Off/AS/Yes" + kStates}, "old"},
      {{"/FT/Btn/V/No/AS/Off" + kStates}, "old"},
      {{"/FT/Btn/Ff 32768/V/Yes/AS/Off" + kStates}, "ticked"},
      {{"/FT/Btn/Ff 32768/V/Maybe/AP<</N<</Yes 8 0 R>>>>"}, ""},
      {{"/FT/Btn/Ff 32768/V/Yes/MK<</CA(H)>>/AP<</N<</Yes 11 0 R>>>>"}, "★"},
      {{"/FT/Btn/Ff 32768/V/Yes/AP<</N<</Yes 12 0 R>>>>"}, "●"},
      {{"/FT/Btn/V/Yes/AS/Yes/AP<</N<</Yes 11 0 R>>>>"}, "✔"},
      {{"/FT/Btn/V/Yes"}, "✔"},
      {{"/FT/Btn/V/Off"}, ""},
      {{"/FT/Btn/Ff 65536/MK<</CA(Send)>>"}, "Send"},
      {{"/FT/Sig" + kStale}, "old"},
  };
  for (const auto& [form, shown] : cases) {
    SCOPED_TRACE(form.field + form.font + form.form);
    EXPECT_EQ(flatten(form), "");
    EXPECT_EQ(wordsShown(), shown);
    EXPECT_FALSE(contains(shell("qpdf --qdf flat.pdf -").output, "/Widget"));
  }
}

TEST_F(Flattening, KeepsAnEmbeddedFontOnlyWhenItHasTheLetters) {
  for (const auto& [key, font] : {std::pair("FontFile2", "Own"), {"FontFile3", "Helvetica"}}) {
    EXPECT_EQ(flatten({"/FT/Tx/V(900)", embedded(key)}), "");
    EXPECT_TRUE(contains(shell("pdffonts -f 2 flat.pdf").output, font)) << key;
  }
}

TEST_F(Flattening, ChangesNothingWhenAValueCannotBeShown) {
  const std::string noRoom = "its text has no room in it";
  const std::pair<std::string, std::string> fields[] = {
      {"/FT/Tx/V<FEFF0633064406270645>" + kStale, "no font here has all letters of its text"},
      {"/FT/Tx/V(" + std::string(500, 'W') + ")", noRoom},
      {"/FT/Tx/Ff 4096/V(" + std::string(5000, 'W') + ")", noRoom},
      {"/FT/Tx/V[(900)]", "its value is no text"},
      {"/FT/Ch/Ff 2097152/V[(a)(e)]/Opt[(a)(b)(c)(d)(e)]", "not all that is selected has room in it"},
      {"/FT/Btn/V/Maybe" + kStates, "its value is no state that it has"},
  };
  for (const auto& [field, reason] : fields) {
    SCOPED_TRACE(field.substr(0, 60));
    EXPECT_EQ(flatten({field}), "14: The field f on page 2 can't be flattened: " + reason + ".\n");
    EXPECT_TRUE(bytesIn(file("flat.pdf")) == bytesIn(file("form.pdf")));
  }
  EXPECT_EQ(flatten({fields[0].first + "/F 2"}), "") << "nobody sees it";
}

TEST_F(Flattening, SaysWhoForbidsIt) {
  EXPECT_EQ(flatten({"/FT/Tx/V(900)"}), "");
  ASSERT_EQ(shell("qpdf --encrypt '' owner 256 --modify=none -- form.pdf locked.pdf").status, 0);
  EXPECT_EQ(verane("run locked.pdf script.js").output,
            "11: Operation not permitted by the document's owner\n");
}

// A box of 100 by 40 points, or what viewers draw for a comment that brings none.
TEST_F(Flattening, ShowsTheCommentsThatViewersShow) {
  const std::string box = "/AP<</N 4 0 R>>", line = "/QuadPoints[100 140 200 140 100 100 200 100]";
  const struct {
    std::string entries;
    bool isShown = false, isOnlyPrinted = false;
  } cases[] = {
      {"/Stamp/F 4" + box, true},
      {"/Stamp/F 36" + box, false, true},
      {"/Widget/FT/Tx/T(f)/F 36" + box, false, true},
      {"/Stamp/F 38" + box},
      {"/Stamp/F 4/OC 5 0 R" + box},
      {"/Highlight/F 4/C[1 1 0]" + line, true},
      {"/Square/F 4/C[0 0 1]", true},
      {"/Ink/F 4/InkList[[100 100 200 140]]", true},
      {"/Text/F 4/Contents(note)", true},
      {"/FreeText/F 4/DA(/Helv 12 Tf)/Contents(free)", true},
      {"/Square/F 2/C[0 0 1]"},
      {"/Popup/F 4"},
  };
  for (const auto& [entries, isShown, isOnlyPrinted] : cases) {
    const std::string comment = "<</Rect[100 100 200 140]/Subtype" + entries + ">>";
    for (const std::string& annots :
         {'[' + comment + ']', std::string("[<</Subtype/Link/Rect[0 0 9 9]>>6 0 R]")}) {
      write(file("comment.pdf"),
            pdfOf(DocumentText{{{"", "/Annots" + annots}},
                               {streamObject("0 0 100 40 re f", "/Subtype/Form/BBox[0 0 100 40]"),
                                "<</Type/OCG/Name(hidden)>>", comment},
                               "",
                               "/OCProperties<</OCGs[5 0 R]/D<</OFF[5 0 R]>>>>"}));
      write(file("script.js"), "this.flattenPages()");
      ASSERT_EQ(verane("run comment.pdf script.js --save flat.pdf --replace").status, 0);
      EXPECT_EQ(ShownPage(file("flat.pdf")).inkIn({95, 95, 205, 145}) > 0, isShown) << entries << annots;
      EXPECT_NE(contains(shell("qpdf --qdf flat.pdf -").output, "/Annots [\n  ]"), isOnlyPrinted);
    }
  }
}

// Some releases of the library that draws search the file for it, others go without.
TEST_F(Flattening, TreatsACommentThatIsNotInItsPlaceAlikeInFilesForPrint) {
  write(file("script.js"), "this.flattenPages()");
  const auto flattenedInk = [&](const std::string& catalog) {
    const DocumentText text{
        {{"", "/Annots[4 0 R]"}}, {"<</Subtype/Square/F 4/C[0 0 1]/Rect[100 100 200 140]>>"}, "", catalog};
    write(file("comment.pdf"), withEntryMisplaced(pdfOf(text), 6));
    const Result result = verane("run comment.pdf script.js --save flat.pdf --replace");
    return result.status == 0 ? ShownPage(file("flat.pdf")).inkIn({95, 95, 205, 145}) : -1;
  };
  EXPECT_EQ(flattenedInk("/OutputIntents[<</S/GTS_PDFX>>]"), flattenedInk(""));
}

TEST_F(Flattening, ShowsCommentsInTheLettersThatTheyAreWrittenIn) {
  const auto flattenTexts = [&](const std::string& texts) {
    write(file("blank.pdf"), pdfOf(DocumentText{{""}}));
    write(file("script.js"), "var texts = [" + texts + R"(];
        for (var i = 0; i < texts.length; ++i)
          this.addAnnot({type: 'FreeText', page: 0, rect: [20, 250 - 30 * i, 280, 274 - 30 * i], contents: texts[i]});
        try { this.flattenPages() } catch (e) { e.message })");
    return verane("run blank.pdf script.js --save flat.pdf --replace").output;
  };
  EXPECT_EQ(flattenTexts("'Plain', 'Привет, мир', 'Nguyễn Thị Ánh', 'Καλημέρα', 'Zażółć gęślą jaźń'"), "");
  EXPECT_EQ(ShownPage(file("flat.pdf")).text(),
            "Plain Привет, мир Nguyễn Thị Ánh Καλημέρα Zażółć gęślą jaźń");
  EXPECT_EQ(flattenTexts("'Plain', 'مرحبا'"),
            "A comment on page 1 can't be flattened: no font here has all letters of its text.\n");
  EXPECT_TRUE(contains(shell("qpdf --qdf flat.pdf -").output, "/FreeText"));
}

// Looks may have any scale, and lie anywhere.
TEST_F(Flattening, LeavesLooksWhereViewersShowThem) {
  const std::pair<const char*, const char*> looks[] = {
      {"0 0 100 40 re f", "/BBox[0 0 100 40]"},
      {"0 0 1000000 400000 re f", "/BBox[0 0 1000000 400000]"},
      {"0 0 .001 .0004 re f", "/BBox[0 0 .001 .0004]"},
      {"100000 90000 100 40 re f", "/BBox[100000 90000 100100 90040]/Matrix[1 0 0 1 -100000 -90000]"}};
  write(file("script.js"), "this.flattenPages()");
  for (const auto& [content, entries] : looks) {
    for (const char* flags : {"4", "20"}) {  // turned with the page, and upright
      SCOPED_TRACE(std::string(entries) + flags);
      write(file("turned.pdf"),
            pdfOf(DocumentText{{{"", "/Rotate 90/Annots[<</Rect[100 100 200 140]/Subtype/Stamp/F " +
                                         std::string(flags) + "/AP<</N 4 0 R>>>>]"}},
                               {streamObject(content, std::string("/Subtype/Form") + entries)}}));
      ASSERT_EQ(verane("run turned.pdf script.js --save flat.pdf --replace").status, 0);
      const ShownPage before(file("turned.pdf")), after(file("flat.pdf"));
      EXPECT_EQ(after.inkIn({0, 0, 300, 300}), 100 * 40);
      for (const int y : {110, 150, 190})
        for (const int x : {110, 150, 190, 230})
          EXPECT_EQ(after.colourAt(x, y), before.colourAt(x, y)) << x << ' ' << y;
    }
  }
}

// A visible signature stands on its own page alone, too.
TEST_F(Flattening, LeavesOtherPagesAloneThatShareAListOfAnnotations) {
  const PageText page("", "/Annots 4 0 R");
  write(file("shared.pdf"),
        pdfOf(DocumentText{{page, page}, {"[<</Subtype/Square/F 4/Rect[100 100 200 140]>>]"}}));
  write(file("script.js"),
        "this.flattenPages(0); this.addField('A', 'signature', 0, [20, 90, 220, 40]);"
        "this.getField('A').signatureSign({})");
  ASSERT_EQ(verane("run shared.pdf script.js --save flat.pdf --identity ada.p12").status, 0);
  const ShownPage other(file("flat.pdf"), 2);
  EXPECT_GT(other.inkIn({95, 95, 205, 145}), 0);
  EXPECT_EQ(other.text(), "");
}
