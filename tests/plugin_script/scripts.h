// Runs scripts against the plug-in, and looks at what they leave.
#pragma once

#include <gtest/gtest.h>

#include <string>

#include "host/test/driver.h"
#include "host/test/script_driver.h"
#include "plugin/script/value.h"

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

inline i32 codeOf(const std::function<void()>& work) {
  try {
    work();
  } catch (const HostError& error) {
    return error.code;
  }
  return 0;
}

class Scripts : public testing::Test {
 protected:
  Scripts() { EXPECT_TRUE(hostTest_Start({""})); }
  ~Scripts() override { hostTest_End(); }
};
