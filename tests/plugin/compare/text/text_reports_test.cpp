// What a text comparison shows, and what it tells other plug-ins.
#include "plugin/compare/run/compare_run.h"
#include "plugin/compare/text/text_report.h"
#include "plugin/core/guard.h"
#include "plugin/foundation/geometry/colour.h"
#include "tests/plugin/compare/fixture.h"
#include "tests/support/glyphs.h"
#include "tests/support/shown_page.h"

namespace {

// Drives whole comparisons of small documents that the tests write, and checks what comes out:
// summary lines, page contents, comments and partners of words. A test opens an older and a newer
// document with openBoth or openFiles, which become a and b, runs compare and then reads result().
// Side by side, two leading pages come before the pairs, so the older page of pair n is at 2 + 2n
// and the newer one at 3 + 2n. In a consolidated report the marks go into b itself. The tests for
// other plug-ins run a context instead and look words up with partner.
class TextReports : public Comparing {
 protected:
  // A paragraph moves to the next page, a word is replaced, a line gets another font, and the last page goes.
  void openEdited() {
    // Each name gives nine words, as the totals show: the seven lines that stand in both documents
    // make the 63 matched words expected side by side.
    const auto line = [](const char* name) { return wordsNamed(name); };
    // Line "m" goes from words 0 to 8 of the older page 0 to words 27 to 35 of the newer page 1,
    // behind "d", "e" and "f". The word numbers in the tests of partner depend on this order.
    openBoth({{linesOfText({line("m"), line("a"), line("b") + " old", line("c")}),
               linesOfText({line("d"), line("e"), line("f")}), linesOfText({"last words"})}},
             {{linesOfText({line("a"), line("b") + " new", line("c")}),
               linesOfText({line("d"), "*" + line("e"), line("f"), line("m")})}});
  }
  // Whoever calls this must hand the context to hostVeranePriv_ReleaseCompareWordsContext; the
  // fixture doesn't keep it.
  _t_VeraneCompareWordsContext* acquire() const {
    return hostVeranePriv_AcquireCompareWordsContext(a, nullptr, b, nullptr);
  }
  // "b 1 4": document, page and word; "" for none.
  std::string partner(_t_VeraneCompareWordsContext* context, _t_VeraneCompareWordToken word) const {
    // A word without a partner comes back with a null document, so that is tested before page and
    // index are used.
    const auto [document, page, index] = hostVeranePriv_GetMatchingCompareWordsToken(context, &word);
    if (!document) return "";
    return (document == a ? "a " : "b ") + std::to_string(page) + " " + std::to_string(index);
  }
};

TEST_F(TextReports, ShowPagesSideBySide) {
  openEdited();
  // Added is "new"; deleted are "old", "last" and "words". The moved line "m" counts as matched,
  // and the nine words of "e" count both as matched and as differing in font.
  EXPECT_EQ(compare(paramsFor(Params::kWordsAndFonts)),
            (Lines{"1 word(s) added", "3 word(s) deleted", "63 word(s) matched", "9 word(s) differ in font",
                   "3 block(s) matched"}));
  const std::string path = saveResult("text.pdf");
  // Two leading pages and three pairs. The third older page has no partner, so the page at 7
  // beside it yields nothing but a form feed.
  ASSERT_EQ(hostPDModel_DocGetNumPages(result()), 8);
  for (const char* line : {"Text and Font Comparison", "Older", "second", "3 word(s) deleted"})
    EXPECT_HAS(textOn(path, 0), line);
  EXPECT_HAS(textOn(path, 1), "please scroll down");
  EXPECT_HAS(textOn(path, 4), "Older");
  EXPECT_HAS(textOn(path, 5), "Newer - second");
  EXPECT_HAS(textOn(path, 6), "last words");
  EXPECT_EQ(textOn(path, 7), "\f");

  // A deleted word is struck through in red, 3 above its baseline. "old" is on the third line,
  // with its baseline at 238, so the stroke is at 241.
  EXPECT_HAS(contentsOf(result(), 2),
             "2 w 1.000000 0.000000 0.000000 RG 1.000000 0.000000 0.000000 rg\n"
             "145 241 m 158 241 l b\n");
  // An added word is underlined in blue on the baseline itself. "new" is on the second line, 14
  // higher than "old" on its own page: 238 + 14 = 252.
  EXPECT_HAS(contentsOf(result(), 3), "0.000000 0.000000 1.000000 rg\n145 252 m 163 252 l b\n");
  EXPECT_HAS(contentsOf(result(), 2), "/CWRptGS gs\n20 273 m 167 273 l");
  EXPECT_HAS(contentsOf(result(), 4), "1.000000 0.650000 0.650000 rg [5 1] 0 d /CWRptGS gs\n20 259 m");
  // The comment on the moved line counts pages from 1, so index 1 of the newer document is called
  // page 2.
  EXPECT_EQ(commentsOn(result(), 2),
            (Lines{"Square 20 273 Matching text on page 2 of other document", "Popup 20 273"}));
  // The line in another font is marked on this page but gets no comment.
  EXPECT_EQ(commentsOn(result(), 4), Lines());
}

TEST_F(TextReports, MarkWordsAlikeWhicheverWayTheyRun) {
  // The matrix 0 1 -1 0 turns the text a quarter to the left: the words run up the page, and what
  // is above their line has a smaller x.
  const auto upwards = [](const std::string& words) -> DocumentText {
    return {{"BT /F1 10 Tf 0 1 -1 0 100 50 Tm (" + words + ") Tj ET"}};
  };
  openBoth(upwards("some old words"), upwards("some new words"));
  compare(paramsFor(Params::kWords));  // the words stand on the line at 100
  // The distances are those of level text: the stroke through "old" is at 100 - 3 = 97, and the
  // one under "new" is on the line at 100.
  EXPECT_HAS(contentsOf(result(), 2), "rg\n97 77 m 97 91 l b\n");
  EXPECT_HAS(contentsOf(result(), 3), "rg\n100 77 m 100 96 l b\n");
}

TEST_F(TextReports, ShowOnlyPagesThatChangedBesideThoseWithTheSameText) {
  // Each page has the same header, on the left or on the right, and a letter for each line.
  const auto pagesOf = [](const Lines& pages) {
    DocumentText text;
    for (const std::string& letters : pages) {
      Lines lines;
      for (const char letter : letters) lines.push_back(wordsNamed({letter}));
      // The header changes sides from page to page. An added page therefore moves the headers
      // behind it, which must not count as a change: in the first case "def" goes from index 1 to
      // 2 and its header from 60 to 20.
      const char* const place = text.pages.size() % 2 ? "60" : "20";
      text.pages.push_back(linesOfText(lines) + " BT /F1 8 Tf " + place + " 285 Td (" + wordsNamed("head") +
                           ") Tj ET");
    }
    return text;
  };
  // In facing, two letters stand for a pair of pages, older before newer, named by their first
  // line; "-" means no page on that side. In the last case lines flow over every page break, yet
  // just the pair where "x" came in is expected.
  const struct {
    Lines older, newer;
    std::string facing;
  } cases[] = {
      {{"abc", "def", "ghi", "jkl"}, {"abc", "xyz", "def", "ghi", "jkl"}, "-x"},
      {{"abc", "def", "ghi", "jkl"}, {"abc", "def", "jkl"}, "g-"},
      {{"abc", "def", "ghi", "jkl"}, {"xabc", "def", "ghi", "jkly"}, "ax jj"},
      {{"abc", "def", "ghi", "jkl"}, {"xab", "cde", "fgh", "ijkl"}, "ax"},
  };
  for (const auto& [older, newer, facing] : cases) {
    openBoth(pagesOf(older), pagesOf(newer));
    compare(paramsFor(Params::kWords));
    EXPECT_EQ(facingPages(), facing) << newer[0];
  }
}

TEST_F(TextReports, CountTheWordsOfPagesThatLookAlike) {
  const PageText first = linesOfText({"four words in front"}), last = linesOfText({"two behind"});
  const auto changed = [](const std::string& word) {
    Lines lines;
    for (const char* name : {"a", "b", "c", "d", "e", "f", "g", "h"}) lines.push_back(wordsNamed(name));
    lines[3] += " " + word;
    return PageText(linesOfText(lines));
  };
  // The middle page has 8 lines of nine words, so 72 match there, and the equal pages around it
  // add 4 and 2 to make 78. They join the blocks beside them: the one replaced word leaves two
  // blocks.
  openBoth({{first, changed("old"), last}}, {{first, changed("new"), last}});
  EXPECT_EQ(compare(paramsFor(Params::kWords)),
            (Lines{"1 word(s) added", "1 word(s) deleted", "78 word(s) matched", "2 block(s) matched"}));
  // Here the words that match are on the equal pages alone, 4 + 2 = 6, and the added page between
  // them keeps their blocks apart.
  openBoth({{first, last}}, {{first, linesOfText({"more"}), last}});
  EXPECT_EQ(compare(paramsFor(Params::kWords)),
            (Lines{"1 word(s) added", "6 word(s) matched", "2 block(s) matched"}));
  openBoth({{first}}, {{first, linesOfText({"more"})}});
  EXPECT_EQ(compare(paramsFor(Params::kWords)),
            (Lines{"1 word(s) added", "4 word(s) matched", "1 block(s) matched"}));
}

TEST_F(TextReports, MarkOnlyWhatHasChangedInAnyScript) {
  using Text = std::vector<std::u16string>;
  const auto shown = [](const std::u16string& text) {
    std::string codes;
    // Room for four hexadecimal digits and the closing null. snprintf returns 4, so append leaves
    // the null out.
    char code[5];
    for (const char16_t character : text)
      codes.append(code, std::snprintf(code, sizeof code, "%04X", character));
    return "<" + codes + "> Tj ";
  };
  const auto inLines = [&](const Text& lines) {
    std::string operators;
    // Td counts from the start of the line, not from the end of what Tj has shown, so 0 -14 leads
    // to the start of the next line.
    for (const std::u16string& line : lines) operators += shown(line) + "0 -14 Td ";
    return operators;
  };
  const auto inColumns = [&](const Text& columns) {
    std::string operators;
    for (const std::u16string& column : columns) {
      for (const char16_t character : column) operators += shown({character}) + "0 -11 Td ";
      // After a column of five characters the position is 5 * 11 = 55 lower. The next column
      // starts that much higher again, at the top, and 12 further left.
      operators += "-12 " + std::to_string(11 * column.size()) + " Td ";
    }
    // Starts 100 to the right, as the columns go left from there.
    return "100 0 Td " + operators;
  };
  const Lines same{"Text is identical"};
  // Characters are given as they stand on the page from left to right, so Hebrew comes last letter
  // first. Line breaks and the way an accent is encoded must not count as changes, but a blank
  // inside Korean does: two words turn into one, so two are deleted and one is added.
  const struct {
    const char* name;
    std::string older, newer;
    Lines summary;
  } cases[] = {
      {"Thai", inLines({u"ทั้งนี้ทุกคน", u"มีสิทธิ"}), inLines({u"ทั้งนี้", u"ทุกคนมีสิทธิ"}), same},
      {"a Thai word",
       inLines({u"ทั้งนี้ทุกคน", u"มีสิทธิ"}),
       inLines({u"ทั้งนี้", u"ทุกคนมีหน้าที่"}),
       {"4 word(s) added", "3 word(s) deleted", "8 word(s) matched", "1 block(s) matched"}},
      {"accents of their own", inLines({u"cafe\u0301 a\u0300"}), inLines({u"caf\u00E9", u"\u00E0"}), same},
      {"stretched Arabic", inLines({u"\u0629\u0640\u0640\u0628"}), inLines({u"\u0629\u0628"}), same},
      {"Korean words broken at the end of a line", inLines({u"모든 사람은 자", u"유롭다. 자유"}),
       inLines({u"모든 사", u"람은 자유롭다. 자", u"유"}), same},
      {"Korean words that stand apart", inLines({u"모든 사람", u"모든사람"}),
       inLines({u"모든", u"사람 모든사람"}), same},
      {"a blank between Korean words",
       inLines({u"모든 사람은"}),
       inLines({u"모든사람은"}),
       {"1 word(s) added", "2 word(s) deleted", "0 word(s) matched"}},
      {"English in Hebrew",
       inLines({u"\u05D5\u05D4\u05D3 \u05D2\u05D1\u05D0", u"under the law \u05D6\u05D5",
                u"\u05E1\u05E0\u05DE\u05DC\u05DB \u05D9\u05D8\u05D7"}),
       inLines({u"under \u05D6\u05D5 \u05D5\u05D4\u05D3 \u05D2\u05D1\u05D0", u"\u05D9\u05D8\u05D7 the law",
                u"\u05E1\u05E0\u05DE\u05DC\u05DB"}),
       same},
      {"Hebrew names in English",
       inLines({u"in \u05D3\u05D2\u05D1\u05D0 we", u"read \u05D7\u05D6\u05D5\u05D4 as"}),
       inLines({u"in \u05D3\u05D2\u05D1\u05D0 we read", u"\u05D7\u05D6\u05D5\u05D4 as"}), same},
      {"columns of Japanese", inColumns({u"一二三四五", u"六七八"}), inColumns({u"一二三四", u"五六七八"}),
       same},
  };
  // Maps each code to the character of the same number, so what shown writes is what is read back.
  // The range ends just below the surrogates.
  const std::string everyCharacter = "1 beginbfrange <0000> <D7FF> <0000> endbfrange";
  for (const auto& [name, older, newer, summary] : cases) {
    writeGlyphs(folder_ + "/a.pdf", older, everyCharacter);
    writeGlyphs(folder_ + "/b.pdf", newer, everyCharacter);
    openFiles(folder_ + "/a.pdf", folder_ + "/b.pdf");
    EXPECT_EQ(compare(paramsFor(Params::kWords)), summary) << name;
  }
}

TEST_F(TextReports, PutCommentsIntoTheNewerDocument) {
  openEdited();
  // The same documents as side by side, but here the moved line isn't matched. Its nine words
  // count on both sides: 1 + 9 = 10 added, 3 + 9 = 12 deleted and 63 - 9 = 54 matched.
  EXPECT_EQ(compare(paramsFor(Params::kWords, Params::kConsolidated)),
            (Lines{"10 word(s) added", "12 word(s) deleted", "54 word(s) matched"}));
  // The checks below read b, so they make sense only if the result is that very document.
  ASSERT_EQ(result(), b);
  EXPECT_EQ(commentsOn(b, 0),
            (Lines{"Text 0 300 Text Comparison  Documents Compared  Older    \n  Newer    second  \nSummary\n"
                   "  10 word(s) added\n  12 word(s) deleted\n  54 word(s) matched",
                   "Text 17 267 " + wordsNamed("m"), "Text 140 253 old", "Underline 145 259"}));
  // Annotation 3 is the underline of "new", behind the summary and the notes for "m" and "old".
  const CCosDict added = hostPDModel_PageGetAnnot(CVeranePage(b, 0), 3);
  _t_PDColorValueRec colour;
  ASSERT_TRUE(QFPDColorValueFromCosObj(added.get(C_K), &colour));
  EXPECT_EQ(std::tuple(colour.value[0], colour.value[1], colour.value[2]), std::tuple(0, 0, kFixedOne));
  // The words before this note began on the page before.
  EXPECT_EQ(commentsOn(b, 1), (Lines{"Text 114 239 last words", "Underline 20 231"}));
  const std::string path = saveResult("text_consolidated.pdf");
  // The saved file begins with the bytes of the one that was opened: marks are appended and
  // nothing before them is rewritten.
  EXPECT_TRUE(bytesOf(path).starts_with(bytesOf(folder_ + "/b.pdf")));
  EXPECT_EQ(ShownPage(path).colourAt(142, 251), (ShownPage::Colour{255, 0, 0}));  // where "old" was
}

TEST_F(TextReports, MarkLittleOfARewrittenPassageInComments) {
  const auto around = [](const std::string& passage) -> DocumentText {
    return {{linesOfText({wordsNamed("a"), wordsNamed("b"), wordsNamed("c"), passage, wordsNamed("d"),
                          wordsNamed("e"), wordsNamed("f")})}};
  };
  openBoth(around("you may not end this before a year has gone by"),
           around("both of us can end it all whenever a month is over"));
  // The passages have 11 and 12 words and share "end" and "a". That leaves 9 deleted and 10 added,
  // and 54 + 2 = 56 match.
  EXPECT_EQ(compare(paramsFor(Params::kWords, Params::kConsolidated)),
            (Lines{"10 word(s) added", "9 word(s) deleted", "56 word(s) matched"}));
}

TEST_F(TextReports, NoteADeletedPageOnTheNextOneElseOnTheLast) {
  const std::string one = linesOfText({"one"}), two = linesOfText({"two"}), three = linesOfText({"three"});
  openBoth({{one, two, three}}, {{one, three}});
  compare(paramsFor(Params::kWords, Params::kConsolidated));
  // "two" stood before "three", which is now at index 1, so the note goes there.
  EXPECT_EQ(commentsOn(b, 1), Lines{"Text 24 300 two"});
  openBoth({{one, two, three}}, {{one, two}});
  compare(paramsFor(Params::kWords, Params::kConsolidated));
  // No page follows the deleted one, so its note goes on the last page that is left.
  EXPECT_EQ(commentsOn(b, 1), Lines{"Text 24 300 three"});
}

TEST_F(TextReports, NoteADeletedHebrewWordWhereItStood) {
  const std::string everyCharacter = "1 beginbfrange <0000> <D7FF> <0000> endbfrange";
  // The codes run from left to right on the page, so the middle word, given as 05D3 05D2, is read
  // 05D2 05D3. The comment must have it in reading order, here as UTF-16 behind a byte order mark.
  writeGlyphs(folder_ + "/a.pdf", "<05D505D4002005D305D2002005D105D0> Tj", everyCharacter);
  writeGlyphs(folder_ + "/b.pdf", "<05D505D4002005D105D0> Tj", everyCharacter);
  openFiles(folder_ + "/a.pdf", folder_ + "/b.pdf");
  compare(paramsFor(Params::kWords, Params::kConsolidated));
  // Between the words, the first of which is on the right.
  EXPECT_EQ(commentsOn(b, 0).back(), "Text 39 151 \xFE\xFF\x05\xD2\x05\xD3");
}

TEST_F(TextReports, MarkTheRestOfABrokenWordWithItsBeginning) {
  const auto over = [](const std::string& footer, const Lines& pages) -> DocumentText {
    // In page order the footer comes between the two halves of a word that is broken over the
    // pages.
    const std::string bottom = " BT /F1 10 Tf 140 20 Td (" + footer + ") Tj ET";
    return {{linesOfText({pages[0]}) + bottom, linesOfText({pages[1]}) + bottom}};
  };
  const auto commentsAfter = [&](const DocumentText& older, const DocumentText& newer) {
    openBoth(older, newer);
    compare(paramsFor(Params::kWords, Params::kConsolidated));
    Lines comments = commentsOn(b, 0);
    comments.erase(comments.begin());  // the summary
    std::ranges::copy(commentsOn(b, 1), std::back_inserter(comments));
    return comments;
  };
  const Lines broken{"An example for exam-", "ple this"}, whole{"An example for", "this"};
  // The footers change on both pages while "exam-" and "ple" stay one matched word across them.
  EXPECT_EQ(commentsAfter(over("7", broken), over("8", broken)),
            (Lines{"Text 115 267 7", "Underline 140 27", "Text 49 267 7", "Underline 140 27"}));
  // The whole word is new, so each half is underlined on its own page.
  EXPECT_EQ(commentsAfter(over("7", whole), over("7", broken)),
            (Lines{"Underline 90 273", "Underline 20 273"}));
  // The deleted word gets one note with its halves joined, not one for each page.
  EXPECT_EQ(commentsAfter(over("7", broken), over("7", whole)), (Lines{"Text 84 267 example"}));
}

TEST_F(TextReports, AreTheSameInIdleTime) {
  openEdited();
  const Lines lines = compare(paramsFor(Params::kWordsAndFonts));
  // Kept before the next comparison, after which result() gives another document.
  _t_PDDoc* const direct = result();
  WaitingDialog dialog;
  Params params = paramsFor(Params::kWordsAndFonts);
  params.SetModalDialog(&dialog);
  // With a dialog set, compare comes back before there is a result. The work is done in idle time,
  // which hostTest_Idle supplies.
  EXPECT_EQ(compare(params), Lines());
  hostTest_Idle(200);
  EXPECT_EQ(resultLines(), lines);
  for (i32 page = 0; page < 7; ++page) EXPECT_EQ(contentsOf(result(), page), contentsOf(direct, page));
}

TEST_F(TextReports, LeadFromAWordToItsPartnerAndBack) {
  openEdited();
  _t_VeraneCompareWordsContext* const context = acquire();
  // Before the first run no word has a partner.
  EXPECT_EQ(partner(context, {a, 0, 0}), "");
  // Runs twice to show that a context can be used again, and that an error logged beforehand isn't
  // taken for a failure of the run.
  for (int run = 0; run < 2; ++run) {
    logError(IDS_VERANEERR_ROLL, 0);  // of somebody else
    ASSERT_EQ(hostVeranePriv_RunCompareWordsContext(context), 1);
    // "m" begins at word 0 there and at word 27 here, so word 2 leads to 27 + 2 = 29.
    EXPECT_EQ(partner(context, {a, 0, 2}), "b 1 29");
    EXPECT_EQ(partner(context, {b, 1, 29}), "a 0 2");
    EXPECT_EQ(partner(context, {a, 1, 4}), "b 1 4");  // in a range that began on the page before
    // In order: the deleted "old", a word of the deleted page, one past the 28 words of the page,
    // a negative word, a page that doesn't exist and no document.
    for (const _t_VeraneCompareWordToken none :
         {_t_VeraneCompareWordToken{a, 0, 27}, {a, 2, 0}, {b, 0, 28}, {b, 0, -1}, {b, 5, 0}, {nullptr, 0, 2}})
      EXPECT_EQ(partner(context, none), "");
  }
  // A cancelled run returns 0 and leaves no partners, not even those of the run before. The next
  // run must work again.
  hostTest_CancelAfter(4);
  EXPECT_EQ(hostVeranePriv_RunCompareWordsContext(context), 0);
  EXPECT_EQ(partner(context, {a, 0, 2}), "");
  EXPECT_EQ(hostVeranePriv_RunCompareWordsContext(context), 1);
  hostVeranePriv_ReleaseCompareWordsContext(context);
  // A run for another plug-in neither leaves a document open in view nor counts as the last
  // comparison.
  EXPECT_FALSE(hostQuenView_GetActiveDoc() || host::lastComparison());
}

TEST_F(TextReports, MatchPagesThatLookAlikeTooForOtherPlugIns) {
  const DocumentText same{{linesOfText({"an ex-", "ample"})}};
  openBoth(same, same);
  _t_VeraneCompareWordsContext* context = acquire();
  ASSERT_EQ(hostVeranePriv_RunCompareWordsContext(context), 1);
  // The word broken over two lines is one word, number 1.
  EXPECT_EQ(partner(context, {a, 0, 1}), "b 0 1");
  hostVeranePriv_ReleaseCompareWordsContext(context);

  // The page draws an object that the test never defines. The run must then return 0 and leave the
  // error in the log without an alert.
  openBoth(same, {{linesOfText({"an example"}) + " /Lost Do"}});
  context = acquire();
  EXPECT_EQ(hostVeranePriv_RunCompareWordsContext(context), 0);
  EXPECT_EQ(partner(context, {a, 0, 1}), "");
  EXPECT_TRUE(gpMain->GetErrorHandler()->ErrorLogged());
  EXPECT_EQ(alerts(), Lines());
  hostVeranePriv_ReleaseCompareWordsContext(context);
}

TEST_F(TextReports, KnowTheRectangleAroundWords) {
  openBoth({{linesOfText({"one two", "three four"})}}, {{""}});
  StringNumbers numbers;
  // The numbers are declared first, so they are destroyed after the words that were given them.
  ComparedWords words(a, nullptr, numbers, {.quads = true});
  words.BuildWordList(0);
  // Words 1 and 2 are "two" and "three" on different lines: "three" gives the left edge and the
  // bottom, "two" the right edge and the top. The shifts by 16 drop the fractions of the fixed
  // numbers.
  const _t_QSFixedRect rect = words.GetChunkBoundingRect(1, 2);
  EXPECT_EQ(std::tuple(rect.left >> 16, rect.top >> 16, rect.right >> 16, rect.bottom >> 16),
            std::tuple(20, 273, 55, 249));
}

TEST_F(TextReports, CanOutlinePicturesThatStandInBoth) {
  // Two grey samples written in hexadecimal; ">" ends the data.
  const auto picture = [](const std::string& place, const std::string& samples) {
    return "q " + place + " cm BI /W 2 /H 1 /BPC 8 /CS /G /F /AHx ID " + samples + "> EI Q\n";
  };
  openBoth(
      {{picture("100 0 0 50 10 10", "0080") + picture("100 0 0 50 10 100", "0080") +
        picture("100 0 0 50 10 200", "0080") + linesOfText({"old"})}},
      {{picture("100.6 0 0 50 10 10", "0080") + picture("100 0 0 50 10 100", "8000") + linesOfText({"new"}),
        picture("100.4 0 0 50 150 200", "0080")}});
  const std::vector<CVeraneCompareImagePair> pairs = MatchUpImages(a, b);
  // One pair comes out: 100.4 wide is near enough to 100, 100.6 is not, and swapped samples make
  // another picture. The other two older pictures stay alone because the one newer picture is
  // already taken.
  ASSERT_EQ(pairs.size(), 1u);
  EXPECT_EQ(std::tuple(pairs[0].a.box.bottom >> 16, pairs[0].b.page), std::tuple(10, 1));

  const auto report = std::make_shared<CVeraneCompareTextReport>(paramsFor(Params::kWords),
                                                                 std::make_unique<CVeraneLongOp>());
  report->PairUpImages();
  ASSERT_TRUE(CompareRun::Start(CompareRun::Aim::kShow, [&] { return report; }));
  const std::string cyan = "0.100000 1.000000 1.000000 rg [5 1] 0 d /CWRptGS gs\n";
  EXPECT_HAS(contentsOf(result(), 2), cyan + "10 60 m 110 60 l 110 10 l 10 10 l s\n");
  // Page 1 of the newer document is at 3 + 2 * 1 = 5, and the top of its picture at 200 + 50 =
  // 250.
  EXPECT_HAS(contentsOf(result(), 5), cyan + "150 250 m");
}

}  // namespace
