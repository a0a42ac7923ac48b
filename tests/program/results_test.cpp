// Files that a command would write over, that others change while it runs, and who may read what it writes.
#include <fcntl.h>
#include <linux/posix_acl.h>
#include <linux/posix_acl_xattr.h>
#include <sys/inotify.h>
#include <sys/stat.h>
#include <sys/xattr.h>

#include "host/core/descriptor.h"
#include "tests/program/fixture.h"

namespace {

class Results : public Program {
 protected:
  Results() {
    std::filesystem::create_directory(file("temporary"));
    setenv("TMPDIR", file("temporary").c_str(), 1);
    for (const char* name : {"a.pdf", "b.pdf"}) write(file(name), bytesIn(TEST_FILES "/cairo.pdf"));
    lengthen("b.pdf");
    write(file("script.js"), "void this.addAnnot({type: 'Text', page: 0, point: [9, 9]})");
    write(file("signing.js"),
          "this.addField('Own', 'signature', 0, [0, 0, 0, 0])"
          ".signatureSign({cDIPath: 'out.pdf'})");
  }
  ~Results() override { EXPECT_TRUE(std::filesystem::is_empty(file("temporary"))); }

  // While the command runs, `meanwhile` does.
  Result veraneDuring(const std::string& meanwhile, const std::string& words) const {
    return shell("ASAN_OPTIONS=$ASAN_OPTIONS:verify_asan_link_order=0 LD_PRELOAD=" BUILD_FOLDER
                 "/tests/extension_meanwhile.so MEANWHILE='" +
                 meanwhile + "' " + kVerane + " " + words);
  }
  auto countFiles() const { return std::distance(std::filesystem::directory_iterator(folder_), {}); }
};

const std::string kSign = "sign --identity ada.p12 ";
// Each makes out.pdf.
const std::string kCommands[] = {kSign + "a.pdf out.pdf", "compare a.pdf b.pdf out.pdf",
                                 "run a.pdf script.js --save out.pdf",
                                 "run a.pdf signing.js --identity ada.p12"};

}  // namespace

TEST_F(Results, ReplaceAFileOnlyWhenToldSo) {
  const auto expectBoth = [&](const std::string& words, const std::string& name) {
    const std::string before = bytesIn(file(name));
    const Result refused = verane(words);
    EXPECT_TRUE(refused.status != 0 && contains(refused.errors, "exists already")) << words << refused.errors;
    EXPECT_EQ(bytesIn(file(name)), before) << words;
    EXPECT_EQ(verane(words + " --replace").errors, "") << words;
    EXPECT_TRUE(bytesIn(file(name)) != before && shell("qpdf --check " + name).status == 0) << words;
  };
  write(file("contract"), "that three people have signed");
  for (const std::string& words : kCommands) {
    std::filesystem::remove(file("out.pdf"));
    std::filesystem::create_symlink("contract", file("out.pdf"));
    expectBoth(words, "out.pdf");
  }
  EXPECT_TRUE(std::filesystem::is_symlink(file("out.pdf")));
  expectBoth(kSign + "a.pdf a.pdf", "a.pdf");
  EXPECT_TRUE(contains(verane(kSign + "a.pdf b.pdf").errors, "add --replace"));
}

TEST_F(Results, AreReplacedByTheRunThatMadeThem) {
  write(file("twice.js"),
        "['new.pdf', 'other.pdf', 'temporary/../new.pdf'].forEach(function (place, i) {"
        "  this.addField('Own' + i, 'signature', 0, [0, 0, 0, 0]).signatureSign({cDIPath: place});"
        "}, this)");
  EXPECT_EQ(verane("run a.pdf twice.js --identity ada.p12").errors, "");
  EXPECT_TRUE(contains(verify("new.pdf").output, "Own2: valid"));
}

TEST_F(Results, GoWhereALinkOrTheOutputLeads) {
  std::filesystem::create_symlink("new.pdf", file("link.pdf"));
  ASSERT_EQ(verane(kSign + "a.pdf link.pdf").errors, "");
  EXPECT_TRUE(contains(verify("new.pdf").output, "valid"));
  for (const std::string words : {"sign --identity ada.p12 a.pdf", "compare a.pdf b.pdf"}) {
    EXPECT_EQ(verane(words + " /dev/stdout >printed.pdf").errors, "");
    EXPECT_EQ(shell("qpdf --check printed.pdf").status, 0) << words;
  }
  std::filesystem::create_symlink("loop.pdf", file("loop.pdf"));
  for (const std::string& place : {std::string("loop.pdf"), std::string(300, 'n')})
    EXPECT_TRUE(contains(verane(kSign + "a.pdf " + place).errors, "can't be written. ")) << place;
}

