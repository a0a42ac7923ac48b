// Files of many makers: opened, changed, saved in both ways, and still good for others.
#include "host/core/files.h"
#include "tests/host/cos/cos_test.h"

namespace {

const char* const kFiles[] = {"cairo.pdf",           "ghostscript.pdf",   "libreoffice.pdf",
                              "pdftex_form.pdf",     "linearized.pdf",    "linearized_object_streams.pdf",
                              "object_streams.pdf",  "encrypted_rc4.pdf", "encrypted_aes128.pdf",
                              "encrypted_aes256.pdf"};

class Saving : public CosTest, public testing::WithParamInterface<const char*> {};

// Adds an annotation with a new appearance stream to the first page, and a title.
void change(_t_CosDoc* doc) {
  const CosObj page = at(hostCos_DocGetRoot(doc), "Pages/Kids/0");
  const CosObj annot = hostCos_NewDict(doc, 1, 4);
  hostCos_DictPut(annot, atom("Subtype"), hostCos_NewName(doc, 0, atom("Text")));
  hostCos_DictPut(annot, atom("Contents"), newText(doc, "Grüße (from) \\ here\r\n"));
  const CosObj rect = hostCos_NewArray(doc, 0, 4);
  for (i32 i = 3; i >= 0; --i) hostCos_ArrayPut(rect, i, hostCos_NewFixed(doc, 0, (i + 1) * 0x1B000));
  hostCos_DictPut(annot, atom("Rect"), rect);
  const std::string drawing(5000, 'n');
  _t_QSStmRec* const source = hostQuenSupport_MemReadStreamOpen(drawing.data(), u32(drawing.size()));
  const CosObj attributes = hostCos_NewDict(doc, 0, 1);
  hostCos_DictPut(attributes, atom("Filter"), hostCos_NewName(doc, 0, atom("FlateDecode")));
  hostCos_DictPut(annot, atom("Drawing"), hostCos_NewStream(doc, 1, source, 0, 1, attributes, {}, -1));
  hostQuenSupport_StreamClose(source);
  CosObj annots = at(page, "Annots");
  if (annots == CosObj{}) hostCos_DictPut(page, atom("Annots"), annots = hostCos_NewArray(doc, 0, 1));
  hostCos_ArrayInsert(annots, 0, annot);
}

std::string decoded(CosObj streamObject) {
  _t_QSStmRec* const stream = hostCos_StreamOpen(streamObject, 2);
  std::string bytes(10000, '\0');
  bytes.resize(size_t(hostQuenSupport_StreamRead(bytes.data(), 1, i32(bytes.size()), stream)));
  hostQuenSupport_StreamClose(stream);
  return bytes;
}

void expectChange(_t_CosDoc* doc) {
  const CosObj annot = at(hostCos_DocGetRoot(doc), "Pages/Kids/0/Annots/0");
  EXPECT_EQ(text(at(annot, "Contents")), "Grüße (from) \\ here\r\n");
  EXPECT_EQ(hostCos_FixedValue(at(annot, "Rect/2")), 3 * 0x1B000);
  EXPECT_EQ(hostCos_ObjGetType(at(annot, "Rect/1")), kCosReal);
  const CosObj drawing = at(annot, "Drawing");
  EXPECT_EQ(hostCos_IntegerValue(at(drawing, "Length")), hostCos_StreamLength(drawing));
  EXPECT_EQ(decoded(drawing), std::string(5000, 'n'));
}

TEST_P(Saving, AppendsWhatChanged) {
  const std::string file = copy(GetParam());
  const std::string before = contents(file);
  _t_CosDoc* const doc = open(file);
  const CosObj page = at(hostCos_DocGetRoot(doc), "Pages/Kids/0");
  for (int revision = 0; revision < 2; ++revision) {
    change(doc);
    save(doc);
    EXPECT_EQ(complaints(file), "");
    expectChange(doc);
    EXPECT_EQ(at(hostCos_DocGetRoot(doc), "Pages/Kids/0"), page);
  }
  const std::string after = contents(file);
  EXPECT_EQ(after.substr(0, before.size()), before);
  EXPECT_LT(after.size(), before.size() + 6000);
  host::cos::close(doc);

  _t_CosDoc* const again = open(file);
  expectChange(again);
  host::cos::close(again);
}

TEST_P(Saving, WritesTheWholeFile) {
  const std::string file = copy(GetParam());
  _t_CosDoc* const doc = open(file);
  const CosObj page = at(hostCos_DocGetRoot(doc), "Pages/Kids/0");
  const CosObj unread = at(hostCos_DocGetRoot(doc), "Pages");
  change(doc);
  const u32 number = hostCoreTool_CosObjGetID(page);
  for (const std::string& target : {std::string(), path("elsewhere.pdf")}) {
    save(doc, true, target);
    const std::string written = target.empty() ? file : target;
    EXPECT_EQ(complaints(written), "");
    expectChange(doc);
    EXPECT_EQ(at(unread, "Kids/0"), page);
    EXPECT_EQ(hostCoreTool_CosObjGetID(page), number);
    _t_CosDoc* const again = open(written);
    expectChange(again);
    EXPECT_EQ(hostCoreTool_CosObjGetID(at(hostCos_DocGetRoot(again), "Pages/Kids/0")), number);
    host::cos::close(again);
  }
  change(doc);
  save(doc);
  EXPECT_EQ(complaints(path("elsewhere.pdf")), "");
  host::cos::close(doc);
}

// What nobody has read goes into a new file as it stands in the old one, unless others could misunderstand
// it.
TEST_F(CosTest, UntouchedObjectsKeepTheirText) {
  constexpr struct {
    const char* before;
    const char* after = nullptr;  // the same
  } kCases[] = {
      {"<< /As  [ 1 -2.50 (it \\(is) <4a> /N#20 true null 1 0 R ] >>"},
      {"<</Length 4/Of(a stream)>>stream\n1234\nendstream"},
      {"<</Twice 1/Twice 2>>", "<</Twice 2>>"},
      {"<</Note 1%>>\n/More 2>>", "<</Note 1/More 2>>"},
      {"[1 0 R 99 0 R]", "[1 0 R null]"},
      {"<</Gone 2 0 R>>", "<<>>"},
      {"<</Length 1 0 R>>stream\n1234\nendstream", "<</Length 4>>\nstream\n1234\nendstream"},
      {"<</Length 2>>stream\n1234\nendstream", "<</Length 4>>\nstream\n1234\nendstream"},
      {"[/N#o]", "[/N#23o]"},
      {"[0.12345678901234567890123456789012345 -0000000012 4294967297]",
       "[0.12345678901234568 -12 4294967297.0]"},
      {"[-.0000000000000000000000000000000000012]", "[-0.00000000000000000000000000000]"},
      {"<</No null/Yes 1>>", "<</Yes 1>>"},
      {"[1 3 R]", "[null]"},
      {"1 0 R", "1"},
      {"<</Open[1 2>>", "<</Open [1 2]>>"},
  };
  std::string body = "%PDF-1.4\n1 0 obj <</Type/Catalog/Gone 2 0 R/All[";
  std::string objects = "2 0 obj 5 endobj\n";
  int number = 3;
  for (const auto& [before, after] : kCases) {
    body += std::to_string(number) + " 0 R ";
    objects += std::to_string(number++) + " 0 obj\n" + before + " endobj\n";
  }
  write(path("old.pdf"), body + "]>> endobj\n" + objects + "trailer <</Root 1 0 R>>\n");
  _t_CosDoc* const doc = open(path("old.pdf"));
  hostCos_ObjDestroy(at(hostCos_DocGetRoot(doc), "Gone"));
  save(doc, true, path("new.pdf"));
  host::cos::close(doc);
  const std::string written = contents(path("new.pdf"));
  number = 3;
  for (const auto& [before, after] : kCases) {
    const std::string text = std::to_string(number++) + " 0 obj\n" + (after ? after : before) + "\nendobj\n";
    EXPECT_NE(written.find(text), written.npos) << text;
  }
}

static bool standsOutside(CosObj obj, const std::string& written) {
  return written.find("\n" + std::to_string(hostCoreTool_CosObjGetID(obj)) + " 0 obj\n") != written.npos;
}

// LibreOffice reads only rows of differences, and gives a new object the number of entries. What the next
// signature changes it copies from the file, so none of that may be in an object stream.
TEST_F(CosTest, OthersCanSignWhatHadObjectStreams) {
  _t_CosDoc* const doc = open(copy("object_streams.pdf"));
  const CosObj root = hostCos_DocGetRoot(doc);
  const CosObj form = hostCos_NewDict(doc, 1, 1), fields = hostCos_NewArray(doc, 1, 2);
  hostCos_DictPut(root, atom("QuenForm"), form);
  hostCos_DictPut(form, atom("Fields"), fields);
  for (const char* type : {"Sig", "Tx"}) {
    const CosObj field = hostCos_NewDict(doc, 1, 1);
    hostCos_DictPut(field, atom("FT"), hostCos_NewName(doc, 0, atom(type)));
    hostCos_ArrayInsert(fields, 0, field);
  }
  const CosObj annots = hostCos_NewArray(doc, 1, 0);
  hostCos_DictPut(at(root, "Pages/Kids/1"), atom("Annots"), annots);
  save(doc, true, path("new.pdf"));

  const std::string written = contents(path("new.pdf"));
  for (const char* path : {"", "QuenForm", "QuenForm/Fields", "QuenForm/Fields/1", "Pages/Kids/0",
                           "Pages/Kids/1", "Pages/Kids/1/Annots"})
    EXPECT_TRUE(standsOutside(at(root, path), written)) << path;
  for (const char* path : {"Pages", "QuenForm/Fields/0"})
    EXPECT_FALSE(standsOutside(at(root, path), written)) << path;
  EXPECT_NE(written.find("/DecodeParms<</Columns 7/Predictor 12>>"), written.npos);
  const std::string size = written.substr(written.rfind("/Size ") + 6, 2);
  EXPECT_NE(written.find("/Index[0 " + size + " ]"), written.npos) << size;
  host::cos::close(doc);
  EXPECT_EQ(complaints(path("new.pdf")), "");
}

// Of many pages only those are likely to be signed: the first, the last, and those with fields.
TEST_F(CosTest, MostOfManyPagesStayInObjectStreams) {
  _t_CosDoc* const doc = open(copy("object_streams.pdf"));
  const CosObj root = hostCos_DocGetRoot(doc), pages = at(root, "Pages"), kids = at(pages, "Kids");
  while (hostCos_ArrayLength(kids) < 5) {
    const CosObj page = hostCos_NewDict(doc, 1, 1);
    hostCos_DictPut(page, atom("Type"), hostCos_NewName(doc, 0, atom("Page")));
    hostCos_ArrayInsert(kids, hostCos_ArrayLength(kids), page);
  }
  hostCos_DictPut(pages, atom("Count"), hostCos_NewInteger(doc, 0, 101));
  CosObj holder = hostCos_NewDict(doc, 1, 1);
  hostCos_DictPut(root, atom("QuenForm"), holder);
  for (const char* key : {"Fields", "Kids"}) {
    const CosObj list = hostCos_NewArray(doc, 0, 1), field = hostCos_NewDict(doc, 1, 1);
    hostCos_DictPut(holder, atom(key), list);
    hostCos_ArrayInsert(list, 0, field);
    holder = field;
  }
  hostCos_DictPut(holder, atom("P"), at(kids, "2"));
  save(doc, true, path("new.pdf"));

  const std::string written = contents(path("new.pdf"));
  std::string outside;
  for (i32 i = 0; i < hostCos_ArrayLength(kids); ++i)
    if (standsOutside(hostCos_ArrayGet(kids, i), written)) outside += std::to_string(i);
  EXPECT_EQ(outside, "024");
  host::cos::close(doc);
}

// pyHanko compares them by their digits.
TEST_F(CosTest, NumbersInAChangedObjectKeepTheirDigits) {
  write(path("file.pdf"),
        "%PDF-1.4\n1 0 obj <</Type/Catalog/Box[595.27559099999996 -.50 5. +0.10 "
        "12345678901234567890.12345678901]"
        "/Odd[--5.50 4294967297 0.12345678901234567890123456789012345]>> endobj\ntrailer <</Root 1 0 R>>\n");
  _t_CosDoc* const doc = open(path("file.pdf"));
  const CosObj root = hostCos_DocGetRoot(doc);
  hostCos_DictPut(root, atom("New"), hostCos_NewFixed(doc, 0, 0x18000));
  save(doc);
  const std::string written = contents(path("file.pdf"));
  EXPECT_NE(written.find("/Box [595.27559099999996 -.50 5. +0.10 12345678901234567890.12345678901]"
                         "/Odd [-5.5 4294967297.0 0.12345678901234568]/New 1.5>>"),
            written.npos)
      << written;
  host::cos::close(doc);
}

// A signature is good only where it stands, whatever leads to it. What can't be read may be one.
TEST_F(CosTest, WhatMayHoldASignatureIsNeverWrittenAnew) {
  constexpr struct {
    const char *inCatalog, *objects;
    bool isWrittenAnew = false;
  } kCases[] = {
      {"/Any[<</Thing 2 0 R>>]", "2 0 obj <</ByteRange[0 1 2 3]>> endobj"},
      {"/Any 2 0 R", "2 0 obj [[<</V<</Byte#52ange[0 1 2 3]>>>>]] endobj"},
      {"/Any 2 0 R",
       "3 0 obj <</Type/ObjStm/N 1/First 4/Length 27>> stream\n2 0 <</ByteRange[0 1 2 3]>>\nendstream "
       "endobj"},
      {"", "2 0 obj <</ByteRange[0 1 2 3]>> endobj"},
      {"/Any 2 0 R", "2 0 obj } endobj"},
      {"/Any 2 0 R", "2 0 obj <</Range[0 1 2 3]/Text(/ByteRange)>> endobj", true},
      {"/Any[2 0 R 3 0 R]", "2 0 obj null endobj 3 0 obj endobj", true},
  };
  const std::string file = path("file.pdf");
  for (const auto& [inCatalog, objects, isWrittenAnew] : kCases) {
    SCOPED_TRACE(objects);
    const std::string before = std::string("%PDF-1.4\n1 0 obj <</Type/Catalog") + inCatalog + ">> endobj\n" +
                               objects + "\ntrailer <</Root 1 0 R>>\n";
    write(file, before);
    _t_CosDoc* const doc = open(file);
    hostCos_DictPut(hostCos_DocGetRoot(doc), atom("Mark"), hostCos_NewInteger(doc, 0, 1));
    hostCoreTool_CosDocSetMinorVersion(doc, 7);
    save(doc, true);
    host::cos::close(doc);
    EXPECT_EQ(contents(file).starts_with(before), !isWrittenAnew);
    EXPECT_EQ(contents(file).find("/Version"), std::string::npos);
    _t_CosDoc* const again = open(file);
    EXPECT_TRUE(hostCos_DictKnown(hostCos_DocGetRoot(again), atom("Mark")));
    host::cos::close(again);
  }
}

TEST_F(CosTest, AFailedSaveLeavesEverythingAsItWas) {
  const std::string file = copy("object_streams.pdf");
  const std::string before = contents(file);
  _t_CosDoc* const doc = open(file);
  change(doc);
  for (bool whole : {false, true}) {
    host::failFileWrite(1);
    EXPECT_THROW(save(doc, whole), HostError);
    EXPECT_EQ(contents(file), before);
    host::cos::SaveOptions options;
    options.whole = whole;
    options.watched = {hostCos_DocGetRoot(doc)};
    options.reportSpan = [](CosObj, u32, u32) { throw HostError{kErrFailed, "a caller's error"}; };
    EXPECT_THROW(host::cos::save(doc, options), HostError);
    EXPECT_EQ(contents(file), before);
  }
  EXPECT_TRUE(host::cos::isDirty(doc));
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(path("")), {}), 1);  // nothing is left behind
  save(doc);
  EXPECT_EQ(complaints(file), "");
  host::cos::close(doc);
  _t_CosDoc* const again = open(file);
  expectChange(again);
  host::cos::close(again);
}

