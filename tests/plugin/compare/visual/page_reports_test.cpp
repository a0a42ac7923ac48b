// What a comparison page by page shows.
#include "plugin/compare/run/compare_run.h"
#include "plugin/compare/visual/difference_marks.h"
#include "plugin/compare/visual/pages_report.h"
#include "plugin/foundation/geometry/colour.h"
#include "tests/plugin/compare/fixture.h"
#include "tests/support/installed_fonts.h"
#include "tests/support/shown_page.h"

namespace {

// Compares pages by how they look and checks which ones are paired, what is drawn around a change,
// and which comments and stamps a consolidated report puts into the newer document. A test opens
// two documents, compares them, and reads the result as raw page contents or by drawing a saved
// copy with ShownPage. contentsOf and textOn count pages from 0 but ShownPage from 1, so the older
// page of the first pair is 2 for them and 3 for it. Some tests also call PixelComparer
// themselves, often to show that a stamp made visible turns the newer page back into the older
// one.
class PageReports : public Comparing {
 protected:
  // A box turns red on a page that doesn't begin at 0 0; one page stays, and one goes.
  void openEdited() {
    // The page is 300 by 301 with its lower left corner at 100 200. The cm operator below moves
    // the content along, so the box drawn at 40 101 lies at 140 301 on the page.
    const std::string moved = "/MediaBox[100 200 400 501]";
    const std::string text = "1 0 0 1 100 200 cm " + linesOfText({"Text that stays"});
    openBoth({{{text + " 40 101 40 20 re f", moved}, "", linesOfText({"A page that goes"})}},
             {{{text + " 1 0 0 rg 40 101 40 20 re f", moved}, ""}});
  }
};

TEST_F(PageReports, DrawAHexagonAroundAChangeAtEverySensitivity) {
  openEdited();
  // A higher sensitivity draws a wider mark around the same box, which spans 140 to 180 and 301 to
  // 321. The points at the left and right stick out by another 4 at half the height: 181 + 4 =
  // 185, and (300 + 323) / 2 gives 311.
  const char* const hexagons[] = {"138 300 m 181 300 l 185 311 l 181 323 l 138 323 l 134 311 l s\n",
                                  "136 299 m 182 299 l 186 312 l 182 325 l 136 325 l 132 312 l s\n",
                                  "132 297 m 184 297 l 188 313 l 184 329 l 132 329 l 128 313 l s\n"};
  for (i32 sensitivity = 0; sensitivity < 3; ++sensitivity) {
    Params params = paramsFor(Params::kPages);
    params.SetSensitivity(sensitivity);
    EXPECT_EQ(compare(params), (Lines{"1 page(s) differ", "1 page(s) deleted"}));
    // Two leading pages, the pair that differs, and the deleted page with a blank one beside it.
    // The unchanged second page isn't shown.
    ASSERT_EQ(hostPDModel_DocGetNumPages(result()), 6);
    for (const i32 page : {2, 3})
      EXPECT_HAS(contentsOf(result(), page),
                 std::string("1.000000 0.000000 1.000000 rg [5 1] 0 d ") + hexagons[sensitivity]);
  }
  const std::string path = saveResult("pages.pdf");
  EXPECT_HAS(textOn(path, 0), "Page by Page Comparison");
  EXPECT_TRUE(textOn(path, 3).starts_with("Newer - second")) << textOn(path, 3);
  EXPECT_HAS(textOn(path, 4), "A page that goes");
  EXPECT_EQ(textOn(path, 5), "\f");
}

TEST_F(PageReports, ShowChangedPagesBesideThoseWithTheSameText) {
  // A letter for each page, a digit for one that has only a picture, and a point for a blank one. Those of
  // capital letters have a quarter of their words in common. A space at the end has pages numbered.
  const auto contentOf = [](char page, const std::string& number) -> std::string {
    if (page == '.') return "";
    // The digit becomes the tens of the x position, so "3" draws its box at 30 and pages with
    // different digits look different without having any words.
    if (std::isdigit(page)) return std::string{page} + "0 40 9 9 re f";
    if (std::isupper(page)) return linesOfText({wordsNamed({page}), wordsNamed("common", 3), number});
    return linesOfText({wordsNamed({page}), wordsNamed({page, '_'}), number});
  };
  const auto pagesOf = [&](const std::string& pages, const std::string& around) {
    DocumentText text;
    for (const char page : pages) {
      if (page == ' ') continue;
      // With page numbers, a page that moves also changes. In "abcd " against "acdx ", "c" goes
      // from 2 to 1 and "d" from 3 to 2, so both differ, while "a" keeps its 0.
      const std::string number = pages.ends_with(' ') ? std::to_string(text.pages.size()) : "";
      const std::string content = contentOf(page, number);
      text.pages.push_back(content.empty() ? "" : around + content);
    }
    return text;
  };
  // In facing, the older page of a pair comes first and "-" means none. Pages that have only moved
  // are counted as rearranged but not shown, so facing can be empty although there is a summary
  // line. "A" and "X" share too few words to be paired: one is deleted, the other added.
  const struct {
    std::string older, newer;
    Lines lines;
    std::string facing;
  } cases[] = {
      {"abcd", "abxcd", {"1 page(s) added"}, "-x"},
      {"abcd", "acdx", {"1 page(s) added", "1 page(s) deleted"}, "b- -x"},
      {"abcd ", "xabcd ", {"4 page(s) differ", "1 page(s) added"}, "-x aa bb cc dd"},
      {"abcd ", "acdx ", {"2 page(s) differ", "1 page(s) added", "1 page(s) deleted"}, "b- cc dd -x"},
      {"abcd ", "axyd ", {"2 page(s) differ"}, "bx cy"},
      {"a.b.c.d ", "x.a.b.c.d ", {"4 page(s) differ", "2 page(s) added"}, "-x -N aa bb cc dd"},
      {"Abcd", "bcXd", {"1 page(s) added", "1 page(s) deleted"}, "A- -X"},
      {"abcde", "bcdea", {"1 page(s) are rearranged"}, ""},
      {"abcde", "adcbe", {"2 page(s) are rearranged"}, ""},
      {"abcde ", "adcbe ", {"2 page(s) differ", "2 page(s) are rearranged"}, "bb dd"},
      {"a1234", "a2341x", {"1 page(s) added", "1 page(s) are rearranged"}, "-x"},
  };
  for (const auto& [older, newer, lines, facing] : cases) {
    // The newer pages begin with "1 w ", which sets the line width that holds anyway. Their
    // contents thus differ in bytes while the pages look the same.
    openBoth(pagesOf(older, ""), pagesOf(newer, "1 w "));
    EXPECT_EQ(compare(paramsFor(Params::kPages)), lines) << older << " " << newer;
    EXPECT_EQ(facingPages(), facing) << older << " " << newer;
  }
}

TEST_F(PageReports, LeaveNoPageAloneWhereTextOnlyFlowedOn) {
  // A letter for each line.
  const auto pagesOf = [](const Lines& pages) {
    DocumentText text;
    for (const std::string& letters : pages) {
      Lines lines;
      for (const char letter : letters) lines.push_back(wordsNamed({letter}));
      text.pages.push_back(linesOfText(lines));
    }
    return text;
  };
  // Thirteen lines that pages of a form have in common. They make even unrelated pages alike, so
  // pairs have to be found by the few lines in front: "D1EF" belongs to "D2EF".
  const std::string form = "ghijklmnopqrs";
  // In the first case "fghij" faces "ijklm" although they share just two of five lines, because
  // the text flowed on. In the last one "A345" shares only "A" with its partner beyond the form,
  // yet they are paired, as the other pages have better partners.
  const struct {
    Lines older, newer, lines;
    std::string facing;
  } cases[] = {
      {{"abcde", "fghij", "klmno"}, {"abcfg", "ijklm", "no"}, {"3 page(s) differ"}, "aa fi kn"},
      {{"abcde", "fghij"}, {"vwxyz", "abmno", "fghij"}, {"1 page(s) differ", "1 page(s) added"}, "-v aa"},
      {{"abcde", "fghij", "klmno"},
       {"klmxy", "fghiz", "abcvw"},
       {"3 page(s) differ", "2 page(s) are rearranged"},
       "aa ff kk"},
      {{"A1BC" + form, "D1EF" + form, "G1HI" + form, "J1KL" + form},
       {"D2EF" + form, "G2HI" + form, "J2KL" + form, "M2NO" + form},
       {"3 page(s) differ", "1 page(s) added", "1 page(s) deleted"},
       "A- DD GG JJ -M"},
      {{"ABCD" + form, "EFGH" + form, "IJKL" + form},
       {"EFG1" + form, "IJK2" + form, "ABC3" + form},
       {"3 page(s) differ", "1 page(s) are rearranged"},
       "AA EE II"},
      {{"ABCD" + form, "EFGH" + form, "IJKL" + form},
       {"EFG1" + form, "IJK2" + form, "A345" + form},
       {"3 page(s) differ", "1 page(s) are rearranged"},
       "AA EE II"},
  };
  for (const auto& [older, newer, lines, facing] : cases) {
    openBoth(pagesOf(older), pagesOf(newer));
    EXPECT_EQ(compare(paramsFor(Params::kPages)), lines) << newer[0];
    EXPECT_EQ(facingPages(), facing) << newer[0];
  }
}

TEST_F(PageReports, DrawPagesOnceThatFaceOthersThanBefore) {
  // The replacement is a lambda without captures, so what it uses must be static. draw keeps the
  // function that was there before, which still does the drawing.
  static int drawn = 0;
  static Callback<DrawResult(_t_PDPage*, const _t_QSFixedRect*, i32, u16*, i32, i32)> draw;
  draw = hostTest_Replace(hostPDModel_PageDrawToPixels, [](_t_PDPage* page, const _t_QSFixedRect* area,
                                                           i32 dpi, u16* pixels, i32 width, i32 height) {
    ++drawn;
    return draw(page, area, dpi, pixels, width, height);
  });
  DocumentText older, newer;
  for (int page = 0; page < 9; ++page) {
    older.pages.push_back(linesOfText({wordsNamed("page" + std::to_string(page) + "_"), "older"}));
    // The newer page n has the words of the older page n - 1, so eight pages find their partner
    // one place further on, and one is left over on each side.
    newer.pages.push_back(linesOfText({wordsNamed("page" + std::to_string(page - 1) + "_"), "newer"}));
  }
  openBoth(older, newer);
  EXPECT_EQ(compare(paramsFor(Params::kPages)),
            (Lines{"8 page(s) differ", "1 page(s) added", "1 page(s) deleted"}));
  // Two drawings for each of the 8 final pairs and two for one pair tried before them: 18 at most.
  EXPECT_LE(drawn, 2 * (8 + 1)) << "the first pair shows that they differ";
}

TEST_F(PageReports, LookAtEachOfSeveralPagesWithTheSameText) {
  const std::string text = linesOfText({wordsNamed("a")}), form = linesOfText({"To be signed"});
  // Pages with the same text can't be told apart by their words. One newer form has an extra box,
  // so both have to be looked at to find that a single page differs.
  openBoth({{form, form, text, text}},
           {{"1 w " + text, "1 w " + text, "1 w " + form, form + " 40 40 9 9 re f"}});
  EXPECT_EQ(compare(paramsFor(Params::kPages)), (Lines{"1 page(s) differ", "2 page(s) are rearranged"}));
}

TEST_F(PageReports, MarkThePlaceWhateverStateThePageEndsIn) {
  // Leaves everything drawn later ten times smaller unless the state is restored first.
  const std::string shrink = " 0.1 0 0 0.1 0 0 cm ";
  // Contents that leave graphics states open, close more than they opened, or have "q" and "Q"
  // where they are no operators: in strings, a name, comments and the nine bytes of an inline
  // image. Counting the letters would give the wrong depth, and marks and header would be scaled
  // or clipped.
  const std::vector<std::string> endings[] = {
      {shrink + "q q 0 0 1 1 re W n"},
      {shrink + "q BT /F1 1 Tf (\\) Q (Q) Q) Tj ET /Q MP % Q\n"},
      {shrink + "BT /F1 1 Tf ( q ) Tj ET % q"},
      {shrink + "q BI /W 9 /H 1 /BPC 8 /CS /G ID  Q Q (Q Q EI q"},
      {shrink + "q", "q Q", "q"},
      {"Q Q" + shrink + "q"},
  };
  for (const std::vector<std::string>& ending : endings) {
    const auto withStamp = [](const std::string& colour) -> DocumentText {
      return {{{"", "/Annots[<</Subtype/Stamp/Rect[100 100 200 200]/AP<</N 4 0 R>>>>]"}},
              {streamObject(colour + " rg 0 0 1 1 re f", "/Subtype/Form/BBox[0 0 1 1]")}};
    };
    openBoth(withStamp("0 0 1"), withStamp("0 1 0"));
    for (_t_PDDoc* document : {a, b}) {
      const CCosDict page = hostPDModel_PageGetCosObj(CVeranePage(document, 0));
      const CCosArray contents = CCosDoc(page).newArray(0);
      // Each piece becomes a stream of its own, so a "q" in one can be closed in another.
      for (const std::string& piece : ending)
        contents.put(contents.size(), CCosDoc(page).newStream(CQSStm(piece)));
      page.put(Contents_K, contents);
    }

    compare(paramsFor(Params::kPages));
    // The older page: its stamp is blue, and the newer one's green.
    const ShownPage facing(saveResult("open_state.pdf"), 3);
    EXPECT_EQ(facing.colourAt(150, 150), (ShownPage::Colour{0, 0, 255})) << ending[0];
    // The stamp ends at x = 200, so ink just beyond it belongs to the mark.
    EXPECT_GT(facing.inkIn({201, 140, 210, 160}), 0) << ending[0];
    EXPECT_GT(facing.inkIn({0, 288, 30, 300}), 0) << "the header, " << ending[0];

    // The older page is a form here.
    compare(paramsFor(Params::kPages, Params::kConsolidated));
    // The saved file is opened before the old document is closed, and b never refers to a closed
    // one.
    hostPDModel_DocClose(std::exchange(b, open(saveResult("open_state_consolidated.pdf"))));
    // Annotation 0 is the page's own stamp and 1 the summary; 2 is the stamp that holds the older
    // page. Without its flags it shows and must cover the newer page.
    hostCos_DictRemove(hostPDModel_PageGetAnnot(CVeranePage(b, 0), 2), F_K);
    const PageDifferences left = PixelComparer().GetDifferenceRectsEx(CVeranePage(a, 0), CVeranePage(b, 0));
    EXPECT_TRUE(left.rects.empty()) << ending[0];
  }
}

TEST_F(PageReports, FindTheSameInBands) {
  openBoth({{"10 10 m 290 250 l S"}}, {{"10 10 m 290 250 l S 20 200 1 1 re 200 20 10 60 re f"}});
  const CVeranePage older(a, 0), newer(b, 0);
  // The order is top, bottom, left, right, with 2 added around the change. The box at 200 20, 10
  // wide and 60 high, gives 80 + 2, 20 - 2, 200 - 2 and 210 + 2.
  const std::vector<PageRect> rects{{203, 198, 18, 23}, {82, 18, 198, 212}};
  EXPECT_EQ(PixelComparer().GetDifferenceRectsEx(older, newer).rects, rects);
  // A small limit must find the very same rectangles, neither cut nor doubled where two bands
  // meet.
  EXPECT_EQ(PixelComparer(7 * 300).GetDifferenceRectsEx(older, newer).rects, rects);
}

// The library that draws counts one page, and knows no other.
TEST_F(PageReports, KnowThatALargePageCouldNotBeDrawn) {
  std::string bytes = pdfOf(DocumentText{{"", ""}});
  // Both strings have eight characters, so the rest of the file keeps its offsets.
  bytes.replace(bytes.find("/Count 2"), 8, "/Count 1");
  std::ofstream(folder_ + "/b.pdf", std::ios::binary) << bytes;
  openFiles(write("a.pdf", {{"", ""}}), folder_ + "/b.pdf");
  EXPECT_FALSE(PixelComparer(300).GetDifferenceRectsEx(CVeranePage(a, 1), CVeranePage(b, 1)).areDrawnWholly);
}

TEST_F(PageReports, MarkAnnotationsThatPixelsDoNotShowInAnyColour) {
  const auto withNote = [](const std::string& text) -> DocumentText {
    return {{{"",
              "/Annots[<</Subtype/Text/Rect[10 10 30 30]/Contents(same)>>"
              "<</Subtype/Text/Rect[50 50 70 70]/Contents(" +
                  text + ")>>]"}}};
  };
  openBoth(withNote("yes"), withNote("no"));
  const std::pair<u8, const char*> colours[] = {{kGray, "0.500000 G 0.500000 g"},
                                                {kCMYK, "0.500000 0.000000 0.000000 0.000000 k"},
                                                {kNoColour, "1 0 1 RG 1 0 1 rg"}};
  // The notes look alike and differ in their text alone, so the mark comes from their contents.
  // 0x8000 is one half as a fixed number: it fills the first component, and without a colour space
  // the mark turns magenta.
  for (const auto& [space, operators] : colours) {
    Params params = paramsFor(Params::kPages);
    params.SetMarkupColor({space, {0x8000}});
    compare(params);
    EXPECT_HAS(contentsOf(result(), 2),
               operators + std::string(" [5 1] 0 d 48 48 m 72 48 l 76 60 l 72 72 l 48 72 l 44 60 l s\n"));
  }
}

TEST_F(PageReports, CompareSizesThatDifferByAPointAndFramePagesOfOthers) {
  const auto page = [](const std::string& content, const std::string& size) -> DocumentText {
    return {{{content, "/MediaBox[0 0 " + size + "]"}}};
  };
  const std::string box = "40 40 20 20 re f";
  // The sizes differ by 0.4 and 0.9, less than a point, so this alone is no change.
  openBoth(page(box, "300.3 300"), page(box, "300.7 300.9"));
  EXPECT_EQ(compare(paramsFor(Params::kPages)), Lines{"Pages are identical"});
  openBoth(page(box, "300.3 300"), page(box + " 90 40 20 20 re f", "300.7 300.9"));
  EXPECT_EQ(compare(paramsFor(Params::kPages)), Lines{"1 page(s) differ"});
  for (const i32 side : {2, 3})
    EXPECT_HAS(contentsOf(result(), side), "d 88 39 m 111 39 l 115 50 l 111 62 l");
  // The extra box starts at x = 301, where the newer page ends, so nothing of it shows.
  openBoth(page(box, "300 300"), page(box + " 301 40 1 20 re f", "301 300"));
  EXPECT_EQ(compare(paramsFor(Params::kPages)), Lines{"Pages are identical"});

  // Two points are too many. The pages are then framed as a whole, 6 inside the edge of each: 300
  // - 6 = 294 on one and 302 - 6 = 296 on the other.
  openBoth(page(box, "300 300"), page(box, "300 302"));
  EXPECT_EQ(compare(paramsFor(Params::kPages)), Lines{"1 page(s) differ"});
  EXPECT_HAS(contentsOf(result(), 2), "d 6 6 m 294 6 l 298 150 l 294 294 l");
  EXPECT_HAS(contentsOf(result(), 3), "d 6 6 m 294 6 l 298 151 l 294 296 l");
}

TEST_F(PageReports, MarkEachPageThatTheSummaryCountsInTheNewerDocument) {
  const PageText one = linesOfText({"one"}), two = linesOfText({"two"}), three = linesOfText({"three"});
  // The same text as page "one" on a wider page, so that the size alone differs.
  const PageText wide(one.content, "/MediaBox[0 0 400 300]");
  const struct {
    std::vector<PageText> older, newer;
    i32 page;
    Lines comments;
  } cases[] = {
      {{one, two, three}, {one, three}, 1, {"Text 24 300 Page 2 of Older was deleted before this page."}},
      {{one, two, three},
       {one},
       0,
       {"Text 24 300 Page 2 of Older was deleted after this page.\n"
        "Page 3 of Older was deleted after this page."}},
      {{one, two}, {one, three, two}, 1, {"Square 6 294"}},
      {{one, two, three}, {two, three, one}, 2, {"Text 24 300 This was page 1 of Older."}},
      {{two, one}, {two, wide}, 1, {"Square 6 294"}}};
  for (const auto& [older, newer, page, expected] : cases) {
    openBoth({older}, {newer});
    compare(paramsFor(Params::kPages, Params::kConsolidated));
    Lines comments = commentsOn(b, page);
    if (page == 0) comments.erase(comments.begin());  // the summary
    EXPECT_EQ(comments, expected);
  }
}

TEST_F(PageReports, ShowTheFramesOfLinks) {
  constexpr ShownPage::Colour kWhite{255, 255, 255}, kBlack{0, 0, 0}, kRed{255, 0, 0};
  // A link without a border entry has a black frame 1 wide. A dash of 1 with gaps of 299 leaves
  // both places empty, /BS goes before /Border and with /U draws the bottom edge alone, and an
  // empty /C means no frame.
  const struct {
    const char* border;
    ShownPage::Colour below, above;
  } cases[] = {{"", kBlack, kBlack},
               {"/Border[0 0 4]/C[1 0 0]", kRed, kRed},
               {"/Border[0 0 4[1 299]]", kWhite, kWhite},
               {"/BS<</W 4/S/U>>/C[1 0 0]/Border[0 0 0]", kRed, kWhite},
               {"/C[]", kWhite, kWhite}};
  for (const auto& [border, below, above] : cases) {
    // The newer page has other text, so the pages differ in each case and the older one is shown.
    openBoth({{{"", "/Annots[<</Subtype/Link/Rect[50 50.5 250 150.5]" + std::string(border) + ">>]"}}},
             {{linesOfText({"no link"})}});
    compare(paramsFor(Params::kPages));
    const ShownPage older(saveResult("links.pdf"), 3);
    EXPECT_EQ(older.colourAt(150, 50), below) << border;
    EXPECT_EQ(older.colourAt(150, 150), above) << border;
  }
}

TEST_F(PageReports, PutCloudsAndStampsIntoTheNewerDocument) {
  openEdited();
  EXPECT_EQ(compare(paramsFor(Params::kPages, Params::kConsolidated)),
            (Lines{"1 page(s) differ", "1 page(s) deleted"}));
  // The summary, a stamp with the older page, and the square around the change, whose top left
  // corner is that of the stamp.
  const Lines comments = commentsOn(b, 0);
  ASSERT_EQ(comments.size(), 3u);
  EXPECT_HAS(comments[0], "Text 100 501 Page by Page Comparison");
  EXPECT_HAS(comments[0], "Summary\n  1 page(s) differ\n  1 page(s) deleted");
  EXPECT_EQ(comments[1], "Stamp 138 323");
  EXPECT_EQ(comments[2], "Square 138 323");

  // With the stamp shown the page is the older one again.
  openFiles(folder_ + "/a.pdf", saveResult("pages_consolidated.pdf"));
  const CVeranePage older(a, 0), newer(b, 0);
  EXPECT_FALSE(PixelComparer().GetDifferenceRectsEx(older, newer).rects.empty());
  // Annotation 1 is the stamp. Its flags keep it from showing; without them it covers the change.
  hostCos_DictRemove(hostPDModel_PageGetAnnot(newer, 1), F_K);
  EXPECT_TRUE(PixelComparer().GetDifferenceRectsEx(older, newer).rects.empty());

  openEdited();
  // When the older document may not be copied there is no stamp, and the summary and the square
  // remain.
  for (const u32 copying : {5, 9}) hostTest_RefusePermission(a, 1, copying);
  compare(paramsFor(Params::kPages, Params::kConsolidated));
  EXPECT_EQ(commentsOn(b, 0).size(), 2u);
}

TEST_F(PageReports, ShowTheOlderContentWhereverItReaches) {
  // These become objects 4, 5 and 6, the numbers that the resources, the catalog and the font use.
  // The glyph "a" is a box 40 wide that moves on by 50.
  const std::vector<std::string> objects{
      "<</Type/Font/Subtype/Type3/FontMatrix[1 0 0 1 0 0]/FontBBox[0 0 50 50]/FirstChar 97/LastChar 97"
      "/Widths[50]/Encoding<</Differences[97/a]>>/CharProcs<</a 5 0 R>>>>",
      streamObject("50 0 0 0 50 50 d1 0 0 40 40 re f"), "<</Type/OCG/Name(hidden)>>"};
  const std::string resources =
      "/ExtGState<</Wide<</LW 60>>/Glyphs<</Font[4 0 R 1]>>>>/Properties<</Hidden 6 0 R>>";
  const std::string catalog = "/OCProperties<</OCGs[6 0 R]/D<</OFF[6 0 R]>>>>";
  // What the older page has, and the place that is red on the newer one.
  const std::pair<std::string, std::string> cases[] = {
      {"60 w 20 150 m 280 150 l S", "0 170 300 5"},
      {"/Wide gs 20 150 m 280 150 l S", "0 170 300 5"},
      {"BT /F1 20 Tf 100 Ts 20 100 Td (Risen) Tj ET", "0 195 300 20"},
      {"BT /F1 -20 Tf 200 200 Td (Back) Tj ET", "150 180 40 30"},
      {"BT /Glyphs gs 20 100 Td (aaa) Tj ET", "125 100 40 40"},
      {"BT /F1 90 Tf 7 Tr 20 80 Td (CLIP) Tj ET 0 0 1 rg 0 0 300 300 re f", "0 250 30 30"},
      {"/OC /Hidden BDC 0 0 1 rg 0 0 300 300 re f EMC", "0 250 30 30"},
  };
  for (const auto& [content, place] : cases) {
    openBoth({{content}, objects, resources, catalog},
             {{"q " + content + " Q 1 0 0 rg " + place + " re f"}, objects, resources, catalog});
    compare(paramsFor(Params::kPages, Params::kConsolidated));
    openFiles(folder_ + "/a.pdf", saveResult("reaching.pdf"));
    const CVeranePage older(a, 0), newer(b, 0);
    // Every annotation is made visible, so the test doesn't depend on where the stamp stands in
    // the list.
    for (i32 i = 0; i < hostPDModel_PageGetAnnotCount(newer); ++i)
      hostCos_DictRemove(hostPDModel_PageGetAnnot(newer, i), F_K);
    EXPECT_TRUE(PixelComparer().GetDifferenceRectsEx(older, newer).rects.empty()) << content;
  }
}

TEST_F(PageReports, ShowFieldsAndCommentsAsViewersDo) {
  const std::string form = "/Subtype/Form/BBox[0 0 100 20]/Resources 3 0 R", rect = "/Rect[20 20 120 40]";
  // The outdated appearance is used three times and must never show: the field is drawn from its
  // value because of /NeedAppearances, one stamp is in a hidden layer, and the other has flags 36,
  // 4 for printing plus 32 for not being viewed. The free text has no appearance, so its contents
  // are shown.
  const auto withValue = [&](const std::string& value) -> DocumentText {
    return {{{linesOfText({"Sum"}),
              "/Annots[6 0 R<</Subtype/Stamp/F 4/OC 5 0 R/AP<</N 4 0 R>>" + rect +
                  ">><</Subtype/Stamp/F 36/AP<</N 4 0 R>>" + rect +
                  ">><</Subtype/FreeText/F 4/DA(/Helv 9 Tf)/Contents(written)/Rect[150 20 250 40]>>]"}},
            {streamObject("BT /F1 9 Tf 2 2 Td (outdated) Tj ET", form), "<</Type/OCG/Name(hidden)>>",
             "<</Subtype/Widget/F 4/FT/Tx/T(sum)/V(" + value + ")/DA(/F1 9 Tf)/AP<</N 4 0 R>>" + rect + ">>"},
            "",
            "/OCProperties<</OCGs[5 0 R]/D<</OFF[5 0 R]>>>>"
            "/AcroForm<</Fields[6 0 R]/NeedAppearances true>>"};
  };
  openBoth(withValue("700"), withValue("900"));
  compare(paramsFor(Params::kPages));
  const std::string path = saveResult("viewers.pdf");
  EXPECT_EQ(ShownPage(path, 3).text(), "Older Sum 700 written");
  EXPECT_EQ(ShownPage(path, 4).text(), "Newer - second Sum 900 written");
}

TEST_F(PageReports, HaveHeadersAndTheSummaryAtTheTopOfWhatShows) {
  // The page is 300 by 300. Turned by 90, a point x y goes to y, 300 - x, so the corner 50 60 of
  // the crop box becomes 60 250. The note is 24 high and is placed on the unturned page, where
  // that corner gives a top of 60 + 24 = 84.
  const struct {
    const char* rotation;
    double left, top;  // of the crop box on the turned page
    const char* note;
  } cases[] = {{"0", 50, 280, "Text 50 280 "},
               {"90", 60, 250, "Text 50 84 "},
               {"180", 50, 240, "Text 226 84 "},
               {"270", 20, 250, "Text 226 280 "}};
  for (const auto& [rotation, left, top, note] : cases) {
    const auto page = [&](const char* content) {
      return DocumentText{{{content, std::string("/CropBox[50 60 250 280]/Rotate ") + rotation}}};
    };
    openBoth(page("100 100 20 20 re f"), page("100 100 30 30 re f"));
    compare(paramsFor(Params::kPages));
    const ShownPage::Word header = ShownPage(saveResult("turned.pdf"), 3).words().at(0);
    EXPECT_EQ(header.text, "Older");
    EXPECT_NEAR(header.left, left, 5) << rotation;
    EXPECT_NEAR(header.top, top, 5) << rotation;
    // Wider than high, so the header is level on the turned page and not on its side.
    EXPECT_GT(header.right - header.left, header.top - header.bottom) << rotation;
    compare(paramsFor(Params::kPages, Params::kConsolidated));
    EXPECT_HAS(commentsOn(b, 0)[0], note);
  }
}

TEST_F(PageReports, CopyOnceWhatPagesShare) {
  const auto pages = [](const std::string& content) -> DocumentText {
    const std::string colours = "[/ICCBased 4 0 R]";
    // Page, group and stamp all refer to the profile in object 4, and three pages repeat that.
    // Copying each page by itself would bring along a copy of the profile every time.
    const PageText page(content, "/Group<</S/Transparency/CS" + colours +
                                     ">>/Annots[<</Subtype/Stamp/Rect[9 9 20 20]/AP<</N 5 0 R>>>>]");
    return {{page, page, page},
            {streamObject("shared profile", "/N 3"),
             streamObject("0 0 9 9 re f",
                          "/Subtype/Form/BBox[0 0 9 9]/Resources<</ColorSpace<</C" + colours + ">>>>")},
            "/ColorSpace<</C" + colours + ">>"};
  };
  for (const auto report : {Params::kSideBySide, Params::kConsolidated}) {
    openBoth(pages("9 9 90 90 re f"), pages("9 9 80 80 re f"));
    compare(paramsFor(Params::kPages, report));
    const std::string bytes = bytesOf(saveResult("shared.pdf"));
    int copies = 0;
    // The search goes on one character behind the last hit; otherwise it would find the same one
    // for ever.
    for (size_t at = 0; (at = bytes.find("shared profile", at)) != bytes.npos; ++at) ++copies;
    EXPECT_EQ(copies, 2) << "one for each document";
  }
}

TEST_F(PageReports, ShowAPictureOfAPageThatCannotBeCopiedElseABlankOne) {
  // Copying pages now fails for the whole test, so pages have to be shown as pictures.
  hostTest_Replace(hostPDModel_DocInsertPages, [](_t_PDDoc*, i32, _t_PDDoc*, i32, i32, u16, void*, void*,
                                                  void*, void*) { throw HostError{kErrFailed}; });
  openEdited();
  for (const u32 reading : {21, 10, 11}) hostTest_RefusePermission(b, 1, reading);
  compare(paramsFor(Params::kPages));
  // The picture has 600 by 602 pixels for a page of 300 by 301 points, which is 2 for each point.
  EXPECT_HAS(contentsOf(result(), 2),
             "300 0 0 301 100 200 cm BI /BPC 8 /W 600 /H 602 /CS /RGB ID \xFF\xFF\xFF");
  // This document refuses some permissions, so its picture is much coarser: 300 points at 9 pixels
  // an inch are 37.5, hence 38. Header and mark are drawn over it as usual.
  EXPECT_HAS(contentsOf(result(), 3), "/W 38 /H 38 ");
  EXPECT_HAS(contentsOf(result(), 3), "138 300 m");
  EXPECT_HAS(textOn(saveResult("pages_recovered.pdf"), 3), "Newer");
  // A page of 14400 points is 200 inches wide, so at 19 there are 3800 pixels on a side.
  EXPECT_EQ(affordableResolution({0, 14400 << 16, 14400 << 16, 0}), 19);

  hostTest_Replace(hostPDModel_PageDrawToPixels,
                   [](_t_PDPage*, const _t_QSFixedRect*, i32, u16*, i32, i32) -> DrawResult {
                     throw HostError{kErrFailed};
                   });
  openEdited();
  // Pages can now be neither copied nor drawn. Comparing words needs no drawing, and the deleted
  // page still gets its pair, blank but for the header.
  compare(paramsFor(Params::kWords));
  ASSERT_EQ(hostPDModel_DocGetNumPages(result()), 4);
  EXPECT_TRUE(textOn(saveResult("text_blank.pdf"), 2).starts_with("Older"));
}

TEST_F(PageReports, CanBeMadeInOneCallOncePagesArePaired) {
  InstalledFonts(folder_).install("DejaVuSans.ttf");
  openEdited();
  Params params = paramsFor(Params::kPages);
  params.SetCreateReport(false);
  const auto report = std::make_shared<CVeraneComparePagesReport>(params, std::make_unique<CVeraneLongOp>());
  // Start pairs the pages but adds none to the report, so the calls below decide the order: first
  // the summary, then the differences.
  ASSERT_TRUE(CompareRun::Start(CompareRun::Aim::kKeep, [&] { return report; }));
  report->AddSummaryPage();
  report->AddDifferencePages();
  // One summary page and two pairs: this way there is no second leading page.
  ASSERT_EQ(report->GetNumPages(), 5);
  // Parentheses are escaped inside a PDF string.
  EXPECT_HAS(contentsOf(*report, 0), "1 page\\(s\\) differ");
  EXPECT_HAS(contentsOf(*report, 1), "138 299 m 182 299 l");

  const CVeranePage page(*report, 4);
  // Adds the named font to the resources of a page that has been made already; the entry must then
  // be found under that name.
  CVeraneCompareReport::AddPageResourcesDict(page, HeBl_K);
  const CCosDict resources = CCosDict(hostPDModel_PageGetCosObj(page)).get(Resources_K);
  EXPECT_TRUE(isName(CCosDict(CCosDict(resources.get(Font_K)).get(HeBl_K)).get(BaseFont_K), HelveticaBold_K));
  EXPECT_NE(CVeraneCompareReport::GetFontForString(params.GetDocATitle()), kNoAtom);
}

}  // namespace