TEST_F(Results, AreNotMadeOfFilesThatChangeMeanwhile) {
  const std::string first = bytesIn(file("a.pdf")), second = bytesIn(file("b.pdf"));
  const std::string changed = " was changed while it was read. Nothing was written.";
  const std::string signThere = std::string(kVerane) + " " + kSign + "a.pdf a.pdf --replace";
  const struct {
    std::string words, meanwhile, complaint;
  } cases[] = {
      {kCommands[0], "cat b.pdf >a.pdf", "a.pdf" + changed},
      {kCommands[0], "mv b.pdf a.pdf", "a.pdf" + changed},
      {kCommands[1], "cat a.pdf >b.pdf", "b.pdf" + changed},
      {kCommands[2], "cat b.pdf >a.pdf", "a.pdf" + changed},
      {kCommands[0], "cp b.pdf out.pdf", "out.pdf was changed after the program had begun."},
      {kCommands[3], "cp b.pdf out.pdf", "error 14"},
      {kSign + "a.pdf a.pdf --replace", "mv b.pdf a.pdf", "a.pdf" + changed},
      {kSign + "a.pdf a.pdf --replace", signThere, "a.pdf" + changed},
      {kSign + "a.pdf b.pdf --replace", "cp ada.pem b.pdf", "b.pdf was changed after the program had begun."},
  };
  for (const auto& [words, meanwhile, complaint] : cases) {
    SCOPED_TRACE(words + ", " + meanwhile);
    write(file("a.pdf"), first);
    write(file("b.pdf"), second);
    std::filesystem::remove(file("out.pdf"));
    std::filesystem::remove_all(file("others"));
    const std::string keep = "; mkdir others; cp ?.pdf out.pdf others 2>/dev/null; true";
    const Result result = veraneDuring(meanwhile + keep, words);
    EXPECT_TRUE(result.status != 0 && contains(result.errors, complaint)) << result.errors;
    for (const std::string name : {"a.pdf", "b.pdf", "out.pdf"})
      EXPECT_TRUE(bytesIn(file(name)) == bytesIn(file("others/" + name))) << name;
    EXPECT_FALSE(contains(shell("ls -A").output, "temporary-"));
  }
}

TEST_F(Results, TakeNoPlaceThatAnotherProgramHasLocked) {
  const std::string before = bytesIn(file("b.pdf"));
  const host::Descriptor lock = host::openDescriptor(file("b.pdf"), kFileRead);
  struct flock whole {};
  whole.l_type = F_RDLCK;
  ASSERT_EQ(fcntl(lock.get(), F_OFD_SETLK, &whole), 0);
  const Result result = verane(kSign + "a.pdf b.pdf --replace");
  EXPECT_TRUE(result.status == 1 && contains(result.errors, "b.pdf is locked by another program."))
      << result.errors;
  EXPECT_TRUE(bytesIn(file("b.pdf")) == before);
}

// Whoever has the program run at each change in a folder would have it run for ever.
TEST_F(Results, ChangeNothingWhereOnlyTheirDocumentsAre) {
  ASSERT_EQ(verane(kSign + "a.pdf signed.pdf").errors, "");
  ASSERT_EQ(shell("mkdir watched && cp a.pdf b.pdf signed.pdf watched").status, 0);
  const host::Descriptor watch(inotify_init1(IN_NONBLOCK | IN_CLOEXEC));
  constexpr u32 kChanges = IN_ALL_EVENTS & ~(IN_OPEN | IN_ACCESS | IN_CLOSE_NOWRITE);
  ASSERT_GE(inotify_add_watch(watch.get(), file("watched").c_str(), kChanges), 0);
  const std::pair<std::string, int> commands[] = {
      {"verify watched/signed.pdf --trust ada.pem", 0},
      {kSign + "watched/a.pdf out.pdf", 0},
      {"compare watched/a.pdf watched/b.pdf report.pdf", 1},
      {"run watched/a.pdf script.js --save changed.pdf", 0},
      {kSign + "watched/a.pdf watched/b.pdf", 1},  // which exists already
  };
  for (const auto& [words, status] : commands) {
    EXPECT_EQ(verane(words).status, status) << words;
    alignas(inotify_event) char events[4096];
    EXPECT_LT(read(watch.get(), events, sizeof events), 0) << words;
  }
}

// --- who may read them ---

namespace {

constexpr uid_t kNobody = 65534;
constexpr u32 kNoId = static_cast<u32>(-1);

// Of the file; empty when it has none, or its file system knows no such lists.
std::string listOf(const std::string& path) {
  std::string bytes(1000, '\0');
  const ssize_t size = getxattr(path.c_str(), "system.posix_acl_access", bytes.data(), bytes.size());
  return bytes.substr(0, size < 0 ? 0 : static_cast<size_t>(size));
}
// Lets Nobody read and write, and the group read.
bool giveList(const std::string& path, const char* attribute) {
  const struct {
    posix_acl_xattr_header header{POSIX_ACL_XATTR_VERSION};
    posix_acl_xattr_entry entries[5] = {{ACL_USER_OBJ, 6, kNoId},
                                        {ACL_USER, 6, kNobody},
                                        {ACL_GROUP_OBJ, 4, kNoId},
                                        {ACL_MASK, 6, kNoId},
                                        {ACL_OTHER, 0, kNoId}};
  } list;
  return setxattr(path.c_str(), attribute, &list, sizeof list, 0) == 0;
}

mode_t modeOf(const std::string& path) {
  struct stat status {};
  stat(path.c_str(), &status);
  return status.st_mode & 0777;
}

}  // namespace

