#include "tests/support/odd_bytes.h"

#include <iomanip>
#include <sstream>
#include <stdexcept>

using namespace std::string_literals;
using std::to_string;

// The page is object 3 and its content 4. The catalog refers to 7, and nothing to 8; from 10 on numbers are
// new.
namespace {

using Pdf = HandMadePdf&;

constexpr char kFine[] = "";
constexpr char kForeign[] = "it has bytes that belong to no object";
constexpr char kStray[] = "an object has a stray token";
constexpr char kBracket[] = "an object lacks a bracket";
constexpr char kEscape[] = "a name has a bad # sign";
constexpr char kComment[] = "an object has a comment inside";
constexpr char kZero[] = "an object has a byte that not all readers take for white space";
constexpr char kLimits[] = "a number or name is too long, or objects are nested too deep";
constexpr char kLength[] = "a stream has a wrong length";
constexpr char kNoEnd[] = "an object doesn't end with endobj";
constexpr char kRepeated[] = "a key is repeated with another value";
constexpr char kUnlisted[] = "an object is missing from the cross-references";
constexpr char kUnwritten[] = "an object is listed that wasn't written";
constexpr char kMisplaced[] = "an object isn't where the file says";
constexpr char kTwice[] = "an object is listed twice";
constexpr char kSection[] = "cross-references are malformed";
constexpr char kContainer[] = "an object stream is malformed";
constexpr char kFilters[] = "something is packed in an unusual way";
constexpr char kChain[] = "the cross-references don't go on with those that were signed";
constexpr char kSideStream[] = "/XRefStm names no proper stream of cross-references";
constexpr char kMisread[] = "readers that search the file may find other objects";
constexpr char kSize[] = "/Size doesn't fit the objects";
constexpr char kMark[] = "a string, comment or stream holds what looks like an object, trailer or table";
constexpr char kLinearized[] = "a linearization holds only since the file grew";
constexpr char kGeneration[] = "a reference has another generation than its object";
constexpr char kNull[] = "a key with the value null has come";
constexpr char kContent[] = "the content of a page refers to an object";
constexpr char kNoLine[] = "an object or trailer begins no line";
constexpr char kRepairs[] = "some readers repair the file for an object in an object stream";
constexpr char kEncryption[] = "a trailer names another encryption";
constexpr char kMetadata[] = "what is named as /Metadata has another use";
constexpr char kDisputed[] = "an object was signed as free and in use";
constexpr char kPacking[] = "some readers unpack a stream in another way";
constexpr char kPadding[] = "encrypted data or strings end in an unusual way";
constexpr char kLongText[] = "some readers take the end of a long text for other entries";
constexpr char kBehindEnd[] = "a signed object reaches into what was appended";

std::string padded(size_t number, size_t digits = 10) {
  return std::string(digits - to_string(number).size(), '0') + to_string(number);
}
std::string nested(size_t depth) { return std::string(depth, '[') + std::string(depth, ']'); }

void touch(Pdf pdf) { pdf.put(10, "<<>>"); }
void pack(Pdf pdf) { pdf.put(10, "<</A 1>>").put(11, "[2]").pack(12, {10, 11}); }
void data(Pdf pdf, const std::string& bytes) { pdf.put(10, streamOf("", bytes)); }
void content(Pdf pdf, const std::string& bytes, const std::string& beforeMark) {
  pdf.put(4, "<</Length " + to_string(bytes.size()) + ">>stream\n" + bytes + beforeMark + "endstream");
}
void moreLines(Pdf pdf, const std::string& lines) { pdf.spoil("trailer", lines + "trailer"); }
std::string lineOf(Pdf pdf, const std::string& head) { return padded(pdf.placeOf(head)) + " 00000 n \n"; }

// In a stream of cross-references.
std::string rowOf(size_t place) {
  std::ostringstream row;
  row << std::hex << std::setfill('0') << "01" << std::setw(8) << place << "0000";
  return fromHex(row.str());
}

// Object 20, which no section lists: a stream of cross-references with one entry. Answers its place.
size_t hideSection(Pdf pdf, const std::string& entries, int number, const std::string& row) {
  const size_t place = pdf.bytes().size();
  pdf.hide(
      "20 0 obj\n" +
      streamOf("/Type/XRef/Size 21/W[1 1 1]/Index[" + to_string(number) + " 1]" + entries, fromHex(row)) +
      "\nendobj\n");
  return place;
}
void nameSideStream(Pdf pdf, size_t place) { pdf.inTrailer("/Size 21/XRefStm " + to_string(place)); }
void hybrid(Pdf pdf) {
  pdf.put(12, streamOf("/Type/ObjStm/N 1/First 5", "11 0 [2]")).put(7, "[11 0 R]");
  nameSideStream(pdf, hideSection(pdf, "", 11, "020C00"));
}
void appendStream(Pdf pdf) { pdf.put(13, "<<>>").pack(14, {13}); }
void repeatSideStream(Pdf pdf) { nameSideStream(pdf, pdf.placeOf("20 0 obj")); }

void linearize(Pdf pdf) { pdf.hide("30 0 obj<</Linearized 1/L 0000000000>>endobj\n"); }
void wakeLinearization(Pdf pdf) {
  pdf.spoil("/L 0000000000", "/L " + padded(pdf.endRevision().bytes().size()));
}

// Puts zeros into each row of the last stream of cross-references.
void widen(Pdf pdf, size_t place, size_t zeros, const std::string& widths) {
  const std::string& bytes = pdf.endRevision().bytes();
  const size_t start = bytes.rfind(">>stream\n") + 9;
  const std::string rows = bytes.substr(start, bytes.find("\nendstream", start) - start);
  std::string wider;
  for (size_t row = 0; row < rows.size(); row += 7)
    wider += rows.substr(row, 7).insert(place, std::string(zeros, '\0'));
  pdf.spoil(rows, wider).spoil("/W[1 4 2]", widths);
  pdf.spoil("/Length " + to_string(rows.size()), "/Length " + to_string(wider.size()));
}

// Brings the next object to this place.
void fillUpTo(Pdf pdf, size_t place) { pdf.hide(std::string(place - pdf.bytes().size() - 1, ' ') + '\n'); }
void longText(Pdf pdf) { pdf.put(7, "<</A<</B(" + std::string(300, 'a') + ")>>>>"); }
void nameWrongFreeObject(Pdf pdf) { pdf.inTrailer("").spoil("0000000000 00001 f", "0000009999 00001 f"); }

void dangle(Pdf pdf) { pdf.put(7, "[9 0 R]"); }
void signNull(Pdf pdf) { pdf.add(3, "/Rotate null"); }

constexpr char kDrawnFrom9[] = "BI /W 1 /H 1 /BPC 1 /D 9 0 R ID x EI";
void drawFrom9(Pdf pdf) { content(pdf, kDrawnFrom9, "\n"); }
void drawFrom9InColours(Pdf pdf) { content(pdf, "BI /W 1 /H 1 /BPC 8 /CS[/I/RGB 0 9 0 R]ID x EI", "\n"); }
void drawFrom9In(Pdf pdf, const std::string& resources) {
  pdf.put(7, "/Form")
      .put(8, streamOf("/Subtype 7 0 R", kDrawnFrom9))
      .add(3, "/Resources<<" + resources + ">>");
}
void packDrawnFrom9(Pdf pdf, const std::string& filter) {
  const std::string text = kDrawnFrom9;
  pdf.put(8, "/RunLengthDecode");
  pdf.put(4, streamOf(filter, static_cast<char>(text.size() - 1) + text + "\x80"));
}
// Letters of two bytes, which are stored as they are.
void writeStreet(Pdf pdf) { content(pdf, "(\0001\0000\0 \0R\0u\0e)Tj"s, "\n"); }
void put9(Pdf pdf) { pdf.put(9, "[1 0]"); }
// Object 19 is free in the table, and in use in the stream beside it.
void contradict(Pdf pdf) {
  pdf.hide("19 0 obj 1 endobj\n").free(19);
  nameSideStream(pdf, hideSection(pdf, "", 19, "010900"));
}
void packMany(Pdf pdf) {
  std::string references;
  std::vector<int> numbers;
  for (int number = 100; number < 4100; ++number) {
    references += to_string(number) + " 0 R ";
    numbers.push_back(number);
    pdf.put(number, "<</A null" + std::string(100, ' ') + ">>");
  }
  pdf.put(7, "[" + references + "]").pack(12, numbers);
}
void packSpare(Pdf pdf) { pdf.put(7, "[8 0 R]").put(8, "<<>>").pack(12, {8}); }
void packLayer(Pdf pdf) { pdf.put(7, "[8 0 R]").put(8, "<</Type/OCG>>").pack(12, {8}); }

void beginWithEmptyTable(Pdf pdf) { pdf.hide("xref\n0 0\ntrailer<<>>\n").chainTo(9); }
// With no password.
void encryptBy(Pdf pdf, const std::string& ciphers) {
  pdf.inTrailer("/ID[(i)(i)]/Encrypt<</Filter/Standard/V 4/R 4/Length 128" + ciphers + "/P -4/O(" +
                std::string(32, 'o') + ")/U<99133C4A4B32162B99CD302361B9E83F" + std::string(32, '0') + ">>>");
}
// With a cipher that leaves all as it is.
void encrypt(Pdf pdf) { encryptBy(pdf, "/CF<<>>/StmF/Identity/StrF/Identity"); }
void encryptWithAes(Pdf pdf) { encryptBy(pdf, "/CF<</A<</CFM/AESV2>>>>/StmF/A/StrF/A"); }
// Object 10, encrypted: "100" with its padding, and a text whose last byte alone tells of one byte.
constexpr char kPadded[] = "69696969696969696969696969696969195D53E0A729FDE2435447EF0E921EB4";
constexpr char kBadlyPadded[] = "69696969696969696969696969696969DBB0AB8D68FA2B8B26C0D1C7159ADE5F";

void deflated(Pdf pdf, const std::string& digits) {
  pdf.put(10, streamOf("/Filter/FlateDecode", fromHex(digits)));
}

// clang-format off
const std::vector<OddBytes> kSyntax = {
  {"comments between objects", [](Pdf pdf) { pdf.hide("% one\r\n\0 %two\n"s).put(10, "1").spoil("startxref", "%three\nstartxref"); }, kFine},
  {"an object right behind the signed mark", [](Pdf pdf) { touch(pdf.spoil("%%EOF\n", "%%EOF")); }, kFine},
  {"a new one right behind another mark", [](Pdf pdf) { touch(pdf); pdf.spoil("%%EOF\n", "%%EOF").put(11, "1"); }, kFine},
  {"an object whose number stands on another line", [](Pdf pdf) { touch(pdf); pdf.spoil("10 0 obj", "10\n0 obj"); }, "the number of an object is spelled in an unusual way"},
  {"two objects on a line", [](Pdf pdf) { touch(pdf); pdf.put(11, "1").spoil("endobj\n11", "endobj 11"); }, kNoLine},
  {"a word between objects", [](Pdf pdf) { touch(pdf.hide("word\n")); }, kForeign},
  {"a dictionary between revisions", [](Pdf pdf) { touch(pdf); touch(pdf.endRevision().hide("<</Root 8 0 R>>\n")); }, kForeign},
  {"a word behind the trailer", [](Pdf pdf) { touch(pdf); pdf.spoil("startxref", "word startxref"); }, kForeign},
  {"a comment behind startxref", [](Pdf pdf) { touch(pdf); pdf.spoil("startxref", "startxref %"); }, "startxref is malformed"},
  {"no mark", [](Pdf pdf) { touch(pdf); touch(pdf.spoil("%%EOF", "     ")); }, "the end-of-file mark is missing"},
  {"one byte", [](Pdf pdf) { pdf.hide("x"); }, "bytes follow the last revision"},

  {"all that is proper", [](Pdf pdf) { pdf.put(10, "<</A[+1 -.5 6. null true<4 a>(a(%)\\))/ /#41]/B null>>"); }, kFine},
  {"a word in an array", [](Pdf pdf) { pdf.put(10, "[1 x]"); }, kStray},
  {"a value without a key", [](Pdf pdf) { pdf.put(10, "<</A 1 2>>"); }, kStray},
  {"a key without a value", [](Pdf pdf) { pdf.put(10, "<</A>>"); }, kStray},
  {"two signs", [](Pdf pdf) { pdf.put(10, "[--1]"); }, kStray},
  {"an exponent", [](Pdf pdf) { pdf.put(10, "[1e3]"); }, kStray},
  {"two points", [](Pdf pdf) { pdf.put(10, "1.2.3"); }, kStray},
  {"a letter among hex digits", [](Pdf pdf) { pdf.put(10, "<4x1>"); }, kStray},
  {"a reference that wraps around", [](Pdf pdf) { pdf.put(10, "[4294967300 0 R]"); }, kStray},
  {"a stray token in the trailer", [](Pdf pdf) { pdf.inTrailer("/A 1 }"); }, kStray},
  {"a stray token in an object stream", [](Pdf pdf) { pdf.put(10, "1 x").pack(12, {10}); }, kStray},
  {"an open array", [](Pdf pdf) { pdf.put(10, "<</A[1>>"); }, kBracket},
  {"half a bracket", [](Pdf pdf) { pdf.put(10, "<</A 1>"); }, kBracket},
  {"an open string in an object stream", [](Pdf pdf) { pdf.put(10, "(a").put(11, "(b)").pack(12, {10, 11}); }, kBracket},
  {"a comment inside", [](Pdf pdf) { pdf.put(10, "[4 %\n0 R]"); }, kComment},
  {"a comment behind the data", [](Pdf pdf) { content(pdf, "q Q", "%\n"); }, kComment},
  {"a zero as white space", [](Pdf pdf) { pdf.put(10, "[1\0 2]"s); }, kZero},
  {"a zero among hex digits", [](Pdf pdf) { pdf.put(10, "<4\0 1>"s); }, kZero},
  {"a return in a string", [](Pdf pdf) { pdf.put(10, "<</C[/Indexed/DeviceGray 1(\r\n0)]/V(a\\\rb)>>").inTrailer("/ID[(\r)(\r)]"); }, kFine},
  {"a name that ends early in Chrome", [](Pdf pdf) { pdf.inTrailer("/Root 1 0 R/Root\x80 8 0 R"); }, kZero},
  {"half an escape", [](Pdf pdf) { pdf.put(10, "/A#4"); }, kEscape},
  {"a zero in a key", [](Pdf pdf) { pdf.put(10, "<</A#00 1>>"); }, kEscape},
  {"a bare reference", [](Pdf pdf) { pdf.put(10, "4 0 R"); }, kNoEnd},
  {"no endobj", [](Pdf pdf) { data(pdf, "a"); pdf.spoil("endobj", "      "); }, kNoEnd},
  {"data on the line of the keyword", [](Pdf pdf) { pdf.put(10, "<</Length 2>>stream a\nendstream"); }, kStray},
  {"white space behind the data", [](Pdf pdf) { content(pdf, "q Q", std::string(5000, ' ') + "\r\n"); }, kFine},
  {"a length too short", [](Pdf pdf) { content(pdf, "q", " Q\n"); }, kLength},
  {"a length that is a real", [](Pdf pdf) { pdf.put(10, "<</Length 1.0>>stream\na\nendstream"); }, kLength},
  {"a length of its own", [](Pdf pdf) { pdf.put(10, "<</Length 11 0 R>>stream\na\nendstream").put(11, "1").pack(12, {11}); }, kFine},
  {"a length of its own that changes", [](Pdf pdf) { pdf.put(4, "<</Length 11 0 R>>stream\nq Q\nendstream").put(11, "3").endRevision().put(11, "1"); }, kLength},
  {"a stream written again that had a length of its own", [](Pdf pdf) {
     pdf.put(4, "<</Length 11 0 R>>stream\nq Q\nendstream").put(11, "3").endRevision();
     pdf.put(4, streamOf("", "q Q"));
   }, "some readers take a stream for an older one"},
  {"data behind the end of deflated ones", [](Pdf pdf) { deflated(pdf, "789C0300000000016162"); }, kPacking},
  {"up to the limits", [](Pdf pdf) {
     pdf.put(10, "[2147483647 -2147483648 0." + std::string(30, '1') + "/" + std::string(126, 'a') + "#41" + nested(31) + "]");
   }, kFine},
  {"a large integer", [](Pdf pdf) { pdf.put(10, "2147483648"); }, kLimits},
  {"a long number", [](Pdf pdf) { pdf.put(10, "0." + std::string(31, '1')); }, kLimits},
  {"a long number in a reference", [](Pdf pdf) { pdf.put(10, "[" + padded(4, 33) + " 0 R]"); }, kLimits},
  {"a long name", [](Pdf pdf) { pdf.put(10, "/" + std::string(128, 'a')); }, kLimits},
  {"deep nesting", [](Pdf pdf) { pdf.put(10, nested(33)); }, kLimits},

  {"a key repeated with its value", [](Pdf pdf) { pdf.put(10, "<</A[(a) 4 0 R]/A [<61>4 0 R]>>"); }, kFine},
  {"a signature's type repeated", [](Pdf pdf) { pdf.put(10, "<</Type/Sig/ByteRange[]/Type/DocTimeStamp>>"); }, kFine},
  {"another type repeated", [](Pdf pdf) { pdf.put(10, "<</Type/Sig/Type/Page>>"); }, kRepeated},
  {"a document's title repeated", [](Pdf pdf) { pdf.put(10, "<</Title(News)/Trapped/False/Title()>>"); }, kFine},
  {"a bookmark's title repeated", [](Pdf pdf) { pdf.put(10, "<</Title(News)/Parent 4 0 R/Title()>>"); }, kRepeated},
  {"a field's value repeated", [](Pdf pdf) { pdf.put(10, "<</T(a)/V(1)/V(2)>>"); }, kRepeated},
  {"a key repeated", [](Pdf pdf) { pdf.add(3, "/Contents 7 0 R"); }, kRepeated},
  {"a key repeated in another spelling", [](Pdf pdf) { pdf.put(10, "[<</A 1/#41 null>>]"); }, kRepeated},
  {"a key repeated in the trailer", [](Pdf pdf) { pdf.inTrailer("/Root 8 0 R/Root 1 0 R"); }, kRepeated},

  {"words that mislead nobody", [](Pdf pdf) { pdf.put(10, "(a trailer, 1 2 objects, 3 obj, startxref and xref.)"); }, kFine},
  {"the same in a stream", [](Pdf pdf) { data(pdf, "(We need 1 2 objects) Tj\n"); }, kFine},
  {"an object in a string", [](Pdf pdf) { pdf.put(10, "(4 0 obj)"); }, kMark},
  {"an object in a comment", [](Pdf pdf) { touch(pdf.hide("%4 0 obj\n")); }, kMark},
  {"an object in a stream", [](Pdf pdf) { data(pdf, "x4\r0 %\nobj<<>>"); }, kMark},
  {"one far apart", [](Pdf pdf) { data(pdf, "4 0" + std::string(5000, ' ') + "obj"); }, kMark},
  {"one across the pieces that are searched", [](Pdf pdf) { data(pdf, std::string((1 << 18) - 41, 'x') + "4 0 obj"); }, kMark},
  {"a table in a string", [](Pdf pdf) { pdf.put(10, "(see xref )"); }, kMark},
  {"a trailer in a stream", [](Pdf pdf) { data(pdf, "trailer %\n<</Root 8 0 R>>"); }, kMark},

  {"a string that seems to open another", [](Pdf pdf) { pdf.put(10, "[1(a<)]"); }, kMisread},
  {"a trailer's key in an array", [](Pdf pdf) { pdf.put(10, "[1<</Root 8 0 R>>]"); }, kMisread},
  {"a comment whose end looks like a number", [](Pdf pdf) { touch(pdf.hide("%" + std::string(254, 'x') + "12\n")); }, kMisread},
  {"data whose end looks like one", [](Pdf pdf) { data(pdf, "12"); }, kMisread},
  {"what Firefox takes for cross-references", [](Pdf pdf) { pdf.put(10, "(/XRef )"); }, kMisread},
  {"a blank behind the keyword of a stream", [](Pdf pdf) { pdf.put(10, "<</Length 1>>stream \na\nendstream"); }, kMisread},
  {"a dictionary in data behind an overlooked head", [](Pdf pdf) {
     touch(pdf);
     pdf.spoil("%%EOF\n", "%%EOF").put(11, streamOf("", "<</Root 8 0 R>>"));
   }, kMisread},

  {"a stored block behind another", [](Pdf pdf) { deflated(pdf, "789C2A04000000FFFF030000720072"); }, kFine},
  {"one that poppler begins a byte late", [](Pdf pdf) { deflated(pdf, "789C04E0819224499224C9128B9A4756CFDE7BFFFFB908020100FEFF7100720072"); }, kPacking},
  {"the same behind another filter", [](Pdf pdf) {
     pdf.put(10, streamOf("/Filter[/AHx/Fl]", "789C04E0819224499224C9128B9A4756CFDE7BFFFFB908020100FEFF7100720072>"));
   }, kPacking},
  {"deflated data that go on", [](Pdf pdf) { deflated(pdf, "789C2A0400"); }, kPacking},
  {"a filter under its short key", [](Pdf pdf) { pdf.put(10, streamOf("/F/AHx", "41>")); }, kPacking},
  {"a filter that may change", [](Pdf pdf) { pdf.put(10, streamOf("/Filter 7 0 R", "a")); }, kPacking},
};

const std::vector<OddBytes> kSections = {
  {"an empty table", [](Pdf pdf) { pdf.inTrailer("").spoil("0 1\n0000000000 00001 f \n", ""); }, kFine},
  {"another catalog", [](Pdf pdf) { pdf.put(99, pdf.textOf(1)).inTrailer("/Root 99 0 R"); }, kFine},
  {"an entry listed again", [](Pdf pdf) { pdf.point(4, pdf.placeOf("4 0 obj")); }, kFine},
  {"offsets at white space", [](Pdf pdf) {
     pdf.point(10, pdf.bytes().size() - 1).hide(" 10 0 obj 1 endobj\n").endRevision();
     pdf.spoil(to_string(pdf.lastSection()), to_string(pdf.lastSection() - 1));
   }, kFine},
  {"an offset at a comment", [](Pdf pdf) { pdf.point(10, pdf.bytes().size()).hide("%\n10 0 obj 1 endobj\n"); }, kMisplaced},
  {"an offset into a number", [](Pdf pdf) { pdf.point(4, pdf.bytes().size() + 1).point(14, pdf.bytes().size()).hide("14 0 obj 1 endobj\n"); }, kUnwritten},
  {"an object that isn't listed", [](Pdf pdf) { touch(pdf.hide("4 0 obj 1 endobj\n")); }, kUnlisted},
  {"one written twice", [](Pdf pdf) { touch(pdf.hide("10 0 obj 1 endobj\n")); }, kUnlisted},
  {"one listed as free", [](Pdf pdf) { pdf.hide("8 0 obj 1 endobj\n").free(8); }, kUnlisted},
  {"an older version listed again", [](Pdf pdf) { pdf.add(3, "").endRevision().point(3, pdf.placeOf("3 0 obj")); }, kUnwritten},
  {"members that aren't listed", [](Pdf pdf) { pdf.put(12, streamOf("/Type/ObjStm/N 1/First 4", "3 0 <<>>")); }, kUnlisted},
  {"the same behind a type of its own", [](Pdf pdf) { pdf.put(11, "/ObjStm").put(12, streamOf("/Type 11 0 R/N 1/First 4", "3 0 <<>>")); }, kContainer},
  {"a member at another index", [](Pdf pdf) { pack(pdf); pdf.spoil(fromHex("020000000C0001"), fromHex("020000000C0000")); }, kMisplaced},
  {"members out of order", [](Pdf pdf) { pack(pdf); pdf.spoil("10 0 11 9", "10 9 11 0"); }, kContainer},
  {"many spaces before the first packed object", [](Pdf pdf) {
     pdf.put(11, "1").pack(12, {11}).put(12, streamOf("/Type/ObjStm/N 1/First 40/Filter/FlateDecode", fromHex("789C33345430502002180200739B0564")));
   }, "an object stream has too many objects, or too much before them"},
  {"an object stream with odd parameters", [](Pdf pdf) { pack(pdf); pdf.add(12, "/Filter[]/DecodeParms<</Predictor 15>>"); }, kFilters},
  {"an object stream with parameters that change nothing", [](Pdf pdf) { pack(pdf); pdf.add(12, "/Filter[]/DecodeParms<<>>"); }, kFine},
  {"cross-references with a filter of their own", [](Pdf pdf) { pack(pdf); pdf.inTrailer("/DecodeParms 7 0 R"); }, kFilters},
  {"cross-references that omit themselves", [](Pdf pdf) { pack(pdf); pdf.spoil("100 1 ]", "]"); }, kFine},
  {"cross-references that call themselves free", [](Pdf pdf) { pack(pdf); pdf.endRevision().spoil(rowOf(pdf.lastSection()), fromHex("0000000000FFFF")); }, kFine},
  {"the same under a number in use", [](Pdf pdf) { pack(pdf); pdf.spoil("100 1 ]", "]").spoil("100 0 obj", "4 0 obj"); },
   "cross-references have the number of another object"},
  {"fewer rows than entries", [](Pdf pdf) { pack(pdf); pdf.spoil("100 1 ]", "100 2 ]"); }, kSection},
  {"a row of an unknown type", [](Pdf pdf) { pack(pdf); pdf.free(8).spoil(fromHex("00000000000000020000000C"), fromHex("03000000000000020000000C")); }, kSection},
  {"a short line", [](Pdf pdf) { touch(pdf); pdf.spoil(" n \n", " n\n"); }, kSection},
  {"a line beside its head", [](Pdf pdf) { touch(pdf); pdf.spoil("10 1\n", "10 1 "); }, kSection},
  {"a space behind the head", [](Pdf pdf) { touch(pdf); pdf.spoil("10 1\n", "10 1 \n"); }, kFine},
  {"two spaces in the head", [](Pdf pdf) { touch(pdf); pdf.spoil("10 1\n", "10  1\n"); }, kSection},
  {"an empty part far away", [](Pdf pdf) { touch(pdf); moreLines(pdf, "9999999 0\n"); }, kSection},
  {"a type of two bytes", [](Pdf pdf) { pack(pdf); widen(pdf, 0, 1, "/W[2 4 2]"); }, kSection},
  {"an index of eight bytes", [](Pdf pdf) { pack(pdf); widen(pdf, 5, 6, "/W[1 4 8]"); }, kFine},
  {"an object at offset 0", [](Pdf pdf) { pdf.point(4, 0); }, kSection},
  {"a trailer that begins no line", [](Pdf pdf) { touch(pdf); pdf.spoil("trailer", " trailer"); }, kNoLine},
  {"a generation that wraps around", [](Pdf pdf) { touch(pdf); pdf.spoil("00000 n", "65536 n"); }, kSection},
  {"the same of a free object", [](Pdf pdf) { pdf.free(8).spoil("00001 f", "65536 f"); }, kSection},

  {"white space before the first packed object", [](Pdf pdf) { pack(pdf); pdf.put(12, streamOf("/Type/ObjStm/N 2/First 10", "10 4 11 6     1 [2]")); },
   "an object stream doesn't begin with its first object"},

  {"a long text", longText, kFine},
  {"the same behind a wrong free object", [](Pdf pdf) { longText(pdf); nameWrongFreeObject(pdf); }, kLongText},
  {"a short text behind one", [](Pdf pdf) { touch(pdf); nameWrongFreeObject(pdf); }, kFine},
  {"the number of an object stream inside a long text", [](Pdf pdf) { fillUpTo(pdf, 9000); longText(pdf); pdf.put(10, "1").pack(9100, {10}); }, kLongText},

  {"an entry twice", [](Pdf pdf) { touch(pdf); moreLines(pdf, "10 1\n" + lineOf(pdf.endRevision(), "10 0 obj")); }, kFine},
  {"free and in use", [](Pdf pdf) { moreLines(pdf.free(4), "4 1\n" + lineOf(pdf, "4 0 obj")); }, kTwice},
  {"free, and in use at the side", [](Pdf pdf) { hybrid(pdf.free(11)); }, kTwice},
  {"a number used again", [](Pdf pdf) { pdf.free(8).endRevision().put(8, "1").spoil("8 0 obj", "8 1 obj").spoil("00000 n", "00001 n"); }, kFine},
  {"the same in its old generation", [](Pdf pdf) { pdf.free(8).endRevision().put(8, "1"); }, kFine},
  {"an object stream that becomes a part of another", [](Pdf pdf) { pdf.put(12, "1").pack(13, {12}); }, "some readers take a stream for an older one", pack},
  {"an object stream behind an empty table", pack, kRepairs, beginWithEmptyTable},
  {"the same behind a stream", pack, kFine, pack},
  {"a number that was free for ever", [](Pdf pdf) { pdf.free(9).spoil("0000000000 00001 f", "0000000000 65535 f").put(9, "1"); }, kFine},
  {"object 0 in use", [](Pdf pdf) { pdf.point(0, pdf.placeOf("4 0 obj")); }, "object 0 is in use"},
  {"a free object 1 first", [](Pdf pdf) { pdf.put(99, pdf.textOf(1)).free(1).inTrailer("/Root 99 0 R"); }, "cross-references begin with a free object 1"},

  {"no section before", [](Pdf pdf) {
     for (int number = 1; number <= 8; ++number) pdf.point(number, pdf.placeOf(to_string(number) + " 0 obj"));
     pdf.chainTo(0);
   }, kChain},
  {"a section left out", [](Pdf pdf) { const size_t first = pdf.lastSection(); touch(pdf); pdf.endRevision().chainTo(first); }, kForeign},
  {"a real as /Prev", [](Pdf pdf) { pdf.inTrailer("/Prev " + to_string(pdf.lastSection()) + ".0"); }, "/Prev is no integer"},
  {"an older section named", [](Pdf pdf) { touch(pdf); pdf.endRevision(); touch(pdf.spoil(to_string(pdf.lastSection()), padded(9, 4))); },
   "startxref names other cross-references"},
  {"a hybrid section", hybrid, kFine},
  {"/XRefStm repeated", [](Pdf pdf) { repeatSideStream(pdf.put(11, "[3]")); }, kFine, hybrid},
  {"the same, with one of its objects freed", [](Pdf pdf) { repeatSideStream(pdf.free(11)); }, kTwice, hybrid},
  {"the same, which takes a change back", [](Pdf pdf) { repeatSideStream(pdf.put(11, "[3]")); repeatSideStream(pdf.endRevision()); }, kSideStream, hybrid},
  {"/XRefStm names a signed stream", repeatSideStream, kSideStream, [](Pdf pdf) { hideSection(pdf, "", 4, "000000"); }},
  {"/XRefStm repeated that names a table", [](Pdf pdf) { nameSideStream(pdf, 9); }, kSideStream,
   [](Pdf pdf) { nameSideStream(pdf.hide("xref\n0 0\ntrailer<<>>\n"), 9); }},
  {"/XRefStm with a chain of its own", [](Pdf pdf) { nameSideStream(pdf, hideSection(pdf, "/Prev 9", 8, "000000")); }, kSideStream},
  {"a signed /XRefStm comes to life", [](Pdf pdf) { touch(pdf.hide(std::string(9000, ' '))); }, kChain, [](Pdf pdf) { nameSideStream(pdf, 9000); }},
  {"spare cross-references", [](Pdf pdf) { hideSection(pdf, "/Root 1 0 R", 8, "000000"); touch(pdf); }, kFine},
  {"the same with another catalog", [](Pdf pdf) { hideSection(pdf, "/Root 8 0 R", 8, "000000"); touch(pdf); },
   "spare cross-references name another catalog or encryption"},
  {"a size too small for its section", [](Pdf pdf) { touch(pdf); touch(pdf.inTrailer("/Size 9").endRevision()); }, kSize},
  {"a last size that counts its own section", [](Pdf pdf) { touch(pdf); pdf.endRevision().put(7, "1").inTrailer("/Size 8"); }, kFine},
  {"the first in a stream that omits itself", [](Pdf pdf) { pack(pdf.put(150, "1").endRevision().inTrailer("/Size 13")); pdf.spoil("151 1 ]", "]"); }, kFine},
  {"a last size that leaves out the last object", [](Pdf pdf) { touch(pdf); pdf.endRevision().put(7, "1").inTrailer("/Size 10"); }, kFine},
  {"a size behind a reference", [](Pdf pdf) { touch(pdf.put(8, "11").inTrailer("/Size 8 0 R")); }, kSection},
  {"a last size that leaves out an object stream", [](Pdf pdf) { hybrid(pdf); touch(pdf.endRevision().inTrailer("/Size 11")); }, kFine},
  {"the catalog in an object stream", [](Pdf pdf) { pdf.put(99, pdf.textOf(1)).pack(100, {99}).inTrailer("/Root 99 0 R"); }, kFine},
  {"a number beyond four million", [](Pdf pdf) { pdf.put(1 << 22, "1"); }, kSize},
  {"an encryption for a time", [](Pdf pdf) { touch(pdf.inTrailer("/Encrypt<<>>").endRevision()); }, kEncryption},
  {"a last trailer without a catalog", [](Pdf pdf) { touch(pdf); pdf.spoil("/Root 1 0 R", ""); }, "the last trailer names no catalog"},
};

const std::vector<OddBytes> kPrepared = {
  {"a late header", [](Pdf pdf) { touch(pdf); pdf.spoil("%PDF-1.7\n", "\n%PDF-1.\n"); }, "other bytes stand before the header"},
  {"the same, and nothing follows", [](Pdf pdf) { pdf.spoil("%PDF-1.7\n", "\n%PDF-1.\n"); }, kFine},
  {"a linearization of another length", touch, kFine, linearize},
  {"a linearization that wakes", [](Pdf pdf) { touch(pdf); wakeLinearization(pdf); }, kLinearized, linearize},
  {"the same by white space", [](Pdf pdf) { wakeLinearization(pdf.hide("\n\n\n")); }, kLinearized, linearize},
  {"the same by one byte", [](Pdf pdf) { wakeLinearization(pdf.hide("\n")); }, kLinearized, linearize},
  {"one without a space before its keyword", [](Pdf pdf) { wakeLinearization(pdf.hide("\n")); }, kLinearized,
   [](Pdf pdf) { pdf.hide("30 0obj<</Linearized 1/L 0000000000>>endobj\n"); }},
  {"one behind a stray bracket", [](Pdf pdf) { touch(pdf); wakeLinearization(pdf); }, kLinearized,
   [](Pdf pdf) { pdf.hide("30 0 obj<</L 0000000000 > /Lineari#7aed 1>>endobj\n"); }},

  {"signed with comments and beyond the limits", touch, kFine, [](Pdf pdf) { pdf.put(7, "[%\n\0 4294967296"s + nested(40) + "]"); }},
  {"signed with an encryption that is null", touch, kFine, [](Pdf pdf) { pdf.inTrailer("/Encrypt null"); }},
  {"signed with white space behind the mark", touch, kFine, [](Pdf pdf) { pdf.trail("\r\n\r\n \n"); }},
  {"signed with a stray token", touch, kStray, [](Pdf pdf) { pdf.put(7, "[x]"); }},
  {"the same, and only white space follows", [](Pdf pdf) { pdf.hide(" \n\0"s); }, kFine, [](Pdf pdf) { pdf.put(7, "[x]"); }},
  {"the same, and replaced", [](Pdf pdf) { pdf.put(7, "[]"); }, kStray, [](Pdf pdf) { pdf.put(7, "[x]"); }},
  {"the same, out of reach", touch, kFine, [](Pdf pdf) { pdf.put(8, "[x]").pack(12, {8}); }},
  {"the same, brought into reach", [](Pdf pdf) { pdf.put(7, "[8 0 R]"); }, kStray, [](Pdf pdf) { pdf.put(8, "[x]").pack(12, {8}); }},
  {"signed with a key repeated in the trailer", touch, kRepeated, [](Pdf pdf) { pdf.inTrailer("/Root 8 0 R/Root 1 0 R"); }},
  {"signed with a wrong length", touch, kLength, [](Pdf pdf) { content(pdf, "q", " Q\n"); }},
  {"signed with a wrong offset", touch, kMisplaced, [](Pdf pdf) { pdf.put(7, "[9 0 R]").point(9, 9); }},
  {"signed with an offset beyond the end", [](Pdf pdf) {
     pdf.hide(std::string(8999 - pdf.bytes().size(), ' ')).put(19, "1");
   }, kBehindEnd, [](Pdf pdf) { pdf.put(7, "[9 0 R]").point(9, 9000); }},
  {"the same, which nothing refers to", touch, kBehindEnd, [](Pdf pdf) { pdf.point(9, 99999999); }},
  {"signed as free and in use", touch, kFine, contradict},
  {"the same, and listed again", [](Pdf pdf) { pdf.point(19, 9); }, kDisputed, contradict},
  {"signed for new readers only", appendStream, kFine, [](Pdf pdf) { hybrid(pdf); pdf.free(11); }},
  {"signed content that refers to an object", touch, kFine, drawFrom9},
  {"the same, which comes", put9, kContent, drawFrom9},
  {"the same, which goes", [](Pdf pdf) { pdf.free(9); }, kContent, [](Pdf pdf) { drawFrom9(pdf); put9(pdf); }},
  {"the same, which ends as something else", [](Pdf pdf) { pdf.put(9, "<<>>"); }, kContent, [](Pdf pdf) { drawFrom9(pdf); put9(pdf); }},
  {"the same, of which a part comes", [](Pdf pdf) { pdf.put(8, "1"); }, kContent, [](Pdf pdf) { drawFrom9(pdf); pdf.put(9, "[8 0 R 0]"); }},
  {"the same, and something else comes", [](Pdf pdf) { pdf.put(10, "[1 0]"); }, kFine, drawFrom9},
  {"the same behind a text with a percent sign", put9, kContent, [](Pdf pdf) { content(pdf, "BI /X (50%)/D 9 %\n0\nR ID x EI", "\n"); }},
  {"the same in another spelling", put9, kContent, [](Pdf pdf) { content(pdf, "BI /W 1 /H 1 /BPC 1 /D +9. 0R ID x EI", "\n"); }},
  {"colours that come as a stream", [](Pdf pdf) { pdf.put(9, streamOf("", "abc")); }, kContent, drawFrom9InColours},
  {"colours that come as a function", [](Pdf pdf) { pdf.put(9, "<</FunctionType 2/N 1/Domain[0 1]>>"); }, kContent, drawFrom9InColours},
  {"a street that looks like a reference", [](Pdf pdf) { pdf.add(1, "/Lang(fr)").put(10, streamOf("", "abc")); }, kFine, writeStreet},
  {"the same in a form of an indirect kind", put9, kContent, [](Pdf pdf) { drawFrom9In(pdf, "/XObject<</X 8 0 R>>"); }},
  {"the same in a mask", put9, kContent, [](Pdf pdf) { drawFrom9In(pdf, "/ExtGState<</S<</SMask<</G 8 0 R>>>>>>"); pdf.edit(8, "/Subtype 7 0 R", ""); }},
  {"the same in a direct font", put9, kContent, [](Pdf pdf) { drawFrom9In(pdf, "/Font<</F<</CharProcs<</a 8 0 R>>>>>>"); pdf.edit(8, "/Subtype 7 0 R", ""); }},
  {"the same in two streams", put9, kContent, [](Pdf pdf) {
     pdf.put(4, "[7 0 R 8 0 R]").put(7, streamOf("", "BI /W 1 /H 1 /D 9")).put(8, streamOf("", "0 R ID x EI"));
   }},
  {"the same, packed by an indirect filter", put9, kContent, [](Pdf pdf) { packDrawnFrom9(pdf, "/Filter 8 0 R"); }},
  {"the same, packed by a filter under its short key", put9, kFilters, [](Pdf pdf) { packDrawnFrom9(pdf, "/F/RL"); }},
  {"the same behind an unknown filter", put9, kFilters, [](Pdf pdf) { packDrawnFrom9(pdf, "/Filter[/Other/RL]"); }},
  {"damaged content that refers to nothing", put9, kFine, [](Pdf pdf) { pdf.put(4, streamOf("/Filter/ASCII85Decode", "9jq}^")); }},
  {"an offset that is the number of an object stream", [](Pdf pdf) { fillUpTo(pdf, 9000); pdf.add(3, ""); },
   "the offset of an object is the number of an object stream with a copy of it", [](Pdf pdf) { pdf.put(8, "1").put(7, "[8 0 R]").pack(9000, {3, 8}); }},

  {"a new null", [](Pdf pdf) { pdf.add(3, "/Rotate null"); }, kNull},
  {"the same behind a reference", [](Pdf pdf) { pdf.add(3, "/Rotate 7 0 R"); }, kNull},
  {"the same in a new object", [](Pdf pdf) { pdf.put(7, "[10 0 R]").put(10, "<</Rotate null>>"); }, kNull},
  {"an object that becomes null", [](Pdf pdf) { pdf.put(8, "null"); }, kNull, [](Pdf pdf) { pdf.put(8, "90").add(3, "/Rotate 8 0 R"); }},
  {"a signed null", [](Pdf pdf) { pdf.add(3, "/Tabs/R"); }, kFine, signNull},
  {"the same, copied", [](Pdf pdf) { pdf.put(7, "[10 0 R]").put(10, "<</Rotate null>>"); }, kFine, signNull},
  {"the same, replaced", [](Pdf pdf) { pdf.edit(3, "null", "90"); }, kFine, signNull},
  {"many packed objects, packed again", packMany, kFine, packMany},
  {"an object stream freed", [](Pdf pdf) { pdf.free(12); }, kMisplaced, packSpare},
  {"an object stream replaced", [](Pdf pdf) { pdf.edit(12, "/ObjStm", "/Other"); }, kMisplaced, packSpare},
  {"one without its length, whose dictionary MuPDF keeps", [](Pdf pdf) { pdf.put(12, streamOf("", "a")); }, "some readers take a stream for an older one",
   [](Pdf pdf) { pdf.put(7, "[12 0 R]").put(12, "<</Type/ObjStm/N 1/First 5/Length 13 0 R>>stream\n11 0 [2]\nendstream").put(13, "8"); }},

  {"another generation", [](Pdf pdf) { pdf.put(7, "[4 0 R 4 1 R]"); }, kGeneration},
  {"another generation supplied", [](Pdf pdf) { pdf.put(9, "1"); }, kGeneration, [](Pdf pdf) { pdf.put(7, "[9 1 R]"); }},
  {"another generation of a compressed layer", [](Pdf pdf) { pdf.put(7, "[8 5 R]"); }, kGeneration, packLayer},
  {"any generation of a compressed object", [](Pdf pdf) { pdf.put(7, "[8 5 R]"); }, kFine, packSpare},
  {"a title in another generation", [](Pdf pdf) {
     pdf.put(10, "<<>>").inTrailer("/Info 10 0 R").spoil("10 0 obj", "10 1 obj").spoil("00000 n", "00001 n");
   }, kGeneration},
  {"a reference to nothing", dangle, kFine},
  {"one twice without a name, as poppler writes it again", [](Pdf pdf) { pdf.put(7, "[10 0 R]").put(10, "<</F 3 0 R/ none\n/ 0 0 R/ 0 0 R>>"); }, kFine},
  {"the same beside one that is there", [](Pdf pdf) { pdf.put(7, "[10 0 R]").put(10, "<</ 3 0 R/ 0 0 R>>"); }, kRepeated},
  {"a new reference to what is freed", [](Pdf pdf) { pdf.put(7, "[8 0 R]").add(3, "/Rotate 8 0 R").free(8); }, kNull, [](Pdf pdf) { pdf.put(7, "[8 0 R]").put(8, "90"); }},
  {"the same, moved from another key", [](Pdf pdf) { pdf.edit(3, "/Tabs", "/Rotate").free(8); }, kNull, [](Pdf pdf) { pdf.add(3, "/Tabs 8 0 R").put(8, "90"); }},
  {"the same, left where it was", [](Pdf pdf) { pdf.add(3, "/Other 1").free(8); }, kFine, [](Pdf pdf) { pdf.add(3, "/Tabs 8 0 R").put(8, "90"); }},
  {"a reply to a comment that is gone", [](Pdf pdf) { pdf.put(7, "[10 0 R]").put(10, "<</Rect[]/IRT 11 0 R>>"); }, kFine},
  {"the same with its window", [](Pdf pdf) { pdf.put(7, "[10 0 R]").put(10, "<</Popup 11 0 R/IRT 11 0 R>>"); }, kFine},
  {"a title that has never been there", [](Pdf pdf) { touch(pdf.inTrailer("/Info 99 0 R")); }, kFine},

  {"an encrypted string and data", [](Pdf pdf) { encryptWithAes(pdf.put(10, streamOf("/A<"s + kPadded + ">/B()", fromHex(kPadded)))); }, kFine, encryptWithAes},
  {"a string without true padding", [](Pdf pdf) { encryptWithAes(pdf.put(10, "<</A[<"s + kBadlyPadded + ">]>>")); }, kPadding, encryptWithAes},
  {"data without true padding", [](Pdf pdf) { encryptWithAes(pdf.put(10, streamOf("", fromHex(kBadlyPadded)))); }, kPadding, encryptWithAes},
  {"half a block behind the data", [](Pdf pdf) { encryptWithAes(pdf.put(10, streamOf("", fromHex(kPadded) + "12345678"))); }, kPadding, encryptWithAes},

  {"new /Metadata", [](Pdf pdf) { encrypt(pdf.put(10, streamOf("", "<x/>")).add(1, "/Metadata 10 0 R")); }, kFine, encrypt},
  {"content that is named as /Metadata", [](Pdf pdf) { encrypt(pdf.add(1, "/Metadata 4 0 R")); }, kMetadata, encrypt},
  {"the same, named so no more", [](Pdf pdf) { encrypt(pdf.edit(1, "/Metadata 4 0 R", "")); }, kMetadata, [](Pdf pdf) { encrypt(pdf.add(1, "/Metadata 4 0 R")); }},
  {"signed with a reference to nothing", [](Pdf pdf) { content(pdf.put(7, "[9 0 R 1]"), "q Q", "\n"); }, kFine, dangle},
  {"an object freed", [](Pdf pdf) { pdf.free(4); }, kFine},
};
// clang-format on

}  // namespace

