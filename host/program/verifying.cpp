/*
 * Judges the signatures of a document and tells the result in lines of text and an exit status.
 * `verify` gathers a Report while it reads the file, with one Judge for all fields, and prints it
 * only once the file is known to be unchanged. Each signature gets a line from its own judgement
 * and from what was changed after it, and the worst outcome of all picks the exit status. faultOf
 * puts the same judgement into a short answer for a single field.
 */
#include "host/program/verifying.h"

#include <algorithm>
#include <ctime>

#include "host/api/pdmodel.h"
#include "host/api/verane.h"
#include "host/core/tables.h"
#include "host/documents/names.h"
#include "host/documents/objects.h"
#include "host/forms/fields.h"
#include "host/program/commands.h"
#include "host/program/credentials.h"
#include "host/program/documents.h"
#include "host/program/input_file.h"
#include "host/program/judgement.h"
#include "host/program/names.h"
#include "host/program/terminal.h"

using host::operator""_name;

namespace {

// The exit statuses, from the best to the worst.
enum class Outcome { kAsSigned, kDiffersFromSigned, kNotValid };
// Indexed by Outcome, so both must keep the same order: a document that differs from what was
// signed gives 3, one that isn't valid gives 1.
constexpr int kExitStatuses[] = {0, 3, 1};

// What is told of a document, once it is known that nobody has changed the file meanwhile.
struct Report {
  std::vector<std::string> lines;  // none without a signature
  Outcome worst = Outcome::kAsSigned;
  bool hasStranger = false;  // as a signer

  // The worst outcome can only rise, which relies on the order of the enumerators. The lines below
  // are indented by two blanks.
  void add(Outcome outcome, const std::string& line, const std::vector<std::string>& below = {}) {
    worst = std::max(worst, outcome);
    lines.push_back(line);
    for (const std::string& each : below) lines.push_back("  " + each);
  }
};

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

// Scripts count dates in milliseconds, std::time_t in seconds. The result of strftime is the
// length of the text, so a date that didn't fit would give an empty string.
std::string localTime(const Value& date) {
  const auto time = host::script::saturated<std::time_t>(host::script::toNumber(date) / 1000);
  char text[40];
  return {text, std::strftime(text, sizeof text, "%Y-%m-%d %H:%M:%S %z", std::localtime(&time))};
}

// Fields that hold the same signature count as revisions of their own.
std::string describe(const ObjectRef& field, const Judgement& signature, i32 revision) {
  const ObjectRef& info = signature.info;
  std::string line = shortFieldLabel(textOf(field, "name")) + ": " + wordsFor(signature.status);
  // Without a certificate that fits, the name is only what the signature says.
  if (const std::string signer = textOf(info, "signer"), name = textOf(info, "name"); !signer.empty())
    line += ", signed by " + quoted(signer);
  else if (!name.empty() && signature.status < kSigIdentityUnknown)
    line += ", in the name of " + quoted(name);
  if (const Value date = host::script::getProperty(info.get(), "date"); date.isGiven())
    line += ", " + localTime(date);
  if (const std::string allowed = allowedBy(info); !allowed.empty()) line += ", certified: " + allowed;
  // Fewer than the last means that something was saved after signing: revision 1 of 3 reads
  // "revision 1 of 3, the document changed since".
  const i32 last = integerOf(info, "numRevisions");
  line += ", revision " + std::to_string(revision) + " of " + std::to_string(last);
  if (revision < last) line += ", the document changed since";
  return signature.reason.empty() ? line : line + ". " + signature.reason;
}

// The signature's line, and below it what was done since.
void addSignature(Report& report, const ObjectRef& field, Judge& judge, i64 fileSize) {
  // Starts from the signature alone: a signer who isn't trusted is already kNotValid here, and
  // nothing below makes the outcome better.
  const Judgement& signature = judge.judge(field);
  Outcome outcome = signature.status == kSigValid ? Outcome::kAsSigned : Outcome::kNotValid;
  LaterChanges changes;
  try {
    // Only bytes after the signed part can hold later changes. If it ends at 5000 in a file of
    // 8000 they are listed; if it ends at 8000, `changes` stays empty.
    if (signature.signedEnd > 0 && signature.signedEnd < fileSize) changes = judge.changesSince(field);
  } catch (const MemberError&) {
    changes.lines = {
        "What was changed since can't be listed. Other programs may show something that wasn't signed."};
    // Even a valid signature counts as not valid then, since nobody can tell what the file shows
    // beyond it.
    outcome = Outcome::kNotValid;
  }

  const i32 revision = integerOf(call(field, "signatureInfo").object, "revision");
  std::string line = describe(field, signature, revision);
  // A certification has been judged by the changes that it allows.
  if (changes.differsFromSigned && signature.status >= kSigIdentityUnknown &&
      allowedBy(signature.info).empty()) {
    // The line may already end with the full stop of the signature's reason.
    line += line.ends_with('.') ? " " : ". ";
    line += signature.status == kSigValid
                ? "It is valid for revision " + std::to_string(revision) + " only: the"
                : "The";
    line += " document now differs from what was signed";
    // With max, a signature that is already kNotValid keeps that and isn't raised to the milder
    // outcome.
    outcome = std::max(outcome, Outcome::kDiffersFromSigned);
  }
  report.add(outcome, line, changes.lines);
  report.hasStranger |= signature.status == kSigIdentityUnknown;
}

// Only what a field holds is validated, so a certification that was taken out of the form would pass unseen,
// with all that it forbids.
bool hasLostCertification(const Document& document) {
  // The catalog's Perms entry names the certifying signature under DocMDP. It counts as lost
  // unless a signature field that is signed has this very object as its value.
  const CosObj catalog = hostCos_DocGetRoot(hostPDModel_DocGetCosDoc(document.handle()));
  const CosObj certification = host::entryOf(host::entryOf(catalog, "Perms"_name), "DocMDP"_name);
  if (host::isNull(certification)) return false;
  const auto isSigned = host::exportedProcedure(hostVerane_IsSigSigned);
  return std::ranges::none_of(host::fieldsOf(document.handle()), [&](const CPDField* field) {
    return host::entryOf(field->dict, "V"_name) == certification && host::isSignatureField(*field) &&
           isSigned(document.handle(), field->dict);
  });
}

// A lost certification adds its line before the fields are looked at, so a document whose
// signature fields are all gone still gets a report instead of the message that it has no
// signatures.
Report reportOn(const std::string& path, const std::string& name) {
  const Document document(path, name);
  const i64 fileSize = document.file().length();
  Report report;
  if (hasLostCertification(document))
    report.add(Outcome::kNotValid,
               "Certification: can't be checked. The document is certified, but no field holds that "
               "signature, so it may have been changed in ways that its author doesn't allow.");
  Judge judge;
  for (const ObjectRef& field : document.signatureFields())
    if (judge.judge(field).status != kSigBlank) addSignature(report, field, judge, fileSize);
  return report;
}

}  // namespace

