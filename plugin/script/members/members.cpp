#include "plugin/script/members/members.h"

#include "host/api/forms.h"
#include "plugin/core/verane.h"
#include "plugin/model/document/document.h"
#include "plugin/model/signature/signature.h"
#include "plugin/script/engine/script_event.h"

void refuseWithLog() {
  const CVeraneErrorHandler* const errors = gpMain->GetErrorHandler();
  if (errors->ErrorLogged()) refuse(kScriptFailed, errors->GetLogText(true));
}

bool isPrivileged() { return hostJV_CurrentEventIsOneOf(nullptr, 0); }

void refuseUnprivileged() { refuse(kScriptNotAllowed, "Only scripts that the user runs may do this"); }

void requirePrivilege() {
  if (!isPrivileged()) refuseUnprivileged();
}

void refuseForbidden(CVeraneDocument& document) {
  refuse(kScriptNotAllowed, document.IsCertified() ? "Operation not permitted: the document is certified"
                                                   : "Operation not permitted by the document's owner");
}

CVeraneDocument* documentOf(const CJV::Object& object) {
  auto* const document = static_cast<_t_PDDoc*>(object.getPrivateData("PDDoc"));
  return document ? gpMain->GetDoc(document) : nullptr;
}

CVeraneSignature* FieldObjGetVeraneSignature(const CJV::Object& object) {
  CVeraneDocument* const document = documentOf(object);
  auto* const field = static_cast<CPDField*>(object.getPrivateData("Field"));
  if (!document || !field) return nullptr;
  const CosObj dict = hostQuenForm_FieldGetCosObj(field);
  // Scripts of the document may have replaced the property, and get no privileges by it.
  const ScriptEvent event(object.context(), "Internal", *document);
  const bool isSignature =
      hostCos_ObjGetType(dict) == kCosDict && std::string(CJV::Val(object["type"])) == "signature";
  return isSignature ? document->FindSigField(dict) : nullptr;
}

CVeraneSignature* requireSignature(const CJV::Object& field) {
  if (field.isDead() || !documentOf(field)) refuse(kScriptDeadObject);
  CVeraneSignature* const signature = FieldObjGetVeraneSignature(field);
  if (!signature) refuse(kScriptFailed, "Not a valid signature field");
  return signature;
}

static bool isString(const CJV::Val& value) {
  return value.type() == kJVString || (value.type() == kJVObject && CJV::Object(value).isNamed("String"));
}

CQSCab stringsOf(const CJV::Object& list, const char* name) {
  const auto refuseList = [&] {
    refuse(kScriptBadArgument, std::string(name) + " must be an array of texts");
  };
  if (!list.isArray()) refuseList();
  CQSCab strings;
  const auto read = [&] {
    for (i32 i = 0, count = list.len(); i < count; ++i) {
      const CJV::Val element = list[i];
      if (!isString(element)) refuseList();
      // Not by putText, which would leave a gap for an empty one.
      hostQSExtra_CabPutText(strings, CabKey(i), CJV::callForResult(hostJV_ValGetText, element));
    }
  };
  guard(read, [&](const HostError&) { refuseList(); });
  return strings;
}
