// How wide text is in its font, and where a caret stands in it.
#include "plugin/library/text/measuring.h"

#include <cmath>

#include "plugin/library/text/string_traverser.h"
#include "plugin/library/text/wrapped_lines.h"
#include "tests/support/written_page.h"

namespace {

// Measures text in simple and composite fonts, and turns indexes into offsets and back, first in
// one string and then in a vector of wrapped lines. Offsets are fixed numbers at a font size of 1;
// thousandths turns them into the units of font widths. With a null font each unit is one wide, so
// offsets can be counted by hand. threeLines gives the wrapped text of the caret test, and
// registryOf finds the name that asianFont needs to reach a character map of the system.
class Measuring : public WrittenPage {
 protected:
  // Widths such as 0.944 have no exact fixed value, so the result is rounded, not cut off.
  static i32 thousandths(QSFixed em) { return static_cast<i32>(std::lround(em * 1000.0 / kFixedOne)); }

  // "ab cd\ref" in a narrow box.
  static miVector<CEStr> threeLines() {
    miVector<CEStr> lines;
    // The last argument is the place of the line. Setting place 2 first makes the vector grow past
    // lines that are filled in afterwards.
    CEStrVectorSetUCSBytesWithSize(lines, u"ef", 2);
    CEStrVectorSetUCSBytesWithSize(lines, u"ab \n", 0);
    CEStrVectorSetUCSBytesWithSize(lines, u"cd\r", 1);
    return lines;
  }

  // The one under which the system keeps its character maps, in folders "registry-ordering".
  static std::string registryOf(const std::string& ordering) {
    // A folder that does not exist makes the iterator throw; if no name in it matches, the result
    // is empty.
    for (const auto& folder : std::filesystem::directory_iterator("/usr/share/poppler/cMap"))
      if (const std::string name = folder.path().filename(); name.ends_with('-' + ordering))
        return name.substr(0, name.find('-'));
    return "";
  }
};

}  // namespace

TEST_F(Measuring, FindsTheWidthOfTheCodeThatIsShown) {
  const struct {
    std::string font;
    std::u16string text;
    // The sum of the widths of the codes shown. In the first row W is 944, the quote 333, and Ж,
    // which the encoding lacks, counts as a bullet of 350. A soft hyphen adds nothing, and 😀
    // counts as one bullet, not two.
    i32 width;
  } cases[] = {
      {helvetica("/WinAnsiEncoding"), u"W“Ж", 944 + 333 + 350},
      {helvetica("/WinAnsiEncoding"), u"W\u00A0\u00ADi", 944 + 278 + 222},
      {helvetica("/MacRomanEncoding"), u"éﬁЖ", 556 + 500 + 350},
      {helvetica("<</BaseEncoding/WinAnsiEncoding>>"), u"“Ж", 333 + 1000},
      {helvetica("<</Differences[128/bullet 141/quotedblleft]>>"), u"“Ж", 333 + 350},
      {helvetica("/WinAnsiEncoding"), u"W😀i", 944 + 350 + 222},
      {helvetica("<</BaseEncoding/WinAnsiEncoding/Differences[1/W]>>"), u"W😀i", 944 + 350 + 222},
      {asianFont("Japan1", "UniJIS-UTF16-H", registryOf("Japan1")), u"A𠮷あ", 2500},
      {asianFont("Japan1", "UniJIS-UCS2-H"), u"Aあ", 2000},
      {asianFont("Japan1", "UniJIS-UCS2-H", registryOf("Japan1")), u"Aあ\\", 2000},
      {asianFont("Korea1", "KSCms-UHC-H", registryOf("Korea1")), u"A가\\", 2500},
  };
  for (const auto& [font, text, width] : cases)
    EXPECT_EQ(thousandths(EStrMeasure(ucs(text), openWithFonts({font}).front(), true)), width) << font;
}

TEST_F(Measuring, KeepsTheDifferencesOfTwoFontsApart) {
  // Codes 1 and 2 are swapped between the fonts. If the table of one were used for the other, W
  // would become code 2 of the first font and measure 222 instead of 944.
  const auto fonts = openWithFonts({helvetica("<</BaseEncoding/WinAnsiEncoding/Differences[1/W/i]>>"),
                                    helvetica("<</BaseEncoding/WinAnsiEncoding/Differences[1/i/W]>>")});
  const auto first = CStringTraverser::CreateStringTraverser(ucs(u"W"), fonts[0]);
  const auto second = CStringTraverser::CreateStringTraverser(ucs(u"i"), fonts[1]);
  EXPECT_EQ(thousandths(first->measure(true)), 944);
  EXPECT_EQ(thousandths(second->measure(true)), 222);
}

TEST_F(Measuring, ReadsCodesBackAsText) {
  const auto fonts = openWithFonts({helvetica("<</BaseEncoding/WinAnsiEncoding/Differences[1/Euro/f_f_i]>>"),
                                    asianFont("GB1", "GBK-EUC-H", registryOf("GB1"))});
  // One code can stand for several characters: the glyph f_f_i reads back as three.
  EXPECT_EQ(EStrGetUnits(EStrSetEncodingToUCSFromPDFont(EStrNewImpl("\1\2", kESHost), fonts[0])), u"€ffi");
  EXPECT_EQ(EStrGetUnits(
                EStrSetEncodingToUCSFromPDFont(EStrSetEncodingWithPDFont(ucs(u"中文"), fonts[1]), fonts[1])),
            u"中文");
}

