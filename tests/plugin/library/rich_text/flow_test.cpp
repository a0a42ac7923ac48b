// Rich text that the writer of page content flows into boxes, as other programs see it.
#include "plugin/foundation/geometry/colour.h"
#include "plugin/library/fonts/css_font_data.h"
#include "plugin/library/rich_text/wrap_monitor.h"
#include "tests/plugin/library/rich_text/fixture.h"

namespace {

// Compared exactly, so pixels that are blended with the background do not count as red.
constexpr ShownPage::Colour kRed{255, 0, 0};
constexpr char kStory[] =
    "The café on the old square asks 3 € for a cup 1 and nobody has ever complained. "
    "Its owner bakes at dawn and closes when the last guest has gone home.";

// Flows one story through various boxes, has the page rendered and reads the words back. Since the
// text must come out whole and in order, a word that is lost or repeated at the edge of a box
// shows up in the comparison. Ink and exact colours are checked where the words alone say nothing,
// as for underlines.
class RichTextFlow : public RichTextPage {
 protected:
  static CAgg red() { return _t_PDColorValueRec{kRGB, {kFixedOne, 0, 0, 0}}; }
  // Seven spans that change font, style and colour in the middle of lines. The fifth ends the
  // first paragraph, and joined together they read as kStory.
  static CAgg story() {
    const std::pair<const char*, CAgg> helvetica{"textFont", atom("Helv")}, times{"textFont", atom("TiRo")},
        size{"textSize", 14};
    return listOf({span(u"The café on the ", {helvetica, size}),
                   span(u"old square asks ", {times, size, {"textColor", red()}, {"underline", true}}),
                   span(u"3 € for a cup ", {helvetica, size, {"synthBold", true}}),
                   span(u"1 ", {helvetica, size, {"superscript", true}}),
                   span(u"and nobody has ever complained.", {times, size, {"endParagraph", true}}),
                   span(u"Its owner bakes at dawn ", {helvetica, size, {"synthItalic", true}}),
                   span(u"and closes when the last guest has gone home.", {times, size})});
  }

  // Line by line from the top, whatever order poppler would read them in.
  static std::string readOut(const ShownPage& page) {
    std::vector<ShownPage::Word> words = page.words();
    // The middle and not the bottom, because words of one line differ in height and the
    // superscript is raised.
    const auto middle = [](const ShownPage::Word& word) { return (word.top + word.bottom) / 2; };
    // Words whose middles are at most 8 points apart count as one line and go from left to right.
    // Otherwise the higher one comes first, since y grows upwards.
    std::ranges::sort(words, [&](const auto& a, const auto& b) {
      return std::abs(middle(a) - middle(b)) > 8 ? middle(a) > middle(b) : a.left < b.left;
    });
    std::string text;
    for (const ShownPage::Word& word : words) text += (text.empty() ? "" : " ") + word.text;
    return text;
  }
  static void expectNoOverlaps(const ShownPage& page) {
    // Two words are apart if they are separate in either direction; touching edges are allowed.
    for (const ShownPage::Word& a : page.words())
      for (const ShownPage::Word& b : page.words())
        EXPECT_TRUE(&a == &b || a.right <= b.left || b.right <= a.left || a.top <= b.bottom ||
                    b.top <= a.bottom)
            << a.text << ' ' << b.text;
  }
  // Looks for one row of pixels that is red across the whole width. Letters leave gaps between
  // them, so only a rule can fill such a row.
  static bool hasRedRow(const ShownPage& page, int left, int right, int bottom, int top) {
    for (int y = bottom; y < top; ++y) {
      int x = left;
      while (x < right && page.colourAt(x, y) == kRed) ++x;
      if (x == right) return true;
    }
    return false;
  }

