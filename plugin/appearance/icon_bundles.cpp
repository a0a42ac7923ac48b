#include "plugin/appearance/icon_bundles.h"

#include <map>
#include <string>
#include <vector>

#include "host/api/view.h"
#include "plugin/foundation/platform/icon_data.h"

namespace {

constexpr std::string_view kStates = "NDH";  // in the order of the host's numbers

_t_QVIconBundleRec6* makeBundle(const std::string& name) {
  const size_t letter = name.rfind('.') - 1;  // wraps without an extension
  const bool hasStates = letter < name.size() && kStates.find(name[letter]) != kStates.npos;
  std::vector<_t_IconImageEntry> images;
  for (u16 state = 0; state < (hasStates ? kStates.size() : 1); ++state) {
    std::string file = name;
    if (hasStates) file[letter] = kStates[state];
    if (_t_QSStmRec* data = mdGetIconDataFromName(file.c_str())) images.push_back({data, state});
  }
  if (images.empty()) return nullptr;
  return hostQuenView_CreateIconBundle(0, images.data(), static_cast<i32>(images.size()));
}

}  // namespace

_t_QVIconBundleRec6* miGetIconBundle6FromName(const char* name) {
  if (!name) return nullptr;
  static std::map<std::string, _t_QVIconBundleRec6*> bundles;
  const auto found = bundles.find(name);
  return found != bundles.end() ? found->second : bundles[name] = makeBundle(name);
}
