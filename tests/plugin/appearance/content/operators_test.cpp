// What the writer of page content writes, to the byte, and what it remembers of that.
#include <cmath>
#include <numbers>

#include "plugin/foundation/geometry/colour.h"
#include "tests/support/written_page.h"

namespace {

using Operators = WrittenPage;
using std::numbers::pi;

// Whole points in 16.16 fixed point: 3_pt is 0x30000. Halves and other fractions need kHalf or
// points().
constexpr QSFixed operator""_pt(unsigned long long value) { return static_cast<QSFixed>(value << 16); }
constexpr QSFixed kHalf = kFixedOne / 2;
constexpr CLayout::Colour kNone{kNoColour};

Atom name(const char* text) { return WrittenPage::atom(text); }

struct Case {
  std::function<void(CLayout&)> calls;
  std::string content;
};

// Each case starts with a new layout, so no remembered state passes from one to the next.
void expectContents(const std::vector<Case>& cases) {
  for (const auto& [calls, content] : cases) {
    CLayout layout;
    calls(layout);
    EXPECT_EQ(WrittenPage::contentOf(layout), content);
  }
}

// Puts the sides in the order of a PDF box, as a vector that can be compared and printed whole.
std::vector<QSFixed> sidesOf(const CLayout::Rect& box) { return {box.left, box.bottom, box.right, box.top}; }

}  // namespace

// clang-format off
#define CALLS(...) [&](CLayout& l) { __VA_ARGS__; }

TEST_F(Operators, Operands) {
  // Names escape spaces, delimiters, % and high bytes as # and two hex digits; strings use three
  // octal digits, so ( becomes \050. Text that starts with FE FF is written in hex without that
  // mark and ends at a zero pair, while an explicit length lets zero bytes through. Numbers keep
  // four decimals at most. In the last case Restart drops the f, and the description goes into the
  // content as it stands.
  expectContents({
    {CALLS(l.addName(name("A B")); l.addName(name("a/b%\xE9"))), "/A#20B /a#2Fb#25#E9 "},
    {CALLS(l.addString("(x)\\\n\xE9")), "(\\050x\\051\\134\\012\\351) "},
    {CALLS(l.addString("\xFE\xFF\0A\1B\0"); l.addString("\xFE\xFF\0")), "<00410142> <> "},
    {CALLS(l.addString("\1\0\xFF", 3)), "<0100FF> "},
    {CALLS(l.addInt(-7); l.addPoint(kFixedOne / 3, -kHalf)), "-7 0.3333 -0.5 "},
    {CALLS(l.fill(); l.setDesc(ucs(u"")); l.Restart(); l.setDesc(EStrNewImpl("q\n", kESPDFDoc)); l.clip()), "q\nW\n"},
  });
}

