// What the writer of page content draws on pages, as other programs see it.
#include <numbers>

#include "plugin/appearance/content/patterns.h"
#include "plugin/appearance/content/prepared_rich_text.h"
#include "plugin/appearance/fonts/font_store.h"
#include "plugin/foundation/geometry/colour.h"
#include "plugin/foundation/values/agg.h"
#include "tests/support/written_page.h"

namespace {

using Colour = ShownPage::Colour;

// Draws through one CLayout and judges the result from the saved file rather than from the objects
// in memory. A test fills the layout with text, paths, patterns or images, hands it to a page
// through shown or addPageContents, and reads words, ink and colours back through ShownPage. The
// text calls take their style from attributes, which starts at 12 points and which some tests
// change between calls. Complex text needs initComplexLayout first, and again after Restart.
class Pages : public WrittenPage {
 protected:
  Pages() { attributes.fontSize = points(12); }

  // Two pages that inherit their resources and share their array of contents. Their Helv is a Courier, and
  // their R0 opaque.
  void openTwins() {
    // The names R0 and Helv are taken on purpose, so that resources which a layout brings under
    // the same names would show as paler blue or as words of another width.
    const std::string content =
        "/R0 gs BT /Helv 10 Tf 20 20 Td (Old words) Tj ET q 0 0 1 rg 20 40 40 40 re f Q";
    // The strings become objects 1 to 9 in this order, as the references show: 3 and 4 are the
    // pages, 5 their common resources, 6 the array of contents, 7 the stream, 8 the fonts and 9
    // the form.
    open({"<</Type/Catalog/Pages 2 0 R>>",
          "<</Type/Pages/Kids[3 0 R 4 0 R]/Count 2/MediaBox[0 0 300 300]/Resources 5 0 R>>",
          "<</Type/Page/Parent 2 0 R/Contents 6 0 R>>", "<</Type/Page/Parent 2 0 R/Contents 6 0 R>>",
          "<</Font 8 0 R/ExtGState<</R0<</ca 1>>>>/XObject<</Fm0 9 0 R>>>>", "[7 0 R]",
          "<</Length " + std::to_string(content.size()) + ">>stream\n" + content + "\nendstream",
          "<</Helv<</Type/Font/Subtype/Type1/BaseFont/Courier>>>>",
          "<</Subtype/Form/BBox[0 0 300 300]/Length 15>>stream\n280 0 20 9 re f\nendstream"});
  }
  CCosDict page(i32 index) const {
    return hostPDModel_PageGetCosObj(CSmartPDPage(document.acquirePage(index)));
  }

  // Builds an array of dictionaries with one text each: "Rich " and "spans" become element 0 and
  // element 1, both under the key "text". The blank between the words has to be in the texts
  // themselves.
  static CAgg spansOf(std::initializer_list<std::u16string_view> texts) {
    CAgg spans;
    for (i32 i = 0; const std::u16string_view text : texts) spans[i++]["text"].toEStr() = ucs(text);
    return spans;
  }

  QTSTextAttributesRec attributes;
  CLayout layout;
};

}  // namespace

TEST_F(Pages, KeepTheirOwnNamesAndLeaveOtherPagesAlone) {
  openTwins();
  // Read before anything is drawn. As the pages are twins, it serves as the measure for the old
  // words of the first page and for the whole second page.
  const ShownPage before(path());
  layout.initComplexLayout(objects(), 0);
  layout.flowComplexText(ucs(u"Plain Größe"), attributes, rectOf(20, 260, 280, 280), 0);
  layout.flowComplexRichText(spansOf({u"Rich ", u"spans"}), attributes, rectOf(20, 230, 280, 250), 0);
  layout.flowComplexText(ucs(u"Καλημέρα κόσμε"), attributes, rectOf(20, 200, 280, 220), 0);
  layout.doForm(atom("Fm0"), false);
  layout.setFillOpacity(points(0.5), kNoAtom);
  layout.rect(100.0, 100.0, 50.0, 50.0);
  layout.fill();

  // The declarators are initialised from left to right, so next opens the file after shown has put
  // the layout on the first page.
  const ShownPage after = shown(layout), next(path(), 2);
  EXPECT_EQ(after.text(), "Plain Größe Rich spans Καλημέρα κόσμε Old words");
  // In Helvetica the letters of "Plain" are 0.667, 0.222, 0.556, 0.222 and 0.556 wide, together
  // 2.223 of the font size. At 12 points the word ends at 20 + 26.68.
  EXPECT_NEAR(after.words().front().right, 20 + 2.223 * 12, 0.1) << "in Helvetica";
  // In Courier a letter takes 0.6 of the size, so the nine characters of "Old words" end at 20 + 9
  // * 6 = 74. A Helv that now meant Helvetica would move that edge.
  EXPECT_EQ(after.words().back().right, before.words().back().right) << "still in Courier";
  EXPECT_GT(after.inkIn({20, 200, 280, 220}), 100);
  // Black at half opacity over white gives 255 * 0.5, about 127.
  EXPECT_NEAR(after.colourAt(120, 120)[0], 127, 2);
  // The old square is drawn under the page's own R0. With the layout's half opacity in its place,
  // the blue would be mixed with white.
  EXPECT_EQ(after.colourAt(40, 60), (Colour{0, 0, 255}));
  EXPECT_EQ(after.colourAt(290, 4), (Colour{0, 0, 0})) << "the page's own form";
  EXPECT_EQ(next.text(), "Old words");
  EXPECT_EQ(next.inkOutside({}), before.inkOutside({}));
}

