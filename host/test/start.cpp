// Start and end of the host in a test, and what a test can set before the plug-in loads.
#include <cstdlib>
#include <filesystem>
#include <set>
#include <tuple>
#include <utility>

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

// Holds the special folders that a test didn't choose, so that it never finds the preferences of another run.
class OwnFolders {
 public:
  ~OwnFolders() { remove(); }
  void choose(i32 category, i32 folder) { chosen_.insert({category, folder}); }
  void make() {
    path_ = host::temporaryFolder() + "/folders-XXXXXX";
    if (!mkdtemp(path_.data())) host::raiseFileError("folders of a test");
    for (const auto& [category, folder, name] : {std::tuple(0, 2, "/user"), {1, 0, "/program"}})
      if (!chosen_.contains({category, folder})) host::setSpecialFolder(category, folder, path_ + name);
  }
  void remove() {
    std::error_code ignored;
    if (!path_.empty()) std::filesystem::remove_all(std::exchange(path_, {}), ignored);
  }

 private:
  std::set<std::pair<i32, i32>> chosen_;
  std::string path_;
} ownFolders;

}  // namespace

HostBool hostTest_Start(std::vector<std::string> extensions) {
  ownFolders.make();
  const std::vector<std::string> refusals = host::startExtensions(extensions, PISetupSDK);
  for (const std::string& refusal : refusals) host::note(refusal);
  return refusals.empty();
}

void hostTest_End() {
  host::endExtensions();
  ownFolders.remove();
}

void hostTest_SetTable(const char* name, u32 version, HostBool usable) {
  host::offerTable(name, version, usable);
}

void hostTest_SetFolder(i32 category, i32 folder, const char* path) {
  ownFolders.choose(category, folder);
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
