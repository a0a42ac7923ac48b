// Updates that need something in the signed revision which the plain form lacks. Honest programs may have put
// it there, or the forger.
#include <ranges>

#include "tests/plugin/modanalysis/fixture.h"

namespace {

using namespace signed_form;
using namespace std::string_literals;

struct Case {
  const char* what;
  void (*prepare)(Pdf);
  void (*update)(Pdf);
  const char* verdicts;
};

class Prepared : public AnalysisTest {
 protected:
  void check(std::initializer_list<Case> cases) {
    for (const Case& one : cases) EXPECT_EQ(verdictsOn(one.prepare, one.update), one.verdicts) << one.what;
  }
};

void nothing(Pdf) {}
void fillIn(Pdf pdf) { laterUpdate("filled in").write(pdf); }

void withDefaultResources(Pdf pdf) {
  pdf.add(kForm, "/DR" + ref(kNew)).put(kNew, "<</Font<</Helv<</BaseFont/Helvetica>>>>/XObject<</Icon 1>>>>");
}

// That is named elsewhere too, as something that says what the next object says.
void withField(Pdf pdf, const std::string& entries) {
  pdf.edit(kForm, "/Fields[", "/Fields[" + ref(kNew)).put(kNew, "<</T(part)" + entries + ">>");
}

// Of the fields with an appearance only an empty one is left.
void withLooksMadeAnew(Pdf pdf) {
  pdf.add(kForm, "/NeedAppearances true").edit(kTotal, "/V(100)/AP<</N" + ref(kTotalLook) + ">>", "");
  pdf.edit(kSigned, "/AP<</N" + ref(kSignedLook) + ">>", "")
      .edit(kBare, "/FT/Ch/T(bare)/V(a)", "/FT/Tx/T(bare)");
}

void withNameLook(Pdf pdf, const std::string& content) {
  pdf.put(kNameLook, streamOf("/BBox[0 0 100 20]/Resources" + ref(kResources), content));
}

void withOtherFonts(Pdf pdf) {
  pdf.add(kForm, "/DR<</Font" + ref(kNew) + ">>").put(kNew, "<</Other" + ref(kFont) + ">>");
}

void withBareButton(Pdf pdf, const std::string& characteristics) {
  pdf.edit(kName, "/FT/Tx", "/FT/Btn/Ff 65536/MK<<" + characteristics + ">>");
  pdf.edit(kName, "/AP<</N" + ref(kNameLook) + ">>", "");
}

void withBareComment(Pdf pdf) { pdf.edit(kComment, "/AP<</N" + ref(kCommentLook) + ">>", ""); }

void withOrphan(Pdf pdf) { pdf.edit(kAddressWidget, "/Parent" + ref(kAddress), ""); }

// Of the graphics state, where anything may be freed.
void withTwin(Pdf pdf, const std::string& entries) {
  pdf.put(kNew, pdf.textOf(kState)).add(kNew, entries).put(kNew + 1, "0");
  pdf.add(kCatalog, "/DSS<</Certs[" + ref(kNew) + "]>>");
}

// Without a name, so that the locked field keeps its own.
void withHolder(Pdf pdf) {
  pdf.edit(kForm, ref(kTotal), ref(kNew)).add(kTotal, "/Parent" + ref(kNew));
  pdf.put(kNew, "<</Rect[0 0 99 99]/Kids[" + ref(kTotal) + "]>>");
}

void withCheckBox(Pdf pdf, const std::string& whenOff, const std::string& whenOn) {
  pdf.edit(kName, "/FT/Tx", "/FT/Btn/AS/Off").edit(kName, "/V()", "/V/Off");
  pdf.edit(kName, ref(kNameLook), "<</Off" + ref(kNew) + "/On" + ref(kNew + 1) + ">>");
  pdf.put(kNew, streamOf("", whenOff)).put(kNew + 1, streamOf("", whenOn));
}
void checkTheBox(Pdf pdf) { pdf.edit(kName, "/V/Off", "/V/On").edit(kName, "/AS/Off", "/AS/On"); }

enum { kDescriptor = kNew, kOfThePage, kType3, kGlyph, kCodes, kSpareFont, kLook, kNewFont, kNewPart };
void withFonts(Pdf pdf) {
  pdf.put(kDescriptor, "<</FontName/Own>>").put(kOfThePage, "<</FontDescriptor" + ref(kDescriptor) + ">>");
  pdf.put(kGlyph, streamOf("", "0 0 9 9 re f")).put(kType3, "<</CharProcs<</a" + ref(kGlyph) + ">>>>");
  pdf.put(kCodes, "<</Differences[49/nine]>>").put(kSpareFont, "<</BaseFont/Courier>>");
  pdf.edit(kResources, "/Font<<", "/Font<</OfThePage" + ref(kOfThePage) + "/Type3" + ref(kType3));
}
void withDirectFont(Pdf pdf) { pdf.edit(kResources, "/Font<<", "/Font<</Direct<</BaseFont/Courier>>"); }

void withDirectFont(Pdf pdf, const std::string& entries) {
  pdf.edit(kResources, "/Font<<", "/Font<</Direct<</Subtype/Type1/BaseFont/Helvetica" + entries + ">>");
}
// As pyHanko writes it.
std::string courier(const std::string& encoding, const std::string& inDescriptor = "") {
  return "<</Type/Font/BaseFont/Courier/Subtype/Type1/Encoding/" + encoding +
         "/FirstChar 49/LastChar 49/Widths[600]/FontDescriptor<</FontName/Courier/Flags 33" + inDescriptor +
         ">>>>";
}

void putLook(Pdf pdf, const std::string& font) {
  pdf.put(kLook,
          streamOf("/BBox[0 0 100 20]/Resources<</Font<</Its" + font + ">>>>", "BT /Its 9 Tf (1) Tj ET"));
}
void fillInWithFont(Pdf pdf, const std::string& font) {
  pdf.edit(kName, "/V()", "/V(1)").edit(kName, ref(kNameLook), ref(kLook));
  putLook(pdf, font);
}
void fillInWithNewFont(Pdf pdf, const std::string& entries) {
  pdf.put(kNewFont, "<<" + entries + ">>").put(kNewPart, streamOf("", "9 0 0 0 9 9 d1 0 0 9 9 re f"));
  fillInWithFont(pdf, ref(kNewFont));
}
void commentWithFont(Pdf pdf, const std::string& font) {
  pdf.edit(kPage, "]>>", "<</Subtype/Stamp/Rect[0 0 9 9]/AP<</N" + ref(kLook) + ">>>>]>>");
  putLook(pdf, font);
}

void withContent(Pdf pdf, const std::string& entries, const std::string& content) {
  pdf.edit(kSecondPage, ref(kResources), "<<>>").put(kSecondContent, streamOf(entries, content));
}

enum { kStructure = kNew, kDocument, kParagraph, kNextParagraph, kNewElement };
void withStructure(Pdf pdf) {
  pdf.add(kCatalog, "/StructTreeRoot" + ref(kStructure));
  pdf.add(kOutlines, "/First<</Title(All)/SE" + ref(kDocument) + ">>");
  pdf.put(kStructure, "<</K" + ref(kDocument) + "/ParentTree<</Nums[0[" + ref(kParagraph) +
                          ref(kNextParagraph) + "]]>>>>");
  pdf.put(kDocument,
          "<</S/Document/P" + ref(kStructure) + "/K[" + ref(kParagraph) + ref(kNextParagraph) + "]>>");
  pdf.put(kParagraph, "<</S/P/K 0/P" + ref(kDocument) + "/ActualText(Pay 100)>>")
      .put(kNextParagraph, "<</S/P/K 1>>");
}
void addElement(Pdf pdf, const std::string& entries) {
  pdf.edit(kStructure, "]]", "]1" + ref(kNewElement) + "]").edit(kDocument, "]", ref(kNewElement) + "]");
  pdf.put(kNewElement, "<</S/Form/P" + ref(kDocument) + entries + ">>");
}

void withBookmarks(Pdf pdf) {
  pdf.put(kOutlines, "<</Count 2/First" + ref(kNew) + "/Last" + ref(kNew) + ">>");
  pdf.put(kNew, "<</Title(One)/Parent" + ref(kOutlines) + "/Count 1/First" + ref(kNew + 1) + ">>")
      .put(kNew + 1, "<</Title(Two)/Parent" + ref(kNew) + ">>");
}

// Where nothing refers to a missing object, poppler has no reason to repair the file.
void withoutDoubt(Pdf pdf) { pdf.edit(kResources, "/Dangling" + ref(kNeverWritten), ""); }
void withPackedPages(Pdf pdf) {
  withoutDoubt(pdf);
  pdf.add(kPages, "/Rotate 180").pack(kNew, {kPages});
}
void withDraft(Pdf pdf) {
  const std::string page = pdf.textOf(kPage);
  pdf.add(kPage, "/Rotate 180").pack(kNew, {kPage}).endRevision().put(kPage, page);
}

// The page's content stands in a list then, in an object stream that only a stream beside the table lists.
void listContentBesideTable(Pdf pdf) {
  const std::string list = std::to_string(kNew) + " 0 ", place = std::to_string(pdf.bytes().size());
  pdf.hide(std::to_string(kNew + 2) + " 0 obj\n" +
           streamOf("/Type/XRef/Size 99/W[1 1 1]/Index[" + std::to_string(kNew) + " 1]", {2, kNew + 1, 0}) +
           "\nendobj\n");
  pdf.put(kNew + 1, streamOf("/Type/ObjStm/N 1/First " + std::to_string(list.size()),
                             list + "[" + ref(kContent) + "]"));
  pdf.edit(kPage, ref(kContent), ref(kNew)).inTrailer("/Size 99/XRefStm " + place);
}

void withWidgetOnNoPage(Pdf pdf) {
  pdf.edit(kAddress, "/Kids[", "/Kids[" + ref(kNew))
      .put(kNew, "<</Subtype/Widget/Parent" + ref(kAddress) + ">>");
}

// clang-format off
TEST_F(Prepared, OnlySomeKeysMayDiffer) {
  check({
    {"an unknown key that leads to what is filled in", [](Pdf pdf) { pdf.add(kPage, "/Own[" + ref(kNameLook) + "]"); }, fillIn, "-+++"},
    {"a known one", [](Pdf pdf) { pdf.add(kPage, "/Thumb" + ref(kNameLook)); }, fillIn, "---+"},
    {"a known one that leads to the field", [](Pdf pdf) { pdf.add(kPage, "/PieceInfo<</Own" + ref(kName) + ">>"); }, fillIn, "-+++"},
    {"one of a field that is a bookmark too", [](Pdf pdf) {
       pdf.add(kOutlines, "/First" + ref(kTotal)).add(kTotal, "/Next" + ref(kNew)).put(kNew, "<</Title(All)>>");
     }, [](Pdf pdf) { pdf.edit(kNew, "All", "Void"); }, "---+"},
    {"an unknown key with the same content elsewhere", [](Pdf pdf) { pdf.add(kTotal, "/Own<</A 1>>"); },
     [](Pdf pdf) { pdf.edit(kTotal, "<</A 1>>", ref(kNew)).put(kNew, "<</A 1>>"); }, "++++"},
    {"with other content", [](Pdf pdf) { pdf.add(kTotal, "/Own[1]"); }, [](Pdf pdf) { pdf.edit(kTotal, "[1]", "[2]"); }, "----"},
    {"gone", [](Pdf pdf) { pdf.add(kTotal, "/Own[1]"); }, [](Pdf pdf) { pdf.edit(kTotal, "/Own[1]", ""); }, "----"},
    {"a node's comments changed in their own object", [](Pdf pdf) { pdf.add(kPages, "/Annots" + ref(kNew)).put(kNew, "[]"); },
     [](Pdf pdf) { pdf.put(kNew, "[" + ref(kComment) + "]").add(kCatalog, "/DSS<</Certs" + ref(kNew) + ">>"); }, "---+"},
    {"a page box rounded", [](Pdf pdf) { pdf.add(kPage, "/TrimBox[0 0 595.2756 9]"); }, [](Pdf pdf) { pdf.edit(kPage, "595.2756", "595.28"); }, "++++"},
    {"a unit with more digits", [](Pdf pdf) { pdf.add(kPage, "/UserUnit 1.1"); }, [](Pdf pdf) { pdf.edit(kPage, "1.1", "1.10000002"); }, "++++"},
    {"a tiny field moved by its height", [](Pdf pdf) { pdf.add(kPage, "/UserUnit 100").edit(kTotal, "/Rect[", "/Rect[0 0 2 0.5]/Own["); },
     [](Pdf pdf) { pdf.edit(kTotal, "[0 0 2 0.5]", "[0 0.5 2 1]"); }, "---+"},
    {"a field rounded", [](Pdf pdf) { pdf.edit(kTotal, "110", "110.128"); }, [](Pdf pdf) { pdf.edit(kTotal, "110.128", "110.13"); }, "++++"},
    {"the same on a tiny page", [](Pdf pdf) { pdf.add(kPage, "/MediaBox[110 70 111 71]").edit(kTotal, "110", "110.128"); },
     [](Pdf pdf) { pdf.edit(kTotal, "110.128", "110.13"); }, "---+"},
    {"a thin one that vanishes", [](Pdf pdf) { pdf.edit(kTotal, "/Rect[10 70 110 90]", "/Rect[10 70 110 70.004]"); },
     [](Pdf pdf) { pdf.edit(kTotal, "70.004", "70"); }, "---+"},
    {"one beyond what a float can tell", [](Pdf pdf) { pdf.edit(kTotal, "110", "16777300.0"); }, [](Pdf pdf) { pdf.edit(kTotal, "300.0", "301.0"); }, "---+"},
    {"the corners of a field put in order, as MuPDF does", [](Pdf pdf) { pdf.edit(kTotal, "[10 70 110 90]", "[110 90 10 70]"); },
     [](Pdf pdf) { pdf.edit(kTotal, "[110 90 10 70]", "[10 70 110 90]"); }, "++++"},
    {"those of a comment", [](Pdf pdf) { pdf.edit(kSquare, "[210 0 290 700]", "[290 700 210 0]"); },
     [](Pdf pdf) { pdf.edit(kSquare, "[290 700 210 0]", "[210 0 290 700]"); }, "--++"},
    {"a line rounded that turns with that", [](Pdf pdf) { pdf.add(kSquare, "/L[9.001 9.001 9.001 9.004]"); }, [](Pdf pdf) { pdf.edit(kSquare, "9.004]", "9]"); }, "--++"},
    {"a duration rounded", [](Pdf pdf) { pdf.add(kPage, "/Dur 1.14"); }, [](Pdf pdf) { pdf.edit(kPage, "1.14", "1.1"); }, "---+"},
    {"the form gains a font and changes an icon", withDefaultResources, [](Pdf pdf) {
       pdf.edit(kNew, "/Font<<", "/Encoding<</Own<<>>>>/Font<</ZaDb<<>>").edit(kNew, "/Icon 1", "/Icon 2");
     }, "++++"},
    {"replaces a font", withDefaultResources, [](Pdf pdf) { pdf.edit(kNew, "Helvetica", "Symbol"); }, "---+"},
    {"gains a colour space", withDefaultResources, [](Pdf pdf) { pdf.add(kNew, "/ColorSpace<</DefaultGray/DeviceRGB>>"); }, "---+"},
    {"a holder rewritten", withHolder, [](Pdf pdf) { pdf.add(kNew, "/V(1)"); }, "++++"},
    {"a holder that hands more down", withHolder, [](Pdf pdf) { pdf.add(kNew, "/Q 2"); }, "----"},
    {"a holder put on a page", withHolder, [](Pdf pdf) { pdf.edit(kPage, "]>>", ref(kNew) + "]>>"); }, "----"},
    {"one that gains a script below it", withHolder, [](Pdf pdf) {
       pdf.edit(kNew, "/Kids[", "/Kids[" + ref(kNew + 1)).put(kNew + 1, "<</FT/Tx/Parent" + ref(kNew) + "/AA<</F<</S/JavaScript/JS(1)>>>>>>");
     }, "---+"},
    {"a signature inherited from an old holder", [](Pdf pdf) {
       pdf.edit(kForm, ref(kFree), ref(kNew)).add(kFree, "/Parent" + ref(kNew)).put(kNew, "<</Kids[" + ref(kFree) + "]>>");
     }, [](Pdf pdf) { pdf.add(kNew, "/V" + ref(kNew + 1)).sign(kNew + 1); }, "---+"},
    {"a signature without an appearance that gains one", [](Pdf pdf) { pdf.edit(kSigned, "/AP<</N" + ref(kSignedLook) + ">>", ""); },
     [](Pdf pdf) { pdf.add(kSigned, "/AP<</N" + ref(kSignedLook) + ">>"); }, "---+"},
    {"a field no longer read-only", [](Pdf pdf) { pdf.add(kTotal, "/Ff 1"); }, [](Pdf pdf) { pdf.edit(kTotal, "/Ff 1", "/Ff 0"); }, "-++-"},
    {"a holder made read-only", withHolder, [](Pdf pdf) { pdf.add(kNew, "/Ff 1"); }, "-++-"},
    {"a signature made read-only", nothing, [](Pdf pdf) { pdf.add(kSigned, "/Ff 1"); }, "-+++"},
    {"a field that hides what is typed", nothing, [](Pdf pdf) { pdf.add(kTotal, "/Ff 8192"); }, "----"},
    {"a box that pdf.js has ticked and cleared again", [](Pdf pdf) { withCheckBox(pdf, "q Q", "q Q"); pdf.add(kName, "/MK<</CA(4)>>"); },
     [](Pdf pdf) { pdf.edit(kName, "/CA(4)", ""); }, "-+++"},
    {"one that Preview has ticked", [](Pdf pdf) { withCheckBox(pdf, "q Q", "q Q"); pdf.add(kName, "/P" + ref(kPage)); },
     [](Pdf pdf) { checkTheBox(pdf); pdf.edit(kName, "/P" + ref(kPage), "/H/P/Border[0 0 1]"); }, "-+++"},
    {"a comment that gains the usual border", nothing, [](Pdf pdf) { pdf.add(kSquare, "/Border[0 0 1]"); }, "--++"},
    {"a radio button checked as a box", [](Pdf pdf) { withCheckBox(pdf, "q Q", "q Q"); pdf.add(kName, "/Ff 49152"); },
     [](Pdf pdf) { checkTheBox(pdf); pdf.edit(kName, "49152", "0"); }, "-+++"},
    {"one that becomes a push button", [](Pdf pdf) { withCheckBox(pdf, "q Q", "q Q"); },
     [](Pdf pdf) { checkTheBox(pdf); pdf.add(kName, "/Ff 65536"); }, "---+"},
    {"a push button made read-only", [](Pdf pdf) { pdf.edit(kName, "/FT/Tx", "/FT/Btn/Ff 65536"); },
     [](Pdf pdf) { pdf.edit(kName, "65536", "65537"); }, "-+++"},
    {"a push button filled in", [](Pdf pdf) { pdf.edit(kName, "/FT/Tx", "/FT/Btn/Ff 65536"); }, fillIn, "---+"},
    {"one that gains its look", [](Pdf pdf) { pdf.edit(kName, "/FT/Tx", "/FT/Btn/Ff 65536").edit(kName, "/AP<</N" + ref(kNameLook) + ">>", ""); },
     [](Pdf pdf) { pdf.add(kName, "/AP<</N" + ref(kNameLook) + ">>"); }, "---+"},
    {"a widget on no page filled in", withWidgetOnNoPage, [](Pdf pdf) {
       pdf.add(kAddress, "/V(London)").add(kNew, "/AP<</N" + ref(kNameLook) + ">>");
     }, "-+++"},
    {"taken from its field", withWidgetOnNoPage, [](Pdf pdf) { pdf.edit(kAddress, ref(kNew), ""); }, "---+"},
    {"a widget that gains its missing /Parent, as pdf.js writes it", withOrphan,
     [](Pdf pdf) { pdf.add(kAddress, "/V(Rome)").add(kAddressWidget, "/Parent" + ref(kAddress)); }, "-+++"},
    {"another one", withOrphan, [](Pdf pdf) { pdf.add(kAddress, "/V(Rome)").add(kAddressWidget, "/Parent" + ref(kName)); }, "---+"},
    {"a widget that repeats what it inherits", [](Pdf pdf) { pdf.add(kAddress, "/V(Rome)/MaxLen 6"); },
     [](Pdf pdf) { pdf.add(kAddressWidget, "/V(Rome)/MaxLen 6"); }, "++++"},
    {"with another length", [](Pdf pdf) { pdf.add(kAddress, "/V(Rome)/MaxLen 6"); }, [](Pdf pdf) { pdf.add(kAddressWidget, "/MaxLen 2"); }, "---+"},
    {"a field that repeats the signature it inherits", [](Pdf pdf) {
       pdf.edit(kForm, ref(kFree), ref(kNew)).add(kFree, "/Parent" + ref(kNew)).put(kNew, "<</V" + ref(kNew + 1) + "/Kids[" + ref(kFree) + "]>>").sign(kNew + 1);
     }, [](Pdf pdf) { pdf.add(kFree, "/V" + ref(kNew + 1)); }, "---+"},
    {"filled in, with a border that had no width", [](Pdf pdf) { pdf.add(kName, "/BS<</W 0>>"); },
     [](Pdf pdf) { fillIn(pdf); pdf.edit(kName, "/W 0", "/W 1"); }, "-+++"},
    {"with a thick one", [](Pdf pdf) { pdf.add(kName, "/BS<</W 0>>"); }, [](Pdf pdf) { fillIn(pdf); pdf.edit(kName, "/W 0", "/W 9"); }, "---+"},
    {"a widget without a field", [](Pdf pdf) { pdf.edit(kForm, ref(kName), ""); }, [](Pdf pdf) { pdf.add(kName, "/DV(A)"); }, "---+"},
    {"the same, filled in", [](Pdf pdf) { pdf.edit(kForm, ref(kName), ""); }, fillIn, "-+++"},
    {"the same, signed", [](Pdf pdf) { pdf.edit(kForm, ref(kFree), ""); }, [](Pdf pdf) { pdf.add(kFree, "/V" + ref(kNew)).sign(kNew); }, "-+++"},
    {"texts in another spelling", [](Pdf pdf) { pdf.add(kTotal, "/TU(Sum)").add(kComment, "/Contents(Fine)/Subj<FEFF004F004B>"); }, [](Pdf pdf) {
       pdf.edit(kTotal, "(Sum)", "<FEFF00530075006D>").edit(kComment, "(Fine)", "<46696E65>").edit(kComment, "<FEFF004F004B>", "(OK)");
     }, "++++"},
    {"those of the catalog, as pyHanko writes them", [](Pdf pdf) { pdf.add(kCatalog, "/Lang<FEFF0065006E>/PageLabels<</Nums[0<</P<FEFF0041>>>]>>"); },
     [](Pdf pdf) { pdf.edit(kCatalog, "<FEFF0065006E>", "(en)").edit(kCatalog, "<FEFF0041>", "(A)"); }, "++++"},
    {"another language", [](Pdf pdf) { pdf.add(kCatalog, "/Lang<FEFF0065006E>"); }, [](Pdf pdf) { pdf.edit(kCatalog, "<FEFF0065006E>", "(fr)"); }, "---+"},
    {"another text", [](Pdf pdf) { pdf.add(kTotal, "/TU(Sum)"); }, [](Pdf pdf) { pdf.edit(kTotal, "(Sum)", "<FEFF00530075006E>"); }, "----"},
    {"a text behind an open escape", [](Pdf pdf) { pdf.add(kTotal, "/TU(Sum)"); }, [](Pdf pdf) { pdf.edit(kTotal, "(Sum)", "<FEFF001B00530075006D>"); }, "----"},
    {"texts and scripts with the line ends that iText writes", [](Pdf pdf) { pdf.add(kTotal, "/TU(a\r\nb)/DV(a\rb)/AA<</K<</S/JavaScript/JS(1\r2)>>>>"); },
     [](Pdf pdf) { pdf.edit(kTotal, "(a\r\nb)", "(a\\nb)").edit(kTotal, "(a\rb)", "(a\\nb)").edit(kTotal, "(1\r2)", "(1\\n2)"); }, "++++"},
    {"a text with one line end less", [](Pdf pdf) { pdf.add(kTotal, "/TU(a\r\rb)"); }, [](Pdf pdf) { pdf.edit(kTotal, "\r\r", "\\n"); }, "----"},
    {"a name with another line end", [](Pdf pdf) { pdf.add(kTotal, "/AA<</K<</S/Hide/T(a\r)>>>>"); }, [](Pdf pdf) { pdf.edit(kTotal, "a\r", "a\\n"); }, "----"},
    {"a letter with such a byte", [](Pdf pdf) { pdf.add(kTotal, "/TU<FEFF0D15>"); }, [](Pdf pdf) { pdf.edit(kTotal, "0D15", "0A15"); }, "----"},
    {"the window of a comment closed", [](Pdf pdf) { pdf.add(kSquare, "/Open true"); }, [](Pdf pdf) { pdf.edit(kSquare, "true", "false"); }, "++++"},
    {"opened", [](Pdf pdf) { pdf.add(kSquare, "/Open false"); }, [](Pdf pdf) { pdf.edit(kSquare, "false", "true"); }, "--++"},
    {"a bookmark folded", withBookmarks, [](Pdf pdf) { pdf.edit(kOutlines, "2", "1").edit(kNew, "/Count 1", "/Count -1"); }, "++++"},
    {"folded and renamed", withBookmarks, [](Pdf pdf) { pdf.edit(kNew, "/Count 1", "/Count -1").edit(kNew + 1, "Two", "Void"); }, "---+"},
    {"grey written as RGB", [](Pdf pdf) { pdf.add(kBare, "/MK<</BG[1]/BC[0.843]>>"); },
     [](Pdf pdf) { pdf.edit(kBare, "[1]/BC[0.843]", "[1 1 1]/BC[0.84 0.84 0.84]"); }, "++++"},
    {"colours that a program writes into the field", [](Pdf pdf) { pdf.add(kBare, "/MK<</BG" + ref(kNew) + "/BC" + ref(kNew) + ">>").put(kNew, "[1]"); },
     [](Pdf pdf) { pdf.edit(kBare, "/BG" + ref(kNew) + "/BC" + ref(kNew), "/BG[1 1 1]/BC[1]"); }, "++++"},
    {"other ones", [](Pdf pdf) { pdf.add(kBare, "/MK<</BG" + ref(kNew) + ">>").put(kNew, "[1]"); }, [](Pdf pdf) { pdf.edit(kBare, ref(kNew), "[0]"); }, "----"},
    {"grey a little lighter", [](Pdf pdf) { pdf.add(kBare, "/MK<</BG[0.5]>>"); }, [](Pdf pdf) { pdf.edit(kBare, "0.5", "0.51"); }, "----"},
    {"grey turned yellow", [](Pdf pdf) { pdf.add(kBare, "/MK<</BG[1]>>"); }, [](Pdf pdf) { pdf.edit(kBare, "[1]", "[1 1 0]"); }, "----"},
  });
}

// Also where programs do no more than read, or take back what they did.
TEST_F(Prepared, WhatGoesWithoutSayingMayBeWrittenDown) {
  const auto withFileSpec = [](Pdf pdf) { pdf.edit(kFileSpec, "/F(terms.txt)", "/UF(terms.txt)"); };
  check({
    {"what the document lacks", nothing, [](Pdf pdf) {
       pdf.add(kCatalog, "/AA" + ref(kNew) + "/Threads" + ref(kNew + 1) + "/ViewerPreferences<</FitWindow false>>/PageLabels<</Nums[]>>").put(kNew, "<<>>").put(kNew + 1, "[]");
       pdf.add(kPage, "/AA" + ref(kNew) + "/Rotate 0").add(kSquare, "/F 0/Contents<FEFF>");
     }, "++++"},
    {"the types of bookmarks and drawings, and a colour", withBookmarks, [](Pdf pdf) {
       pdf.add(kOutlines, "/Type/Outlines").add(kNew, "/C[0.0 0.0 0.0]").add(kDrawing, "/Type/XObject");
     }, "++++"},
    {"names of which none is left", [](Pdf pdf) {
       pdf.edit(kCatalog, "/EmbeddedFiles<</Names[(terms)" + ref(kFileSpec) + "]>>", "");
     }, [](Pdf pdf) { pdf.edit(kCatalog, "/Names<<", "/Names<</EmbeddedFiles<</Names[]>>"); }, "++++"},
    {"the colours of an ink", [](Pdf pdf) { pdf.add(kResources, "/ColorSpace<</N[/DeviceN[/Gold]/DeviceGray<<>><<>>]>>"); },
     [](Pdf pdf) { pdf.edit(kResources, "<<>><<>>", "<<>><</Colorants<<>>>>"); }, "++++"},
    {"a text that is transparent no more", [](Pdf pdf) { pdf.edit(kSecondPage, ref(kResources), "<</ExtGState<</Clear<</CA 0/ca 0>>>>>>"); },
     [](Pdf pdf) { pdf.edit(kSecondPage, "/ExtGState<</Clear<</CA 0/ca 0>>>>", ""); }, "---+"},
    {"actions that a field might inherit", nothing, [](Pdf pdf) { pdf.add(kName, "/AA<<>>"); }, "---+"},
    {"a page that its node turns", [](Pdf pdf) { pdf.add(kPages, "/Rotate 90"); }, [](Pdf pdf) { pdf.add(kPage, "/Rotate 0"); }, "---+"},
    {"a file that has another name", withFileSpec, [](Pdf pdf) { pdf.add(kFileSpec, "/F 0"); }, "---+"},
  });
}

TEST_F(Prepared, WhatWasRemovedIsNoChangeOfWhatNamesIt) {
  const auto withButton = [](Pdf pdf) { pdf.edit(kName, "/FT/Tx", "/FT/Btn/Ff 65536/A<</S/Hide/T" + ref(kComment) + ">>"); };
  check({
    {"changed before", withButton, [](Pdf pdf) { pdf.add(kComment, "/Contents(Void)").edit(kPage, ref(kComment), ""); }, "--++"},
    {"freed", withButton, [](Pdf pdf) { pdf.edit(kPage, ref(kComment), "").free(kComment).free(kCommentLook); }, "--++"},
    {"now an action", withButton, [](Pdf pdf) { pdf.add(kComment, "/S/Launch").edit(kPage, ref(kComment), ""); }, "---+"},
  });
}

TEST_F(Prepared, AListWrittenIntoItsPageLeavesNoOtherBehind) {
  const auto withList = [](Pdf pdf) {
    pdf.edit(kSpawnedPage, "[" + ref(kSpawnedField) + "]", ref(kNew)).put(kNew, "[" + ref(kSpawnedField) + "]");
  };
  check({
    {"as it was", withList, [](Pdf pdf) { pdf.edit(kSpawnedPage, ref(kNew), pdf.textOf(kNew)); }, "++++"},
    {"with another comment", withList, [](Pdf pdf) {
       pdf.edit(kNew, "]", ref(kNew + 1) + "]").edit(kSpawnedPage, ref(kNew), pdf.textOf(kNew)).put(kNew + 1, "<</Subtype/Text/Rect[0 0 9 9]>>");
     }, "--++"},
    {"which only the old list has", withList, [](Pdf pdf) {
       pdf.edit(kSpawnedPage, ref(kNew), pdf.textOf(kNew)).edit(kNew, "]", ref(kNew + 1) + "]").put(kNew + 1, "<</Subtype/Text/Rect[0 0 9 9]>>");
     }, "++++"},
    {"an angle written into its page, while what was one changes", [](Pdf pdf) { pdf.add(kPage, "/Rotate" + ref(kNew)).put(kNew, "0"); },
     [](Pdf pdf) { pdf.edit(kPage, ref(kNew), " 0").put(kNew, "180"); }, "---+"},
  });
}

// Readers lose what is packed once they repair a file, or find what nobody signed.
TEST_F(Prepared, AnUpdateMayNotMakeReadersRepairTheFile) {
  const auto addTable = [](Pdf pdf) { pdf.put(kNew + 2, "1"); };
  const auto countShort = [](Pdf pdf) { pdf.add(kCatalog, "").inTrailer("/Size 2"); };
  // As Preview does.
  const auto leaveOutSection = [](Pdf pdf) { pdf.put(kNew + 2, "1").pack(kNew + 3, {kNew + 2}).inTrailer("/Size 101"); };
  check({
    {"packed pages", withPackedPages, addTable, "++++"},
    {"a title that isn't there", withPackedPages, [](Pdf pdf) { pdf.inTrailer("/Info" + ref(kNew + 2)); }, "???+"},
    {"a reference to nothing", withPackedPages, [](Pdf pdf) { pdf.add(kCatalog, "/PieceInfo<</Own[" + ref(kNew + 2) + "]>>"); }, "???+"},
    {"a long text", withPackedPages, [](Pdf pdf) { pdf.add(kCatalog, "/PieceInfo<</Own<</Private(" + std::string(300, 'a') + ")>>>>"); }, "???+"},
    {"packed resources, which poppler loses", [](Pdf pdf) {
       withoutDoubt(pdf);
       pdf.put(kNew, pdf.textOf(kResources)).edit(kPage, ref(kResources), ref(kNew)).pack(kNew + 1, {kNew});
     },
     [](Pdf pdf) { pdf.inTrailer("/Info" + ref(kNew + 2)); }, "???+"},
    {"a page that some overlook, though none repairs the file", withoutDoubt,
     [](Pdf pdf) { laterUpdate("turned, then back in the line of a mark").write(pdf); }, "???+"},
    {"a draft in an object stream", withDraft, addTable, "???+"},
    {"the same behind a low /Size", withDraft, countShort, "???+"},
    {"the same behind one that leaves out the cross-references", [](Pdf pdf) { withoutDoubt(pdf); withDraft(pdf); }, leaveOutSection, "???+"},
    {"a draft that lacks only the signature and a comment, behind such a /Size", [](Pdf pdf) {
       withoutDoubt(pdf);
       const std::string page = pdf.textOf(kPage);
       pdf.edit(kPage, ref(kSigned), "").edit(kPage, ref(kComment), "").pack(kNew, {kPage}).endRevision().put(kPage, page);
     }, leaveOutSection, "++++"},
    {"one that lacks a piece of content with the entries of a comment", [](Pdf pdf) {
       withoutDoubt(pdf);
       pdf.put(kNew + 5, streamOf("/Subtype/Text/Rect[]", "q Q")).edit(kPage, ref(kContent), ref(kNew));
       pdf.put(kNew, "[" + ref(kContent) + "]").pack(kNew + 1, {kNew}).endRevision().put(kNew, "[" + ref(kContent) + ref(kNew + 5) + "]");
     }, leaveOutSection, "???+"},
    {"one that lacks a hidden layer with the entries of a comment", [](Pdf pdf) {
       withoutDoubt(pdf);
       const std::string hidden = "[" + ref(kLayer) + "]";
       pdf.edit(kCatalog, "/OFF[" + ref(kTwinLayer) + "]", "/OFF" + ref(kNew)).add(kLayer, "/Subtype/Text/Rect[]");
       pdf.put(kNew, "[]").pack(kNew + 1, {kNew}).endRevision().put(kNew, hidden);
     }, leaveOutSection, "???+"},
    {"the same where something is missing since, which poppler 26 takes", [](Pdf pdf) { withoutDoubt(pdf); withDraft(pdf); },
     [](Pdf pdf) { pdf.add(kCatalog, "/PieceInfo<</Own[" + ref(kNew + 2) + "]>>"); }, "???+"},
    {"a draft with a key repeated", [](Pdf pdf) {
       const std::string page = pdf.textOf(kPage);
       pdf.add(kPage, "/Tabs/R/Tabs/S").endRevision().put(kPage, page);
     }, [](Pdf pdf) { pdf.add(kPage, ""); }, "++++"},
    {"a freed number that Evince uses for a comment, and iText packs then", [](Pdf pdf) { pdf.put(kNew, "1").endRevision().free(kNew); }, [](Pdf pdf) {
       const std::string number = std::to_string(kNew), comment = "<</Subtype/Text/Rect[0 0 9 9]>>";
       pdf.put(kNew, comment).spoil(number + " 0 obj", number + " 1 obj").spoil("00000 n", "00001 n");
       pdf.edit(kPage, "]>>", " " + number + " 1 R]>>").endRevision();
       pdf.put(kNew, comment).pack(kNew + 1, {kNew});
     }, "--++"},
    {"content that is listed beside a table", withoutDoubt, listContentBesideTable, "++++"},
    {"the same behind a low /Size, where PDFium passes over it", withoutDoubt,
     [](Pdf pdf) { listContentBesideTable(pdf); pdf.endRevision().add(kCatalog, "").inTrailer("/Size 2"); }, "???+"},
    {"the same, where something was missing when it was signed", [](Pdf pdf) { listContentBesideTable(pdf.endRevision()); }, addTable, "???+"},
    {"the same, listed so when it was signed", [](Pdf pdf) { withoutDoubt(pdf); listContentBesideTable(pdf.endRevision()); }, countShort, "???+"},
  });
}

TEST_F(Prepared, AFieldThatIsSomethingElseTooMayNotChangeIt) {
  const auto change = [](Pdf pdf) { pdf.edit(kNew + 1, "100", "900"); };
  check({
    {"the base of links", [](Pdf pdf) {
       withField(pdf, "/FT/Tx/Base" + ref(kNew + 1));
       pdf.put(kNew + 1, "(http://100.example)").add(kCatalog, "/URI" + ref(kNew));
     }, change, "---+"},
    {"a named place", [](Pdf pdf) {
       withField(pdf, "/FT/Tx/D" + ref(kNew + 1));
       pdf.put(kNew + 1, "[" + ref(kPage) + "/FitH 100]").add(kCatalog, "/Dests<</place" + ref(kNew) + ">>");
     }, change, "---+"},
    {"a branch of the scripts", [](Pdf pdf) {
       withField(pdf, "/Kids[" + ref(kNew + 1) + ref(kNew + 2) + "]");
       pdf.put(kNew + 1, "<</Names[(pay)<</S/JavaScript/JS(100)>>]>>").put(kNew + 2, "<</FT/Tx/T(leaf)/Parent" + ref(kNew) + ">>");
       pdf.edit(kCatalog, "/JavaScript<<", "/JavaScript<</Kids[" + ref(kNew) + "]");
     }, change, "---+"},
    {"an element that is spoken", [](Pdf pdf) {
       withField(pdf, "/FT/Tx/S/P/K" + ref(kNew + 1));
       pdf.put(kNew + 1, "<</S/Span/ActualText(100)>>").add(kCatalog, "/StructTreeRoot<</K" + ref(kNew) + ">>");
     }, change, "---+"},
  });
}

TEST_F(Prepared, LooksThatComeIntoViewCountAsFilledInUnlessTheyAreBlank) {
  const auto showStored = [](Pdf pdf) { pdf.edit(kForm, "/NeedAppearances true", ""); };
  check({
    {"that of an empty field", withLooksMadeAnew, showStored, "++++"},
    {"the same, with the switch turned off", withLooksMadeAnew, [](Pdf pdf) { pdf.edit(kForm, "true", "false"); }, "++++"},
    {"one that a value lacks", [](Pdf pdf) { withLooksMadeAnew(pdf); pdf.add(kBare, "/V(a)"); }, showStored, "-++-"},
    {"one that only prepares to draw", [](Pdf pdf) { withLooksMadeAnew(pdf); withNameLook(pdf, "1 0 0 1 2 2 cm 0 0 0 1 k BT 0 1 -1 0 0 0 Tm /F 9 Tf () Tj ET"); }, showStored, "++++"},
    {"one that then writes in white", [](Pdf pdf) { withLooksMadeAnew(pdf); withNameLook(pdf, "0 0 0 0 k BT /F 9 Tf (E) Tj ET"); }, showStored, "-+++"},
    {"one that says something", [](Pdf pdf) { withLooksMadeAnew(pdf); pdf.edit(kNameLook, "9 Tf ()", "9 Tf(E)"); }, showStored, "-+++"},
    {"one that covers its field", [](Pdf pdf) { withLooksMadeAnew(pdf); pdf.edit(kNameLook, "/F 9 Tf () Tj", "0 0 9 9 re f "); }, showStored, "-+++"},
    {"one that is drawn anew", [](Pdf pdf) { withLooksMadeAnew(pdf); pdf.edit(kNameLook, "9 Tf ()", "9 Tf(E)"); },
     [](Pdf pdf) { pdf.edit(kNameLook, "Tf(E)", "Tf(F)"); }, "-+++"},
    {"that of an older signature", [](Pdf pdf) { withLooksMadeAnew(pdf); pdf.add(kSigned, "/AP<</N" + ref(kSignedLook) + ">>"); },
     showStored, "++++"},
    {"that of a value, in a font that may lie", [](Pdf pdf) { pdf.add(kForm, "/NeedAppearances true"); }, showStored, "-++-"},
    {"one that leaves its rectangle", [](Pdf pdf) { withLooksMadeAnew(pdf); pdf.put(kNameLook, streamOf("", "Q")); }, showStored, "---+"},
    {"that of a push button without a caption", [](Pdf pdf) { withLooksMadeAnew(pdf); pdf.edit(kName, "/FT/Tx", "/FT/Btn/Ff 65536"); }, showStored, "++++"},
    {"with one", [](Pdf pdf) { withLooksMadeAnew(pdf); pdf.edit(kName, "/FT/Tx", "/FT/Btn/Ff 65536/MK<</CA(Pay)>>"); }, showStored, "-+++"},
    {"one that leaves it", [](Pdf pdf) { withLooksMadeAnew(pdf); pdf.edit(kName, "/FT/Tx", "/FT/Btn/Ff 65536").put(kNameLook, streamOf("", "Q")); },
     showStored, "---+"},
    {"that of a signature that leaves it", [](Pdf pdf) {
       withLooksMadeAnew(pdf);
       pdf.add(kSigned, "/AP<</N" + ref(kSignedLook) + ">>").put(kSignedLook, streamOf("", "Q"));
     }, showStored, "---+"},
  });
}

TEST_F(Prepared, WhatViewersDrawKeepsItsFont) {
  const auto gainFont = [](Pdf pdf) { pdf.add(kForm, "/DR<</Font<</Own" + ref(kFont) + ">>>>"); };
  check({
    {"named before another, with an escape", [](Pdf pdf) { pdf.edit(kBare, "(/F 9 Tf)", "(/F 9 Tf/#4Fwn 9 Tf)"); }, gainFont, "-++-"},
    {"named by the form", [](Pdf pdf) { pdf.edit(kBare, "/DA(/F 9 Tf)", "").add(kForm, "/DA(/Own 9 Tf)"); }, gainFont, "-++-"},
    {"a default that comes", [](Pdf pdf) { pdf.edit(kBare, "/DA(/F 9 Tf)", ""); }, [](Pdf pdf) { pdf.add(kForm, "/DA(1 g)"); }, "-++-"},
    {"an appearance that is made anew", [](Pdf pdf) { pdf.add(kTotal, "/DA(/Own 9 Tf)").add(kForm, "/NeedAppearances true"); }, gainFont, "-++-"},
    {"one that is shown", [](Pdf pdf) { pdf.add(kTotal, "/DA(/Own 9 Tf)"); }, gainFont, "++++"},
    {"an empty field", [](Pdf pdf) { pdf.add(kAddress, "/V()/DA(/Own 9 Tf)"); }, gainFont, "++++"},
    {"a list without a choice", [](Pdf pdf) { pdf.edit(kBare, "/V(a)", "").edit(kBare, "/F 9 Tf", "/Own 9 Tf"); }, gainFont, "-++-"},
    {"a push button", [](Pdf pdf) { pdf.edit(kBare, "/FT/Ch", "/FT/Btn/Ff 65536/MK<</CA(Pay)>>").edit(kBare, "/V(a)", "").edit(kBare, "/F 9 Tf", "/Own 9 Tf"); },
     gainFont, "----"},
    {"a button without a caption", [](Pdf pdf) { withBareButton(pdf, ""); }, [](Pdf pdf) { pdf.add(kForm, "/DA(/F 9 Tf)"); }, "++++"},
    {"with one", [](Pdf pdf) { withBareButton(pdf, "/CA(Pay)"); }, [](Pdf pdf) { pdf.add(kForm, "/DA(/F 9 Tf)"); }, "---+"},
    {"a comment", [](Pdf pdf) { pdf.edit(kComment, "/AP<</N" + ref(kCommentLook) + ">>", "/DA(/Own 9 Tf)"); }, gainFont, "--++"},
    {"a comment, and a form that gains the usual one, as PDFBox adds it", [](Pdf pdf) {
       pdf.edit(kComment, "/AP<</N" + ref(kCommentLook) + ">>", "/DA(/Helv 9 Tf)").add(kForm, "/DR<</Font<</F<</Type/Font>>>>>>");
     }, [](Pdf pdf) { pdf.edit(kForm, "/Font<<", "/Font<</Helv<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>"); }, "++++"},
    {"the same in a form without fonts", [](Pdf pdf) { pdf.edit(kComment, "/AP<</N" + ref(kCommentLook) + ">>", "/DA(/Helv 9 Tf)"); },
     [](Pdf pdf) { pdf.add(kForm, "/DR<</Font<</Helv<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>>>>>"); }, "--++"},
    {"a free text that names none, and the usual defaults, as iText adds them", withBareComment,
     [](Pdf pdf) { pdf.add(kForm, "/DA(/Helv 0 Tf 0 g )/DR<</Font<</Helv<</Type/Font/BaseFont/Helvetica>>>>>>"); }, "++++"},
    {"the same in white", withBareComment, [](Pdf pdf) { pdf.add(kForm, "/DA(/Helv 0 Tf 1 g )"); }, "--++"},
    {"a comment, and what is no font", [](Pdf pdf) {
       pdf.edit(kComment, "/AP<</N" + ref(kCommentLook) + ">>", "/DA(/F 9 Tf)").add(kForm, "/DR<</Font<</F<</Type/Font>>>>>>");
     }, [](Pdf pdf) { pdf.edit(kForm, "/Font<<", "/Font<</Own 5"); }, "--++"},
    {"the same without an encoding", [](Pdf pdf) { pdf.edit(kComment, "/AP<</N" + ref(kCommentLook) + ">>", "/DA(/Helv 9 Tf)"); },
     [](Pdf pdf) { pdf.add(kForm, "/DR<</Font<</Helv<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>>>>>"); }, "--++"},
    {"the same with codes of its own", [](Pdf pdf) { pdf.edit(kComment, "/AP<</N" + ref(kCommentLook) + ">>", "/DA(/Helv 9 Tf)"); },
     [](Pdf pdf) { pdf.add(kForm, "/DR<</Font<</Helv<</BaseFont/Helvetica/Encoding<</Differences[49/nine]>>>>>>>>"); }, "--++"},
    {"a missing one, with fonts that come by reference", nothing, withOtherFonts, "-++-"},
    {"the same, as they were", withOtherFonts, [](Pdf pdf) { pdf.add(kNew, "/More" + ref(kFont)); }, "++++"},
    {"the same, packed", withOtherFonts, [](Pdf pdf) { pdf.add(kNew, "").pack(kNew + 1, {kNew}); }, "-++-"},
    {"the same, behind resources of its own", withOtherFonts, [](Pdf pdf) { pdf.add(kBare, "/DR<<>>"); }, "-++-"},
    {"one that is there, packed", [](Pdf pdf) { withOtherFonts(pdf); pdf.add(kNew, "/F" + ref(kFont)); },
     [](Pdf pdf) { pdf.add(kNew, "").pack(kNew + 1, {kNew}); }, "++++"},
  });
}

TEST_F(Prepared, ANewAppearanceLeavesTheFontsOfPagesAlone) {
  check({
    {"a font of the page", withFonts, [](Pdf pdf) { fillInWithFont(pdf, ref(kOfThePage)); }, "-+++"},
    {"one of Type 3", withFonts, [](Pdf pdf) { fillInWithFont(pdf, ref(kType3)); }, "---+"},
    {"a new one", withFonts, [](Pdf pdf) { fillInWithNewFont(pdf, "/CharProcs<</a" + ref(kNewPart) + ">>"); }, "-+++"},
    {"a new one with an old encoding", withFonts, [](Pdf pdf) { fillInWithNewFont(pdf, "/Encoding" + ref(kCodes)); }, "-+++"},
    {"a new one with an old descriptor", withFonts, [](Pdf pdf) { fillInWithNewFont(pdf, "/FontDescriptor" + ref(kDescriptor)); }, "---+"},
    {"a spare one that gains it", withFonts, [](Pdf pdf) {
       pdf.add(kSpareFont, "/FontDescriptor" + ref(kDescriptor));
       fillInWithFont(pdf, ref(kSpareFont));
     }, "---+"},
    {"a direct one", withFonts, [](Pdf pdf) { fillInWithFont(pdf, "<</BaseFont/Own>>"); }, "-+++"},
    {"beside one of the page", withDirectFont, [](Pdf pdf) { fillInWithFont(pdf, "<</BaseFont/Own>>"); }, "---+"},
    {"a standard one beside it", withDirectFont, [](Pdf pdf) { fillInWithFont(pdf, "<</BaseFont/Courier-Bold/Encoding/WinAnsiEncoding>>"); }, "-+++"},
    {"one beside codes of its own", [](Pdf pdf) { withDirectFont(pdf, "/Encoding<</Differences[49/nine]>>"); },
     [](Pdf pdf) { fillInWithFont(pdf, "<</BaseFont/Courier-Bold>>"); }, "---+"},
    {"one with its metrics", [](Pdf pdf) { withDirectFont(pdf, ""); }, [](Pdf pdf) { fillInWithFont(pdf, courier("WinAnsiEncoding")); }, "-+++"},
    {"and with a family", [](Pdf pdf) { withDirectFont(pdf, ""); },
     [](Pdf pdf) { fillInWithFont(pdf, courier("WinAnsiEncoding", "/FontFamily(Dingbats)")); }, "---+"},
    {"and with other codes", [](Pdf pdf) { withDirectFont(pdf, "/Encoding/WinAnsiEncoding"); },
     [](Pdf pdf) { fillInWithFont(pdf, courier("MacRomanEncoding")); }, "---+"},
    {"and with a program", [](Pdf pdf) { withDirectFont(pdf, ""); },
     [](Pdf pdf) { fillInWithFont(pdf, courier("WinAnsiEncoding", "/FontFile" + ref(kNewPart))); pdf.put(kNewPart, streamOf("", "glyphs")); }, "---+"},
    {"the form's own beside none", [](Pdf pdf) { withFonts(pdf); pdf.add(kForm, "/DR<</Font<</Its<</FontDescriptor" + ref(kDescriptor) + ">>>>>>"); },
     [](Pdf pdf) { fillInWithFont(pdf, "<</FontDescriptor" + ref(kDescriptor) + ">>"); }, "-+++"},
    {"a spawned page with one of Type 3", [](Pdf pdf) { pdf.edit(kResources, "/Font<<", "/Font<</Type3<</CharProcs<</a" + ref(kDrawing) + ">>>>"); },
     [](Pdf pdf) { laterUpdate("a page spawned").write(pdf); }, "---+"},
    {"a comment", withFonts, [](Pdf pdf) { commentWithFont(pdf, ref(kOfThePage)); }, "--++"},
    {"a direct comment that stays", [](Pdf pdf) { withFonts(pdf); commentWithFont(pdf, ref(kType3)); }, fillIn, "-+++"},
    {"a comment that comes into view", [](Pdf pdf) { withFonts(pdf); putLook(pdf, ref(kType3)); pdf.edit(kComment, ref(kCommentLook), ref(kLook)).add(kComment, "/F 2"); },
     [](Pdf pdf) { pdf.edit(kComment, "/F 2", "/F 0"); }, "---+"},
    {"a comment with an old descriptor", withFonts, [](Pdf pdf) { commentWithFont(pdf, "<</FontDescriptor" + ref(kDescriptor) + ">>"); }, "---+"},
  });
}

// Some readers merge the resources of a page with those of the nodes above it, category by category.
TEST_F(Prepared, AGainedCategoryHidesNoneOfTheNodeAbove) {
  const auto withoutAny = [](Pdf pdf) { pdf.edit(kSecondPage, ref(kResources), "<<>>"); };
  const auto inNode = [](Pdf pdf) { pdf.edit(kSecondPage, ref(kResources), "<<>>").add(kPages, "/Resources" + ref(kResources)); };
  const auto gainObject = [](Pdf pdf) { pdf.edit(kSecondPage, "<<>>", "<</XObject<</FRM" + ref(kNew) + ">>>>").put(kNew, streamOf("", "q Q")); };
  const auto gainFont = [](Pdf pdf) { pdf.edit(kSecondPage, "<<>>", "<</Font<</Helv<<>>>>>>"); };
  const auto gainNothing = [](Pdf pdf) { pdf.edit(kSecondPage, "<<>>", "<</ExtGState<<>>>>"); };
  check({
    {"objects", withoutAny, gainObject, "++++"},
    {"objects of a node", inNode, gainObject, "---+"},
    {"fonts", withoutAny, gainFont, "++++"},
    {"fonts of a node", inNode, gainFont, "---+"},
    {"nothing", withoutAny, gainNothing, "++++"},
    {"nothing instead of what a node has", inNode, gainNothing, "---+"},
  });
}

// The signed page may draw a name that only some readers take for the gained one.
TEST_F(Prepared, APageGainsNothingThatSomeReadersDraw) {
  const auto gainObject = [](Pdf pdf) { pdf.edit(kSecondPage, "<<>>", "<</XObject<</X@" + ref(kNew) + ">>>>").put(kNew, streamOf("", "q Q")); };
  const auto gainFont = [](Pdf pdf) { pdf.edit(kSecondPage, "<<>>", "<</Font<</X@<<>>>>>>"); };
  check({
    {"an escape without two digits", [](Pdf pdf) { withContent(pdf, "", "/X#4g Do"); }, gainObject, "---+"},
    {"the same for a font", [](Pdf pdf) { withContent(pdf, "", "/X#4g 9 Tf"); }, gainFont, "---+"},
    {"one in a name that ends otherwise", [](Pdf pdf) { withContent(pdf, "", "/X#4gY Do"); }, gainObject, "++++"},
    {"parameters in their short form", [](Pdf pdf) { withContent(pdf, "/DP<</Predictor 12>>", "q Q"); }, gainObject, "????"},
    {"damaged data", [](Pdf pdf) { withContent(pdf, "/Filter/ASCIIHexDecode", "71z>"); }, gainObject, "---+"},
  });
}

TEST_F(Prepared, ATaggedStructureSaysWhatItSaid) {
  check({
    {"an element for a field", withStructure, [](Pdf pdf) { addElement(pdf, "/K<</Type/OBJR/Obj" + ref(kFree) + ">>"); }, "-+++"},
    {"an element for a time stamp", withStructure, [](Pdf pdf) {
       const std::string stamp = ref(kNewElement + 1);
       addElement(pdf, "/K<</Type/OBJR/Obj" + stamp + ">>");
       pdf.edit(kPage, "]>>", stamp + "]>>").edit(kForm, "]", stamp + "]").sign(kNewElement + 2, "/Type/DocTimeStamp/SubFilter/ETSI.RFC3161");
       pdf.put(kNewElement + 1, "<</Subtype/Widget/FT/Sig/T(stamp)/Rect[0 0 0 0]/V" + ref(kNewElement + 2) + ">>");
     }, "++++"},
    {"an element around all others", withStructure, [](Pdf pdf) {
       pdf.put(kNewElement, "<</S/Document/P" + ref(kStructure) + "/K[" + ref(kDocument) + "]>>").add(kStructure, "/RoleMap<<>>");
       pdf.edit(kStructure, "/K" + ref(kDocument), "/K" + ref(kNewElement)).edit(kDocument, "/P" + ref(kStructure), "/P" + ref(kNewElement));
     }, "-+++"},
    {"with a text of its own", withStructure, [](Pdf pdf) { addElement(pdf, "/Alt(Void)/K<</Type/OBJR/Obj" + ref(kFree) + ">>"); }, "---+"},
    {"a comment with a description", withStructure, [](Pdf pdf) {
       addElement(pdf, "/Alt(Void)/K<</Type/OBJR/Obj" + ref(kNewElement + 1) + ">>");
       pdf.edit(kPage, "]>>", ref(kNewElement + 1) + "]>>").put(kNewElement + 1, "<</Subtype/Stamp/Rect[0 0 9 9]/StructParent 1>>");
     }, "--++"},
    {"with its place", withStructure, [](Pdf pdf) { addElement(pdf, "/A<</O/Layout/BBox[0 0 9 9]>>"); }, "-+++"},
    {"with a summary", withStructure, [](Pdf pdf) { addElement(pdf, "/A[<</O/Layout>>0<</O/Table/Summary(Void)>>0]"); }, "---+"},
    {"with a class that describes it", [](Pdf pdf) { withStructure(pdf); pdf.add(kStructure, "/ClassMap<</Own<</Desc(Void)>>>>"); },
     [](Pdf pdf) { addElement(pdf, "/C[/Own 0]"); }, "---+"},
    {"an element for the page's text", withStructure, [](Pdf pdf) { addElement(pdf, "/K[0]"); }, "---+"},
    {"another text", withStructure, [](Pdf pdf) { pdf.edit(kParagraph, "100", "900"); }, "---+"},
    {"another order", withStructure, [](Pdf pdf) { pdf.edit(kDocument, ref(kParagraph) + ref(kNextParagraph), ref(kNextParagraph) + ref(kParagraph)); }, "---+"},
    {"an element gone", withStructure, [](Pdf pdf) { pdf.edit(kDocument, ref(kParagraph), ""); }, "---+"},
    {"a page's text with another element", withStructure, [](Pdf pdf) { pdf.edit(kStructure, "[0[" + ref(kParagraph), "[0[" + ref(kNextParagraph)); }, "---+"},
    {"a page that speaks with the elements of another", withStructure, [](Pdf pdf) { pdf.add(kSecondPage, "/StructParents 0"); }, "---+"},
    {"a comment with a new number for them", withStructure, [](Pdf pdf) {
       pdf.add(kComment, "/StructParent 1").edit(kStructure, "]]", "]1" + ref(kParagraph) + "]");
     }, "---+"},
    {"a page with other elements", [](Pdf pdf) { pdf.add(kPage, "/StructParents 0"); }, [](Pdf pdf) { pdf.edit(kPage, "Parents 0", "Parents 1"); }, "---+"},
  });
}

TEST_F(Prepared, NumbersAndStreamsAreEqualOnlyForAllReaders) {
  const auto withRealWidth = [](Pdf pdf) { pdf.edit(kImage, "/Width 1", "/Width" + ref(kNew) + "/Decode[0 1.0]").put(kNew, "1.0"); };
  check({
    {"a whole real in resources", [](Pdf pdf) { pdf.put(kState, "<</CA 1.0>>"); }, [](Pdf pdf) { pdf.put(kState, "<</CA 1>>"); }, "++++"},
    {"an integer there", [](Pdf pdf) { pdf.put(kState, "<</CA 1>>"); }, [](Pdf pdf) { pdf.put(kState, "<</CA 1.0>>"); }, "----"},
    {"a code", [](Pdf pdf) { pdf.add(kFont, "/Encoding<</Differences[49.0/nine]>>"); }, [](Pdf pdf) { pdf.edit(kFont, "49.0", "49"); }, "----"},
    {"the highest index of a palette", [](Pdf pdf) { pdf.add(kResources, "/ColorSpace<</D[/Indexed/DeviceGray 1.0(01)]>>"); },
     [](Pdf pdf) { pdf.edit(kResources, "1.0", "1"); }, "----"},
    {"such bytes of its colours as iText writes them", [](Pdf pdf) { pdf.add(kResources, "/ColorSpace<</D[/Indexed/DeviceGray 1(\r0)]>>"); },
     [](Pdf pdf) { pdf.edit(kResources, "\r", "\\n"); }, "----"},
    {"a rotation", [](Pdf pdf) { pdf.add(kPage, "/Rotate 90.0"); }, [](Pdf pdf) { pdf.edit(kPage, "90.0", "90"); }, "---+"},
    {"none", [](Pdf pdf) { pdf.add(kPage, "/Rotate 0.0"); }, [](Pdf pdf) { pdf.edit(kPage, "0.0", "0"); }, "++++"},
    {"a map", [](Pdf pdf) { pdf.add(kPage, "/VP[<</Measure<</GPTS[45.0 7.0]/LPTS[0.0 1.0]/O[9.0 9.0]>>>>]"); },
     [](Pdf pdf) { pdf.edit(kPage, "45.0 7.0]/LPTS[0.0 1.0]/O[9.0 9.0", "45 7]/LPTS[0 1]/O[9 9"); }, "++++"},
    {"the code of its projection", [](Pdf pdf) { pdf.add(kPage, "/VP[<</Measure<</GCS<</EPSG 4326.0>>>>>>]"); }, [](Pdf pdf) { pdf.edit(kPage, "4326.0", "4326"); }, "---+"},
    {"what a program keeps there for itself", [](Pdf pdf) { pdf.add(kPage, "/Own[45.0/A<</B 1.0>>]"); }, [](Pdf pdf) { pdf.edit(kPage, "45.0/A<</B 1.0", "45/A<</B 1"); }, "++++"},
    {"another number there", [](Pdf pdf) { pdf.add(kPage, "/Own 45.0"); }, [](Pdf pdf) { pdf.edit(kPage, "45.0", "46"); }, "---+"},
    {"one beyond 32 bits, which readers cut in their own ways", [](Pdf pdf) { pdf.add(kPage, "/Rotate 4294967386"); },
     [](Pdf pdf) { pdf.edit(kPage, "386", "386.0"); }, "????"},
    {"one in a new comment", nothing, [](Pdf pdf) {
       pdf.edit(kPage, "]>>", ref(kNew) + "]>>").put(kNew, "<</Subtype/Text/Rect[0 0 9 9]/Own 1767139200000.0>>");
     }, "--++"},
    {"one in a comment that is a graphics state, too", [](Pdf pdf) { pdf.put(kState, "<</Subtype/Text/Rect[0 0 9 9]/LW 4294967386>>"); }, [](Pdf pdf) {
       pdf.edit(kPage, "]>>", ref(kNew) + "]>>").edit(kResources, ref(kState), ref(kNew)).put(kNew, "<</Subtype/Text/Rect[0 0 9 9]/LW 4294967386.0>>");
     }, "----"},
    {"the flags and the length of a field", [](Pdf pdf) { pdf.edit(kName, "/F 4", "/F 4.0/MaxLen 8.0"); },
     [](Pdf pdf) { pdf.edit(kName, "/F 4.0/MaxLen 8.0", "/F 4/MaxLen 8"); }, "-+++"},
    {"those of one that is filled in", [](Pdf pdf) { pdf.edit(kName, "/F 4", "/F 4.0/MaxLen 8.0"); },
     [](Pdf pdf) { fillIn(pdf); pdf.edit(kName, "/F 4.0/MaxLen 8.0", "/F 4/MaxLen 8"); }, "-+++"},
    {"with flags, length and label that stood behind references", [](Pdf pdf) {
       pdf.add(kName, "/Ff" + ref(kNew) + "/MaxLen" + ref(kNew + 1) + "/TU" + ref(kNew + 2)).put(kNew, "2").put(kNew + 1, "8").put(kNew + 2, "(Name)");
     }, [](Pdf pdf) {
       fillIn(pdf);
       pdf.edit(kName, "/Ff" + ref(kNew) + "/MaxLen" + ref(kNew + 1) + "/TU" + ref(kNew + 2), "/Ff 2/MaxLen 8/TU(Name)");
     }, "-+++"},
    {"the same, which hides it for some", [](Pdf pdf) { pdf.edit(kName, "/F 4", "/F 2.0"); },
     [](Pdf pdf) { fillIn(pdf); pdf.edit(kName, "/F 2.0", "/F 2"); }, "---+"},
    {"a page to go to", [](Pdf pdf) { pdf.edit(kLink, ref(kPage) + "/Fit", "1.0/XYZ 9.0 9.0 0"); }, [](Pdf pdf) { pdf.edit(kLink, "1.0", "1"); }, "--++"},
    {"a place there", [](Pdf pdf) { pdf.edit(kLink, ref(kPage) + "/Fit", "1/XYZ 9.0 9.0 0"); }, [](Pdf pdf) { pdf.edit(kLink, "9.0 9.0", "9 9"); }, "++++"},
    {"a number behind a reference", nothing, [](Pdf pdf) { pdf.edit(kState, "0.05", ref(kNew)).put(kNew, "0.05"); }, "----"},
    {"a widget that stands in its page", nothing, [](Pdf pdf) { pdf.edit(kPage, ref(kFree), pdf.textOf(kFree)); }, "---+"},
    {"a whole real in a stream", withRealWidth, [](Pdf pdf) { pdf.edit(kImage, "1.0", "1"); }, "----"},
    {"one that a stream refers to", withRealWidth, [](Pdf pdf) { pdf.put(kNew, "1"); }, "----"},
    {"an image under another number", nothing, [](Pdf pdf) { pdf.put(kNew, pdf.textOf(kImage)).edit(kResources, ref(kImage), ref(kNew)); }, "++++"},
    {"a signed twin", [](Pdf pdf) { withTwin(pdf, ""); }, [](Pdf pdf) { pdf.edit(kResources, ref(kState), ref(kNew)); }, "++++"},
    {"one that becomes a twin as a part is freed", [](Pdf pdf) { withTwin(pdf, "/ca" + ref(kNew + 1)); },
     [](Pdf pdf) { pdf.edit(kResources, ref(kState), ref(kNew)).free(kNew + 1); }, "????"},
    {"a filter lost", [](Pdf pdf) { pdf.put(kFontProgram, streamOf("/Filter/ASCIIHexDecode", "676C79706873>")); },
     [](Pdf pdf) { pdf.put(kFontProgram, streamOf("", "glyphs")); }, "----"},
    {"a comment's look with parameters that say nothing", nothing, [](Pdf pdf) {
       pdf.put(kCommentLook, flatedStreamOf("/BBox[0 0 9 9]/DecodeParms<</Predictor 1/Columns 3>>", "q Q"));
     }, "--++"},
    {"with rows of no length, for which PDFium draws the data as they stand", nothing, [](Pdf pdf) {
       pdf.put(kCommentLook, flatedStreamOf("/BBox[0 0 9 9]/DecodeParms<</Columns -5>>", "q Q"));
     }, "---+"},
    {"with rows beyond what it unpacks", nothing, [](Pdf pdf) {
       pdf.put(kCommentLook, flatedStreamOf("/BBox[0 0 9 9]/DecodeParms<</Columns 65537>>", "q Q"));
     }, "---+"},
    {"in another filter, where it does so after a failure", nothing, [](Pdf pdf) {
       pdf.put(kCommentLook, streamOf("/BBox[0 0 9 9]/Filter/ASCIIHexDecode", ">q Q"));
     }, "---+"},
    {"the look of a field in one", nothing, [](Pdf pdf) {
       fillIn(pdf);
       pdf.put(kNameLook, streamOf("/BBox[0 0 100 20]/Filter/ASCIIHexDecode", ">q Q"));
     }, "---+"},
    {"with a predictor, whose last row readers complete in their own ways", nothing, [](Pdf pdf) {
       pdf.put(kCommentLook, flatedStreamOf("/BBox[0 0 9 9]/DecodeParms<</Predictor 12/Columns 9>>", "\0q Q"s));
     }, "---+"},
    {"a key of content lost", [](Pdf pdf) { pdf.add(kContent, "/Own 1"); }, [](Pdf pdf) { pdf.edit(kContent, "/Own 1", ""); }, "---+"},
  });
}

TEST_F(Prepared, SpawnedWidgetsAreThoseOfTheTemplate) {
  const auto spawn = [](Pdf pdf) { laterUpdate("a page spawned").write(pdf); };
  EXPECT_EQ(verdictsOn([](Pdf pdf) {
    pdf.edit(kForm, "]", ref(kNew + 9) + "]").put(kNew + 9, "<</FT/Tx/T(line)/Kids[]>>");
  }, [&](Pdf pdf) {
    spawn(pdf);
    pdf.edit(kForm, ref(kNew + 3), "").edit(kNew + 4, "/FT/Tx/T(line)/Parent" + ref(kNew + 3), "/Parent" + ref(kNew + 9));
    pdf.edit(kNew + 9, "[]", "[" + ref(kNew + 4) + "]");
  }), "-+++") << "one that joins a signed field";
  for (const auto& [corner, verdicts] : {std::pair("110 30", "-+++"), std::pair("110 700", "---+")})
    EXPECT_EQ(verdictsOn(nothing, [&](Pdf pdf) {
      spawn(pdf);
      pdf.edit(kForm, ref(kNew + 3), "").edit(kNew + 4, "110 30", corner);
    }), verdicts) << "one without a field, up to " << corner;
}

TEST_F(Prepared, SpawnedCommentsAreThoseOfTheTemplate) {
  const std::string comment = "<</Subtype/Text/Rect[0 0 9 9]/Contents(Void)";
  const std::string window = "<</Subtype/Popup/Rect[0 0 612 792]/Open true/Parent" + ref(kNew + 5) + ">>";
  for (const auto& [more, verdicts] : {std::pair(std::string(), "-+++"), std::pair(window, "--++")})
    EXPECT_EQ(verdictsOn([&](Pdf pdf) { pdf.edit(kTemplate, "/Annots[", "/Annots[" + comment + ">>"); }, [&](Pdf pdf) {
      laterUpdate("a page spawned").write(pdf);
      pdf.edit(kNew, "]>>", ref(kNew + 5) + more + "]>>").put(kNew + 5, comment + ">>");
    }), verdicts) << more;
}

TEST_F(Prepared, ANewAppearanceBlendsNothingWhereThePageWouldChange) {
  const auto blendForATime = [](Pdf pdf) { lookForATime(pdf, "/Resources<</ExtGState<</B<</BM/Multiply>>>>>>"); };
  const auto blend = [](Pdf pdf) {
    pdf.edit(kName, "/V()", "/V(Eve)").put(kNameLook, streamOf("/BBox[0 0 100 20]/Resources<</ExtGState<</B<</BM/Multiply>>>>>>", "q Q"));
  };
  check({
    {"a plain page", nothing, blend, "-+++"},
    {"one that overprints", [](Pdf pdf) { pdf.add(kState, "/OP true"); }, blend, "---+"},
    {"a plain page, with a look without a box that only a packed copy has", withoutDoubt, blendForATime, "?+++"},
    {"the same, and PDFium draws its data as they stand", withoutDoubt, [](Pdf pdf) { lookForATime(pdf, "/DecodeParms<</Columns -5>>"); }, "???+"},
    {"one that overprints, with that", [](Pdf pdf) { withoutDoubt(pdf); pdf.add(kState, "/OP true"); }, blendForATime, "???+"},
    {"one whose glyphs blend", [](Pdf pdf) {
       pdf.edit(kResources, "/Font<<", "/Font<</Type3<</CharProcs<<>>/Resources<</ExtGState<</D<</BM/Difference>>>>>>>>");
     }, blend, "---+"},
    {"one that blends too", [](Pdf pdf) { pdf.add(kState, "/OP true/BM/Multiply"); }, blend, "-+++"},
    {"many looks in a font with the widths of all its letters", nothing, [](Pdf pdf) {
       std::string widths, states;
       for (int letter = 0; letter < 65536; ++letter) widths += " 600";
       pdf.put(kNew, "<</W[0[" + widths + "]]>>");
       for (int number = kNew + 1; number < kNew + 200; ++number) {
         pdf.put(number, streamOf("/BBox[0 0 100 20]/Resources<</Font<</F" + ref(kNew) + ">>>>", "q Q"));
         states += "/State" + std::to_string(number) + ref(number);
       }
       pdf.edit(kName, "/V()", "/V(Eve)").edit(kName, ref(kNameLook), "<<" + states + ">>");
     }, "-+++"},
  });
}

TEST_F(Prepared, AStateIsJudgedWhenItComesIntoView) {
  check({
    {"the one that goes", [](Pdf pdf) { withCheckBox(pdf, "q", "q Q"); }, checkTheBox, "-+++"},
    {"the one that comes", [](Pdf pdf) { withCheckBox(pdf, "q Q", "Q"); }, checkTheBox, "---+"},
    {"one that comes in another filter than Flate, as it was signed", [](Pdf pdf) {
       withCheckBox(pdf, "q Q", "");
       pdf.put(kNew + 1, streamOf("/Filter/ASCIIHexDecode", "712051>"));
     }, checkTheBox, "-+++"},
    {"one whose name stands behind a reference", [](Pdf pdf) { withCheckBox(pdf, "q Q", "q Q"); },
     [](Pdf pdf) { pdf.edit(kName, "/AS/Off", "/AS" + ref(kNew + 2)).put(kNew + 2, "/Off"); }, "---+"},
    {"all behind a reference, where poppler finds none", [](Pdf pdf) { withCheckBox(pdf, "q Q", "q Q"); }, [](Pdf pdf) {
       const std::string states = "<</Off" + ref(kNew) + "/On" + ref(kNew + 1) + ">>";
       pdf.edit(kName, states, ref(kNew + 2)).put(kNew + 2, states);
     }, "-+++"},
  });
}
// clang-format on

TEST_F(Prepared, AFieldMayLoseItsLookOnlyWhereSomebodyMayHaveSignedIt) {
  const auto withLook = [](const std::string& field) {
    return [=](Pdf pdf) {
      withField(pdf, "/Subtype/Widget/Rect[0 0 99 99]/AP<</N" + ref(kNameLook) + ">>" + field);
      pdf.edit(kPage, "]>>", ref(kNew) + "]>>");
    };
  };
  const auto loseLook = [](Pdf pdf) { pdf.edit(kNew, "/AP<</N" + ref(kNameLook) + ">>", ""); };
  EXPECT_EQ(verdictsOn(withLook("/FT/Sig"), loseLook), "-+++");
  EXPECT_EQ(verdictsOn(withLook("/FT/Btn/Ff 65536"), loseLook), "---+");
}

// When viewers stop drawing it themselves.
TEST_F(Prepared, ALockedFieldShowsTheWordsOfItsValue) {
  const std::string helvetica = "/Subtype/Type1/BaseFont/Helvetica";
  const struct {
    std::string content, font, verdicts, field = "", box = "/BBox[0 0 100 20]";
  } cases[] = {
      {"/Tx BMC q 1 1 98 18 re W n BT 0 g /F 9 Tf 2 6 Td (1\\060) Tj 0 -5.5 Td <30> Tj ET Q EMC", "", "-++-"},
      {"/Tx BMC q 1 1 98 18 re W n BT 0 g /F 9 Tf 2 6 Td (1\\0600) Tj ET Q EMC", "", "++++"},
      {"BT /F 9 Tf 1 0 0 1 2 6 Tm <313030> Tj ET", "/Encoding/WinAnsiEncoding", "++++"},
      {"BT /F 9 Tf 2 6 Td (900) Tj ET", "", "-++-"},
      {"BT /F 9 Tf 2 6 Td (100) Tj ET", "", "-++-", "/Ff 8192"},
      {"BT /F 9 Tf 2 6 Td (100) Tj ET", "/DescendantFonts[<<>>]", "-++-"},
      {"W n BT /F 9 Tf 2 6 Td (100) Tj ET", "", "-++-"},
      {"0 0 m 0 9 9 9 9 0 c W n BT /F 9 Tf 2 6 Td (100) Tj ET", "", "-++-"},
      {"BT 2 90 Td q 0 -84 Td Q 0 g /F 9 Tf 0 0 Td (100) Tj ET", "", "-++-"},
      {"BT /F 9 Tf 2 6 Td (100) Tj ET 0 0 9 9 re f", "", "-++-"},
      {"1 g BT /F 9 Tf 2 6 Td (100) Tj ET", "", "-++-"},
      {"BT 3 Tr /F 9 Tf 2 6 Td (100) Tj ET", "", "-++-"},
      {"BT /F 9 Tf 90 6 Td (100) Tj ET", "", "-++-"},
      {"BT /F 9 Tf 2 1 Td (100) Tj ET", "", "-++-"},
      {"BT /F 9 Tf 20 6 Td (1) Tj -15 0 Td (00) Tj ET", "", "-++-"},
      {"BT /F 9 Tf 2 6 Td (100) Tj ET", "/Encoding<</Differences[49/nine]>>", "-++-"},
      {"BT /F 9 Tf 2 6 Td (100) Tj ET", "/FontDescriptor<</Flags 32>>", "++++"},
      {"BT /F 9 Tf 2 6 Td (100) Tj ET", "/FontDescriptor<</FontFile2" + ref(kFontProgram) + ">>", "----"},
      {"", "", "-++-"},
      {"1 1 1 rg 0 -0.05 100 20 re f* BT 0 g /F 9 Tf 2 6 Td (100) Tj ET", "", "-+++"},
      {"1 g 0 0 100 20 re f", "", "-++-"},
      {"1 g 2 6 5 9 re f BT 0 g /F 9 Tf 2 6 Td (100) Tj ET", "", "-++-"},
      {"BT /F 9 Tf 2 6 Td (100) Tj ET 1 g 0 0 100 20 re f", "", "-++-"},
      {"BT 9 0 0 Td ET BT /F 9 Tf 2 6 Td (100) Tj ET", "", "++++"},
      {"BT 9 0 0 Td /F 9 Tf (100) Tj ET", "", "-++-"},
      {"BT /F 9 Tf 2 6 Td (100) Tj ET", "", "++++", "/MK<</R 90>>",
       "/BBox[0 0 20 100]/Matrix[0.00000000000000006 1 -1 0 100 0]"},
      {"BT /F 9 Tf 2 6 Td (100) Tj ET", "", "-++-", "/MK<</R 90>>",
       "/BBox[0 0 100 20]/Matrix[0 1 -1 0 20 0]"},
      {"BT /F 9 Tf 2 6 Td (100) Tj ET", "", "-++-", "/MK<</R 180>>"},
      {"BT /F 9 Tf 2 6 Td (100) Tj ET", "", "-++-", "", "/BBox[0 0 100 20]/Matrix[-1 0 0 -1 100 20]"},
  };
  for (const auto& [content, font, verdicts, field, box] : cases) {
    const auto drawTotal = [&](Pdf pdf) {
      withLooksMadeAnew(pdf);
      pdf.add(kTotal, field + "/V(100)/AP<</N" + ref(kTotalLook) + ">>");
      pdf.put(kTotalLook, streamOf(box + "/Resources<</Font<</F<<" + helvetica + font + ">>>>>>", content));
    };
    EXPECT_EQ(verdictsOn(drawTotal, [](Pdf pdf) { pdf.edit(kForm, "true", "false"); }), verdicts)
        << content << font << field << box;
  }
}

TEST_F(Prepared, ContentIsCutOnlyBehindOperators) {
  const std::pair<std::string, bool> cases[] = {
      {"[(a)-2 (b)] TJ % c|\n/P<</A 1>>BDC", true},
      {"[(a)|-2 (b)] TJ", false},
      {"[(a)-2 (b)]||TJ", false},
      {"q ||Q", false},
      {"q Q|", false},
      {"|", true},
      {"(a \\) (b) | c) Tj", false},
      {"<61 |62> Tj", false},
      {"/P <|</A 1>> BDC", false},
      {"(%) Tj |q", true},
      {"BI /W 1 |/H 1 /IM true ID x EI Q", false},
      {"BI /W 2 /H 2 /BPC 8 /CS /G ID ((%( EI |Q", true},
      {"BI /W 9 /H 1 /BPC 8 /CS /G ID x EI |q Q  EI Q", false},
      {"BI /W 1 /H 1 /IM true /F /AHx ID 00> EI |Q", true},
      {"BI /W 1 /H 1 /IM true /F /Fl ID x EI |q EI Q", false},
  };
  for (const auto& [marked, isAllowed] : cases) {
    std::string whole = marked;
    std::erase(whole, '|');
    const auto cut = [&](Pdf pdf) {
      std::string pieces;
      int number = kNew;
      for (const auto piece : std::views::split(marked, '|')) {
        pieces += ref(number);
        pdf.put(number++, flatedStreamOf("", {piece.begin(), piece.end()}));
      }
      pdf.edit(kPage, ref(kContent), "[" + pieces + "]");
    };
    EXPECT_EQ(verdictsOn([&](Pdf pdf) { pdf.put(kContent, streamOf("", whole)); }, cut),
              isAllowed ? "++++" : "---+")
        << marked;
  }
}

// As pdf-lib does around the page to which it adds a comment.
TEST_F(Prepared, TheStateIsSavedOnlyAroundContentThatRestoresItsOwn) {
  const std::string hex = "/Filter/ASCIIHexDecode";
  const struct {
    const char *what, *verdicts;
    std::vector<std::string> signedPieces;
    std::string added = "", restore = streamOf("", "Q\n");
  } cases[] = {
      {"its own", "++++", {streamOf("", "q 9 0 0 9 0 0 cm Q")}},
      {"its own in pieces", "++++", {streamOf("", "[(a)]"), streamOf("", ""), streamOf("", "TJ")}},
      {"more", "---+", {streamOf("", "9 0 0 9 0 0 cm Q 0 0 9 9 re f")}},
      {"more, behind what may be a comment",
       "---+",
       {streamOf("", "%"), streamOf("", "q "), streamOf("", "Q Q")}},
      {"what some readers unpack otherwise", "---+", {streamOf(hex, "712051>")}},
      {"its own, in a frame that they do", "---+", {streamOf("", "q Q")}, "", streamOf(hex, "510A>")},
      {"what is new", "---+", {}, streamOf("", "Q 0 0 9 9 re f q")},
  };
  for (const auto& [what, verdicts, signedPieces, added, restore] : cases) {
    enum { kSave = kNew, kRestore, kAdded, kFirstPiece };
    std::string list;
    for (size_t i = 0; i < signedPieces.size(); ++i) list += ref(kFirstPiece + static_cast<int>(i));
    const auto prepare = [&](Pdf pdf) {
      pdf.edit(kPage, ref(kContent), "[" + list + "]");
      for (size_t i = 0; i < signedPieces.size(); ++i)
        pdf.put(kFirstPiece + static_cast<int>(i), signedPieces[i]);
    };
    const auto frameTwice = [&](Pdf pdf) {
      pdf.put(kSave, streamOf("", "q\n")).put(kRestore, restore);
      if (!added.empty()) pdf.put(kAdded, added);
      const std::string framed = added.empty() ? list : ref(kAdded);
      pdf.edit(kPage, "[" + list + "]",
               "[" + ref(kSave) + ref(kSave) + framed + ref(kRestore) + ref(kRestore) + "]");
    };
    EXPECT_EQ(verdictsOn(prepare, frameTwice), verdicts) << what;
  }
}

}  // namespace
