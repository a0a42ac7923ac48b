// How the members that scripts call are written: as functions of a MemberCall, which store their result and
// refuse by an exception.
//
//   void sign(MemberCall& call) {
//     if (call.object.isDead()) refuse(kScriptDeadObject);
//     …
//     call.result = true;
//   }
//   object.setPreciseCallProc("signatureSign", method<sign>);
//
// The script gets an Error with the code and the message of the refusal. Errors of the host pass through.
#pragma once

#include <initializer_list>
#include <string>

#include "plugin/foundation/text/text.h"
#include "plugin/script/engine/value.h"

// Which arguments a caller gave.
struct GivenArguments {
  miVector<ArgSpec> table;
  i32 count = 0;

  bool has(const char* name) { return hostJV_FindArgument(table.data(), name)->supplied; }
};

enum class OtherNames { kRefused, kAllowed };

struct MemberCall {
  CJV::ObjectRef object;
  const char* name;
  _s_JVObjectRec* args;
  CJV::ValRef result;

  // Puts the arguments where the entries say. Whoever gives none, null or undefined leaves what is there.
  // Refuses those of another type, and names that no entry has.
  GivenArguments parse(std::initializer_list<ArgSpec> arguments,
                       OtherNames others = OtherNames::kRefused) const;
};

struct Refusal {
  i32 code;
  std::string message;  // UTF-8
};
[[noreturn]] void refuse(ScriptErrorCode code, const std::string& message = "");
[[noreturn]] void refuse(ScriptErrorCode code, const CQSText& message);

HostBool answerCall(void (*member)(MemberCall&), MemberCall call);

template <void (*member)(MemberCall&)>
HostBool method(_s_JVObjectRec* object, const char* name, _s_JVObjectRec* args, _s_JVValRec* result) {
  return answerCall(member, {object, name, args, result});
}
template <void (*member)(MemberCall&)>
HostBool getter(_s_JVObjectRec* object, const char* name, _s_JVValRec* result) {
  return answerCall(member, {object, name, nullptr, result});
}
// What the script assigns stands in the call's `result`.
template <void (*member)(MemberCall&)>
inline constexpr auto setter = getter<member>;
