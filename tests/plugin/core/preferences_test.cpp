// What the plug-in keeps for the user and obeys from the administrator.
#include <gtest/gtest.h>

#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>

#include "host/api/core.h"
#include "host/api/pdmodel.h"
#include "host/test/driver.h"
#include "plugin/core/handler.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"

namespace {

// Gives each test an empty folder for the user's and the program's files. The folders have to be
// set before the host starts, so the test itself calls `start` when it is ready.
struct PluginPreferences : testing::Test {
  PluginPreferences() {
    // An array and not a pointer to a literal, because mkdtemp writes the final name into it.
    char name[] = "/tmp/preferences-XXXXXX";
    folder = mkdtemp(name);
    hostTest_SetFolder(0, 2, (folder + "/user").c_str());
    hostTest_SetFolder(1, 0, (folder + "/program").c_str());
  }
  ~PluginPreferences() override {
    // The host ends first, since it may still write into the folder that is removed next.
    hostTest_End();
    std::filesystem::remove_all(folder);
  }

  static CVeranePrefs& start() {
    EXPECT_TRUE(hostTest_Start({""}));
    return *gpMain->GetPrefs();
  }

  std::string folder;
};

// Lists the keys in the order in which they are stored, each followed by a space, so a missing or
// additional key shows in one comparison.
std::string keysOf(const char* section, const char* key) {
  std::string keys;
  CQVAppPrefs::GetCab(section, key).enumerate([&](const char* entry, CabinetType) {
    keys += std::string(entry) + " ";
    return true;
  });
  return keys;
}

std::string order() { return CQVAppPrefs::GetString("DocumentStatus", "SuppressListOrder").get(); }

// Documents that are nothing but their identifier; the one with number 0 has none.
_t_PDDoc* document(uintptr_t number) { return reinterpret_cast<_t_PDDoc*>(number); }
// Takes the pointer's own value as the identifier and doesn't look behind it. Number 0 gives
// length 0, which means no identifier.
i32 getFileId(_t_PDDoc* document, i32, u8* buffer, i32 size) {
  const auto number = reinterpret_cast<uintptr_t>(document);
  if (!number) return 0;
  if (buffer) std::memcpy(buffer, &number, static_cast<size_t>(size));
  return 2;
}

}  // namespace

// The values are written in a child process and read in this one, so they can only come back
// through the files.
TEST_F(PluginPreferences, ComeBackAfterARestart) {
  const pid_t earlier = fork();
  if (!earlier) {
    CVeranePrefs& prefs = start();
    hostCore_AtomFromString("only here");  // atoms have other numbers in every run
    prefs.setBool("Verane:ValidateOnOpen", false);
    prefs.setBool("Verane:AllowInvisibleSig", false);
    prefs.setInt32("QSPKI:QSPKI:Verify:ReqRevCheck", 0);
    // A key without a colon has no cabinet of its own and lands in "Main", as checked below.
    prefs.setDouble("NoCabinet", 0.5);
    prefs.setSignHandler(hostCore_AtomFromString("Some.Handler"));
    const _t_QSRect position{.left = 100, .top = 200, .right = 300, .bottom = 400};
    prefs.setDialogPosition("Verane:Dialogs:SelHandler", &position);
    // Called for its effect: the first call stores the standard texts, which is why "Attest" is
    // among the keys afterwards.
    prefs.GetAttestations();
    gpMain->Shutdown();
    // _exit also skips the fixture's destructor, which would remove the folder that the parent is
    // about to read. Failed checks reach the parent as the exit status.
    _exit(testing::Test::HasFailure());  // before the host could write anything itself
  }
  // Starts at -1, so a waitpid that fails can't pass for a good run.
  int status = -1;
  waitpid(earlier, &status, 0);
  ASSERT_EQ(status, 0);

  CVeranePrefs& prefs = start();
  EXPECT_EQ(keysOf("Security", "Verane"), "ValidateOnOpen AllowInvisibleSig Dialogs:SelHandler Attest ");
  // Only the first part of a key names the cabinet. "QSPKI:QSPKI:Verify:ReqRevCheck" is stored in
  // "QSPKI" as "QSPKI:Verify:ReqRevCheck".
  EXPECT_EQ(keysOf("Security", "QSPKI"), "QSPKI:Verify:ReqRevCheck ");
  EXPECT_EQ(keysOf("Security", "Main"), "NoCabinet ");
  EXPECT_FALSE(prefs.getBool("Verane:ValidateOnOpen", true));
  EXPECT_EQ(prefs.getInt32("QSPKI:QSPKI:Verify:ReqRevCheck", 2), 0);
  // This one was never set, so the default 2 comes back, while the stored 0 above wins over the
  // same default.
  EXPECT_EQ(prefs.getInt32("QSPKI:QSPKI:Sign:ReqRevCheck", 2), 2);
  EXPECT_STREQ(hostCore_AtomGetString(prefs.GetPrefSignFilter().key), "Some.Handler");
  const _t_QSRect position = prefs.getDialogPosition("Verane:Dialogs:SelHandler");
  // Only the upper left corner is kept: 100 + 200 gives 300, and right and bottom come back as 0.
  EXPECT_EQ(position.left + position.top, 300);
  EXPECT_EQ(position.right + position.bottom, 0);

  CQSCab texts = prefs.GetAttestations();
  ASSERT_EQ(texts.numEntries(), 1);
  EXPECT_STREQ(CQSText(texts.getText(0)).getString(),
               "I have included this content to make the document more interactive");
  texts.setText(0, CQSText('x'));
  prefs.putCab("Verane:Attest", texts);
  EXPECT_EQ(prefs.GetAttestations(), texts) << "the user's own texts stay as they are";
}

