#include "plugin/script/context.h"

#include <map>

#include "plugin/script/value.h"

namespace CJV {

// One for each context in use. It hears of every exception that no script catches.
class ExceptionHandler {
 public:
  static std::shared_ptr<ExceptionHandler> of(_s_JVContextRec* context) {
    std::weak_ptr<ExceptionHandler>& known = handlers()[context];
    std::shared_ptr<ExceptionHandler> handler = known.lock();
    if (!handler) known = handler = std::make_shared<ExceptionHandler>(context);
    return handler;
  }

  explicit ExceptionHandler(_s_JVContextRec* context) : m_context(context) {
    call(hostJV_ContextInsertErrorReporter, context, keep, 0, this);
  }
  ExceptionHandler(const ExceptionHandler&) = delete;
  ~ExceptionHandler() {
    handlers().erase(m_context);
    guard([this] { hostJV_ContextEraseErrorReporter(m_context, keep, this); }, swallow);
  }

  std::optional<Val> pending;

 private:
  static std::map<_s_JVContextRec*, std::weak_ptr<ExceptionHandler>>& handlers() {
    static std::map<_s_JVContextRec*, std::weak_ptr<ExceptionHandler>> handlers;
    return handlers;
  }

  static u16 keep(_s_JVContextRec* context, i32, i32, const char*, void* data) {
    _s_JVValRec* const exception = hostJV_ValCreate(context, 1);
    hostJV_GetPendingException(context, exception);
    static_cast<ExceptionHandler*>(data)->pending.emplace(exception);
    return 1;
  }

  _s_JVContextRec* const m_context;
};

Context::Context(_s_JVContextRec* context) : m_context(context) {
  if (!context) raiseInternalException();
  m_exceptions = ExceptionHandler::of(context);
}

Val Context::globalObject() const {
  return Val(Object::own(callForResult(hostJV_ContextGetGlobalObject, m_context)));
}

std::optional<Val> Context::popException() const {
  std::optional<Val> taken;
  taken.swap(m_exceptions->pending);
  return taken;
}

void Context::raisePending() const {
  if (const std::optional<Val> exception = popException()) raiseException(*exception);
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