TEST_F(Pages, ShowTheLettersOfComplexTextWhateverTheFontsOfTheFormAre) {
  constexpr char kWords[] = "“Größe” – 5 €";
  for (const std::string& font :
       {helvetica("/WinAnsiEncoding"), helvetica("/MacRomanEncoding"), helvetica("<</Differences[65/B/A]>>"),
        std::string("/Subtype/Type1/BaseFont/Helvetica"), std::string("/Subtype/Type1/BaseFont/Symbol")}) {
    // Object 4, the font under test, is the Helv of the form's default resources, where the layout
    // meets it as a font that already exists.
    open({"<</Type/Catalog/Pages 2 0 R/AcroForm<</Fields[]/DR<</Font<</Helv 4 0 R>>>>>>>>",
          "<</Type/Pages/Kids[3 0 R]/Count 1>>", "<</Type/Page/Parent 2 0 R/MediaBox[0 0 300 300]>>",
          "<</Type/Font" + font + ">>"});
    const CosObj own = FontGet(FontGetDefaultStore(objects()), Helv_K);
    // The second round starts from a document that already has whatever the first one added, and
    // must give the same letters. The two rectangles lie 100 points apart, so the texts are read
    // one after the other.
    for (const double top : {280, 180}) {
      layout.Restart();
      layout.initComplexLayout(objects(), 0);
      layout.flowComplexText(ucs(u"“Größe” – 5 €"), attributes, rectOf(20, top - 20, 280, top), 0);
      layout.addPageContents(CSmartPDPage(document.acquirePage(0)));
    }
    // The layout may bring fonts of its own, but Helv has to remain the very object that the form
    // came with.
    EXPECT_EQ(FontGet(FontGetDefaultStore(objects()), Helv_K), own);
    reopen();
    EXPECT_EQ(ShownPage(path()).text(), std::string(kWords) + ' ' + kWords) << font;
  }
}

TEST_F(Pages, TakeContentWhoseNamesAreFreeAsItIs) {
  openTwins();
  layout.addPageContents(CSmartPDPage(document.acquirePage(0)));
  // known looks at the page's own dictionary. The page goes on inheriting its resources, since an
  // empty layout gives it no reason to have a copy.
  EXPECT_FALSE(page(0).known(Resources_K)) << "nothing to add";

  layout.beginText();
  layout.setTextFont(TiRo_K, points(10));
  layout.addFontResource(TiRo_K, kNoAtom, {});
  layout.textMoveTo(points(20), points(200));
  layout.show("New");
  layout.endText();
  EXPECT_EQ(shown(layout).text(), "New Old words");
  // The old stream is at 0 and the new one follows it at 1, byte for byte as the layout wrote it,
  // because TiRo did not clash with a name of the page.
  EXPECT_EQ(dataOf(CCosArray(page(0).get(Contents_K)).get(1)), contentOf(layout));
  // FindKey also finds inherited entries, so this looks into the dictionary that both pages began
  // with. The new font must have gone into a copy that belongs to the first page.
  EXPECT_FALSE(CCosDict(CCosDict(FindKey(page(1), Resources_K)).get(Font_K)).known(TiRo_K));

  // A font that cannot be made stops the call before the contents of the page grow. The single
  // entry also shows that the first page no longer shares its array with this one.
  layout.addFontResource(atom("No such font"), kNoAtom, {});
  EXPECT_EQ(errorOf([&] { layout.addPageContents(CSmartPDPage(document.acquirePage(1))); }), kErrFailed);
  EXPECT_EQ(CCosArray(page(1).get(Contents_K)).size(), 1);
}

