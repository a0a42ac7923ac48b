#include "plugin/script/members/members.h"

#include "host/api/forms.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/containers.h"
#include "plugin/model/document/document.h"
#include "plugin/model/signature/signature.h"
#include "plugin/script/engine/script_event.h"

void MemberCall::parse(std::initializer_list<ArgSpec> arguments) const {
  miVector<ArgSpec> table(arguments);
  table.push_back({.flag2 = 1});
  i32 count = 0, code = kScriptBadArgument;
  const char* message = nullptr;
  if (!hostJV_ParseArguments(table.data(), object.context(), args, &count, &code, &message))
    throw Refusal{code, message ? message : ""};
}

void refuse(ScriptErrorCode code, const char* message) { throw Refusal{code, message}; }

void refuse(ScriptErrorCode code, const CQSText& message) {
  constexpr i32 kUTF8 = 2;
  const HostBlock<char> string = message.getStringCopy(nullptr, CQSText::kUnicode, kUTF8);
  throw Refusal{code, string ? string.get() : ""};
}

void refuseWithLog() {
  const CVeraneErrorHandler* const errors = gpMain->GetErrorHandler();
  if (errors->ErrorLogged()) refuse(kScriptFailed, errors->GetLogText(true));
}

bool isPrivileged() { return hostJV_CurrentEventIsOneOf(nullptr, 0); }

void requirePrivilege() {
  if (!isPrivileged()) refuse(kScriptNotAllowed);
}

HostBool answerCall(void (*member)(MemberCall&), MemberCall call) {
  try {
    member(call);
    return 1;
  } catch (const Refusal& refusal) {
    return hostJV_RaiseMethodError(call.object, call.name, call.args, refusal.code, refusal.message.c_str());
  }
}

static CVeraneDocument* documentOf(const CJV::Object& object) {
  auto* const document = static_cast<_t_PDDoc*>(object.getPrivateData("PDDoc"));
  return document ? gpMain->GetDoc(document) : nullptr;
}

std::shared_ptr<CVeraneSignature> FieldObjGetVeraneSignature(const CJV::Object& object) {
  CVeraneDocument* const document = documentOf(object);
  auto* const field = static_cast<CPDField*>(object.getPrivateData("Field"));
  if (!document || !field) return nullptr;
  const CosObj dict = hostQuenForm_FieldGetCosObj(field);
  // Scripts of the document may have replaced the property, and get no privileges by it.
  const ScriptEvent event(object.context(), "Internal", *document);
  const bool isSignature =
      hostCos_ObjGetType(dict) == kCosDict && std::string(CJV::Val(object["type"])) == "signature";
  CVeraneSignature* const signature = isSignature ? document->FindSigField(dict) : nullptr;
  return signature ? signature->shared_from_this() : nullptr;
}
