#include "host/program/verifying.h"

#include <algorithm>
#include <ctime>
#include <filesystem>

#include "host/api/pdmodel.h"
#include "host/api/signing.h"
#include "host/api/verane.h"
#include "host/core/tables.h"
#include "host/documents/names.h"
#include "host/documents/objects.h"
#include "host/forms/fields.h"
#include "host/program/changes.h"
#include "host/program/commands.h"
#include "host/program/credentials.h"
#include "host/program/documents.h"
#include "host/program/terminal.h"

using host::operator""_name;

namespace {

// The exit statuses, from the best to the worst.
enum class Outcome { kAsSigned, kDiffersFromSigned, kNotValid };
constexpr int kExitStatuses[] = {0, 3, 1};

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
    if (error.text != kUnsupported) return {kSigNotValidated, error.text};
    const std::string kind = textOf(call(field, "signatureInfo").object, "subFilter");
    if (kind.empty()) return {kSigNotValidated, "It doesn't say of what kind it is."};
    if (kind == "ETSI.RFC3161") return {kSigNotValidated, "It is a time stamp. Those aren't checked."};
    return {kSigNotValidated, "Signatures of the kind " + kind + " aren't checked."};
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

std::string describe(const ObjectRef& field, const ObjectRef& info, const Verdict& verdict) {
  std::string line = textOf(field, "name") + ": " + wordsFor(verdict.status);
  // Without a certificate that fits, the name is only what the signature says.
  if (const std::string signer = textOf(info, "signer"), name = textOf(info, "name"); !signer.empty())
    line += ", signed by " + signer;
  else if (!name.empty() && verdict.status < kSigIdentityUnknown)
    line += ", in the name of " + name;
  if (const Value date = host::script::getProperty(info.get(), "date"); date.isGiven())
    line += ", " + localTime(date);
  const i32 revision = integerOf(info, "revision"), last = integerOf(info, "numRevisions");
  line += ", revision " + std::to_string(revision) + " of " + std::to_string(last);
  if (revision < last) line += ", the document changed since";
  const std::string reason = verdict.reason.empty() ? textOf(info, "objValidity") : verdict.reason;
  return reason.empty() ? line : line + ". " + reason;
}

// A certification says itself which changes it allows, and has been judged by that.
bool certifies(const ObjectRef& info) {
  const std::string level = textOf(info, "mdp");
  return !level.empty() && level != "allowAll";
}

// Prints the signature's line, and below it what was done since.
Outcome report(const ObjectRef& field, const Verdict& verdict, i64 fileSize) {
  Outcome outcome = verdict.status == kSigValid ? Outcome::kAsSigned : Outcome::kNotValid;
  LaterChanges changes;
  try {
    if (const i64 end = signedEndOf(field); end > 0 && end < fileSize)
      changes = changesSince(field, verdict.status == kSigInvalid);
  } catch (const MemberError&) {
    changes.lines = {
        "What was changed since can't be listed. Other programs may show something that wasn't signed."};
    outcome = Outcome::kNotValid;
  }

  const ObjectRef info = call(field, "signatureInfo").object;
  std::string line = describe(field, info, verdict);
  if (changes.differsFromSigned && verdict.status >= kSigIdentityUnknown && !certifies(info)) {
    line += line.ends_with('.') ? " " : ". ";
    line += verdict.status == kSigValid
                ? "It is valid for revision " + textOf(info, "revision") + " only: the"
                : "The";
    line += " document now differs from what was signed";
    outcome = std::max(outcome, Outcome::kDiffersFromSigned);
  }
  printLine(stdout, line);
  for (const std::string& change : changes.lines) printLine(stdout, "  " + change);
  return outcome;
}

// Only what a field holds is validated, so a certification that was taken out of the form would pass unseen,
// with all that it forbids.
bool hasLostCertification(const Document& document) {
  const CosObj catalog = hostCos_DocGetRoot(hostPDModel_DocGetCosDoc(document.handle()));
  const CosObj certification = host::entryOf(host::entryOf(catalog, "Perms"_name), "DocMDP"_name);
  if (host::isNull(certification)) return false;
  const auto isSigned = host::exportedProcedure(hostVerane_IsSigSigned);
  return std::ranges::none_of(host::fieldsOf(document.handle()), [&](const CPDField* field) {
    return host::entryOf(field->dict, "V"_name) == certification && host::isSignatureField(*field) &&
           isSigned(document.handle(), field->dict);
  });
}

}  // namespace

std::optional<std::string> faultOf(const ObjectRef& field, i64 fileSize) {
  const Verdict verdict = validate(field);
  if (verdict.status == kSigBlank) return std::nullopt;
  if (verdict.status < kSigIdentityUnknown) {
    const ObjectRef info = call(field, "signatureInfo").object;
    return wordsFor(verdict.status) +
           (". " + (verdict.reason.empty() ? textOf(info, "objValidity") : verdict.reason));
  }
  try {
    if (const i64 end = signedEndOf(field); end > 0 && end < fileSize) changesSince(field);
    return "";
  } catch (const MemberError& error) {
    return "what was changed since can't be listed. " + error.text;
  }
}

int verify(const VerifyingRequest& request) {
  trust(request.trusted);
  openToRead(request.file);

  const Session session;
  const Document document(request.file, request.file);
  const auto fileSize = static_cast<i64>(std::filesystem::file_size(request.file));
  bool isSigned = false, isStranger = false;
  Outcome worst = Outcome::kAsSigned;
  if (hasLostCertification(document)) {
    printLine(stdout,
              "Certification: can't be checked. The document is certified, but no field holds that "
              "signature, so it may have been changed in ways that its author doesn't allow.");
    isSigned = true;
    worst = Outcome::kNotValid;
  }
  for (const ObjectRef& field : document.signatureFields()) {
    const Verdict verdict = validate(field);
    if (verdict.status == kSigBlank) continue;
    isSigned = true;
    isStranger |= verdict.status == kSigIdentityUnknown;
    worst = std::max(worst, report(field, verdict, fileSize));
  }
  if (!isSigned) throw Failure{request.file + " has no signatures."};
  if (isStranger && request.trusted.empty())
    printLine(stderr, "Name certificates that you trust with --trust.");
  return kExitStatuses[static_cast<int>(worst)];
}
