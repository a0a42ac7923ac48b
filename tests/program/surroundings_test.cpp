// The program where its streams are closed or full or its folders gone, and when it is told to end or stop.
#include <pty.h>
#include <termios.h>
#include <unistd.h>

#include <csignal>

#include "tests/program/fixture.h"

namespace {

class Surroundings : public Program {
 protected:
  Surroundings() {
    // The program's temporary files land in the test's folder this way, where hasTemporaryFiles
    // can see what is left of them.
    setenv("TMPDIR", folder_.c_str(), 1);
    EXPECT_EQ(sign(TEST_FILES "/cairo.pdf signed.pdf").status, 0);
    write(file("script.js"), "this.addAnnot({type: 'Text', page: 0, point: [9, 9]}); Array(9000).join('x')");
  }

  bool hasTemporaryFiles() const { return contains(shell("ls -A").output, "temporary-"); }

  struct Started {
    pid_t process = -1;
    int terminal = -1;
  };
  // At a terminal of its own, with no signal ignored and core files allowed, however the tests were started.
  Started startShell(const std::string& commands) const {
    // The soft limit for core files is raised to the hard one, so that expectEndBy would notice if
    // the program let a core be written.
    const std::string all = "cd " + folder_ + "; ulimit -c $(ulimit -H -c); " + commands;
    Started started;
    started.process = forkpty(&started.terminal, nullptr, nullptr, nullptr);
    // Ignored signals stay ignored across exec, hence --default-signal. The m of -mc turns on job
    // control, which fg and bg need. execlp returns only if it fails, and _exit then ends the
    // child without running the clean-up of the tests a second time.
    if (started.process == 0)
      _exit(execlp("env", "env", "--default-signal", "ASAN_OPTIONS=disable_coredump=0", "sh", "-mc",
                   all.c_str(), nullptr));
    if (started.process < 0) throw std::runtime_error("no terminal");
    return started;
  }
  // exec puts the program in the place of the shell, so a signal sent to the process reaches the
  // program itself.
  Started start(const std::string& words) const {
    return startShell("exec " + std::string(kVerane) + " " + words);
  }
  // The program has to die of the signal itself and not exit with a number, so that whoever waits
  // for it can tell. SIGQUIT would write a core by default, so that is checked too.
  static void expectEndBy(int signal, const Started& started) {
    kill(started.process, signal);
    int status = 0;
    waitpid(started.process, &status, 0);
    EXPECT_TRUE(WIFSIGNALED(status) && WTERMSIG(status) == signal) << status;
    EXPECT_FALSE(WCOREDUMP(status));
  }

  static void type(const Started& started, const std::string& keys) {
    EXPECT_EQ(::write(started.terminal, keys.data(), keys.size()), ssize_t(keys.size()));
  }
  // One letter is read at a time, so whatever follows the text is left for the next call. At the
  // end of the output read gives 0 or -1, the loop ends and the check shows what came instead.
  static void waitFor(const std::string& text, const Started& started) {
    std::string shown;
    for (char letter = 0; !shown.ends_with(text) && read(started.terminal, &letter, 1) == 1;) shown += letter;
    EXPECT_TRUE(shown.ends_with(text)) << shown;
  }
  // Both ends of the terminal share their modes, so this can be asked from the test's end, even
  // after the program is gone.
  static bool showsWhatIsTyped(const Started& started) {
    termios modes{};
    return tcgetattr(started.terminal, &modes) == 0 && (modes.c_lflag & ECHO);
  }
};

}  // namespace

TEST_F(Surroundings, ClosedStreamsLeadIntoNoFile) {
  // A file that is opened gets the lowest free number, so with output closed it could become
  // number 1 and take in what is printed. Saving appends to the signed bytes, so a stray word in
  // front of them would show.
  for (const std::string closed : {"<&- >&-", ">&- 2>&-", "<&- >&- 2>&-"}) {
    std::filesystem::remove(file("out.pdf"));
    EXPECT_EQ(verane("run signed.pdf script.js --save out.pdf " + closed).status, 0) << closed;
    EXPECT_TRUE(bytesIn(file("out.pdf")).starts_with(bytesIn(file("signed.pdf")))) << closed;
  }
}

