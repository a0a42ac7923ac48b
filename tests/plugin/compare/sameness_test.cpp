// What differs is never called the same, and what is only stored in another way is.
#include "tests/plugin/compare/fixture.h"
#include "tests/support/misplaced_entry.h"

namespace {

using Sameness = Comparing;

const std::string kBox = "20 20 100 100 re f";

DocumentText withPage(const std::string& entries) { return {{{kBox, entries}}}; }

DocumentText withAnnotation(const std::string& entries, const std::string& catalog = "") {
  return {{{kBox, "/Annots[4 0 R]"}},
          {"<</Type/Annot" + entries + ">>", streamObject("0 0 9 9 re f", "/Subtype/Form/BBox[0 0 10 10]")},
          "",
          catalog};
}

DocumentText withPicture(const std::string& data, const std::string& filter) {
  return {{"100 0 0 100 0 0 cm /Picture Do"},
          {streamObject(data,
                        "/Subtype/Image/Width 8/Height 8/BitsPerComponent 8/ColorSpace/DeviceGray" + filter)},
          "/XObject<</Picture 4 0 R>>"};
}

DocumentText withLayer(const std::string& state, const std::string& content, const std::string& page = "") {
  return {{{content, page}},
          {"<</Type/OCG/Name(Layer)>>", streamObject("0 0 9 9 re f", "/Subtype/Form/BBox[0 0 10 10]")},
          "/Properties<</Layer 4 0 R>>",
          "/OCProperties<</OCGs[4 0 R]/D<</" + state + "[4 0 R]>>>>"};
}

// What the page draws lies at the end of a long chain of forms, or in a circle of them.
DocumentText withForms(int count, const std::string& last) {
  DocumentText text{{"/Form Do"}, {}, "/XObject<</Form 4 0 R>>"};
  text.objects.push_back(streamObject(last, "/Subtype/Form/BBox[0 0 300 300]/Resources 3 0 R/Next 5 0 R"));
  for (int i = 1; i < count; ++i) text.objects.push_back("<</Next " + std::to_string(5 + i) + " 0 R>>");
  text.objects.push_back("<<>>");
  return text;
}

// A line for each letter or blank, between what stands at the top and at the bottom.
PageText pageOf(const std::string& letters, const std::string& top = "", const std::string& bottom = "",
                int sizeOfTop = 8) {
  std::vector<std::string> lines;
  for (const char letter : letters) lines.push_back(letter == ' ' ? " " : wordsNamed({letter}));
  return "BT /F1 " + std::to_string(sizeOfTop) + " Tf 20 285 Td (" + top + ") Tj ET " + linesOfText(lines) +
         " BT /F1 8 Tf 20 20 Td (" + bottom + ") Tj ET";
}

// In a font that is neither embedded nor installed, whose A and B are Thai digits, which the installed ones
// lack. It says that they are blanks.
DocumentText inLostFont(const std::string& subtype, const std::string& operators) {
  const std::string font =
      "<</Type/Font/BaseFont/Lost/Encoding<</Differences[65/onethai/ninethai]>>/ToUnicode 5 0 R/Subtype/" +
      subtype + ">>";
  return {{"/Form Do"},
          {streamObject("BT /F 20 Tf 20 200 Td " + operators + " ET",
                        "/Subtype/Form/BBox[0 0 300 300]/Resources<</Font<</F" + font + ">>>>"),
           streamObject("2 beginbfchar <41> <0020> <42> <0020> endbfchar")},
          "/XObject<</Form 4 0 R>>"};
}

// On a page that can't be drawn in full, and so is compared as it is stored. Object 6 is an empty form.
DocumentText besideLostLetters(const std::string& annotation) {
  DocumentText text = inLostFont("TrueType", "(A)Tj");
  text.objects.push_back(streamObject("", "/Subtype/Form/BBox[0 0 9 9]"));
  text.pages[0].entries = "/Annots[" + annotation + "]";
  return text;
}

// On a page with 60,000 letters and blanks that are less than three points wide.
DocumentText belowSmallPrint(const std::string& words) {
  std::string content = "BT /F1 1 Tf 4 TL 20 290 Td\n";
  for (int line = 0; line < 60; ++line) {
    for (int i = 0; i < 500; ++i) content += "(i )Tj ";
    content += "T*\n";
  }
  return {{content + "(" + words + ")Tj ET"}};
}

DocumentText farOut(const std::string& words) {
  return {{{"BT /F1 24 Tf 50050 50100 Td (" + words + ") Tj ET", "/MediaBox[50000 50000 50300 50300]"}}};
}

struct Pair {
  const char* name;
  DocumentText a, b;
};

TEST_F(Sameness, IsDeniedToPagesThatLookDifferent) {
  const std::string tickBox =
      "/Subtype/Widget/FT/Btn/T(box)/Rect[200 200 220 220]/AP<</N<</Yes 5 0 R>>>>/AS/";
  const std::string field = "/Subtype/Widget/FT/Tx/T(sum)/Rect[200 200 280 220]";
  const auto inForm = [&](const std::string& entries) {
    return withAnnotation(field + "/V(100)", "/AcroForm<</Fields[4 0 R]" + entries + ">>");
  };
  const std::string stale = "/AcroForm<</Fields[4 0 R]/NeedAppearances true>>";
  const std::string stamp = "/Annots[<</Subtype/Stamp/Rect[9 9 99 99]/AP<</N 5 0 R>>/OC 4 0 R>>]";
  const auto movedBy = [](const std::string& distance) -> DocumentText {
    return {{"1 0 0 1 -100000000 0 cm /Form Do"},
            {streamObject(kBox, "/Subtype/Form/BBox[0 0 300 300]/Matrix[1 0 0 1 " + distance + " 0]")},
            "/XObject<</Form 4 0 R>>"};
  };
  const Pair pairs[] = {
      {"amounts whose short hashes collide", {{linesOfText({"2,000.00"})}}, {{linesOfText({"3,002.00"})}}},
      {"numbers that round alike", movedBy("100000000.5"), movedBy("100000003.5")},
      {"a ticked box", withAnnotation(tickBox + "Off"), withAnnotation(tickBox + "Yes")},
      {"a stamp elsewhere", withAnnotation("/Subtype/Stamp/AP<</N 5 0 R>>/Rect[200 200 220 220]"),
       withAnnotation("/Subtype/Stamp/AP<</N 5 0 R>>/Rect[200 100 220 120]")},
      {"a link whose border moves", withAnnotation("/Subtype/Link/Rect[9 9 99 99]"),
       withAnnotation("/Subtype/Link/Rect[9 9 99 98]")},
      {"a note elsewhere", withAnnotation("/Subtype/Text/Rect[200 200 220 220]"),
       withAnnotation("/Subtype/Text/Rect[200 100 220 120]")},
      {"a note's text", withAnnotation("/Subtype/FreeText/Rect[9 9 99 99]/Contents(yes)"),
       withAnnotation("/Subtype/FreeText/Rect[9 9 99 99]/Contents(no)")},
      {"a comment's colour", withAnnotation("/Subtype/Square/Rect[9 9 99 99]/C[0.5 0 1]"),
       withAnnotation("/Subtype/Square/Rect[9 9 99 99]/C[0.6 0 1]")},
      {"a line's caption", withAnnotation("/Subtype/Line/L[9 9 99 9]/Rect[9 9 99 99]/Contents(yes)"),
       withAnnotation("/Subtype/Line/L[9 9 99 9]/Rect[9 9 99 99]/Contents(yes)/Cap true")},
      {"a value without appearance", withAnnotation(field + "/V(100)"), withAnnotation(field + "/V(900)")},
      {"a value that was emptied", withAnnotation(field + "/V(100)"), withAnnotation(field + "/V()")},
      {"a value behind a stale appearance", withAnnotation(field + "/AP<</N 5 0 R>>/V(100)", stale),
       withAnnotation(field + "/AP<</N 5 0 R>>/V(900)", stale)},
      {"a form whose values turn white", inForm("/DA(/F 9 Tf 0 g)"), inForm("/DA(/F 9 Tf 1 g)")},
      {"a form with another font", inForm("/DA(/F 9 Tf 0 g)/DR<</Font<</F<</BaseFont/Courier>>>>>>"),
       inForm("/DA(/F 9 Tf 0 g)/DR<</Font<</F<</BaseFont/Symbol>>>>>>")},
      {"a hidden layer", withLayer("ON", "/OC/Layer BDC " + kBox + " EMC"),
       withLayer("OFF", "/OC/Layer BDC " + kBox + " EMC")},
      {"a stamp on a hidden layer", withLayer("ON", "", stamp), withLayer("OFF", "", stamp)},
      {"rotation", withPage(""), withPage("/Rotate 180")},
      {"scale", withPage(""), withPage("/UserUnit 2")},
      {"crop box", withPage(""), withPage("/CropBox[0 0 200 300]")},
      {"origin", withPage(""), withPage("/MediaBox[10 0 310 300]")},
      {"size", withPage(""), withPage("/MediaBox[0 0 300 400]")},
      {"the last strip of a page",
       {{{"", "/MediaBox[0 0 300 301]"}}},
       {{{"0 0 300 1 re f", "/MediaBox[0 0 300 301]"}}}},
      {"two broken pictures", withPicture("one", "/Filter/DCTDecode"),
       withPicture("two", "/Filter/DCTDecode")},
      {"two broken packings", withPicture("one", "/Filter/FlateDecode"),
       withPicture("two", "/Filter/FlateDecode")},
      {"missing letters, drawn as boxes", inLostFont("TrueType", "(A)Tj"), inLostFont("TrueType", "(B)Tj")},
      {"missing letters, not drawn", inLostFont("Type1", "(A)Tj"), inLostFont("Type1", "(B)Tj")},
      {"a note whose icon needs no area", besideLostLetters(""),
       besideLostLetters("<</Subtype/Text/Rect[99 99 99 99]>>")},
      {"a field that viewers draw", besideLostLetters(""),
       besideLostLetters("<</Subtype/Widget/FT/Tx/V(100)/Rect[9 9 99 99]>>")},
      {"an empty field with a border", besideLostLetters(""),
       besideLostLetters("<</Subtype/Widget/FT/Tx/MK<</BC[0]>>/Rect[9 9 99 99]>>")},
      {"pages too far out to be seen", farOut("yes"), farOut("no")},
      {"letters too large to be drawn",
       {{"BT /F1 1500 Tf -200 0 Td (E)Tj ET"}},
       {{"BT /F1 1500 Tf -200 0 Td (F)Tj ET"}}},
      {"a form that leads back to its resources", withForms(1, kBox), withForms(1, "20 20 50 100 re f")},
      {"pages that changed places", {{kBox, ""}}, {{"", kBox}}},
      {"a page more", {{kBox}}, {{kBox, ""}}},
      {"no page at all", {{}}, {{kBox}}},
  };
  for (const auto& [name, older, newer] : pairs) {
    openBoth(older, newer);
    for (const i32 sensitivity : {0, 2}) {
      Params params = paramsFor(Params::kPages);
      params.SetSensitivity(sensitivity);
      ASSERT_FALSE(compare(params).empty()) << name;
      EXPECT_FALSE(host::lastComparison()->isSame) << name << ", sensitivity " << sensitivity;
    }
    EXPECT_FALSE(CVeraneCompareReport::CheckIfIdentical(paramsFor(Params::kPages))) << name;
  }
}

TEST_F(Sameness, IsUnknownOfPagesThatCannotBeDrawnInFull) {
  openBoth(inLostFont("Type1", "(A)Tj"), inLostFont("Type1", "(B)Tj"));
  EXPECT_EQ(compare(paramsFor(Params::kPages)), Lines{"1 page(s) look alike, but can't be drawn in full"});
  EXPECT_FALSE(host::lastComparison()->isSame);
}

TEST_F(Sameness, IsDeniedToTextsThatDiffer) {
  const auto saying = [](const Lines& lines) -> DocumentText { return {{linesOfText(lines)}}; };
  const Pair pairs[] = {
      {"amounts whose hashes collide", saying({"1,000.00"}), saying({"1,080.10"})},
      {"pages whose hashes collide", saying({"2,000.00"}), saying({"3,002.00"})},
      {"digits without a meaning", saying({"\\024\\023\\023"}), saying({"\\034\\023\\023"})},
      {"a blank less", saying({"re- sign"}), saying({"resign"})},
      {"a hyphen less", saying({"re-sign"}), saying({"resign"})},
      {"a hyphen less between numbers", saying({"10-", "20"}), saying({"1020"})},
      {"a few words moved on a short page", saying({wordsNamed("a"), "not so"}),
       saying({"not so", wordsNamed("a")})},
      {"a page moved",
       {{pageOf("abc"), pageOf("def"), pageOf("ghi")}},
       {{pageOf("def"), pageOf("abc"), pageOf("ghi")}}},
      {"lines moved to the next slide",
       {{pageOf("abcdef"), pageOf("gh")}},
       {{pageOf("abc"), pageOf("ghdef")}}},
      {"a paragraph moved to the next chapter",
       {{pageOf("abcd", wordsNamed("page")), pageOf("ef", wordsNamed("page"))}},
       {{pageOf("ab", wordsNamed("page")), pageOf("cdef", wordsNamed("page"))}}},
      {"lines moved below the next title, where text is centred",
       {{pageOf("abcd", wordsNamed("one"), "", 12), pageOf("ef", wordsNamed("two"), "", 12)}},
       {{pageOf(" ab", wordsNamed("one"), "", 12), pageOf("cdef", wordsNamed("two"), "", 12)}}},
      {"parties that changed places",
       {{pageOf("abcdef", wordsNamed("A") + " " + wordsNamed("B"))}},
       {{pageOf("abcdef", wordsNamed("B") + " " + wordsNamed("A"))}}},
      {"names in a header that changed places while text flowed on",
       {{pageOf("abcd"), pageOf("ef", wordsNamed("A") + " " + wordsNamed("B"))}},
       {{pageOf(" ab"), pageOf("cdef", wordsNamed("B") + " " + wordsNamed("A"))}}},
      {"very small print", belowSmallPrint("100 a month"), belowSmallPrint("900 a month")},
      {"a page more", saying({"word"}), {{linesOfText({"word"}), linesOfText({"word"})}}},
      {"a page less", {{linesOfText({"word"}), linesOfText({"word"})}}, saying({"word"})},
  };
  for (const auto& [name, older, newer] : pairs) {
    for (const auto report : {Params::kSideBySide, Params::kConsolidated}) {
      openBoth(older, newer);
      EXPECT_FALSE(CVeraneCompareReport::CheckIfIdentical(paramsFor(Params::kWords, report))) << name;
      EXPECT_EQ(commentsOn(b, 0), Lines()) << name;
      ASSERT_FALSE(compare(paramsFor(Params::kWords, report)).empty()) << name;
      EXPECT_FALSE(host::lastComparison()->isSame) << name;
    }
  }
}

TEST_F(Sameness, HoldsForTextsThatAreSetAnew) {
  const auto saying = [](const Lines& lines) -> DocumentText { return {{linesOfText(lines)}}; };
  const auto inColumns = [](const Lines& left, const Lines& right) {
    return linesOfText(left) + " 1 0 0 1 150 0 cm " + linesOfText(right);
  };
  const std::string footer = " BT /F1 10 Tf 140 20 Td (7) Tj ET";
  const Pair pairs[] = {
      {"a hyphen of its own", saying({"the non-", "source code"}), saying({"the non-source", "code"})},
      {"a hyphen before another word", saying({"in-", "and output"}), saying({"in- and", "output"})},
      {"numbers", saying({"from 10-", "20 on"}), saying({"from 10-20 on"})},
      {"two hyphens", saying({"a non-com-", "mercial use"}), saying({"a non-commercial", "use"})},
      {"a dash", saying({"here\\227", "there"}), saying({"here\\227there"})},
      {"the end of a column", {{inColumns({"for exam-"}, {"ple this"})}}, saying({"for example this"})},
      {"the end of a page",
       {{linesOfText({"for exam-"}) + footer, linesOfText({"ple this"})}},
       {{linesOfText({"for example"}) + footer, linesOfText({"this"})}}}};
  for (const auto& [name, older, newer] : pairs) {
    openBoth(older, newer);
    for (const auto report : {Params::kSideBySide, Params::kConsolidated})
      EXPECT_EQ(compare(paramsFor(Params::kWords, report)), Lines{"Text is identical"}) << name;
  }
}

TEST_F(Sameness, HoldsForTextsThatFlowOnAroundHeadersAndFooters) {
  const std::string one = wordsNamed("one"), two = wordsNamed("two");
  const std::string page1 = wordsNamed("p1_"), page2 = wordsNamed("p2_");
  const auto lower = [](const PageText& page) { return "1 0 0 1 0 -9 cm " + page.content; };
  const Pair pairs[] = {
      {"headers", {{pageOf("abcd", one), pageOf("ef", two)}}, {{pageOf(" ab", one), pageOf("cdef", two)}}},
      {"large ones that count on",
       {{pageOf("abcd", page1, "", 12), pageOf("ef", page2, "", 12)}},
       {{pageOf(" ab", page1, "", 12), pageOf("cdef", page2, "", 12)}}},
      {"a footer on the first page",
       {{pageOf("abcd", "", one), pageOf("ef")}},
       {{pageOf(" ab", "", one), pageOf("cdef")}}},
      {"footers that most of their page's text has left",
       {{pageOf("abcdef", "", page1), pageOf("ghij", "", page2), pageOf("kl")}},
       {{pageOf(" ab", "", page1), pageOf("cdef", "", page2), pageOf("ghijkl")}}},
      {"a footer of few words",
       {{pageOf("abcdef", "", "Page 1 of 2"), pageOf("ghij", "", "Page 2 of 2")}},
       {{pageOf(" abcd", "", "Page 1 of 2"), pageOf("efghij", "", "Page 2 of 2")}}},
      {"other margins",
       {{pageOf("abcdef", page1), pageOf("ghij", page2), pageOf("kl", wordsNamed("p3_"))}},
       {{lower(pageOf("abcd", page1)), lower(pageOf("efgh", page2)),
         lower(pageOf("ijkl", wordsNamed("p3_")))}}}};
  for (const auto& [name, older, newer] : pairs) {
    openBoth(older, newer);
    for (const auto report : {Params::kSideBySide, Params::kConsolidated})
      EXPECT_EQ(compare(paramsFor(Params::kWords, report)), Lines{"Text is identical"}) << name;
  }
}

TEST_F(Sameness, HoldsForFootersBesideWhatHasChanged) {
  const std::string footer = wordsNamed("footer"), caption = wordsNamed("caption");
  const std::string lowCaption = "BT /F1 8 Tf 20 99 Td (" + caption + ") Tj ET ";
  const struct {
    const char* name;
    DocumentText older, newer;
    Lines summary;
  } cases[] = {{"a caption that moved",
                {{pageOf("abcdef", "", footer), pageOf("ghij", caption)}},
                {{pageOf(" abcd", "", footer), lowCaption + pageOf("efghij").content}},
                {"9 word(s) added", "9 word(s) deleted", "99 word(s) matched"}},
               {"a new title, where the text has words of the footer",
                {{pageOf("abcdef", "", "See f8 and f9 above"), pageOf("ghij")}},
                {{pageOf(" abcde", "A new title", "See f8 and f9 above"), pageOf("fghij")}},
                {"3 word(s) added", "95 word(s) matched"}}};
  for (const auto& [name, older, newer, summary] : cases) {
    openBoth(older, newer);
    EXPECT_EQ(compare(paramsFor(Params::kWords, Params::kConsolidated)), summary) << name;
  }
}

TEST_F(Sameness, IsDeniedToAHeaderInAnotherFontThatTextFlowsAround) {
  openBoth({{pageOf("abcdef"), pageOf("ghij", "Draft 7")}},
           {{pageOf(" abcd"), pageOf("efghij", ") Tj /F2 8 Tf (Draft 7")}});
  EXPECT_EQ(compare(paramsFor(Params::kWordsAndFonts)),
            (Lines{"92 word(s) matched", "2 word(s) differ in font", "1 block(s) matched"}));
}

TEST_F(Sameness, IsNoAnswerForTextsThatCouldNotBeRead) {
  const Pair pairs[] = {{"a lost font", {{"BT /Lost 10 Tf (yes) Tj ET"}}, {{"BT /Lost 10 Tf (no) Tj ET"}}},
                        {"too far out", farOut("yes"), farOut("no")}};
  for (const auto& [name, older, newer] : pairs) {
    openBoth(older, newer);
    EXPECT_EQ(compare(paramsFor(Params::kWords)), Lines()) << name;
    ASSERT_FALSE(alerts().empty()) << name;
    EXPECT_HAS(
        alerts().back(),
        "The comparison could not be completed. Page 1 of Older can't be read in full: something on it");
    EXPECT_FALSE(CVeraneCompareReport::CheckIfIdentical(paramsFor(Params::kWords))) << name;
  }
}

// Some readers search for such an object as we do, and others go without it.
TEST_F(Sameness, IsDeniedToPagesThatReachAnObjectWhichIsNotInItsPlace) {
  const std::string form = "/Subtype/Form/BBox[0 0 300 300]";
  const DocumentText text{
      {{"/Form Do", "/Annots[<</Subtype/Link/Rect[0 0 9 9]/Dest[10 0 R/Fit]>>]"},
       {kBox, "/Annots[<</Subtype/Stamp/Rect[0 0 9 9]/AP<</N 5 0 R>>>>]"}},
      {streamObject(kBox, form + "/Resources 3 0 R"), streamObject(kBox, form), "<</Count 0>>"},
      "/XObject<</Form 4 0 R>>",
      "/Outlines 6 0 R"};
  const struct {
    const char* name;
    int object, pagesThatDiffer;
    bool isRebuilt = false;
  } cases[] = {{"a form of both pages", 4, 2},
               {"an appearance", 5, 1},
               {"contents", 9, 1},
               {"a page that a link leads to", 10, 1},
               {"the page tree", 2, 2},
               {"bookmarks", 6, 0},
               {"a file that all readers rebuild", 4, 0, true}};
  for (const auto& [name, object, pagesThatDiffer, isRebuilt] : cases) {
    std::string bytes = withEntryMisplaced(pdfOf(text), object);
    if (isRebuilt) bytes += "startxref\n1\n%%EOF\n";
    closeBoth();
    std::ofstream(folder_ + "/b.pdf", std::ios::binary) << bytes;
    a = open(write("a.pdf", text));
    b = hostPDModel_DocOpen(CQSPathName((folder_ + "/b.pdf").c_str()), nullptr, nullptr, 1);
    // The library that draws searches the file for the object in some releases, so that the pages look alike.
    // In others they differ.
    int pages = 0;
    for (const std::string& line : compare(paramsFor(Params::kPages))) pages += std::atoi(line.c_str());
    EXPECT_EQ(pages, pagesThatDiffer) << name;
    EXPECT_EQ(compare(paramsFor(Params::kWords)), pagesThatDiffer ? Lines() : Lines{"Text is identical"})
        << name;
  }
}

TEST_F(Sameness, HoldsForPagesThatAreOnlyWrittenDifferently) {
  DocumentText withLineEnd = besideLostLetters("");
  withLineEnd.pages[0].content += '\n';
  const Pair pairs[] = {
      {"contents without the end of their last line", withLineEnd, besideLostLetters("")},
      {"other operators", withPage(""), {{"q " + kBox + " Q"}}},
      {"boxes that say nothing new", withPage(""), withPage("/CropBox[0 0 300 300]/Rotate 360/UserUnit 1")},
      {"a hidden note", withPage(""), withAnnotation("/Subtype/Text/F 2/Rect[9 9 99 99]")},
      {"blanks that the font lacks", inLostFont("Type1", "(x)Tj"), inLostFont("Type1", "(x \\t\\r\\n\\0)Tj")},
      {"a link that shows nothing", withAnnotation("/Subtype/Link/Border[0 0 0]/Rect[9 9 99 99]"),
       withAnnotation("/Subtype/Link/BS<</W 0>>/Rect[9 9 99 120]")},
      {"a link that is rounded otherwise", withAnnotation("/Subtype/Link/Rect[9.00001 9 99 99]"),
       withAnnotation("/Subtype/Link/Rect[9 9 99 98.99999]")},
      {"a comment without appearance that is rounded otherwise",
       withAnnotation(
           "/Subtype/Polygon/C[0.4941176471 0 1]/Vertices[9.0000001 9 99 9 99 99]/Rect[9 9 99 99]"),
       withAnnotation("/Subtype/Polygon/C[.49411766 0 1]/Vertices[9 9 99 9 99 99]/Rect[9 9 99 99]")},
      {"a value in UTF-16", withAnnotation("/Subtype/Widget/FT/Tx/V(Ada)/Rect[9 9 99 99]"),
       withAnnotation("/Subtype/Widget/FT/Tx/V<FEFF004100640061>/Rect[9 9 99 99]")},
      {"a list without a value", withAnnotation("/Subtype/Widget/FT/Ch/Opt[(Ada)]/V()/Rect[9 9 99 99]"),
       withAnnotation("/Subtype/Widget/FT/Ch/Opt[(Ada)]/Rect[9 9 99 99]")},
      {"a field that was filled in and emptied",
       besideLostLetters("<</Subtype/Widget/FT/Tx/Rect[9 9 99 99]>>"),
       besideLostLetters("<</Subtype/Widget/FT/Tx/V()/AP<</N 6 0 R>>/Rect[9 9 99 99]>>")},
      {"missing letters that are invisible", inLostFont("TrueType", "3 Tr (A)Tj"),
       inLostFont("TrueType", "3 Tr (B)Tj")},
      {"an invisible signature", besideLostLetters(""),
       besideLostLetters("<</Subtype/Widget/FT/Sig/F 132/Rect[0 0 0 0]>>")},
      {"a stamp that draws nothing", besideLostLetters(""),
       besideLostLetters("<</Subtype/Stamp/F 4/Rect[9 9 99 99]/AP<</N 6 0 R>>>>")},
      {"a note for neither screen nor paper", besideLostLetters(""),
       besideLostLetters("<</Subtype/Text/F 32/Rect[9 9 99 99]>>")},
      {"too deep to know without drawing", withForms(300, kBox), withForms(300, kBox)},
  };
  for (const auto& [name, older, newer] : pairs) {
    openBoth(older, newer);
    EXPECT_EQ(compare(paramsFor(Params::kPages)), Lines{"Pages are identical"}) << name;
    EXPECT_EQ(hostPDModel_DocGetNumPages(result()), 1) << name;
    EXPECT_EQ(compare(paramsFor(Params::kPages, Params::kConsolidated)), Lines{"Pages are identical"})
        << name;
  }
}

TEST_F(Sameness, NeedsNoDrawingOfAFileThatWasWrittenAnew) {
  hostTest_Replace(hostPDModel_PageDrawToPixels, [](_t_PDPage*, const _t_QSFixedRect*, i32, u16*, i32, i32) {
    ADD_FAILURE() << "drawn";
    return kNothingDrawn;
  });
  const std::string circle = write("circle.pdf", withForms(1, kBox)), again = folder_ + "/again.pdf";
  for (const std::string& file : {copy("libreoffice.pdf"), copy("pdftex_form.pdf"), copy("cairo.pdf"),
                                  copy("form_reportlab.pdf"), copy("encrypted_aes256.pdf"), circle}) {
    closeBoth();
    ASSERT_EQ(outputOf("qpdf --object-streams=generate --recompress-flate " + file + " " + again), "");
    openFiles(file, again);
    for (const auto type : {Params::kPages, Params::kWords, Params::kWordsAndFonts})
      EXPECT_TRUE(CVeraneCompareReport::CheckIfIdentical(paramsFor(type))) << file;
  }
}

}  // namespace
