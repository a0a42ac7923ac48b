#include "plugin/script/engine/context.h"

#include "plugin/script/engine/value.h"

namespace CJV {

Val Context::globalObject() const {
  return Val(Object::own(callForResult(hostJV_ContextGetGlobalObject, m_context)));
}

ExceptionHandler::ExceptionHandler(const Context& context) : m_context(context), m_outer(s_innermost) {
  call(hostJV_ContextInsertErrorReporter, context, keep, 0, this);
  s_innermost = this;
}

ExceptionHandler::~ExceptionHandler() {
  s_innermost = m_outer;
  guard([this] { hostJV_ContextEraseErrorReporter(m_context, keep, this); }, swallow);
}

u16 ExceptionHandler::keep(_s_JVContextRec* context, i32, i32, const char*, void* handler) {
  if (handler != s_innermost) return 1;
  s_innermost->m_pending = std::make_unique<Val>(Context(context));
  hostJV_GetPendingException(context, *s_innermost->m_pending);
  return 1;
}

void ExceptionHandler::raisePending() const {
  if (m_pending) raiseException(*m_pending);
}

void raiseInternalException() { hostCore_Raise(kErrGeneral); }

i32 GetQuenlarErrorCodeFromVal(const Val& exception) {
  const auto code = reinterpret_cast<std::intptr_t>(Object(exception).getPrivateData("QSRaiseERRORCODE"));
  return code ? static_cast<i32>(code) : kErrGeneral;
}

void raiseException(const Val& exception) { hostCore_Raise(GetQuenlarErrorCodeFromVal(exception)); }

Val errorObject(_s_JVObjectRec* object, const char* name, const char* exceptionName, const char* message) {
  Val error{Context(object)};
  call(hostJV_NewException, object, name, exceptionName, message, error);
  return error;
}

void throwException(const Val& exception) { throw Val(exception); }

void throwInternalException() {
  constexpr char nameless[] = "???";
  throwException(
      errorObject(Object(nameless), nameless, "InternalError", "the script engine refused a call"));
}

}  // namespace CJV
