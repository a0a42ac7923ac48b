#include "host/script/members.h"

#include <algorithm>
#include <set>
#include <tuple>
#include <utility>

#include "host/core/journal.h"
#include "host/core/provide.h"
#include "host/core/work.h"
#include "host/documents/document.h"
#include "host/script/context.h"
#include "host/script/strings.h"

namespace host::script {
namespace {

struct InOrder {
  static auto key(const Member& member) {
    return std::tuple(member.kind, std::string_view(member.name),
                      reinterpret_cast<std::uintptr_t>(member.procedure.get()));
  }
  bool operator()(const Member& a, const Member& b) const { return key(a) < key(b); }
};

// Functions in the engine point at these, so they stay.
const Member& lasting(Member member) {
  static auto* const members = new std::set<Member, InOrder>;
  return *members->insert(std::move(member)).first;
}

// What a member does, for the person who waits for it.
constexpr std::pair<std::string_view, const char*> kPurposes[] = {
    {"addAnnot", "add a comment"},
    {"flattenPages", "flatten the pages"},
    {"getAnnot", "find a comment"},
    {"removeField", "remove a field"},
    {"signatureGetModifications", "list what was changed since a signature"},
    {"signatureSign", "sign the file"},
    {"signatureValidate", "check a signature"},
};

const char* purposeOf(const Member& member) {
  const auto known = std::ranges::find(kPurposes, std::string_view(member.name),
                                       &std::pair<std::string_view, const char*>::first);
  return known == std::end(kPurposes) ? Purpose::current() : known->second;
}

}  // namespace

void addMember(_s_JVObjectRec* object, Member::Kind kind, const char* name, AnyCallback procedure) {
  if (!object || !object->engineObject) return;
  if (!name || !procedure) throw HostError{kErrBadParameter, "script member"};
  const Member& member = lasting({kind, name, procedure});
  defineMember(object, member);
  std::erase_if(object->members,
                [&](const Member* old) { return old->kind == kind && old->name == member.name; });
  object->members.push_back(&member);
}

void removeMember(_s_JVObjectRec* object, const Member& member) {
  std::erase(object->members, &member);
  deleteProperty(object, Value::ofString(engineString(member.name.c_str())));
}

Value callMember(const Member& member, const Value& self, _s_JVObjectRec* arguments) {
  _s_JVObjectRec* object = self.object.get();
  if (!object || !hasMember(object, member))
    throw ScriptError{kScriptFailed, engineString((member.name + " called on another object").c_str()), true};

  const char* name = member.name.c_str();
  _s_JVValRec value;
  if (member.kind == Member::Kind::Setter) value.content = getProperty(arguments, Value::ofNumber(0));
  const HeldOpen open(static_cast<_t_PDDoc*>(object->datum("PDDoc")));
  MemberScope scope;
  const Purpose purpose(purposeOf(member));
  const HostBool answer = member.kind == Member::Kind::Method
                              ? member.procedure.as<JVMethodProc>()(object, name, arguments, &value)
                              : member.procedure.as<JVPropertyProc>()(object, name, &value);
  if (!answer) throw scope.error.value_or(ScriptError{});
  return std::move(value.content);
}

namespace {

void setPreciseGetProc(_s_JVObjectRec* object, const char* name, Callback<JVPropertyProc> procedure) {
  addMember(object, Member::Kind::Getter, name, procedure);
}

void setPreciseSetProc(_s_JVObjectRec* object, const char* name, Callback<JVPropertyProc> procedure) {
  addMember(object, Member::Kind::Setter, name, procedure);
}

void setPreciseCallProc(_s_JVObjectRec* object, const char* name, Callback<JVMethodProc> procedure) {
  addMember(object, Member::Kind::Method, name, procedure);
}

void setGetProc(_s_JVObjectRec* object, Callback<JVPropertyProc> procedure) {
  if (object) object->genericGetter = procedure;
}

void setSetProc(_s_JVObjectRec* object, Callback<JVPropertyProc> procedure) {
  if (object) object->genericSetter = procedure;
}

Callback<JVPropertyProc> getSetProc(_s_JVObjectRec* object) {
  return object ? object->genericSetter : nullptr;
}

void setDestructProc(_s_JVObjectRec* object, Callback<JVDestructProc> procedure) {
  if (object) object->destruct = procedure;
}

Callback<JVDestructProc> getDestructProc(_s_JVObjectRec* object) {
  return object ? object->destruct : nullptr;
}

// --- Errors

HostBool raiseMethodError(_s_JVObjectRec*, const char*, _s_JVObjectRec*, i32 code, const char* message) {
  ScriptError error{code, engineString(message)};
  if (!context().memberError)
    context().pending = Value::ofObject(newError(error));
  else if (!*context().memberError)
    *context().memberError = std::move(error);
  return 0;
}

HostBool newException(_s_JVObjectRec*, const char*, const char* exceptionName, const char* message,
                      _s_JVValRec* result) {
  return attempt([&]() -> HostBool {
    ObjectRef error = newError({kScriptFailed, engineString(message)});
    setProperty(error.get(), "name", Value::ofString(engineString(exceptionName)));
    result->content = Value::ofObject(std::move(error));
    return 1;
  });
}

HostBool getPendingException(_s_JVContextRec* context, _s_JVValRec* result) {
  if (!context || !context->pending) return 0;
  result->content = *std::exchange(context->pending, {});
  return 1;
}

void insertErrorReporter(_s_JVContextRec* context, Callback<JVReporterProc> reporter, i32, void* data) {
  context->insertReporter(reporter, data);
}

void eraseErrorReporter(_s_JVContextRec* context, Callback<JVReporterProc> reporter, void* data) {
  context->eraseReporter(reporter, data);
}

const Provided provided{{hostJV_ObjectSetPreciseGetProc, setPreciseGetProc},
                        {hostJV_ObjectSetPreciseSetProc, setPreciseSetProc},
                        {hostJV_ObjectSetPreciseCallProc, setPreciseCallProc},
                        {hostJV_ObjectSetGetProc, setGetProc},
                        {hostJV_ObjectSetSetProc, setSetProc},
                        {hostJV_ObjectGetSetProc, getSetProc},
                        {hostJV_ObjectSetDestructProc, setDestructProc},
                        {hostJV_ObjectGetDestructProc, getDestructProc},
                        {hostJV_RaiseMethodError, raiseMethodError},
                        {hostJV_NewException, newException},
                        {hostJV_GetPendingException, getPendingException},
                        {hostJV_ContextInsertErrorReporter, insertErrorReporter},
                        {hostJV_ContextEraseErrorReporter, eraseErrorReporter}};

}  // namespace
}  // namespace host::script
