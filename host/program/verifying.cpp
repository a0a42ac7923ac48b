#include <ctime>

#include "host/api/verane.h"
#include "host/program/commands.h"
#include "host/program/credentials.h"
#include "host/program/documents.h"
#include "host/program/terminal.h"

namespace {

struct Verdict {
  VRSigStatus status = kSigNotValidated;
  std::string reason;
};

// By the handler that the session chose, whatever made the signature.
Verdict validate(const ObjectRef& field) {
  const Value anyHandler = objectValue({{"bAltSecHdlr", Value::ofBoolean(true)}});
  try {
    const Value status = call(field, "signatureValidate", {objectValue({{"oSig", anyHandler}})});
    return {static_cast<VRSigStatus>(status.number), ""};
  } catch (const MemberError& error) {
    if (error.text != "Operation not supported by security handler") return {kSigNotValidated, error.text};
    const std::string kind = textOf(call(field, "signatureInfo").object, "subFilter");
    return {kSigNotValidated, kind.empty() ? "It doesn't say of what kind it is."
                                           : "Signatures of the kind " + kind + " aren't checked."};
  }
}

const char* wordsFor(VRSigStatus status) {
  switch (status) {
    case kSigValid:
      return "valid";
    case kSigIdentityUnknown:
      return "signer not trusted";
    case kSigInvalid:
      return "INVALID";
    default:
      return "can't be checked";
  }
}

std::string localTime(const Value& date) {
  const auto time = host::script::saturated<std::time_t>(host::script::toNumber(date) / 1000);
  char text[40];
  return {text, std::strftime(text, sizeof text, "%Y-%m-%d %H:%M:%S %z", std::localtime(&time))};
}

std::string describe(const ObjectRef& field, const Verdict& verdict) {
  const ObjectRef info = call(field, "signatureInfo").object;
  std::string line = textOf(field, "name") + ": " + wordsFor(verdict.status);
  // Without a certificate that fits, the name is only what the signature says.
  if (const std::string signer = textOf(info, "signer"), name = textOf(info, "name"); !signer.empty())
    line += ", signed by " + signer;
  else if (!name.empty())
    line += ", in the name of " + name;
  if (const Value date = host::script::getProperty(info.get(), "date"); date.isGiven())
    line += ", " + localTime(date);
  const i32 revision = integerOf(info, "revision"), last = integerOf(info, "numRevisions");
  line += ", revision " + std::to_string(revision) + " of " + std::to_string(last);
  if (revision < last) line += ", the document changed since";
  const std::string reason = verdict.reason.empty() ? textOf(info, "objValidity") : verdict.reason;
  return reason.empty() ? line : line + ". " + reason;
}

}  // namespace

int verify(const VerifyingRequest& request) {
  trust(request.trusted);
  openToRead(request.file);

  const Session session;
  const Document document(request.file, request.file);
  bool isSigned = false, isValid = true, isStranger = false;
  for (const ObjectRef& field : document.signatureFields()) {
    const Verdict verdict = validate(field);
    if (verdict.status == kSigBlank) continue;
    isSigned = true;
    isValid &= verdict.status == kSigValid;
    isStranger |= verdict.status == kSigIdentityUnknown;
    printLine(stdout, describe(field, verdict));
  }
  if (!isSigned) throw Failure{request.file + " has no signatures."};
  if (isStranger && request.trusted.empty())
    printLine(stderr, "Name certificates that you trust with --trust.");
  return isValid ? 0 : 1;
}
