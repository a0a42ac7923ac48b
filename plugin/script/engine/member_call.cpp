#include "plugin/script/engine/member_call.h"

#include "plugin/core/call_from_outside.h"
#include "plugin/core/error_handler.h"
#include "plugin/core/verane.h"

static const char* wantedAs(i32 type) {
  switch (type) {
    case kArgBoolean:
      return " must be true or false";
    case kArgNumber:
      return " must be a number";
    case kArgObject:
      return " must be an object or array";
    default:
      return " must be a text";
  }
}

GivenArguments MemberCall::parse(std::initializer_list<ArgSpec> arguments, OtherNames others) const {
  GivenArguments given{arguments};
  given.table.push_back({.flag1 = others == OtherNames::kRefused, .flag2 = 1});
  i32 code = kScriptBadArgument;
  const char* refused = nullptr;
  if (hostJV_ParseArguments(given.table.data(), object.context(), args, &given.count, &code, &refused))
    return given;
  if (!refused) throw Refusal{code, ""};
  const ArgSpec* const known = hostJV_FindArgument(given.table.data(), refused);
  throw Refusal{code, refused + (known ? wantedAs(known->type) : std::string(" is no argument of ") + name)};
}

void refuse(ScriptErrorCode code, const std::string& message) { throw Refusal{code, message}; }

void refuse(ScriptErrorCode code, const CQSText& message) {
  constexpr i32 kUTF8 = 2;
  const HostBlock<char> string = message.getStringCopy(nullptr, CQSText::kUnicode, kUTF8);
  throw Refusal{code, string ? string.get() : ""};
}

// For refusals that say no more than their code.
static const char* meaningOf(i32 code) {
  switch (code) {
    case kScriptNotAllowed:
      return "Operation not permitted";
    case kScriptDeadObject:
      return "The object is gone, or its document is closed";
    default:
      return "The operation failed";
  }
}

// Scripts run in the middle of anything, such as a signing that waits for its user. The caller hears what
// went wrong by the refusal.
HostBool answerCall(void (*member)(MemberCall&), MemberCall call) {
  const CallFromOutside outside;
  const CVeraneErrorHandler::Nested log(gpMain->GetErrorHandler());
  try {
    member(call);
    return 1;
  } catch (const Refusal& refusal) {
    const char* const words = refusal.message.empty() ? meaningOf(refusal.code) : refusal.message.c_str();
    return hostJV_RaiseMethodError(call.object, call.name, call.args, refusal.code, words);
  }
}
