// Start and end of the host in a test, and what a test can set before the plug-in loads.
#include <cstdlib>
#include <filesystem>

#include "host/core/extensions.h"
#include "host/core/files.h"
#include "host/core/journal.h"
#include "host/core/settings.h"
#include "host/core/tansyrel.h"
#include "host/core/work.h"
#include "host/dialogs/user.h"
#include "host/test/driver.h"
#include "host/viewer/user.h"

// There only when the plug-in is linked into the test.
__attribute__((weak)) i32 PISetupSDK(u32 version, SetupRecord* record);

namespace {

// For a test that chose no folder of its own, so that it never finds the preferences of another run.
struct UserDataFolder {
  ~UserDataFolder() {
    std::error_code ignored;
    if (!path.empty()) std::filesystem::remove_all(path, ignored);
  }
  bool isChosen = false;
  std::string path;
} userData;

}  // namespace

HostBool hostTest_Start(std::vector<std::string> extensions) {
  if (!userData.isChosen) {
    std::string path = host::temporaryFolder() + "/user-data-XXXXXX";
    if (!mkdtemp(path.data())) host::raiseFileError("user data folder");
    host::setSpecialFolder(0, 2, userData.path = path);
  }
  const std::vector<std::string> refusals = host::startExtensions(extensions, PISetupSDK);
  for (const std::string& refusal : refusals) host::note(refusal);
  return refusals.empty();
}

void hostTest_End() { host::endExtensions(); }

void hostTest_SetTable(const char* name, u32 version, HostBool usable) {
  host::offerTable(name, version, usable);
}

void hostTest_SetFolder(i32 category, i32 folder, const char* path) {
  if (category == 0 && folder == 2) userData.isChosen = true;
  host::setSpecialFolder(category, folder, path);
}

std::vector<std::string>& hostTest_Log() { return host::journal(); }

void hostTest_Reset() {
  host::journal().clear();
  host::work = {};
  host::user() = {};
  host::dialogs::dialogUser() = {};
  host::windowEvents().clear();
  host::failFileWrite(0);
}
