// What handlers do with the saved file, on real ones. The plug-in's own digests are checked against those of
// the system's tools.
#include <gtest/gtest.h>

#include <array>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <memory>

#include "host/api/verane.h"
#include "host/test/driver.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/files/file.h"
#include "tests/support/shell.h"

namespace {

// Runs the host's file functions on a temporary copy of a real PDF: overwriting in place, digests
// of byte ranges, reads that fail, and hexadecimal text. SavedFile remembers the bytes of the copy
// before the host opens it, and holds compares the whole file on disk with them, so a stray write
// anywhere shows. Tests that replace the host's read or write function with hostTest_Replace put
// the real one back by passing nullptr.
std::string contentsOf(const std::string& path) {
  std::ifstream file(path, std::ios::binary);
  return {std::istreambuf_iterator<char>(file), {}};
}

std::string hex(const u8* bytes, i32 count) {
  // Two digits for each byte and the two brackets: 2 bytes need 6 characters.
  std::string text(2 * static_cast<size_t>(count) + 2, '\0');
  hostVerane_ByteToHex(bytes, text.data(), count);
  return text;
}

class SavedFile : public testing::Test {
 protected:
  SavedFile() {
    // The process number keeps test processes that run side by side from sharing a copy; copy_file
    // throws if its target is already there.
    path_ = testing::TempDir() + "saved-" + std::to_string(getpid()) + ".pdf";
    std::filesystem::copy_file(TEST_FILES "/cairo.pdf", path_);
    before_ = contentsOf(path_);
    EXPECT_TRUE(hostTest_Start({""}));
    file_.open(CQSPathName(path_.c_str()), CQSFile::kRead);
    objects_.create();
  }
  ~SavedFile() override {
    // Objects and file are closed while the host still runs, and the copy is removed once nothing
    // holds it open.
    objects_.close();
    file_.close();
    hostTest_End();
    std::filesystem::remove(path_);
  }

  CosObj array(std::initializer_list<i32> numbers) const {
    const CCosArray made = objects_.newArray(4);
    for (i32 number : numbers) made.put(made.size(), objects_.newInteger(number));
    return made;
  }
  // Whether the file holds this text at 100 and is otherwise as it was.
  testing::AssertionResult holds(const std::string& text) const {
    const std::string now = contentsOf(path_);
    // As many bytes are replaced as are put in, so the file must also keep its length. An empty
    // text means that nothing has changed.
    if (now == std::string(before_).replace(100, text.size(), text)) return testing::AssertionSuccess();
    return testing::AssertionFailure() << "found " << now.substr(90, text.size() + 20);
  }

  std::string path_, before_;
  CQSFile file_;
  CPrivateCosDoc objects_;
};

}  // namespace

TEST_F(SavedFile, TakesValuesWhereTheyFit) {
  const CosObj numbers = array({0, 1500, 3700, 800});
  // The length is given since the zero byte would otherwise end the string after two bytes.
  const CosObj string = objects_.newString(std::string_view("\x0a\x1b\0\xff", 4));
  // The array's text takes 18 characters, yet a place of 18 is refused and 19 is the least that
  // works. The string needs 2 * 4 + 2 = 10 and may fill its place exactly. Spaces fill what
  // remains, and the answer is the length of the whole place, or 0 when nothing was written.
  const struct {
    CosObj value;
    i32 length;
    std::string text;
  } cases[] = {
      {numbers, 18, ""},
      {numbers, 19, "[0 1500 3700 800 ] "},
      {numbers, 100, "[0 1500 3700 800 ]" + std::string(82, ' ')},
      {string, 9, ""},
      {string, 10, "<0a1b00ff>"},
      {string, 21, "<0a1b00ff>           "},
      {string, -1, ""},
  };
  for (const auto& one : cases) {
    const _t_VeraneOffsetRec place{{}, 100, one.length};
    const bool isArray = one.value == numbers;
    EXPECT_EQ(isArray ? hostVerane_OverwriteIntArray(file_, &place, one.value)
                      : hostVerane_OverwriteHexstring(file_, &place, one.value),
              std::ssize(one.text));
    EXPECT_TRUE(holds(one.text)) << one.length;
    const _t_VeraneOffsetRec whole{{}, 100, 100};
    // Puts back the first 100 bytes from the place on, enough for the longest case, so that the
    // next case starts from an unchanged file.
    EXPECT_EQ(hostVerane_OverwriteBytes(file_, &whole, &before_[100]), 100);
  }
  EXPECT_TRUE(holds(""));
}

