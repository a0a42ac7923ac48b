// What the new appearance of a field may draw.
#include <cmath>

#include "tests/plugin/modanalysis/fixture.h"

namespace {

using namespace signed_form;

// Each test writes an update whose appearance streams draw something, and compares the verdicts of
// the analysis with the expected ones. verdictsOn() returns four signs: for no changes, for
// filling in, for comments and for the field lock. Filling in a field with an acceptable look
// gives -+++ and with a refused one ---+, so the second and third sign carry the result. Objects
// numbered from kNew on belong to the update, and the texts in the tables refer to them through
// resource names.
class Looks : public AnalysisTest {};

// As a tablet gives them: the pen rests now and then, and turns back. They lie between 3.5 and 16.5 upright.
std::string penStrokes(int width) {
  std::string strokes = std::to_string(width) + " w 20 10 m";
  const auto draw = [&](double x, double y) {
    strokes += ' ' + std::to_string(x) + ' ' + std::to_string(y) + " l";
  };
  for (int i = 0; i < 300; ++i) {
    const double x = 20 + i * 0.2, y = 10 + 5 * std::sin(i * 0.1);
    draw(x, y);
    // Every seventh point is repeated, which makes segments of no length, and followed by a step
    // back of 2, which makes a turn of nearly 180 degrees. A check that reckoned with the longest
    // mitre at each of them would refuse ordinary handwriting.
    if (i % 7 != 0) continue;
    draw(x, y);
    draw(x - 2, y + 0.05);
    draw(x - 2, y + 0.05);
  }
  return strokes + " S";
}

TEST_F(Looks, ANewAppearanceStaysInItsRectangle) {
  // The stream behind bad has a Q without its q. The verdict so shows whether the analysis
  // followed a reference to it.
  const std::string bad = ref(kNew + 1), glyphs = "<</Subtype/Type3/CharProcs<</a" + bad + ">>>>";
  // A mask must not be left on at the end. A q and Q around it or a later Clear take it off, but a
  // Clear between q and Q doesn't, since Q brings the mask back.
  const std::string masks = "/ExtGState<</Masked<</SMask<</G" + ref(kNew + 2) + ">>>>/Clear<</SMask/None>>>>";
  // Scans draws Scan four times, and each is 8000 by 8000, which is 64 million pixels. Three Scans
  // make 12 pictures and pass, four make 16 and don't, so repeated drawing counts, through nested
  // forms too.
  const std::string scans = "/XObject<</Scans" + ref(kNew + 4) + "/Scan" + ref(kNew + 5) + ">>";
  // A Q inside a string, a comment or the data of an inline image is no operator; the first image
  // has 3 bytes, a blank, Q and a blank. Names count with their escapes resolved, so /B#61d is
  // /Bad. A resource matters once the content uses it, which is why Unused passes, and Self too
  // where it isn't drawn.
  const struct {
    std::string content, resources;
    bool isAllowed;
  } cases[] = {
      {"/Tx BMC q (Q\\)Q) Tj % Q\n/P<</MCID 0>>BDC EMC EMC Q", "", true},
      {"q BI /W 3 /H 1 /BPC 8 /CS /G ID  Q  EI Q", "", true},
      {"q BI /W 0 /H 1 /BPC 8 /CS /G /F /AHx ID 00> EI Q", "", false},
      {"/Good Do /Stray 9 Tf", "/XObject<</Good" + ref(kNew + 2) + "/Unused" + bad + ">>", true},
      {"/Good Do", "/XObject<</Good" + ref(kNew + 2) + "/Self" + ref(kNew) + ">>", true},
      {"/Self Do", "/XObject<</Self" + ref(kNew) + ">>", false},
      {"/Outer Do", "/XObject<</Outer" + ref(kNew + 3) + "/Inner" + ref(kNew + 3) + ">>", false},
      {"q /Self gs Q", "/ExtGState<</Self<</SMask<</G" + ref(kNew) + ">>>>>>", false},
      {"q", "", false},
      {"ET BT", "", false},
      {"BMC EMC", "", false},
      {"QQ", "", false},
      {"[q] Q", "", false},
      {"q (Q", "", false},
      {"/O#43 /Off BDC EMC", "", false},
      {"/B#61d Do", "/XObject<</Bad" + bad + ">>", false},
      {"/Outer Do", "/XObject<</Outer" + ref(kNew + 3) + "/Inner" + bad + ">>", false},
      {"/OfThePage Do", "", false},
      {"/Bad scn", "/Pattern<</Bad" + bad + ">>", false},
      {"/Bad gs", "/ExtGState<</Bad<</SMask<</G" + bad + ">>>>>>", false},
      {"/Masked gs", masks, false},
      {"/Masked gs q /Clear gs Q", masks, false},
      {"q /Masked gs Q /Masked gs /Clear gs", masks, true},
      {"/Bad 9 Tf", "/Font<</Bad" + glyphs + ">>", false},
      {"/OfThePage 9 Tf", "", false},
      {"/Scans Do /Scans Do /Scans Do", scans, true},
      {"/Scans Do /Scans Do /Scans Do /Scans Do", scans, false},
  };
  for (const auto& [content, resources, isAllowed] : cases) {
    const auto fillInSo = [&](Pdf pdf) {
      // Value and look change together, as in a plain fill-in, and just the look and its resources
      // differ from case to case.
      pdf.edit(kName, "/V()", "/V(Eve)").edit(kName, ref(kNameLook), ref(kNew));
      pdf.put(kNew, streamOf("/Subtype/Form/BBox[0 0 100 20]/Resources<<" + resources + ">>", content));
      // The form at kNew + 3 has no resources of its own, so Inner is looked up in those of the
      // look that draws it. In one case that leads back to the form itself, in another to the bad
      // stream.
      pdf.put(kNew + 1, streamOf("", "Q"))
          .put(kNew + 2, streamOf("", "q Q"))
          .put(kNew + 3, streamOf("", "/Inner Do"))
          .put(kNew + 4, streamOf("/BBox[0 0 100 20]", "/Scan Do /Scan Do /Scan Do /Scan Do"))
          .put(kNew + 5, streamOf("/Subtype/Image/Width 8000/Height 8000/BitsPerComponent 1", ""));
      // The resources of the page are searched as well: this font is found there and refused for
      // its glyph, while the unknown Stray passes.
      pdf.edit(kResources, "/Font<<", "/Font<</OfThePage" + glyphs);
    };
    EXPECT_EQ(verdictsOn({}, fillInSo), isAllowed ? "-+++" : "---+") << content;
  }
}

// Some readers don't, once they reckon that all of it lies inside.
TEST_F(Looks, ANewAppearanceIsClippedToItsBox) {
  // The square reaches up to 99 in a box 20 high, so it depends on the clipping.
  const std::string box = "/BBox[0 0 100 20]", square = "0 0 99 99 re f";
  // The tip of a mitred corner lies half the line width, divided by the sine of half the angle,
  // away from the point. At 40.03 19.95 that is 8.4 times 0.5, so the tip gets to 24.1 where the
  // box ends at 20. With 40.02 in the middle the factor is 12.5, above the default limit of 10,
  // and the corner is cut off; 4 M does the same to the first. A limit of 20 is refused even at 70
  // 10, where the factor of 61 exceeds it too.
  const struct {
    // In single precision 100000050 becomes 100000048, so large numbers that cancel out again can
    // land elsewhere, and such cases are refused. So are a box without height, a matrix of five
    // numbers and a rectangle of three.
    std::string entries, content;
    // The check keeps a margin beyond half the line width. Scaled by 8, the curve with its control
    // points at 2.2 has its top at 15.2 and the edge of its stroke at 19.2, still below 20, and
    // yet it is refused. With the control points at 2 the edge is at 18, and it passes.
    bool isAllowed;
  } cases[] = {
      {box, square, true},
      {"", square, false},
      {"", "0 0 99 99 re W n", true},
      {"", "/Square Do", false},
      {box, "/Square Do", false},
      {"/BBox[0 0 100 0]", square, false},
      {"/BBox[0 0 100 /Top]", square, false},
      {box + "/Matrix[1 0 0 1 0]", square, false},
      {box + "/Matrix[1 0 0 1 -300000000 0]", square, false},
      {box, "1 0 0 1 -100000000 0 cm 100000050 5 9 9 re f", false},
      {"/BBox[0 0 0.1 0.02]", "1 0 0 1 -900000 0 cm 900000.05 0 0.01 0.01 re f", false},
      {"/BBox[0 0 0.1 0.02]", "/Far Do", false},
      {box, "9 9 m 70 10 l 9 11 l S", true},
      {box, "20 M 9 9 m 70 10 l 9 11 l S", false},
      {box, "/Mitres gs 9 9 m 70 10 l 9 11 l S", false},
      {box, "40 10 m 40.03 10.25 l 40.06 10 l S", true},
      {box, "40 19.7 m 40.03 19.95 l 40.06 19.7 l S", false},
      {box, "40 19.7 m 40.03 19.95 l 40.06 19.7 l f", true},
      {box, "1 j 40 19.7 m 40.03 19.95 l 40.06 19.7 l S", true},
      {box, "4 M 40 19.7 m 40.03 19.95 l 40.06 19.7 l S", true},
      {box, "40 19.7 m 40.02 19.95 l 40.04 19.7 l S", true},
      {box, "3 w 40 9 m 42 17 l 42 17 l 44 9 l S", true},
      {box, "3 w 40 10 m 42 18 l 42 18 l 44 10 l S", false},
      {box, "3 w 40 10 m 42 18 l 42 18.0000001 l 44 10 l S", false},
      {box, "3 w 40 10 m 42 18 l 42 18 l 44 10 l 60 10 m 62 19 l 64 10 l S", true},
      {box, "3 w 40 10 m 42 18 l 42 18 l 44 10 l 60 10 m 90 10 l 60 10.3 l S", false},
      {box, "3 w 40 9 m 42 17 l 42 17 l 44 9 l 1 0 0 1 0 1 cm S", false},
      {box, penStrokes(1), true},
      {box, penStrokes(3), true},
      {box, "0.5 0 0 0.5 50 0 cm " + penStrokes(3), true},
      {box, "1 0 0 1 0 -9 cm " + penStrokes(3), false},
      {box, "9 9 m 20 9 70 10 y 9 11 l S", true},
      {box, "9 9 m 20 9 70 10 y 55 16 l S", true},
      {box, "1.5 w 9 5 m 20 5 98 10 y 60 16 l S", false},
      {box, "3 w 50 1 m 48 9 l 52 9 l s", false},
      {box, "50 3 m 48 9 l 52 9 l s", true},
      {box, "50 1 m 50 19 l s", true},
      {box, "3 w 15 8 m 15 20 65 20 65 8 c S", true},
      {box, "8 w 15 8 m 15 20 65 20 65 8 c S", false},
      {box, "8 w 15 8 m 15 16 65 16 65 8 c S", true},
      {box, "8 w 15 8 m 30 16 15 16 30 8 c S", false},
      {box, "/Ring Do", true},
      {box, "1 0 0 1 80 0 cm /Ring Do", true},
      {box, "1 0 0 1 82 0 cm /Ring Do", false},
      {box, "0 1 -1 0 20 0 cm /Ring Do", true},
      {box, "0.8 0.6 -0.6 0.8 40 0 cm /Ring Do", false},
      {box, "0.4 0.3 -0.3 0.4 40 0 cm /Ring Do", true},
      {box, "2 0 0 1 0 0 cm /Ring Do", true},
      {box, "1 0 0 2 0 0 cm /Ring Do", false},
      {box, "/Ring Do 1 0 0 1 0 9 cm /Ring Do", false},
      {box, "/Corner Do", true},
      {box, "1 0 0 1 0 3 cm /Corner Do", true},
      {box, "1 0 0 1 0 10 cm /Corner Do", false},
      {box, "0 1 -1 0 17 0 cm /Corner Do", true},
      {box, "0 1 -1 0 10 0 cm /Corner Do", false},
      {box, "8 w /Corner Do", false},
      {box, "/TurnedCorner Do", true},
      {box, "1 0 0 1 88 0 cm /TurnedCorner Do", false},
      {box, "/Thick gs 15 8 m 15 20 65 20 65 8 c S", false},
      {box, "BT 3 Tr /Own 9 Tf (1) Tj ET", true},
      {box, "BT 1 Tr /Own 9 Tf (1) Tj ET", false},
      {box, "BT /Own 90000 Tf (1) Tj ET", false},
      {box, "BT /Leaning 16 Tf (1) Tj ET", true},
      {box, "BT /Leaning 90 Tf (1) Tj ET", false},
      {box, "BT /Own 9 Tf (1\\n) Tj q /Latin 9 Tf <C0> Tj Q ET", true},
      {box, "BT /Own 9 Tf q /Latin 9 Tf Q [-9 <C0>] TJ ET", false},
      {box, "BT /OfForms 9 Tf (100\\240) Tj ET", true},
      {box, "BT /OfForms 9 Tf (100 ) Tj ET", false},
      {box, "BT /Mapped 9 Tf <0001> Tj ET", true},
      {box, "BT /Mapped 9 Tf <0002> Tj ET", false},
      {box, "BT /Embedded 9 Tf <0002> Tj ET", true},
      {box, "BT /Damaged 9 Tf <0002> Tj ET", false},
      {box, "BT /Drawn 9 Tf (1) Tj ET", true},
      {box, "BT /DrawnLarger 9 Tf (1) Tj ET", false},
      {box, "BT /DrawnLower 9 Tf (1) Tj ET", false},
      {box, "BT /DrawnByForm 9 Tf (1) Tj ET", false},
      {box, "BT /DrawnTwice 9 Tf (1) Tj ET", false},
      {box, "BT /DrawnHuge 9 Tf (1) Tj ET", false},
      {box, "300 0 0 300 0 0 cm BT /Own 9 Tf (1) Tj ET", false},
      {box, "BT 300 0 0 300 0 0 Tm /Own 9 Tf (1) Tj ET", false},
      {box, "BT 30000 Tz /Own 9 Tf (1) Tj ET", false},
      {box, "8 0 0 8 0 0 cm 2 1 m 2 2 8 2 8 1 c S", true},
      {box, "8 0 0 8 0 0 cm 2 1 m 2 2.2 8 2.2 8 1 c S", false},
      {box, "1 j /Thin gs 40 19.7 m 40.03 19.95 l 40.06 19.7 l S", false},
      {box, "/WithFont gs BT (1) Tj ET", false},
      {box, "0 99 99 re f", false},
      {"", "/Image Do", false},
  };
  for (const auto& [entries, content, isAllowed] : cases) {
    const auto fillInSo = [&](Pdf pdf) {
      // Left open at the end, so that each font can add its own entries before the closing
      // brackets.
      const std::string standard = "<</Type/Font/Subtype/Type1/BaseFont/Helvetica";
      pdf.edit(kName, "/V()", "/V(Eve)").edit(kName, ref(kNameLook), ref(kNew));
      pdf.put(kNew, flatedStreamOf(entries + "/Resources" + ref(kNew + 1), content));
      const std::string embedded = "/ToUnicode" + ref(kNew + 6) +
                                   "/DescendantFonts[<</FontDescriptor<</FontFile2" + ref(kNew + 6) +
                                   ">>>>]>>";
      // Own and Latin differ only in the encoding: the code C0 passes while Latin is set, and is
      // refused once Q has brought Own back. Thin sets the width of 1 that holds by default
      // anyway, and still a stroke that passes without it is refused. WithFont brings in a font
      // and its size without any Tf.
      pdf.put(kNew + 1, "<</XObject<</Square" + ref(kNew + 2) + "/Far" + ref(kNew + 9) + "/Image" +
                            ref(kNew + 14) + "/Ring" + ref(kNew + 15) + "/Corner" + ref(kNew + 16) +
                            "/TurnedCorner" + ref(kNew + 17) +
                            ">>/ExtGState<</Mitres<</ML 20>>/Thick<</LW 8>>/Thin<</LW 1>>/WithFont<</Font[" +
                            ref(kNew + 13) + " 900]>>>>/Font<</Own" + standard + ">>/Latin" + standard +
                            "/Encoding/WinAnsiEncoding>>/OfForms" + standard +
                            "/Encoding<</Differences[32/space 160/Euro]>>/ToUnicode" + ref(kNew + 18) +
                            ">>/Mapped" + ref(kNew + 3) + "/Drawn" + ref(kNew + 4) + "/DrawnLarger" +
                            ref(kNew + 5) + "/DrawnLower<</CharProcs<</one" + ref(kNew + 10) +
                            ">>>>/DrawnHuge<</FontMatrix[9999 0 0 9999 0 0]/CharProcs<</one" + ref(kNew + 7) +
                            ">>>>/DrawnByForm<</CharProcs<</one" + ref(kNew + 11) +
                            ">>>>/DrawnTwice<</CharProcs<</one" + ref(kNew + 12) + ">>>>/Leaning" + standard +
                            "/FontDescriptor<</ItalicAngle -30>>>>/Embedded<</Encoding/Identity-H" +
                            embedded + "/Damaged<</Encoding/UniJIS-UCS2-H" + embedded + ">>>>");
      // It has no box of its own and is refused even inside a look that has one, where the same
      // square drawn directly passes.
      pdf.put(kNew + 2, flatedStreamOf("", square));
      pdf.put(kNew + 3, "<</Encoding/Identity-H/DescendantFonts[<</CIDToGIDMap" + ref(kNew + 6) + ">>]>>");
      pdf.put(kNew + 4, "<</CharProcs<</one" + ref(kNew + 7) + ">>>>");
      pdf.put(kNew + 5, "<</CharProcs<</one" + ref(kNew + 8) + ">>>>");
      // As a map from CIDs to glyphs this has two bytes for each, so the four cover the CIDs 0 and
      // 1. Mapped can therefore show 0001 but not 0002, which passes with Embedded, where there is
      // no such map.
      pdf.put(kNew + 6, flatedStreamOf("", "0123"));
      // The operator d1 declares a glyph box from 0 to 9, and 90 scaled by 0.1 just fills it.
      pdf.put(kNew + 7, flatedStreamOf("", "9 0 0 0 9 9 d1 0.1 0 0 0.1 0 0 cm 0 0 90 90 re f"));
      // The same without the scaling, ten times as large as declared.
      pdf.put(kNew + 8, flatedStreamOf("", "9 0 0 0 9 9 d1 0 0 90 90 re f"));
      // Lies between -90 and -81, below and to the left of the declared box.
      pdf.put(kNew + 10, flatedStreamOf("", "9 0 0 0 9 9 d1 -90 -90 9 9 re f"));
      pdf.put(kNew + 11, flatedStreamOf("", "9 0 0 0 9 9 d1 /Square Do"));
      // The square fits the box of the first d1 but not that of the second, so it would matter
      // which of them a reader goes by.
      pdf.put(kNew + 12, flatedStreamOf("", "9 0 0 0 90 90 d1 0 0 90 90 re f 9 0 0 0 9 9 d1"));
      // An object of its own, since the Font entry of a graphics state takes a reference.
      pdf.put(kNew + 13, standard + ">>");
      pdf.put(
          kNew + 14,
          flatedStreamOf("/Subtype/Image/Width 1/Height 1/BitsPerComponent 8/ColorSpace/DeviceGray", "x"));
      // The doubled point puts a segment of no length into the corner, and such a segment has no
      // direction from which to work out the join.
      const std::string corner = "8 4 m 10 12 l 10 12 l 12 4 l S";
      // The curve's top is at 13.75, or 16.75 with half the line width, and the form's own box is
      // 20 wide. Moved by 80 that box ends at 100, just where the look's does, and moved by 82 it
      // ends beyond. Drawn twice as high, or raised by 9 to 25.75, the ring no longer fits into a
      // height of 20.
      pdf.put(kNew + 15, flatedStreamOf("/BBox[0 0 20 20]", "6 w 3 4 m 3 17 17 17 17 4 c S"));
      pdf.put(kNew + 16, flatedStreamOf("/BBox[0 0 20 20]", corner));
      // The matrix takes x and y to y and 20 - x, so the corner at 10 12 comes to 12 10 and points
      // to the right. Moved by 88 it sits at 100, on the edge of the look's box.
      pdf.put(kNew + 17, flatedStreamOf("/BBox[0 0 20 20]/Matrix[0 -1 1 0 0 20]", "2 w " + corner));
      // The hexadecimal code 20 is 32 in decimal, which the encoding of OfForms draws as a space,
      // but here it reads as the digit 1. So 100 followed by it would look like one number and
      // read as another, and is refused. The octal 240 is 160, the Euro, has no entry here and
      // passes.
      pdf.put(kNew + 18, flatedStreamOf("", "1 beginbfchar <20> <0031> endbfchar"));
      // The matrix takes the 900000 off again, which puts the tiny square at 0.05 by exact
      // reckoning. In single precision the steps between numbers of this size are 0.0625.
      pdf.put(kNew + 9,
              flatedStreamOf("/BBox[0 0 1000000 1]/Matrix[1 0 0 1 -900000 0]", "900000.05 0 0.01 0.01 re f"));
    };
    EXPECT_EQ(verdictsOn({}, fillInSo), isAllowed ? "-+++" : "---+") << entries << content;
  }
}

// At others some stop, and leave out the fields that follow.
TEST_F(Looks, ANewAppearanceDrawsOnlyWhatReadersGetThrough) {
  // In JPEG 2000.
  const std::string pixel =
      "FF4FFF51002900000000000100000001000000000000000000000001000000010000000000000000000107"
      "0101FF52000C00000001000004040001FF5C00044040FF90000A0000000000120001FF93C1F20107FFD9>";
  // Nothing is wrong with this function, so the cases that use it turn on the rest of the shading.
  const std::string fade = "/Function<</FunctionType 2/Domain[0 1]/N 1>>";
  const std::string tile = "/PatternType 1/TilingType 1/BBox[0 0 9 9]";
  // The entries of a picture aren't all that counts: some pairs of cases have the same entries and
  // differ in their data alone, and one of the two is refused. For a tile a negative step passes,
  // but not 0, nor 0.0001, of which a look 100 wide would take a million.
  const struct {
    const char *category, *content;
    // With a slash in front these are the entries of a stream, and what follows a percent sign is
    // its data. Otherwise the text is a whole object, an array or a dictionary, so that a shading
    // which needs a stream can also be tried without one.
    std::string drawn;
    bool isAllowed;
  } cases[] = {
      {"XObject", "/It Do", "/Width 9/BitsPerComponent 16/ColorSpace[/ICCBased 1]", true},
      {"XObject", "/It Do", "/Width 9/ImageMask true/Filter/CCITTFaxDecode/DecodeParms<</K -1/Columns 9>>",
       true},
      {"XObject", "/It Do", "/Width 1/Filter[/ASCIIHexDecode/JPXDecode]%" + pixel, true},
      {"XObject", "/It Do", "/Width 1/Filter[/ASCIIHexDecode/JPXDecode]%" + pixel.substr(0, 99) + ">", false},
      {"XObject", "/It Do", "/Width 65536", true},
      {"XObject", "/It Do", "/Width 9/Filter[/ASCIIHexDecode/DCTDecode]%FFD8FFC00008082EE02328>", true},
      {"XObject", "/It Do", "/Width 9/Filter[/ASCIIHexDecode/DCTDecode]%FFD8FFC0000808FFFFFFFF>", false},
      {"XObject", "/It Do",
       "/Width 9/Filter[/ASCIIHexDecode/JBIG2Decode]%0000000030000100000013000000090000FFFF>", true},
      {"XObject", "/It Do",
       "/Width 9/Filter[/ASCIIHexDecode/JBIG2Decode]%0000000030000100000013000FFFFF0000FFFF>", false},
      {"XObject", "/It Do", "/Width 0", false},
      {"XObject", "/It Do", "/Width 99999", false},
      {"XObject", "/It Do", "/Width 9.5", false},
      {"XObject", "/It Do", "/Width 9/BitsPerComponent 3", false},
      {"XObject", "/It Do", "/Width 9/Filter/LZWDecode/DecodeParms<</Predictor 2/Colors 99>>", false},
      {"XObject", "/It Do", "/Width 9/SMask" + ref(kNew + 1), false},
      {"XObject", "/It Do", "/Width 9/ColorSpace[/Pattern/DeviceRGB]", false},
      {"Pattern", "/It scn", tile + "/PaintType 1/XStep 9/YStep -9", true},
      {"Pattern", "/It scn", tile + "/PaintType 1/XStep 0/YStep 9", false},
      {"Pattern", "/It scn", tile + "/PaintType 1/XStep 0.0001/YStep 0.1", false},
      {"Pattern", "/It scn", tile + "/PaintType 3/XStep 9/YStep 9", false},
      {"ColorSpace", "/It cs", "[/Indexed[/Separation/Gold/DeviceRGB<<>>]0<00>]", true},
      {"ColorSpace", "/It cs", "[/Separation/Gold[/Separation/Gold/DeviceRGB<<>>]<<>>]", false},
      {"Shading", "/It sh", "<</ShadingType 3/Coords[0 0 9 0 0 0]" + fade + ">>", true},
      {"Shading", "/It sh", "<</ShadingType 3/Coords[0 0 9 0 0 -1]" + fade + ">>", false},
      {"Shading", "/It sh", "<</ShadingType 4" + fade + ">>", false},
      {"Shading", "/It sh", "/ShadingType 5/VerticesPerRow 2/BitsPerCoordinate 24/BitsPerComponent 8", true},
      {"Shading", "/It sh", "/ShadingType 4/BitsPerCoordinate 24/BitsPerComponent 8/BitsPerFlag 0", false},
      {"Shading", "/It sh", "<</ShadingType 2/Function<</FunctionType 3/Functions[]>>>>", false},
      {"Shading", "/It sh", "<</ShadingType 2/Function<</FunctionType 4>>>>", false},
      {"Shading", "/It sh", "<</ShadingType 2/Function" + ref(kNew + 2) + ">>", false},
      {"Shading", "/It sh", "<</ShadingType 2/Function" + ref(kNew + 3) + ">>", false},
  };
  for (const auto& [category, content, drawn, isAllowed] : cases) {
    const auto fillInSo = [&](Pdf pdf) {
      const size_t data = drawn.find('%');
      pdf.edit(kName, "/V()", "/V(Eve)").edit(kName, ref(kNameLook), ref(kNew));
      pdf.put(kNew, streamOf("/BBox[0 0 100 20]/Resources<</" + std::string(category) + "<</It" +
                                 ref(kNew + 1) + ">>>>",
                             content));
      // Without a percent sign substr() takes the whole text as entries, and the data is empty.
      // The entries of an image are put before those of patterns and shadings too.
      pdf.put(kNew + 1, drawn[0] != '/' ? drawn
                                        : streamOf("/Subtype/Image/Height 1" + drawn.substr(0, data),
                                                   data == drawn.npos ? "" : drawn.substr(data + 1)));
      // By its size a table of nearly 100 million samples, with no data at all.
      pdf.put(kNew + 2, streamOf("/FunctionType 0/Domain[0 1 0 1]/Size[9999 9999]", ""));
      // Consists of itself twice, so following it has no end and doubles the work at each level.
      pdf.put(kNew + 3, "<</FunctionType 3/Functions[" + ref(kNew + 3) + ref(kNew + 3) + "]>>");
    };
    EXPECT_EQ(verdictsOn({}, fillInSo), isAllowed ? "-+++" : "---+") << drawn;
  }
}

// To judge the drawing or the picture again each time would take more than a run has for such a small file.
TEST_F(Looks, WhatManyCommentsShareIsJudgedOnce) {
  // Half of the 300 stamps use the drawing directly, the others the picture through a form of
  // their own. Judged anew each time, either would come to 150 times 1.5 million bytes, or 225
  // million, though the repeated bytes deflate to very little in the file.
  constexpr int kEach = 150, kDrawing = kNew, kPicture = kNew + 1;
  constexpr size_t kSize = 1'500'000;
  const auto stampAll = [&](Pdf pdf) {
    std::string stamps;
    // Counted up before each use, so the first number taken is the one after the picture's.
    int next = kPicture;
    // The parameter has to be a copy. stamp(next) passes the number of the form just written,
    // while the body raises next for the stamp itself; by reference a stamp could end up as its
    // own look.
    const auto stamp = [&](int look) {
      pdf.put(++next, "<</Type/Annot/Subtype/Stamp/Rect[0 0 9 9]/F 4/AP<</N" + ref(look) + ">>>>");
      stamps += ref(next);
    };
    pdf.put(kDrawing, flatedStreamOf("/BBox[0 0 9 9]", std::string(kSize, ' ')));
    pdf.put(kPicture, flatedStreamOf("/Subtype/Image/Width 9/Height 9/BitsPerComponent 8",
                                     "\xFF\xD8" + std::string(kSize, '\0')));
    // The filters apply in this order, so the data has to be inflated before anything can be told
    // about the JPEG in it.
    pdf.edit(kPicture, "/FlateDecode", "[/FlateDecode/DCTDecode]");
    for (int i = 0; i < kEach; ++i) {
      stamp(kDrawing);
      pdf.put(++next, streamOf("/BBox[0 0 9 9]/Resources<</XObject<</It" + ref(kPicture) + ">>>>", "/It Do"));
      stamp(next);
    }
    pdf.edit(kPage, "]>>", stamps + "]>>");
  };
  // New comments are refused at the first two levels and allowed at the third, and the lock isn't
  // concerned, as no field changes.
  EXPECT_EQ(verdictsOn({}, stampAll), "--++");
}

}  // namespace