TEST_F(Operators, StateIsWrittenWhenItChanges) {
  // Eleven entries that differ only in the last one show that the whole dash is compared.
  const _DashRec dash{{3_pt, 1_pt}}, longDash{miVector<QSFixed>(11, 1_pt)};
  _DashRec otherEnd = longDash;
  otherEnd.entries.back() = 2_pt;
  // A new layout already knows the defaults, such as width 1 and black, so setting them writes
  // nothing, nor does a grestore without its gsave. After Q the width is 1 again, which is why 2 w
  // comes a second time. The identity matrix is written all the same.  With kNoAtom the blend mode
  // stays as it was, so the full stroke opacity after Multiply writes nothing. Restart forgets the
  // state but not the names given out, hence R1.
  expectContents({
    {CALLS(l.resetGState(); l.setLineWidth(1_pt); l.setFillGray(0); l.grestore()), ""},
    {CALLS(l.setFlat(2_pt); l.setLineCap(1); l.setLineJoin(2); l.setMiterLimit(4_pt); l.setLineWidth(2_pt);
           l.setDash(dash); l.setDash(dash); l.setStrokeGray(kHalf); l.resetGState()),
     "2 i\n1 J\n2 j\n4 M\n2 w\n[3 1 ] 0 d\n0.5 G\n0 G\n0 i\n0 J\n[] 0 d\n0 j\n1 w\n10 M\n"},
    {CALLS(l.setDash(longDash); l.setDash(longDash); l.setDash(otherEnd)),
     "[1 1 1 1 1 1 1 1 1 1 1 ] 0 d\n[1 1 1 1 1 1 1 1 1 1 2 ] 0 d\n"},
    {CALLS(l.gsave(); l.setLineWidth(2_pt); l.grestore(); l.grestore(); l.setLineWidth(2_pt)), "q\n2 w\nQ\n2 w\n"},
    {CALLS(l.concatMatrix(kIdentityMatrix)), "1 0 0 1 0 0 cm\n"},
    {CALLS(l.setFillOpacity(kHalf, kNoAtom); l.setFillOpacity(kHalf, normalBlendMode());
           l.setBlendMode(Multiply_K); l.setStrokeOpacity(1_pt, kNoAtom); l.setFillOpacity(1_pt, kNoAtom)),
     "/R0 gs\n/R1 gs\n/R2 gs\n"},
    {CALLS(l.setBlendMode(Multiply_K); l.Restart(); l.setBlendMode(Multiply_K)), "/R1 gs\n"},
  });
}

TEST_F(Operators, Colours) {
  const CLayout::Colour red{kRGB, {1_pt}};
  // RGB with three equal parts is written as gray, so the same gray right after it writes nothing;
  // CMYK stays CMYK. A fill of kNone writes nothing but replaces the remembered black, and 0 g
  // must then be written. A default Colour is gray 0 and goes before the pattern name. Choosing a
  // pattern leaves the colour space known, so C isn't written again after /P SCN, and it also
  // lifts kNone, so fill paints once more.
  expectContents({
    {CALLS(l.setFillRGB(kHalf, kHalf, kHalf); l.setFillGray(kHalf); l.setStrokeRGB(1_pt, 0, 0)), "0.5 g\n1 0 0 RG\n"},
    {CALLS(l.setFillCMYK(0, 0, 0, 1_pt); l.setStrokeCMYK(1_pt, 1_pt, 1_pt, 1_pt)), "0 0 0 1 k\n1 1 1 1 K\n"},
    {CALLS(l.setFillColor(kNone); l.setFillGray(0)), "0 g\n"},
    {CALLS(l.setStrokeColorN(kNoAtom, red); l.setStrokeColorN(name("P")); l.setFillColorN(name("P"), CLayout::Colour())),
     "1 0 0 SC\n/P SCN\n0 /P scn\n"},
    // What one operator makes unknown is written again by the next.
    {CALLS(l.setFillColor(red); l.setFillColorSpace(name("C")); l.setFillColor(red); l.setFillColorSpace(name("C"))),
     "1 0 0 rg\n/C cs\n1 0 0 rg\n/C cs\n"},
    {CALLS(l.setStrokeColorN(kNoAtom, std::array{1_pt}); l.setStrokeGray(0)), "1 SC\n0 G\n"},
    {CALLS(l.setStrokeColorSpace(name("C")); l.setStrokeColorN(name("P")); l.setStrokeColorSpace(name("C"));
           l.setStrokeColorSpace(name("P"))), "/C CS\n/P SCN\n/P CS\n"},
    {CALLS(l.setFillColor(kNone); l.setFillColorN(name("P")); l.fill()), "/P scn\nf\n"},
  });
}

