// Plain text that the writer of page content fits into a box, as other programs see it.
#include <map>

#include "plugin/appearance/fonts/font_store.h"
#include "plugin/library/text/measuring.h"
#include "plugin/library/text/wrapped_lines.h"
#include "tests/support/written_page.h"

namespace {

// Lays out plain text through CLayout, shows the page and compares the words and ink found there
// with metrics of Helvetica. A test calls chooseFont first, since it sets the dictionary and font
// that the later calls share and empties the layout. shownText puts the writing inside a text
// object and adds the font resource before the page is shown. linesOf then gathers the words into
// lines, and expectParagraph checks their places, their breaks and the whole text. The two metrics
// here are fractions of the font size.
constexpr double kHelveticaLine = 1.156, kHelveticaDepth = 0.225;
// Left, bottom, right and top in points. The box is 200 wide and 120 high, and these two numbers
// are written out again in the tests below, so they must change together.
constexpr ShownPage::Area kArea{50, 100, 250, 220};
constexpr _t_QSFixedRect kBox = rectOf(kArea.left, kArea.bottom, kArea.right, kArea.top);
constexpr char16_t kParagraph[] =
    u"The café on the “old” square asks 3 € for a cup, and nobody has ever complained.";
// The same words as bytes, for comparison with what is read from the page, where the lines are
// joined by single spaces.
constexpr char kParagraphRead[] =
    "The café on the “old” square asks 3 € for a cup, and nobody has ever complained.";

class PlainFlow : public WrittenPage {
 protected:
  // Of the store, or one in WinAnsiEncoding; on an empty page.
  void chooseFont(bool isOfStore) {
    openWithFonts({helvetica("/WinAnsiEncoding")});
    // The font is object 4 of the document just opened, unless the default store supplies it.
    dict = isOfStore ? FontGetOrNew(FontGetDefaultStore(objects()), Helv_K) : CosObj(object(4));
    font = hostPDModel_FontFromCosObj(dict);
    // Tests call this in loops; without the restart the content of one round would stand on the
    // next page too.
    layout.Restart();
  }
  ShownPage shownText(const std::function<void()>& write) {
    layout.beginText();
    write();
    layout.endText();
    // The content names the font by CLayoutGetFontName, so the resource has to be entered under
    // the same name.
    layout.addFontResource(CLayoutGetFontName(dict), kNoAtom, dict);
    return shown(layout);
  }

  // From the top, each as one word.
  static std::vector<ShownPage::Word> linesOf(const ShownPage& page) {
    // Words belong to one line only when their tops are exactly equal. The tops sort downwards
    // from the highest, the left edges from left to right.
    std::map<double, std::map<double, ShownPage::Word>, std::greater<>> rows;
    for (const ShownPage::Word& word : page.words()) rows[word.top][word.left] = word;
    std::vector<ShownPage::Word> lines;
    for (const auto& [top, words] : rows) {
      lines.push_back(words.begin()->second);
      for (auto word = std::next(words.begin()); word != words.end(); ++word) {
        lines.back().text += ' ' + word->second.text;
        // The joined word takes the right edge of its last part, so right minus left becomes the
        // width of the line.
        lines.back().right = word->second.right;
      }
    }
    return lines;
  }

  static void expectParagraph(const ShownPage& page, Quadding quadding, double size) {
    const std::vector<ShownPage::Word> lines = linesOf(page);
    std::string all;
    for (size_t i = 0; i < lines.size(); ++i) {
      const double room = kArea.right - kArea.left - (lines[i].right - lines[i].left);
      // The quadding serves as a number: 0, 1 or 2 halves of the free room lie to the left. With
      // 40 points free, a line starts at 50, 70 or 90.
      EXPECT_NEAR(lines[i].left, kArea.left + room * int{quadding} / 2, 0.05) << lines[i].text;
      all += (i ? " " : "") + lines[i].text;
      if (i + 1 == lines.size()) break;
      EXPECT_NEAR(lines[i].top - lines[i + 1].top, kHelveticaLine * size, 0.01);
      // linesOf has moved the right edge to the end of the line, so the width of the first word
      // alone must come from the page. Left and top were copied unchanged, which is why they can
      // be compared exactly.
      const auto next = std::ranges::find_if(page.words(), [&](const ShownPage::Word& word) {
        return word.top == lines[i + 1].top && word.left == lines[i + 1].left;
      });
      // The word, with a space of 0.278 of the size before it, must be wider than the room left on
      // the line above; otherwise the break came too early.
      EXPECT_GT(next->right - next->left + 0.278 * size, room) << "there was room for " << next->text;
    }
    EXPECT_EQ(all, kParagraphRead);
    EXPECT_GT(page.inkIn(kArea), 1000);
    // One point on either side is allowed for glyphs that reach past their widths, none above or
    // below.
    EXPECT_EQ(page.inkOutside({kArea.left - 1, kArea.bottom, kArea.right + 1, kArea.top}), 0);
  }

