// What happens to a file's place while the file is written, up to the last moment.
#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <functional>
#include <iterator>
#include <string>
#include <utility>

#include "host/api/core.h"
#include "host/core/unfinished_file.h"

namespace {

// Runs once, right before the result gets its name.
std::function<void()> inTheLastMoment;
// With kLinks the exchange by renameat2 is refused but link works. With kPlainNames both are
// refused.
enum Ability { kEverything, kLinks, kPlainNames } ability = kEverything;  // of the file system

// Since a file last got its name.
bool isFolderSynced = false;

int refuse() {
  // The error Linux gives when a file system doesn't support the flags passed to renameat2.
  errno = EINVAL;
  return -1;
}

}  // namespace

// In place of the system's.
extern "C" int fsync(int file) {
  // The link under /proc leads to what the descriptor stands for, so the flag becomes true for a
  // folder and false for a file. The real work is still done by the system call.
  isFolderSynced = std::filesystem::is_directory("/proc/self/fd/" + std::to_string(file));
  return static_cast<int>(syscall(SYS_fsync, file));
}
extern "C" int renameat2(int fromFolder, const char* from, int toFolder, const char* to,
                         unsigned flags) noexcept {
  // The action is taken out before it runs. It may finish another file and so arrive here again,
  // and would otherwise call itself without end.
  if (const auto act = std::exchange(inTheLastMoment, nullptr)) act();
  // Cleared after the action, which may have synced the folder on its own, so that a sync has to
  // follow this renaming.
  isFolderSynced = false;
  if (ability != kEverything) return refuse();
  return static_cast<int>(syscall(SYS_renameat2, fromFolder, from, toFolder, to, flags));
}
extern "C" int link(const char* from, const char* to) noexcept {
  return ability == kPlainNames ? refuse()
                                : static_cast<int>(syscall(SYS_linkat, AT_FDCWD, from, AT_FDCWD, to, 0));
}

namespace {

namespace fs = std::filesystem;

const std::string kNewer = "a newer version";

class UnfinishedFiles : public testing::Test {
 protected:
  UnfinishedFiles() {
    // mkdtemp replaces the X's in folder_ itself, so target_ can be put together only afterwards.
    if (!mkdtemp(folder_.data())) std::abort();
    target_ = folder_ + "/target";
  }
  ~UnfinishedFiles() override { fs::remove_all(folder_); }

  // As editors do, in place.
  static void write(const std::string& path, const std::string& text) { std::ofstream(path) << text; }
  // As others do.
  void moveThere(const std::string& text) const {
    // Renaming puts a different file under the name, while write() changes the text of the one
    // already there. Both kinds of change have to be noticed.
    write(folder_ + "/other", text);
    fs::rename(folder_ + "/other", target_);
  }
  std::string content() const {
    std::ifstream stream(target_);
    return {std::istreambuf_iterator<char>(stream), {}};
  }
  bool hasLeftovers() const {
    // Counts the folder's entries against one for the target if it exists, or none. Anything
    // beyond that is a leftover.
    return std::distance(fs::directory_iterator(folder_), {}) > fs::exists(target_);
  }

  static bool finish(host::UnfinishedFile& file, const std::function<void()>& lastly = {}) {
    try {
      // The action is handed on to finish, which gives a change its chance at the last check. A
      // refusal must carry kErrFileExists to count as expected.
      file.finish(lastly);
      return true;
    } catch (const HostError& error) {
      EXPECT_EQ(error.code, kErrFileExists);
      return false;
    }
  }

  std::string folder_ = testing::TempDir() + "unfinished-XXXXXX";
  std::string target_;
};

TEST_F(UnfinishedFiles, ReplaceOnlyWhatStoodThereWhenTheyWereBegun) {
  const std::pair<const char*, std::function<void()>> changes[] = {
      {"written", [&] { write(target_, kNewer); }},
      {"moved there", [&] { moveThere(kNewer); }},
      {"removed", [&] { fs::remove(target_); }},
      {"nothing", [] {}}};
  const char* const moments[] = {"while it is written", "with the last check", "in the last moment"};
  // An empty text means that nothing stands at the target, so the 24 combinations cover new files
  // as well as replaced ones.
  for (const char* const before : {"", "older"}) {
    for (const auto& [change, make] : changes) {
      for (const std::string moment : moments) {
        SCOPED_TRACE(std::string(before) + ", " + change + " " + moment);
        fs::remove(target_);
        if (*before) write(target_, before);
        {
          host::UnfinishedFile file(target_);
          file.file().writeAt(0, "result", 6);
          if (moment == moments[0]) make();
          // This moment lies after the last check and right before renameat2, so a check alone
          // can't catch the change.
          if (moment == moments[2]) inTheLastMoment = make;
          const bool isDone = finish(file, moment == moments[1] ? make : std::function<void()>());
          const bool isRemoved = change == changes[2].first;
          // Removing a file that was never there changes nothing, so the result may take its
          // place.
          const bool isSame = change == changes[3].first || (isRemoved && !*before);
          EXPECT_EQ(isDone, isSame);
          // After a refusal the other party's state has to stand: nothing if the target was
          // removed, otherwise the newer text.
          EXPECT_EQ(content(), isSame ? "result" : isRemoved ? "" : kNewer);
        }
        // Checked after the block, when the unfinished file has been destroyed and must have
        // cleaned up, whether it was finished or refused.
        EXPECT_FALSE(hasLeftovers());
      }
    }
  }
}

TEST_F(UnfinishedFiles, OfTwoRunsOnlyOneReplacesAFile) {
  write(target_, "older");
  {
    host::UnfinishedFile first(target_), second(target_), third(target_);
    first.file().writeAt(0, "first", 5);
    // The second run tries while the first is about to take its place and has to give way, yet the
    // first still succeeds. The third begins to finish after that and finds "older" gone.
    inTheLastMoment = [&] { EXPECT_FALSE(finish(second)); };
    EXPECT_TRUE(finish(first));
    EXPECT_FALSE(finish(third));
  }
  EXPECT_EQ(content(), "first");
  EXPECT_FALSE(hasLeftovers());
}

TEST_F(UnfinishedFiles, GetTheirPlaceOnAnyFileSystem) {
  for (const Ability each : {kEverything, kLinks, kPlainNames}) {
    SCOPED_TRACE(each);
    ability = each;
    // The first text goes to an empty place, the second replaces the first, so both paths are
    // tried with each ability.
    for (const std::string text : {"first", "second"}) {
      host::UnfinishedFile file(target_);
      file.file().writeAt(0, text.data(), text.size());
      // A new name survives a crash reliably only when its folder is synced too, so the last sync
      // has to be that of the folder.
      EXPECT_TRUE(finish(file) && isFolderSynced);
      EXPECT_EQ(content(), text);
    }
    for (const bool isTaken : {true, false}) {
      if (!isTaken) fs::remove(target_);
      {
        host::UnfinishedFile late(target_);
        // The hook runs before renameat2 refuses, so with the lesser abilities the newer file is
        // there before other ways are tried. It must survive both when it replaces a file and when
        // the place was empty.
        inTheLastMoment = [&] { moveThere(kNewer); };
        EXPECT_FALSE(finish(late));
      }
      EXPECT_EQ(content(), kNewer);
      EXPECT_FALSE(hasLeftovers());
    }
    // Leaves the place empty, so the next ability starts with a new file again.
    fs::remove(target_);
  }
}

}  // namespace