std::optional<std::string> faultOf(const ObjectRef& field, Judge& judge, i64 fileSize) {
  const Judgement& signature = judge.judge(field);
  if (signature.status == kSigBlank) return std::nullopt;
  // The parentheses make a std::string first; without them two plain character pointers would be
  // added, which doesn't compile.
  if (signature.status < kSigIdentityUnknown) return wordsFor(signature.status) + (". " + signature.reason);
  try {
    // Called for its exception alone. Changes that can be listed are no fault here, whatever they
    // are, while addSignature also tells whether the document differs.
    if (signature.signedEnd > 0 && signature.signedEnd < fileSize) judge.changesSince(field);
    return "";
  } catch (const MemberError& error) {
    return "what was changed since can't be listed. " + error.text;
  }
}

int verify(const VerifyingRequest& request) {
  // Before the session and any judgement, as the trusted certificates decide between "valid" and
  // "signer not trusted".
  trust(request.trusted);
  const InputFile file(request.file, InputFile::kContents);

  const Session session;
  const Report report = file.reading([&] { return reportOn(file.path(), request.file); });
  // Before the first line is printed, so that no judgement comes out about a file that was changed
  // while it was read.
  file.requireUnchanged();
  if (report.lines.empty()) throw Failure{request.file + " has no signatures."};
  for (const std::string& line : report.lines) printLine(stdout, line);
  // To standard error, so that standard output holds nothing but the report. Whoever already named
  // certificates isn't told again.
  if (report.hasStranger && request.trusted.empty())
    printLine(stderr, "Name certificates that you trust with --trust.");
  return kExitStatuses[static_cast<int>(report.worst)];
}