TEST_F(Surroundings, AResultThatCannotBeWrittenIsAFailure) {
  // Writing to /dev/full fails as on a full disk. compare answers 2, as its 1 already stands for a
  // difference.
  const struct {
    std::string words;
    int status;
  } cases[] = {{"--help", 1},
               {"sign signed.pdf twice.pdf --identity ada.p12", 1},
               {"verify signed.pdf --trust ada.pem", 1},
               {"compare signed.pdf signed.pdf out.pdf", 2},
               {"run signed.pdf script.js", 1},
               {"run signed.pdf script.js --save out.pdf", 1}};
  for (const auto& [words, status] : cases) {
    SCOPED_TRACE(words);
    const Result result = verane(words + " >/dev/full");
    EXPECT_EQ(result.status, status);
    EXPECT_TRUE(contains(result.errors, "can't be written to standard output")) << result.errors;
    EXPECT_FALSE(std::filesystem::exists(file("out.pdf")) || hasTemporaryFiles());
  }
}

TEST_F(Surroundings, ASignalLeavesNoFileBehind) {
  write(file("script.js"), "for (;;);");
  for (const int signal : {SIGINT, SIGTERM, SIGHUP, SIGQUIT}) {
    SCOPED_TRACE(signal);
    const Started started = start("run signed.pdf script.js --save out.pdf");
    // OUT, and the copy that the script works on.
    EXPECT_EQ(
        shell("timeout 60 sh -c 'until [ $(ls -A | grep -c temporary-) = 2 ]; do sleep 0.05; done'").status,
        0);
    expectEndBy(signal, started);
    // Closed any sooner, the terminal would send SIGHUP and blur which signal ended the program.
    close(started.terminal);
    // This has to hold before the next round, which waits for exactly two temporary files and
    // would be misled by old ones.
    ASSERT_FALSE(std::filesystem::exists(file("out.pdf")) || hasTemporaryFiles());
  }
}

// Not even in the moment in which the file gets its name. It is large, so that signing it takes longer than
// that.
TEST_F(Surroundings, ASignalLeavesNoHalfSignedFile) {
  const std::string objects[] = {
      "<</Type/Catalog/Pages 2 0 R>>", "<</Type/Pages/Kids[3 0 R]/Count 1>>",
      "<</Type/Page/Parent 2 0 R/MediaBox[0 0 9 9]/Contents 4 0 R>>",
      "<</Length 20000000>>\nstream\n" + std::string(20'000'000, ' ') + "\nendstream"};
  writePdf(file("large.pdf"), "1.7", objects);
  write(file("script.js"),
        "this.addField('Own', 'signature', 0, [0, 0, 0, 0]).signatureSign({cDIPath: 'out.pdf'}); for (;;);");
  // SIGKILL can't be caught, so its temporary files stay, which the last check expects. It comes
  // second, as they would spoil the round for SIGINT.
  for (const int signal : {SIGINT, SIGKILL}) {
    SCOPED_TRACE(signal);
    std::filesystem::remove(file("out.pdf"));
    const Started started = start("run large.pdf script.js --identity ada.p12");
    // There is no pause here, so the signal falls as close as possible to the moment in which
    // out.pdf appears. waitpid gives 0 while the program runs; if that ends early, the loop ends
    // too.
    while (!std::filesystem::exists(file("out.pdf")) && waitpid(started.process, nullptr, WNOHANG) == 0)
      continue;
    expectEndBy(signal, started);
    close(started.terminal);
    EXPECT_TRUE(contains(verify("out.pdf").output, "Own: valid"));
    EXPECT_EQ(hasTemporaryFiles(), signal == SIGKILL);
  }
}

TEST_F(Surroundings, ASignalAtThePasswordLeavesTheTerminalAsItWas) {
  unsetenv("VERANE_PASSWORD");
  for (const int signal : {SIGINT, SIGTERM}) {
    SCOPED_TRACE(signal);
    const Started started = start("sign signed.pdf out.pdf --identity ada.p12");
    waitFor("ada.p12: ", started);
    EXPECT_FALSE(showsWhatIsTyped(started));
    expectEndBy(signal, started);
    EXPECT_TRUE(showsWhatIsTyped(started));
    close(started.terminal);
  }
}

