// Objects that are made, saved and found again, private files, and the revisions of a file.
#include "host/core/files.h"
#include "plugin/foundation/cos/document_flags.h"
#include "plugin/foundation/files/file.h"
#include "plugin/foundation/files/temporary_name.h"
#include "plugin/foundation/text/estring.h"
#include "plugin/foundation/time/host_date.h"
#include "tests/plugin/foundation/cos/fixture.h"

using namespace std::string_literals;

// Writes strings of different kinds to a private file, opens it again and compares. Saving also
// closes the document, so root has to be fetched anew after the file is opened.
TEST_F(CosWrappers, BringObjectsBackFromAPrivateFile) {
  CQSText city;
  city.set("Zürich 東京", CQSText::kUnicode, kTextUtf8);
  const CQSPathName file = path("private");

  CPrivateCosDoc doc;
  doc.create();
  CCosDict root = doc.getRoot();
  // The third argument asks for hexadecimal digits, so the three letters are found in the file as
  // 616263.
  root.put(A_K, doc.newString("abc", false, true));
  // The literal's s suffix keeps all three bytes, with the zero in the middle. Read back, value()
  // returns all three and stringValue() stops at the zero, leaving "a".
  root.put(B_K, doc.newString("a\0b"s, true));
  // Passed without a length, the text ends at its zeros: four bytes come back and the x is
  // dropped.
  root.put(C_K, doc.newString("\xFE\xFF\x67\x71\0\0x"));
  root.put(D_K, doc.newString(city));
  root.put(E_K, doc.newString(EStrNewFromQSText(city)));
  root.put(F_K, doc.newDateString(nullptr, true));
  root.put(H_K, doc.newFixed(points(1.5)));
  root.put(I_K, doc.newString(""));
  EXPECT_EQ(doc.newDateString(CQSDate()), CosObj()) << "a date without a value";
  doc.save(file, "%CSO-1.0");
  EXPECT_FALSE(doc);
  EXPECT_EQ(root.getType(), kCosNull) << "closed with its document";

  CQSFile bytes;
  bytes.open(file, CQSFile::kRead);
  std::string content(static_cast<size_t>(bytes.getEOF()), ' ');
  bytes.read(content.data(), static_cast<i32>(content.size()));
  EXPECT_TRUE(content.starts_with("%CSO-1.0"));
  EXPECT_NE(content.find("<616263>"), content.npos);

  // The beginning of the header is enough to open the file, without the version that was written.
  doc.open(file, "%CSO-");
  root = doc.getRoot();
  const auto string = [&](Atom key) { return CCosString(root.get(key)); };
  EXPECT_EQ(string(A_K).value(), "abc");
  EXPECT_EQ(string(B_K).value(), "a\0b"s);
  EXPECT_EQ(string(B_K).stringValue(), "a");
  EXPECT_TRUE(string(B_K).isIndirect());
  EXPECT_EQ(string(C_K).value(), "\xFE\xFF\x67\x71");
  EXPECT_EQ(string(D_K).getNewQSText(), city);
  EXPECT_EQ(QSTextFromEStr(string(E_K).estrValue()), city);
  CQSDate now;
  now.SetToCurrentLocalTime();
  CQSDate read;
  read.Set(string(F_K).stringValue().c_str(), 1);
  // A null date stands for the current time, so the string read back must lie less than 60 before
  // now.
  EXPECT_LT((now - read).GetInt32Value(nullptr), 60);
  EXPECT_EQ(string(H_K).value(), "") << "no string";
  EXPECT_FALSE(string(H_K).getNewQSText());
  EXPECT_FALSE(string(I_K).getNewQSText());
}

