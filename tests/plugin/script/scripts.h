// Runs scripts against the plug-in, and looks at what they leave.
#pragma once

#include <gtest/gtest.h>

#include <string>

#include "host/test/driver.h"
#include "host/test/script_driver.h"
#include "plugin/script/engine/value.h"

// The value of the last statement, or "code: message".
inline std::string run(const char* text, _t_PDDoc* document = nullptr, const char* type = "Console",
                       const char* name = "Exec") {
  std::string result;
  hostTest_RunScript(type, name, document, text, &result);
  return result;
}

// A variable of the scripts.
inline CJV::Proxy global(const char* name) { return CJV::Object(CJV::Context().globalObject())[name]; }

// As JSON.
inline std::string source(const CJV::Val& value) {
  global("shown") = value;
  return run("JSON.stringify(shown)");
}

// Whether an event or a bracket was left open: what the engine owns is freed when the last one closes.
inline bool isAnythingOpen() {
  static bool isFreed;
  isFreed = false;
  const CJV::Context context;
  hostJV_ContextEnter(context);
  hostJV_ObjectSetDestructProc(hostJV_ObjectCreate(context, 1, "Object", nullptr),
                               [](_s_JVObjectRec*) -> HostBool { return isFreed = true; });
  hostJV_ContextLeave(context);
  hostTest_CollectGarbage();
  return !isFreed || hostJV_CurrentEventIsOneOf(nullptr, 0);
}

inline i32 codeOf(const std::function<void()>& work) {
  try {
    work();
  } catch (const HostError& error) {
    return error.code;
  }
  return 0;
}

class PluginScripts : public testing::Test {
 protected:
  PluginScripts() { EXPECT_TRUE(hostTest_Start({""})); }
  ~PluginScripts() override { hostTest_End(); }
};
