// Texts and strings on their way through a PDF file, and between encodings.
#include <gtest/gtest.h>

#include <cstdio>
#include <memory>

#include "host/api/coretool.h"
#include "host/api/support.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/text/estring.h"

using namespace std::string_literals;

namespace {

struct Close {
  void operator()(_t_CosDoc* document) const { hostCos_DocClose(document); }
};
using Document = std::unique_ptr<_t_CosDoc, Close>;

// Takes over the document, writes it to a file and returns what is read back, so that later checks
// see the bytes of the file and not objects still in memory.
Document savedAndReopened(Document document) {
  const std::string name = testing::TempDir() + "texts.pdf";
  const HostBlock<_t_QSPathNameRec> path(
      hostQuenSupport_FileSysCreatePath(nullptr, hostCore_AtomFromString("Cstring"), name.c_str(), nullptr));
  _t_QSFileRec* file = nullptr;
  EXPECT_EQ(hostQuenSupport_FileSysOpenFile(nullptr, path.get(), 6, &file), 0);
  HostCosSaveParams header;
  header.header = "%PDF-1.7";
  hostCoreTool_CosDocSaveToFile(document.get(), file, 0, &header);
  hostQuenSupport_FileClose(file);
  // The old document is closed before the file is opened again, so the two don't exist side by
  // side.
  document.reset();
  HostCosOpenParams params;
  params.path = path.get();
  Document reopened(hostCos_DocOpenWithParams(&params));
  // On Unix this removes the name only: a file that is still open can be read until it is closed.
  std::remove(name.c_str());
  return reopened;
}

CQSText text(std::string_view utf8) {
  CQSText made;
  // The length is passed on, so a zero byte inside the text, as in "a\0b", doesn't end it.
  made.set(utf8.data(), i32(utf8.size()), CQSText::kUnicode, kTextUtf8);
  return made;
}
std::string pdfString(const CQSText& text) {
  i32 length;
  const HostBlock<char> bytes = text.getStringCopy(&length);
  return {bytes.get(), size_t(length)};
}
std::string pdfString(CosObj string) {
  i32 length;
  const char* bytes = hostCos_StringValue(string, &length);
  return {bytes, size_t(length)};
}
CEStr wide(const std::u16string& units) {
  // The length is counted in bytes, two for each UTF-16 unit.
  return EStrNewFromQSUns16WithLen(units.data(), u32(units.size() * 2));
}
std::string bytes(const _EStrRec* s) { return std::string(EStrGetContent(s)); }

}  // namespace

TEST(TextsInDocuments, ComeBackUnchanged) {
  // Three kinds of text: one that needs Unicode, one that fits into PDFDocEncoding, and one with a
  // zero in the middle.
  const CQSText city = text("Zürich 東京"), latin = text("Zürich"), zero = text("a\0b"s);
  hostQSExtra_TextSetLanguage(city, 0x6A61);
  // All byte values occur, among them the brackets, backslashes and line ends that a PDF string
  // must escape when it is written.
  const std::string everyByte = [] {
    std::string all;
    for (int byte = 0; byte < 256; ++byte) all += char(byte);
    return all;
  }();
  CEStr raw = EStrNewImpl(nullptr, kESPDFDoc);
  EStrSetBytesWithSize(raw, everyByte.data(), kESPDFDoc, 256);

  Document document(hostCos_DocCreate(0));
  CosObj root = hostCos_DocGetRoot(document.get());
  EStrCosDictPut(root, Title_K, EStrNewFromQSText(city));
  EStrCosDictPut(root, Author_K, EStrNewFromQSText(latin));
  EStrCosDictPut(root, Subject_K, EStrNewFromQSText(zero));
  EStrCosDictPut(root, Data_K, raw);
  EStrCosDictPut(root, Keywords_K, nullptr);
  // The title is a string and no dictionary. Writing into it throws, while reading from it below
  // just gives null.
  EXPECT_THROW(EStrCosDictPut(hostCos_DictGet(root, Title_K), Title_K, raw), HostError);

  document = savedAndReopened(std::move(document));
  // The old root belonged to the closed document, so it has to be fetched again before anything is
  // read.
  root = hostCos_DocGetRoot(document.get());
  const CQSText read = QSTextFromEStr(EStrCosDictGet(root, Title_K));
  EXPECT_EQ(read, city);
  EXPECT_EQ(pdfString(read), pdfString(city)) << "with its language";
  EXPECT_EQ(CQSText(hostCos_DictGet(root, Title_K)), city);
  // A text that fits into PDFDocEncoding is stored with one byte a character: ü is FC, and no byte
  // order mark stands in front.
  EXPECT_EQ(pdfString(hostCos_DictGet(root, Author_K)), "Z\xFCrich");
  EXPECT_EQ(bytes(EStrCosDictGet(root, Subject_K)), "a\0b"s);
  EXPECT_EQ(pdfString(hostCos_DictGet(root, Data_K)), everyByte);
  // A null string that was put in comes back as null, not as an empty string.
  EXPECT_FALSE(EStrCosDictGet(root, Keywords_K));
  EXPECT_FALSE(EStrCosDictGet(hostCos_DictGet(root, Title_K), Title_K)) << "no dictionary";
}

