#include "plugin/script/members/seed_value_members.h"

#include "plugin/core/handler.h"
#include "plugin/core/verane.h"
#include "plugin/model/document/document.h"
#include "plugin/model/signature/signature.h"
#include "plugin/script/conversions/cabinet_objects.h"
#include "plugin/script/engine/script_event.h"
#include "plugin/script/members/js_handler.h"
#include "plugin/script/members/levels.h"

namespace {

constexpr struct {
  const char *stored, *inScripts;
} kNames[] = {{"Filter", "filter"},
              {"SubFilter", "subFilter"},
              {"V", "version"},
              {"Reasons", "reasons"},
              {"LegalAttestations", "legalAttestations"},
              {"Ff", "flags"}};

// Handlers have entries of their own in a seed value. `ask` answers false for the one that refuses.
template <class Ask>
void askHandlers(Ask ask, ScriptErrorCode code, const char* withoutReason) {
  for (const CVeraneHandler* handler : gpMain->GetHandlers()) {
    const CQSText reason;
    if (ask(*handler, reason)) continue;
    if (reason.isEmpty()) refuse(code, withoutReason);
    refuse(code, reason);
  }
}

CVeraneSignature* signatureToSeed(const CJV::Object& field) {
  CVeraneSignature* const signature = requireSignature(field);
  if (!gpMain->IsOperationAllowed(signature->GetParentVeraneDoc(), signature, kPermFormField, kPermChange))
    refuseForbidden(*signature->GetParentVeraneDoc());
  if (signature->IsSigned()) refuse(kScriptBadArgument, "Cannot apply seed value to signed sig fields");
  return signature;
}

CQSCab atomsOf(const CQSCab& texts) {
  CQSCab atoms;
  for (i32 i = 0; i < texts.numEntries(); ++i) {
    const Atom atom = CQSText(texts.getText(i)).getQSAtom();
    if (atom == kNoAtom) refuse(kScriptBadArgument, "subFilter must be an array of names");
    atoms.setAtom(i, atom);
  }
  return atoms;
}

CQSCab certificationNamed(const char* name) {
  CQSCab certification;
  certification.setInt32("P", levelNamed(name, "Seed value Property mdp"));
  return certification;
}

// Handlers may have arguments of their own.
OtherNames otherNames() {
  for (const CVeraneHandler* handler : gpMain->GetHandlers())
    if (handler->CanSetSigSeedValue()) return OtherNames::kAllowed;
  return OtherNames::kRefused;
}

// The arguments under the names that are stored; no cabinet when none is given.
CQSCab readSeedValue(const MemberCall& call) {
  const char *filter = "", *level = "";
  const char* type = "";  // stands in every seed value that scripts get, so that one field's fits another
  _s_JVObjectRec *subFilters = nullptr, *reasons = nullptr, *attestations = nullptr;
  double version = 0;
  i32 flags = 0;
  GivenArguments given = call.parse({{"filter", kArgString, 0, 1, &filter},
                                     {"subFilter", kArgObject, 0, 1, &subFilters},
                                     {"version", kArgNumber, 0, 1, &version},
                                     {"reasons", kArgObject, 0, 1, &reasons},
                                     {"mdp", kArgString, 0, 1, &level},
                                     {"legalAttestations", kArgObject, 0, 1, &attestations},
                                     {"flags", kArgNumber, 1, 1, &flags},
                                     {"Type", kArgString, 0, 1, &type}},
                                    otherNames());
  CQSCab seedValue(nullptr);
  const auto putList = [&](const char* key, CQSCab list) {
    seedValue.ensure();  // an empty list asks for nothing any more
    if (list.numEntries() > 0) seedValue.putCab(key, std::move(list));
  };
  if (*filter) seedValue.setAtom("Filter", hostCore_AtomFromString(filter));
  if (subFilters) putList("SubFilter", atomsOf(stringsOf(subFilters, "subFilter")));
  if (given.has("version")) seedValue.setDouble("V", version);
  if (reasons) putList("Reasons", stringsOf(reasons, "reasons"));
  if (*level) seedValue.putCab("MDP", certificationNamed(level));
  if (attestations) putList("LegalAttestations", stringsOf(attestations, "legalAttestations"));
  if (given.has("flags")) seedValue.setInt32("Ff", flags);
  return seedValue;
}

}  // namespace

void CVeraneJSHandler::SigSeedValueFillCab(_t_QSCabinet* cabinet, CVeraneSignature* signature) {
  if (!signature) return;
  hostQSExtra_CabCopy(cabinet, signature->GetSigSeedValue());
  CQSCabRef seedValue = cabinet;
  for (const auto& [stored, inScripts] : kNames) hostQSExtra_CabRenameEntry(seedValue, stored, inScripts);

  const i32 level = seedValue.getCabRef("MDP").getInt32("P", kMDPNotCertified);
  if (level == kMDPNotCertified) return;
  seedValue.remove("MDP");
  hostQSExtra_CabPutText(seedValue, "mdp", nameOfLevel(level).release());
}

void getSeedValue(MemberCall& call) {
  CVeraneSignature* const signature = requireSignature(call.object);
  const CQSCab seedValue;
  CVeraneJSHandler::SigSeedValueFillCab(seedValue, signature);
  _s_JVObjectRec* const object =
      seedValue.numEntries() > 0 ? QSCab2JVObject(call.object.context(), seedValue, "SigSeedValue") : nullptr;
  const auto addOwnPart = [&](const CVeraneHandler& handler, const CQSText& reason) {
    return !handler.CanGetSigSeedValue() || handler.GetSigSeedValue(signature, object, reason);
  };
  askHandlers(addOwnPart, kScriptFailed, "Unknown error retrieving seed value");
  call.result = object;
}

void setSeedValue(MemberCall& call) {
  if (call.object.isDead()) refuse(kScriptDeadObject);
  requirePrivilege();
  signatureToSeed(call.object);
  const EngineBracket bracket(call.object.context());
  const CQSCab seedValue = readSeedValue(call);

  // Reading the arguments ran scripts, which may have signed or removed the field.
  CVeraneSignature* const signature = signatureToSeed(call.object);
  if (hostJV_ObjectGetLen(call.args) <= 0) {
    signature->SetSigSeedValue(nullptr);
    return;
  }
  if (seedValue && !signature->SetSigSeedValue(seedValue))
    refuse(kScriptFailed, "Could not set sig seed value");
  const auto takeOwnPart = [&](const CVeraneHandler& handler, const CQSText& reason) {
    return !handler.CanSetSigSeedValue() || handler.SetSigSeedValue(signature, call.args, reason);
  };
  askHandlers(takeOwnPart, kScriptBadArgument, "Unknown error parsing args");
}
