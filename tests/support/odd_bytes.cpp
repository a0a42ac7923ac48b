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
constexpr char kIndex[] = "an object stream has too many objects, or too much before them";
constexpr char kStructure[] = "objects or cross-references are packed in an unusual way";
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
constexpr char kCatalog[] = "some readers take another catalog";
constexpr char kMetadata[] = "what is named as /Metadata has another use";
constexpr char kDisputed[] = "an object was signed as free and in use";
constexpr char kPacking[] = "some readers unpack a stream in another way";
constexpr char kNoKey[] = "some readers don't find the encryption";
constexpr char kPadding[] = "encrypted data or strings end in an unusual way";
constexpr char kLongText[] = "some readers take the end of a long text for other entries";
constexpr char kBehindEnd[] = "a signed object reaches into what was appended";
constexpr char kOlderStream[] = "some readers take a stream for an older one";
constexpr char kOverlooked[] = "some readers overlook an object";
constexpr char kAttached[] = "some readers take what is attached or written for the document";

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
void packWithoutType(Pdf pdf) {
  pack(pdf);
  pdf.spoil("/Type/XRef", std::string(10, ' '));
}
// Ends the revision as pypdf does.
void packOpenly(Pdf pdf) {
  pack(pdf);
  pdf.spoil("endobj\nstartxref", "startxref");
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
size_t hideSection(Pdf pdf, const std::string& entries, int number, const std::string& row,
                   const std::string& widths = "1 1 1") {
  const size_t place = pdf.bytes().size();
  pdf.hide("20 0 obj\n" +
           streamOf("/Type/XRef/Size 21/W[" + widths + "]/Index[" + to_string(number) + " 1]" + entries,
                    fromHex(row)) +
           "\nendobj\n");
  return place;
}
void nameSideStream(Pdf pdf, size_t place) { pdf.inTrailer("/Size 21/XRefStm " + to_string(place)); }
// Object 11 stands in an object stream, which older readers don't know. Answers the place of what lists it.
size_t hideFromOlderReaders(Pdf pdf) {
  pdf.put(12, streamOf("/Type/ObjStm/N 1/First 5", "11 0 [2]")).put(7, "[11 0 R]");
  return hideSection(pdf, "", 11, "020C00");
}
void hybrid(Pdf pdf) { nameSideStream(pdf, hideFromOlderReaders(pdf)); }
// The object stands in the file itself, and only the stream beside the table lists it.
void listAtTheSide(Pdf pdf, int number, const std::string& text) {
  std::ostringstream row;
  row << std::hex << std::setfill('0') << std::setw(4) << pdf.bytes().size() << "00";
  if (!text.empty()) pdf.hide(to_string(number) + " 0 obj\n" + text + "\nendobj\n");
  nameSideStream(pdf, hideSection(pdf, "", number, row.str(), "0 2 1"));
}
// The same for that stream itself.
void listItself(Pdf pdf) { listAtTheSide(pdf, 20, ""); }
// Ends a revision with two tables, of which the second has these lines and names a stream.
void writeTwoTables(Pdf pdf, size_t side, const std::string& lines = "0 0\n",
                    const std::string& catalog = "1 0 R") {
  const std::string first = to_string(pdf.inTrailer("/Size 21").endRevision().lastSection());
  pdf.spoil("startxref\n" + first, "xref\n" + lines + "trailer\n<</Size 21/Prev " + first + "/XRefStm " +
                                       to_string(side) + "/Root " + catalog + ">>\nstartxref\n" +
                                       to_string(pdf.bytes().rfind("startxref")));
}
void appendStream(Pdf pdf) { pdf.put(13, "<<>>").pack(14, {13}); }
void repeatSideStream(Pdf pdf) { nameSideStream(pdf, pdf.placeOf("20 0 obj")); }

void linearize(Pdf pdf) { pdf.hide("30 0 obj<</Linearized 1/L 0000000000>>endobj\n"); }
void wakeLinearization(Pdf pdf) {
  pdf.spoil("/L 0000000000", "/L " + padded(pdf.endRevision().bytes().size()));
}

// The text of the last stream of cross-references.
std::string sectionBefore(Pdf pdf) {
  const std::string text = pdf.bytes().substr(pdf.lastSection());
  const size_t start = text.find("<<");
  return text.substr(start, text.find("\nendobj") - start);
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
void longText(Pdf pdf, int number = 7, size_t length = 300) {
  pdf.put(number, "<</A<</B(" + std::string(length, 'a') + ")>>>>");
}
void nameWrongFreeObject(Pdf pdf) { pdf.inTrailer("").spoil("0000000000 00001 f", "0000009999 00001 f"); }

void emptyTwice(Pdf pdf) { pdf.put(8, streamOf("", "")).endRevision().put(8, streamOf("/A 1", "")); }
void deflateNothing(Pdf pdf) {
  pdf.put(8, streamOf("", "")).endRevision();
  pdf.put(8, streamOf("/Filter/FlateDecode", fromHex("789C030000000001")));
}
void storeLengthElsewhere(Pdf pdf) { pdf.put(4, "<</Length 8 0 R>>stream\nq Q\nendstream").put(8, "3"); }
void packContent(Pdf pdf) { pdf.put(4, streamOf("/Filter/AHx", "712051>")); }
void putPicture(Pdf pdf) {
  pdf.put(8, streamOf("/Filter/FlateDecode/DecodeParms<</Predictor 15/Colors 3/Columns 1>>",
                      fromHex("789C636064620600000E0007")));
}
void attach(Pdf pdf) { pdf.put(8, streamOf("", "%PDF-1.7\n4 0 obj<<>>endobj\n")); }

void hideOldObjects(Pdf pdf) {
  longText(pdf.inTrailer(""));
  pdf.hide("30 0 obj" + streamOf("/Type/ObjStm/N 1/First 4", "4 0 1") + "\nendobj\n");
}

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
std::string encryptionBy(const std::string& ciphers) {
  return "<</Filter/Standard/V 4/R 4/Length 128" + ciphers + "/P -4/O(" + std::string(32, 'o') +
         ")/U<99133C4A4B32162B99CD302361B9E83F" + std::string(32, '0') + ">>>";
}
void encryptBy(Pdf pdf, const std::string& ciphers) {
  pdf.inTrailer("/ID[(i)(i)]/Encrypt" + encryptionBy(ciphers));
}
// With a cipher that leaves all as it is.
void encrypt(Pdf pdf) { encryptBy(pdf, "/CF<<>>/StmF/Identity/StrF/Identity"); }
constexpr char kAes[] = "/CF<</A<</CFM/AESV2>>>>/StmF/A/StrF/A";
void encryptWithAes(Pdf pdf) { encryptBy(pdf, kAes); }
void writeEncryption(Pdf pdf) { pdf.put(9, encryptionBy(kAes)).inTrailer("/ID[(i)(i)]/Encrypt 9 0 R"); }
// Object 10, encrypted: "100" with its padding, and a text whose last byte alone tells of one byte.
constexpr char kPadded[] = "69696969696969696969696969696969195D53E0A729FDE2435447EF0E921EB4";
constexpr char kBadlyPadded[] = "69696969696969696969696969696969DBB0AB8D68FA2B8B26C0D1C7159ADE5F";

void dataBefore(Pdf pdf, const std::string& entries, const std::string& digits, const std::string& end) {
  const std::string bytes = fromHex(digits);
  pdf.put(10, "<</Length " + to_string(bytes.size()) + entries + ">>stream\n" + bytes + end + "endstream");
}
void flushed(Pdf pdf, const std::string& end) {
  dataBefore(pdf, "/Filter/FlateDecode", "789C2A04000000FFFF", end);
}
void deflated(Pdf pdf, const std::string& digits) {
  pdf.put(10, streamOf("/Filter/FlateDecode", fromHex(digits)));
}

// Object 11 in an object stream.
void packBy(Pdf pdf, const std::string& filter, const std::string& data) {
  pdf.put(11, "[2]").pack(12, {11}).put(12, streamOf("/Type/ObjStm/N 1/First 5" + filter, data));
}
// The same with a zero byte for data, which no row can be.
void packZero(Pdf pdf, const std::string& parameters) {
  packBy(pdf, "/Filter/Fl/DecodeParms<<" + parameters + ">>", fromHex("789C63000000010001"));
}
void packTooMany(Pdf pdf) {
  constexpr int kCount = 100'001;
  std::string places, texts;
  for (int i = 0; i < kCount; ++i, texts += "1 ")
    places += to_string(100 + i) + ' ' + to_string(texts.size()) + ' ';
  pdf.put(12, streamOf("/Type/ObjStm/N " + to_string(kCount) + "/First " + to_string(places.size()),
                       places + texts));
}
// Of objects, for no objects.
const std::string kEmptyContainer = streamOf("/Type/ObjStm/N 0/First 0", "");

// clang-format off
const std::vector<OddBytes> kSyntax = {
  {"comments between objects", [](Pdf pdf) { pdf.hide("% one\r\n\0 %two\n"s).put(10, "1").spoil("startxref", "%three\nstartxref"); }, kFine},
  {"an object right behind the signed mark", [](Pdf pdf) { touch(pdf.spoil("%%EOF\n", "%%EOF")); }, kFine},
  {"a new one right behind another mark", [](Pdf pdf) { touch(pdf); pdf.spoil("%%EOF\n", "%%EOF").put(11, "1"); }, kFine},
  {"an object whose number stands on another line", [](Pdf pdf) { touch(pdf); pdf.spoil("10 0 obj", "10\n0 obj"); }, "the number of an object is spelled in an unusual way"},
  {"two objects on a line", [](Pdf pdf) { touch(pdf); pdf.put(11, "1").spoil("endobj\n11", "endobj 11"); }, kNoLine},
  {"a table right behind the signed mark", [](Pdf pdf) { pdf.spoil("%%EOF\n", "%%EOF").inTrailer(""); }, kFine},
  {"cross-references inside a stream", [](Pdf pdf) {
     pdf.point(8, pdf.bytes().size()).hide("8 0 obj<</Length 66>>stream\n").inTrailer("/A(\nendstream endobj\n)");
   }, "cross-references aren't where they should be"},
  {"a word between objects", [](Pdf pdf) { touch(pdf.hide("word\n")); }, kForeign},
  {"a dictionary between revisions", [](Pdf pdf) { touch(pdf); touch(pdf.endRevision().hide("<</Root 8 0 R>>\n")); }, kForeign},
  {"a word behind the trailer", [](Pdf pdf) { touch(pdf); pdf.spoil("startxref", "word startxref"); }, kForeign},
  {"a comment behind startxref", [](Pdf pdf) { touch(pdf); pdf.spoil("startxref", "startxref %"); }, "startxref is malformed"},
  {"no mark", [](Pdf pdf) { touch(pdf); pdf.spoil("%%EOF", "     "); }, "the end-of-file mark is missing"},
  {"the same before another revision", [](Pdf pdf) { touch(pdf); touch(pdf.spoil("%%EOF", "     ")); }, "the end-of-file mark is missing"},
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
  {"a bare reference", [](Pdf pdf) { pdf.put(7, "[10 0 R]").put(10, "4 0 R"); }, kNoEnd},
  {"one that is only named as /Info, as Preview does", [](Pdf pdf) { pdf.put(10, "10 0 R").add(1, "/Info 10 0 R").inTrailer("/Info 10 0 R"); }, kFine},
  {"half of one", [](Pdf pdf) { pdf.put(10, "4 0"); }, kNoEnd},
  {"no endobj", [](Pdf pdf) { data(pdf, "a"); pdf.spoil("endobj", "      "); }, kNoEnd},
  {"data on the line of the keyword", [](Pdf pdf) { pdf.put(10, "<</Length 2>>stream a\nendstream"); }, kStray},
  {"white space behind the data", [](Pdf pdf) { content(pdf, "q Q", std::string(5000, ' ') + "\r\n"); }, kFine},
  {"a length too short", [](Pdf pdf) { content(pdf, "q", " Q\n"); }, kLength},
  {"a length that is a real", [](Pdf pdf) { pdf.put(10, "<</Length 1.0>>stream\na\nendstream"); }, kLength},
  {"a length of its own", [](Pdf pdf) { pdf.put(10, "<</Length 11 0 R>>stream\na\nendstream").put(11, "1").pack(12, {11}); }, kFine},
  {"a length of its own that changes", [](Pdf pdf) { pdf.put(4, "<</Length 11 0 R>>stream\nq Q\nendstream").put(11, "3").endRevision().put(11, "1"); }, kLength},
  {"a stream written again that had a length of its own", [](Pdf pdf) {
     pdf.put(4, "<</Length 11 0 R>>stream\nQ\nendstream").put(11, "1").endRevision();
     pdf.put(4, streamOf("", "Q"));
   }, kOlderStream},
  {"a stream without data written twice", emptyTwice, kFine, [](Pdf pdf) { pdf.put(8, streamOf("", "q Q")); }},
  {"the same where nothing is deflated", deflateNothing, kFine, [](Pdf pdf) { pdf.put(8, streamOf("", "q Q")); }},
  {"the same, and data again", [](Pdf pdf) { deflateNothing(pdf); pdf.endRevision().put(8, streamOf("", "q Q")); }, kOlderStream, [](Pdf pdf) { pdf.put(8, streamOf("", "q Q")); }},
  {"the same where no stream was", emptyTwice, kOlderStream},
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
  {"the same behind long data", [](Pdf pdf) { data(pdf, std::string((1 << 18) + 1, 'x')); pdf.put(11, "(We need 1 2 objects)"); }, kFine},
  {"an object in a string", [](Pdf pdf) { pdf.put(10, "(4 0 obj)"); }, kMark},
  {"an object in a comment", [](Pdf pdf) { touch(pdf.hide("%4 0 obj\n")); }, kMark},
  {"an object in a stream", [](Pdf pdf) { data(pdf, "x4\r0 %\nobj<<>>"); }, kMark},
  {"one far apart", [](Pdf pdf) { data(pdf, "4 0" + std::string(5000, ' ') + "obj"); }, kMark},
  {"one across the pieces that are searched", [](Pdf pdf) { data(pdf, std::string((1 << 18) - 41, 'x') + "4 0 obj"); }, kMark},
  {"words across them that poppler takes for one", [](Pdf pdf) { data(pdf, std::string((1 << 18) - 3, 'x') + "\n4 0 objects"); }, kMark},
  {"a table in a string", [](Pdf pdf) { pdf.put(10, "(see xref )"); }, kMark},
  {"a trailer in a stream", [](Pdf pdf) { data(pdf, "trailer %\n<</Root 8 0 R>>"); }, kMark},

  {"a string that seems to open another", [](Pdf pdf) { pdf.put(10, "[1(a<)]"); }, kMisread},
  {"a trailer's key in an array", [](Pdf pdf) { pdf.put(10, "[1<</Root 8 0 R>>]"); }, kMisread},
  {"the same with an escape in it", [](Pdf pdf) { pdf.put(10, "[1<</R#6fot 8 0 R>>]"); }, kMisread},
  {"such a name that is no key", [](Pdf pdf) { pdf.put(10, "[/Info]"); }, kFine},
  {"such a key behind an overlooked head", [](Pdf pdf) { pdf.spoil("%%EOF\n", "%%EOF").put(10, "\n<</Root 8 0 R>>"); }, kMisread},
  {"a comment whose end looks like a number", [](Pdf pdf) { touch(pdf.hide("%" + std::string(254, 'x') + "12\n")); }, kMisread},
  {"data whose end looks like one", [](Pdf pdf) { data(pdf, "12"); }, kMisread},
  {"data that end with a half of what ends them", [](Pdf pdf) {
     pdf.put(10, "<</Length 13/Filter/FlateDecode>>stream\n" + fromHex("789C010600F9FF") + "endstrendstream");
   }, kMisread},
  {"what Firefox takes for cross-references", [](Pdf pdf) { pdf.put(10, "(/XRef )"); }, kMisread},
  {"the same in data", [](Pdf pdf) { data(pdf, "/XRef "); }, kMisread},
  {"what only begins like that", [](Pdf pdf) { pdf.put(10, "/XRefs"); }, kFine},
  {"a blank behind the keyword of a stream", [](Pdf pdf) { pdf.put(10, "<</Length 1>>stream \na\nendstream"); }, kMisread},
  {"a dictionary in data behind an overlooked head", [](Pdf pdf) {
     touch(pdf);
     pdf.spoil("%%EOF\n", "%%EOF").put(11, streamOf("", "<</Root 8 0 R>>"));
   }, kMisread},
  {"text there, as poppler writes it", [](Pdf pdf) { pdf.spoil("%%EOF\n", "%%EOF").put(10, streamOf("", "(Ada) Tj")); }, kFine},
  {"text with an open string", [](Pdf pdf) { pdf.spoil("%%EOF\n", "%%EOF").put(10, streamOf("", "(Ada")); }, kMisread},
  {"text with an open string of digits", [](Pdf pdf) { pdf.spoil("%%EOF\n", "%%EOF").put(10, streamOf("", "<41")); }, kMisread},
  {"a bare return behind the keyword of a stream", [](Pdf pdf) { pdf.put(10, "<</Length 1>>stream\ra\nendstream"); }, kFine},
  {"deflated data right before their end", [](Pdf pdf) {
     pdf.put(10, "<</Length 9/Filter/FlateDecode>>stream\n" + fromHex("789C2B040000720072") + "endstream");
   }, kFine},

  {"a stored block behind another", [](Pdf pdf) { deflated(pdf, "789C2A04000000FFFF030000720072"); }, kFine},
  {"one that poppler begins a byte late", [](Pdf pdf) { deflated(pdf, "789C04E0819224499224C9128B9A4756CFDE7BFFFFB908020100FEFF7100720072"); }, kPacking},
  {"the same behind another filter", [](Pdf pdf) {
     pdf.put(10, streamOf("/Filter[/AHx/Fl]", "789C04E0819224499224C9128B9A4756CFDE7BFFFFB908020100FEFF7100720072>"));
   }, kPacking},
  {"deflated data that go on", [](Pdf pdf) { deflated(pdf, "789C2A0400"); }, kPacking},
  {"deflated data that end with a flush", [](Pdf pdf) { flushed(pdf, "\r\n"); }, kFine},
  {"the same without the end of a line", [](Pdf pdf) { flushed(pdf, " "); }, kPacking},
  {"the same with blanks before that", [](Pdf pdf) { flushed(pdf, "  \r\n"); }, kPacking},
  {"the same before an object", [](Pdf pdf) { flushed(pdf, "\n"); pdf.put(11, "<</Type/Annot>>"); }, kFine},
  {"the same behind a long text", [](Pdf pdf) {
     std::string text;
     for (int i = 0; i < 129; ++i) text += "61";
     dataBefore(pdf, "/Filter/FlateDecode", "789C0081007EFF" + text + "000000FFFF", "\n");
   }, kFine},
  {"the same behind another filter", [](Pdf pdf) { pdf.put(10, streamOf("/Filter[/AHx/Fl]", "789C2A04000000FFFF>")); }, kPacking},
  {"the same with data in the last block", [](Pdf pdf) { deflated(pdf, "789C2A0400000100FEFF72"); }, kPacking},
  {"the same with codes in it", [](Pdf pdf) { deflated(pdf, "789C9A30010800"); }, kPacking},
  {"deflated data without their checksum", [](Pdf pdf) { deflated(pdf, "789C2B0400"); pdf.spoil("\nendstream", " endstream"); }, kFine},
  {"deflated data with a half of it", [](Pdf pdf) { deflated(pdf, "789C2B04000073"); }, kPacking},
  {"deflated data behind another filter", [](Pdf pdf) { pdf.put(10, streamOf("/Filter[/AHx/Fl]", "789C2B040000720072>")); }, kFine},
  {"deflated data that hold nothing", [](Pdf pdf) { deflated(pdf, "789C030000000001"); }, kFine},
  {"the same as the most widespread editor writes them", [](Pdf pdf) { deflated(pdf, "48890208300000000001"); }, kFine},
  {"the same with an operator, which PDFium heeds", [](Pdf pdf) { deflated(pdf, "789C680000FFFF030000000001"); }, kPacking},
  {"the same with a number", [](Pdf pdf) { deflated(pdf, "789C020C30"); }, kPacking},
  {"the same with a head that opens a text", [](Pdf pdf) { deflated(pdf, "2815030000000001"); }, kPacking},
  {"parameters under their short key", [](Pdf pdf) { pdf.put(10, streamOf("/DP<<>>", "a")); }, kPacking},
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
   }, kIndex},
  {"an object stream with odd parameters", [](Pdf pdf) { pack(pdf); pdf.add(12, "/Filter[]/DecodeParms<</Predictor 15>>"); }, kFilters},
  {"an object stream with parameters that change nothing", [](Pdf pdf) { pack(pdf); pdf.add(12, "/Filter[]/DecodeParms<<>>"); }, kFine},
  {"an object stream with another filter", [](Pdf pdf) { packBy(pdf, "/Filter/AHx", "31312030205B325D>"); }, kStructure},
  {"one with another below it", [](Pdf pdf) { packBy(pdf, "/Filter[/Fl/AHx]", fromHex("789C33363436343230363032307532363275B103001E770383")); }, kStructure},
  {"one with a row of an unknown type", [](Pdf pdf) { packBy(pdf, "/Filter/Fl/DecodeParms<</Predictor 12/Columns 8>>", fromHex("789C63353454305088368A0500071701C2")); }, kStructure},
  {"one with rows of no width", [](Pdf pdf) { packZero(pdf, "/Predictor 12/Columns -1"); }, kStructure},
  {"one with samples of two bytes", [](Pdf pdf) { packZero(pdf, "/Predictor 12/BitsPerComponent 16"); }, kFilters},
  {"one with two colours", [](Pdf pdf) { packZero(pdf, "/Predictor 12/Colors 2"); }, kFilters},
  {"one with an unknown predictor", [](Pdf pdf) { packZero(pdf, "/Predictor 16"); }, kFilters},
  {"one with that of pictures", [](Pdf pdf) { packZero(pdf, "/Predictor 2"); }, kFilters},
  {"one with a real as predictor", [](Pdf pdf) { packZero(pdf, "/Predictor 12.0"); }, kFilters},
  {"one of less than no objects", [](Pdf pdf) { pack(pdf); pdf.edit(12, "/N 2", "/N -2"); }, kContainer},
  {"one with something before its first object", [](Pdf pdf) { pdf.put(12, streamOf("/Type/ObjStm/N 1/First 5", "11 4 [3] [2]")); }, kContainer},
  {"one of too many objects", packTooMany, kIndex},
  {"one in another generation", [](Pdf pdf) {
     pack(pdf.put(7, "[10 0 R]"));
     const std::string row = rowOf(pdf.endRevision().placeOf("12 0 obj"));
     pdf.spoil("12 0 obj", "12 1 obj").spoil(row, row.substr(0, row.size() - 1) + '\1');
   }, kMisplaced},
  {"cross-references with parameters, as most programs write them", [](Pdf pdf) { pack(pdf); pdf.inTrailer("/DecodeParms<<>>"); }, kFine},
  {"the same in an array", [](Pdf pdf) { pack(pdf); pdf.inTrailer("/DecodeParms[<<>>]"); }, kSection},
  {"the same beside an array of filters", [](Pdf pdf) { pack(pdf); pdf.inTrailer("/Filter[]/DecodeParms<<>>"); }, kSection},
  {"the same beside a null", [](Pdf pdf) { pack(pdf); pdf.inTrailer("/A null"); }, kSection},
  {"one that holds its own length", [](Pdf pdf) { pdf.put(11, "8").pack(12, {11}).edit(12, "/Length 7", "/Length 11 0 R"); }, kLength},
  {"cross-references without a type", packWithoutType, kFine},
  {"the same with an escape, which omit themselves", [](Pdf pdf) { packWithoutType(pdf.inTrailer("/#41 1")); pdf.spoil("100 1 ]", "]"); }, kFine},
  {"the same, and a catalog that nothing names", [](Pdf pdf) { packWithoutType(pdf.put(99, pdf.textOf(1))); }, kCatalog},
  {"one whose type is a reference", [](Pdf pdf) { packWithoutType(pdf.put(98, "/Catalog").put(99, "<</Type 98 0 R/Pages 2 0 R>>")); },
   kCatalog},
  {"cross-references with an empty index", [](Pdf pdf) {
     hideSection(pdf, "/Root 1 0 R", 0, "000000");
     touch(pdf);
     pdf.spoil("/Size 21/W[1 1 1]/Index[0 1]", "/Size 01/W[1 1 1]/Index[   ]");
   }, kSection},
  {"cross-references with a filter of their own", [](Pdf pdf) { pack(pdf); pdf.inTrailer("/DecodeParms 7 0 R"); }, kFilters},
  {"cross-references that omit themselves", [](Pdf pdf) { pack(pdf); pdf.spoil("100 1 ]", "]"); }, kFine},
  {"cross-references that call themselves free", [](Pdf pdf) { pack(pdf); pdf.endRevision().spoil(rowOf(pdf.lastSection()), fromHex("0000000000FFFF")); }, kFine},
  {"the same under a number in use", [](Pdf pdf) { pack(pdf); pdf.spoil("100 1 ]", "]").spoil("100 0 obj", "4 0 obj"); },
   "cross-references have the number of another object"},
  {"the same under that of a missing object", [](Pdf pdf) { pack(pdf.put(7, "[100 0 R]")); pdf.spoil("100 1 ]", "]"); },
   "cross-references have the number of another object"},
  {"under one that the next program uses", [](Pdf pdf) {
     pack(pdf);
     pdf.spoil("100 1 ]", "]").endRevision().put(7, "[100 0 R]").put(100, "1");
   }, kFine},
  {"cross-references without endobj", [](Pdf pdf) { packOpenly(pdf); touch(pdf); }, kFine},
  {"the same behind a comment", [](Pdf pdf) { packOpenly(pdf); pdf.spoil("startxref", "%\nstartxref"); }, kNoEnd},
  {"the same, which are spare", [](Pdf pdf) { hideSection(pdf, "/Root 1 0 R", 8, "000000"); touch(pdf); pdf.spoil("endobj\n10 0", "      \n10 0"); }, kNoEnd},
  {"the same, and an object that older versions of Firefox overlook", [](Pdf pdf) { packOpenly(pdf); pdf.put(13, "[1]").spoil("13 0 obj\n[1]", "13 0 obj[1] "); }, kOverlooked},
  {"the same with a comment before it", [](Pdf pdf) { packOpenly(pdf); touch(pdf.hide("%obj\n")); }, kOverlooked},
  {"the same with an empty table before it", [](Pdf pdf) { packOpenly(pdf); touch(pdf.inTrailer("").endRevision()); }, kOverlooked},
  {"fewer rows than entries", [](Pdf pdf) { pack(pdf); pdf.spoil("100 1 ]", "100 2 ]"); }, kSection},
  {"a row of an unknown type", [](Pdf pdf) { pack(pdf); pdf.free(8).spoil(fromHex("00000000000000020000000C"), fromHex("03000000090000020000000C")); }, kSection},
  {"a short line", [](Pdf pdf) { touch(pdf); pdf.spoil(" n \n", " n\n"); }, kSection},
  {"a letter that stands a byte off", [](Pdf pdf) { pdf.free(8).spoil("00001 f \n", "0001 f  \n"); }, kSection},
  {"a line beside its head", [](Pdf pdf) { touch(pdf); pdf.spoil("10 1\n", "10 1 "); }, kSection},
  {"a space behind the head", [](Pdf pdf) { touch(pdf); pdf.spoil("10 1\n", "10 1 \n"); }, kFine},
  {"two spaces in the head", [](Pdf pdf) { touch(pdf); pdf.spoil("10 1\n", "10  1\n"); }, kSection},
  {"returns at the ends of lines", [](Pdf pdf) { touch(pdf); pdf.spoil("10 1\n", "10 1\r").spoil(" n \n", " n \r"); }, kFine},
  {"an empty part far away", [](Pdf pdf) { touch(pdf); moreLines(pdf, "9999 0\n"); }, kSection},
  {"a part whose number wraps around", [](Pdf pdf) { touch(pdf); moreLines(pdf, "4294967300 1\n0000000009 00000 n \n"); }, kSection},
  {"a type of two bytes", [](Pdf pdf) { pack(pdf); widen(pdf, 0, 1, "/W[2 4 2]"); }, kSection},
  {"an index of eight bytes", [](Pdf pdf) { pack(pdf); widen(pdf, 5, 6, "/W[1 4 8]"); }, kFine},
  {"an object at offset 0", [](Pdf pdf) { pdf.point(4, 0); }, kSection},
  {"a trailer that begins no line", [](Pdf pdf) { touch(pdf); pdf.spoil("trailer", " trailer"); }, kNoLine},
  {"a generation that wraps around", [](Pdf pdf) { touch(pdf); pdf.spoil("00000 n", "65536 n"); }, kSection},
  {"the same of object 0", [](Pdf pdf) { touch(pdf); pdf.inTrailer("").spoil("00001 f", "65536 f"); }, kFine},
  {"the same of a free object", [](Pdf pdf) { pdf.free(8).spoil("00001 f", "65536 f"); }, kSection},

  {"white space before the first packed object", [](Pdf pdf) { pack(pdf); pdf.put(12, streamOf("/Type/ObjStm/N 2/First 10", "10 4 11 6     1 [2]")); },
   "an object stream doesn't begin with its first object"},

  {"a long text", [](Pdf pdf) { longText(pdf); }, kFine},
  {"the same behind a wrong free object", [](Pdf pdf) { longText(pdf); nameWrongFreeObject(pdf); }, kLongText},
  {"a short text behind one", [](Pdf pdf) { touch(pdf); nameWrongFreeObject(pdf); }, kFine},
  {"the number of an object stream inside a long text", [](Pdf pdf) { fillUpTo(pdf, 9000); longText(pdf); pdf.put(10, "1").pack(9100, {10}); }, kLongText},
  {"one behind it", [](Pdf pdf) { fillUpTo(pdf, 9000); longText(pdf); pdf.put(10, "1").pack(9900, {10}); }, kFine},
  {"one inside it, signed so", touch, kFine, [](Pdf pdf) {
     longText(pdf, 7, 20'000);
     pdf.put(10, "1").pack(9100, {10});
   }},
  {"one that comes inside a signed one", [](Pdf pdf) { pdf.put(10, "1").pack(9100, {10}); }, kLongText, [](Pdf pdf) { longText(pdf, 7, 20'000); }},
  {"a long text in an object stream", [](Pdf pdf) {
     longText(pdf.put(7, "[11 0 R]"), 11);
     nameWrongFreeObject(pdf.pack(12, {11}).endRevision());
   }, kFine},
  {"the same beside an older copy of something", [](Pdf pdf) {
     longText(pdf.put(7, "[11 0 R]"), 11);
     touch(pdf.add(3, "").pack(12, {3, 11}).endRevision());
   }, kFine},
  {"one beside it, behind a stream", [](Pdf pdf) { longText(pdf); pdf.add(3, "").pack(12, {3}); }, kFine},

  {"an entry twice", [](Pdf pdf) { touch(pdf); moreLines(pdf, "10 1\n" + lineOf(pdf.endRevision(), "10 0 obj")); }, kFine},
  {"free and in use", [](Pdf pdf) { moreLines(pdf.free(4), "4 1\n" + lineOf(pdf, "4 0 obj")); }, kTwice},
  {"free, and in use at the side", [](Pdf pdf) { hybrid(pdf.free(11)); }, kTwice},
  {"a number used again", [](Pdf pdf) { pdf.free(8).endRevision().put(8, "1").spoil("8 0 obj", "8 1 obj").spoil("00000 n", "00001 n"); }, kFine},
  {"the same in its old generation", [](Pdf pdf) { pdf.free(8).endRevision().put(8, "1"); }, kFine},
  {"an object stream that becomes a part of another", [](Pdf pdf) { pdf.put(12, "1").pack(13, {12}); }, kOlderStream, pack},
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
  {"/XRefStm beside a stream", [](Pdf pdf) { pack(pdf); nameSideStream(pdf, hideSection(pdf, "", 8, "000000")); }, kSideStream},
  {"a new object that only the stream beside the table lists", [](Pdf pdf) { listAtTheSide(pdf, 19, "1"); }, kSideStream},
  {"a new object stream that only that lists", [](Pdf pdf) { listAtTheSide(pdf, 19, kEmptyContainer); }, kFine},
  {"the same in place of a free object", [](Pdf pdf) { listAtTheSide(pdf, 19, kEmptyContainer); }, kFine, [](Pdf pdf) { pdf.free(19); }},
  {"the same in place of an object", [](Pdf pdf) { listAtTheSide(pdf, 8, kEmptyContainer); }, kSideStream},

  {"two tables", [](Pdf pdf) { writeTwoTables(pdf.free(11), hideFromOlderReaders(pdf)); }, kFine},
  {"the same, and the first lists what the second has otherwise", [](Pdf pdf) { writeTwoTables(pdf.point(11, pdf.placeOf("4 0 obj")), hideFromOlderReaders(pdf)); }, kTwice},
  {"the same, and the second lists an object", [](Pdf pdf) { writeTwoTables(pdf, hideFromOlderReaders(pdf), "4 1\n" + lineOf(pdf, "4 0 obj")); }, kSection},
  {"the same, and the second frees one", [](Pdf pdf) { writeTwoTables(pdf, hideFromOlderReaders(pdf), "4 1\n0000000000 00001 f \n"); }, kSection},
  {"two tables with different catalogs", [](Pdf pdf) { writeTwoTables(pdf, hideFromOlderReaders(pdf), "0 0\n", "2 0 R"); }, kSection},
  {"two that each name a stream", [](Pdf pdf) { repeatSideStream(pdf); writeTwoTables(pdf, hideFromOlderReaders(pdf)); }, kSection, hybrid},
  {"two that name an older stream", [](Pdf pdf) { writeTwoTables(pdf.put(11, "[3]"), pdf.placeOf("20 0 obj")); }, kSideStream, hybrid},
  {"a stream before a table", [](Pdf pdf) { pack(pdf); writeTwoTables(pdf, hideSection(pdf, "", 8, "000000")); }, kForeign},

  {"/XRefStm repeated", [](Pdf pdf) { repeatSideStream(pdf.put(11, "[3]")); }, kFine, hybrid},
  {"the same beside a stream", [](Pdf pdf) { pdf.put(11, "[3]").pack(13, {11}).inTrailer("/XRefStm " + to_string(pdf.placeOf("20 0 obj"))); }, kFine, hybrid},
  {"the same, which lists itself", [](Pdf pdf) { repeatSideStream(pdf.put(11, "1")); }, kFine, listItself},
  {"the same, whose number is free", repeatSideStream, kFine, [](Pdf pdf) { hybrid(pdf.free(20)); }},
  {"the same, whose number is used again", [](Pdf pdf) { repeatSideStream(pdf.put(20, "1")); }, kSideStream, hybrid},
  {"the same, with one of its objects freed", [](Pdf pdf) { repeatSideStream(pdf.free(11)); }, kTwice, hybrid},
  {"the same, which takes a change back", [](Pdf pdf) { repeatSideStream(pdf.put(11, "[3]")); repeatSideStream(pdf.endRevision()); }, kSideStream, hybrid},
  {"/XRefStm names a signed stream", repeatSideStream, kSideStream, [](Pdf pdf) { hideSection(pdf, "", 4, "000000"); }},
  {"/XRefStm repeated that names a table", [](Pdf pdf) { nameSideStream(pdf, 9); }, kSideStream,
   [](Pdf pdf) { nameSideStream(pdf.hide("xref\n0 0\ntrailer<<>>\n"), 9); }},
  {"/XRefStm with a chain of its own", [](Pdf pdf) { nameSideStream(pdf, hideSection(pdf, "/Prev 9", 8, "000000")); }, kSideStream},
  {"a signed /XRefStm comes to life", [](Pdf pdf) { touch(pdf.hide(std::string(9000, ' '))); }, kChain, [](Pdf pdf) { nameSideStream(pdf, 9000); }},
  {"one that is far from it", touch, kFine, [](Pdf pdf) { nameSideStream(pdf, 9'000'000); }},
  {"spare cross-references", [](Pdf pdf) { hideSection(pdf, "/Root 1 0 R", 8, "000000"); touch(pdf); }, kFine},
  {"the same, drawn as content", [](Pdf pdf) {
     const size_t place = hideSection(pdf, "/Root 1 0 R", 8, "000000");
     pdf.point(20, place).edit(3, "/Contents 4", "/Contents 20");
   }, "cross-references have another use"},
  {"the same without a byte for the type", [](Pdf pdf) { hideSection(pdf, "/Root 1 0 R", 8, "000900", "0 2 1"); touch(pdf); }, kFine},
  {"the same with a negative number", [](Pdf pdf) { hideSection(pdf, "/Root 1 0 R", -1, "000000"); touch(pdf); }, kSection},
  {"the same without any width", [](Pdf pdf) { hideSection(pdf, "/Root 1 0 R", 8, "00", "0 0 0"); touch(pdf); }, kSection},
  {"the same with four widths", [](Pdf pdf) { hideSection(pdf, "/Root 1 0 R", 8, "00000000", "1 1 1 1"); touch(pdf); }, kSection},
  {"the same with an offset of 0", [](Pdf pdf) { hideSection(pdf, "/Root 1 0 R", 8, "010000"); touch(pdf); }, kSection},
  {"the same with an offset beyond reason", [](Pdf pdf) { hideSection(pdf, "/Root 1 0 R", 8, "00FFFFFFFFFFFFFFFF00", "1 8 1"); touch(pdf); }, kSection},
  {"the same with a generation that wraps around", [](Pdf pdf) { hideSection(pdf, "/Root 1 0 R", 8, "0109010000", "1 1 3"); touch(pdf); }, kSection},
  {"the same with the last generation for object 0", [](Pdf pdf) { hideSection(pdf, "/Root 1 0 R", 0, "0000FFFFFFFF", "1 1 4"); touch(pdf); }, kFine},
  {"the same with another that is too large", [](Pdf pdf) { hideSection(pdf, "/Root 1 0 R", 0, "0000FFFFFFFE", "1 1 4"); touch(pdf); }, kSection},
  {"the same with an index that wraps around", [](Pdf pdf) { hideSection(pdf, "/Root 1 0 R", 8, "02090100000000", "1 1 5"); touch(pdf); }, kSection},
  {"the same with a packed object of their own", [](Pdf pdf) { hideSection(pdf, "/Root 1 0 R", 10, "020C00"); touch(pdf); }, kUnwritten},
  {"the same with another catalog", [](Pdf pdf) { hideSection(pdf, "/Root 8 0 R", 8, "000000"); touch(pdf); },
   "spare cross-references name another catalog or encryption"},
  {"the old cross-references written again", [](Pdf pdf) { pdf.put(100, sectionBefore(pdf)); }, kFine, pack},
  {"a size too small for its section", [](Pdf pdf) { touch(pdf.inTrailer("/Size 9")); }, kSize},
  {"a size that leaves out its last object", [](Pdf pdf) { touch(pdf.inTrailer("/Size 10")); }, kFine},
  {"a last size that counts its own section", [](Pdf pdf) { touch(pdf); pdf.endRevision().put(7, "1").inTrailer("/Size 8"); }, kFine},
  {"the first in a stream that omits itself", [](Pdf pdf) { pack(pdf.put(150, "1").endRevision().inTrailer("/Size 13")); pdf.spoil("151 1 ]", "]"); }, kFine},
  {"a last size that leaves out the last object", [](Pdf pdf) { touch(pdf); pdf.endRevision().put(7, "1").inTrailer("/Size 10"); }, kFine},
  {"a size behind a reference", [](Pdf pdf) { touch(pdf.put(8, "11").inTrailer("/Size 8 0 R")); }, kSection},
  {"a last size that leaves out an object stream", [](Pdf pdf) { hybrid(pdf); touch(pdf.endRevision().inTrailer("/Size 11")); }, kFine},
  {"the same behind a stream", [](Pdf pdf) { pack(pdf.put(7, "[10 0 R]")); pdf.spoil("100 1 ]", "]").spoil("/Size 101", "/Size 12"); }, kSize},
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
  {"one whose length is named with a zero, which poppler overlooks", [](Pdf pdf) {
     touch(pdf);
     pdf.spoil("/L#00 0000000000", "/L#00 " + padded(pdf.endRevision().bytes().size()));
   }, kLinearized, [](Pdf pdf) { pdf.hide("30 0 obj<</Linearized 1/L#00 0000000000>>endobj\n"); }},
  {"one whose length has a minus sign inside", [](Pdf pdf) {
     touch(pdf);
     pdf.spoil("/L 00000-0000", "/L " + padded(pdf.endRevision().bytes().size(), 9).insert(5, "-"));
   }, kLinearized, [](Pdf pdf) { pdf.hide("30 0 obj<</Linearized 1/L 00000-0000>>endobj\n"); }},
  {"another number that equals the length", [](Pdf pdf) { touch(pdf); pdf.spoil("/H 0000000000", "/H " + padded(pdf.endRevision().bytes().size())); }, kFine,
   [](Pdf pdf) { pdf.hide("30 0 obj<</Linearized 1/L 9/H 0000000000>>endobj\n"); }},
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
  {"signed with another generation than the file says", touch, kMisplaced, [](Pdf pdf) { pdf.put(7, "[8 0 R]").spoil("8 0 obj", "8 1 obj"); }},
  {"signed with a packed object at another index", touch, kMisplaced, [](Pdf pdf) {
     pack(pdf.put(7, "[11 0 R]"));
     pdf.spoil(fromHex("020000000C0001"), fromHex("020000000C0000"));
   }},
  {"signed with an object stream that has an object twice", touch, kContainer, [](Pdf pdf) {
     packBy(pdf.put(7, "[11 0 R]"), "", "");
     pdf.put(12, streamOf("/Type/ObjStm/N 2/First 10", "11 0 11 4 [2] [3]"));
   }},
  {"the same with a damaged one", touch, kContainer, [](Pdf pdf) { packBy(pdf.put(7, "[11 0 R]"), "/Filter/AHx", "31312030205B325Dx>"); }},
  {"the same with one behind an unknown filter", touch, kContainer, [](Pdf pdf) { packBy(pdf.put(7, "[11 0 R]"), "/Filter/Other", "11 0 [2]"); }},
  {"the same with one whose length changes", [](Pdf pdf) { pdf.put(13, "9"); }, kLength, [](Pdf pdf) {
     packBy(pdf.put(7, "[11 0 R]").put(13, "8"), "", "");
     pdf.put(12, "<</Type/ObjStm/N 1/First 5/Length 13 0 R>>stream\n11 0 [2]  \nendstream");
   }},
  {"signed with an offset beyond the end", [](Pdf pdf) {
     pdf.hide(std::string(8999 - pdf.bytes().size(), ' ')).put(19, "1");
   }, kBehindEnd, [](Pdf pdf) { pdf.put(7, "[9 0 R]").point(9, 9000); }},
  {"the same, which nothing refers to", touch, kBehindEnd, [](Pdf pdf) { pdf.point(9, 99999999); }},
  {"signed as free and in use", touch, kFine, contradict},
  {"a signed catalog that nothing names, before cross-references without a type", packWithoutType, kCatalog,
   [](Pdf pdf) { pdf.put(98, "<</Type/Catalog/Pages 2 0 R>>"); }},
  {"the same without pages, as pypdf leaves it", packWithoutType, kCatalog,
   [](Pdf pdf) { pdf.put(98, "<</Type/Catalog/Pages 99 0 R>>").put(99, "<</Type/Pages/Kids[]/Count 0>>"); }},
  {"the same with a stray token", packWithoutType, kStray, [](Pdf pdf) { pdf.put(98, "<</Type/Catalog/Pages 2 0 R/A x>>"); }},
  {"an attached document, before cross-references without a type", packWithoutType, kAttached, attach},
  {"an attached catalog there", packWithoutType, kAttached,
   [](Pdf pdf) { pdf.put(8, streamOf("", "%PDF-1.7\n98 0 obj<</Type/Catalog/Pages 99 0 R>>endobj\n")); }},
  {"an old object stream that nothing lists there", packWithoutType, kAttached, hideOldObjects},
  {"an attached font there", packWithoutType, kFine, [](Pdf pdf) { pdf.put(8, streamOf("", "%PDF-1.7\n98 0 obj<</Type/Font>>endobj\n")); }},
  {"signed as only a reference", put9, kNoEnd, [](Pdf pdf) { pdf.put(7, "[8 0 R]").put(8, "9 0 R"); }},
  {"the same, and listed again", [](Pdf pdf) { pdf.point(19, 9); }, kDisputed, contradict},
  {"signed for new readers only", appendStream, kFine, [](Pdf pdf) { hybrid(pdf); pdf.free(11); }},
  {"signed content that refers to an object", touch, kFine, drawFrom9},
  {"the same, which comes", put9, kContent, drawFrom9},
  {"the same, which goes", [](Pdf pdf) { pdf.free(9); }, kContent, [](Pdf pdf) { drawFrom9(pdf); put9(pdf); }},
  {"the same, which ends as something else", [](Pdf pdf) { pdf.put(9, "<<>>"); }, kContent, [](Pdf pdf) { drawFrom9(pdf); put9(pdf); }},
  {"the same, of which a part comes", [](Pdf pdf) { pdf.put(8, "1"); }, kContent, [](Pdf pdf) { drawFrom9(pdf); pdf.put(9, "[8 0 R 0]"); }},
  {"the same, listed again", [](Pdf pdf) { pdf.point(9, pdf.placeOf("9 0 obj")); }, kFine, [](Pdf pdf) { drawFrom9(pdf); put9(pdf); }},
  {"the same, which comes as a list of fields", [](Pdf pdf) { pdf.put(9, "[5 0 R]"); }, kFine, drawFrom9},
  {"the same, which comes as a list of numbers", [](Pdf pdf) { pdf.put(9, "[10 0 R]").put(10, "1"); }, kContent, drawFrom9},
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
  {"the same behind a cipher of its own", put9, kFilters, [](Pdf pdf) { packDrawnFrom9(pdf, "/Filter[/Crypt/RL]"); }},
  {"content that is a part of itself", put9, kFine, [](Pdf pdf) { pdf.put(4, "[4 0 R]"); }},
  {"damaged content that refers to nothing", put9, kFine, [](Pdf pdf) { pdf.put(4, streamOf("/Filter/ASCII85Decode", "9jq}^")); }},
  {"an offset that is the number of an object stream", [](Pdf pdf) { fillUpTo(pdf, 9000); pdf.add(3, ""); },
   "the offset of an object is the number of an object stream with a copy of it", [](Pdf pdf) { pdf.put(8, "1").put(7, "[8 0 R]").pack(9000, {3, 8}); }},

  {"a new null", [](Pdf pdf) { pdf.add(3, "/Rotate null"); }, kNull},
  {"the same behind a reference", [](Pdf pdf) { pdf.add(3, "/Rotate 7 0 R"); }, kNull},
  {"the same in a new object", [](Pdf pdf) { pdf.put(7, "[10 0 R]").put(10, "<</Rotate null>>"); }, kNull},
  {"the same in a list", [](Pdf pdf) { pdf.put(7, "[<</Rotate null>>]"); }, kNull},
  {"the same, brought into reach", [](Pdf pdf) { pdf.put(7, "[8 0 R]"); }, kNull, [](Pdf pdf) { pdf.put(8, "<</Rotate null>>"); }},
  {"the same where nothing was", [](Pdf pdf) { pdf.put(9, "<</Rotate null>>"); }, kNull, dangle},
  {"a new reference to nothing", [](Pdf pdf) { pdf.put(7, "[10 0 R]").put(10, "<</Rotate 11 0 R>>"); }, kNull},
  {"an object that becomes null", [](Pdf pdf) { pdf.put(8, "null"); }, kNull, [](Pdf pdf) { pdf.put(8, "90").add(3, "/Rotate 8 0 R"); }},
  {"a signed null", [](Pdf pdf) { pdf.add(3, "/Tabs/R"); }, kFine, signNull},
  {"the same under another key", [](Pdf pdf) { pdf.add(3, "/Tabs null"); }, kNull, signNull},
  {"the same, copied", [](Pdf pdf) { pdf.put(7, "[10 0 R]").put(10, "<</Rotate null>>"); }, kFine, signNull},
  {"one copied that was no null", [](Pdf pdf) { pdf.put(7, "[10 0 R]").put(10, "<</Rotate 8 0 R>>").free(8); }, kNull,
   [](Pdf pdf) { pdf.put(7, "<</Rotate 8 0 R/A null>>").put(8, "90"); }},
  {"the same, replaced", [](Pdf pdf) { pdf.edit(3, "null", "90"); }, kFine, signNull},
  {"many packed objects, packed again", packMany, kFine, packMany},
  {"an object stream freed", [](Pdf pdf) { pdf.free(12); }, kMisplaced, packSpare},
  {"an object stream replaced", [](Pdf pdf) { pdf.edit(12, "/ObjStm", "/Other"); }, kMisplaced, packSpare},
  {"one without its length, whose dictionary MuPDF keeps", [](Pdf pdf) { pdf.put(12, streamOf("", "a")); }, kOlderStream,
   [](Pdf pdf) { pdf.put(7, "[12 0 R]").put(12, "<</Type/ObjStm/N 1/First 5/Length 13 0 R>>stream\n11 0 [2]\nendstream").put(13, "8"); }},

  {"another generation", [](Pdf pdf) { pdf.put(7, "[4 0 R 4 1 R]"); }, kGeneration},
  {"another generation supplied", [](Pdf pdf) { pdf.put(9, "1"); }, kGeneration, [](Pdf pdf) { pdf.put(7, "[9 1 R]"); }},
  {"another generation of a compressed layer", [](Pdf pdf) { pdf.put(7, "[8 5 R]"); }, kGeneration, packLayer},
  {"the later generation of a layer", [](Pdf pdf) {
     pdf.free(8).endRevision().put(8, "<</Type/OCG>>").spoil("8 0 obj", "8 1 obj").spoil("00000 n", "00001 n");
     pdf.endRevision().put(7, "[8 1 R]");
   }, kFine},
  {"any generation of a compressed object, or of none", [](Pdf pdf) { pdf.put(7, "[8 5 R 9 5 R]"); }, kFine, packSpare},
  {"the usual one beside another that was signed", [](Pdf pdf) { pdf.add(3, "/A 8 0 R"); }, kFine, [](Pdf pdf) { packLayer(pdf); pdf.put(7, "[8 5 R]"); }},
  {"a title in another generation", [](Pdf pdf) {
     pdf.put(10, "<<>>").inTrailer("/Info 10 0 R").spoil("10 0 obj", "10 1 obj").spoil("00000 n", "00001 n");
   }, kGeneration},
  {"a reference to nothing", dangle, kFine},
  {"the same, freed", [](Pdf pdf) { pdf.free(9); }, kFine, dangle},
  {"one twice without a name, as poppler writes it again", [](Pdf pdf) { pdf.put(7, "[10 0 R]").put(10, "<</F 3 0 R/ none\n/ 0 0 R/ 0 0 R>>"); }, kFine},
  {"the same beside one that is there", [](Pdf pdf) { pdf.put(7, "[10 0 R]").put(10, "<</ 3 0 R/ 0 0 R>>"); }, kRepeated},
  {"a new reference to what is freed", [](Pdf pdf) { pdf.put(7, "[8 0 R]").add(3, "/Rotate 8 0 R").free(8); }, kNull, [](Pdf pdf) { pdf.put(7, "[8 0 R]").put(8, "90"); }},
  {"the same, moved from another key", [](Pdf pdf) { pdf.edit(3, "/Tabs", "/Rotate").free(8); }, kNull, [](Pdf pdf) { pdf.add(3, "/Tabs 8 0 R").put(8, "90"); }},
  {"one in place of a value", [](Pdf pdf) { pdf.edit(3, "/Tabs 8", "/Tabs 10"); }, kNull, [](Pdf pdf) { pdf.add(3, "/Tabs 8 0 R").put(8, "90"); }},
  {"one to what is freed, left where it was", [](Pdf pdf) { pdf.add(3, "/Other 1").free(8); }, kFine, [](Pdf pdf) { pdf.add(3, "/Tabs 8 0 R").put(8, "90"); }},
  {"a reply to a comment that is gone", [](Pdf pdf) { pdf.put(7, "[10 0 R]").put(10, "<</Rect[]/IRT 11 0 R>>"); }, kFine},
  {"a deleted comment that its page names again", [](Pdf pdf) { pdf.add(3, "/Annots[8 0 R]"); }, kNull,
   [](Pdf pdf) { pdf.put(8, "<</Subtype/Text/Rect[]>>").endRevision().free(8); }},
  {"one that the page still names", [](Pdf pdf) { pdf.add(3, "/Tabs/R"); }, kFine, [](Pdf pdf) {
     pdf.add(3, "/Annots[8 0 R]").put(8, "<</Subtype/Text/Rect[]>>").endRevision().free(8);
   }},
  {"the same with its window", [](Pdf pdf) { pdf.put(7, "[10 0 R]").put(10, "<</Popup 11 0 R/IRT 11 0 R>>"); }, kFine},
  {"the same with a look of that number", [](Pdf pdf) { pdf.put(7, "[10 0 R]").put(10, "<</Rect[]/AP 11 1 R/IRT 11 0 R>>").put(11, "1"); }, kGeneration},
  {"a reply to something odd", [](Pdf pdf) { pdf.put(7, "[10 0 R]").put(10, "<</Rect[]/IRT 8 0 R>>"); }, kStray, [](Pdf pdf) { pdf.put(8, "[x]"); }},
  {"a title that has never been there", [](Pdf pdf) { touch(pdf.inTrailer("/Info 99 0 R")); }, kFine},

  {"an encrypted string and data", [](Pdf pdf) { encryptWithAes(pdf.put(10, streamOf("/A<"s + kPadded + ">/B()", fromHex(kPadded)))); }, kFine, encryptWithAes},
  {"the encryption written again", writeEncryption, kFine, writeEncryption},
  {"a string without true padding", [](Pdf pdf) { encryptWithAes(pdf.put(10, "<</A[<"s + kBadlyPadded + ">]>>")); }, kPadding, encryptWithAes},
  {"data without true padding", [](Pdf pdf) { encryptWithAes(pdf.put(10, streamOf("", fromHex(kBadlyPadded)))); }, kPadding, encryptWithAes},
  {"a signature with its plain contents", [](Pdf pdf) { encryptWithAes(pdf.put(10, "<</ByteRange[]/Contents<12>>>")); }, kFine, encryptWithAes},
  {"cross-references with plain strings", [](Pdf pdf) { hideSection(pdf, "/ID[(i)(i)]", 8, "000000"); encryptWithAes(pdf); }, kFine, encryptWithAes},
  {"blanks behind encrypted data", [](Pdf pdf) { dataBefore(pdf, "", kPadded, " \n"); encryptWithAes(pdf); }, kPadding, encryptWithAes},
  {"half a block behind the data", [](Pdf pdf) { encryptWithAes(pdf.put(10, streamOf("", fromHex(kPadded) + "12345678"))); }, kPadding, encryptWithAes},

  {"new /Metadata", [](Pdf pdf) { encrypt(pdf.put(10, streamOf("", "<x/>")).add(1, "/Metadata 10 0 R")); }, kFine, encrypt},
  {"content that is named as /Metadata", [](Pdf pdf) { encrypt(pdf.add(1, "/Metadata 4 0 R")); }, kMetadata, encrypt},
  {"the same, named so no more", [](Pdf pdf) { encrypt(pdf.edit(1, "/Metadata 4 0 R", "")); }, kMetadata, [](Pdf pdf) { encrypt(pdf.add(1, "/Metadata 4 0 R")); }},
  {"content that is named so without encryption", [](Pdf pdf) { pdf.add(1, "/Metadata 4 0 R"); }, kFine},
  {"an attached document", touch, kFine, attach},
  {"the same, and something is missing", dangle, kAttached, attach},
  {"the same, and it was missing when this was signed", touch, kAttached, [](Pdf pdf) { attach(pdf); dangle(pdf); }},
  {"the same, and an object stream is freed", [](Pdf pdf) { pdf.free(12); }, kAttached, [](Pdf pdf) { attach(pdf); pdf.put(11, "1").pack(12, {11}); }},
  {"the same, whose object was written again", [](Pdf pdf) { dangle(pdf); pdf.add(4, ""); }, kFine, attach},
  {"one with an object stream, and something is missing", dangle, kAttached, [](Pdf pdf) {
     pdf.add(3, "/A 11 0 R").put(11, "1").pack(12, {11}).put(13, streamOf("", "%PDF-1.7\n12 0 obj<<>>endobj\n"));
   }},
  {"one that has what was missing then", touch, kAttached, [](Pdf pdf) {
     dangle(pdf);
     pdf.put(8, streamOf("", "%PDF-1.7\n9 0 obj<<>>endobj\n"));
   }},
  {"an attached document beside a long text", touch, kAttached, [](Pdf pdf) { attach(pdf); longText(pdf.inTrailer("")); }},
  {"an old object stream that nothing lists, beside a long text", touch, kAttached, hideOldObjects},
  {"the same, and something is missing", dangle, kAttached, hideOldObjects},
  {"a new reference to what an attached document has, where something was missing", [](Pdf pdf) { pdf.put(7, "[9 0 R 40 0 R]"); }, kAttached, [](Pdf pdf) {
     dangle(pdf);
     pdf.put(50, "1").put(8, streamOf("", "%PDF-1.7\n40 0 obj<<>>endobj\n"));
   }},
  {"a length that only refers to another", [](Pdf pdf) {
     pdf.put(10, "<</Length 11 0 R>>stream\nq\nendstream").put(11, "1 0 R");
   }, kLength},
  {"an attached object stream, and something is missing", dangle, kAttached, [](Pdf pdf) {
     pdf.put(8, streamOf("", "30 0 obj" + streamOf("/Type/ObjStm/N 1/First 4", "4 0 1") + "endobj\n"));
   }},
  {"words like a signed object, and something is missing", [](Pdf pdf) { dangle(pdf); pdf.put(10, "(We need 4 5 objects)"); }, kAttached},
  {"the same of no object", [](Pdf pdf) { dangle(pdf); pdf.put(10, "(We need 12 5 objects)"); }, kFine},
  {"a packed copy, and something is missing", [](Pdf pdf) { pdf.add(3, "").pack(12, {3}).endRevision(); dangle(pdf); },
   "some readers mix older objects with the newest"},
  {"a packed copy, and a comment with a reply is freed", [](Pdf pdf) {
     pdf.add(3, "").pack(12, {3}).endRevision().put(7, "[10 0 R]").put(10, "<</Rect[]/IRT 8 0 R>>").free(8);
   }, kFine},
  {"an object in the line of a mark, and something is missing", [](Pdf pdf) { dangle(pdf); pdf.spoil("%%EOF\n", "%%EOF").add(3, "/Tabs/R"); },
   kOverlooked},
  {"encrypted data that end like a number", [](Pdf pdf) { encrypt(pdf.put(7, "[10 0 R]").put(10, streamOf("", "\n8"))); }, kFine, encrypt},
  {"the same, and something is missing", [](Pdf pdf) { encrypt(pdf.put(7, "[9 0 R 10 0 R]").put(10, streamOf("", "\n8"))); },
   "some readers overlook the end of a stream", encrypt},
  {"a small picture written again", putPicture, kFine, putPicture},
  {"content that is packed otherwise than it was signed", packContent, kFine, storeLengthElsewhere},
  {"the same, and the last size is too small", [](Pdf pdf) { touch(pdf); packContent(pdf.inTrailer("/Size 10")); }, kOlderStream, storeLengthElsewhere},
  {"the same for cross-references that omit themselves", [](Pdf pdf) { packContent(pdf); pack(pdf.inTrailer("/Size 13")); pdf.spoil("100 1 ]", "]"); },
   kOlderStream, storeLengthElsewhere},
  {"content where none was, and the last size is too small", [](Pdf pdf) { touch(pdf); packContent(pdf.inTrailer("/Size 10")); }, kFine,
   [](Pdf pdf) { pdf.put(4, streamOf("", "")); }},
  {"data behind which poppler 26 reads on, and something is missing", [](Pdf pdf) {
     pdf.put(7, "[9 0 R 10 0 R]");
     dataBefore(pdf, "", "71203430203336", "\r");
   }, "some readers overlook the end of a stream"},
  {"the encryption beyond the last size", [](Pdf pdf) { pdf.put(7, "1").inTrailer("/ID[(i)(i)]/Encrypt 9 0 R/Size 8"); }, kNoKey, writeEncryption},
  {"the same, and an encrypted text that begins with \"/F 9 Tf\"", [](Pdf pdf) {
     pdf.put(7, "<</DA<2F462039205466202839303029546A208D69CEEA5185D3F09CE8C198ECE2F25A>>>").inTrailer("/ID[(i)(i)]/Encrypt 9 0 R/Size 8");
   }, kNoKey, writeEncryption},
  {"cross-references without a type, where others are encrypted", [](Pdf pdf) {
     packBy(pdf, "", fromHex("69696969696969696969696969696969BD8185D6D6437D082A11E4356B125C11"));
     encryptWithAes(pdf);
     pdf.spoil("/Type/XRef", "");
   }, kNoKey, encryptWithAes},
  {"metadata that aren't encrypted, as PDFium writes them", [](Pdf pdf) { encryptWithAes(pdf.put(10, streamOf("/Type/Metadata", "<x/>")).add(1, "/Metadata 10 0 R")); },
   kPadding, encryptWithAes},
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
