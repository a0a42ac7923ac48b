/*
 * Answers the operations through which a plug-in gets its own reference, its resource module and
 * named suites, and runs waiting window events. A plug-in reference is the address of an Extension
 * under another type, so the functions that take one simply cast it back. getSuiteAccess hands out
 * the acquire and release procedures, which look into the same map that offerSuite and
 * withdrawSuite change.
 */
#include "host/core/tansyrel.h"

#include <map>
#include <utility>

#include "host/api/tansyrel.h"
#include "host/core/extensions.h"
#include "host/core/provide.h"

namespace host {
namespace {

// The plug-in's own reference serves string look-ups too.
TQAccessSuite accessSuite{[](TQPlugin* plugin) -> void* { return plugin; }};

// The map holds bare pointers and owns nothing: a suite must outlive its entry here, and copies of
// the pointer that callers have acquired.
std::map<std::pair<std::string, i32>, void*>& suites() {
  static std::map<std::pair<std::string, i32>, void*> offered{{{"TQ Access Suite", 3}, &accessSuite}};
  return offered;
}

i32 acquireSuite(const char* name, i32 version, void** suite) {
  // Name and version must both match exactly; a newer version doesn't stand in for an older one.
  auto at = suites().find({name, version});
  *suite = at == suites().end() ? nullptr : at->second;
  return *suite != nullptr;
}
i32 releaseSuite(const char*, i32) { return 1; }

// --- operations ----------------------------------------------------------------------------------

// The caller doesn't say who it is, but the call comes from its code. Calls from the program itself, such as
// a test's, get the program's own reference.
TQPlugin* getPluginRef() {
  static Extension program;
  // This works only while the plug-in's code calls this function directly: with another function
  // in between, the address found would be that one's.
  Extension* caller = findExtension(__builtin_return_address(0));
  return reinterpret_cast<TQPlugin*>(caller ? caller : &program);
}

void getPluginResourceHandle(TQPlugin* plugin, void** module) {
  *module = reinterpret_cast<Extension*>(plugin)->resourceModule;
}

void setPluginResourceHandle(TQPlugin* plugin, void* module) {
  reinterpret_cast<Extension*>(plugin)->resourceModule = module;
}

const _t_SuiteAccess* getSuiteAccess() {
  static constexpr _t_SuiteAccess access{acquireSuite, releaseSuite};
  return &access;
}

void processWindowEvents(void*) {
  if (windowEvents().empty()) return;
  const std::function<void()> event = std::move(windowEvents().front());
  // Removed before it runs, since the event may itself process window events and would otherwise
  // be run again.
  windowEvents().pop_front();
  event();
}

const Provided provided{
    {hostQuenViewTansyrel_GetPluginRef, getPluginRef},
    {hostQuenViewTansyrel_GetPluginResourceHandle, getPluginResourceHandle},
    {hostQuenViewTansyrel_SetPluginResourceHandle, setPluginResourceHandle},
    {hostQuenViewTansyrel_GetSuiteAccess, getSuiteAccess},
    {hostQuenViewTansyrel_ProcessWindowEvents, processWindowEvents},
};

}  // namespace

void offerSuite(const std::string& name, i32 version, void* suite) { suites()[{name, version}] = suite; }
bool isSuiteOffered(const std::string& name, i32 version) { return suites().contains({name, version}); }
void withdrawSuite(const std::string& name) {
  std::erase_if(suites(), [&](const auto& suite) { return suite.first.first == name; });
}

std::deque<std::function<void()>>& windowEvents() {
  static std::deque<std::function<void()>> waiting;
  return waiting;
}

}  // namespace host