TEST(TextsInDocuments, SayWhatObjectsHold) {
  const Document document(hostCos_DocCreate(0));
  const auto data = "\xFE\xFF\x67\x71\0\0\x4E\xAC"s;
  _t_QSStmRec* source = hostQuenSupport_MemReadStreamOpen(data.data(), u32(data.size()));
  const CosObj stream =
      hostCos_NewStream(document.get(), 1, source, 0, 1, hostCos_NewNull(), hostCos_NewNull(), -1);
  hostQuenSupport_StreamClose(source);
  _t_CosDoc* in = document.get();
  const std::pair<CosObj, std::string> cases[] = {
      {hostCos_NewNull(), ""},
      {hostCos_NewInteger(in, 0, -7), "-7"},
      {hostCos_NewFixed(in, 0, 0x18000), "1.5"},
      {hostCos_NewBoolean(in, 0, 0), "false"},
      {hostCos_NewName(in, 0, Title_K), "Title"},
      {hostCos_NewArray(in, 0, 0), "[array]"},
      {hostCos_NewDict(in, 0, 0), "<<dict>>"},
      {stream, data},
  };
  // Simple values give their text, and arrays and dictionaries a fixed word. A stream gives its
  // raw bytes, including the zero unit in the middle.
  for (const auto& [object, expected] : cases) EXPECT_EQ(bytes(EStrNewFromCosObjImpl(object)), expected);
  EXPECT_EQ(CQSText(stream).charLen(), 1) << "a host text ends its units at the zero one";
}

TEST(EncodedStrings, AreConverted) {
  const struct {
    std::u16string units;
    ESEncoding asked, encoding;
    std::string bytes;
  } cases[] = {
      {u"caf\u00E9", kESPDFText, kESPDFDoc, "caf\xE9"},
      {u"\u6771", kESPDFText, kESUCS2, "\xFE\xFF\x67\x71"},
      {u"a\u6771\U0001F642b", kESPDFDoc, kESPDFDoc,
       "a\x80\x80"
       "b"},
      {u"\u6771", kESJapanese, kESJapanese, "\x93\x8C"},
      {u"\u6771", kESBest, kESJapanese, "\x93\x8C"},
      {u"a\0b"s, kESPDFDoc, kESPDFDoc, "a\0b"s},
      {u"", kESTwoByte, kESTwoByte, "\xFE\xFF"},
      {u"", kESPDFText, kESPDFDoc, ""},
  };
  for (const auto& test : cases) {
    const CEStr s = wide(test.units);
    // kESPDFText is a choice and not an encoding: it becomes PDFDocEncoding if all characters fit,
    // and two-byte text with its mark otherwise. If PDFDocEncoding is asked for by name, each
    // character it lacks becomes one 80 byte, even one that takes two units. An empty string keeps
    // the mark only in the two-byte form.
    EStrSetEncoding(s, test.asked);
    EXPECT_EQ(EStrGetEncoding(s), test.encoding);
    EXPECT_EQ(bytes(s), test.bytes);
  }
  const CEStr mixed = wide(u"a\U0001F642\u6771b\U0001F642");
  EStrForceToHostR(mixed, 0, 5, "Shift-JIS");
  EXPECT_EQ(bytes(mixed), bytes(wide(u"a\u2022\u6771b\U0001F642"))) << "a pair is one character";
  // The result is the distance between the encodings that the two strings need, not between their
  // letters: a and b both fit into PDFDocEncoding, which gives 0.
  EXPECT_EQ(EStrLexicalCmp(wide(u"a"), wide(u"b"), kESPDFDoc), 0);
  EXPECT_EQ(EStrLexicalCmp(wide(u"\u6771"), wide(u"b"), kESPDFDoc), kESJapanese - kESPDFDoc);
}
