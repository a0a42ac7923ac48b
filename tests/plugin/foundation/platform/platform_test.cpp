// Small services of the operating system.
#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>

#include "host/api/view.h"
#include "host/test/driver.h"
#include "plugin/foundation/files/temporary_files.h"
#include "plugin/foundation/platform/platform.h"
#include "plugin/foundation/platform/platform_alerts.h"

TEST(Platform, TemporaryFilesKeepTheirNameAndLeaveNothing) {
  CQSPathName path = miCreateTempFile("letters/Grüße an alle.pdf");
  ASSERT_TRUE(path);
  const std::filesystem::path file = path.diPath();
  // The folder in front of the name is dropped, and the letters outside ASCII stay as they are.
  EXPECT_EQ(file.filename(), "Grüße an alle.pdf");
  // The call makes the folder but not the file, which is left to the caller.
  EXPECT_TRUE(std::filesystem::is_empty(file.parent_path()));
  const CQSPathName namesake = miCreateTempFile("Grüße an alle.pdf");
  // Two files of the same name get different folders, so neither can overwrite the other.
  EXPECT_FALSE(namesake == path);
  miDestroyTempFile(namesake);

  _t_QSFileRec* open = nullptr;
  // Now a real file lies in the folder, and destroying the path has to remove both.
  ASSERT_EQ(hostQuenSupport_FileSysOpenFile(nullptr, path, kFileWrite | kFileCreate, &open), 0);
  hostQuenSupport_FileClose(open);
  miDestroyTempFile(path);
  EXPECT_FALSE(std::filesystem::exists(file.parent_path()));
  // What remains behind the last slash must be a real name. Here it is empty or made of dots, so
  // no path comes back.
  for (const char* name : {"", "letters/", "..", "letters/.", "../.."})
    EXPECT_FALSE(miCreateTempFile(name)) << name;
}

TEST(Platform, NamesMatchPatternsWithAnyNumberOfStars) {
  // The last argument makes the comparison ignore case.
  EXPECT_TRUE(MatchName("abc.txt", "*.TXT", true));
  EXPECT_FALSE(MatchName("abc.txt", "*.TXT", false));
  EXPECT_TRUE(MatchName("a.b.c", "a*.c", false));
  // The star has to try again: it first takes nothing, fails at the second letter, and then takes
  // one "a" so that "ab" fits the rest.
  EXPECT_TRUE(MatchName("aab", "*ab", false));
  EXPECT_FALSE(MatchName("abc", "ab", false));
  EXPECT_FALSE(MatchName("ab", "abc", false));
  EXPECT_TRUE(MatchName("", "**", false));

  DirIterator folder;
  // Case doesn't matter here, and the result is the folder and the name together. The iterator
  // keeps the place for mdReadNext, which returns null when no further name fits.
  EXPECT_EQ(mdReadDir(TEST_FILES, "PDFTEX*.pdf", &folder), std::string(TEST_FILES "/pdftex_form.pdf"));
  EXPECT_EQ(mdReadNext(&folder), nullptr);
  EXPECT_EQ(mdReadDir(TEST_FILES "/nowhere", "*", &folder), nullptr);
}

TEST(Platform, CommandLinesWithShellCharactersAreNotSafe) {
  EXPECT_TRUE(mdIsCommandLineSafe("/home/zoë/a letter-1.pdf"));
  // Each character is tried alone, so that one refused character can't hide another that gets
  // through.
  for (const char c : std::string(";`$><|'{}*?&\"\\()\n"))
    EXPECT_FALSE(mdIsCommandLineSafe(std::string(1, c).c_str())) << c;
  // A single EB byte is no complete UTF-8 sequence, while the ë written in UTF-8 above passes.
  EXPECT_FALSE(mdIsCommandLineSafe("zo\xEB"));
}

TEST(Platform, FindsServers) {
  // Room for the longest dotted address, four times three digits with three dots, and the closing
  // zero.
  char address[16];
  EXPECT_TRUE(mdNetworkResolveHostname("127.0.0.1", address, 5));
  EXPECT_STREQ(address, "127.0.0.1");

  const int server = socket(AF_INET, SOCK_STREAM, 0);
  sockaddr_in local{};
  local.sin_family = AF_INET;
  local.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  socklen_t size = sizeof local;
  // The port is still 0, so the system picks a free one, and getsockname then tells which.
  ASSERT_EQ(bind(server, reinterpret_cast<sockaddr*>(&local), size), 0);
  ASSERT_EQ(getsockname(server, reinterpret_cast<sockaddr*>(&local), &size), 0);
  const u16 port = ntohs(local.sin_port);
  EXPECT_FALSE(mdNetworkCanConnect(address, port, 1000)) << "nobody listens";
  ASSERT_EQ(listen(server, 1), 0);
  // The kernel completes the connection once the socket listens, so no accept is needed and the
  // test can run in one thread.
  EXPECT_TRUE(mdNetworkCanConnect(address, port, 1000));
  close(server);
}

TEST(Platform, AlertsAnswerWhatTheButtonSaid) {
  static i32 pressed = 0;
  static std::string shown;
  hostTest_Replace(hostQuenView_Alert,
                   [](i32, const char* message, const char*, const char*, const char* third, HostBool) {
                     shown = std::string(message) + "|" + (third ? third : "");
                     return pressed;
                   });
  hostTest_Replace(hostQuenView_AlertWithParams, [](AlertParams*) { return pressed; });
  // A row is a set of buttons, a column the button pressed. The two functions number their sets
  // from 0 and from 1 and answer differently: for the second set, the third button gives 2 from
  // the first function and 0 from the other.
  constexpr i32 kBytes[4][3] = {{1, 1, 1}, {1, 2, 2}, {4, 3, 3}, {4, 3, 2}};
  constexpr i32 kTexts[4][3] = {{1, 0, 0}, {1, 2, 0}, {3, 4, 0}, {3, 4, 2}};
  for (i32 set = 0; set < 4; ++set) {
    for (pressed = 1; pressed <= 3; ++pressed) {
      EXPECT_EQ(mdAlertStr(0, set, 0, "%d of %s", 3, "all"), kBytes[set][pressed - 1])
          << set << " " << pressed;
      EXPECT_EQ(miQVAlertChar(nullptr, 3, set + 1, "Sure?", 0), kTexts[set][pressed - 1])
          << set << " " << pressed;
    }
  }
  // The text comes from the last mdAlertStr, as the other function goes through AlertWithParams
  // and doesn't touch it. This last set has a third button.
  EXPECT_EQ(shown, "3 of all|Cancel");
  mdAlertStr(0, 0, 0, "%5000d", 1);
  // 5000 characters were asked for. 4239 remain, and the 1 is the bar that the replacement adds.
  EXPECT_EQ(shown.size(), 4239u + 1) << "cut, with no third button";
}