TEST_F(Operators, Paths) {
  // Calls the eight painting operators in a fixed order, so that the rows below can be compared
  // position by position.
  const auto paintAll = [](CLayout& l) {
    l.stroke(); l.closePathStroke(); l.fill(); l.eofill(); l.fillStroke(); l.eofillStroke();
    l.closePathFillStroke(); l.closePathEOFillStroke();
  };
  // A path has to be ended even when nothing is painted, so a missing colour turns the operator
  // into n or into the half that remains: without a fill B becomes S, without a stroke it becomes
  // f. A closing stroke without colour still writes h, whereas b becomes a bare f, since filling
  // closes open subpaths by itself. A negative width is turned round: x 9 and width -2 give x 7
  // and width 2.
  expectContents({
    {CALLS(l.moveto(1_pt, 2_pt); l.lineto(3.5, 4.0); l.linetoEx(std::array{5.0, 6.0, 7.0, 8.0}); l.closePath()),
     "1 2 m\n3.5 4 l\n5 6 l\n7 8 l\nh\n"},
    {CALLS(l.curveto(1.0, 2.0, 3.0, 4.0, 5.0, 6.0); l.curvetoV(1_pt, 2_pt, 3_pt, 4_pt); l.curvetoY(4_pt, 3_pt, 2_pt, 1_pt)),
     "1 2 3 4 5 6 c\n1 2 3 4 v\n4 3 2 1 y\n"},
    {CALLS(l.rect(0.0, 0.0, 100.0, 50.0); l.rect({100_pt, 0, 0, 50_pt}); l.rect(9_pt, 9_pt, -2_pt, 1_pt)),
     "0 0 100 50 re\n0 0 100 50 re\n7 9 2 1 re\n"},
    {CALLS(paintAll(l); l.newPath(); l.clip(); l.eoclip()), "S\ns\nf\nf*\nB\nB*\nb\nb*\nn\nW\nW*\n"},
    {CALLS(l.setFillColor(kNone); paintAll(l)), "S\ns\nn\nn\nS\nS\ns\ns\n"},
    {CALLS(l.setStrokeColor(kNone); paintAll(l)), "n\nh\nn\nf\nf*\nf\nf*\nf\nf*\n"},
    {CALLS(l.setFillColor(kNone); l.setStrokeColor(kNone); paintAll(l)), "n\nh\nn\nn\nn\nn\nn\nn\nn\n"},
  });
}

TEST_F(Operators, Shapes) {
  // Control points lie 5/9 of the radius from the ends of a curve: for the ellipse 45 * 5 / 9 =
  // 25, so 45 becomes 70. The radius of -1 gives corners of 9, half the height of 18, with
  // controls at 9 * 5 / 9 = 5. The bulge puts its controls 10 * 0.5 = 5 from the ends, at right
  // angles to the line. Arcs without extent or with angles that aren't finite write nothing.
  expectContents({
    {CALLS(l.ellipse(rectOf(0, 0, 90, 45))),
     "45 45 m\n70 45 90 35 90 22.5 c\n90 10 70 0 45 0 c\n20 0 0 10 0 22.5 c\n0 35 20 45 45 45 c\nh\n"},
    {CALLS(l.roundRect(0.0, 0.0, 100.0, 18.0, -1.0)),
     "91 18 m\n96 18 100 14 100 9 c\n100 9 l\n100 4 96 0 91 0 c\n9 0 l\n4 0 0 4 0 9 c\n0 9 l\n0 14 4 18 9 18 c\nh\n"},
    {CALLS(l.moveto(0, 0); l.bulgeto(10_pt, 0, 0.5, pi / 2)), "0 0 m\n0 5 10 5 10 0 c\n"},
    {CALLS(l.arc(0.0, 0.0, 1.0, 2.0, 2.0); l.arc(0.0, 0.0, 1.0, 0.0, HUGE_VAL); l.arc(0.0, 0.0, 1.0, HUGE_VAL, 0.0);
           l.arcto(0.0, 0.0, std::nan(""), 0.0, 1.0, false, true); l.updateBulgeto(0, 0, 1_pt, 1_pt, 1, 1)), ""},
  });
}