// The system lets no signal end that process by itself.
TEST_F(Surroundings, ASignalEndsTheFirstProcessOfAContainer) {
  const std::string inContainer = "unshare --pid --fork --mount-proc --kill-child ";
  if (shell(inContainer + "true").status != 0) GTEST_SKIP() << "Only root can make one.";
  write(file("script.js"), "for (;;);");
  const std::string untilItRuns = "until ls -A | grep -q temporary-; do sleep 0.05; done; ";
  // The subshell in the background takes a temporary file as the sign that the program is at work,
  // and then signals process 1, which is the program because of exec. It has to exit by itself
  // with 128 + 15 = 143; if timeout had to kill it, the status would be 137.
  EXPECT_EQ(shell("timeout -s KILL 60 " + inContainer + "sh -c '(" + untilItRuns + "kill -TERM 1) & exec " +
                  kVerane + " run signed.pdf script.js'")
                .status,
            128 + SIGTERM);
  EXPECT_FALSE(hasTemporaryFiles());

  unsetenv("VERANE_PASSWORD");
  const Started started =
      startShell("exec " + inContainer + kVerane + " sign signed.pdf out.pdf --identity ada.p12");
  waitFor("ada.p12: ", started);
  // Ctrl-C goes through the terminal, which sends SIGINT to the processes in its foreground.
  // started.process is unshare here, not the program, and hands on the exit status, 128 + 2 = 130.
  type(started, "\x03");
  int status = 0;
  waitpid(started.process, &status, 0);
  EXPECT_EQ(WEXITSTATUS(status), 128 + SIGINT);
  EXPECT_TRUE(showsWhatIsTyped(started));
  close(started.terminal);
}

TEST_F(Surroundings, AProgramStoppedAtThePasswordLeavesTheTerminalToTheShell) {
  unsetenv("VERANE_PASSWORD");
  const std::string program = std::string(kVerane) + " sign signed.pdf out.pdf --identity ada.p12";
  // In the background it stops by itself, as soon as it reads.
  const std::string untilStopped = "until jobs >jobs.txt; grep -q Stopped jobs.txt; do sleep 0.05; done; ";
  // In the first round Ctrl-Z stops the program, in the second bg lets it go on until it stops
  // again, and in the third it starts in the background. Then the shell reads a line, and fg
  // brings the program back.
  for (const std::string& commands :
       {program + "; echo first; read go; fg", program + "; bg; " + untilStopped + "echo first; read go; fg",
        program + " & " + untilStopped + "echo first; read go; fg"}) {
    SCOPED_TRACE(commands);
    std::filesystem::remove(file("out.pdf"));
    const Started started = startShell(commands);
    // Only the commands of the third round hold an &, and there the program stops without Ctrl-Z.
    if (!contains(commands, "&")) {
      waitFor("ada.p12: ", started);
      type(started, "\x1A");
    }
    waitFor("first\r\n", started);
    ASSERT_TRUE(showsWhatIsTyped(started));
    type(started, "\n");
    waitFor("ada.p12: ", started);
    EXPECT_FALSE(showsWhatIsTyped(started));
    type(started, "secret\n");
    waitFor("out.pdf is signed", started);
    EXPECT_TRUE(showsWhatIsTyped(started));
    waitpid(started.process, nullptr, 0);
    close(started.terminal);
  }
}

// Names lead nowhere from there, but for whole ones and those that lead out.
TEST_F(Surroundings, ADeletedWorkingFolderHidesOnlyWhatWasInIt) {
  // An empty error stands for success. cd has set $OLDPWD to the test's folder, so names that
  // begin with it are whole ones. --replace is there because earlier cases leave an out.pdf
  // behind.
  const struct {
    std::string words, errors;
  } cases[] = {
      {"verify ../signed.pdf --trust ../ada.pem", ""},
      {"sign ../signed.pdf $OLDPWD/out.pdf --identity ../ada.p12 --replace", ""},
      {"run ../signed.pdf ../script.js --identity ../ada.p12 --save $OLDPWD/out.pdf --replace", ""},
      {"compare ../signed.pdf ../signed.pdf $OLDPWD/out.pdf --replace", ""},
      {"verify a.pdf", "a.pdf can't be read. The file was not found."},
      {"sign a.pdf out.pdf --identity ../ada.p12", "a.pdf can't be read. The file was not found."},
      {"sign ../signed.pdf out.pdf --identity ../ada.p12",
       "out.pdf can't be written. The file was not found."},
      {"run ../signed.pdf ../script.js --save out.pdf", "out.pdf can't be written. The file was not found."},
      {"compare ../signed.pdf a.pdf out.pdf", "a.pdf can't be read. The file was not found."},
  };
  for (const auto& [words, errors] : cases) {
    SCOPED_TRACE(words);
    const Result result =
        shell("mkdir gone && cd gone && rmdir ../gone && " + std::string(kVerane) + " " + words);
    EXPECT_EQ(result.status == 0, errors.empty());
    EXPECT_EQ(result.errors, errors.empty() ? "" : "verane: " + errors + "\n");
  }
}