TEST_F(PluginPreferences, AreLockedByTheAdministrator) {
  CVeranePrefs& prefs = start();
  hostTest_AdminPrefs(1);
  CQVAppPrefs::SetBool("FeatureLockdown", "Security:Handlers:PrivKey", 0);
  CQVAppPrefs::SetBool("FeatureLockdown", "Security:Handlers:VerifyUseAlways", 0);
  hostTest_AdminPrefs(0);
  // The user's attempt to remove the lock has no effect, as the next check shows.
  CPrefsCab("FeatureLockdown").remove("Security:Handlers:PrivKey");  // not for the user
  EXPECT_FALSE(prefs.isEditable("Handlers:PrivKey"));
  EXPECT_TRUE(prefs.isEditable("Handlers:Verify"));
  // A key far longer than usual has no lock and has to get through without trouble.
  EXPECT_TRUE(prefs.isEditable(std::string(5000, 'x').c_str()));
  EXPECT_FALSE(prefs.isEditable(nullptr, false));
  EXPECT_TRUE(prefs.GetPrefSignFilter().isLocked);
  // Only VerifyUseAlways is locked and Handlers:Verify can still be edited, but one of the two is
  // enough to lock the choice.
  EXPECT_TRUE(prefs.GetPrefVerifyFilter().isLocked);
}

// The values are set first and locked afterwards. From then on neither signing nor the loss of the
// handler may change them.
TEST_F(PluginPreferences, StayAsTheAdministratorLockedThem) {
  CVeranePrefs& prefs = start();
  _t_VeraneHandlerRec record;
  record.filterKey = filter_trklite_K;
  gpMain->RegisterHandler(record);
  prefs.setAtom("Handlers:Verify", record.filterKey);
  prefs.setBool("Handlers:VerifyUseAlways", true);
  hostTest_AdminPrefs(1);
  for (const char* key : {"Security:Handlers:PrivKey", "Security:Handlers:Verify"})
    CQVAppPrefs::SetBool("FeatureLockdown", key, 0);
  hostTest_AdminPrefs(0);

  // The registered handler is used although none was chosen for signing. With the key locked, that
  // choice isn't stored, so the preference stays empty.
  EXPECT_EQ(gpMain->GetCurrentHandler(true)->GetKey(), record.filterKey);
  EXPECT_EQ(prefs.GetPrefSignFilter().key, kNoAtom) << "somebody signed";
  gpMain->UnregisterHandler(record.filterKey);
  // The handler is gone, but the locked choice still names it.
  EXPECT_EQ(prefs.GetVerifyHandler(), record.filterKey);
  EXPECT_TRUE(prefs.getBool("Handlers:VerifyUseAlways", false));
}