  CLayout layout;
};

TEST_F(RichTextFlow, SpansGoOnInASecondBox) {
  CAgg spans = story();
  // With -1 for both, the flow starts at the first span and goes on to the last. Each call moves
  // first to the span where the next box continues.
  i32 first = -1, last = -1;
  QSFixed used = 0;
  layout.beginText();
  const auto flowInto = [&](const _t_QSFixedRect& box) {
    return layout.flowRichText(spans, objects(), box, &used, first, last, nullptr, kFlowRichTextNoFlags);
  };
  // More than three times the font size of 14 is used, but no more than the 60 points that the box
  // is high.
  EXPECT_GT(flowInto(rectOf(50, 220, 200, 280)), points(42));
  EXPECT_LE(used, points(60));
  EXPECT_EQ(first, 3);
  flowInto(rectOf(50, 50, 200, 180));
  // Equal values mean that all the text has been placed.
  EXPECT_EQ(first, last);
  // A start beyond the spans places nothing and uses no height.
  first = last = 99;
  EXPECT_EQ(flowInto(rectOf(50, 0, 200, 40)), 0);
  layout.endText();

  const ShownPage page = shown(layout);
  EXPECT_EQ(readOut(page), kStory);
  expectNoOverlaps(page);
  // The ink in the two boxes is all the ink on the page, so nothing was drawn outside them. The
  // first box gets 4 points more below its bottom edge.
  EXPECT_EQ(page.inkIn({49, 216, 201, 280}) + page.inkIn({49, 50, 201, 180}), page.inkIn({0, 0, 300, 300}));
  const auto square = std::ranges::find(page.words(), "square", &ShownPage::Word::text);
  ASSERT_NE(square, page.words().end());
  const int bottom = static_cast<int>(square->bottom);
  // One point is left out at each side of the word, where the rule may begin or end within a
  // pixel.
  EXPECT_TRUE(hasRedRow(page, static_cast<int>(square->left) + 1, static_cast<int>(square->right) - 1,
                        bottom - 1, bottom + 4));
}

TEST_F(RichTextFlow, GoesOnInABoxOfAnotherWidth) {
  for (const double width : {90, 150, 280}) {
    SCOPED_TRACE(width);
    // A new document and an emptied layout for each width, since all three share the members of
    // the fixture.
    openWithFonts({});
    layout.Restart();
    CAgg spans = story();
    i32 first = -1, last = -1;
    layout.beginText();
    const auto flowInto = [&](const _t_QSFixedRect& box) {
      layout.flowRichText(spans, objects(), box, nullptr, first, last, nullptr, kFlowRichTextNoFlags);
    };
    // Seven points of height cannot take a line of 14-point text. Such a box must place nothing
    // and lose nothing, both before the first line and between two boxes.
    const _t_QSFixedRect withoutRoom = rectOf(0, 292, 300, 299);
    flowInto(withoutRoom);
    EXPECT_EQ(first, 0);
    flowInto(rectOf(10, 240, 200, 290));
    flowInto(withoutRoom);
    flowInto(rectOf(10, 10, 10 + width, 225));
    EXPECT_EQ(first, last);
    // Going back to an earlier span within the same text object raises an error instead of flowing
    // it a second time.
    i32 another = 1;
    EXPECT_THROW(layout.flowRichText(spans, objects(), rectOf(0, 0, 99, 99), nullptr, another, last, nullptr,
                                     kFlowRichTextNoFlags),
                 HostError);
    layout.endText();
    EXPECT_EQ(readOut(shown(layout)), kStory);
  }
}

TEST_F(RichTextFlow, EndsInASecondBoxWhereTheCallerSaid) {
  CAgg spans = story();
  // The end is exclusive: 5 stops before the sixth span, which is after the first paragraph.
  i32 first = -1, last = 5;
  layout.beginText();
  // Plain points in spite of the type; rectOf does the conversion. The third box finds nothing
  // left, so first must stay at 5.
  for (const QSFixed top : {280, 180, 80}) {
    layout.flowRichText(spans, objects(), rectOf(50, top - 60, 200, top), nullptr, first, last, nullptr,
                        kFlowRichTextNoFlags);
    EXPECT_EQ(first, top == 280 ? 3 : 5);
    EXPECT_EQ(last, 5);
  }
  layout.endText();
}

TEST_F(RichTextFlow, FitsIntoTheBoxThatWasMeasuredForIt) {
  for (double size = 6; size < 30; size += 0.7) {
    for (const std::u16string_view text :
         {u"Signed in Bern", u"the last guest has gone home", u"1 234,56 €"}) {
      CAgg spans = listOf({span(text, {{"textFont", atom("TiRo")}, {"textSize", size}})});
      CRichTextStringTraverser traverser(spans.toVector(), store(), false);
      CRichTextLines lines;
      RichTextWrapMonitor monitor(&traverser, &lines);
      // The width is so large that nothing wraps, which makes the measured extent that of one
      // line.
      EStrWrapRichText(&traverser, points(9999), nullptr, &monitor, 0, 0);
      QSFixed width = 0, height = 0;
      GetExtentsForRichTextLines(lines, &width, &height);
      // Wrapping at exactly the measured width must not break the line. The many uneven sizes try
      // out the rounding, for which the extent has one unit to spare.
      EXPECT_EQ(traverser.countLines(width, 0), 1) << size;
    }
  }
}

TEST_F(RichTextFlow, SavedSpansFlowWholeIntoAWiderBox) {
  CRichTextRunVector runs;
  runs.setRunsFromCAgg(story().toVector(), store());
  CRichTextStringTraverser traverser(&runs, store(), true);
  CRichTextLines lines;
  RichTextWrapMonitor monitor(&traverser, &lines);
  // The narrow wrap cuts the runs at its line ends. Those cuts must not come back as line breaks
  // or missing blanks once the spans are saved.
  EStrWrapRichText(&traverser, points(90), nullptr, &monitor, 0, 0);
  // Changed after the wrap, so that the saved spans come from a run that was edited as well as
  // from untouched ones.
  runs[0].setUnderlined(true);
  CAgg saved;
  runs.getCAggFromRuns(saved.toVector());
  CEStr flat;
  FlatTextFromRichText(flat, saved);
  EXPECT_EQ(EStrGetUnits(flat), traverser.text());

  layout.beginText();
  layout.flowRichText(saved, objects(), rectOf(10, 10, 290, 290), nullptr, nullptr);
  layout.endText();
  EXPECT_EQ(readOut(shown(layout)), kStory);
}

TEST_F(RichTextFlow, ASingleLineHasItsRulesUnderIt) {
  CAgg spans = listOf({span(
      u"rule",
      {{"underline", true}, {"strikethrough", true}, {"textColor", red()}, {"alignment", ucs(u"right")}})});
  layout.beginText();
  const QSFixed end =
      layout.flowSingleLineRichText(spans, objects(), rectOf(100, 100, 200, 140), true, true, nullptr);
  // Four characters of 6 points, aligned to the right, cover 176 to 200, so the text ends 100
  // points from the left edge of the box.
  EXPECT_NEAR(inPoints(end), 100, 0.01);

  const _t_QSFixedRect flat = rectOf(100, 50, 200, 55);
  for (const FlowRichTextFlag flags : {kFlowRichTextNoFlags, kFlowRichTextKeepSingleLine}) {
    i32 first = -1, last = -1;
    layout.flowRichText(spans, objects(), flat, nullptr, first, last, nullptr, flags);
    // The box is 5 points high, too low for a line of 10. Without the flag nothing is placed and
    // first stays at 0; with it the line is placed regardless and first moves past the only span.
    EXPECT_EQ(first, flags ? 1 : 0);
  }
  layout.endText();

  const ShownPage page = shown(layout);
  EXPECT_EQ(page.text(), "rule rule");
  // The underline lies in the lower range and the line through the text in the upper one, each
  // drawn in the colour of the text.
  EXPECT_TRUE(hasRedRow(page, 177, 199, 113, 118));
  EXPECT_TRUE(hasRedRow(page, 177, 199, 118, 123));
  EXPECT_EQ(page.inkOutside({175, 49, 201, 128}), 0);
}

TEST_F(RichTextFlow, ALineBecomesAForm) {
  CRichTextRunVector runs = runsOf(u"in a |_form");
  CLayout line;
  const CosObj form = line.createXObjForRichText(runs, rectOf(0, 0, 100, 20), objects());
  EXPECT_EQ(line.getBBox().bottom, runs.getLineDescent());
  // Making the form also sets the origins of the runs: five characters of 6 points come before the
  // second one.
  EXPECT_NEAR(inPoints(runs[1].getOrigin().h), 30, 0.01);
  // The name has to be among the resources before the content can draw the form by it.
  layout.addXObjectResource(atom("Line"), kNoAtom, form);
  layout.doForm(atom("Line"), false);
  EXPECT_EQ(shown(layout).text(), "in a form");
}

TEST_F(RichTextFlow, EveryRunGetsAFontOfTheDocument) {
  CPDDoc other;
  other.create();
  const CosObj foreign = FontGetDefaultStore(other.getCosDoc());
  FontNew(foreign, atom("TiBo"));
  const Entries::value_type bold{"fontWeight", 700}, family{"fontFamily", listOf({atom("Helvetica")})};
  // Each span names its font differently: not made yet, just made by the run before, present only
  // in the other document, present nowhere but with a family, or described by family and weight
  // alone.
  const struct {
    CAgg span;
    CosObj store;
    const char* font;
  } cases[] = {
      {span(u"made"), store(), "Cour"},
      {span(u"made for the run before"), store(), "Cour"},
      {span(u"copied", {{"textFont", atom("TiBo")}}), foreign, "TiBo"},
      {span(u"nowhere", {{"textFont", atom("Lost")}, family}), foreign, "Helv"},
      {span(u"described", {{"textFont", CAgg()}, family, bold}), store(), "HeBo"},
  };
  CRichTextRunVector runs;
  for (const auto& each : cases) runs.emplace_back(each.span, 0, each.store);
  runs.realizeFonts(objects(), nullptr, false, false);
  for (size_t i = 0; i < runs.size(); ++i) {
    EXPECT_STREQ(hostCore_AtomGetString(runs[i].getFont()), cases[i].font);
    // Whichever store a run came with, it must end up with that of the page's own document.
    EXPECT_EQ(runs[i].getFontStore(), store()) << i;
    EXPECT_GT(runs[i].getHeight(), points(9)) << i;
  }

  // The copy made above has to go first, or the check below would pass without anything being
  // copied.
  FontDelete(store(), atom("TiBo"));
  runs.assign(1, CRichTextRun(cases[2].span, 0, foreign));
  runs.copyFontsToDR(objects());
  EXPECT_EQ(hostCos_ObjGetDoc(FontGet(store(), atom("TiBo"))), objects());
  // Copying puts the font into this document, but the run itself goes on referring to the other
  // one.
  EXPECT_EQ(runs[0].getFontStore(), foreign);
  // The run still refers to the store of the other document, so it is dropped before that document
  // closes.
  runs.clear();
  other.close();
}

TEST_F(RichTextFlow, AStateDescribesItsFont) {
  CRichTextState state;
  state.setWeight(700);
  state.setFontSize(points(9));
  state.setUnderlined(true);
  CSSStyleData style(store());
  style.setPropsFromRichTextState(state);
  // The state names no font, and Helvetica is the family that takes its place.
  EXPECT_EQ(style.getFamilyNames(), miVector<Atom>{atom("Helvetica")});
  EXPECT_TRUE(style.wantsBold() && style.m_underline && style.m_fontSize == points(9));

  CRichTextRun run(state, ucs(u"bold"), store());
  style.cacheMatchingBaseFont();
  // The run has no family yet and so does not match the style. Only when family and stretch are
  // set as well does it accept the font, which for weight 700 is the bold one.
  EXPECT_FALSE(run.setFontFromCSSData(style));
  run.setFontFamily(style.getFamilyNames());
  run.setStretch(style.m_stretch);
  EXPECT_TRUE(run.setFontFromCSSData(style));
  EXPECT_EQ(run.getFont(), atom("HeBo"));
}

}  // namespace
