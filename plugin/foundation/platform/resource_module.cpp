#include "plugin/foundation/platform/resource_module.h"

#include <dlfcn.h>

#include <algorithm>
#include <cstdlib>
#include <string>
#include <string_view>

#include "host/api/tansyrel.h"
#include "host/api/view.h"
#include "plugin/foundation/base/extension.h"
#include "plugin/foundation/base/guard.h"
#include "plugin/foundation/platform/platform.h"

namespace {

constexpr std::string_view kLanguages[] = {"DEU", "CHT", "CHS", "ENU", "DAN", "ESP", "FRA", "NOR",
                                           "KOR", "JPN", "NLD", "SUO", "PTB", "SVE", "ITA"};
constexpr std::string_view kOwnLanguage = "ENU";

void* gResourceHandle = nullptr;

// As the preference holds it.
constexpr i32 packed(std::string_view code) { return code[0] << 16 | code[1] << 8 | code[2]; }

// Empty for a language that isn't known, whoever names it: the name becomes that of the code to load.
std::string_view userLanguage() {
  const i32 preferred = hostQuenView_PrefGetInt32("QVPrivate", "UnixLanguageStartup", 0);
  const char* environment = std::getenv("QUEN_LANG");
  const std::string_view named = environment ? environment : "";
  const auto found = std::ranges::find_if(kLanguages, [&](std::string_view code) {
    return preferred ? packed(code) == preferred : code == named;
  });
  return found == std::end(kLanguages) ? std::string_view() : *found;
}

}  // namespace

bool mdCommonInit() {
  gResourceHandle = nullptr;
  const std::string_view language = userLanguage();
  if (!language.empty() && language != kOwnLanguage)
    gResourceHandle = dlopen((mdGetAppDir() + "/Verane." + std::string(language)).c_str(), RTLD_NOW);
  if (!gResourceHandle) gResourceHandle = gHandle;
  return true;
}

void mdSetLocaleDependentResourceHandle(void* module) { gResourceHandle = module; }
void* mdGetLocaleDependentResourceHandle() { return gResourceHandle; }

StKDMResourceContext::StKDMResourceContext(void* module) {
  TQPlugin* plugin = hostQuenViewTansyrel_GetPluginRef();
  hostQuenViewTansyrel_GetPluginResourceHandle(plugin, &m_previous);
  if (!module) module = gResourceHandle ? gResourceHandle : gHandle;
  hostQuenViewTansyrel_SetPluginResourceHandle(plugin, module);
}

StKDMResourceContext::~StKDMResourceContext() {
  guard(
      [&] { hostQuenViewTansyrel_SetPluginResourceHandle(hostQuenViewTansyrel_GetPluginRef(), m_previous); },
      swallow);
}
