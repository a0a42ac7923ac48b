// Where script values live, and what becomes of exceptions: whoever works with scripts keeps what they throw
// during his call, and raises it as an error of the host, with the code that the exception carries.
#pragma once

#include <memory>

#include "plugin/script/engine/engine_call.h"

namespace CJV {

class Val;

class Context {
 public:
  // The primary one.
  Context() : Context(call(hostJV_ContextGetPrimary)) {}
  // Raises error 1 for null.
  explicit Context(_s_JVContextRec* context) : m_context(context) {
    if (!context) raiseInternalException();
  }
  // Where the object or the value lives.
  explicit Context(_s_JVObjectRec* object) : Context(call(hostJV_ObjectGetContext, object)) {}
  explicit Context(_s_JVValRec* value) : Context(call(hostJV_ValGetContext, value)) {}
  operator _s_JVContextRec*() const { return m_context; }

  Val globalObject() const;

 private:
  _s_JVContextRec* m_context;
};

// Keeps the last exception that no script caught while this lives. Of several the innermost gets it, so that
// nobody hears of what was settled inside his call.
class ExceptionHandler {
 public:
  explicit ExceptionHandler(const Context& context);
  ExceptionHandler(const ExceptionHandler&) = delete;
  ~ExceptionHandler();
  // If there is one.
  void raisePending() const;

 private:
  static JVReporterProc keep;
  static inline ExceptionHandler* s_innermost = nullptr;

  const Context m_context;
  ExceptionHandler* const m_outer;
  std::unique_ptr<Val> m_pending;
};

// The code of an exception; 1 when it has none. Raises error 1 for a value that is no object.
i32 GetQuenlarErrorCodeFromVal(const Val& exception);
[[noreturn]] void raiseException(const Val& exception);

// A new Error object, for which `object` and `name` say where it comes from.
Val errorObject(_s_JVObjectRec* object, const char* name, const char* exceptionName, const char* message);
// These throw a Val instead of an error of the host.
[[noreturn]] void throwException(const Val& exception);
[[noreturn]] void throwInternalException();

}  // namespace CJV