TEST_F(Results, AreAsPrivateAsTheirDocuments) {
  const struct {
    mode_t document, mask, result;
  } cases[] = {{0644, 022, 0644}, {0644, 077, 0600}, {0644, 002, 0664},
               {0640, 022, 0640}, {0600, 022, 0600}, {0444, 022, 0644}};
  const auto modeAfter = [&](const std::string& words, mode_t mask) {
    std::filesystem::remove(file("out.pdf"));
    const mode_t before = umask(mask);
    verane(words);
    umask(before);
    return modeOf(file("out.pdf"));
  };
  for (const auto& [document, mask, result] : cases) {
    chmod(file("a.pdf").c_str(), document);
    EXPECT_EQ(modeAfter(kCommands[0], mask), result) << document;
  }
  chmod(file("a.pdf").c_str(), 0640);
  for (const std::string& words : kCommands) EXPECT_EQ(modeAfter(words, 022), 0640u) << words;
  chmod(file("b.pdf").c_str(), 0600);
  EXPECT_EQ(modeAfter("compare a.pdf b.pdf out.pdf", 022), 0600u);
}

// A backup or a synchronised folder does such things to documents, and changes nothing that is read.
TEST_F(Results, HeedRightsAndAllowLinksThatDocumentsGetMeanwhile) {
  for (const std::string& words : kCommands) {
    SCOPED_TRACE(words);
    ASSERT_EQ(shell("rm -f out.pdf linked.pdf && chmod 644 a.pdf").status, 0);
    EXPECT_EQ(veraneDuring("chmod 600 a.pdf && ln a.pdf linked.pdf", words).errors, "");
    EXPECT_EQ(modeOf(file("out.pdf")), 0600u);
  }
}

TEST_F(Results, HeedAccessControlLists) {
  if (!giveList(folder_, "system.posix_acl_default")) GTEST_SKIP() << "The file system has none.";
  write(file("natural.pdf"), "");
  for (const std::string& words : kCommands) {
    SCOPED_TRACE(words);
    std::filesystem::remove(file("out.pdf"));
    EXPECT_EQ(verane(words).errors, "");
    EXPECT_EQ(listOf(file("out.pdf")), listOf(file("natural.pdf")));
  }
  chmod(file("a.pdf").c_str(), 0600);
  ASSERT_EQ(verane(kSign + "a.pdf private.pdf").errors, "");
  EXPECT_EQ(modeOf(file("private.pdf")), 0600u);

  removexattr(folder_.c_str(), "system.posix_acl_default");
  write(file("old.pdf"), "");
  ASSERT_TRUE(giveList(file("old.pdf"), "system.posix_acl_access"));
  const std::string before = listOf(file("old.pdf"));
  ASSERT_EQ(verane(kSign + "a.pdf old.pdf --replace").errors, "");
  EXPECT_EQ(listOf(file("old.pdf")), before);
}

TEST_F(Results, GiveNobodyThePlaceOfAnotherGroup) {
  if (geteuid() != 0) GTEST_SKIP() << "Only root can make the file of somebody else.";
  constexpr gid_t kGroup = 4321;
  const auto owners = [&] {
    struct stat status {};
    stat(file("old.pdf").c_str(), &status);
    return std::pair(status.st_uid, status.st_gid);
  };
  write(file("old.pdf"), "");
  ASSERT_EQ(chown(file("old.pdf").c_str(), kNobody, kGroup), 0);
  chmod(file("old.pdf").c_str(), 0660);
  ASSERT_EQ(verane(kSign + "a.pdf old.pdf --replace").errors, "");
  EXPECT_TRUE(owners() == std::pair(kNobody, kGroup) && modeOf(file("old.pdf")) == 0660);

  for (const char* name : {"", "temporary", "ada.p12"}) chmod(file(name).c_str(), 0777);
  // The build may stand in a folder that is for root alone. What is installed is for all, by a link too.
  const std::string install = "umask 77 && cmake --install " BUILD_FOLDER " --prefix $PWD/new/folder",
                    asNobody = "setpriv --reuid 65534 --regid 65534 --clear-groups ";
  ASSERT_EQ(shell(install + " && ln -s new/folder/bin/verane verane").errors, "");
  const Result result = shell(asNobody + "./verane " + kSign + "a.pdf old.pdf --replace");
  EXPECT_EQ(result.errors, "");
  EXPECT_TRUE(owners() == std::pair(kNobody, kNobody) && modeOf(file("old.pdf")) == 0600);
  const std::string refused = shell("cp " BUILD_FOLDER "/cmake_install.cmake . && " + asNobody +
                                    "cmake -DCMAKE_INSTALL_PREFIX=$PWD/new/other -P cmake_install.cmake")
                                  .errors;
  EXPECT_TRUE(contains(refused, "sudo")) << refused;
}
