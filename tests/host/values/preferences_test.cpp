/*
 * Checks that preferences survive from one run of the program to the next, and what happens to
 * locked sections, damaged files and folders that can't be written. An earlier run is played by a
 * forked child, so the parent starts without the child's values in memory and sees only what
 * reached the files. For this the parent must not touch a section before the child has ended.
 * Names such as "Verane:Open" lead into a cabinet within the section.
 */
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "host/api/core.h"
#include "host/api/userinterface.h"
#include "host/api/view.h"
#include "host/core/extensions.h"
#include "host/core/settings.h"
#include "host/values/preferences.h"
#include "tests/host/values/values.h"

namespace {

// Gives each test its own temporary folder, with one place for the user's files and one for the
// program's. Both are set before a test can touch a preference.
class Preferences : public testing::Test {
 protected:
  Preferences() {
    // mkdtemp writes the folder's name over the X's, so this has to be an array that can be
    // changed, not a pointer to a literal.
    char name[] = "/tmp/preferences-XXXXXX";
    folder_ = mkdtemp(name);
    host::setSpecialFolder(0, 2, folder_ + "/user");
    host::setSpecialFolder(1, 0, folder_ + "/program");
  }
  ~Preferences() override { std::filesystem::remove_all(folder_); }

  // An earlier run of the program.
  template <class Action>
  static void earlier(Action action) {
    // The child leaves through _exit, which runs no destructors or exit handlers. So the folder
    // isn't removed under the parent, and nothing is saved that the action didn't save itself.
    // Failed expectations in the child become its exit status; the parent's check for 0 also
    // catches a child that crashed.
    const pid_t run = fork();
    if (!run) {
      action();
      _exit(testing::Test::HasFailure());
    }
    int status = 0;
    waitpid(run, &status, 0);
    EXPECT_EQ(status, 0);
  }

  std::string folder_;
};

}  // namespace

TEST_F(Preferences, ComeBackAfterARestart) {
  earlier([] {
    // Atoms have other numbers in every run.
    hostCore_AtomFromString("only here");
    hostQuenViewUserInterface_PrefSetBool("Security", "Verane:Open", 1);
    // Only the first colon separates: this is the key "a:b" within "Verane", as the list of keys
    // below confirms.
    hostQuenViewUserInterface_PrefSetInt32("Security", "Verane:a:b", -7);
    hostQuenViewUserInterface_PrefSetAtom("Security", "atom", hostCore_AtomFromString("Keyward"));
    hostQuenViewUserInterface_PrefSetDouble("Security", "double", 0.1);
    hostQuenViewUserInterface_PrefSetString("Security", "string", "");
    hostQuenViewUserInterface_PrefSetText("Security", "text", text("日").get());
    // release gives the cabinet away; the test must not destroy it afterwards.
    hostQuenViewUserInterface_PrefSetCab("Security", "Main", everything().release());
    hostQuenViewUserInterface_PrefSetPath("Security", "path", nullptr,
                                          reinterpret_cast<_t_QSPathNameRec*>(String(block("/tmp/x")).get()));
    hostQuenViewUserInterface_PrefFlushSection("Security");
    hostQuenViewUserInterface_PrefSetBool("Security", "Verane:Open", 0);  // after the flush
    hostQuenView_AlertSetSavedReturnValue("any key: \xFF/..", 1);
    // The slash and the dots of this section name must not keep its value from being found again.
    hostQuenViewUserInterface_PrefSetInt32("../odd/name", "a", 5);
    hostQuenViewUserInterface_PrefFlushSection("../odd/name");
  });
  EXPECT_EQ(hostQuenView_PrefGetBool("Security", "Verane:Open", 0), 1);
  EXPECT_EQ(hostQuenView_PrefGetInt32("Security", "Verane:a:b", 0), -7);
  EXPECT_EQ(keysOf(Cabinet(hostQuenView_PrefGetCab("Security", "Verane")).get()), "Open a:b ");
  EXPECT_STREQ(hostCore_AtomGetString(hostQuenView_PrefGetAtom("Security", "atom", kNoAtom)), "Keyward");
  EXPECT_EQ(hostQuenView_PrefGetDouble("Security", "double", 0), 0.1);
  EXPECT_STREQ(String(hostQuenView_PrefGetString("Security", "string")).get(), "");
  // Text and string are different types here, so reading the one as the other gives null and no
  // conversion.
  EXPECT_EQ(hostQuenView_PrefGetString("Security", "text"), nullptr);
  EXPECT_EQ(utf8(Text(hostQuenView_PrefGetText("Security", "text")).get()), "日");
  const Cabinet main(hostQuenView_PrefGetCab("Security", "Main")), all = everything();
  EXPECT_TRUE(hostQSExtra_CabEqual(main.get(), all.get()));
  EXPECT_EQ(keysOf(main.get()), keysOf(all.get()));
  _t_QSFileSysRec* fileSystem = nullptr;
  _t_QSPathNameRec* path = nullptr;
  EXPECT_TRUE(hostQuenView_PrefGetPath("Security", "path", &fileSystem, &path));
  EXPECT_STREQ(String(reinterpret_cast<char*>(path)).get(), "/tmp/x");
  EXPECT_EQ(hostQuenView_PrefGetInt32("../odd/name", "a", 0), 5);
  EXPECT_EQ(hostQuenView_AlertGetSavedReturnValue("any key: \xFF/.."), 0);  // nobody flushed it
  EXPECT_EQ(hostQuenView_PrefGetCab("Security", "missing"), nullptr);
}

