// The script engine as the wrappers in this folder see it: where values live, and what becomes of exceptions.
//
// While a context is in use, exceptions that no script catches are kept with it. Whoever works with scripts
// drops what an earlier call left behind, makes its call, and raises what that one left as an error of the
// host, with the code that the exception carries.
#pragma once

#include <memory>
#include <optional>

#include "plugin/script/engine_call.h"

namespace CJV {

class ExceptionHandler;
class Val;

class Context {
 public:
  // The primary one.
  Context() : Context(call(hostJV_ContextGetPrimary)) {}
  // Raises error 1 for null.
  explicit Context(_s_JVContextRec* context);
  // Where the object or the value lives.
  explicit Context(_s_JVObjectRec* object) : Context(call(hostJV_ObjectGetContext, object)) {}
  explicit Context(_s_JVValRec* value) : Context(call(hostJV_ValGetContext, value)) {}
  operator _s_JVContextRec*() const { return m_context; }

  Val globalObject() const;
  // Takes the exception that was kept last, if there is one.
  std::optional<Val> popException() const;
  // Raises it, if there is one.
  void raisePending() const;

 private:
  _s_JVContextRec* m_context;
  std::shared_ptr<ExceptionHandler> m_exceptions;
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