  CosObj dict;
  // The same font as dict, in the form the measuring functions take; null until chooseFont has
  // run.
  _t_PDFont* font = nullptr;
  CLayout layout;
  const CEStr paragraph = ucs(kParagraph);
};

}  // namespace

TEST_F(PlainFlow, FillsItsBoxAtTheLargestSize) {
  for (const bool isOfStore : {true, false}) {
    for (const Quadding quadding : {kQuadLeft, kQuadCentre, kQuadRight}) {
      chooseFont(isOfStore);
      // The height that the paragraph needs at a size. Text is measured at size 1, so the room is
      // divided by the size instead. Five lines at 18 would need (5 * 1.156 + 2 * 0.225) * 18 =
      // 112.14 points.
      const auto heightAt = [&](double size) {
        const i32 lines = EStrCountLines(paragraph, font, points(200 / size), 0);
        return (lines * kHelveticaLine + 2 * kHelveticaDepth) * size;
      };
      double size = 0;
      const ShownPage page = shownText([&] {
        layout.flowEx(EStrGetBytes(paragraph), dict, kBox, quadding, true, points(4), points(72));
        size = layout.getTextFont() / 65536.0;
        // Together these two lines say that the size is the largest to within one point: it fits
        // into 120 and one point more does not.
        EXPECT_LE(heightAt(size), 120);
        EXPECT_GT(heightAt(size + 1), 120);
      });
      expectParagraph(page, quadding, size);
    }
  }
}

TEST_F(PlainFlow, MakesAFormOfEachLine) {
  for (const Quadding quadding : {kQuadLeft, kQuadCentre, kQuadRight}) {
    chooseFont(quadding == kQuadCentre);
    miVector<CEStr> lines;
    const i32 count = EStrWrap(paragraph, font, points(200 / 14.0), lines, 0);
    // The answer is the height used, in fixed units; 100 of them are about 0.0015 points.
    EXPECT_NEAR(layout.flowXObjVector(lines, dict, points(14), kBox, quadding, true),
                points(count * 14 * kHelveticaLine), 100);
    // The forms are numbered from 0, so the last one drawn bears the count less one.
    EXPECT_TRUE(contentOf(layout).ends_with("/Line" + std::to_string(count - 1) + " Do\n"));
    expectParagraph(shown(layout), quadding, 14);
  }
}

TEST_F(PlainFlow, ChoosesSizesWithinItsBounds) {
  chooseFont(true);
  const struct {
    const char* text;
    double width, height;
    bool multiline;
    // The upper bound given, the size expected and how far below it the answer may lie. "Wi" is
    // 1.166 wide, so 23.32 points allow 20. "a\rb\r" takes three lines here, (3 * 1.156 + 0.45) *
    // 10 = 39.18. An answer of -1 unit means that even 4 does not fit; a single line that is
    // merely too tall gets 4 instead.
    double largest, size, precision;
  } cases[] = {
      {"Wi", 100, 100, false, 10.5, 10.5, 0},          {"Wi", 23.32, 100, false, 72, 20, 1 / 16.0},
      {"Wi", 100, 11.56, false, 72, 10, 1 / 16.0},     {"Wi", 100, 1, false, 72, 4, 0},
      {"Wi", 4, 100, false, 72, -1 / 65536.0, 0},      {"a\rb\r", 100, 39.18, true, 72, 10, 1},
      {"a\rb\rc", 100, 15, true, 72, -1 / 65536.0, 0}, {"", 100, 100, true, 30000, 100 / 1.606, 1},
  };
  for (const auto& [text, width, height, multiline, largest, size, precision] : cases) {
    const double chosen = CLayout::stringMaxFontSize(text, font, points(width), points(height), multiline,
                                                     points(4), points(largest), 0) /
                          65536.0;
    EXPECT_LE(chosen, size + precision / 100) << text << ' ' << width << ' ' << height;
    EXPECT_GE(chosen, size - precision) << text << ' ' << width << ' ' << height;
  }

  // The first call leaves a size of its own behind, so "/Helv 4 Tf" can come only from the second,
  // whose box is too small for any size and gets the lower bound.
  layout.flowEx("a", dict, kBox, kQuadLeft, false, points(4), points(8));
  layout.flowEx("a", dict, rectOf(0, 0, 1, 1), kQuadLeft, false, points(4), points(8));
  EXPECT_NE(contentOf(layout).find("/Helv 4 Tf"), std::string::npos) << "the second size is set too";
}