TEST_F(Preferences, AreWrittenAtTheEndOfTheRun) {
  earlier([] {
    hostQuenView_AlertSetSavedReturnValue("any key: \xFF/..", 1);
    hostQuenViewUserInterface_PrefSetInt32("QVPrivate", "a", 1);
    hostQuenViewUserInterface_PrefSetInt32("QVPrivate", "b:c", 2);
    // Setting a null cabinet removes the entry, although "a" holds an integer. For "d:e" there is
    // nothing to remove, and "d" must not come into being on the way.
    hostQuenViewUserInterface_PrefSetCab("QVPrivate", "a", nullptr);
    hostQuenViewUserInterface_PrefSetCab("QVPrivate", "d:e", nullptr);
    // No section was flushed before, so whatever the parent finds was written by this call.
    host::endExtensions();
  });
  EXPECT_EQ(hostQuenView_AlertGetSavedReturnValue("any key: \xFF/.."), 1);
  EXPECT_EQ(hostQuenView_PrefGetInt32("QVPrivate", "a", 0), 0);
  EXPECT_EQ(hostQuenView_PrefGetInt32("QVPrivate", "b:c", 0), 2);
  EXPECT_EQ(hostQuenView_PrefGetCab("QVPrivate", "d"), nullptr);
}

TEST_F(Preferences, LeaveTheLocksToTheAdministrator) {
  earlier([] {
    // The permission is set in the child's memory only, so the parent runs without it.
    host::letAdministratorWrite(true);
    hostQuenViewUserInterface_PrefSetBool("FeatureLockdown", "Security:Handlers:PrivKey", 0);
    host::flushPreferences();
  });
  // The default is 1, so a false answer can only come from the stored 0.
  const auto isOpen = [] {
    return hostQuenView_PrefGetBool("FeatureLockdown", "Security:Handlers:PrivKey", 1);
  };
  EXPECT_FALSE(isOpen());
  // Three ways round the lock: changing the value, replacing the cabinet around it and removing
  // that cabinet. None may have an effect, and no user folder may appear.
  hostQuenViewUserInterface_PrefSetBool("FeatureLockdown", "Security:Handlers:PrivKey", 1);
  hostQuenViewUserInterface_PrefSetCab("FeatureLockdown", "Security", hostQSExtra_CabNew());
  hostQuenViewUserInterface_PrefSetCab("FeatureLockdown", "Security", nullptr);
  EXPECT_FALSE(isOpen());
  EXPECT_TRUE(std::filesystem::exists(folder_ + "/program/FeatureLockdown.preferences"));
  EXPECT_FALSE(std::filesystem::exists(folder_ + "/user"));
}

TEST_F(Preferences, SetDamagedFilesAside) {
  const std::string file = folder_ + "/user/Security.preferences";
  earlier([] {
    hostQuenViewUserInterface_PrefSetInt32("Security", "a", 1);
    hostQuenViewUserInterface_PrefFlushSection("Security");
  });
  // Cut to 20 bytes, the file can't be read, so the default is returned. The remains are kept
  // under another name with their size unchanged, and the section can be written anew.
  std::filesystem::resize_file(file, 20);
  EXPECT_EQ(hostQuenView_PrefGetInt32("Security", "a", 0), 0);
  EXPECT_EQ(std::filesystem::file_size(file + ".damaged"), 20u);
  hostQuenViewUserInterface_PrefSetInt32("Security", "a", 2);
  hostQuenViewUserInterface_PrefFlushSection("Security");
  EXPECT_GT(std::filesystem::file_size(file), 20u);
}

// The old file stays whole, and the values are still there for the next try.
TEST_F(Preferences, TellWhenTheyCantBeWritten) {
  // A plain file in the folder's place stops the writing whatever rights the test runs with;
  // taking away permissions wouldn't stop root.
  std::ofstream(folder_ + "/user") << "a file where the folder should be";
  hostQuenViewUserInterface_PrefSetInt32("Security", "a", 1);
  EXPECT_NE(codeOf([] { hostQuenViewUserInterface_PrefFlushSection("Security"); }), 0);
  // Unlike the flush of a single section, this one isn't wrapped in codeOf, so the same obstacle
  // must not raise an error here.
  host::flushPreferences();
  std::filesystem::remove(folder_ + "/user");
  // The value isn't set again: after two failed attempts it must still count as unsaved, or no
  // file would be written.
  hostQuenViewUserInterface_PrefFlushSection("Security");
  EXPECT_TRUE(std::filesystem::exists(folder_ + "/user/Security.preferences"));
}