// Whichever write fails, the user hears of it and the document is still there.
TEST_F(CosWrappers, SayWhenAPrivateFileIsNotSaved) {
  CPrivateCosDoc doc;
  const CQSPathName file = path("private");
  // Saving without a document and saving to an empty path give the same error.
  EXPECT_EQ(codeOf([&] { doc.save(file, "%CSO-1.0"); }), kErrNotLocal);
  doc.create();
  EXPECT_EQ(codeOf([&] { doc.save(CQSPathName(), "%CSO-1.0"); }), kErrNotLocal);
  EXPECT_EQ(codeOf([&] { doc.save(path("missing/folder"), "%CSO-1.0"); }), kErrCannotOpen);

  std::vector<i32> errors;
  // Each turn lets a later write fail: the first, then the second, and so on. A failed save leaves
  // doc open and the loop goes on; the first save that gets through closes doc and ends it.
  for (i32 write = 1; doc; ++write) {
    host::failFileWrite(write);
    if (const i32 error = codeOf([&] { doc.save(file, "%CSO-1.0"); })) errors.push_back(error);
  }
  // The last failure asked for was never reached, so it has to be called off before the file is
  // read.
  host::failFileWrite(0);
  ASSERT_FALSE(errors.empty());
  EXPECT_EQ(errors.front(), kErrDiskFull) << "while the document is written";
  EXPECT_EQ(errors.back(), kErrCannotOpen) << "while the file gets its content";
  // The fixture points TMPDIR at this folder, so a temporary file left by any failed save would be
  // counted too.
  EXPECT_EQ(filesInFolder(), 1) << "nothing temporary is left";
  doc.open(file, "%CSO-");
  EXPECT_EQ(doc.getRoot().getType(), kCosDict);
}

TEST_F(CosWrappers, CountTheRevisionsOfAFile) {
  for (const char* name : {"libreoffice.pdf", "linearized.pdf"}) {
    CPDDoc doc = open(name);
    const CCosDoc objects = doc.getCosDoc();
    std::vector<i64> ends;
    for (const char* title : {"one", "two", "three"}) {
      // The length is taken before each save, so ends[0] is the file as it came and the last
      // entry, added after the loop, is the file after three saves.
      ends.push_back(hostQuenSupport_FileGetEOF(doc.getFile()));
      doc.setInfo("Title", title, 3);
      doc.save(0);
    }
    ends.push_back(hostQuenSupport_FileGetEOF(doc.getFile()));

    for (size_t i = 0; i < ends.size(); ++i) {
      // The end of revision i gives i + 1: ends[2], for example, gives 3. One byte further still
      // counts as that end, but 20 bytes further matches none.
      EXPECT_EQ(objects.countRevs(ends[i]), i32(i) + 1) << name;
      EXPECT_EQ(objects.countRevs(ends[i] + 1), i32(i) + 1);
      EXPECT_EQ(objects.countRevs(ends[i] + 20), -1);
    }
    i32 count = 0;
    i64 largest = 0;
    // Position 0 asks about the whole file: the original and three saves make 4.
    EXPECT_EQ(objects.countRevs(0, &count, &largest), 4);
    EXPECT_EQ(count, 4);
    EXPECT_EQ(largest, ends.back());
    doc.close();
    EXPECT_EQ(CCosDoc().countRevs(0), -1);
  }
}

TEST_F(CosWrappers, KeepTheFlagsOfADocument) {
  CPDDoc doc = open("cairo.pdf");
  // Starts the three lowest bits from a known state, with 2 as the one that is set.
  hostPDModel_DocClearFlags(doc, 7);
  doc.setFlags(2);
  {
    // The guard looks after bits 1 and 2. Inside the block the flags go from 2 to 7 and then to 5;
    // at its end bits 1 and 2 return to their old state while 4 stays, which makes 6.
    const CKeepPDDocFlags guard(doc.getCosDoc(), 3);
    const CKeepPDDocFlags none(static_cast<_t_CosDoc*>(nullptr), 3);
    doc.setFlags(1 | 4);
    hostPDModel_DocClearFlags(doc, 2);
  }
  EXPECT_EQ(doc.getFlags() & 7, 6u);
  EXPECT_TRUE(doc.isValid());
  // Copies of the handle refer to one document, so closing it through doc must show here as well.
  const CPDDoc handle = doc;
  doc.close();
  EXPECT_FALSE(handle.isValid());
}

TEST_F(CosWrappers, NameTemporaryFiles) {
  // Just a name is made: the folder, which TMPDIR points to, stays empty.
  const HostBlock<char> name = GetTempPathNameForPDForFDF('f');
  EXPECT_TRUE(std::string(name.get()).ends_with(".fdf"));
  EXPECT_EQ(filesInFolder(), 0);
}