TEST_F(Pages, ShowArcsPatternsInkAndImages) {
  const CosObj store = FontGetDefaultStore(objects());
  // From 0 to pi the arc passes over the top of its centre, so the fill is the upper half of a
  // disc: 20 to 80 across and 50 to 80 up.
  layout.arc(50.0, 50.0, 30.0, 0.0, std::numbers::pi);
  layout.setFillCMYK(0, 0, 0, kFixedOne);
  layout.fill();

  layout.addColorSpaceResource(CS_K, kNoAtom, SimplePatternColorSpaceGetOrNew(store, DeviceRGB_K));
  // Both patterns are asked for by name, without an object. The last check of the test finds
  // nehatch in the default store.
  layout.addPatternResource(atom("squiggly"), kNoAtom, {});
  layout.addPatternResource(atom("nehatch"), kNoAtom, {});
  layout.setFillColorSpace(CS_K);
  // The pattern gives the shape of the hatching and the colour beside it gives the ink. The values
  // left out are zero, so this is pure red.
  layout.setFillColorN(atom("nehatch"), CLayout::Colour{kRGB, {kFixedOne}});
  layout.rect(100.0, 20.0, 40.0, 40.0);
  layout.fill();

  const CLayout::Colour colours[] = {{kRGB, {0, kFixedOne}}, {kGray}};
  layout.addPatternResource(S_K, kNoAtom, SimpleAxialShadePatternGetOrNew(store, colours));
  layout.setFillColorSpace(Pattern_K);
  layout.setFillColorN(S_K);
  layout.rect(500.0, 0.0, 20.0, 790.0);
  layout.fill();

  using namespace std::string_view_literals;
  // The pixels hold zero bytes, at which a plain C string would end; the sv literal keeps all
  // eight. They are alpha, red, green and blue twice: opaque blue, then red at 0x80 of 0xFF.
  const CQSStm pixels("\xFF\0\0\xFF\x80\xFF\0\0"sv);
  layout.addXObjectResource(I_K, kNoAtom, CLayout::createARGBImageXObject(objects(), 2, 1, pixels));
  // An image fills the unit square, so this matrix spreads it over 200 to 280 by 20 to 60. The
  // blue pixel takes the left 40 points and the red one the right 40.
  layout.concatMatrix({points(80), 0, 0, points(40), points(200), points(20)});
  layout.doForm(I_K, false);

  const ShownPage page = shown(layout);
  EXPECT_LT(page.colourAt(50, 75)[0], 60) << "black ink";
  // The first area lies below the flat side. The second is the upper left corner, whose nearest
  // point (26, 74) is 33.9 from the centre, beyond the radius of 30.
  EXPECT_EQ(page.inkIn({20, 20, 80, 49}) + page.inkIn({20, 74, 26, 80}), 0) << "half of a disc";
  EXPECT_GT(page.inkIn({100, 20, 140, 60}), 400);
  // Red ink and white paper both have full red, so it does not matter whether the dot lies on a
  // line of the hatching.
  EXPECT_EQ(page.colourAt(120, 40)[0], 255) << "in red";
  EXPECT_EQ(page.colourAt(205, 40), (Colour{0, 0, 255}));
  // Red at 128 of 255 over white leaves 127 of the green.
  EXPECT_NEAR(page.colourAt(275, 40)[1], 127, 2);
  EXPECT_NEAR(page.colourAt(510, 500)[1], 127, 2);
  EXPECT_NE(PatternGet(FontGetDefaultStore(objects()), atom("nehatch")), CosObj());
}