TEST_F(Operators, Text) {
  const CLayout::Matrix moved{1_pt, 0, 0, 1_pt, 72_pt, 0};
  const _XShowRec pieces[] = {{"a", 20_pt}, {"b", -5_pt}};
  _t_PDFont* font = openWithFonts({helvetica("/WinAnsiEncoding")}).front();
  // Showing text moves the position, so an equal matrix is written again after Tj but not before.
  // Spacing goes into TJ in thousandths of the font size, with the sign reversed: 2 points at size
  // 16 give -125, as does 1 point at size 8. TD and the double quote operator set leading and
  // spacing too, which are then known. Line breaks are dropped from Unicode text, and octal codes
  // have three digits so that a following 1 stays apart. doFudgeState records a font without
  // writing it.
  expectContents({
    {CALLS(l.beginText(); l.setTextMatrix(kIdentityMatrix); l.setTextMatrix(moved); l.setTextMatrix(moved);
           l.show("a"); l.setTextMatrix(moved); l.endText()),
     "BT\n1 0 0 1 72 0 Tm\n(a) Tj\n1 0 0 1 72 0 Tm\nET\n"},
    {CALLS(l.setTextCharacterSpacing(1_pt); l.setTextWordSpacing(2_pt); l.setTextHorizontalScaling(100_pt);
           l.setTextHorizontalScaling(50_pt); l.setTextLeading(3_pt); l.setTextRender(1); l.setTextRise(4_pt)),
     "1 Tc\n2 Tw\n50 Tz\n3 TL\n1 Tr\n4 Ts\n"},
    {CALLS(l.setTextFont(Helv_K, 8_pt); l.setTextFont(Helv_K, 8_pt); l.setTextFont(Helv_K, 16_pt); l.show("abc", 2_pt)),
     "/Helv 8 Tf\n/Helv 16 Tf\n[-125 (abc) ] TJ\n"},
    {CALLS(l.textMoveTo(1_pt, 2_pt); l.textMoveToSetLeading(0, -14_pt); l.setTextLeading(14_pt); l.nextLine()),
     "1 2 Td\n0 -14 TD\nT*\n"},
    {CALLS(l.showGlyphs(std::array<u16, 2>{0x0102, 0x0A0B}); l.showGlyphs({}); l.xShow(pieces)),
     "<01020A0B> Tj\n<> Tj\n[(a) 20 (b) -5 ] TJ\n"},
    {CALLS(l.nextLineSetWordCharSpacingShow(1_pt, 2_pt, "a"); l.setTextWordSpacing(1_pt)), "1 2 (a) \"\n"},
    {CALLS(l.showUnicode(ucs(u"€\r\n1"), font); l.nextLineShowUnicode(ucs(u"þÿ"), font)), "(\\2001) Tj\n(\\376\\377) '\n"},
    {CALLS(l.doFudgeState(Helv_K, 8_pt); l.setTextFont(Helv_K, 8_pt); l.nextLineShowUnicode(ucs(u"a"), font, 1_pt)),
     "T*\n[-125 (a) ] TJ\n"},
    {CALLS(l.showUnicodeSynthBold(ucs(u"a"), font, 10_pt)), "2 Tr\n0.44 w\n(a) Tj\n"},
  });
}

TEST_F(Operators, MarkedContent) {
  // Object 3 refers to object 4, and object 5 refers to itself.
  open({"<</Type/Catalog/Pages 2 0 R>>", "<</Type/Pages/Kids[]/Count 0>>",
        "<</Alt(a\\)b)/List[1 2.5 true null/A#20B 4 0 R]>>", "<</N 1>>", "<</Self 5 0 R>>"});
  const Atom tag = name("Span");
  // Properties go in by resource name, with a new name for each use even of the same object, or
  // inline when the last argument is true. Inline, the reference to object 4 is replaced by its
  // contents, as content streams can't hold references. A sequence without a tag writes EMC.
  expectContents({
    {CALLS(l.mcPoint(tag, {}, false); l.mcSequence(tag, {}, true); l.mcSequence(kNoAtom, object(4), false)),
     "/Span MP\n/Span BMC \nEMC\n"},
    {CALLS(l.mcSequence(tag, object(3), false); l.mcSequence(tag, object(4), false); l.mcPoint(tag, object(4), false)),
     "/Span /P0 BDC\n/Span /P1 BDC\n/Span /P2 DP\n"},
    {CALLS(l.mcPoint(tag, object(3), true)), "/Span << /Alt (a\\051b) /List [ 1 2.5 true null /A#20B << /N 1 >> ] >> DP\n"},
  });
  // Written inline, a dictionary that contains itself would never end, so it is refused.
  EXPECT_EQ(errorOf([&] { CLayout().mcPoint(tag, object(5), true); }), kErrBadParameter);
}
// clang-format on

