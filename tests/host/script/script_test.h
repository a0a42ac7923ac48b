// A script engine for a test, and short forms of what tests do with it.
#pragma once

#include <gtest/gtest.h>

#include <string>

#include "host/api/core.h"
#include "host/api/extra.h"
#include "host/api/script.h"
#include "host/api/support.h"
#include "host/test/driver.h"
#include "host/test/script_driver.h"

inline _s_JVContextRec* context() { return hostJV_ContextGetPrimary(); }

// The value of the last statement, or "code: message".
inline std::string run(const char* text, const char* type = "Test", const char* name = "Exec") {
  std::string result;
  hostTest_RunScript(type, name, nullptr, text, &result);
  return result;
}

inline _s_JVObjectRec* newGlobal(const char* name, const char* className = "Object") {
  _s_JVObjectRec* object = hostJV_ObjectCreate(context(), 0, className, nullptr);
  hostTest_SetGlobal(name, object);
  return object;
}

// The same until the outermost bracket closes.
inline _s_JVValRec* string(const char* text) { return hostJV_ValCreateString(context(), 1, text); }
inline _s_JVValRec* value() { return hostJV_ValCreate(context(), 1); }
inline std::string text(_s_JVValRec* value) {
  const char* string = hostJV_ValGetString(value, 1);
  return string ? string : "(none)";
}
inline _s_JVValRec* get(_s_JVObjectRec* object, const char* name) {
  _s_JVValRec* result = value();
  EXPECT_TRUE(hostJV_ObjectGet(object, string(name), result));
  return result;
}

struct Bracket {
  Bracket() { hostJV_ContextEnter(context()); }
  ~Bracket() { hostJV_ContextLeave(context()); }
};