TEST_F(Pages, ShowEveryKindOfComplexText) {
  layout.initComplexLayout(objects(), 0);
  layout.flowComplexText(ucs(u"Dropped"), attributes, rectOf(20, 700, 280, 720), 0);
  // Restart has to throw away the text drawn so far even after its resources were listed;
  // "Dropped" is not among the words at the end.
  layout.getResourceList(true);
  layout.Restart();

  QSFixed width = 0, height = 0;
  layout.measureComplexText(ucs(u"Wi"), attributes, width, height);
  EXPECT_NEAR(width, points(1.166 * 12), 8);
  // "Wi" is 0.944 + 0.222 = 1.166 of the size wide. A box of twice that width therefore lets 12
  // points grow to 24.
  EXPECT_NEAR(layout.autosizeComplexText(ucs(u"Wi"), nullptr, 2 * width, points(100), 0, 0, 0), points(24),
              16);
  attributes.alignment = kQuadRight;
  layout.setComplexTextAttrs(attributes, 0);
  layout.setLineWidth(points(3));
  // No text is passed here: what is drawn is the "Wi" that the layout still holds, now with the
  // attributes just set. Its left edge is 280 less the width at 12 points, so the size of 24 did
  // not stick.
  layout.emitComplexText(rectOf(20, 700, 280, 720), 0);
  EXPECT_EQ(layout.getLineWidth(), kFixedOne);
  _t_QSFixedRect extent;
  layout.getComplexTextExtent(extent, 0);
  EXPECT_NEAR(extent.left, points(280) - width, 8);

  layout.flowComplexRichTextString(text("<body><p>Caf&#233; <b>open</b></p>\n<p>daily</p></body>"),
                                   attributes, rectOf(20, 600, 280, 640), 0);
  u16 overflow = 0;
  // The return ends a paragraph, and a rectangle 20 points high has room for one line of 12
  // points. "lost" is left out, and overflow tells of it.
  const CLRichText prepared(layout, spansOf({u"Kept\r", u"lost"}), attributes);
  layout.flowComplexRichText(prepared, rectOf(20, 500, 280, 520), 0, overflow);
  EXPECT_TRUE(overflow);
  EXPECT_EQ(shown(layout).text(), "Wi Café open daily Kept");
}

TEST_F(Pages, RefuseComplexTextThatCannotBeLaidOut) {
  // The lambda refers to attributes, so the second use sees the size of 0 set below. The first use
  // fails because initComplexLayout has not been called yet.
  const auto flow = [&] { layout.flowComplexText(ucs(u"a"), attributes, rectOf(0, 0, 50, 50), 0); };
  EXPECT_EQ(errorOf(flow), kErrFailed);
  EXPECT_EQ(errorOf([&] { layout.initComplexLayout(nullptr, 0); }), kErrNotAvailable);
  layout.initComplexLayout(objects(), 0);
  attributes.fontSize = 0;
  EXPECT_EQ(errorOf(flow), kErrBadParameter);

  hostTest_Replace(hostQuenTextServices_RichTextCreate,
                   [](_t_LayoutContext*, _t_QSCabinet*, const QTSTextAttributesRec*) -> _t_RichText* {
                     hostCore_Raise(kErrOutOfMemory);
                   });
  // The constructor does not pass the error on; it leaves an object that cannot be drawn, and
  // flowComplexRichText then raises kErrFailed.
  const CLRichText unprepared(layout, spansOf({u"a"}), attributes);
  u16 overflow = 0;
  EXPECT_EQ(errorOf([&] { layout.flowComplexRichText(unprepared, {}, 0, overflow); }), kErrFailed);
  EXPECT_EQ(contentOf(layout), "");
}

TEST_F(Pages, AreMadeOfAppearancesOfOtherDocuments) {
  CPrivateCosDoc other;
  other.create();
  layout.setFillOpacity(points(0.5), kNoAtom);
  layout.rect(10.0, 10.0, 30.0, 30.0);
  layout.fill();
  layout.setBBox(rectOf(0, 0, 100, 50));
  // The stream belongs to the other document, so its content has to be brought over. The new page
  // follows the one at index 0 and gets number 1, which ShownPage, counting from one, calls page
  // 2.
  const CSmartPDPage made(CLayout::createPDPageFromCosApp(document, 0, layout.createStream(other, 0)));
  EXPECT_EQ(hostPDModel_PageGetNumber(made), 1);
  document.save(CQSPathName(path().c_str()), kSaveWhole);
  const ShownPage page(path(), 2);
  EXPECT_NEAR(page.colourAt(20, 20)[0], 127, 2);
  EXPECT_EQ(page.inkOutside({9, 9, 41, 41}), 0);
}
