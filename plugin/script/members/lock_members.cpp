#include "plugin/script/members/lock_members.h"

#include <string_view>

#include "plugin/core/verane.h"
#include "plugin/model/document/document.h"
#include "plugin/model/signature/signature.h"
#include "plugin/script/conversions/cabinet_objects.h"

namespace {

CVeraneSignature* signatureToLockWith(const CJV::Object& field) {
  CVeraneSignature* const signature = requireSignature(field);
  CVeraneDocument* const document = signature->GetParentVeraneDoc();
  if (!gpMain->IsOperationAllowed(document, signature, kPermSignatureField, kPermChange))
    refuseForbidden(*document);
  if (signature->IsSigned()) refuse(kScriptFailed, "Field is already signed");
  if (document->IsSigned()) refuse(kScriptFailed, "Document is already signed");
  return signature;
}

// No cabinet for a lock on all fields.
CQSCab namesFor(std::string_view action, _s_JVObjectRec* fields) {
  if (action == "All") return CQSCab(nullptr);
  if (action != "Include" && action != "Exclude")
    refuse(kScriptBadArgument, "action must be All, Include or Exclude");
  if (!fields) refuse(kScriptBadArgument, "fields must be an array of texts");
  return stringsOf(fields, "fields");
}

}  // namespace

void setLock(MemberCall& call) {
  if (call.object.isDead()) refuse(kScriptDeadObject);
  requirePrivilege();
  signatureToLockWith(call.object);
  const char* action = "";
  _s_JVObjectRec* fields = nullptr;
  call.parse({{"action", kArgString, 1, 0, &action}, {"fields", kArgObject, 1, 1, &fields}});
  const CQSCab names = namesFor(action, fields);

  // Reading the arguments ran scripts, which may have signed or removed the field.
  call.result = signatureToLockWith(call.object)->SetLock(action, names);
}

void getLock(MemberCall& call) {
  const std::optional<CVeraneSignature::FieldLock> lock = requireSignature(call.object)->GetLock(nullptr);
  call.result.setNull();
  if (!lock || !lock->action || !*lock->action) return;
  const CJV::Object object("Lock", call.object.context());
  object["action"] = lock->action;
  if (lock->fields.numEntries() > 0)
    object["fields"] = QSCab2JVObject(object.context(), lock->fields, "fields");
  call.result = static_cast<_s_JVObjectRec*>(object);
}
