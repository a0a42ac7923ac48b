#include "plugin/script/engine/member_call.h"

GivenArguments MemberCall::parse(std::initializer_list<ArgSpec> arguments) const {
  GivenArguments given{arguments};
  given.table.push_back({.flag2 = 1});
  i32 code = kScriptBadArgument;
  const char* message = nullptr;
  if (!hostJV_ParseArguments(given.table.data(), object.context(), args, &given.count, &code, &message))
    throw Refusal{code, message ? message : ""};
  return given;
}

void refuse(ScriptErrorCode code, const char* message) { throw Refusal{code, message}; }

void refuse(ScriptErrorCode code, const CQSText& message) {
  constexpr i32 kUTF8 = 2;
  const HostBlock<char> string = message.getStringCopy(nullptr, CQSText::kUnicode, kUTF8);
  throw Refusal{code, string ? string.get() : ""};
}

HostBool answerCall(void (*member)(MemberCall&), MemberCall call) {
  try {
    member(call);
    return 1;
  } catch (const Refusal& refusal) {
    return hostJV_RaiseMethodError(call.object, call.name, call.args, refusal.code, refusal.message.c_str());
  }
}