// `getSignHandler` not only reads: once the standard handler is registered and nothing was chosen,
// it stores that one. `GetPrefSignFilter` only shows what is stored, so the order of these checks
// matters.
TEST_F(PluginPreferences, ChooseTheStandardHandlerOnceItIsThere) {
  CVeranePrefs& prefs = start();
  EXPECT_EQ(prefs.getSignHandler(), kNoAtom);
  const Atom standard = filter_trklite_K;
  _t_VeraneHandlerRec record;
  record.filterKey = standard;
  gpMain->RegisterHandler(record);
  EXPECT_EQ(prefs.GetPrefSignFilter().key, kNoAtom) << "nobody has chosen yet";
  EXPECT_EQ(prefs.getSignHandler(), standard);
  EXPECT_EQ(prefs.GetPrefSignFilter().key, standard);
  prefs.setSignHandler(kNoAtom);
  EXPECT_EQ(prefs.getSignHandler(), kNoAtom) << "none is a choice too";
  // The choice of none is stored as an atom of its own. That keeps it apart from a missing entry,
  // which would bring the standard handler back.
  EXPECT_EQ(prefs.getAtom("Handlers:PrivKey", kNoAtom), Atom(filter_none_K));
}

// There are 52 places, named a to z and A to Z. The order string lists them from the one unused
// for longest to the latest, and reading a status counts as use.
TEST_F(PluginPreferences, RememberTheStatusOf52Documents) {
  hostTest_Replace(hostPDModel_DocGetFileID, getFileId);
  CVeranePrefs& prefs = start();
  // Without an identifier nothing can be stored, and asking about an unknown document gives -1
  // without taking a place.
  prefs.SetLastStatusForDoc(document(0), 5);
  EXPECT_EQ(prefs.GetLastStatusForDoc(document(0)), -1);
  EXPECT_EQ(prefs.GetLastStatusForDoc(document(1)), -1);
  EXPECT_EQ(keysOf("DocumentStatus", "SuppressStatusDocList"), "");

  prefs.SetLastStatusForDoc(document(1), 0);
  EXPECT_EQ(keysOf("DocumentStatus", "SuppressStatusDocList"), "a ");
  // The first document takes a, the head of the list, and a moves to the end.
  EXPECT_EQ(order(), "bcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZa");
  // Documents 2 to 52 take b to Z. After that 1 is written and 2 is read, which moves a and b to
  // the end and leaves c, the place of document 3, at the head.
  for (i32 n = 2; n <= 52; ++n) prefs.SetLastStatusForDoc(document(n), n);
  prefs.SetLastStatusForDoc(document(1), 101);
  EXPECT_EQ(prefs.GetLastStatusForDoc(document(2)), 2);
  // No place is free, so document 53 takes c.
  prefs.SetLastStatusForDoc(document(53), 53);
  EXPECT_EQ(prefs.GetLastStatusForDoc(document(3)), -1) << "nobody had looked at it for longest";
  for (i32 n : {2, 4, 52, 53}) EXPECT_EQ(prefs.GetLastStatusForDoc(document(n)), n);
  EXPECT_EQ(prefs.GetLastStatusForDoc(document(1)), 101);
  // The reads above moved b, d, Z and c to the end in this order, and then a for document 1.
  EXPECT_EQ(order(), "efghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYbdZca");
}

// `flush(false)` only notes the section. The writing happens in idle time, and not while the
// application is busy.
TEST_F(PluginPreferences, AreWrittenOnceTheApplicationHasTime) {
  static std::string flushed;
  hostTest_Replace(hostQuenViewUserInterface_PrefFlushSection,
                   [](const char* section) { flushed += std::string(section) + " "; });
  start();
  hostQuenView_SetBusyState(1, 0);
  CPrefsCab("Security").flush(false);
  CPrefsCab("Security").flush(false);
  CPrefsCab("DocumentStatus").flush(false);
  hostTest_Idle(100);
  EXPECT_EQ(flushed, "");
  hostQuenView_SetBusyState(0, 0);
  hostTest_Idle(100);
  // Security was asked for twice but is written once, in the order of the first requests.
  EXPECT_EQ(flushed, "Security DocumentStatus ");
  // Once written, a section can be noted again.
  CPrefsCab("Security").flush(false);
  hostTest_Idle(100);
  EXPECT_EQ(flushed, "Security DocumentStatus Security ");
}
