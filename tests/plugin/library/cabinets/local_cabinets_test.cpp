// Cabinets in files of the user's: when they are written, and what is left when that fails.
#include "plugin/library/cabinets/local_cabinets.h"

#include "host/core/files.h"
#include "host/test/driver.h"
#include "plugin/foundation/values/cabinet.h"
#include "tests/plugin/foundation/files/folder.h"

namespace {

// Each test gets a fresh folder under /tmp as the host's folder (0, 2) and holds one acquisition
// of the cabinet store while it runs.
class LocalCabinets : public testing::Test {
 protected:
  LocalCabinets() {
    // mkdtemp writes the final name over the X's, so this has to be a writable array.
    char name[] = "/tmp/local-cabinets-XXXXXX";
    folder = mkdtemp(name);
    hostTest_SetFolder(0, 2, (folder / "user").c_str());
    // The blank of "My Data" becomes _0020 on disk, its code in hexadecimal.
    file = folder / "user/My_0020Data/_sSs_";
    QSCabUtilsAcquire();
  }
  ~LocalCabinets() override {
    // This comes before the folder is removed, because ending the store writes cabinets that are
    // still pending.
    QSCabUtilsRelease();
    std::filesystem::remove_all(folder);
  }

  static CQSCabRef acquire() { return QSCabAcquireLocal("My Data", ""); }
  // Reads through a temporary cabinet instead of the shared one, so an unwritten change doesn't
  // show: after a failed write of 2 it still answers 1. The answer is 0 when there is no "n".
  static i32 stored() { return CQSCab::own(QSCabAcquireLocalTemp("My Data", "")).getInt32("n", 0); }
  static void store(i32 number) {
    CQSCabRef cabinet = acquire();
    cabinet.setInt32("n", number);
    // Without this the release would leave the writing to idle time, and a failure couldn't reach
    // the caller of store().
    QSCabCancelIdleReleaseLocal(cabinet);
    QSCabReleaseLocal(cabinet);
  }

  std::filesystem::path folder, file;
};

TEST_F(LocalCabinets, AreSharedWrittenByTheLastAndRemovedWhenEmpty) {
  CQSCabRef cabinet = acquire();
  cabinet.setInt32("n", 1);
  EXPECT_EQ(acquire().getInt32("n", 0), 1);
  // Two releases match two acquisitions, the second being the one inside the expectation above.
  // Even the last only schedules the writing.
  QSCabReleaseLocal(cabinet);
  QSCabReleaseLocal(cabinet);
  EXPECT_FALSE(exists(file));
  hostTest_Idle(1);
  EXPECT_TRUE(exists(file));

  cabinet = acquire();
  EXPECT_EQ(cabinet.getInt32("n", 0), 1);
  hostTest_Idle(1);
  QSCabCancelIdleReleaseLocal(cabinet);
  cabinet.setInt32("n", 2);
  // Drops the 2, so the file keeps the 1 that was written before.
  QSCabDiscardLocal(cabinet);
  EXPECT_EQ(stored(), 1);

  cabinet = acquire();
  cabinet.remove("n");
  QSCabReleaseLocal(cabinet);
  hostTest_Idle(1);
  EXPECT_FALSE(exists(file));
}

TEST_F(LocalCabinets, ForgetWhatIsDiscardedBeforeIdleTimeToo) {
  CQSCabRef cabinet = acquire();
  cabinet.setInt32("n", 1);
  // The 1 is released but not yet written when the cabinet is acquired again. Discarding then goes
  // back to this released state, not to the missing file.
  QSCabReleaseLocal(cabinet);
  cabinet = acquire();
  cabinet.setInt32("n", 2);
  QSCabDiscardLocal(cabinet);
  hostTest_Idle(1);
  EXPECT_EQ(stored(), 1);
}

TEST_F(LocalCabinets, KeepTheirFileWhenWritingFails) {
  store(1);
  // The failure stays armed through store(1), which writes nothing, and hits store(2).
  host::failFileWrite(1);
  EXPECT_EQ(codeOf([] { store(1); }), 0) << "the same entries aren't written";
  EXPECT_EQ(codeOf([] { store(2); }), kErrFailed);
  EXPECT_EQ(stored(), 1);
  // The folder holds the cabinet's file alone, so the failed attempt left no second file behind.
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(file.parent_path()), {}), 1);

  // The file held 1 and is now damaged, so the 2 read below can only come from the cabinet kept in
  // memory.
  const CQSCabRef kept = acquire();
  std::ofstream(file) << "damaged";
  QSCabReleaseLocal(kept);
  EXPECT_EQ(stored(), 2);
}

TEST_F(LocalCabinets, AreWrittenWhenTheStoreEndsThoughOneFails) {
  CQSCabRef(QSCabAcquireLocal("A", "first")).setInt32("n", 1);
  std::filesystem::create_directories(folder / "user");
  // A plain file stands where cabinet "A" needs a folder, which makes its writing fail. Neither
  // cabinet is released, so only the end of the store can write them.
  std::ofstream(folder / "user/A") << "no folder";
  acquire().setInt32("n", 3);
  QSCabUtilsRelease();
  EXPECT_EQ(stored(), 3);

  // Balances the release in the destructor.
  QSCabUtilsAcquire();
  const CQSCabRef next = acquire();
  hostTest_Idle(2);
  EXPECT_EQ(next.getInt32("n", 0), 3);
}

}  // namespace
