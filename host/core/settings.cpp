/*
 * Keeps configuration values and chosen folders in memory, in two maps built at first use; nothing
 * here writes them to disk. A folder that was set goes before the built-in default.
 */
#include "host/core/settings.h"

#include <cstdlib>
#include <map>
#include <utility>

#include "host/api/core.h"
#include "host/core/paths.h"
#include "host/core/provide.h"

namespace host {
namespace {

std::map<Atom, std::string>& configuration() {
  static std::map<Atom, std::string> values;
  return values;
}
std::map<std::pair<i32, i32>, std::string>& chosenFolders() {
  static std::map<std::pair<i32, i32>, std::string> folders;
  return folders;
}

// Null for an unknown key. The pointer leads into the map and holds until the same key is set
// again.
const char* getConfiguration(Atom key) {
  auto at = configuration().find(key);
  return at == configuration().end() ? nullptr : at->second.c_str();
}

const Provided provided{{hostCore_GetConfiguration, getConfiguration}};

}  // namespace

void setConfiguration(const std::string& key, const std::string& value) {
  configuration()[hostCore_AtomFromString(key.c_str())] = value;
}

std::string specialFolder(i32 category, i32 folder) {
  auto at = chosenFolders().find({category, folder});
  // An empty choice counts as well: it hides the default.
  if (at != chosenFolders().end()) return at->second;
  if (category == 0 && folder == 2) {
    const char* settings = std::getenv("XDG_CONFIG_HOME");
    // A relative value is ignored, and the folder under HOME is used instead.
    if (settings && *settings == '/') return absolutePath(settings) + "/verane";
    const char* home = std::getenv("HOME");
    return absolutePath(home && *home ? home : "/") + "/.config/verane";
  }
  if (category == 1 && folder == 0) return parentPath(programPath()) + "/Verane";
  return {};
}

void setSpecialFolder(i32 category, i32 folder, const std::string& path) {
  // Empty stays empty; absolutePath would turn it into the working folder.
  chosenFolders()[{category, folder}] = path.empty() ? path : absolutePath(path);
}

}  // namespace host
