/*
 * Validates signatures through script members and keeps the outcomes as long as the Judge lives.
 * judge runs findOut once for a signature; changesSince starts from that judgement and keeps
 * either the list of changes or the refusal to make one.
 */
#include "host/program/judgement.h"

#include <optional>

#include "host/api/signing.h"
#include "host/documents/names.h"
#include "host/documents/objects.h"
#include "host/forms/fields.h"
#include "host/program/names.h"

using host::operator""_name;

namespace {

// By the handler that the session chose, whatever made the signature.
VRSigStatus validate(const ObjectRef& field) {
  const Value anyHandler = objectValue({{"bAltSecHdlr", Value::ofBoolean(true)}});
  return static_cast<VRSigStatus>(
      call(field, "signatureValidate", {objectValue({{"oSig", anyHandler}})}).number);
}

std::string reasonFor(const MemberError& refusal, const ObjectRef& info) {
  if (refusal.text != kUnsupported) return refusal.text;
  const std::string kind = textOf(info, "subFilter");
  if (kind.empty()) return "It doesn't say of what kind it is.";
  if (kind == "ETSI.RFC3161") return "It is a time stamp. Those aren't checked.";
  return "Signatures of the kind " + quoted(kind) + " aren't checked.";
}

Judgement findOut(const ObjectRef& field) {
  Judgement found;
  std::optional<MemberError> refusal;
  try {
    found.status = validate(field);
  } catch (const MemberError& error) {
    refusal = error;
  }
  // Returns before signatureInfo is asked, which leaves info null for an unsigned field.
  if (found.status == kSigBlank) return found;
  // A refused validation leaves the status at this default too. If the system lacked something,
  // that ends the run instead of being kept as a judgement.
  if (found.status == kSigNotValidated) requireResources();
  found.info = call(field, "signatureInfo").object;
  found.reason = refusal ? reasonFor(*refusal, found.info) : "";
  if (found.reason.empty()) found.reason = textOf(found.info, "objValidity");
  found.signedEnd = signedEndOf(field);
  return found;
}

}  // namespace

const Judgement& Judge::judge(const ObjectRef& field) {
  const CosObj dict = static_cast<CPDField*>(field->datum("Field"))->dict;
  const CosObj value = host::entryOf(dict, "V"_name);
  // Fields that share one signature dictionary get the same key. A field without a value goes by
  // its own dictionary.
  const u64 signature = host::keyOf(host::isNull(value) ? dict : value);
  const auto known = judgements_.find(signature);
  // findOut is evaluated before the entry is made, so nothing half done stays behind when it
  // throws. References into a map outlast later insertions.
  return known != judgements_.end() ? known->second : judgements_[signature] = findOut(field);
}

const LaterChanges& Judge::changesSince(const ObjectRef& field) {
  const auto list = [&](bool isBroken) -> Listing {
    try {
      return ::changesSince(field, namesakes_, isBroken);
    } catch (const MemberError& error) {
      requireResources();
      return error;
    }
  };
  const Judgement& signature = judge(field);
  // Signatures with the same end still get separate lists when only one of them is invalid,
  // because the listing depends on that.
  const std::pair key(signature.signedEnd, signature.status == kSigInvalid);
  auto known = listings_.find(key);
  if (known == listings_.end()) known = listings_.emplace(key, list(key.second)).first;
  if (const auto* const refusal = std::get_if<MemberError>(&known->second)) throw *refusal;
  return std::get<LaterChanges>(known->second);
}