TEST_F(Measuring, GoesFromIndexToOffsetAndBack) {
  _t_PDFont* font = openWithFonts({helvetica("/WinAnsiEncoding")}).front();
  const CEStr text = ucs(u"Wi é  ");
  // The flag says whether trailing spaces count; the text ends in two of 278 each.
  EXPECT_EQ(thousandths(EStrMeasure(text, font, true) - EStrMeasure(text, font, false)), 2 * 278);
  EXPECT_EQ(thousandths(EStrGetOffsetFromIndexToEnd(text, font, 3, false)), 556);
  for (i32 index = 0; index < 6; ++index) {
    QSFixed width = 0;
    const QSFixed edge = EStrGetOffsetFromIndex(text, font, index, &width, true);
    // The middle of a character divides its two sides: one unit before it the nearest index is the
    // one in front, from the middle on the one behind. The offset is also written back, moved to
    // the edge of the index found.
    QSFixed offset = edge + width / 2 - 1;
    EXPECT_EQ(EStrGetIndexFromOffset(text, font, &offset, nullptr), index);
    EXPECT_EQ(offset, edge);
    offset = edge + width / 2;
    EXPECT_EQ(EStrGetIndexFromOffset(text, font, &offset, nullptr), index + 1);
  }
  // A caret among spaces stays where they begin if the next character is a space too, or the text
  // ends: index 3 of "ab  c " gives 2. At index 4 the c follows, so both spaces count.
  const i32 withoutTrailing[] = {0, 1, 2, 2, 4, 5, 5};
  for (i32 index = 0; index < 7; ++index)
    EXPECT_EQ(EStrGetOffsetFromIndex(ucs(u"ab  c "), nullptr, index, nullptr, false),
              points(withoutTrailing[index]))
        << index;
  // A tenth before the end of a bullet 0.35 wide is past its middle, so the index goes to 3,
  // behind both units of the pair, not to 2.
  QSFixed rightHalf = EStrGetOffsetFromIndex(ucs(u"a😀b"), font, 3, nullptr, true) - points(0.1);
  EXPECT_EQ(EStrGetIndexFromOffset(ucs(u"a😀b"), font, &rightHalf, nullptr), 3) << "not inside the pair";
  // Set to 1 to show that an index past the end writes a zero width, while the offset is that of
  // the whole text.
  QSFixed width = 1;
  EXPECT_EQ(EStrGetOffsetFromIndex(text, font, 99, &width, true), EStrMeasure(text, font, true));
  EXPECT_EQ(width, 0);
  // Null has an answer of its own, so it can be told from empty text of width 0.
  EXPECT_EQ(EStrMeasure(nullptr, font, true), INT32_MIN);
}

TEST_F(Measuring, FindsTheCaretInWrappedLines) {
  const miVector<CEStr> lines = threeLines();
  const struct {
    i32 index;
    CaretDensity density;
    bool crEndsLine;
    i32 line, column, offset;
  } cases[] = {{0, kCaretAtLineStart, true, 0, 0, 0}, {4, kCaretAtLineEnd, true, 0, 4, 3},
               {4, kCaretAtLineStart, true, 1, 0, 0}, {7, kCaretAtLineEnd, false, 1, 3, 3},
               {7, kCaretAtLineEnd, true, 2, 0, 0},   {9, kCaretAtLineStart, true, 2, 2, 2},
               {10, kCaretAtLineEnd, true, 3, 0, 0}};
  for (const auto& [index, density, crEndsLine, line, column, offset] : cases) {
    std::pair<i32, i32> found;
    CEStrVectorGetLineIndexFromIndex(lines, index, &found.first, &found.second, density, crEndsLine);
    EXPECT_EQ(found, std::pair(line, column)) << index;
    EXPECT_EQ(CEStrVectorGetIndexFromLineIndex(lines, line, column, true), std::min(index, 9));
    EXPECT_EQ(CEStrVectorGetOffsetFromIndex(lines, nullptr, index, nullptr, density, crEndsLine),
              points(offset));
  }
  // A column too far right stops before the return, at 6, not behind it. The offsets below
  // likewise stop before the line feed, at 3.
  EXPECT_EQ(CEStrVectorGetIndexFromLineIndex(lines, 1, 99, false), 6);

  QSFixed farRight = points(99);
  EXPECT_EQ(CEStrVectorGetIndexFromOffset(lines, nullptr, 0, &farRight, nullptr, true, true), 3);
  EXPECT_EQ(CEStrVectorGetIndexFromOffset(lines, nullptr, 1, &farRight, nullptr, true, false), 6);
  EXPECT_EQ(CEStrVectorGetIndexFromOffset({}, nullptr, 1, &farRight, nullptr, true, true), 0);
}

TEST_F(Measuring, CountsOnlyTheLineFeedsOfARange) {
  miVector<CEStr> lines;
  EStrWrap(ucs(u"aabbccdd"), nullptr, points(2), lines, 0);
  // The lines are "aa\n", "bb\n", "cc\n" and "dd", with feeds at 2, 5 and 8. The end of the range
  // is not part of it, so 3 to 8 holds one.
  EXPECT_EQ(CEStrVectorCountLF(lines, 0, 11, true), 3);
  EXPECT_EQ(CEStrVectorCountLF(lines, 6, 11, true), 1);
  EXPECT_EQ(CEStrVectorCountLF(lines, 3, 8, true), 1);
  // With false the range is one of the text before wrapping: 3 and 6 are the second b and the
  // first d, at 4 and 9 in the lines, and the feeds at 5 and 8 lie between.
  EXPECT_EQ(CEStrVectorCountLF(lines, 3, 6, false), 2);
}
