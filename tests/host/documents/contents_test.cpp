// Words, pixels, fonts and tokens of page contents.
#include "tests/host/documents/fixture.h"
#include "tests/support/document_text.h"
#include "tests/support/glyphs.h"

namespace {

// Begins with an empty document that tests add pages to. Tests of finished files put an opened one
// in its place.
struct Contents : Documents {
  Contents() : doc(hostPDModel_DocCreate()) {}
  // Ten points at 72 to the inch are ten pixels, which is what the array holds. The pixels are
  // thrown away, since callers want just the verdict: drawn wholly or in part.
  static DrawResult drawCorner(_t_PDPage* page) {
    const _t_QSFixedRect area = box(0, 0, 10, 10);
    u16 pixels[100];
    return hostPDModel_PageDrawToPixels(page, &area, 72, pixels, 10, 10);
  }
  Doc doc;
};

// --- words

struct Finder {
  // Holds the word list of one page from construction to destruction. Words and styles point into
  // the finder, so they are good only as long as this object lives.
  explicit Finder(_t_PDDoc* doc, i32 page = 0)
      : finder(hostPDModel_DocCreateWordFinder(doc, nullptr, nullptr, nullptr, nullptr, 2, nullptr)),
        page(page) {
    hostPDModel_WordFinderAcquireWordList(finder, page, nullptr, nullptr, nullptr, &count);
  }
  // The list is released before the finder it belongs to.
  ~Finder() {
    hostPDModel_WordFinderReleaseWordList(finder, page);
    hostPDModel_WordFinderDestroy(finder);
  }
  _t_PDWord* word(i32 n) const { return hostPDModel_WordFinderGetNthWord(finder, n); }
  std::string text(i32 n) const {
    char text[258];
    hostPDModel_WordGetString(word(n), text, sizeof text);
    return text;
  }
  // One line for each style run: font, size, colour.
  Lines styles(i32 n) const {
    Lines lines;
    // Ends at the first index without a style, so the number of runs need not be known.
    for (i32 i = 0; _t_PDStyle* style = hostPDModel_WordGetNthStyle(finder, word(n), i); ++i) {
      char font[130];
      hostPDModel_FontGetName(hostPDModel_StyleGetFont(style), font, sizeof font);
      _t_PDColorValueRec colour;
      hostPDModel_StyleGetColor(style, &colour);
      // Sizes are in 16.16 fixed point, and the division cuts any fraction.
      lines.push_back(font + (" " + std::to_string(hostPDModel_StyleGetFontSize(style) / 0x10000)));
      // Shows whether a part has its full value, so pure red reads "1 0 0". Anything less than
      // full becomes 0, which suits the plain colours used here.
      for (int j = 0; j < 3; ++j) lines.back() += colour.value[j] == 0x10000 ? " 1" : " 0";
    }
    return lines;
  }
  _t_PDWordFinder* finder;
  i32 page, count = 0;
};

TEST_F(Contents, GiveWordsWithTheirPlacesAndStyles) {
  // "restful" comes in three pieces that touch: red, blue, then blue in bold. In the second block
  // the font size is 1 and the matrix scales it by 12, so the styles must report 12. The next line
  // lies 1.2 * 12 = 14.4 points lower, at 85.6.
  addPage(doc.get(),
          "BT /F1 10 Tf 20 150 Td (Plain) Tj ( ) Tj 1 0 0 rg (re) Tj 0 0 1 rg (st) Tj /F2 10 Tf (ful) Tj ET\n"
          "BT /F1 1 Tf 0 g 12 0 0 12 20 100 Tm (An ex-) Tj 0 -1.2 TD (ample \\374ber) Tj ET");
  const Finder words(doc.get());
  ASSERT_EQ(words.count, 5);
  EXPECT_EQ(words.text(0), "Plain");
  EXPECT_EQ(words.text(1), "restful");
  EXPECT_EQ(words.text(3), "ex-ample");
  EXPECT_EQ(words.text(4), "\u00FCber");
  // The length counts bytes of UTF-8: four letters, of which the first takes two.
  EXPECT_EQ(hostPDModel_WordGetLength(words.word(4)), 5);
  // One past the last word gives null.
  EXPECT_EQ(words.word(5), nullptr);
  EXPECT_EQ(words.styles(1), (Lines{"Helvetica 10 1 0 0", "Helvetica 10 0 0 1", "Helvetica-Bold 10 0 0 1"}));
  EXPECT_EQ(words.styles(3), (Lines{"Helvetica 12 0 0 0"}));

  EXPECT_EQ(hostPDModel_WordGetFlags(words.word(1)), 0);
  // The word that a hyphen splits over two lines has 64 and a quad for each line, while a change
  // of style alone leaves 0.
  EXPECT_EQ(hostPDModel_WordGetFlags(words.word(3)), 64);
  ASSERT_EQ(hostPDModel_WordGetQuadCount(words.word(3)), 2);
  _t_QSFixedQuad first, second;
  ASSERT_TRUE(hostPDModel_WordGetQuad(words.word(3), 0, &first));
  ASSERT_TRUE(hostPDModel_WordGetQuad(words.word(3), 1, &second));
  // The first quad surrounds the baseline at 100. The second lies wholly below it and starts at
  // the left edge again, at 20.
  EXPECT_LT(first.bl.v, points(100.5));
  EXPECT_GT(first.tl.v, points(106));
  EXPECT_LT(second.tl.v, points(100));
  EXPECT_NEAR(second.bl.h, points(20), points(0.5));
  EXPECT_GT(second.br.h, points(45));
}

// What the comparison of documents rests on: a page copied elsewhere, among others and saved, reads the same.
TEST_F(Contents, ReadTheSameInEveryDocumentAndAfterItClosed) {
  const std::string content = "BT /F1 10 Tf 20 150 Td (One two) Tj 0 -20 Td (three) Tj ET";
  addPage(doc.get(), content);
  const Finder here(doc.get());
  Doc other(hostPDModel_DocCreate());
  // A page in front, so that the copy has another number than the original. Position -2 inserts
  // behind the last page.
  addPage(other.get(), "BT /F1 8 Tf 1 1 Td (x) Tj ET");
  hostPDModel_DocInsertPages(other.get(), -2, doc.get(), 0, 1, 0, nullptr, nullptr, nullptr, nullptr);
  saveAs(other.get(), file("other.pdf"));
  const Finder there(other.get(), 1);
  // The finder outlives our hold on its document and must go on giving words and styles.
  other.reset();
  ASSERT_EQ(here.count, 3);
  ASSERT_EQ(there.count, 3);
  for (i32 i = 0; i < 3; ++i) {
    EXPECT_EQ(here.text(i), there.text(i));
    EXPECT_EQ(here.styles(i), there.styles(i));
  }
}

TEST_F(Contents, GiveWordsInTheOrderOfDrawingButParagraphsInThatOfReading) {
  // Td moves from the start of the line before, so places add up. In the first case "two" is at
  // 140 138, "one" 12 above it, "three" at 20 40 and "four" 110 higher. The first two are one
  // paragraph and are read from the top. The others lie too far apart for that and stay in the
  // order of drawing. In the bold case "fat" ends near 58.2 and "ter" starts at 58.3, so they form
  // one word though drawn far apart in time.
  const struct {
    const char *name, *drawn;
    Lines words;
  } cases[] = {
      {"a column drawn before another, from below",
       "140 138 Td (two) Tj 0 12 Td (one) Tj ET BT 20 40 Td (three) Tj 0 110 Td (four) Tj",
       {"one", "two", "three", "four"}},
      {"cells that share their lines",
       "20 150 Td (Tests of ex-) Tj 0 -12 Td (amples) Tj 61 12 Td (8 days) Tj 0 -12 Td (or 9) Tj",
       {"Tests", "of", "ex-amples", "8", "days", "or", "9"}},
      {"a cell in the middle of its row",
       "20 150 Td (Tests of) Tj 0 -12 Td (module B) Tj 50 6 Td (8 days) Tj",
       {"Tests", "of", "module", "B", "8", "days"}},
      {"all that is bold first",
       "/F2 10 Tf 41 150 Td (bold) Tj 5 -12 Td (fat) Tj"
       " /F1 10 Tf -26 12 Td (The) Tj 45 0 Td (words) Tj -45 -12 Td (and) Tj 38.3 0 Td (ter ones) Tj",
       {"The", "bold", "words", "and", "fatter", "ones"}},
      {"dots that lead to a page number",
       "20 150 Td (Tools.......3) Tj 0 -12 Td (Index . . . . . . 9) Tj 0 -12 Td (And so on....) Tj",
       {"Tools", "3", "Index", "9", "And", "so", "on...."}},
      {"a footnote's number near its word, and one behind a blank",
       "20 150 Td (note) Tj /F1 6 Tf 20.2 4 Td (7) Tj /F1 10 Tf 3.8 -4 Td (, x) Tj /F1 6 Tf 10.7 4 Td ( 2) "
       "Tj",
       {"note7,", "x", "2"}},
      {"small capitals, and the number in front of a note",
       "20 150 Td (H) Tj /F1 8 Tf 7.7 0 Td (AT) Tj /F1 6 Tf -7.7 -20 Td (7) Tj /F1 8 Tf 3.8 -3 Td (See) Tj",
       {"HAT", "7", "See"}},
      {"words in two sizes, with room for a blank of the smaller one",
       "20 150 Td (Since) Tj /F1 8 Tf 26.9 0 Td (2011) Tj",
       {"Since", "2011"}}};
  for (const auto& [name, drawn, expected] : cases) {
    // Each case gets a page of its own in the same document, so the finder is asked for the number
    // of the page just added.
    const Page added = addPage(doc.get(), std::string("BT /F1 10 Tf ") + drawn + " ET");
    const Finder words(doc.get(), hostPDModel_PageGetNumber(added.get()));
    Lines all;
    for (i32 i = 0; i < words.count; ++i) all.push_back(words.text(i));
    EXPECT_EQ(all, expected) << name;
  }
}

TEST_F(Contents, KeepCharactersThatHaveNoMeaning) {
  writeGlyphs(file("glyphs.pdf"), "<001400130013> Tj 0 -40 Td <001C000000410042> Tj",
              "1 beginbfrange <0000> <001F> <0000> endbfrange 1 beginbfchar <0042> <FFFD> endbfchar");
  doc = open(file("glyphs.pdf"));
  const Finder words(doc.get());
  ASSERT_EQ(words.count, 2);
  // Control characters turn into their visible pictures: 0x14 becomes U+2414.
  EXPECT_EQ(words.text(0), "\u2414\u2413\u2413");
  // A code mapped to zero, to U+FFFD or not at all becomes U+F0000 plus the code. 0041 is not in
  // the map, so it gives U+F0041, and no character is lost without a trace.
  EXPECT_EQ(words.text(1), "\u241C\U000F0000\U000F0041\U000F0042");
  // No font has them. The library only says so the first time.
  for (int again = 0; again < 2; ++again) EXPECT_EQ(drawCorner(page(doc.get(), 0).get()), kDrawnInPart);
}

TEST_F(Contents, GiveTheWordsOfAllScriptsAsTheyAreRead) {
  // The codes stand in the order of drawing, mostly from left to right, and the words in the order
  // of reading. The plain Hebrew line is read from its right end: the letters 05D1 05D0 with their
  // full stop, then the number, whose digits keep their order as 12, then 05D1 05D2. Signs follow
  // the letter they belong to, wherever they were drawn.
  const struct {
    const char *name, *shown;
    Lines words;
  } cases[] = {
      {"a ligature", "<006FFB0300630065>", {"office"}},
      {"the bullets of Word's lists", "<F0B7002000610062>", {"\u2022", "ab"}},
      {"accents of their own, in any order", "<0065030203230020006503230302>", {"\u1EC7", "\u1EC7"}},
      {"TeX's accents above letters without a dot", "<006E01310302>", {"n\u00EE"}},
      {"Chinese", "<7B2C4E0067613002>", {"\u7B2C", "\u4E00", "\u6761", "\u3002"}},
      {"Hebrew", "<05D205D10020003100320020002E05D005D1>", {"\u05D1\u05D0.", "12", "\u05D1\u05D2"}},
      {"Hebrew among others", "<004C00610077002005D105D00020006F0066>", {"Law", "\u05D0\u05D1", "of"}},
      {"a Hebrew name in a short English line", "<004C00610077002005D105D0>", {"Law", "\u05D0\u05D1"}},
      {"the same letters in Hebrew, drawn as they are read",
       "50 0 Td <05D105D0> Tj -32.5 0 Td <004C006100770020>",
       {"\u05D0\u05D1", "Law"}},
      {"a mostly English line of Hebrew",
       "<004C00610077002005D105D0> Tj 0 -12 Td <05D505D405D305D2>",
       {"\u05D0\u05D1", "Law", "\u05D2\u05D3\u05D4\u05D5"}},
      {"English in Hebrew that ends in a bracket or a full stop",
       "<002E00610020002800620029002005D105D0> Tj 0 -12 Td <0063002E002005D305D2>",
       {"\u05D0\u05D1", "a", "(b).", "\u05D2\u05D3", "c."}},
      {"a vowel sign below its letter, drawn first",
       "<05D1> Tj 12 -3 Td <05B8> Tj -2 3 Td <05D0>",
       {"\u05D0\u05B8\u05D1"}},
      {"the same drawn as it is read, with the sign last",
       "50 0 Td <05D0> Tj -0.3 0 Td <05B8> Tj -9.7 0 Td <05D1>",
       {"\u05D0\u05B8\u05D1"}},
      {"two signs that a passage names",
       "<05D1> Tj /Span<</ActualText<FEFF05B805BC>>>BDC 12 -3 Td [<05BB> -90 <05BA>] TJ EMC -2 3 Td <05D0>",
       {"\u05D0\u05B8\u05BC\u05D1"}},
      {"a sign without a letter", "<05D1> Tj 12 -3 Td <05B8>", {"\u05B8\u05D1"}},
      {"a sign before what stretches its Arabic letter",
       "<0629> Tj 12 3 Td <064E> Tj -2 -3 Td <FF000628>",
       {"\u0628\u064E\u0629"}},
      {"a Hindi mark at some distance", "<092E> Tj 12 0 Td <0947>", {"\u092E\u0947"}},
      {"stretched Arabic", "<0629064006400628002006290640>", {"\u0640\u0629", "\u0628\u0629"}},
      {"Arabic stretched by a glyph without a meaning", "<0629FF00FF000628002E>", {".\u0628\u0629"}},
      {"Arabic with several such glyphs", "<0629FF00FF010628>", {"\u0628\U000FFF01\U000FFF00\u0629"}},
      {"Thai letters with two marks",
       "<0E170E310E490E070E350E48>",
       {"\u0E17\u0E31\u0E49", "\u0E07\u0E35\u0E48"}}};
  // Maps each code of eleven blocks to the same character, and the number in front has to match
  // the list. Block FF is left out on purpose: FF00 and FF01 are the glyphs without a meaning. One
  // of them repeated between Arabic letters counts as a stretch and vanishes, while two different
  // ones are kept.
  std::string ranges = "11 beginbfrange";
  for (const std::string block : {"00", "01", "03", "05", "06", "09", "0E", "4E", "7B", "F0", "FB"})
    ranges += " <" + block + "00> <" + block + "FF> <" + block + "00>";
  ranges += " endbfrange 2 beginbfchar <6761> <6761> <3002> <3002> endbfchar";
  for (const auto& [name, shown, expected] : cases) {
    writeGlyphs(file("glyphs.pdf"), std::string(shown) + " Tj", ranges);
    doc = open(file("glyphs.pdf"));
    const Finder words(doc.get());
    Lines found;
    for (i32 i = 0; i < words.count; ++i) found.push_back(words.text(i));
    EXPECT_EQ(found, expected) << name;
  }
}

// Of what the map of such a font leaves out, poppler takes the code for the letter.
TEST_F(Contents, TellDigitsInArabicFromWhatStretchesIt) {
  // The codes are drawn as 02 31 01 and read from the right. Unless the map names it, 31 would
  // come out as the digit 1, though here it merely stretches the word and is dropped. Once the map
  // does name it, the digit stays.
  for (const auto& [meaning, word] : {std::pair("", "\u0628\u0629"), {"<31> <0031>", "\u06281\u0629"}}) {
    // The place in the list gives the object number, counted from 1, and the references rely on
    // it: 4 is the content, 5 the font and 6 its map.
    const std::string objects[] = {
        "<</Type/Catalog/Pages 2 0 R>>",
        "<</Type/Pages/Kids[3 0 R]/Count 1>>",
        "<</Type/Page/Parent 2 0 R/MediaBox[0 0 200 200]/Contents 4 0 R/Resources<</Font<</F 5 0 R>>>>>>",
        streamObject("BT /F 10 Tf 20 150 Td <023101> Tj ET"),
        "<</Type/Font/Subtype/TrueType/BaseFont/Letters/FirstChar 0/Widths[0 500 500]/ToUnicode 6 0 R"
        "/FontDescriptor<</Type/FontDescriptor/FontName/Letters/Flags 4/MissingWidth 500>>>>",
        streamObject(std::string("3 beginbfchar <01> <0628> <02> <0629> ") + meaning + " endbfchar")};
    writePdf(file("simple.pdf"), "1.6", objects);
    doc = open(file("simple.pdf"));
    const Finder words(doc.get());
    ASSERT_EQ(words.count, 1);
    EXPECT_EQ(words.text(0), word);
  }
}

TEST_F(Contents, TellWhenTheyCouldNotBeReadInFull) {
  // The images that fall short lack bytes: 2 by 2 pixels of 8 bits need four and get two, and the
  // mask of 8 by 4 bits needs four and gets one. That costs pixels but no words. A missing font or
  // form may have held text, so there both are incomplete.
  const struct {
    const char* content;
    bool hasAllPixels, hasAllWords;
  } cases[] = {
      {"BT /F1 10 Tf (sound) Tj ET 9 0 0 9 0 0 cm BI /W 2 /H 2 /BPC 8 /CS /G ID abcd EI", true, true},
      {"BT /Missing 10 Tf (lost) Tj ET", false, false},
      {"/Missing Do", false, false},
      {"9 0 0 9 0 0 cm BI /W 2 /H 2 /BPC 8 /CS /G /F /AHx ID 0000> EI", false, true},
      {"9 0 0 9 0 0 cm BI /W 8 /H 4 /IM true /F /AHx ID 00> EI", false, true},
      {"0 0 9 9 re f", true, true},
  };
  for (const auto& [content, hasAllPixels, hasAllWords] : cases) {
    const Page added = addPage(doc.get(), content);
    // Drawn twice, because the verdict must not depend on whether the library reports the same
    // trouble again.
    for (int again = 0; again < 2; ++again)
      EXPECT_EQ(drawCorner(added.get()), hasAllPixels ? kDrawnWholly : kDrawnInPart) << content;
    const Finder words(doc.get(), hostPDModel_PageGetNumber(added.get()));
    EXPECT_EQ(hostPDModel_WordFinderListIsComplete(words.finder), hasAllWords) << content;
  }
}

TEST_F(Contents, OfSoundFilesAreDrawnInFull) {
  // The other side of the test above: files from common producers must not be reported as
  // incomplete.
  for (const char* name : {"cairo.pdf", "form_reportlab.pdf", "ghostscript.pdf", "libreoffice.pdf",
                           "linearized_object_streams.pdf", "pdftex_form.pdf", "encrypted_aes256.pdf"}) {
    doc = open(copyOf(name));
    EXPECT_EQ(drawCorner(page(doc.get(), 0).get()), kDrawnWholly) << name;
  }
}

TEST_F(Contents, AreCopiedOnceUntilTheirDocumentChanges) {
  const Page only = addPage(doc.get(), "BT /F1 10 Tf (x) Tj ET");
  const _t_QSFixedRect place = box(0, 0, 10, 10);
  hostPDModel_PageCreateAnnot(only.get(), -2, "Square"_name, &place);
  const Doc other(hostPDModel_DocCreate());
  // Appends the page once more and returns the object of that newest copy.
  const auto copy = [&] {
    hostPDModel_DocInsertPages(other.get(), -2, doc.get(), 0, 1, 0, nullptr, nullptr, nullptr, nullptr);
    return hostPDModel_PageGetCosObj(page(other.get(), hostPDModel_DocGetNumPages(other.get()) - 1).get());
  };
  const auto font = [](CosObj page) {
    return entryOf(entryOf(entryOf(page, "Resources"_name), "Font"_name), "F1"_name);
  };
  const CosObj first = copy(), second = copy();
  // Two copies share font and content, which keeps a report with many pages of one document small.
  // Annotations belong to one page, so each copy gets its own.
  EXPECT_EQ(font(first), font(second));
  EXPECT_EQ(entryOf(first, "Contents"_name), entryOf(second, "Contents"_name));
  EXPECT_NE(elementOf(entryOf(first, "Annots"_name), 0), elementOf(entryOf(second, "Annots"_name), 0));

  // A change in the source makes what was copied before out of date. The next copy must bring the
  // new font instead of sharing the old one.
  hostCos_DictPut(font(hostPDModel_PageGetCosObj(only.get())), "BaseFont"_name,
                  newName(doc.get(), "Courier"_name));
  EXPECT_EQ(nameOf(entryOf(font(copy()), "BaseFont"_name)), "Courier"_name);
}

// --- pixels

TEST_F(Contents, AreDrawnToTheExactPixel) {
  // Red lower left quarter, green over all of it to the right of 150 and far beyond the page.
  const Page only = addPage(doc.get(), "1 0 0 rg 0 0 100 100 re f 0 1 0 rg 150 0 500 500 re f");
  // Neither the crop box nor the rotation may have an effect: pictures are taken in the page's own
  // coordinates.
  hostCos_DictPut(hostPDModel_PageGetCosObj(only.get()), "CropBox"_name,
                  newRect(hostPDModel_DocGetCosDoc(doc.get()), box(50, 50, 80, 80)));
  hostCos_DictPut(hostPDModel_PageGetCosObj(only.get()), "Rotate"_name,
                  hostCos_NewInteger(hostPDModel_DocGetCosDoc(doc.get()), 0, 90));

  // One pixel for each point, with 10 points around the page. Column x shows the page from x - 10,
  // and row y reaches up to 210 - y. So 109 110 is the last red pixel, from 99 to 100 both ways.
  // Green ends with the page at column 210, though its rectangle goes on.
  const Picture whole(only.get(), box(-10, -10, 210, 210));
  EXPECT_EQ(whole.at(9, 200), kWhite);
  EXPECT_EQ(whole.at(10, 209), kRed);
  EXPECT_EQ(whole.at(109, 110), kRed);
  EXPECT_EQ(whole.at(109, 109), kWhite);
  EXPECT_EQ(whole.at(110, 110), kWhite);
  EXPECT_EQ(whole.at(160, 10), kGreen);
  EXPECT_EQ(whole.at(159, 10), kWhite);
  EXPECT_EQ(whole.at(210, 100), kWhite);
  // At 144 to the inch a pixel is half a point, so the edge at 100 falls exactly between columns
  // 19 and 20.
  const Picture fine(only.get(), box(90, 90, 110, 110), 144);
  ASSERT_EQ(fine.width, 40);
  EXPECT_EQ(fine.at(19, 20), kRed);
  EXPECT_EQ(fine.at(20, 20), kWhite);

  u16 pixels[4] = {1, 1, 1, 1};
  // At 9 to the inch a pixel covers 8 points.
  const auto draw = [&](_t_PDPage* page, _t_QSFixedRect area, i32 width, i32 height) {
    return hostPDModel_PageDrawToPixels(page, &area, 9, pixels, width, height);
  };
  EXPECT_EQ(draw(nullptr, box(0, 0, 8, 8), 1, 1), 0);
  EXPECT_EQ(draw(only.get(), box(0, 0, 0, 8), 1, 1), 0);
  // Without a page or with an empty area nothing is written.
  EXPECT_EQ(pixels[0], 1);
  EXPECT_EQ(draw(only.get(), box(0, 0, 12, 1), 2, 1), 1);  // 1.5 and 0.125 pixels
  // The width of 1.5 pixels is rounded up and needs two columns, so a buffer of one is refused
  // rather than drawn beyond.
  EXPECT_EQ(codeOf([&] { draw(only.get(), box(0, 0, 12, 1), 1, 1); }), kErrBadParameter);
}

TEST_F(Contents, JoinInBandsWithoutASeam) {
  const Page only = addPage(doc.get(), "3 w 10 3 m 190 196 l S BT /F1 31 Tf 10 40 Td (Diagonal) Tj ET");
  const Picture whole(only.get(), box(0, 0, 200, 200), 36);
  std::vector<u16> joined;
  // Each band is 40 points, exactly 20 rows at this resolution, so its edges fall between pixels.
  // Rows run from the top down, and therefore the bands must be taken in that order to join. The
  // line and the letters cross their edges.
  for (int top = 200; top > 0; top -= 40) {
    const Picture band(only.get(), box(0, top - 40, 200, top), 36);
    joined.insert(joined.end(), band.pixels.begin(), band.pixels.end());
  }
  EXPECT_EQ(joined, whole.pixels);
}

TEST_F(Contents, ShowTheAnnotationsThatAUserSees) {
  const Page only = addPage(doc.get(), "");
  _t_CosDoc* cos = hostPDModel_DocGetCosDoc(doc.get());
  // New annotations go behind those already there, and later ones are drawn over earlier ones.
  const auto annotate = [&](Atom subtype, double left, i32 flags, const char* colour) {
    const _t_QSFixedRect rect = box(left, 0, left + 20, 20);
    const CosObj annot = hostPDModel_PageCreateAnnot(only.get(), -2, subtype, &rect);
    hostCos_DictPut(annot, "F"_name, hostCos_NewInteger(cos, 0, flags));
    fillAppearance(doc.get(), annot, colour);
    return annot;
  };
  const std::string red = "1 0 0 rg", blue = "0 0 1 rg";
  annotate("Square"_name, 0, 0, red.c_str());
  annotate("Popup"_name, 20, 0, red.c_str());
  // In PDF the flag 0x2 hides an annotation, 0x20 keeps it off the screen and 0x4 is about
  // printing, so only the last of these three is seen.
  annotate("Square"_name, 40, 0x2, red.c_str());
  annotate("Square"_name, 60, 0x20, red.c_str());
  annotate("Square"_name, 80, 0x4, red.c_str());
  annotate("Stamp"_name, 90, 0, blue.c_str());  // over half of the one before
  const CosObj button = annotate("Widget"_name, 120, 0, red.c_str());
  // Turns the button's appearance into a choice of states with the old one as "On". As long as
  // "AS" names no state, nothing is drawn for it.
  const CosObj states = hostCos_NewDict(cos, 0, 2), appearances = hostCos_DictGet(button, "AP"_name);
  hostCos_DictPut(states, "On"_name, hostCos_DictGet(appearances, "N"_name));
  hostCos_DictPut(appearances, "N"_name, states);

  const auto colours = [&] {
    const Picture picture(only.get(), box(0, 0, 200, 20));
    std::string all;
    // One column in each annotation, but two for the square at 80: 85 shows it free, and 95 lies
    // where the stamp covers it.
    for (const i32 x : {10, 30, 50, 70, 85, 95, 130}) {
      const u16 colour = picture.at(x, 10);
      all += colour == kRed ? 'r' : colour == kBlue ? 'b' : colour == kWhite ? '.' : '?';
    }
    return all;
  };
  // Cleared first, to show that drawing does not mark the document as changed.
  hostPDModel_DocClearFlags(doc.get(), kDocNeedsSave);
  EXPECT_EQ(colours(), "r...rb.");
  EXPECT_FALSE(hostPDModel_DocGetFlags(doc.get()) & kDocNeedsSave);
  hostCos_DictPut(button, "AS"_name, newName(doc.get(), "On"_name));
  EXPECT_EQ(colours(), "r...rbr");
}

TEST_F(Contents, HaveABoxUnlessTheyAreEmpty) {
  // The rectangle is given by its corner and size, so 20 30 40 50 ends at 60 80.
  addPage(doc.get(), "0 g 20 30 40 50 re f", box(10, 10, 200, 200));
  addPage(doc.get(), "q Q");
  _t_QSFixedRect found;
  hostPDModel_PageGetContentsBBox(page(doc.get(), 0).get(), &found);
  EXPECT_EQ(found, box(20, 30, 60, 80));
  hostPDModel_PageGetContentsBBox(page(doc.get(), 1).get(), &found);
  // An empty page gives a box turned inside out, which no real content can have.
  EXPECT_GT(found.left, found.right);
  EXPECT_GT(found.bottom, found.top);

  // A font may show a letter for code 32.
  writeGlyphs(file("glyphs.pdf"), "<0020> Tj", "1 beginbfchar <0020> <0041> endbfchar");
  doc = open(file("glyphs.pdf"));
  hostPDModel_PageGetContentsBBox(page(doc.get(), 0).get(), &found);
  // The glyph shown for code 32 is a letter by its map, so it counts as content and is not passed
  // over as a blank.
  EXPECT_EQ(found.left, points(20));
  EXPECT_EQ(found.right, points(22.5));
}

// --- fonts

TEST_F(Contents, NameFontsWhoseCodesAreText) {
  const Page only = addPage(doc.get(), "");
  const CosObj fonts =
      hostCos_DictGet(hostCos_DictGet(hostPDModel_PageGetCosObj(only.get()), "Resources"_name), "Font"_name);
  _t_PDFont* font = hostPDModel_FontFromCosObj(hostCos_DictGet(fonts, "F1"_name));
  ASSERT_NE(font, nullptr);
  // The same font object gives the same pointer again, so fonts can be compared by address. A
  // dictionary that is no font gives null, as does a null object.
  EXPECT_EQ(hostPDModel_FontFromCosObj(hostCos_DictGet(fonts, "F1"_name)), font);
  EXPECT_EQ(hostPDModel_FontFromCosObj(fonts), nullptr);
  EXPECT_EQ(hostPDModel_FontFromCosObj({}), nullptr);
  EXPECT_EQ(hostPDModel_FontGetEncodingIndex(font), 2);
  EXPECT_EQ(hostPDModel_FontGetCIDOrdering(font), kNoAtom);
  _t_PDFontMetrics metrics;
  hostPDModel_FontGetMetrics(font, &metrics, sizeof metrics);
  // The descent is a whole number, the top is in 16.16 fixed point.
  EXPECT_EQ(metrics.descent, -207);
  EXPECT_EQ(metrics.top, 931 * 0x10000);

  const u8 bytes[] = {'A', 0x80};
  u8 out[4] = {};
  // Two characters need four bytes. With room for two, the result is the needed size made
  // negative, and what fits is written.
  EXPECT_EQ(hostCoreTool_FontBytesToUCS(font, bytes, 2, out, 2), -4);
  EXPECT_EQ(out[1], 'A');
  EXPECT_EQ(hostCoreTool_FontBytesToUCS(font, bytes, 2, out, 4), 4);
  // Two bytes for each character, the high one first. Code 0x80 is the euro sign in this encoding.
  EXPECT_EQ(out[2] << 8 | out[3], 0x20AC);
  _t_PDWidth* widths = hostCoreTool_FontGetCodeInfo(font);
  const u8* at = bytes;
  i32 count = 2;
  // Takes one code from the bytes and moves on past it, which leaves a count of 1. The width of
  // "A" is 0.667 of the font size.
  EXPECT_NEAR(widths->width(&at, &count), 0.667 * 0x10000, 1);
  EXPECT_EQ(count, 1);
  widths->release();
}

TEST_F(Contents, KnowCompositeFontsByTheirCollection) {
  // Built from objects alone, without a page: the outer font names its encoding, and the
  // collection sits in the font below it.
  _t_CosDoc* cos = hostPDModel_DocGetCosDoc(doc.get());
  const auto dict = [&](std::vector<std::pair<Atom, CosObj>> entries) {
    const CosObj made = hostCos_NewDict(cos, 0, 4);
    for (const auto& [key, value] : entries) hostCos_DictPut(made, key, value);
    return made;
  };
  const auto string = [&](const std::string& text) {
    return hostCos_NewString(cos, 0, text.data(), static_cast<i32>(text.size()));
  };
  const CosObj descendants = hostCos_NewArray(cos, 0, 1);
  hostCos_ArrayPut(
      descendants, 0,
      dict({{"Type"_name, newName(doc.get(), "Font"_name)},
            {"Subtype"_name, newName(doc.get(), "CIDFontType0"_name)},
            {"BaseFont"_name, newName(doc.get(), "Mincho"_name)},
            {"CIDSystemInfo"_name, dict({{"Registry"_name, string("Any")},
                                         {"Ordering"_name, string("Japan1")},
                                         {"Supplement"_name, hostCos_NewInteger(cos, 0, 2)}})}}));
  _t_PDFont* font =
      hostPDModel_FontFromCosObj(dict({{"Type"_name, newName(doc.get(), "Font"_name)},
                                       {"Subtype"_name, newName(doc.get(), "Type0"_name)},
                                       {"BaseFont"_name, newName(doc.get(), "Mincho"_name)},
                                       {"Encoding"_name, newName(doc.get(), "UniJIS-UCS2-H"_name)},
                                       {"DescendantFonts"_name, descendants}}));
  // The ordering in the file decides here, whatever its registry says.
  EXPECT_EQ(hostPDModel_FontGetCIDOrdering(font), "Kelvo-Japan1"_name);
  EXPECT_EQ(hostCoreTool_FontGetEncodingCode(font), 1);
  EXPECT_STREQ(hostPDModel_FontGetEncodingName(font), "UniJIS-UCS2-H");
  // With this encoding the codes are UCS-2 already, so the bytes come out as they went in.
  const u8 bytes[] = {0x65, 0xE5, 0x67, 0x2C};
  u8 out[4] = {};
  EXPECT_EQ(hostCoreTool_FontBytesToUCS(font, bytes, 4, out, 4), 4);
  EXPECT_TRUE(std::equal(bytes, bytes + 4, out));
}

// --- tokens

TEST(Tokens, AreReadOneByOne) {
  // The comment runs to the carriage return and takes its bracket along. In the string, the
  // escaped bracket and the inner pair do not end it, \101 is the letter A, and a backslash before
  // a line feed removes both. The hexadecimal string has an odd number of digits, so 414 is read
  // as 41 40, which is "A@".
  const std::string content =
      "/He#6Cv 12 Tf% comment ]\r-0.5 +3 4. .25 rg[(a\\)(b)\\101\\\n\r\nc)<414>]TJ<</K true>>99999999999 1-2 "
      "T*";
  _t_QSStmRec* stream = hostQuenSupport_MemReadStreamOpen(content.data(), static_cast<u32>(content.size()));
  std::string all;
  PDStmToken token;
  do {
    hostPDModel_StmReadToken(stream, 1, 0, 0, &token);
    all += std::to_string(token.type) + ":";
    // Numbers carry a value, reals in 16.16 fixed point: -0.5 is -32768 and 4. is 262144. Other
    // tokens carry text, which is taken by its length.
    if (token.type == kTokenInteger || token.type == kTokenReal)
      all += std::to_string(token.value);
    else
      all.append(token.text, token.stringLength);
    all += " ";
  } while (token.type != kTokenEnd);
  // Reading on at the end gives the end again.
  hostPDModel_StmReadToken(stream, 1, 0, 0, &token);
  EXPECT_EQ(token.type, kTokenEnd);
  hostQuenSupport_StreamClose(stream);
  // A number too large stops at 2147483647, and 1-2 is no number but a word. The end token is
  // noted as well, hence the last "0:".
  EXPECT_EQ(all,
            "4:/Helv 1:12 4:Tf 2:-32768 1:3 2:262144 2:16384 4:rg 4:[ 5:a)(b)A\r\nc 5:A@ 4:] 4:TJ 4:<< 4:/K "
            "4:true 4:>> 2:2147483647 4:1-2 4:T* 0: ");
}

}  // namespace