HandMadePdf OddBytes::make(HandMadePdf::Signer signer, const std::string& inSignature) const {
  HandMadePdf pdf(std::move(signer));
  pdf.put(1, "<</Type/Catalog/Pages 2 0 R/AcroForm<</Fields[5 0 R]>>/Spare 7 0 R>>")
      .put(2, "<</Type/Pages/Kids[3 0 R]/Count 1>>")
      .put(3, "<</Type/Page/Parent 2 0 R/MediaBox[0 0 9 9]/Contents 4 0 R>>")
      .put(4, streamOf("", "q Q"))
      .put(5, "<</FT/Sig/T(signed)/V 6 0 R>>")
      .sign(6, "/Type/Sig/SubFilter/adbe.pkcs7.detached" + inSignature)
      .put(7, "null")
      .put(8, "null");
  if (prepare) prepare(pdf);
  append(pdf.endRevision());
  return pdf.endRevision();
}

const std::vector<OddBytesGroup>& oddBytes() {
  static const std::vector<OddBytesGroup> all = {
      {"Syntax", kSyntax}, {"Sections", kSections}, {"Prepared", kPrepared}};
  return all;
}

const OddBytes& oddBytes(const std::string& what) {
  for (const OddBytesGroup& group : oddBytes())
    for (const OddBytes& odd : group.cases)
      if (odd.what == what) return odd;
  throw std::logic_error("no case " + what);
}