TEST_F(CosTest, NobodysRevisionIsLostToAnother) {
  const std::string file = copy("ghostscript.pdf");
  _t_CosDoc* const first = open(file);
  _t_CosDoc* const second = open(file);
  change(first);
  save(first);
  const std::string saved = contents(file);
  change(second);
  for (bool whole : {false, true}) EXPECT_THROW(save(second, whole), HostError);
  EXPECT_EQ(contents(file), saved);
  save(second, false, path("second.pdf"));
  EXPECT_EQ(complaints(path("second.pdf")), "");
  change(first);
  save(first);
  host::cos::close(second);
  host::cos::close(first);
}

TEST_F(CosTest, EncryptionHidesNothingFromUs) {
  _t_CosDoc* const plain = open(copy("ghostscript.pdf"));
  const CosObj info = hostCos_DocGetInfoDict(plain);
  const CosObj page = at(hostCos_DocGetRoot(plain), "Pages/Kids/0");
  for (const char* name : {"encrypted_rc4.pdf", "encrypted_aes128.pdf", "encrypted_aes256.pdf"}) {
    const std::string file = copy(name);
    _t_CosDoc* const doc = open(file);
    EXPECT_EQ(text(at(hostCos_DocGetInfoDict(doc), "Producer")), text(at(info, "Producer"))) << name;
    EXPECT_EQ(decoded(at(hostCos_DocGetRoot(doc), "Pages/Kids/0/Contents")), decoded(at(page, "Contents")));
    change(doc);
    for (bool whole : {false, true}) {
      save(doc, whole);
      EXPECT_EQ(
          std::system(
              ("qpdf --decrypt --qdf --object-streams=disable " + file + " " + path("open.pdf")).c_str()),
          0);
      const std::string open = contents(path("open.pdf"));
      EXPECT_NE(open.find(std::string(5000, 'n')), open.npos) << name;
      EXPECT_NE(open.find("(from\\) \\\\ here"), open.npos) << name;
      hostCos_DocSetDirty(doc, 1);
    }
    host::cos::close(doc);
  }
  host::cos::close(plain);
}

