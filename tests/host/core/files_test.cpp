/*
 * Exercises the host's file layer: paths in their various kinds, open files, folders, temporary
 * files and streams. The fixture gives each of its tests a folder of its own, builds paths inside
 * it and releases them at the end. Failures come in two forms: the FileSys calls return a code, or
 * null where they answer a path or an iterator, while reading, writing and positioning raise
 * HostError, which codeOf turns back into a code. The stream tests need no files, as small
 * procedures stand at the other end and count or limit what passes.
 */
#include <gtest/gtest.h>
#include <sys/stat.h>

#include <filesystem>
#include <functional>
#include <string>

#include "host/api/core.h"
#include "host/api/extra.h"
#include "host/api/support.h"
#include "host/core/files.h"
#include "host/core/paths.h"
#include "host/core/streams.h"
#include "host/core/unfinished_file.h"

namespace {

// The kind decides what the two pointers mean, which is why they are untyped. For "DIPath"
// relative is the base folder, for "FolderPathName" spec is the folder and relative the name, and
// "FolderPathNameWithQSText" takes a text record as the name.
_t_QSPathNameRec* createPath(const char* kind, const void* spec, const void* relative = nullptr) {
  return hostQuenSupport_FileSysCreatePath(nullptr, hostCore_AtomFromString(kind), spec, relative);
}

// Answers 0 when nothing was raised. Exceptions other than HostError pass through and fail the
// test.
i32 codeOf(const std::function<void()>& action) {
  try {
    action();
    return 0;
  } catch (const HostError& error) {
    return error.code;
  }
}

// Works in a folder of its own.
class Files : public testing::Test {
 protected:
  Files() : folder_(host::makeTemporaryFile(host::temporaryFolder())) {
    std::filesystem::remove(folder_);
    std::filesystem::create_directory(folder_);
  }
  // Paths made by path() belong to the fixture, so a test must not release them itself.
  ~Files() override {
    for (_t_QSPathNameRec* path : paths_) hostQuenSupport_FileSysReleasePath(nullptr, path);
    std::filesystem::remove_all(folder_);
  }

  _t_QSPathNameRec* path(const std::string& name) {
    return paths_.emplace_back(createPath("Cstring", (folder_ + "/" + name).c_str()));
  }
  // The caller has to close the file. Each call makes a new path record, so two opens of one name
  // share nothing but the file on disk.
  _t_QSFileRec* open(const std::string& name, u16 mode) {
    _t_QSFileRec* file = nullptr;
    EXPECT_EQ(hostQuenSupport_FileSysOpenFile(nullptr, path(name), mode, &file), 0);
    return file;
  }
  // Moves the position of the file: it reads from the start and leaves the position at the end.
  // Tests rely on this when they go on reading or writing afterwards.
  static std::string contents(_t_QSFileRec* file) {
    std::string all(size_t(hostQuenSupport_FileGetEOF(file)), 0);
    hostQuenSupport_FileSetPos(file, 0);
    EXPECT_EQ(hostQuenSupport_FileRead(file, all.data(), i32(all.size()) + 0), i32(all.size()));
    return all;
  }