TEST_F(SavedFile, GivesTheDigestThatOtherToolsFind) {
  const i64 size = hostVerane_FileGetEOF(file_);
  ASSERT_EQ(size, std::ssize(before_));
  const i32 end = static_cast<i32>(size);
  ASSERT_GT(end, 10'000) << "more than one piece";
  u8 digest[16];
  // The array holds pairs of start and length. These two leave out bytes 6000 to 6999, hence 1000
  // fewer than the file has.
  EXPECT_EQ(hostVerane_MD5ByteRange(file_, array({0, 6000, 7000, end - 7000}), digest), end - 1000);
  // tail counts from one, so +7001 starts at offset 7000. The 33 characters compared are the
  // opening bracket and 32 digits.
  EXPECT_EQ(
      "<" + outputOf("(head -c 6000 " + path_ + "; tail -c +7001 " + path_ + ") | md5sum").substr(0, 32),
      hex(digest, 16).substr(0, 33));

  // The first pair is empty and the second asks for 100 bytes where 5 are left.
  EXPECT_EQ(hostVerane_MD5ByteRange(file_, array({0, 0, end - 5, 100}), digest), 5) << "as far as it goes";

  // An odd count, a negative length, a negative start and something that is no array: each gives 0
  // and leaves the caller's digest as it was.
  for (CosObj range : {array({0, 10, 20}), array({0, -1}), array({-1, 10}), CosObj(objects_.newInteger(3))}) {
    u8 untouched[16] = {7};
    EXPECT_EQ(hostVerane_MD5ByteRange(file_, range, untouched), 0);
    EXPECT_EQ(untouched[0], 7);
  }

  const Callback<i32(_t_QSFileRec*, void*, i32)> readNothing = [](_t_QSFileRec*, void*, i32) { return 0; };
  // The digest reads through the function table, so a replacement that delivers nothing makes it
  // fail. This comes last because reads after it would get nothing.
  hostQuenSupport_ReplaceEntry(gVeraneHFT, hostVerane_FileRead.slot(), readNothing, kReplaceInFront);
  EXPECT_EQ(hostVerane_MD5ByteRange(file_, array({0, 10}), digest), 0) << "read as another plug-in wants it";
}

TEST_F(SavedFile, AnswersWhatReachedTheDisk) {
  const _t_VeraneOffsetRec place{{}, 100, 50};
  // A write that reports no bytes and one that throws must both end in the answer 0; the error is
  // logged and does not reach the caller.
  hostTest_Replace(hostQuenSupport_FileWrite, [](_t_QSFileRec*, const void*, i32) { return 0; });
  EXPECT_EQ(hostVerane_OverwriteIntArray(file_, &place, array({1})), 0);
  hostTest_Replace(hostQuenSupport_FileWrite,
                   [](_t_QSFileRec*, const void*, i32) -> i32 { throw HostError{kErrDiskFull}; });
  EXPECT_EQ(hostVerane_OverwriteHexstring(file_, &place, objects_.newString("a")), 0);
  EXPECT_EQ(hostVerane_OverwriteBytes(file_, &place, &before_[0]), 0);
  hostTest_Replace(hostQuenSupport_FileWrite, nullptr);
  EXPECT_TRUE(holds(""));
  EXPECT_TRUE(gpMain->GetErrorHandler()->ErrorLogged());
}

TEST_F(SavedFile, TellsWhoReadsItThatDataIsStillToCome) {
  char bytes[4];
  hostVerane_FileSetPos(file_, 1);
  EXPECT_EQ(hostVerane_FileRead(file_, bytes, 3), 3);
  EXPECT_EQ(std::string(bytes, 3), "PDF");

  // Static, so that the lambda can use it without a capture and the test can change the error
  // afterwards.
  static i32 code;
  hostTest_Replace(hostQuenSupport_FileRead, [](_t_QSFileRec*, void*, i32) -> i32 { throw HostError{code}; });
  code = kErrFileIO;
  EXPECT_EQ(hostVerane_FileRead(file_, bytes, 3), 0);
  // This error alone of the two passes through FileRead to the caller, while a plain read error
  // becomes 0. MD5ByteRange answers 0 even here.
  code = kErrDataNotThere;
  EXPECT_THROW(hostVerane_FileRead(file_, bytes, 3), HostError);
  u8 digest[16];
  EXPECT_EQ(hostVerane_MD5ByteRange(file_, array({0, 10}), digest), 0);
  hostTest_Replace(hostQuenSupport_FileRead, nullptr);
}

TEST_F(SavedFile, IsReadAndWrittenInHexadecimal) {
  const u8 bytes[] = {0x0A, 0x1B};
  EXPECT_EQ(hex(bytes, 2), "<0a1b>");
  EXPECT_EQ(hex(bytes, 0), "<>");
  // The 9s mark bytes that must stay untouched. Digits may be of either case, and a pair that is
  // not hexadecimal still yields a byte, 0.
  const struct {
    const char* text;
    std::array<u8, 3> bytes;
  } cases[] = {{"<0A1b>", {0x0A, 0x1B, 9}}, {"<zz>", {0, 9, 9}}, {"<>", {9, 9, 9}}, {"", {9, 9, 9}}};
  for (const auto& one : cases) {
    std::array<u8, 3> found = {9, 9, 9};
    hostVerane_HexToByte(one.text, found.data(), static_cast<i32>(std::strlen(one.text)));
    EXPECT_EQ(found, one.bytes) << one.text;
  }
}
