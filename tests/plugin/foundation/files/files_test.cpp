/*
 * Exercises text files, copying, searching and path names. The cases work in a folder of their
 * own: they write known bytes, run a helper on them, and compare the lines, positions or error
 * codes that come back. One case replaces the host's write call to imitate a disk that fills up.
 * The file name checks at the end work on strings and touch no files.
 */
#include "plugin/foundation/files/file.h"

#include <algorithm>

#include "host/test/driver.h"
#include "plugin/foundation/files/file_names.h"
#include "plugin/foundation/text/estring.h"
#include "tests/plugin/foundation/files/folder.h"

using Files = InFolder;
using Lines = miVector<std::string>;

TEST_F(Files, ReadLinesWithEveryEnd) {
  const std::string longLine(5000, 'x');
  // A carriage return and a line feed next to each other make one line end, in either order, while
  // the same character twice makes two. An end after the last line adds no empty line.
  const struct {
    std::string bytes;
    Lines lines;
  } cases[] = {
      {"", {}},
      {"a\nb\n", {"a", "b"}},
      {"a\nb", {"a", "b"}},
      {"a\n\nb\r\rc", {"a", "", "b", "", "c"}},
      {"a\r\n\r\nb\n\rc", {"a", "", "b", "c"}},
      {longLine + "\r\n" + longLine, {longLine, longLine}},
  };
  for (const auto& one : cases) EXPECT_EQ(readStringVector(write("list", one.bytes)), one.lines) << one.bytes;
  EXPECT_EQ(codeOf([&] { readStringVector(path("missing")); }), kErrListUnreadable);
}

TEST_F(Files, WriteLines) {
  write("list", "what was there before");
  writeStringVector(path("list"), Lines{"a", "", "b\r\n", "\n"}, false);
  // With true the text is added to the file; the call before, with false, replaced what was there.
  writeStringVector(path("list"), Lines{"c"}, true);
  EXPECT_EQ(contents("list"), "a\n\nb\n\n\nc\n");
  miVector<CEStr> strings;
  readStringVector(path("list"), strings);
  writeStringVector(path("copy"), strings, false);
  // Reading and writing again gives the same bytes, so empty lines survive the way through CEStr.
  EXPECT_EQ(contents("copy"), contents("list"));
  EXPECT_EQ(codeOf([&] { writeStringVector(path("no folder/list"), strings, false); }), kErrListUnwritable);
}

TEST_F(Files, NeverTakeAShortWriteForAWholeOne) {
  // Static, because the replacement is a function without captures and can't reach local
  // variables.
  static i32 room;
  static Callback<i32(_t_QSFileRec*, const void*, i32)> write;
  room = 6;
  write = hostTest_Replace(hostQuenSupport_FileWrite, [](_t_QSFileRec* file, const void* bytes, i32 count) {
    // Takes at most 4 bytes at a time and 6 in all. The text and its line end are 6 bytes, written
    // as 4 and then 2. The next write finds no room, returns 0 and must become an error.
    count = std::min({count, room, 4});
    room -= count;
    return count ? write(file, bytes, count) : 0;
  });
  CQSFile file;
  file.open(path("list"), CQSFile::kWrite);
  EXPECT_EQ(file.appendString("12345"), 6);
  EXPECT_EQ(codeOf([&] { file.appendString("6"); }), kErrDiskFull);
  hostTest_Replace(hostQuenSupport_FileWrite, nullptr);
  EXPECT_EQ(contents("list"), "12345\n");
}

TEST_F(Files, CopyAndPosition) {
  const std::string bytes(100'000, 'x');
  CQSFile from, to;
  from.open(write("from", bytes), CQSFile::kRead);
  // The target isn't open yet, which is answered with false and not with an exception.
  EXPECT_FALSE(from.copyFile(to));
  // The old file is 4 bytes longer than the new content, so a remainder left behind would show.
  to.open(write("to", bytes + "more"), CQSFile::kWrite);
  EXPECT_TRUE(from.copyFile(to));
  EXPECT_EQ(contents("to"), bytes);
  EXPECT_EQ(to.getPath(), path("to"));
  // One past the end of 100,000 bytes. The error is raised, yet the position has moved.
  EXPECT_EQ(codeOf([&] { to.setPos(100'001); }), kErrPastEnd);
  EXPECT_EQ(to.getPos(), 100'001);
  // A failed open also gives up the file that was open before.
  EXPECT_EQ(codeOf([&] { to.open(path("missing"), CQSFile::kRead); }), kErrFileNotFound);
  EXPECT_FALSE(to);
}

TEST_F(Files, FindLinesAndMarks) {
  CQSFile file;
  file.open(write("list", "\n\nabc\n\r"), CQSFile::kRead);
  std::string found;
  // Skips the two empty lines, reads abc from positions 2 to 4 and returns 6, just after its line
  // feed. From there a lone carriage return is left, which holds no line.
  EXPECT_EQ(QSFileGetLine(file, found, 0), 6);
  EXPECT_EQ(found, "abc");
  EXPECT_EQ(QSFileGetLine(file, found, 6), -1);

  write("marks", "a KEY value END");
  const auto between = [&](const char* start, const char* end, u16 max) {
    // Opened anew for each search, so that every one starts at the beginning of the file.
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> stream(
        std::fopen((folder_ + "/marks").c_str(), "rb"), std::fclose);
    return miFfind(stream.get(), start, end, found, max);
  };
  EXPECT_TRUE(between("KEY", "END", 100));
  EXPECT_EQ(found, " value ");
  // The limit includes the closing zero: 4 leaves three characters. A text cut short still counts
  // as found, but a missing end mark doesn't.
  EXPECT_TRUE(between("KEY", "END", 4));
  EXPECT_EQ(found, " va");
  EXPECT_FALSE(between("KEY", "NO", 100));
}

TEST(FileNames, AreTakenApart) {
  // An empty argument keeps that part of the name. The extension begins at the last dot, so c.d
  // stays whole.
  EXPECT_EQ(miFNDerive("a/b/c.d.txt", "x", {}, {}), "x/c.d.txt");
  EXPECT_EQ(miFNDerive("/x/y.txt", {}, {}, "pdf"), "/x/y.pdf");
  EXPECT_EQ(miFNDerive("y.txt", {}, "z", {}), "z.txt");
  EXPECT_FALSE(miFNBreak("name").folder);
  EXPECT_FALSE(miFNBreak("name").extension);

  // Each part may have up to eight characters and three more after the dot. A leading slash or a
  // space is refused, and a drive is a single letter with a colon.
  for (const char* name : {"", "DOCS/FILE.TXT", "ABCDEFGH.TXT"})
    EXPECT_TRUE(miIsValidDOSDIPath(name)) << name;
  for (const char* name : {"/DOCS", "ABCDEFGHI.TXT", "A.TEXT", "ABCDEFGHI", "A B"})
    EXPECT_FALSE(miIsValidDOSDIPath(name)) << name;
  EXPECT_TRUE(miIsValidDOSPath("C:/DOCS/A.TXT"));
  EXPECT_FALSE(miIsValidDOSPath("ABC/DOCS"));
}