  std::string folder_;
  std::vector<_t_QSPathNameRec*> paths_;
};

TEST_F(Files, KeepWhatTheyHoldUntilTold) {
  _t_QSFileRec* file = open("a", kFileWrite | kFileCreate);
  EXPECT_EQ(hostQuenSupport_FileWrite(file, "hello world", 11), 11);
  // The second record sees what the first one writes without a close in between: position 6 is the
  // "w" of "world", and the reader finds "World".
  _t_QSFileRec* reader = open("a", kFileRead);
  hostQuenSupport_FileSetPos(file, 6);
  hostQuenSupport_FileWrite(file, "W", 1);
  EXPECT_EQ(contents(reader), "hello World");
  char byte;
  // The reader stands at the end after contents(), where a read answers 0 bytes instead of
  // raising.
  EXPECT_EQ(hostQuenSupport_FileRead(reader, &byte, 1), 0);
  EXPECT_EQ(codeOf([&] { hostQuenSupport_FileWrite(reader, "x", 1); }), kErrFileAccess);
  EXPECT_EQ(codeOf([&] { hostQuenSupport_FileSetPos(reader, -1); }), kErrBadParameter);

  // Reopening changes the mode of the same record, so the reader, which was refused a write above,
  // can write below.
  EXPECT_EQ(hostQuenSupport_FileReopen(reader, 3), 0);
  EXPECT_EQ(hostQuenSupport_FileGetOpenMode(reader), 3);
  // The file is 11 bytes long, so writing at 12 leaves a gap at 11, which reads as a zero byte.
  // The expected length is therefore 13.
  hostQuenSupport_FileSetPos(reader, 12);
  hostQuenSupport_FileWrite(reader, "!", 1);
  EXPECT_EQ(contents(file), std::string("hello World\0!", 13));

  // A write stream starts afresh behind the position.
  hostQuenSupport_FileSetPos(file, 2);
  // The stream keeps "he", drops the rest and adds "y you". Had the old tail stayed, "orld" would
  // follow "hey you".
  _t_QSStmRec* stream = hostQuenSupport_FileStreamWriteOpen(file, 0);
  EXPECT_EQ(hostQuenSupport_StreamWrite("y you", 1, 5, stream), 5);
  hostQuenSupport_StreamClose(stream);
  EXPECT_EQ(contents(reader), "hey you");

  // The count includes the coming write: the first succeeds, the second fails with a full disk,
  // and the third works again because the failure happens once.
  host::failFileWrite(2);
  EXPECT_EQ(codeOf([&] { hostQuenSupport_FileWrite(file, "1", 1); }), 0);
  EXPECT_EQ(codeOf([&] { hostQuenSupport_FileWrite(file, "2", 1); }), kErrDiskFull);
  EXPECT_EQ(codeOf([&] { hostQuenSupport_FileWrite(file, "3", 1); }), 0);

  // With the path attached, closing the file also deletes it. The reader is still open at that
  // point and must close without an error.
  EXPECT_EQ(hostQuenSupport_FileAttachTempPath(file, path("a"), nullptr), 1);
  EXPECT_EQ(hostQuenSupport_FileClose(file), 0);
  EXPECT_FALSE(std::filesystem::exists(folder_ + "/a"));
  EXPECT_EQ(hostQuenSupport_FileClose(reader), 0);
}

TEST_F(Files, StayUsableWhenASaveReplacesThem) {
  _t_QSFileRec* file = open("a", kFileWrite | kFileCreate);
  hostQuenSupport_FileWrite(file, "old", 3);
  std::filesystem::permissions(folder_ + "/a", std::filesystem::perms(0640));
  std::filesystem::create_symlink("a", folder_ + "/link");
  const std::string finished = host::makeTemporaryFile(folder_);
  // Opened through the link, so this record has to follow the replacement as well as the one
  // opened by the file's own name.
  const _t_QSFileRec* other = open("link", kFileRead);
  // The unnamed record lives until the end of the statement, so it is gone before the finished
  // file is moved into place.
  _t_QSFileRec(finished, kFileWrite).writeAt(0, "newer", 5);

  // Filling the place through the link replaces the file it points to and leaves the link alone.
  // The old file's permissions, 0640, carry over to the new one, and the finished file disappears
  // from its former name.
  host::Place(folder_ + "/link").fill(finished);
  // The position 3 left by writing "old" survives the exchange. contents() then moves it to 5, so
  // the "!" lands behind "newer" and the other record sees 6 bytes.
  EXPECT_EQ(hostQuenSupport_FileGetPos(file), 3);
  EXPECT_EQ(contents(file), "newer");
  hostQuenSupport_FileWrite(file, "!", 1);
  EXPECT_EQ(other->length(), 6);
  EXPECT_TRUE(std::filesystem::is_symlink(folder_ + "/link"));
  EXPECT_EQ(std::filesystem::status(folder_ + "/a").permissions(), std::filesystem::perms(0640));
  EXPECT_FALSE(std::filesystem::exists(finished));

  // A missing source must be noticed before the old file is touched, so the contents remain
  // "newer!".
  EXPECT_EQ(codeOf([&] { host::Place(folder_ + "/a").fill(folder_ + "/missing"); }), kErrFileNotFound);
  EXPECT_EQ(contents(file), "newer!");
  hostQuenSupport_FileClose(file);
  delete other;
}

TEST_F(Files, TellWhatWentWrong) {
  hostQuenSupport_FileClose(open("file", kFileWrite | kFileCreate));
  const auto create = [&](const char* name, HostBool parents) {
    return hostQuenSupport_FileSysCreateFolder(nullptr, path(name), parents);
  };
  const auto openCode = [&](_t_QSPathNameRec* path, u16 mode) {
    // Starts with an invalid non-null pointer, so the check below proves that a failed open resets
    // it to null.
    _t_QSFileRec* file = reinterpret_cast<_t_QSFileRec*>(1);
    const i32 code = hostQuenSupport_FileSysOpenFile(nullptr, path, mode, &file);
    EXPECT_EQ(file, nullptr);
    return code;
  };
  // Opening a pipe for reading normally waits for a writer, so the kind has to be found out
  // without hanging the test.
  mkfifo((folder_ + "/pipe").c_str(), 0600);
  // Without parents the missing "x" is an error. With them both folders are made, and a second
  // attempt reports that "x/y" exists.
  EXPECT_EQ(create("x/y", 0), kErrFileNotFound);
  EXPECT_EQ(create("x/y", 1), 0);
  EXPECT_EQ(create("x/y", 1), kErrFileExists);
  EXPECT_EQ(openCode(path("missing"), kFileRead), kErrFileNotFound);
  // Asking to write does not create a file; that takes kFileCreate.
  EXPECT_EQ(openCode(path("missing"), kFileWrite), kErrFileNotFound);
  EXPECT_EQ(openCode(path("x"), kFileRead), kErrFileKind);
  EXPECT_EQ(openCode(path("pipe"), kFileRead), kErrFileKind);
  // Linux limits a name to 255 bytes, so 300 can't exist anywhere. A null path gets the same code.
  EXPECT_EQ(openCode(path(std::string(300, 'n')), kFileRead), kErrImpossiblePath);
  EXPECT_EQ(openCode(nullptr, kFileRead), kErrImpossiblePath);
  EXPECT_EQ(hostQuenSupport_FileSysRemoveFile(nullptr, path("missing")), kErrFileNotFound);
  EXPECT_EQ(hostQuenSupport_FileSysRemoveFolder(nullptr, path("x")), kErrFolderNotEmpty);
  EXPECT_EQ(hostQuenSupport_FileSysRemoveFolder(nullptr, path("x/y")), 0);

  QSFileSysItemProps props;
  // A missing item is an answer here and no failure: the code is 0 and isThere is false.
  EXPECT_EQ(hostQuenSupport_FileSysGetItemProps(nullptr, path("missing"), &props), 0);
  EXPECT_FALSE(props.isThere);
  EXPECT_EQ(hostQuenSupport_FileSysGetItemProps(nullptr, path("x"), &props), 0);
  EXPECT_TRUE(props.isThere && props.type == kItemFolder);
}

TEST_F(Files, FoldersListTheirItemsInOrder) {
  for (const char* name : {"b", "B", "a"}) hostQuenSupport_FileClose(open(name, kFileWrite | kFileCreate));
  std::string names;
  _t_QSPathNameRec* item = nullptr;
  void* iterator = hostQuenSupport_FileSysFirstFolderItem(nullptr, path("."), nullptr, &item);
  // The iteration is over when item comes back null. Each item belongs to the caller, and deleting
  // its file in the middle must not make the iterator skip or repeat the others.
  while (item) {
    char name[10];
    hostQuenSupport_FileSysGetFileName(nullptr, item, name, sizeof name);
    names += name;
    hostQuenSupport_FileSysRemoveFile(nullptr, item);
    hostQuenSupport_FileSysReleasePath(nullptr, item);
    hostQuenSupport_FileSysNextFolderItem(nullptr, iterator, nullptr, &item);
  }
  hostQuenSupport_FileSysDestroyFolderIterator(nullptr, iterator);
  // Sorted by byte value, so the capital "B" comes before "a", whatever the order of creation.
  EXPECT_EQ(names, "Bab");
  // The loop has emptied the folder. In that case there is no iterator, and nothing to destroy.
  EXPECT_EQ(hostQuenSupport_FileSysFirstFolderItem(nullptr, path("."), nullptr, &item), nullptr);
}

TEST_F(Files, TemporaryOnesArePrivateAndNew) {
  // The file exists as soon as its path is returned, since its permissions can be read from disk.
  // Both ways of asking, the call and the file system's own entry, have to give new names for the
  // same sibling.
  const std::string first =
      host::pathText(paths_.emplace_back(hostQuenSupport_FileSysGetTempPath(nullptr, path("sibling"))));
  const std::string second =
      host::pathText(paths_.emplace_back(hostQuenSupport_GetDefaultFileSys()->getTempPath(path("sibling"))));
  EXPECT_NE(first, second);
  EXPECT_EQ(host::parentPath(first), folder_);
  EXPECT_EQ(std::filesystem::status(first).permissions(), std::filesystem::perms(0600));
  EXPECT_EQ(hostQuenSupport_FileSysGetTempPath(nullptr, path("missing/sibling")), nullptr);
}

TEST(Paths, HaveOneForm) {
  struct Case {
    const char* kind;
    const char* spec;
    const char* relative;
    std::string path;
  };
  // An empty expected path stands for a refused one. "Cstring" keeps "..", because dropping it
  // could lead elsewhere if "a" were a symbolic link. "DIPath" refuses "b/../../c" below "/a",
  // since it would climb out to "/c". "FolderPathName" takes one plain name, so "b/c", ".." and an
  // empty name are refused.
  const Case cases[] = {
      {"Cstring", "//a/./b//c/", nullptr, "/a/b/c"},
      {"Cstring", "/", nullptr, "/"},
      {"Cstring", "/a/../b", nullptr, "/a/../b"},
      {"Cstring", "x.pdf", nullptr, std::filesystem::current_path() / "x.pdf"},
      {"Cstring", "", nullptr, ""},
      {"DIPath", "b/c", "/a", "/a/b/c"},
      {"DIPath", "/b", "/a", "/a/b"},
      {"DIPath", "b/../../c", "/a", ""},
      {"DIPath", "/a b", nullptr, "/a b"},
      {"FolderPathName", "/", "b.pdf", "/b.pdf"},
      {"FolderPathName", "/a", "b/c", ""},
      {"FolderPathName", "/a", "..", ""},
      {"FolderPathName", "/a", "", ""},
      {"Unknown", "/a", nullptr, ""},
  };
  for (const Case& each : cases) {
    _t_QSPathNameRec* path = createPath(each.kind, each.spec, each.relative);
    EXPECT_EQ(path ? host::pathText(path) : "", each.path) << each.kind << " " << each.spec;
    hostQuenSupport_Free(path);
  }
  _t_QSTextRec* name = hostQSExtra_TextFromEncoded("Prüfung 1.pdf", nullptr);
  _t_QSPathNameRec* path = createPath("FolderPathNameWithQSText", "/tmp", name);
  _t_QSTextRec* shown = hostQSExtra_TextNew();
  EXPECT_EQ(hostQuenSupport_FileSysGetNameAsText(nullptr, path, shown), 0);
  EXPECT_EQ(hostQSExtra_TextCompare(name, shown), 0);
  hostQSExtra_TextDestroy(name);
  hostQSExtra_TextDestroy(shown);
  char* url = hostQuenSupport_FileSysURLFromPath(nullptr, path);
  // The bytes of the UTF-8 name are escaped one by one: "ü" becomes %C3%BC and the space %20.
  EXPECT_STREQ(url, "file:///tmp/Pr%C3%BCfung%201.pdf");
  hostQuenSupport_Free(url);
  hostQuenSupport_FileSysReleasePath(nullptr, path);
  EXPECT_EQ(host::parentPath("/a"), "/");
  EXPECT_EQ(host::parentPath("/"), "");
}

// Delivers the text byte by byte, then ends or fails.
struct Source {
  std::string text;
  // What read answers once the text is used up: 0 for a normal end, -1 for a failure.
  i32 last;
  // Counts how often read was called after the last byte, to show that a stream doesn't ask again.
  int endings = 0;
  static i32 read(char* buffer, i32 size, void* data) {
    auto& self = *static_cast<Source*>(data);
    // Even when one byte is missing from a request, the stream must offer room for two, so it
    // can't simply pass on the caller's remaining space.
    EXPECT_GE(size, 2);
    if (self.text.empty()) return ++self.endings, self.last;
    *buffer = self.text.front();
    self.text.erase(0, 1);
    return 1;
  }
};

TEST(Streams, FillRequestsAndAskNoMoreAfterTheEnd) {
  Source source{"abcde", 0};
  _t_QSStmRec* stream = hostQuenSupport_ProcReadStreamOpen(Source::read, &source);
  char buffer[8] = {};
  // Reads items of two bytes. One byte per call is gathered into "ab" and "cd"; the next request
  // finds "e" and then the end, which is half an item and counts as 0. The last request answers 0
  // without calling the source again.
  EXPECT_EQ(hostQuenSupport_StreamRead(buffer, 2, 2, stream), 2);
  EXPECT_STREQ(buffer, "abcd");
  EXPECT_EQ(hostQuenSupport_StreamRead(buffer, 2, 2, stream), 0);
  EXPECT_EQ(hostQuenSupport_StreamRead(buffer, 1, 1, stream), 0);
  EXPECT_EQ(source.endings, 1);
  hostQuenSupport_StreamClose(stream);
}

TEST(Streams, RaiseWhatTheirProceduresReport) {
  Source source{"a", -1};
  const _t_QSStmProcsRec procedures{.read = Source::read,
                                    .destroy = [](void* data) { static_cast<Source*>(data)->text = "gone"; }};
  _t_QSStmRec* stream = hostQuenSupport_HandlerStreamOpen(&procedures, &source);
  char buffer[8];
  // The first round gets "a" and then the failure, the second raises again from memory: the source
  // has been asked past its end once.
  for (int i = 0; i < 2; ++i)
    EXPECT_EQ(codeOf([&] { hostQuenSupport_StreamRead(buffer, 1, 2, stream); }), kErrGeneral);
  EXPECT_EQ(source.endings, 1);
  hostQuenSupport_StreamClose(stream);
  // Closing the stream runs the destroy procedure on the same data pointer.
  EXPECT_EQ(source.text, "gone");

  std::string written;
  stream = hostQuenSupport_ProcWriteStreamOpen(
      [](const char* bytes, i32 count, void* data) {
        auto& target = *static_cast<std::string*>(data);
        count = std::min(count, 5 - i32(target.size()));  // room for five, three at a time
        target.append(bytes, size_t(std::min(count, 3)));
        return std::min(count, 3);
      },
      nullptr, &written);
  // Of the eight bytes the procedure takes "abc", then "de", then nothing more. Five bytes hold
  // two whole items of two, so the answer is 2 although half of the third was written.
  EXPECT_EQ(hostQuenSupport_StreamWrite("abcdefgh", 2, 4, stream), 2);
  EXPECT_EQ(written, "abcde");
  // StreamWrite reports a short count, while writeAll turns it into an error.
  EXPECT_EQ(codeOf([&] { host::writeAll(stream, "f"); }), kErrDiskFull);
  hostQuenSupport_StreamClose(stream);
}

}  // namespace