TEST_F(Operators, ArcsHaveEightCurvesToTheTurnAndNoMoreThanOne) {
  // A curve covers at most an eighth of a turn. From 1 to 0.5 the arc runs forward through 2 * pi
  // - 0.5 = 5.78, or 7.4 eighths, which makes 8 curves. A reversed arc starts at to and ends at
  // from. An end as far off as 1e300 is held to one turn, and whole turns in the start fall away:
  // 2e9 * pi + 1 counts as 1, leaving 0.5 and a single curve.
  const struct {
    double from, to;
    bool reverse;
    long curves;
    double endsAt;
  } cases[] = {{0, pi / 2, false, 2, pi / 2}, {0, pi / 2, true, 2, 0}, {0, 2 * pi, false, 8, 0},
               {1, 0.5, false, 8, 0.5},       {0, 1e300, false, 8, 0}, {2e9 * pi + 1, 1.5, false, 1, 1.5}};
  for (const auto& [from, to, reverse, curves, endsAt] : cases) {
    CLayout layout;
    layout.arcto(200.0, 300.0, 100.0, from, to, reverse, true);
    EXPECT_EQ(std::ranges::count(contentOf(layout), 'c'), curves) << from << ' ' << to;
    // 400 units of 1/65536 are about 0.006 points.
    EXPECT_NEAR(layout.getCurrentPoint().h, points(200 + 100 * std::cos(endsAt)), 400);
    EXPECT_NEAR(layout.getCurrentPoint().v, points(300 + 100 * std::sin(endsAt)), 400);
  }
}

TEST_F(Operators, GrowTheBoxThroughTheMatrix) {
  CLayout layout;
  // The empty box has its sides at the opposite extremes, so the first point replaces all four.
  EXPECT_EQ(sidesOf(layout.getAdjustedBBox()), (std::vector{INT32_MAX, INT32_MAX, INT32_MIN, INT32_MIN}));
  layout.moveto(10_pt, 20_pt);
  layout.lineto(30_pt, 40_pt);
  // Half the default line width of 1 is added around the points: 10 - 0.5 = 9.5.
  EXPECT_EQ(sidesOf(layout.getBBox()), sidesOf(rectOf(9.5, 19.5, 30.5, 40.5)));
  layout.stroke();
  // After the stroke the adjusted box lies another half point and 10 fixed-point units further
  // out.
  EXPECT_EQ(sidesOf(layout.getAdjustedBBox()), (std::vector{9_pt - 10, 19_pt - 10, 31_pt + 10, 41_pt + 10}));
  layout.setBBox(rectOf(1, 2, 3, 4));
  // A box that was set outright comes back without any margin.
  EXPECT_EQ(sidesOf(layout.getAdjustedBBox()), sidesOf(rectOf(1, 2, 3, 4)));

  layout.Restart();
  layout.concatMatrix({1_pt, 0, 0, 1_pt, 100_pt, 0});
  // The later matrix applies first: it takes (x, y) to (x - y, x + y), and the earlier one then
  // adds 100 to x. The square covers 90 to 110 by 0 to 20, and half the line width of 2 widens
  // that by 1 on each side.
  layout.concatMatrix({1_pt, 1_pt, -1_pt, 1_pt, 0, 0});
  layout.setLineWidth(2_pt);
  layout.rect(0, 0, 10_pt, 10_pt);
  EXPECT_EQ(sidesOf(layout.getBBox()), (std::vector{89_pt, -1_pt, 111_pt, 21_pt}));
}

