#include "host/core/extensions.h"

#include <dlfcn.h>

#include <algorithm>
#include <list>
#include <map>

#include "host/api/core.h"
#include "host/api/notifications.h"
#include "host/api/support.h"
#include "host/api/unix.h"
#include "host/core/journal.h"
#include "host/core/notifications.h"
#include "host/core/paths.h"
#include "host/core/provide.h"
#include "host/core/tables.h"

namespace host {
namespace {

std::list<Extension>& extensions() {
  static std::list<Extension> loaded;
  return loaded;
}
std::vector<void (*)(const Extension&)>& forgetters() {
  static std::vector<void (*)(const Extension&)> all;
  return all;
}
std::multimap<EndStep, void (*)()>& endSteps() {
  static std::multimap<EndStep, void (*)()> all;
  return all;
}

const void* baseOf(const void* address) {
  Dl_info info;
  return dladdr(address, &info) ? info.dli_fbase : nullptr;
}

std::string errorText(i32 code) {
  char text[256];
  return hostQuenSupport_GetErrorString(code, text, sizeof text);
}

// Why the action failed; empty when it didn't. What an extension throws ends here, while its code is loaded.
template <class Action>
std::string failureOf(Action action) {
  try {
    return action() ? "" : "it refused.";
  } catch (const HostError& error) {
    return error.detail ? error.detail : errorText(error.code);
  } catch (...) {
    return errorText(hostCore_GetExceptionErrorCode());
  }
}

template <class Action>
void noteFailureOf(const std::string& what, Action action) {
  const std::string failure = failureOf([&] { return action(), true; });
  if (!failure.empty()) note(what + ": " + failure);
}

// --- the phases of the start ---------------------------------------------------------------------

bool enter(Extension& extension) {
  if (extension.path.empty()) {
    if (!extension.setUp) throw HostError{kErrNotAvailable, "no plug-in is linked into this program"};
    extension.path = programPath();
  } else {
    extension.module = dlopen(extension.path.c_str(), RTLD_NOW | RTLD_LOCAL);
    if (!extension.module) throw HostError{kErrCannotOpen, dlerror()};
    extension.resourceModule = extension.module;
    const auto entry = reinterpret_cast<ExtensionMain*>(dlsym(extension.module, "main"));
    u32 version = 0;
    void* setUp = nullptr;
    if (!entry || entry(kHandshakeVersion, &version, &setUp, &extension.module) != 1) return false;
    if (version != kHandshakeVersion || !setUp) return false;
    extension.setUp = reinterpret_cast<ExtensionSetUp*>(setUp);
  }
  extension.base = baseOf(reinterpret_cast<const void*>(extension.setUp));
  return true;
}

bool setUp(Extension& extension) {
  SetupRecord record{.extension = extension.id, .core = findTable("Core", 0)};
  if (extension.setUp(kHandshakeVersion, &record) == 0) return false;
  extension.handshake = record.handshake;
  return bool(record.handshake);
}

bool shakeHands(Extension& extension) {
  return extension.handshake(kHandshakeVersion, &extension.steps) != 0;
}

template <Callback<HostBool()> HandshakeRecord::*step>
bool run(Extension& extension) {
  const Callback<HostBool()> procedure = extension.steps.*step;
  return !procedure || procedure();
}

struct Phase {
  const char* name;
  bool (*run)(Extension& extension);
};
constexpr Phase kPhases[] = {
    {"entry", enter},
    {"set-up", setUp},
    {"handshake", shakeHands},
    {"export of tables", run<&HandshakeRecord::exportTables>},
    {"import and registration", run<&HandshakeRecord::importAndRegister>},
    {"initialisation", run<&HandshakeRecord::init>},
};

// --- the end of an extension ---------------------------------------------------------------------

// The last call that the extension gets; then nothing of it is known here any more.
void terminate(Extension& extension) {
  noteFailureOf(extension.path + ", termination", [&] { run<&HandshakeRecord::terminate>(extension); });
  dropNotificationHandlersOf(extension.id);
  dropTablesOf(
      [&](AnyCallback procedure) { return extension.owns(reinterpret_cast<const void*>(procedure.get())); });
  for (const auto forget : forgetters()) forget(extension);
}

void unload(const Extension& extension) {
  if (extension.module) {
    dlclose(extension.module);
  } else {
    restoreTablePointers();
  }
}

// --- operations ----------------------------------------------------------------------------------

// The host makes comments itself. Whoever needs them looks for the extension that does so elsewhere.
constexpr ExtID kCommentsExtension = 0x10000;

void enumExtensions(Callback<HostBool(ExtID extension, void* data)> procedure, void* data) {
  std::vector<ExtID> ids{kCommentsExtension};
  for (const Extension& extension : extensions()) ids.push_back(extension.id);
  for (const ExtID id : ids)
    if (!procedure(id, data)) return;
}

Atom extensionGetName(ExtID id) {
  if (id == kCommentsExtension) return hostCore_AtomFromString("Annots");
  const Extension* extension = findExtension(id);
  return extension ? extension->steps.name : kNoAtom;
}

const char* getPluginFilePath(ExtID id, i32 selector) {
  const Extension* extension = findExtension(id);
  return extension && selector == kPluginSharedObject ? extension->path.c_str() : nullptr;
}

const Provided provided{
    {hostCore_EnumExtensions, enumExtensions},
    {hostCore_ExtensionGetName, extensionGetName},
    {hostUnix_GetPluginFilePath, getPluginFilePath},
};

}  // namespace

bool Extension::owns(const void* address) const { return base && baseOf(address) == base; }

std::vector<std::string> startExtensions(const std::vector<std::string>& paths, ExtensionSetUp* linked) {
  static ExtID lastId = 0;
  std::vector<std::string> refusals;
  for (const std::string& path : paths) {
    extensions().push_back({.id = ++lastId,
                            .path = path.empty() ? "" : absolutePath(path),
                            .setUp = path.empty() ? linked : nullptr});
  }
  for (const Phase& phase : kPhases) {
    for (auto at = extensions().begin(); at != extensions().end();) {
      const std::string failure = failureOf([&] { return phase.run(*at); });
      if (failure.empty()) {
        ++at;
        continue;
      }
      refusals.push_back(at->path + ", " + phase.name + ": " + failure);
      terminate(*at);
      unload(*at);
      at = extensions().erase(at);
    }
  }
  noteFailureOf("Start", [] { notify(kNotifyAppInitialised); });
  return refusals;
}

void endExtensions() {
  const auto perform = [](EndStep step) {
    const auto [first, last] = endSteps().equal_range(step);
    for (auto at = first; at != last; ++at) noteFailureOf("End", at->second);
  };
  perform(EndStep::kDocuments);
  noteFailureOf("End", [] { notify(kNotifyExtensionsWillEnd); });
  perform(EndStep::kCommands);
  perform(EndStep::kScripts);
  for (auto at = extensions().rbegin(); at != extensions().rend(); ++at) terminate(*at);
  perform(EndStep::kPreferences);
  while (!extensions().empty()) {
    unload(extensions().back());
    extensions().pop_back();
  }
}

Extension* findExtension(ExtID id) {
  auto at = std::ranges::find(extensions(), id, &Extension::id);
  return at == extensions().end() ? nullptr : &*at;
}

Extension* findExtension(const void* address) {
  auto at = std::ranges::find_if(extensions(), [&](const Extension& each) { return each.owns(address); });
  return at == extensions().end() ? nullptr : &*at;
}

WhenExtensionGone::WhenExtensionGone(void (*forget)(const Extension& extension)) {
  forgetters().push_back(forget);
}

AtEnd::AtEnd(EndStep step, void (*procedure)()) { endSteps().emplace(step, procedure); }

}  // namespace host