TEST_F(CosTest, PermissionsWithoutASignAreWrittenWithOne) {
  const std::string file = copy("encrypted_unsigned_p.pdf");
  _t_CosDoc* const doc = open(file);
  save(doc, true);
  host::cos::close(doc);
  EXPECT_NE(contents(file).find("/P -4/"), std::string::npos);
  EXPECT_EQ(complaints(file), "");
}

TEST_F(CosTest, TheFormEntryHasItsOwnNameInFiles) {
  const std::string file = copy("pdftex_form.pdf");
  _t_CosDoc* const doc = open(file);
  const CosObj root = hostCos_DocGetRoot(doc);
  EXPECT_EQ(hostCos_ArrayLength(at(root, "QuenForm/Fields")), 2);
  for (bool whole : {false, true}) {
    hostCos_DictPut(root, atom("Mark"), hostCos_NewInteger(doc, 0, whole));
    save(doc, whole);
    EXPECT_EQ(std::system(("qpdf --qdf --object-streams=disable " + file + " " + path("open.pdf")).c_str()),
              0);
    EXPECT_NE(contents(path("open.pdf")).find("/AcroForm"), std::string::npos);
    EXPECT_EQ(contents(path("open.pdf")).find("/QuenForm"), std::string::npos);
  }
  host::cos::close(doc);
}

TEST_F(CosTest, NothingIsAppendedWithoutTheDirtyMark) {
  const std::string file = copy("ghostscript.pdf");
  const std::string before = contents(file);
  _t_CosDoc* const doc = open(file);
  change(doc);
  hostCos_DocSetDirty(doc, 0);
  save(doc);
  EXPECT_EQ(contents(file), before);
  save(doc, false, path("copy.pdf"));
  EXPECT_EQ(contents(path("copy.pdf")), before);
  hostCos_DocSetDirty(doc, 1);
  hostCoreTool_CosDocSetMinorVersion(doc, 3);  // older than the file
  save(doc);                                   // what changed was not forgotten
  EXPECT_EQ(contents(file), before);
  host::cos::close(doc);
  _t_CosDoc* const again = open(path("copy.pdf"));
  expectChange(again);
  i16 major = 0, minor = 0;
  hostCoreTool_CosDocGetVersion(again, &major, &minor);
  EXPECT_EQ(minor, 7);
  host::cos::close(again);
}

INSTANTIATE_TEST_SUITE_P(Files, Saving, testing::ValuesIn(kFiles), caseName);

}  // namespace