TEST_F(PlainFlow, LeavesOutLinesBelowTheBoxUnlessTheirHeightIsWanted) {
  chooseFont(true);
  layout.setTextFont(Helv_K, points(10));
  QSFixed height = 0;
  // A line is drawn if it starts inside the box: the second starts at 11.56 of 12, the third would
  // at 23.12. Asking for the height lifts this limit, and all three lines count.
  EXPECT_NEAR(layout.flow("a\rb\rc", dict, rectOf(0, 0, 50, 12), kQuadLeft, true), points(23.12), 20);
  EXPECT_NEAR(layout.flow("a\rb\rc", dict, rectOf(0, 0, 50, 12), kQuadLeft, true, &height), points(34.68),
              20);
  EXPECT_NEAR(height, points(34.68), 20);
  // The first line is laid out however low the box is, even at height zero.
  for (const double boxHeight : {1.0, 0.0001, 0.0})
    EXPECT_NEAR(layout.flow("a\rb\rc", dict, rectOf(0, 0, 50, boxHeight), kQuadLeft, true), points(11.56),
                20);

  // The numbers below are read from the start of the content, so what was written before has to
  // go, and the size must be set again.
  layout.Restart();
  layout.setTextFont(Helv_K, points(10));
  // The 1 is the first line to be used. The spaces after W do not count for the alignment, so its
  // 9.44 points end at the right edge, 30.
  layout.flowVector({ucs(u"skipped"), ucs(u"W  ")}, 1, dict, rectOf(10, 20, 30, 25), kQuadRight);
  std::istringstream content(contentOf(layout));
  std::string word;
  double left = 0, baseline = 0, indent = 0;
  // The values are found by their place: the fourth and fifth items are the left and the baseline,
  // the ninth a further shift to the right. Another operator in front of them would upset the
  // reading.
  content >> word >> word >> word >> left >> baseline >> word >> word >> word >> indent;
  EXPECT_NEAR(baseline, 20 + 2.07, 0.01) << "a line that is too tall has its descent on the bottom";
  EXPECT_NEAR(left + indent, 30 - 9.44, 0.01);
}

TEST_F(PlainFlow, CentresEachCharacterInItsCell) {
  // Characters without a cell are dropped from the end: "Wé€" in two cells reads "W é". Three in
  // five cells start at cell 0, 1 or 2 by quadding. The pair 😀 takes one cell and is shown as a
  // bullet.
  const struct {
    i32 cells;
    Quadding quadding;
    i32 firstCell;
    std::string read;
    std::u16string text = u"Wé€";
  } cases[] = {{5, kQuadLeft, 0, "W é €"},          {5, kQuadCentre, 1, "W é €"},
               {5, kQuadRight, 2, "W é €"},         {2, kQuadRight, 0, "W é"},
               {5, kQuadRight, 2, "W • €", u"W😀€"}, {2, kQuadRight, 0, "W •", u"W😀€"}};
  for (const auto& [cells, quadding, firstCell, read, text] : cases) {
    chooseFont(quadding != kQuadLeft);
    const ShownPage page = shownText([&] {
      layout.setTextFont(Helv_K, points(12));
      layout.comb(EStrGetBytes(ucs(text)), font, points(12), kBox, cells, quadding);
    });
    EXPECT_EQ(page.text(), read);
    // Each character reads as a word of its own, so the cell moves on with each word. W in cell 2
    // of five has its middle at 50 + 2.5 * 40 = 150.
    for (i32 cell = firstCell; const ShownPage::Word& word : page.words())
      EXPECT_NEAR((word.left + word.right) / 2, kArea.left + (cell++ + 0.5) * 200 / cells, 0.05);
    EXPECT_EQ(page.inkOutside(kArea), 0);
  }
}
