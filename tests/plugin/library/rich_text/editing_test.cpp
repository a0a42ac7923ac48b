// Runs that are formatted, edited, measured and wrapped again.
#include <random>

#include "plugin/library/rich_text/wrap_monitor.h"
#include "tests/plugin/library/rich_text/fixture.h"

namespace {

using Runs = CRichTextRunVector;

// Wraps runs into lines, edits them, wraps them again and compares the result with a wrap from
// nothing. The lines are kept between wraps, because reusing the unchanged ones is what is tested.
// Pictures, in the notation of the fixture, make runs and lines comparable as plain strings.
class RichTextEditing : public RichTextPage {
 protected:
  // A width of 61 points holds ten characters of 6 points but not eleven. The traverser supplies
  // the text of the runs, the monitor brings the lines up to date, and the result is the first and
  // last line that changed, with -1 as the first if none did. With splitAtBreaks the runs
  // themselves are cut where lines end.
  std::pair<i32, i32> wrap(Runs& runs, CRichTextLines& lines, bool splitAtBreaks, i32 from = 0) {
    CRichTextStringTraverser traverser(&runs, store(), splitAtBreaks);
    RichTextWrapMonitor monitor(&traverser, &lines);
    EStrWrapRichText(&traverser, points(61), nullptr, &monitor, from, 0);
    std::pair<i32, i32> changed;
    monitor.getWrapLineRange(&changed.first, &changed.second);
    return changed;
  }
  // However the runs of a line are cut.
  static std::vector<std::string> picturesOf(const CRichTextLines& lines) {
    std::vector<std::string> pictures;
    for (i32 line = 0; line < lines.size(); ++line) {
      // A copy, so that taking off the tags and merging leaves the line itself as it was.
      Runs runs = lines[line];
      for (CRichTextRun& run : runs) run.removeParagraphTag();
      runs.mergeRuns(0, runs.size());
      pictures.push_back(pictureOf(runs));
    }
    return pictures;
  }
  // Takes the runs by value and clears the line ends that an earlier wrap marked in them. Together
  // with the empty lines this leaves nothing to reuse, so the result can serve as the reference.
  std::vector<std::string> freshWrapOf(Runs runs) {
    for (CRichTextRun& run : runs) run.setEndsLine(false);
    CRichTextLines lines;
    wrap(runs, lines, false);
    return picturesOf(lines);
  }
};

TEST_F(RichTextEditing, EditsKeepFormattingAndParagraphEnds) {
  using Edit = std::function<void(Runs&)>;
  const auto replace = [](const char16_t* text, i32 from, i32 to) -> Edit {
    return [=](Runs& runs) { runs.replaceText(ucs(text), from, to); };
  };
  const auto insert = [this](const char16_t* run, i32 from, i32 to) -> Edit {
    return [=, this](Runs& runs) { runs.insertRun(runsOf(run)[0], from, to); };
  };
  const auto paste = [this](const char16_t* picture, i32 from, i32 to) -> Edit {
    return [=, this](Runs& runs) {
      Runs other = runsOf(picture);
      runs.insertRunVector(other, from, to);
    };
  };
  const auto cut = [](i32 from, i32 to) -> Edit {
    return [=](Runs& runs) {
      // The old runs move into a temporary, which then copies the range into the emptied vector.
      // The indices have to be computed anew because the first run kept may no longer begin at 0.
      std::exchange(runs, {}).copyRunsInRange(runs, from, to);
      runs.updateIndices();
    };
  };
  // New text goes to the first run touched for as many characters as that run loses, and the rest
  // to the last: VWXYZ over 1 to 5 gives VW to the plain run and XYZ to the underlined one. A run
  // inserted at the end of a paragraph takes over its ¶, unless it is empty; inside a paragraph
  // its own ¶ is dropped.
  const std::tuple<const char16_t*, Edit, const char*> cases[] = {
      {u"abc|_def", replace(u"XY", 1, 5), "aXY|_f"},
      {u"abc|_def", replace(u"VWXYZ", 1, 5), "aVW|_XYZf"},
      {u"abc|_def", replace(u"VWXYZ", 1, 2), "aVWXYZc|_def"},
      {u"abc|_def", replace(u"X", 2, 2), "abc|_def"},
      {u"abc|_def", replace(u"X", 7, 9), "abc|_def"},
      {u"abc|_def", replace(u"", 0, 99), ""},
      {u"abc¶|def¶", replace(u"X", 1, 2), "aXc¶|def¶"},
      {u"abc¶|def", [](Runs& runs) { runs.mergeRuns(2, 0); }, "abc¶|def"},
      {u"abc|_def", insert(u"X", 3, 3), "abcX|_def"},
      {u"abc|_def", insert(u"_X", 3, 3), "abc|_X|_def"},
      {u"abc¶|def", insert(u"_X¶", 1, 1), "a|_X|bc¶|def"},
      {u"abc¶|def", insert(u"_X", 3, 3), "abc|_X¶|def"},
      {u"abc¶|def", insert(u"_", 3, 3), "abc¶|_|def"},
      {u"abc|_def", insert(u"XY", 1, 2), "aXYc|_def"},
      {u"abc|_def", insert(u"_X", 0, 6), "_X"},
      {u"abc¶|_def", insert(u"", 2, 4), "ab|_ef"},
      {u"abc¶|def", paste(u"_X|Y", 1, 3), "a|_X|Y¶|def"},
      {u"abc¶", paste(u"_X¶", 1, 2), "a|_X|c¶"},
      {u"abc¶|def", paste(u"_X", 3, 3), "abc|_X¶|def"},
      {u"abc¶|def", paste(u"_X", 3, 4), "abc¶|_X|ef"},
      {u"abc¶|def", insert(u"_X", 3, 4), "abc¶|_X|ef"},
      {u"abc¶|_def", insert(u"", 3, 4), "abc¶|_ef"},
      {u"abc|_def|ghi", cut(1, 7), "bc|_def|g"},
      {u"abc|_def|ghi", cut(4, 6), "_ef"},
      {u"abc|_def|ghi", cut(4, 5), "_e"},
      {u"a\rb\rc", [](Runs& runs) { EXPECT_TRUE(runs.carriageReturnsToParagraphs()); }, "a\r¶|b\r¶|c"},
  };
  for (const auto& [before, edit, after] : cases) {
    Runs runs = runsOf(before);
    edit(runs);
    EXPECT_EQ(pictureOf(runs), after);
    // Every edit has to leave the indices current: the end of the last run is the length of the
    // whole text.
    EXPECT_EQ(runs.empty() ? 0 : runs.back().getEndIndex(), runs.getCharLen()) << after;
  }
}

TEST_F(RichTextEditing, AStateKnowsWhatItsRunsShareAndAppliesOnlyThat) {
  Runs runs = runsOf(u"abc|_def");
  EXPECT_TRUE(runs.getStateInRange(0, 3).known().underline);
  // The ends are given in reverse and still mean characters 2 to 4, which lie in both runs, so the
  // underline is not common to them.
  const CRichTextState both = runs.getStateInRange(4, 2);
  EXPECT_FALSE(both.known().underline);
  EXPECT_TRUE(both.known().font && both.known().fontSize && both.known().colour);

  CRichTextState state;
  state.setFontSize(points(20));
  state.setSubscript(true);
  // Replaces the subscript set just before, since a state holds one of the two at most.
  state.setSuperscript(true);
  CRichTextRun& run = runs[1];
  run.setState(state);
  EXPECT_TRUE(run.isUnderlined() && !run.isSubscript() && run.getFontObj());
  // A raised run is drawn at half its size and lifted by two fifths of it: 10 and 8 points for a
  // size of 20.
  EXPECT_EQ(run.getDisplayFontSize(), points(10));
  EXPECT_EQ(run.getTextRise(), points(8));

  state.setWeight(700);
  run.setState(state);
  // A weight without a font asks for a matching font, so the one the run had no longer counts as
  // named.
  EXPECT_FALSE(run.namesFont());
}

TEST_F(RichTextEditing, AStateBringsItsFontAlong) {
  const Atom courier = atom("Cour"), times = atom("TiRo");
  Runs runs;
  runs.setRunsFromCAgg({span(u"abc", {{"synthBold", true}}), span(u"def", {{"textFont", times}}),
                        span(u"ghi", {{"textFont", times}, {"fontWeight", 700}, {"synthItalic", true}})},
                       store());
  const auto fonts = [&] {
    std::vector<Atom> names;
    for (const CRichTextRun& run : runs) names.push_back(run.getFont());
    return names;
  };
  // The three runs do not share a font, so this state knows none, and applying it may underline
  // them but must leave each font alone.
  CRichTextState all = runs.getStateInRange(0, 9);
  all.setUnderlined(true);
  for (CRichTextRun& run : runs) run.setState(all);
  EXPECT_EQ(fonts(), (std::vector{courier, times, times}));

  // A single run is fully known, so its font and its synthetic styles replace those of the others,
  // including the italic of the third.
  const CRichTextState first = runs.getStateInRange(0, 3);
  for (CRichTextRun& run : runs) run.setState(first);
  EXPECT_EQ(fonts(), (std::vector{courier, courier, courier}));
  EXPECT_TRUE(runs[2].isSynthBold() && !runs[2].isSynthItalic() && runs[2].hasChanged());
}

TEST_F(RichTextEditing, ALineIsMeasuredAcrossItsRuns) {
  Runs runs = runsOf(u" ab|_cd  ");
  runs[1].setFontSize(points(20));
  // Three characters of 6 points and four of 12 make 66. Without the trailing blanks it is 42, and
  // that is the width used for centring: (100 - 42) / 2 = 29.
  EXPECT_NEAR(inPoints(runs.getLineWidth(false)), 66, 0.01);
  EXPECT_NEAR(inPoints(runs.getOffsetFromIndex(4, true)), 30, 0.01);
  EXPECT_NEAR(inPoints(runs.getOffsetFromIndex(7, false)), 42, 0.01);
  // Character 4 covers 30 to 42, and 33 lies nearer to its start. An offset beyond the line gives
  // its last index.
  EXPECT_EQ(runs.getIndexFromOffset(points(33)), 4);
  EXPECT_EQ(runs.getIndexFromOffset(points(99)), 7);
  EXPECT_NEAR(inPoints(runs[0].getBBox(true).left), 6, 0.01);
  runs[0].setAlignment(kRichTextCentre);
  EXPECT_NEAR(inPoints(runs.getTweak(rectOf(10, 0, 110, 10))), 29, 0.01);

  CRichTextLines lines;
  lines.append(runsOf(u"a"), {}, ucs(u"a"));
  lines.append(runs, {}, runs.getLineText());
  lines.append(runsOf(u"\r"), {}, ucs(u"\r"));
  QSFixed width = 0, height = 0;
  EXPECT_EQ(GetExtentsForRichTextLines(lines, &width, &height), kRichTextCentre);
  EXPECT_EQ(width, runs.getLineWidth(false) + 1);
  // Two lines have the small height, yet three such heights are counted, besides that of the
  // larger line. The width is one fixed-point unit more than the widest line.
  EXPECT_EQ(height, 3 * lines[0].getLineHeight() + runs.getLineHeight() - 2 * lines[0].getLineDescent());
  // The list is assigned from a part of itself, so it must not lose its source before the lines
  // have been copied.
  lines.assign(lines, 1, 2);
  EXPECT_EQ(picturesOf(lines), (std::vector<std::string>{" ab|_cd  ", "\r"}));
}

TEST_F(RichTextEditing, AWrapKeepsTheLinesThatAnEditDoesNotReach) {
  Runs runs = runsOf(u"one two three four five six¶|seven eight nine");
  CRichTextLines lines;
  wrap(runs, lines, true);
  ASSERT_EQ(pictureOf(runs), "one two |three four |five six¶|seven |eight nine");
  // Any object will do as a mark here. A line that is kept keeps it, and a line that is made again
  // comes without one.
  for (i32 line = 0; line < lines.size(); ++line) lines.setXObjApp(line, store());
  EXPECT_EQ(wrap(runs, lines, true).first, -1);

  runs[2].setUnderlined(true);
  EXPECT_EQ(wrap(runs, lines, true), std::pair(2, 2));
  for (i32 line = 0; line < lines.size(); ++line) EXPECT_EQ(lines.getXObjApp(line) == store(), line != 2);

  // A span from a file may remember any number.
  runs[1].updateLine(0x7FFFFFFF);
  wrap(runs, lines, true);
  EXPECT_EQ(picturesOf(lines), freshWrapOf(runs));

  CRichTextStringTraverser traverser(&runs, store(), false);
  miVector<CEStr> texts;
  // Starts at character 8 and stops after two lines, "three four" and then "five six".
  EXPECT_EQ(EStrWrapRichText(&traverser, points(61), &texts, nullptr, 8, 2), 2);
  EXPECT_EQ(EStrGetUnits(texts[1]), u"five six");

  // A wrap that starts at a later line counts the lines before it.
  runs.replaceText(ucs(u"five and a half"), 19, 23);
  EXPECT_EQ(wrap(runs, lines, true, 19), std::pair(2, 3));
  EXPECT_EQ(picturesOf(lines), freshWrapOf(runs));
}

TEST_F(RichTextEditing, WrappingAgainAfterEditsEqualsAFreshWrap) {
  for (const bool splitAtBreaks : {true, false}) {
    // A fixed seed repeats the same edits on every run, so a failure can be reproduced.
    std::minstd_rand random(7);
    const auto below = [&](i32 limit) { return static_cast<i32>(random() % static_cast<u32>(limit)); };
    const char16_t* const texts[] = {u"", u"x", u"new words ", u"a\rb", u"a longer piece of several lines "};
    Runs runs = runsOf(u"one two |_three four five| six¶|seven eight nine¶|ten eleven |_twelve¶|the end");
    CRichTextLines lines;
    for (int round = 0; round < 60; ++round) {
      wrap(runs, lines, splitAtBreaks);
      // Stops at the first difference, because later rounds would build on lines that are already
      // wrong.
      ASSERT_EQ(picturesOf(lines), freshWrapOf(runs)) << round << ' ' << pictureOf(runs);
      for (int edits = 1 + below(2); edits > 0; --edits) {
        // The start may be the very end of the text, and the end may lie up to 19 characters
        // beyond it, so edits out of range occur as well.
        const i32 from = below(runs.getCharLen() + 1), to = from + below(20);
        const std::u16string text = texts[below(5)];
        if (below(2))
          runs.replaceText(ucs(text), from, to);
        else
          runs.insertRun(runsOf(below(2) ? text : u'_' + text)[0], from, to);
      }
    }
  }
}

}  // namespace