// No file is to blame for that.
TEST_F(Surroundings, AFolderThatTakesNoTemporaryFilesIsNamed) {
  EXPECT_EQ(verane("run signed.pdf script.js --save changed.pdf").status, 0);
  // Each trouble goes in front of the command. The second limits the size of the files that may be
  // written; the signal SIGXFSZ, which going beyond it brings, would by default end the program
  // without a message.
  const std::pair<std::string, std::string> troubles[] = {
      {"TMPDIR=missing ", "/missing. The file was not found."},
      // As on a disk with too little room.
      {"ulimit -f 2; ", folder_ + ". The disk is full."}};
  for (const auto& [trouble, reason] : troubles) {
    for (const std::string words : {"verify changed.pdf --trust ada.pem", "run signed.pdf script.js",
                                    "compare changed.pdf changed.pdf out.pdf --a-at Signature1"}) {
      SCOPED_TRACE(trouble + words);
      const Result result = shell(trouble + kVerane + " " + words);
      EXPECT_EQ(result.output, "");
      EXPECT_TRUE(contains(result.errors, reason)) << result.errors;
    }
  }
}

// Root too, once nothing but the permissions counts.
TEST_F(Surroundings, AFolderAboveMayBeClosed) {
  // The closed folder is the parent of the working one, so relative names still lead to the files
  // while whole paths fail.
  const std::string closing =
      "mkdir -p closed/open && cp signed.pdf ada.p12 ada.pem script.js closed/open &&"
      " ln -s signed.pdf closed/open/link.pdf && cd closed/open && chmod 0 .. && ";
  // Root passes over permissions with these two capabilities, and a program started without them
  // in its bounding set can't get them back.
  const std::string asAnybody =
      geteuid() == 0 ? "setpriv --bounding-set=-dac_override,-dac_read_search " : "";
  for (const std::string words :
       {"verify signed.pdf --trust ada.pem", "sign signed.pdf new.pdf --identity ada.p12",
        "sign signed.pdf link.pdf --identity ada.p12 --replace", "run signed.pdf script.js --save new.pdf",
        "compare signed.pdf signed.pdf new.pdf"}) {
    SCOPED_TRACE(words);
    EXPECT_EQ(shell(closing + asAnybody + kVerane + " " + words).errors, "");
    // The folder can't be entered to be emptied until it has its permissions back.
    std::filesystem::permissions(file("closed"), std::filesystem::perms::owner_all);
    std::filesystem::remove_all(file("closed"));
  }
  // Even here the program has to notice that its output would replace the identity it signs with.
  const Result refusal =
      shell(closing + asAnybody + kVerane + " sign signed.pdf ada.p12 --identity ada.p12 --replace");
  EXPECT_TRUE(contains(refusal.errors, "ada.p12 stays as it is")) << refusal.errors;
  std::filesystem::permissions(file("closed"), std::filesystem::perms::owner_all);
}

TEST_F(Surroundings, AFileThatIsOverwrittenIsNotJudged) {
  std::filesystem::copy_file(file("signed.pdf"), file("busy.pdf"));
  for (const std::string words : {"verify busy.pdf --trust ada.pem", "compare busy.pdf signed.pdf out.pdf"}) {
    SCOPED_TRACE(words);
    // 1<> opens busy.pdf without emptying it, so the same bytes are written over themselves again
    // and again. Length and contents stay, and the program has to notice the writing itself. It
    // starts once begun exists, after the first pass. The status is kept, as kill would set its
    // own.
    const Result result = shell(
        "rm -f begun; (while [ -e busy.pdf ]; do cat signed.pdf 1<>busy.pdf; >begun; done) & "
        "until [ -e begun ]; do :; done; " +
        std::string(kVerane) + " " + words + "; status=$?; kill $!; exit $status");
    EXPECT_NE(result.status, 0);
    EXPECT_EQ(result.output, "");
    EXPECT_TRUE(contains(result.errors, "busy.pdf was changed while it was read. ")) << result.errors;
  }
}