TEST_F(Operators, FollowTheStartOfTheTextLine) {
  CLayout layout;
  layout.beginText();
  layout.setTextMatrix({1_pt, 0, 0, 1_pt, 100_pt, 700_pt});
  layout.textMoveTo(10_pt, 20_pt);
  layout.textMoveToSetLeading(0, -14_pt);
  // The line starts at 700 + 20 = 720 and goes down by 14 three times, to 706, 692 and 678: once
  // by TD, once here and once with the next text.
  layout.nextLine();
  layout.nextLineShowUnicode(ucs(u"a"), nullptr);
  EXPECT_EQ(layout.getTextMatrix().h, 110_pt);
  EXPECT_EQ(layout.getTextMatrix().v, 678_pt);
}

TEST_F(Operators, ShowTextInTheCodesOfItsFont) {
  // Characters the font can't encode become its bullet, 225 in WinAnsi and 245 in MacRoman; a hard
  // space becomes a space and a soft hyphen disappears. A Differences array counts on from its
  // last number: -1 puts A outside the range and Ж at 0, 2.5 counts as 2, and B at 255 displaces
  // ÿ. Where the base encoding has é already, its code 216 is kept over the added 1.
  const struct {
    std::string font;
    std::u16string text;
    std::string codes;
  } cases[] = {
      {helvetica("/WinAnsiEncoding"), u"é“ﬁЖ", R"((\351\223\225\225))"},
      {helvetica("/WinAnsiEncoding"), u"a\u00A0b\u00ADc", "(a bc)"},
      {helvetica("/MacRomanEncoding"), u"é€ﬁЖ", R"((\216\333\336\245))"},
      {helvetica("/StandardEncoding"), u"é€", R"((\351\240))"},
      {helvetica("<</BaseEncoding/WinAnsiEncoding>>"), u"é€", R"((\351\200))"},
      {helvetica("<</BaseEncoding/MacRomanEncoding>>"), u"é", R"((\216))"},
      {helvetica("<</BaseEncoding/MacRomanEncoding/Differences[1/eacute]>>"), u"é", R"((\216))"},
      {helvetica(
           "<</BaseEncoding/WinAnsiEncoding/Differences[-1/A/afii10024/UNI03b1 2.5/Euro/foo 255/B/C]>>"),
       u"Жα€ƒÿ", R"((\000\001\002\203\225))"},
      {asianFont("Japan1", "UniJIS-UCS2-H"), u"\\£あ", "<00A500A33042>"},
      {asianFont("Japan1", "90ms-RKSJ-H"), u"\\あ", R"((\134\202\240))"},
      {asianFont("Korea1", "UniKS-UCS2-H"), u"\\£¥", "<FFE6FFE1FFE5>"},
      {asianFont("Korea1", "KSCms-UHC-H"), u"\\가", R"((\243\334\260\241))"},
      {asianFont("GB1", "UniGB-UTF16-H"), u"\\£", "<005CFFE1>"},
      {asianFont("GB1", "GBK-EUC-H"), u"中", R"((\326\320))"},
      {asianFont("CNS1", "ETen-B5-H"), u"中", R"((\244\244))"},
      {asianFont("Identity", "Identity-H"), u"A", "<0041>"},
  };
  // Unicode and Identity encodings come out in hex with two bytes to a character, the others as
  // strings in their own bytes. A backslash turns into a yen sign for UniJIS-UCS2-H and into a
  // full-width won sign for the Korean fonts.
  for (const auto& [font, text, codes] : cases) {
    CLayout layout;
    layout.showUnicode(ucs(text), openWithFonts({font}).front());
    EXPECT_EQ(contentOf(layout), codes + " Tj\n") << font;
  }
}
